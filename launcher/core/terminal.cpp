#include "launcher/core/terminal.h"

#include <QDir>
#include <QProcess>

#include "app/core/literals.h"
#include "launcher/core/failure.h"
#include "launcher/core/layout.h"
#include "platform/foreground.h"

namespace zeq::launch {

QStringList terminalArgs(const QString& apiUrl) {
    return apiUrl.isEmpty() ? QStringList() : QStringList{u"--api-url="_s + apiUrl};
}

void startTerminal(const install::Layout& root, const QString& version, const QString& apiUrl) {
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    environment.insert(u"ZEQ_UPDATE_REQUEST_FILE"_s, QDir::toNativeSeparators(root.updateRequestPath()));
    environment.insert(u"ZEQ_INSTALLED_VERSION"_s, version);

    QProcess terminal;
    terminal.setProgram(QDir::toNativeSeparators(root.appExe(version)));
    terminal.setArguments(terminalArgs(apiUrl));
    terminal.setWorkingDirectory(root.versionDir(version));
    terminal.setProcessEnvironment(environment);
    terminal.setStandardInputFile(QProcess::nullDevice());
    terminal.setStandardOutputFile(QProcess::nullDevice());
    terminal.setStandardErrorFile(QProcess::nullDevice());
    qint64 id = 0;
    if (!terminal.startDetached(&id)) {
        throw LauncherFailure(terminal.program() + u": "_s + terminal.errorString());
    }
    allowForeground(id);
}

}  // namespace zeq::launch

#include <QCoreApplication>
#include <QFileInfo>

#include "app/core/literals.h"
#include "launcher/programs/mains.h"
#include "platform/console.h"
#include "platform/program_end.h"

static QString ownName(int& argc, char** argv) {
    const QCoreApplication application(argc, argv);
    return QFileInfo(QCoreApplication::applicationFilePath()).completeBaseName().toLower();
}

static int run(int& argc, char** argv) {
    using namespace zeq;
    // The streams of a program without a console lead nowhere until it has taken its caller's.
    attachParentConsole();
    const QString name = ownName(argc, argv);
    if (name == u"zeq-launcher") return launcherMain(argc, argv);
    if (name == u"zeq-uninstall") return uninstallMain(argc, argv);
    // A browser may have changed the name of what it loaded.
    return setupMain(argc, argv);
}

int main(int argc, char** argv) {
    zeq::endProgram(run(argc, argv));
}

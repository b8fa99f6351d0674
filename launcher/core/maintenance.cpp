/*
 * Serves the launcher's upkeep commands: changing the server, reporting what is installed and
 * offered, and listing the version in Windows. Each function works on the layout that it is given
 * and keeps nothing between calls. The two that change something throw when it fails, whereas the
 * report puts a server's failure into its own text.
 */
#include "launcher/core/maintenance.h"

#include <QDir>

#include "app/core/literals.h"
#include "launcher/core/failure.h"
#include "launcher/core/posapi.h"
#include "launcher/core/server_url.h"
#include "platform/command.h"
#include "platform/console.h"

namespace zeq::launch {

namespace {

QString orNone(const QString& text) {
    return text.isEmpty() ? u"(none)"_s : text;
}

/// The time as it stands in the file, without the parts of a second.
QString requestedText(const install::UpdateRequest& request) {
    if (request.version.isEmpty()) return u"none"_s;
    static const QRegularExpression fraction(u"\\.\\d+"_s);
    // checkTime() has let through at most one fraction, so the removal touches nothing else:
    // "12:30:00.12Z" becomes "12:30:00Z".
    return u"%1 (at %2)"_s.arg(request.version, request.requestedAt.isEmpty()
                                                    ? u"an unknown time"_s
                                                    : QString(request.requestedAt).remove(fraction));
}

// Every result ends with a line break, as checkReport() appends it last. Only a LauncherFailure
// becomes text; other exceptions pass on to the caller.
Task<QString> offeredText(const release::Client& client) {
    if (client.base().isEmpty()) co_return u"(no server url configured)\n"_s;
    try {
        const auto offered = co_await client.current();
        co_return u"%1\npackage:   %2\nsha256:    %3\n"_s.arg(offered.version, offered.url, offered.sha256);
    } catch (const LauncherFailure& failure) {
        co_return failure.cause() == Cause::noRelease ? u"(the server has published none)\n"_s
                                                      : u"(unavailable: %1)\n"_s.arg(failure.text());
    }
}

}  // namespace

void setServer(const install::Layout& root, const QString& url) {
    install::Config config;
    // The address is checked before anything is read or written, so a refused one leaves
    // launcher.json as it was.
    const QString server = release::checkServerUrl(url);
    try {
        // The whole config is read in order to keep the release key. When that throws, `config`
        // stays empty and the new file holds the server alone, which is why the note asks to add
        // the key again.
        config = root.readConfig();
    } catch (const Failure& failure) {
        writeError(u"note: %1; writing a fresh one (re-add release_public_key if it had one)\n"_s.arg(
            failure.text()));
    }
    config.serverBaseUrl = server;
    const QString path = QDir::toNativeSeparators(root.configPath());
    try {
        root.writeConfig(config);
    } catch (const LauncherFailure& failure) {
        // Only missing rights get the advice below; a full disk, for example, is passed on with
        // its own words.
        if (failure.cause() != Cause::noPermission) throw;
        throw LauncherFailure(
            u"cannot write %1: it can be changed only by an Administrator.\n\n"
            u"Open a Command Prompt with \"Run as administrator\" and run -set-server again,\n"
            u"or re-run the ZEQ installer with -server-url <url>"_s.arg(path));
    }
    writeOutput(u"server url %1 written to %2\n"_s.arg(server, path));
}

Task<QString> checkReport(const install::Layout& root, const release::Client& client) {
    QString report = u"root:      %1\n"_s.arg(QDir::toNativeSeparators(root.root()));
    report += u"server:    %1\n"_s.arg(orNone(client.base()));
    report += u"signed:    %1\n"_s.arg(
        client.requiresSignature() ? u"required"_s : u"not required (no release key configured)"_s);
    report += u"installed: %1\n"_s.arg(orNone(root.installedVersion()));
    report += u"previous:  %1\n"_s.arg(orNone(root.readState().previous));
    report += u"posapi:    %1\n"_s.arg(posapi::inspect(posapi::defaultDirs()).summary());
    report += u"requested: %1\n"_s.arg(requestedText(root.readUpdateRequest()));
    // The server is asked last, after all that is known on this PC has been gathered.
    const QString offered = co_await offeredText(client);
    co_return report + u"offered:   "_s + offered;
}

void syncDisplayVersion(const install::Layout& root) {
    // Takes the version from the state file without looking whether its program is there. The
    // command is empty both without a current version and for one that displayVersionCommand()
    // doesn't accept, and both end in the same error.
    const QStringList command = install::displayVersionCommand(root.readState().current);
    if (command.isEmpty()) throw LauncherFailure(u"no installed version to list"_s);
    const auto result = runCommand(u"reg"_s, command);
    if (!result.succeeded()) throw LauncherFailure(u"reg: %1: %2"_s.arg(result.failure, result.output));
}

}  // namespace zeq::launch

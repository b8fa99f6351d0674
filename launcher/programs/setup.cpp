/*
 * Runs the installer either in the console or in a window. Flags lead to runConsole(), while a
 * bare start or -window leads to runWindow(). A bare start without administrator's rights first
 * tries to hand over to an elevated copy of itself in a temporary folder, and that copy clears
 * itself away at its end. Both ways take their settings from one CommandLine, whose server is
 * settled before either begins.
 */
#include <QApplication>
#include <QDir>
#include <QTemporaryDir>

#include "app/core/literals.h"
#include "launcher/card/setup_window.h"
#include "launcher/core/build_settings.h"
#include "launcher/core/failure.h"
#include "launcher/core/flags.h"
#include "launcher/core/secure_posapi.h"
#include "launcher/programs/mains.h"
#include "launcher/programs/run_task.h"
#include "platform/console.h"
#include "platform/disk.h"
#include "platform/elevation.h"

namespace zeq::setup {

namespace {

struct CommandLine {
    Options options{.dir = defaultInstallDir()};
    QString server;
    QString serverUrl;
    bool version = false;
    bool posapiOnly = false;
    bool window = false;

    // The flags point into this object and its options, so it must not move while they are being
    // read.
    std::vector<Flag> flags() {
        return {
            {u"dir"_s, u"install directory (per-machine)"_s, &options.dir},
            {u"server"_s, u"API base URL, e.g. https://api.example.mn (same as -server-url)"_s, &server},
            {u"server-url"_s,
             u"API base URL to set or replace in launcher.json, e.g. https://api.example.mn"_s, &serverUrl},
            {u"release-public-key"_s,
             u"require releases signed by this ed25519 key (base64); 'none' removes it"_s,
             &options.releasePublicKey},
            {u"no-shortcut"_s, u"do not create the desktop shortcut"_s, &options.noShortcut},
            {u"shortcut-dir"_s, u"where to put the shortcut (default: the all-users desktop)"_s,
             &options.shortcutDir},
            {u"version"_s, u"print the installer's version and exit"_s, &version},
            {u"posapi-only"_s, u"only close PosAPI to the network (bind 127.0.0.1), install nothing"_s,
             &posapiOnly},
            {u"posapi-dir"_s, u"PosAPI's install folder (default: found under Program Files)"_s,
             &options.posapiDir},
            {u"window"_s, u"show the setup window (what a double-click does)"_s, &window},
        };
    }

    /// Throws when the two flags for the server name different ones.
    void settleServer() {
        server = server.trimmed();
        serverUrl = serverUrl.trimmed();
        // Compared after trimming, so the same address given twice, once with a blank behind it,
        // is no conflict. If just one is given it is used; if neither is, options.server stays
        // empty.
        if (!server.isEmpty() && !serverUrl.isEmpty() && server != serverUrl) {
            throw LauncherFailure(
                u"-server %1 and -server-url %2 disagree; give one"_s.arg(quoted(server), quoted(serverUrl)));
        }
        options.server = serverUrl.isEmpty() ? server : serverUrl;
    }
};

void tellFailure(const Failure& failure) {
    writeError(u"\nZEQ setup failed: %1\n"_s.arg(failure.text()));
}

// The first mode that applies wins: with both -version and -posapi-only, only the version is
// printed.
int runConsole(const CommandLine& line) {
    const Report report = [](const QString& text) { writeOutput(text + u'\n'); };
    if (line.version) {
        report(builtVersion());
    } else if (line.posapiOnly) {
        posapi::securePosApi(line.options.posapiDir, report);
    } else {
        try {
            run(line.options, QCoreApplication::applicationFilePath(), report, [](int) {});
        } catch (const Failure& failure) {
            tellFailure(failure);
            return 1;
        }
    }
    return 0;
}

const QString copiesFolder = u"zeq-setup-"_s;

/// Whether an administrator's copy has taken over. It runs in a new folder of its own: beside what was
/// downloaded may lie libraries that Windows would load with the administrator's rights.
bool restartElevated() {
    // False means that this process carries on itself, here because it already has the rights.
    if (isElevated()) return false;
    // The folder deletes itself and the copy on each return below, except after a successful
    // hand-over.
    QTemporaryDir folder(QDir::tempPath() + u'/' + copiesFolder + u"XXXXXX"_s);
    const QString copy = folder.filePath(u"zeq-setup.exe"_s);
    if (!folder.isValid() || !QFile::copy(QCoreApplication::applicationFilePath(), copy)) return false;
    try {
        // With this flag the copy sees two arguments, not one, so it doesn't take itself for a
        // double-click and try to elevate again.
        runElevated(copy, {u"-window"_s});
        // The copy now runs from this folder, so it must stay; removeOwnCopy() takes it away
        // later.
        folder.setAutoRemove(false);
        return true;
    } catch (const Failure&) {
        // The person declined: the install goes as far as the rights reach.
        return false;
    }
}

/// Such a copy takes itself away.
void removeOwnCopy() {
    const QFileInfo program(QCoreApplication::applicationFilePath());
    // Only a folder named like "zeq-setup-Ab12Cd" is one of ours. An installer started from a
    // download folder stays where it is.
    if (!program.dir().dirName().startsWith(copiesFolder)) return;
    removeRunningProgram(program.filePath());
    // Windows removes no folder that a program was opened in.
    QDir::setCurrent(QDir::rootPath());
    // rmdir takes an empty folder only, so anything else lying there keeps it.
    QDir().rmdir(program.path());
}

Task<int> runWindow(Options options) {
    QFile log(QDir::tempPath() + u"/zeq-setup.log"_s);
    // Appending keeps the lines of earlier runs, and unbuffered lines are handed on even if the
    // program ends abruptly. If the file can't be opened, the setup goes on without a log.
    log.open(QIODevice::Append | QIODevice::Unbuffered);
    SetupWindow window(options, QCoreApplication::applicationFilePath(), [&log](const QString& line) {
        if (log.isOpen()) log.write(line.toUtf8() + '\n');
    });
    // Awaiting here keeps the window, and the log its callback writes to, alive in the coroutine's
    // frame until the setup is through.
    co_return co_await window.run();
}

}  // namespace

}  // namespace zeq::setup

int zeq::setupMain(int& argc, char** argv) {
    using namespace zeq::setup;
    CommandLine line;
    {
        const QCoreApplication application(argc, argv);
        const QStringList arguments = application.arguments();
        if (const auto code = readFlags(arguments, line.flags())) return *code;
        try {
            line.settleServer();
        } catch (const Failure& failure) {
            tellFailure(failure);
            // Contradicting flags give 2, a failed install in the console 1.
            return 2;
        }
        // The program's own path is always the first argument, so a size of 1 means that no flag
        // was given.
        const bool isDoubleClick = arguments.size() <= 1;
        if (!line.window && !isDoubleClick) return runConsole(line);
        if (isDoubleClick && restartElevated()) return 0;
    }
    const QApplication application(argc, argv);
    QGuiApplication::setQuitOnLastWindowClosed(false);
    const int code = runTask(runWindow(line.options));
    // Comes after the event loop has ended, when the window no longer needs the program's folder.
    removeOwnCopy();
    return code;
}

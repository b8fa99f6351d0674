/*
 * Reads the flags and carries out one mode as a single coroutine flow. program() wraps carryOut(),
 * which sets the server, prints the check, loads a release or starts the till. Starting runs the
 * plan under a progress window and then, behind the open till, brings in a release for later.
 * Failures climb as LauncherFailure to program(), which writes them out, may show a card and turns
 * them into the exit code. The modes for -version and -sync-version end before any event loop
 * runs.
 */
#include <QApplication>
#include <QDir>
#include <QNetworkProxyFactory>

#include "app/core/literals.h"
#include "app/core/workers.h"
#include "launcher/card/update_window.h"
#include "launcher/core/build_settings.h"
#include "launcher/core/failure.h"
#include "launcher/core/flags.h"
#include "launcher/core/launch_run.h"
#include "launcher/core/launcher_log.h"
#include "launcher/core/maintenance.h"
#include "launcher/core/packages.h"
#include "launcher/core/posapi.h"
#include "launcher/core/release_plan.h"
#include "launcher/programs/mains.h"
#include "launcher/programs/run_task.h"
#include "platform/console.h"
#include "platform/program_end.h"

namespace zeq::launch {

namespace {

struct Options {
    QString root;
    QString setServer;
    bool forceUpdate = false;
    bool load = false;
    bool check = false;
    bool version = false;
    bool syncVersion = false;

    // Each flag points into this object, so it has to stay where it is until readFlags() has
    // filled it in.
    std::vector<Flag> flags() {
        return {
            {u"root"_s, u"install root (default: the folder above this executable's)"_s, &root},
            {u"set-server"_s, u"write the server URL (https) into launcher.json and exit"_s, &setServer},
            {u"force-update"_s, u"apply the offered release without waiting for the shop to ask"_s,
             &forceUpdate},
            {u"load"_s, u"bring in the release that the shop asked for, for the next start, then exit"_s,
             &load},
            {u"check"_s, u"print what the server offers and what is installed, then exit"_s, &check},
            {u"version"_s, u"print the launcher's own version and exit"_s, &version},
            {u"sync-version"_s,
             u"write the installed terminal version into Windows' program list and exit (run by the "
             u"installer's "
             u"sign-in task, as SYSTEM)"_s,
             &syncVersion},
        };
    }
    // root and forceUpdate are left out on purpose: they change how the till starts, not whether
    // it does.
    bool startsTill() const { return setServer.isEmpty() && !load && !check && !version && !syncVersion; }
};

/// Installer and uninstaller take the shop's consent away before they change what lies here: whoever loads
/// ends.
Task<> endWithoutConsent(install::Layout root) {
    // The request file is the consent: once its version reads empty, the whole process ends within
    // about half a second, in the middle of whatever bringIn() is doing.
    while (!root.readUpdateRequest().version.isEmpty())
        co_await pause(500ms);
    endProgram(1);
}

Task<bool> bringInAsAgreed(const Plan& plan) {
    Flows flows;
    // Without a request there is nothing to withdraw, and the watcher would find the version empty
    // at once and end the program.
    if (!plan.root.readUpdateRequest().version.isEmpty()) flows.start(endWithoutConsent(plan.root));
    co_return co_await bringIn(plan);
}

// The window is declared before the plan, whose callbacks refer to it, and so outlives them. The
// same window serves the whole run and is closed before the slow work behind the till begins.
Task<> startTill(const install::Layout& root, const release::Client& client, bool forceUpdate, Log& log) {
    UpdateWindow window;
    const Plan plan{
        .root = root,
        .client = client,
        .log = [&log](const QString& line) { log.write(line); },
        .progress = {.downloading = [&window](qint64 done, qint64 total) { window.downloading(done, total); },
                     .installing = [&window] { window.installing(); },
                     .failed = [&window](bool fallback) { window.failed(fallback); },
                     .opening = [&window] { window.opening(); }},
        .apiUrl = client.base(),
        .forceUpdate = forceUpdate,
    };
    // A coroutine can't co_await inside a catch block, so the failure is kept, the window closed,
    // and the failure thrown again afterwards.
    std::exception_ptr failure;
    Outcome outcome;
    try {
        outcome = co_await run(plan);
        if (!outcome.started.isEmpty())
            log.write(u"launched %1 (swapped: \"%2\", rolled back: %3)"_s.arg(
                outcome.started, outcome.swapped, outcome.rolledBack ? u"true"_s : u"false"_s));
    } catch (const Failure&) {
        failure = std::current_exception();
    }
    co_await window.close();
    if (failure) std::rethrow_exception(failure);
    // Nothing was started and nothing failed: there is no open till to work behind.
    if (outcome.started.isEmpty()) co_return;
    // Behind the open till.
    log.write(co_await onWorker([] { return posapi::inspect(posapi::defaultDirs()).summary(); }));
    // The answer is dropped here, unlike with -load: the till is already open, whether a release
    // came or not.
    co_await bringInAsAgreed(plan);
}

Task<> carryOut(const Options& options) {
    const install::Layout root =
        options.root.isEmpty() ? install::Layout::fromExecutable(QCoreApplication::applicationFilePath())
                               : install::Layout(options.root);
    const QString shownRoot = QDir::toNativeSeparators(root.root());
    try {
        // The log is opened only after this has succeeded, so a failure here reaches the user
        // through program() alone.
        root.ensureDirs();
    } catch (const Failure& failure) {
        throw LauncherFailure(u"install directory "_s + shownRoot + u" is not writable: %1"_s, failure);
    }
    Log log(root.logPath());
    log.write(u"zeq-launcher %1, root %2"_s.arg(builtVersion(), shownRoot));
    // This mode ends before the configuration is read below and before a client is made.
    if (!options.setServer.isEmpty()) co_return setServer(root, options.setServer);

    // When reading fails this stays at its defaults, and the launcher goes on with the plan made
    // from them: an unreadable configuration alone doesn't keep the till from starting.
    install::Config config;
    try {
        config = root.readConfig();
    } catch (const Failure& failure) {
        log.write(u"configuration unreadable: "_s + failure.text());
    }
    const ReleasePlan plan = planFrom(config, builtReleaseKey());
    for (const QString& note : plan.notes)
        log.write(note);
    const release::Client client(plan.serverUrl, plan.key);
    if (options.check) {
        const QString report = co_await checkReport(root, client);
        co_return writeOutput(report);
    }

    // This plan has no progress callbacks, because no window is shown while loading. A release
    // that didn't come becomes a failure, so that the caller gets exit code 1.
    if (options.load) {
        const Plan plan{
            .root = root, .client = client, .log = [&log](const QString& line) { log.write(line); }};
        if (!co_await bringInAsAgreed(plan)) throw LauncherFailure(u"the release has not come"_s);
        co_return;
    }

    try {
        co_await startTill(root, client, options.forceUpdate, log);
    } catch (const LauncherFailure& failure) {
        log.write(u"FAILED: "_s + failure.text());
        // Other causes go on unchanged to program(), which chooses its card by the cause. Only a
        // PC with no terminal to start gets the advice below.
        if (failure.cause() != Cause::noApp) throw;
        throw LauncherFailure(
            u"%1\n\nConnect this till to the internet and start ZEQ again,\n"
            u"or run the ZEQ installer to put the terminal back."_s,
            failure);
    }
}

// The options come by value, since the coroutine runs on after the call that made it has returned.
// Exceptions other than LauncherFailure pass through to exitWith(), which reports them and leaves
// the code at 1.
Task<int> program(Options options) {
    cardwin::View alert;
    try {
        co_await carryOut(options);
        co_return 0;
    } catch (const LauncherFailure& failure) {
        writeError(u"ZEQ launcher: %1\n"_s.arg(failure.text()));
        // Only prepared here; the window is opened after the handler, where co_await is allowed
        // again.
        alert = alertView(failure.cause());
    }
    // Who reads the error in a console needs no window, and a script would wait for it for ever. The till
    // shows by itself what didn't come.
    if (!hasConsole() && !options.load) {
        cardwin::Window window(alert);
        window.open();
        // Keeps the window open until a button is pressed; the exit code is 1 whichever it is.
        co_await cardwin::nextButton(window);
    }
    co_return 1;
}

/// The task at sign-in: it writes no log and makes no folders.
int syncVersion(const Options& options) {
    // Runs without an event loop and shows no window; whoever started it learns of a failure from
    // the error stream and the exit code 1.
    try {
        syncDisplayVersion(options.root.isEmpty()
                               ? install::Layout::fromExecutable(QCoreApplication::applicationFilePath())
                               : install::Layout(options.root));
        return 0;
    } catch (const Failure& failure) {
        writeError(failure.text() + u'\n');
        return 1;
    }
}

}  // namespace

}  // namespace zeq::launch

int zeq::launcherMain(int& argc, char** argv) {
    launch::Options options;
    {
        // Qt allows one application object at a time. This one serves only to read the flags and
        // is gone before the next, whose kind depends on them.
        const QCoreApplication application(argc, argv);
        if (const auto code = readFlags(application.arguments(), options.flags())) return *code;
        if (options.version) {
            writeOutput(builtVersion() + u'\n');
            return 0;
        }
        if (options.syncVersion) return launch::syncVersion(options);
    }
    // The other modes show a window only for an error that nobody would read.
    const bool showsWindows = options.startsTill() || !hasConsole();
    // With -check in a console a QCoreApplication is enough; with -check and no console it is a
    // QApplication, because program() may have to open its card.
    const std::unique_ptr<QCoreApplication> application(showsWindows ? new QApplication(argc, argv)
                                                                     : new QCoreApplication(argc, argv));
    // Looking for one, Windows may hold this thread for ten seconds: the server's short time would be over.
    QNetworkProxyFactory::setUseSystemConfiguration(false);
    // startTill() closes its window while the flow still has work to do; the event loop must not
    // end with it.
    QGuiApplication::setQuitOnLastWindowClosed(false);
    // Before the application goes: on Windows Qt would wait for the till's end.
    endProgram(runTask(launch::program(options)));
}

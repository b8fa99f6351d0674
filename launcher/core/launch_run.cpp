/*
 * Carries one start of the till from the installed folders to a running terminal. run() keeps a
 * Run object in its own coroutine frame, and carryOut() takes it through mending, updating,
 * opening and tidying, in that order. Its steps share the list of tried versions, the outcome and
 * the last install trouble, by which they decide what may still be tried. Folder changes go
 * through changeFolders(), which holds a lock and works on a worker. Trouble with an update is
 * logged and passed over; openTill() throws when no release is left to start.
 */
#include "launcher/core/launch_run.h"

#include <QDeadlineTimer>
#include <QElapsedTimer>
#include <utility>

#include "app/core/literals.h"
#include "app/core/workers.h"
#include "launcher/core/failure.h"
#include "launcher/core/packages.h"
#include "launcher/core/terminal.h"
#include "platform/program_lock.h"

namespace zeq::launch {

namespace {

/// Longer than an installer needs to unpack.
constexpr auto folderLimit = 2min;
/// What a till may wait for a server whose answer it can do without.
constexpr auto shortAnswer = 1500ms;
/// After it the person sees that something happens.
constexpr auto patience = 3s;
/// For bringing many years of data to a new form.
constexpr auto preparingLimit = 30min;

class Run {
  public:
    explicit Run(const Plan& plan) : plan_(plan), root_(plan_.root), packages_(plan_) {}

    Task<Outcome> carryOut() {
        try {
            // The lock files lie in the state folder, so the folders have to be there before any
            // lock is taken.
            root_.ensureDirs();
        } catch (const Failure& failure) {
            throw LauncherFailure(u"install directory is not writable: %1"_s, failure);
        }
        ProgramLock turn(root_.startLockPath());
        const auto answer = turn.take();
        // There is no waiting here: a second launcher leaves at once with an empty outcome, while
        // one that can't make the lock goes on without it.
        if (answer == ProgramLock::Answer::taken) {
            log(u"another launcher is opening the till"_s);
            co_return outcome_;
        }
        if (answer == ProgramLock::Answer::impossible) log(u"the lock for this start can't be made"_s);
        co_await attempt(u"could not look after the installed releases"_s, [this] {
            // The release caught in a swap has to be back in its folder before mendState looks for
            // whole ones, or it could settle on an older release.
            root_.mendInterruptedSwap();
            root_.mendState();
        });
        co_await update();
        co_await openTill();
        // Runs only after a till has opened: when openTill() throws, the old versions stay.
        co_await attempt(u"could not tidy old versions"_s, [this] { root_.prune(); });
        co_return outcome_;
    }

  private:
    /// Two programs would unpack into the same folder.
    Task<> changeFolders(std::function<void()> work) {
        ProgramLock turn(root_.lockPath());
        const QDeadlineTimer end(folderLimit);
        // Tries every 100 ms for 2 min, so about 1200 times, then throws. Only "taken" waits; a
        // lock that can't be made doesn't stop the work. The lock is held until the worker is
        // done.
        while (turn.take() == ProgramLock::Answer::taken) {
            if (end.hasExpired()) throw LauncherFailure(u"another program changes the releases"_s);
            co_await pause(100ms);
        }
        co_await onWorker(std::move(work));
    }

    // For steps that the till can do without: a Failure ends in the log and the start goes on.
    // Callers that need the result have to look at the folders afterwards, as another() does. The
    // parameters are taken by value because the coroutine outlives the caller's temporaries.
    Task<> attempt(QString trouble, std::function<void()> work) {
        try {
            co_await changeFolders(std::move(work));
        } catch (const Failure& failure) {
            log(trouble + u": "_s + failure.text());
        }
    }

    Task<> update() {
        const QString installed = root_.installedVersion();
        // With a whole previous release the server isn't needed: the start goes on, and openTill()
        // falls back to that release through another().
        if (installed.isEmpty() && !root_.isWhole(root_.readState().previous))
            co_return co_await installOffered(u"nothing is installed yet"_s);
        if (plan_.forceUpdate) co_return co_await installOffered(u"-force-update was given at the counter"_s);
        const QString agreed = root_.readUpdateRequest().version;
        if (agreed.isEmpty()) co_return;
        if (agreed == installed) co_return packages_.settleConsent();
        const auto waiting = co_await packages_.waiting(agreed);
        if (!waiting) co_return log(u"%1 has not come yet; it comes in behind the open till"_s.arg(agreed));
        // A release that was taken back meanwhile isn't put in place.
        const auto offered =
            co_await withLimit(packages_.offered(), shortAnswer, std::optional<release::Manifest>());
        // Without an answer in 1.5 s `offered` is empty and the package that is already here goes
        // in; only an answer can hold it back.
        if (offered && !packages_.isStillWanted(*offered)) co_return;
        co_await install(*waiting, u"the shop asked for it"_s);
    }

    /// With the progress on the screen: no till opens before.
    Task<> installOffered(QString reason, bool unpacksAgain = false) {
        // Puts the progress on the screen before the server has answered; without a server there
        // is nothing to wait for.
        if (plan_.progress.downloading && !plan_.client.base().isEmpty()) plan_.progress.downloading(0, 0);
        const auto offered = co_await packages_.offered();
        if (!offered) co_return;
        // A release that was tried in this start counts as here even after a rollback, or the one
        // that has just failed would be put in place again.
        const bool isHere = offered->version == root_.installedVersion() || tried_.contains(offered->version);
        if (isHere && !unpacksAgain)
            co_return log(u"staying on %1 (already on the current release)"_s.arg(offered->version));
        co_await install(*offered, reason);
    }

    Task<> install(release::Manifest release, QString reason) {
        log(u"applying %1 (%2)"_s.arg(release.version, reason));
        try {
            // Loading comes before the folder lock is taken, so a slow download doesn't hold it,
            // and a failed one leaves the installed release untouched.
            co_await packages_.load(release, plan_.progress.downloading);
            if (plan_.progress.installing) plan_.progress.installing();
            // The work runs on a worker but may refer to `release`: this coroutine's frame keeps
            // it until the wait is over.
            co_await changeFolders(
                [this, &release] { root_.swap(release.version, root_.packagePath(release.version)); });
            outcome_.swapped = release.version;
            // A consent to some other version stays, for example when a forced update brought this
            // one.
            if (root_.readUpdateRequest().version == release.version) packages_.settleConsent();
        } catch (const std::exception& failure) {
            log(u"update to %1 did not happen: %2"_s.arg(release.version, QString::fromUtf8(failure.what())));
            // openTill() needs the cause later to tell a full disk from a missing download.
            installTrouble_ = causeOf(failure);
            const install::State state = root_.readState();
            if (plan_.progress.failed) plan_.progress.failed(isLeft(state.current) || isLeft(state.previous));
        }
    }

    // Whether a release can still be fallen back to: it is whole and hasn't been tried in this
    // start.
    bool isLeft(const QString& version) const { return root_.isWhole(version) && !tried_.contains(version); }

    Task<> openTill() {
        QString version = root_.installedVersion();
        if (version.isEmpty()) {
            // On a full disk the internet is as good as ever.
            const bool isDisk = installTrouble_ == Cause::diskFull || installTrouble_ == Cause::noPermission;
            trouble_ = LauncherFailure(u"no terminal app is installed and none could be downloaded"_s,
                                       isDisk ? installTrouble_ : Cause::noApp);
            version = co_await another();
        }
        // The loop ends because another() offers the previous release only while it is untried and
        // asks the server once. By the time it ends trouble_ is set, either above or by the first
        // opens() that failed.
        while (!version.isEmpty()) {
            std::unique_ptr<Terminal> terminal;
            if (co_await opens(version, terminal)) co_return;
            // Unpacking the same release again is allowed only if its terminal could not be
            // started or has ended. One that still runs gives no sign of damaged files.
            const QString next = co_await another(!terminal || !terminal->isRunning());
            // What still stands on the screen says more than a card of ours.
            if (next.isEmpty() && terminal && terminal->isRunning()) {
                outcome_.started = version;
                co_return;
            }
            if (terminal) terminal->end();
            version = next;
        }
        throw *trouble_;
    }

    // Returns true when the till may stay on the screen, which is more than "opened". The terminal
    // is handed out on failure, too, so that openTill() can see whether it still runs and end it.
    Task<bool> opens(QString version, std::unique_ptr<Terminal>& terminal) {
        tried_ << version;
        const bool isProven = root_.hasOpened(version);
        QString reason;
        // One that has worked here before gets a second chance.
        for (int chances = isProven ? 2 : 1; chances > 0; --chances) {
            try {
                terminal = std::make_unique<Terminal>(root_, version, plan_.apiUrl);
            } catch (const Failure& failure) {
                reason = failure.text();
                continue;
            }
            const Start state = co_await outcomeOf(*terminal);
            reason = reasonFor(state);
            // Only an ended terminal, or one that could not be started, uses up a chance and goes
            // round again; the other states leave the loop below.
            if (state == Start::ended) continue;
            const bool isLate = isOnItsWay(state) && terminal->canTell();
            // Data from a newer release rules out even a proven one. Otherwise a proven release
            // that is late or told an error stays, while a new one is given up. A refusal stays in
            // both cases, since its reason is on the screen.
            if (state == Start::newerData || (!isProven && (isLate || state == Start::failed))) break;
            if (state == Start::opened) {
                co_await noteOpened(version);
            } else if (!terminal->canTell()) {
                log(u"%1 runs; the disk has no room for its word"_s.arg(version));
            } else {
                log(u"%1 stays on the screen: %2"_s.arg(version, reason));
            }
            outcome_.started = version;
            co_return true;
        }
        log(u"%1 did not start: %2"_s.arg(version, reason));
        if (!trouble_) trouble_ = LauncherFailure(u"%1 did not start: %2"_s.arg(version, reason));
        co_return false;
    }

    /// Time counts from the last sign of life, by a clock that nobody sets.
    Task<Start> outcomeOf(const Terminal& terminal) {
        Start state = terminal.state();
        QElapsedTimer all, sinceSign;
        all.start();
        sinceSign.start();
        // Each state has its own limit, and each change of state starts the count anew: after 10
        // min of preparing, "prepared" still gets the full opening limit, 60 s by default. A
        // terminal that can't tell its state is only watched for 3 s.
        const auto limitOf = [&](Start sign) -> milliseconds {
            if (!terminal.canTell()) return patience;
            return sign == Start::preparing ? preparingLimit : plan_.openingLimit;
        };
        // `told` starts as true for a terminal that can't tell, as its whole wait is no longer
        // than the patience. For the others the notice comes once, counted from the start and not
        // from the last sign.
        for (bool told = !terminal.canTell();
             isOnItsWay(state) && !sinceSign.hasExpired(limitOf(state).count());) {
            if (!told && all.hasExpired(milliseconds(patience).count())) {
                told = true;
                if (plan_.progress.opening) plan_.progress.opening();
            }
            co_await pause(50ms);
            const Start before = std::exchange(state, terminal.state());
            if (state != before) sinceSign.restart();
        }
        co_return state;
    }

    static bool isOnItsWay(Start state) {
        return state == Start::silent || state == Start::preparing || state == Start::prepared;
    }

    QString reasonFor(Start state) const {
        switch (state) {
            case Start::preparing:
                return u"it has not brought the shop's data to its form within %1 min"_s.arg(
                    preparingLimit.count());
            case Start::silent:
            case Start::prepared:
                return u"it has not opened within %1 s"_s.arg(
                    std::chrono::duration_cast<std::chrono::seconds>(plan_.openingLimit).count());
            case Start::refused:
                return u"it refuses and says why on the screen"_s;
            case Start::newerData:
                return u"the shop's data comes from a newer release"_s;
            case Start::failed:
                return u"it told an error"_s;
            default:
                return u"it ended before it had opened"_s;
        }
    }

    Task<> noteOpened(QString version) {
        // Spares later starts the folder lock. If the mark can't be written, the release counts as
        // unproven next time and gets one chance.
        if (root_.hasOpened(version)) co_return;
        co_await attempt(u"could not note that %1 has opened"_s.arg(version),
                         [this, version] { root_.noteOpened(version); });
    }

    /// The release to try next; empty: none. The previous one needs no server. What ended by itself may be
    /// damaged: unpacked again, it gets another try.
    Task<QString> another(bool unpacksAgain = false) {
        const QString previous = root_.readState().previous;
        if (isLeft(previous)) {
            co_await attempt(u"could not go back to %1"_s.arg(previous), [this] { root_.rollback(); });
            // attempt() swallows a failed rollback, so only the state on the disk shows whether it
            // happened.
            if (root_.readState().current == previous) {
                outcome_.rolledBack = true;
                log(u"rolled back to "_s + previous);
                co_return previous;
            }
        }
        // The server isn't asked from here before a release has been tried, nor a second time,
        // which bounds the loop in openTill().
        if (tried_.isEmpty() || askedForAnother_) co_return QString();
        askedForAnother_ = true;
        co_await installOffered(u"no installed release opens"_s, unpacksAgain);
        if (outcome_.swapped.isEmpty()) co_return QString();
        // update() may have set `swapped` earlier in this start. If 1.5 went in, failed and was
        // rolled back to 1.4, and nothing new came, `swapped` is 1.5 but 1.4 is installed, so the
        // result is empty.
        co_return outcome_.swapped == root_.installedVersion() ? outcome_.swapped : QString();
    }

    void log(const QString& line) const {
        if (plan_.log) plan_.log(line);
    }

    // Only references are kept: the plan has to outlive the task that run() returns.
    const Plan& plan_;
    const install::Layout& root_;
    const Packages packages_;
    Outcome outcome_;
    QStringList tried_;
    bool askedForAnother_ = false;
    /// Why the last release was not put in place.
    Cause installTrouble_ = Cause::other;
    /// Why the first of them didn't open.
    std::optional<LauncherFailure> trouble_;
};

}  // namespace

Task<Outcome> run(const Plan& plan) {
    Run run(plan);
    co_return co_await run.carryOut();
}

}  // namespace zeq::launch

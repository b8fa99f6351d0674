#include "launcher/core/launch_run.h"

#include "app/core/literals.h"
#include "launcher/core/failure.h"
#include "launcher/core/terminal.h"
#include "platform/program_lock.h"

namespace zeq::launch {

namespace {

// Longer than a launcher can take with an update.
constexpr auto turnLimit = 6min;

QString displayVersion(const QString& version) {
    return version.isEmpty() ? u"no installed version"_s : version;
}

struct Decision {
    bool installs;
    QString reason;
};

class Run {
  public:
    explicit Run(const Plan& plan) : plan_(plan), root_(plan_.root) {}

    Task<Outcome> carryOut() {
        try {
            root_.ensureDirs();
        } catch (const Failure& failure) {
            throw LauncherFailure(u"install directory is not writable: %1"_s, failure);
        }
        ProgramLock turn(root_.lockPath());
        hasTurn_ = co_await takeTurn(turn);
        if (hasTurn_) {
            root_.mendInterruptedSwap();
            co_await update();
        } else {
            log(u"another launcher is at work here; not checking for an update"_s);
        }
        startInstalled();
        co_return outcome_;
    }

  private:
    /// Two launchers would unpack into the same folder.
    Task<bool> takeTurn(ProgramLock& turn) {
        const Instant end = now() + turnLimit;
        for (;;) {
            const auto answer = turn.take();
            if (answer != ProgramLock::Answer::taken || now() > end)
                co_return answer == ProgramLock::Answer::mine;
            co_await pause(100ms);
        }
    }

    Task<> update() {
        const auto offered = co_await currentRelease();
        if (!offered) co_return;
        const QString installed = root_.installedVersion();
        const Decision decision = shouldSwap(installed, offered->version);
        if (decision.installs) {
            co_await install(*offered, decision.reason);
        } else {
            log(u"staying on %1 (%2)"_s.arg(displayVersion(installed), decision.reason));
        }
        settleConsent(offered->version);
    }

    Task<std::optional<release::Manifest>> currentRelease() {
        if (plan_.client.base().isEmpty()) {
            log(u"no server url configured; not checking for an update"_s);
            co_return std::nullopt;
        }
        try {
            co_return co_await plan_.client.current();
        } catch (const std::exception& failure) {
            log(causeOf(failure) == Cause::noRelease
                    ? u"server has no published release"_s
                    : u"could not read the version endpoint: "_s + QString::fromUtf8(failure.what()));
        }
        co_return std::nullopt;
    }

    Decision shouldSwap(const QString& installed, const QString& offered) const {
        if (installed.isEmpty()) return {true, u"nothing is installed yet"_s};
        if (installed == offered) return {false, u"already on the current release"_s};
        if (plan_.forceUpdate) return {true, u"-force-update was given at the counter"_s};
        const QString requested = root_.readUpdateRequest().version;
        if (requested == offered) return {true, u"the shop asked for it"_s};
        if (requested.isEmpty())
            return {false, u"%1 is offered; the shop has not asked for it yet"_s.arg(offered)};
        return {false, u"the shop asked for %1 but the server now offers %2"_s.arg(requested, offered)};
    }

    Task<> install(const release::Manifest& offered, const QString& reason) {
        log(u"applying %1 (%2)"_s.arg(offered.version, reason));
        try {
            co_await apply(offered);
            outcome_.swapped = offered.version;
        } catch (const std::exception& failure) {
            log(u"update to %1 did not happen: %2"_s.arg(offered.version, QString::fromUtf8(failure.what())));
            const bool fallback =
                !root_.installedVersion().isEmpty() || root_.isWhole(root_.readState().previous);
            if (plan_.progress.failed) plan_.progress.failed(fallback);
        }
    }

    Task<> apply(const release::Manifest& offered) {
        const QString package = root_.packagePath(offered.version);
        if (!co_await onWorker([this, &package, &offered] { return isCached(package, offered.sha256); })) {
            const QUrl address = offered.packageUrl(plan_.client.base());
            log(u"downloading "_s + address.toString());
            if (plan_.progress.downloading) plan_.progress.downloading(0, offered.sizeBytes);
            co_await install::downloadWithProgress(address, package, offered.sha256, offered.sizeBytes,
                                                   plan_.progress.downloading);
        }
        if (plan_.progress.installing) plan_.progress.installing();
        co_await onWorker([this, &package, &offered] { root_.swap(offered.version, package); });
    }

    bool isCached(const QString& package, const QString& sha256) const {
        try {
            install::verifyFile(package, sha256);
            return true;
        } catch (const LauncherFailure& failure) {
            if (failure.cause() != Cause::missingFile) {
                log(u"cached package unusable (%1); downloading again"_s.arg(failure.text()));
                QFile::remove(package);
            }
            return false;
        }
    }

    /// A consent counts once, and only for the release that the server offered when the shop gave it.
    void settleConsent(const QString& offered) const {
        const QString requested = root_.readUpdateRequest().version;
        if (requested.isEmpty()) return;
        if (requested == offered && root_.installedVersion() != offered) {
            return log(u"keeping the shop's request for %1 for the next launch"_s.arg(offered));
        }
        try {
            root_.clearUpdateRequest();
        } catch (const Failure& failure) {
            log(u"could not clear the update request: "_s + failure.text());
        }
    }

    void startInstalled() {
        const QString current = root_.installedVersion();
        if (current.isEmpty()) {
            return startPrevious(LauncherFailure(
                u"no terminal app is installed and none could be downloaded"_s, Cause::noApp));
        }
        try {
            start(current);
        } catch (const Failure& failure) {
            log(u"%1 did not start: %2"_s.arg(current, failure.text()));
            return startPrevious(LauncherFailure(
                current + u" did not start and there is nothing to fall back to: %1"_s, failure));
        }
        if (!hasTurn_) return;
        try {
            root_.prune();
        } catch (const Failure& failure) {
            log(u"could not tidy old versions: "_s + failure.text());
        }
    }

    /// The failure is thrown when there is no previous release.
    void startPrevious(const LauncherFailure& nothingElse) {
        const QString current = root_.readState().current;
        QString previous;
        try {
            previous = root_.rollback();
        } catch (const Failure&) {
            throw nothingElse;
        }
        outcome_.rolledBack = true;
        log(u"rolled back to "_s + previous);
        try {
            start(previous);
        } catch (const Failure& failure) {
            throw LauncherFailure(u"neither "_s + current + u" nor "_s + previous + u" would start: %1"_s,
                                  failure);
        }
    }

    void start(const QString& version) {
        startTerminal(root_, version, plan_.apiUrl);
        outcome_.started = version;
    }

    void log(const QString& line) const {
        if (plan_.log) plan_.log(line);
    }

    const Plan& plan_;
    const install::Layout& root_;
    Outcome outcome_;
    bool hasTurn_ = false;
};

}  // namespace

Task<Outcome> run(const Plan& plan) {
    Run run(plan);
    co_return co_await run.carryOut();
}

}  // namespace zeq::launch

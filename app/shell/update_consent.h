#pragma once

#include "app/core/observable.h"
#include "app/server/module_api.h"

namespace zeq {

class Host;

struct ReleaseInfo {
    QString version;
    std::optional<Instant> releasedAt;
    QString notes;
    bool operator==(const ReleaseInfo&) const = default;
};

/// Why the update can't go ahead.
enum class UpdateBlock { noLauncher, couldNotRecord, couldNotRestart, notLoaded };

struct UpdateStatus {
    QString currentVersion;
    /// None: the server offers none, or nobody has asked it.
    std::optional<ReleaseInfo> latest;
    /// What the shop has agreed to; empty: nothing.
    QString requestedVersion;
    std::optional<UpdateBlock> block;
    bool checking = false;
    /// The last check got no answer.
    bool checkFailed = false;
    bool operator==(const UpdateStatus&) const = default;

    /// Any other version: a release may be taken back.
    bool hasNewerRelease() const { return latest && latest->version != currentVersion; }
    bool isRequested() const { return hasNewerRelease() && requestedVersion == latest->version; }
    bool canRequest() const { return hasNewerRelease() && !isRequested() && !block; }
    bool canUpdateNow() const { return hasNewerRelease() && (!block || block == UpdateBlock::notLoaded); }
};

/// The launcher installs a new release only when the shop has agreed to it: it finds the agreement in a file
/// that the till writes.
class UpdateConsent {
  public:
    UpdateConsent(ModuleApiClient api, bool hasServer);

    const Observable<UpdateStatus>& status() const { return status_; }
    void check() { flows_.start(checkNow(), QStringLiteral("look for a new release")); }
    /// A check that runs already isn't waited for.
    Task<> checkNow();
    /// At the next start after the release has come, which begins at once.
    void request();
    /// Ends the till once the release is there, nothing is on its way to be kept or printed and the launcher
    /// has started. Who stops waiting keeps the till; the release comes in all the same.
    Task<> updateNow(const Host& host);

    /// The program that starts the installed release, whichever that is. Empty: nothing is installed here.
    QString launcher() const;

  private:
    Task<std::optional<ReleaseInfo>> latestRelease();
    QString requestedVersion() const;
    bool record();
    Task<bool> load() const;
    void block(UpdateBlock reason);

    ModuleApiClient api_;
    bool hasServer_;
    /// Empty: no launcher started this till.
    QString requestFile_;
    Observable<UpdateStatus> status_;
    Flows flows_;
};

}  // namespace zeq

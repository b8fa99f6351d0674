#pragma once

#include <QString>
#include <optional>
#include <set>

#include "app/core/host.h"
#include "app/core/observable.h"
#include "app/database/live.h"
#include "app/sync/sync_summary.h"

namespace zeq {

/// Kinds of the server's records: "product", "staff".
using EntityKinds = std::set<QString>;

enum class SyncPullOutcome {
    caughtUp,
    offline,
    /// The server, or the till's own settings, bar this device.
    refused,
    failed,
    /// The server asks for a full resync that this run may not begin.
    resyncBlocked,
};

struct SyncPullResult {
    SyncPullOutcome outcome = SyncPullOutcome::failed;
    EntityKinds changedKinds;
    /// A full resync was completed.
    bool resynced = false;
    /// Records that can't be read, which were left out: "product.name" and the id. A page that is wrong as a
    /// whole has no id, and ends the run.
    QStringList malformed;
    bool operator==(const SyncPullResult&) const = default;
};

struct SyncPullStatus {
    bool isRunning = false;
    std::optional<SyncPullResult> last;
    bool operator==(const SyncPullStatus&) const = default;
};

enum class SyncPushOutcome {
    /// Nothing is left to send.
    drained,
    /// The server took and refused nothing of what it got.
    deferred,
    offline,
    refused,
    failed,
};

struct SyncPushRunResult {
    SyncPushOutcome outcome = SyncPushOutcome::failed;
    int accepted = 0;
    int rejected = 0;
    EntityKinds changedKinds;
    bool operator==(const SyncPushRunResult&) const = default;
};

struct SyncPushStatus {
    bool isRunning = false;
    std::optional<SyncPushRunResult> last;
    bool operator==(const SyncPushStatus&) const = default;
};

/// Sends what waits, now, or joins a run that is under way. What became of one operation tells
/// `HearVerdictCommand`.
struct PushNowCommand : HostCommand<SyncPushRunResult> {};
struct SyncPullCommand : HostCommand<SyncPullResult> {};
/// For who has a question: a pull that is under way may have asked before the answer was there.
struct HearNewsCommand : HostCommand<SyncPullResult> {};

struct SyncSummaryQuery : HostQuery<const Live<SyncStatusSummary>&> {};

/// A pull is over, well or not. Features that keep something of the server's besides its records refresh it
/// now.
struct PullEnded : HostEvent {
    SyncPullResult result;
};

}  // namespace zeq

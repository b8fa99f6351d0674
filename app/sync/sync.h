#pragma once

#include "app/database/live.h"
#include "app/server/till_access.h"
#include "app/sync/sync_pull.h"
#include "app/sync/sync_push.h"
#include "app/sync/sync_summary.h"
#include "app/sync/verdict.h"

namespace zeq {

/// Keeps the till and the server of its business in step, for as long as the till belongs to one. `main`
/// makes it.
class Sync {
  public:
    Sync(Database& database, TillAccess& access, DeviceSettings& settings, Host& host);

    SyncPull& pull() { return pull_; }
    SyncPush& push() { return push_; }
    const Live<SyncStatusSummary>& summary() const { return summary_; }

    /// Refused operations once more, in this person's name.
    void sendAgain(const QStringList& operationIds, const QString& staffId);
    /// Refused operations that somebody has seen and given up.
    void putAside(const QStringList& operationIds);
    /// For good, operations of an earlier registration.
    void discardStrandedOperations();

    /// The commands and queries of sync_messages.h.
    TillModule module();

  private:
    Task<OperationVerdict> hearVerdict(HearVerdictCommand command);
    Task<SyncPullResult> hearNews();
    Task<> pushFor(QString operationId, Pending<Done> over);
    void followRegistration();
    void pushAfterPull(TillAccess& access);
    void pullAfterPush();
    void checkSweptInTime(Instant pulledAt = {});
    void pullFromTimeToTime();
    void pushFromTimeToTime();

    Database& database_;
    const RecordBodies& bodies_;
    Turns talks_;
    SyncPull pull_;
    SyncPush push_;
    Live<SyncStatusSummary> summary_;
    /// Empty while the till belongs to no business.
    Derived<QString> business_;
    Alarm nextPull_, nextPush_, sweepCheck_;
    /// How the latest pull ended.
    SyncPullOutcome pulled_ = SyncPullOutcome::caughtUp;
    Flows flows_;
    Watch businessWatch_, actorWatch_, deviceWatch_, unreadWatch_, pullWatch_, pushWatch_;
};

}  // namespace zeq

#pragma once

#include "app/core/shared_run.h"
#include "app/core/turns.h"
#include "app/database/database.h"
#include "app/server/api_client.h"
#include "app/server/queued_secrets.h"
#include "app/sync/failing_operations.h"
#include "app/sync/push_results.h"
#include "app/sync/request_size.h"
#include "app/sync/sync_messages.h"

namespace zeq {

/// No wait without a failure, then 5 s, doubling up to 300 s.
std::chrono::seconds pushBackoffDelay(qint64 failures);

/// Delivers the queued operations in their order, each exactly once: it first asks what became of those that
/// were sent without an answer.
class SyncPush {
  public:
    /// `talks`: see `SyncPull`.
    SyncPush(Database& database, ApiClient& server, const QueuedSecrets& secrets, const RecordBodies& bodies,
             Turns& talks);

    /// One run goes at a time: who asks meanwhile gets its result. It never throws.
    Task<SyncPushRunResult> pushOnce();
    void start();
    /// A person wants it now: what the server failed at goes, too, without waiting for its time.
    void startWithFailed();
    /// The server has just answered something else: whatever kept this from going may be over, and after a
    /// further failure the waits begin anew.
    void startAfterFailures();
    /// What the timer calls: after failures it lets some time pass.
    void startUnlessBackingOff();

    const Observable<SyncPushStatus>& status() const { return status_; }

  private:
    Task<SyncPushRunResult> runSyncPush();
    struct Sent;
    Task<> pushOutbox(SyncPushRunResult* total);
    Task<SyncPushOutcome> sendAll(SyncPushRunResult* total);
    Task<Sent> sendBatch(size_t size, SyncPushRunResult* total);
    /// The next operations to send, in the order of queuing.
    Task<std::vector<PushOperation>> selectBatch(size_t size, LoneOperations lone, bool* isRetry);
    /// Asks what became of them. False: the server didn't answer.
    Task<bool> resolve(const std::vector<PushOperation>& sent, SyncPushRunResult* total);
    Task<std::vector<SyncPushResult>> ask(QString path, Json body);
    /// During a run, too: "no connection" isn't true any more.
    void noteConnection();
    void recordPushFailure(SyncPushOutcome outcome);
    void recordPushSuccess();

    Database& database_;
    ApiClient& server_;
    const QueuedSecrets& secrets_;
    const RecordBodies& bodies_;
    Turns& talks_;
    Observable<SyncPushStatus> status_;
    /// Those before the server was last seen to be well.
    qint64 oldFailures_ = 0;
    /// What the timer lets pass since the last run.
    std::chrono::seconds pause_{0};
    Instant ranAt_;
    FailingOperations failing_;
    RequestSize batchSize_;
    /// By the server.
    std::chrono::seconds askedToWait_{0};
    SharedRun<SyncPushRunResult> run_;
};

}  // namespace zeq

#include "app/sync/sync_push.h"

#include "app/core/elapsed.h"
#include "app/core/literals.h"
#include "app/core/names.h"
#include "app/core/workers.h"
#include "app/database/in_slices.h"
#include "app/database/outbox.h"
#include "app/sync/overtaken.h"
#include "app/sync/push_plan.h"

namespace zeq {

template <>
std::span<const Name<SyncPushOutcome>> namesOf<SyncPushOutcome>() {
    static constexpr Name<SyncPushOutcome> names[]{{SyncPushOutcome::drained, u"drained"},
                                                   {SyncPushOutcome::deferred, u"deferred"},
                                                   {SyncPushOutcome::offline, u"offline"},
                                                   {SyncPushOutcome::refused, u"refused"},
                                                   {SyncPushOutcome::failed, u"failed"}};
    return names;
}

namespace {

constexpr int batchLimit = 200;
constexpr int largestBatch = 500;
/// After so many records by themselves it must be the server.
constexpr size_t mostSuspects = 4;
/// So long a server may fail for reasons of its own.
constexpr auto serverRestart = 30s;
/// A page that stands before a server while it is mended may ask for a day.
constexpr std::chrono::seconds longestPause = 10min;

SyncPushOutcome outcomeOf(const ApiFailure& failure) {
    switch (failure.kind) {
        case ApiFailureKind::offline:
            return SyncPushOutcome::offline;
        case ApiFailureKind::notConfigured:
        case ApiFailureKind::unauthorized:
        case ApiFailureKind::revoked:
        case ApiFailureKind::forbidden:
            return SyncPushOutcome::refused;
        default:
            return SyncPushOutcome::failed;
    }
}

/// Whether the answer may be about what was sent: a server that starts anew, or says so itself, speaks of
/// none. What takes too long may be too large for the line.
bool mayBeAboutRecords(const ApiFailure& failure) {
    if (failure.code == u"timeout") return true;
    const int status = failure.status.value_or(0);
    return outcomeOf(failure) == SyncPushOutcome::failed && failure.kind != ApiFailureKind::rateLimited &&
           !failure.retryable && (status < 502 || status > 504);
}

void add(SyncPushRunResult& total, SyncPushBatchResult batch) {
    total.accepted += batch.accepted;
    total.rejected += batch.rejected;
    total.changedKinds.merge(batch.changedKinds);
}

SyncPushStateRow readPushState(Database& database) {
    return database.find<SyncPushStateRow>(1).value_or(SyncPushStateRow());
}

/// Takes the operations' wire forms with it.
Json pushBody(std::vector<PushOperation>& batch) {
    Json operations = Json::array();
    for (PushOperation& operation : batch)
        operations.push_back(std::move(operation.wire));
    return {{"operations", std::move(operations)}};
}

Json resolveBody(const std::vector<PushOperation>& sent) {
    Json ids = Json::array();
    for (const PushOperation& operation : sent)
        ids.push_back(operation.operationId);
    return {{"operation_ids", std::move(ids)}};
}

bool isPending(Database& database, qint64 seq) {
    return database.value<qint64>("SELECT 1 FROM outbox_records WHERE seq = ? AND state = 'pending'", seq)
        .has_value();
}

void report(const PushOperation& operation) {
    reportFailure(std::make_exception_ptr(
                      Failure(FailureKind::service, u"send an operation"_s, u"the server fails at it"_s)),
                  u"send "_s + operation.operationId);
}

}  // namespace

/// What became of one request.
struct SyncPush::Sent {
    std::vector<PushOperation> operations;
    SyncPushOutcome outcome = SyncPushOutcome::drained;
    /// It may be the fault of something that was sent.
    bool mayBeTheirs = false;
};

/// At which the server failed when they were sent by themselves, again and again.
struct SyncPush::Suspects {
    std::vector<PushOperation> operations = {};
    /// How many had been answered when the first of them failed.
    int answeredBefore = 0;
};

std::chrono::seconds pushBackoffDelay(qint64 failures) {
    if (failures < 1) return 0s;
    return std::min(5s * (1 << std::min<qint64>(failures - 1, 10)), 300s);
}

SyncPush::SyncPush(Database& database, ApiClient& server, const QueuedSecrets& secrets,
                   const RecordBodies& bodies, Turns& talks)
    : database_(database),
      server_(server),
      secrets_(secrets),
      bodies_(bodies),
      talks_(talks),
      batchSize_(largestBatch),
      run_([this] { return runSyncPush(); }) {}

void SyncPush::startUnlessBackingOff() {
    if (hasPassed(pause_, ranAt_)) start();
}

Task<SyncPushRunResult> SyncPush::runSyncPush() {
    status_.set({true, status_->last});
    SyncPushRunResult result;
    try {
        co_await pushOutbox(&result);
        pause_ = 0s;
        if (result.outcome != SyncPushOutcome::drained)
            pause_ = std::max(pushBackoffDelay(readPushState(database_).consecutiveFailures), askedToWait_);
        ranAt_ = now();
    } catch (...) {
        reportFailure(std::current_exception(), u"send to the server"_s);
        result = {};
    }
    status_.set({false, result});
    co_return result;
}

Task<> SyncPush::pushOutbox(SyncPushRunResult* total) {
    askedToWait_ = 0s;
    co_await resolveStaleOperations(total);
    co_await layOverServersRecords(database_, bodies_);
    Suspects suspects;
    total->outcome = co_await sendAll(total, &suspects);
    // When others went through meanwhile, the server is well, and the records are to blame.
    const bool areToBlame = total->accepted + total->rejected > suspects.answeredBefore;
    for (const PushOperation& suspect : suspects.operations) {
        if (!areToBlame) {
            setServerFailsAt(database_, suspect.seq, false);
            continue;
        }
        // Unless it had bad luck twice: now the server is known to be well.
        tryAgainAtOnce(database_, suspect.seq);
        co_await sendBatch(1, total);
        if (doesServerFailAt(database_, suspect.seq)) report(suspect);
    }
    if (!suspects.operations.empty() && !areToBlame) total->outcome = SyncPushOutcome::failed;
    if (total->outcome != SyncPushOutcome::drained) recordPushFailure(total->outcome);
}

bool SyncPush::failsForLong(const PushOperation& operation) {
    const auto since = failsAloneSince_.constFind(operation.seq);
    if (since != failsAloneSince_.cend()) return hasPassed(serverRestart, *since);
    failsAloneSince_.insert(operation.seq, now());
    return false;
}

Task<SyncPushOutcome> SyncPush::sendAll(SyncPushRunResult* total, Suspects* suspects) {
    size_t size = largestBatch;
    for (int batches = 0; batches < batchLimit && suspects->operations.size() < mostSuspects; ++batches) {
        Sent sent = co_await sendBatch(size, total);
        if (sent.operations.empty()) break;
        if (sent.outcome == SyncPushOutcome::drained) continue;
        // A batch that failed may have been carried out in part.
        if (!sent.mayBeTheirs || !co_await resolveStaleOperations(total)) co_return sent.outcome;
        // One record may make the server fail at all: the halves tell which.
        size = std::max<size_t>(sent.operations.size() / 2, 1);
        if (sent.operations.size() > 1) continue;
        PushOperation& alone = sent.operations[0];
        if (!isPending(database_, alone.seq)) {
            // It was carried out, and only the answer came too late.
            size = largestBatch;
            continue;
        }
        if (!alone.isRetry && !failsForLong(alone)) co_return sent.outcome;
        setServerFailsAt(database_, alone.seq, true);
        if (!alone.isRetry) {
            if (suspects->operations.empty()) suspects->answeredBefore = total->accepted + total->rejected;
            suspects->operations.push_back(std::move(alone));
        }
        size = largestBatch;
    }
    co_return SyncPushOutcome::drained;
}

Task<SyncPush::Sent> SyncPush::sendBatch(size_t size, SyncPushRunResult* total) {
    Turn turn(talks_);
    co_await turn.came;
    Sent sent{.operations = co_await selectBatch(std::min(size, size_t(*batchSize_)))};
    if (sent.operations.empty()) co_return sent;
    try {
        batchSize_.begin();
        auto results = co_await ask(u"/v1/sync/push"_s, pushBody(sent.operations));
        batchSize_.went();
        SyncPushBatchResult applied = co_await applyPushResults(database_, bodies_, sent.operations, results);
        freeOnWorker(std::move(results));
        if (applied.accepted + applied.rejected == 0)
            sent.outcome = SyncPushOutcome::deferred;
        else
            recordPushSuccess();
        for (const PushOperation& operation : sent.operations)
            failsAloneSince_.remove(operation.seq);
        add(*total, std::move(applied));
    } catch (const ApiFailure& failure) {
        sent.outcome = outcomeOf(failure);
        sent.mayBeTheirs = mayBeAboutRecords(failure);
        batchSize_.failed(failure, int(sent.operations.size()));
        askedToWait_ = std::min(failure.retryAfter.value_or(0s), longestPause);
    }
    co_return sent;
}

Task<std::vector<PushOperation>> SyncPush::selectBatch(size_t size) {
    std::vector<PushOperation> batch;
    // What was blocked makes room for others: a batch is empty only when nothing can go.
    while (batch.empty()) {
        const QString registration = readRegistrationId(database_);
        PushPlan plan(database_, registration, size);
        Slices slices;
        while (plan.placeSome())
            co_await slices.next();
        if (plan.chosen().empty()) break;
        auto next = plan.chosen().begin();
        const auto takeNext = [&] {
            std::optional<PushOperation> operation;
            handleAlone(database_, *next,
                        [&] { operation = takeForSending(database_, secrets_, bodies_, *next); });
            if (operation) batch.push_back(std::move(*operation));
            return ++next != plan.chosen().end();
        };
        co_await inSlices(database_, takeNext);
        // The till has joined another business meanwhile.
        if (readRegistrationId(database_) != registration) batch.clear();
    }
    co_return batch;
}

Task<bool> SyncPush::resolveStaleOperations(SyncPushRunResult* total) {
    Turn turn(talks_);
    co_await turn.came;
    const auto sent = selectUnresolvedOperations(database_, largestBatch);
    if (sent.empty()) co_return true;
    try {
        const auto results = co_await ask(u"/v1/sync/resolve"_s, resolveBody(sent));
        add(*total, co_await applyPushResults(database_, bodies_, sent, results));
    } catch (const ApiFailure&) {
        // The batches meet the same obstacle and tell of it.
        co_return false;
    }
    co_return true;
}

Task<std::vector<SyncPushResult>> SyncPush::ask(QString path, Json body) {
    ApiRequest request{.method = "POST", .path = std::move(path), .body = std::move(body), .asDevice = true};
    const HttpAnswer answer = co_await server_.requestUnread(std::move(request));
    auto work = [body = answer.body] { return parseSyncPushResults(body); };
    co_return co_await onWorker(std::move(work));
}

void SyncPush::recordPushFailure(SyncPushOutcome outcome) {
    SyncPushStateRow state = readPushState(database_);
    state.lastFailureAt = now();
    state.lastFailure = wireText(outcome);
    ++state.consecutiveFailures;
    database_.put(state);
}

void SyncPush::recordPushSuccess() {
    SyncPushStateRow state = readPushState(database_);
    state.lastSuccessAt = now();
    state.consecutiveFailures = 0;
    database_.put(state);
}

Task<SyncPushRunResult> SyncPush::pushOnce() {
    return run_.run();
}

void SyncPush::start() {
    run_.start();
}

}  // namespace zeq

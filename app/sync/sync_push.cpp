/*
 * Sends the queued operations to the server in batches and applies its verdicts. A run first asks
 * about operations whose answer never came, then sendAll loops over sendBatch until nothing is
 * left, halving the batch after failures to find the record that causes them. Each request takes a
 * turn shared with the pull. The failure count in the database, less the failures forgiven by
 * startAfterFailures, sets the pause that startUnlessBackingOff respects; start and pushOnce
 * ignore it.
 */
#include "app/sync/sync_push.h"

#include <algorithm>

#include "app/core/elapsed.h"
#include "app/core/literals.h"
#include "app/core/names.h"
#include "app/core/stopwatch.h"
#include "app/core/workers.h"
#include "app/database/in_slices.h"
#include "app/database/outbox.h"
#include "app/sync/failure_outcome.h"
#include "app/sync/overtaken.h"
#include "app/sync/push_plan.h"
#include "app/sync/swept_changes.h"

namespace zeq {

// recordPushFailure stores the outcome as text by way of wireText, so a changed word here also
// changes what is stored.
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

// Bounds the rounds of sendAll within one run, failed and empty ones included.
constexpr int batchLimit = 200;
constexpr int largestBatch = 500;
/// A page that stands before a server while it is mended may ask for a day.
constexpr std::chrono::seconds longestPause = 10min;

/// Whether the failure may be about what was sent: a firewall takes a name for an attack, a proxy a price
/// list for too large, and what the server's process dies of looks like a line that broke. That it isn't
/// about the server shows when that answers in between.
bool mayBeAboutRecords(const ApiFailure& failure) {
    return failure.kind != ApiFailureKind::rateLimited && failure.kind != ApiFailureKind::notConfigured;
}

void add(SyncPushRunResult& total, SyncPushBatchResult batch) {
    total.accepted += batch.accepted;
    total.rejected += batch.rejected;
    total.changedKinds.merge(batch.changedKinds);
}

// Refusals count too: a server that refuses something has still worked through it.
int answered(const SyncPushRunResult& total) {
    return total.accepted + total.rejected;
}

SyncPushStateRow readPushState(Database& database) {
    return database.find<SyncPushStateRow>(1).value_or(SyncPushStateRow());
}

/// Takes the operations' wire forms with it.
Json pushBody(std::vector<PushOperation>& batch) {
    // Afterwards the operations have no wire form left, but their ids and numbers remain for
    // applying the results or resolving them.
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

}  // namespace

/// What became of one request.
struct SyncPush::Sent {
    std::vector<PushOperation> operations;
    // For a single request this means that it was answered and something in it was settled, or
    // that there was nothing to send.
    SyncPushOutcome outcome = SyncPushOutcome::drained;
    /// It may be the fault of something that was sent.
    bool mayBeTheirs = false;
    /// The server had failed at it before.
    bool isRetry = false;
};

// Doubles from five seconds: 1 failure gives 5s, 2 give 10s, 6 give 160s, and 7 would give 320s
// but are held to 300s. The exponent stops at 10, so a long row of failures can't overflow the
// shift.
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
      failing_(database),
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
        if (result.outcome != SyncPushOutcome::drained) {
            // Already includes this run, which pushOutbox has recorded.
            const qint64 failures = readPushState(database_).consecutiveFailures;
            // Leaves at least one failure to count. With 6 forgiven and 7 stored, the pause is
            // that of 1, which is 5s. If a success has reset the count and 1 is stored, the
            // forgiven number falls to 0 and the pause is 5s again.
            oldFailures_ = std::min(oldFailures_, failures - 1);
            pause_ = std::max(pushBackoffDelay(failures - oldFailures_), askedToWait_);
        }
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
    // What was sent without an answer may have been carried out, so the server is asked about it
    // before anything goes out again. Only when it has replied are the sets that are still pending
    // made to wait for a pull.
    const auto unanswered = selectUnresolvedOperations(database_, largestBatch);
    if (co_await resolve(unanswered, total)) awaitPullForSets(database_, unanswered);
    co_await layOverServersRecords(database_, bodies_);
    failing_.begin();
    total->outcome = co_await sendAll(total);
    // Nothing else is left to send, yet records that failed were set aside. Unless they may stay
    // so, the run counts as failed and the pause grows.
    if (!failing_.mayStayAside(answered(*total)) && total->outcome == SyncPushOutcome::drained)
        total->outcome = SyncPushOutcome::failed;
    if (total->outcome != SyncPushOutcome::drained) recordPushFailure(total->outcome);
}

Task<SyncPushOutcome> SyncPush::sendAll(SyncPushRunResult* total) {
    // Halves on failure and doubles on success up to the largest batch. If a batch of 500 fails,
    // 250, 125, 62, 31, 15, 7, 3 and 1 follow as long as each fails; a success at 62 makes the
    // next one 124.
    size_t size = largestBatch;
    for (int batches = 0; batches < batchLimit; ++batches) {
        Sent sent = co_await sendBatch(size, total);
        if (sent.operations.empty()) {
            // Nothing can go in the ordinary way. The run ends here unless the operations set
            // aside get their turn.
            if (!failing_.takeTurn(answered(*total))) break;
        } else if (sent.outcome == SyncPushOutcome::drained) {
            size = std::min<size_t>(size * 2, largestBatch);
        } else {
            // A batch that failed may have been carried out in part.
            if (!sent.mayBeTheirs || !co_await resolve(sent.operations, total)) co_return sent.outcome;
            // So it isn't the server that asks to be left alone.
            askedToWait_ = 0s;
            // One record may make the server fail at all: the halves tell which.
            size = std::max<size_t>(sent.operations.size() / 2, 1);
            // Halving can go no further: a single operation failed by itself. The run goes on only
            // if that one can be put under suspicion.
            if (sent.operations.size() == 1 &&
                !failing_.suspect(sent.operations[0], sent.isRetry, answered(*total))) {
                co_return sent.outcome;
            }
        }
    }
    co_return SyncPushOutcome::drained;
}

Task<SyncPush::Sent> SyncPush::sendBatch(size_t size, SyncPushRunResult* total) {
    // Held until the results are applied, so no page of the feed is asked for between the answer
    // and its effect here.
    Turn turn(talks_);
    co_await turn.came;
    LoneOperations lone = failing_.loneOperations();
    Sent sent;
    // Two limits apply: the size that sendAll searches with, and the one that batchSize_ has
    // learnt from earlier requests.
    sent.operations =
        co_await selectBatch(std::min(size, size_t(*batchSize_)), std::move(lone), &sent.isRetry);
    if (sent.operations.empty()) co_return sent;
    const Stopwatch watch;
    try {
        batchSize_.begin();
        auto results = co_await ask(u"/v1/sync/push"_s, pushBody(sent.operations));
        batchSize_.went();
        noteConnection();
        SyncPushBatchResult applied = co_await applyPushResults(database_, bodies_, sent.operations, results);
        // The list may be long, and a worker frees it so that this thread needn't.
        freeOnWorker(std::move(results));
        // An answer that settles nothing isn't a success: the count of failures stays, and the
        // deferred outcome adds one more.
        if (applied.accepted + applied.rejected == 0)
            sent.outcome = SyncPushOutcome::deferred;
        else
            recordPushSuccess();
        failing_.went(sent.operations, sent.isRetry && applied.accepted + applied.rejected > 0);
        add(*total, std::move(applied));
    } catch (const ApiFailure& failure) {
        sent.outcome = outcomeOf<SyncPushOutcome>(failure);
        sent.mayBeTheirs = mayBeAboutRecords(failure);
        // A repeat of something that failed before says little about size, so its failure doesn't
        // shrink later batches. How long it took is noted instead.
        if (sent.isRetry) {
            failing_.failedAgain(watch.time());
        } else {
            batchSize_.failed(failure, int(sent.operations.size()));
        }
        askedToWait_ = std::min(failure.retryAfter.value_or(0s), longestPause);
    }
    co_return sent;
}

Task<std::vector<PushOperation>> SyncPush::selectBatch(size_t size, LoneOperations lone, bool* isRetry) {
    std::vector<PushOperation> batch;
    // What was blocked makes room for others: a batch is empty only when nothing can go.
    while (batch.empty()) {
        const QString registration = readRegistrationId(database_);
        // Made anew in each round, because operations that couldn't be taken have to make room for
        // others.
        PushPlan plan(database_, registration, size, lone);
        Slices slices;
        // Planning pauses between steps, so a long queue doesn't block the till.
        while (plan.placeSome())
            co_await slices.next();
        // Also guards the step below, which reads the first chosen entry before it compares with
        // the end.
        if (plan.chosen().empty()) break;
        *isRetry = plan.isRetry();
        auto next = plan.chosen().begin();
        const auto takeNext = [&] {
            // Stays empty if the operation can't be sent now; the batch then goes without it.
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

// True means that the server has answered, or that there was nothing to ask. It takes a turn of
// its own, so a caller must not hold one: sendAll calls it only after sendBatch has given its turn
// back.
Task<bool> SyncPush::resolve(const std::vector<PushOperation>& sent, SyncPushRunResult* total) {
    if (sent.empty()) co_return true;
    Turn turn(talks_);
    co_await turn.came;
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

// Called at most once per run, however many batches failed, so the count is one of runs and not of
// requests.
void SyncPush::recordPushFailure(SyncPushOutcome outcome) {
    SyncPushStateRow state = readPushState(database_);
    state.lastFailureAt = now();
    state.lastFailure = wireText(outcome);
    ++state.consecutiveFailures;
    database_.put(state);
}

// One settled batch is enough to reset the count. If the same run fails later, it is stored as the
// first failure.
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

// For when the server has shown itself to be well again. The stored count stays, but what has
// gathered so far no longer lengthens the pause, and the run starts without waiting for the
// current one to pass.
void SyncPush::startAfterFailures() {
    const auto& last = status_->last;
    if (!last || (last->outcome != SyncPushOutcome::offline && last->outcome != SyncPushOutcome::failed))
        return;
    oldFailures_ = readPushState(database_).consecutiveFailures;
    start();
}

// An answer proves the connection while the run still goes on, so the old offline result is
// dropped before the end.
void SyncPush::noteConnection() {
    if (status_->last && status_->last->outcome == SyncPushOutcome::offline) status_.set({true, {}});
}

void SyncPush::startWithFailed() {
    // Must come before the start, so that the new run already finds the failed operations
    // released.
    failing_.tryAll();
    start();
}

}  // namespace zeq

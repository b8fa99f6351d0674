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
/// After so many of a kind, one by one, it is the kind.
constexpr int failuresOfKind = 2;
/// So long a server may fail for reasons of its own.
constexpr auto serverRestart = 30s;
/// An answer that takes longer than this holds up who waits for another one.
constexpr auto quickFailure = 1s;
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
    /// The server had failed at it before.
    bool isRetry = false;
};

/// At which the server failed when they were sent by themselves, again and again.
struct SyncPush::Suspects {
    struct Suspect {
        PushOperation operation;
        /// How many others had been answered until then.
        int answeredBefore;
    };
    std::vector<Suspect> open = {};
    /// Others went through since: the server is well, and these are to blame unless they had bad luck twice.
    QSet<qint64> accused = {};
    /// All others have gone: these may be tried once more.
    bool isTheirTurn = false;
    /// So many more of their kinds may still be tried, for one that goes through.
    int samples = 3;
    Instant begunAt = now();

    bool mayRetry() const { return open.empty() || isTheirTurn; }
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
        if (result.outcome != SyncPushOutcome::drained) {
            const qint64 failures = readPushState(database_).consecutiveFailures;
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
    const auto unanswered = selectUnresolvedOperations(database_, largestBatch);
    if (co_await resolve(unanswered, total)) awaitPullForSets(database_, unanswered);
    co_await layOverServersRecords(database_, bodies_);
    Suspects suspects;
    total->outcome = co_await sendAll(total, &suspects);
    accuse(suspects, *total);
    if (!letWait(suspects) && total->outcome == SyncPushOutcome::drained)
        total->outcome = SyncPushOutcome::failed;
    if (total->outcome != SyncPushOutcome::drained) recordPushFailure(total->outcome);
}

void SyncPush::accuse(Suspects& suspects, const SyncPushRunResult& total) {
    std::erase_if(suspects.open, [&](const Suspects::Suspect& suspect) {
        if (total.accepted + total.rejected == suspect.answeredBefore) return false;
        tryAgainAtOnce(database_, suspect.operation.seq);
        suspects.accused.insert(suspect.operation.seq);
        return true;
    });
}

bool SyncPush::letWait(const Suspects& suspects) {
    // Nothing went after them: it may be the server. Changes of one kind can wait, and are named then; a sale
    // or a table can't.
    const bool canWait = std::ranges::all_of(suspects.open, [&](const Suspects::Suspect& suspect) {
        const QString& kind = suspect.operation.kind;
        return kind.contains(u'/') && kind == suspects.open[0].operation.kind;
    });
    if (canWait) return true;
    for (const Suspects::Suspect& suspect : suspects.open) {
        setServerFailsAt(database_, suspect.operation.seq, false);
        failuresInARow_.remove(suspect.operation.kind);
    }
    return false;
}

bool SyncPush::failsForLong(const PushOperation& operation) {
    const auto since = failsAloneSince_.constFind(operation.seq);
    if (since != failsAloneSince_.cend()) return hasPassed(serverRestart, *since);
    failsAloneSince_.insert(operation.seq, now());
    return false;
}

Task<SyncPushOutcome> SyncPush::sendAll(SyncPushRunResult* total, Suspects* suspects) {
    size_t size = largestBatch;
    for (int batches = 0; batches < batchLimit; ++batches) {
        Sent sent = co_await sendBatch(size, *suspects, total);
        if (sent.operations.empty()) {
            accuse(*suspects, *total);
            if (suspects->isTheirTurn || suspects->accused.isEmpty()) break;
            suspects->isTheirTurn = true;
        } else if (sent.outcome == SyncPushOutcome::drained) {
            size = std::min<size_t>(size * 2, largestBatch);
        } else {
            // A batch that failed may have been carried out in part.
            if (!sent.mayBeTheirs || !co_await resolve(sent.operations, total)) co_return sent.outcome;
            // So it isn't the server that asks to be left alone.
            askedToWait_ = 0s;
            // One record may make the server fail at all: the halves tell which.
            size = std::max<size_t>(sent.operations.size() / 2, 1);
            if (sent.operations.size() == 1 && !suspect(sent, *total, suspects)) co_return sent.outcome;
        }
    }
    co_return SyncPushOutcome::drained;
}

bool SyncPush::suspect(Sent& sent, const SyncPushRunResult& total, Suspects* suspects) {
    PushOperation& alone = sent.operations[0];
    // It may have been carried out, and only the answer came too late.
    if (!isPending(database_, alone.seq)) return true;
    // When the server has failed at one for long, the next needn't prove it anew: sales wait behind them.
    if (!sent.isRetry && suspects->open.empty() && !failsForLong(alone)) return false;
    setServerFailsAt(database_, alone.seq, true);
    ++failuresInARow_[alone.kind];
    if (!sent.isRetry || !suspects->mayRetry()) {
        if (sent.isRetry) --suspects->samples;
        suspects->open.push_back({std::move(alone), total.accepted + total.rejected});
    } else if (suspects->accused.remove(alone.seq)) {
        report(alone);
    }
    return true;
}

LoneOperations SyncPush::loneOperations(const Suspects& suspects) const {
    LoneOperations lone;
    for (const auto& [kind, failures] : failuresInARow_.asKeyValueRange())
        if (failures >= failuresOfKind) lone.kinds.insert(kind);
    if (!suspects.mayRetry())
        lone.allowed = suspects.samples > 0 ? LoneOperations::newest : LoneOperations::none;
    else if (!hasPassed(retryPause_, retriedAt_))
        lone.allowed = LoneOperations::sales;
    return lone;
}

Task<SyncPush::Sent> SyncPush::sendBatch(size_t size, const Suspects& suspects, SyncPushRunResult* total) {
    Turn turn(talks_);
    co_await turn.came;
    LoneOperations lone = loneOperations(suspects);
    Sent sent;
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
        freeOnWorker(std::move(results));
        if (applied.accepted + applied.rejected == 0)
            sent.outcome = SyncPushOutcome::deferred;
        else
            recordPushSuccess();
        for (const PushOperation& operation : sent.operations) {
            failsAloneSince_.remove(operation.seq);
            failuresInARow_.remove(operation.kind);
        }
        // What the server failed at, it takes again.
        if (sent.isRetry && applied.accepted + applied.rejected > 0)
            tryKindAgainAtOnce(database_, sent.operations[0].kind, suspects.begunAt);
        add(*total, std::move(applied));
    } catch (const ApiFailure& failure) {
        sent.outcome = outcomeOf<SyncPushOutcome>(failure);
        sent.mayBeTheirs = mayBeAboutRecords(failure);
        if (sent.isRetry) {
            retriedAt_ = now();
            const milliseconds took = watch.time();
            retryPause_ = took >= quickFailure ? 10 * took : 0ms;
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
        PushPlan plan(database_, registration, size, lone);
        Slices slices;
        while (plan.placeSome())
            co_await slices.next();
        if (plan.chosen().empty()) break;
        *isRetry = plan.isRetry();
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

void SyncPush::startAfterFailures() {
    const auto& last = status_->last;
    if (!last || (last->outcome != SyncPushOutcome::offline && last->outcome != SyncPushOutcome::failed))
        return;
    oldFailures_ = readPushState(database_).consecutiveFailures;
    start();
}

void SyncPush::noteConnection() {
    if (status_->last && status_->last->outcome == SyncPushOutcome::offline) status_.set({true, {}});
}

void SyncPush::startWithFailed() {
    tryAllAgainAtOnce(database_);
    retryPause_ = 0ms;
    start();
}

}  // namespace zeq

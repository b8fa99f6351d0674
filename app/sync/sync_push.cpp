#include "app/sync/sync_push.h"

#include "app/core/literals.h"
#include "app/core/names.h"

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

}  // namespace

std::chrono::seconds pushBackoffDelay(qint64 failures) {
    if (failures < 1) return 0s;
    return std::min(5s * (1 << std::min<qint64>(failures - 1, 10)), 300s);
}

SyncPush::SyncPush(Database& database, ApiClient& server, const QueuedSecrets& secrets, Turns& talks)
    : database_(database), server_(server), secrets_(secrets), talks_(talks), run_([this] {
          return runSyncPush();
      }) {}

void SyncPush::startUnlessBackingOff() {
    if (!nextPushAt_ || now() >= *nextPushAt_) start();
}

Task<SyncPushRunResult> SyncPush::runSyncPush() {
    status_.set({true, status_->last});
    SyncPushRunResult result;
    try {
        co_await pushOutbox(&result);
        nextPushAt_.reset();
        if (result.outcome != SyncPushOutcome::drained)
            nextPushAt_ = now() + pushBackoffDelay(readPushState(database_).consecutiveFailures);
    } catch (...) {
        reportFailure(std::current_exception(), u"send to the server"_s);
        result = {};
    }
    status_.set({false, result});
    co_return result;
}

Task<> SyncPush::pushOutbox(SyncPushRunResult* total) {
    co_await resolveStaleOperations(total);
    total->outcome = SyncPushOutcome::drained;
    for (int batches = 0; batches < batchLimit; ++batches) {
        Turn turn(talks_);
        co_await turn.came;
        auto batch = selectPushBatch(database_, secrets_);
        if (batch.empty()) co_return;
        markPushAttempt(database_, batch);
        SyncPushBatchResult applied;
        try {
            const auto results = co_await ask(u"/v1/sync/push"_s, pushBody(batch));
            applied = applyPushResults(database_, batch, results);
        } catch (const ApiFailure& failure) {
            total->outcome = outcomeOf(failure);
        }
        if (total->outcome == SyncPushOutcome::drained && applied.accepted + applied.rejected == 0)
            total->outcome = SyncPushOutcome::deferred;
        if (total->outcome != SyncPushOutcome::drained) {
            recordPushFailure(total->outcome);
            co_return;
        }
        add(*total, std::move(applied));
        recordPushSuccess();
        // After days off line many batches follow each other: the window gets its turn between them.
        co_await pause(0ms);
    }
}

Task<> SyncPush::resolveStaleOperations(SyncPushRunResult* total) {
    Turn turn(talks_);
    co_await turn.came;
    const auto sent = selectUnresolvedOperations(database_);
    if (sent.empty()) co_return;
    try {
        const auto results = co_await ask(u"/v1/sync/resolve"_s, resolveBody(sent));
        add(*total, applyPushResults(database_, sent, results));
    } catch (const ApiFailure&) {
        // The batches meet the same obstacle and tell of it.
    }
}

Task<std::vector<SyncPushResult>> SyncPush::ask(QString path, Json body) {
    co_return parseSyncPushResults(co_await server_.postAsDevice(std::move(path), std::move(body)));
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

}  // namespace zeq

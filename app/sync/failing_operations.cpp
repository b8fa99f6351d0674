#include "app/sync/failing_operations.h"

#include <algorithm>

#include "app/core/elapsed.h"
#include "app/core/error.h"
#include "app/core/literals.h"
#include "app/database/outbox.h"

namespace zeq {

namespace {

/// After so many of a kind, one by one, it is the kind.
constexpr int failuresOfKind = 2;
/// So long a server may fail for reasons of its own.
constexpr auto serverRestart = 30s;
/// An answer that takes longer than this holds up who waits for another one.
constexpr auto quickFailure = 1s;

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

void FailingOperations::begin() {
    run_ = {};
}

LoneOperations FailingOperations::loneOperations() const {
    LoneOperations lone;
    for (const auto& [kind, failures] : failuresInARow_.asKeyValueRange())
        if (failures >= failuresOfKind) lone.kinds.insert(kind);
    if (!mayRetry())
        lone.allowed = run_.samples > 0 ? LoneOperations::newest : LoneOperations::none;
    else if (!hasPassed(retryPause_, retriedAt_))
        lone.allowed = LoneOperations::sales;
    return lone;
}

bool FailingOperations::suspect(PushOperation& alone, bool isRetry, int answered) {
    // It may have been carried out, and only the answer came too late.
    if (!isPending(database_, alone.seq)) return true;
    // When the server has failed at one for long, the next needn't prove it anew: sales wait behind them.
    if (!isRetry && run_.open.empty() && !failsForLong(alone)) return false;
    setServerFailsAt(database_, alone.seq, true);
    ++failuresInARow_[alone.kind];
    if (!isRetry || !mayRetry()) {
        if (isRetry) --run_.samples;
        run_.open.push_back({std::move(alone), answered});
    } else if (run_.accused.remove(alone.seq)) {
        report(alone);
    }
    return true;
}

bool FailingOperations::takeTurn(int answered) {
    accuse(answered);
    if (run_.isTheirTurn || run_.accused.isEmpty()) return false;
    run_.isTheirTurn = true;
    return true;
}

bool FailingOperations::mayStayAside(int answered) {
    accuse(answered);
    // Nothing went after them: it may be the server. Changes of one kind can wait, and are named then; a sale
    // or a table can't.
    const bool canWait = std::ranges::all_of(run_.open, [this](const Suspect& suspect) {
        const QString& kind = suspect.operation.kind;
        return kind.contains(u'/') && kind == run_.open[0].operation.kind;
    });
    if (canWait) return true;
    for (const Suspect& suspect : run_.open) {
        setServerFailsAt(database_, suspect.operation.seq, false);
        failuresInARow_.remove(suspect.operation.kind);
    }
    return false;
}

void FailingOperations::went(const std::vector<PushOperation>& batch, bool wasTaken) {
    for (const PushOperation& operation : batch) {
        failsAloneSince_.remove(operation.seq);
        failuresInARow_.remove(operation.kind);
    }
    if (wasTaken) tryKindAgainAtOnce(database_, batch[0].kind, run_.begunAt);
}

void FailingOperations::failedAgain(milliseconds took) {
    retriedAt_ = now();
    retryPause_ = took >= quickFailure ? 10 * took : 0ms;
}

void FailingOperations::tryAll() {
    tryAllAgainAtOnce(database_);
    retryPause_ = 0ms;
}

void FailingOperations::accuse(int answered) {
    std::erase_if(run_.open, [&](const Suspect& suspect) {
        if (answered == suspect.answeredBefore) return false;
        tryAgainAtOnce(database_, suspect.operation.seq);
        run_.accused.insert(suspect.operation.seq);
        return true;
    });
}

bool FailingOperations::failsForLong(const PushOperation& operation) {
    const auto since = failsAloneSince_.constFind(operation.seq);
    if (since != failsAloneSince_.cend()) return hasPassed(serverRestart, *since);
    failsAloneSince_.insert(operation.seq, now());
    return false;
}

}  // namespace zeq

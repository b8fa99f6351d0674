/*
 * Takes the server's answer to a push apart and writes it into the queue's records.
 * `parseSyncPushResults` turns the answer into results, and `applyPushResults` goes through what
 * was sent, finds the result for each by operation id and hands both to `applyResult`. There the
 * status chooses the path: taken operations are settled, refused ones are settled as refused or
 * stay pending to go again, and the others stay pending as they are or with a new reason. The
 * counts and changed kinds gather in one batch result across the slices.
 */
#include "app/sync/push_results.h"

#include <QHash>

#include "app/core/literals.h"
#include "app/database/in_slices.h"
#include "app/database/journal.h"
#include "app/database/outbox.h"
#include "app/server/api_failure.h"
#include "app/sync/overtaken.h"
#include "app/sync/server_figures.h"
#include "app/sync/settlement.h"

namespace zeq {

namespace {

// An entry without an id or a status gives nothing. Other missing texts become empty, and a
// response that is no object counts as none.
std::optional<SyncPushResult> readResult(const Fields& fields) {
    const auto id = fields.optionalText("operation_id"), status = fields.optionalText("status");
    if (!id || !status) return {};
    const auto textOf = [&](const char* key) { return fields.optionalText(key).value_or(QString()); };
    const Json& response = fields.member("response");
    return SyncPushResult{*id,
                          *status,
                          response.is_object() ? std::optional(response) : std::nullopt,
                          textOf("reason_code"),
                          textOf("reason_message"),
                          textOf("next_action"),
                          fields.optionalText("reject_id")};
}

QString joined(const QString& message, const QString& nextAction) {
    return message.isEmpty() || nextAction.isEmpty() ? message + nextAction : message + u' ' + nextAction;
}

/// `isOld`: newer figures may have come since the server said so.
EntityKinds accept(Database& database, OutboxRecordRow record, const SyncPushResult& result, bool isOld) {
    if (result.response && !isOld) keepServerFigures(database, record, *result.response);
    record.response = result.response ? std::optional(jsonText(*result.response)) : std::nullopt;
    // A message left from an earlier "deferred" would otherwise stay on an operation that was
    // taken.
    record.reasonMessage.reset();
    return settle(database, std::move(record), result.status);
}

EntityKinds reject(Database& database, OutboxRecordRow record, const SyncPushResult& result) {
    record.reasonMessage = joined(result.reasonMessage, result.nextAction);
    record.rejectId = result.rejectId;
    return settle(database, std::move(record), result.status, result.reasonCode);
}

/// Over what somebody else has changed, and under another id: the server's word on the first one is final.
void sendAgainLater(Database& database, OutboxRecordRow record, const QString& wait) {
    // The state isn't touched: `applyResult` lets only pending records come this far, so this one
    // stays in the queue. The `put` below also saves the payload that `forgetsMember` may have
    // changed.
    record.reasonCode = wait.isEmpty() ? std::nullopt : std::optional(wait);
    record.attempts = 0;
    database.put(record);
    database.put(RefusalDecisionRow{.operationId = record.operationId, .sentAs = newUuidV7()});
}

/// Somebody has deleted the member who was buying here. The sale needs them no more. Where they owe it, a
/// person hears of that first: once they send it again it goes, and only the debt is refused.
bool forgetsMember(Database& database, OutboxRecordRow& record, const QString& reasonCode) {
    Json payload = storedJson(record.payload);
    // Needing "customer_id" in the payload also ends the repetition: once it is erased, the same
    // refusal gives false here, and the sale is rejected.
    if (record.operationType != u"order.create" || !reasonCode.endsWith(u"not_found") ||
        !reasonCode.contains(u"customer") || !payload.contains("customer_id"))
        return false;
    const auto owes = database.value<qint64>(
        "SELECT 1 FROM outbox_records WHERE registration = ? AND state = 'pending' AND seq > ? AND "
        "operation_type = 'loan.charge' AND group_id = ?",
        record.registration, record.seq, record.groupId);
    // `sendAgain` leaves such a row for the sale. Without one, a sale with a pending debt behind
    // it is refused; with one, the member is taken off.
    if (owes && !database.find<RefusalDecisionRow>(record.operationId)) return false;
    payload.erase("customer_id");
    // Changed only in memory; the caller has to store the record.
    record.payload = jsonText(payload);
    return true;
}

/// Somebody else was faster with what this till deletes: it is gone, as the person wanted.
bool isGoneAnyway(const OutboxRecordRow& record, const QString& reasonCode) {
    return record.operationType == u"api.call" && reasonCode.endsWith(u"not_found") &&
           storedJson(record.payload).value("method", Json()) == "DELETE";
}

void applyResult(Database& database, const RecordBodies& bodies, OutboxRecordRow record,
                 const SyncPushResult& result, SyncPushBatchResult& batch) {
    // Somebody else may have ended it while the answer was on its way.
    if (record.state != u"pending") return;
    record.lastAttemptAt = now();
    const bool isTaken = result.status == u"accepted" || result.status == u"duplicate";
    // Of what it had taken before, the server repeats its first answer. If it hadn't, the next pull tells.
    const bool isOld = ToldEntries::mayHave(database, record.operationId, record.operationId);
    ToldEntries::endDoubt(database, record.operationId, isTaken && record.operationType == u"api.call");
    if (isTaken) {
        batch.changedKinds.merge(accept(database, std::move(record), result, isOld));
        ++batch.accepted;
    } else if (result.status == u"rejected" && isGoneAnyway(record, result.reasonCode)) {
        // Settled like something that the server already had, so it counts as accepted though the
        // status was "rejected".
        batch.changedKinds.merge(settle(database, std::move(record), u"duplicate"_s));
        ++batch.accepted;
    } else if (result.status == u"rejected") {
        const QString wait = waitAfterConflict(database, bodies, record, result.reasonCode);
        // The order matters: with a conflict to wait for, `forgetsMember` isn't asked and the
        // payload keeps its member. Only when neither helps is the refusal final.
        if (wait.isEmpty() && !forgetsMember(database, record, result.reasonCode)) {
            readAnewBehind(database, bodies, record);
            batch.changedKinds.merge(reject(database, std::move(record), result));
        } else
            sendAgainLater(database, std::move(record), wait);
        // Counts also what goes again later, so it may be more than the operations that end up
        // refused.
        ++batch.rejected;
    } else {
        // Any other status, the empty one included, leaves the reason as it was and stores only
        // the time of the attempt.
        if (result.status == u"deferred") {
            record.reasonCode = result.reasonCode;
            record.reasonMessage = result.reasonMessage;
        }
        database.put(record);
    }
}

}  // namespace

std::vector<SyncPushResult> parseSyncPushResults(const QByteArray& answer) {
    // Unreadable JSON becomes null, which has no list of results, and so ends in the same
    // exception as a missing list.
    const Json json = parseJson(answer).value_or(Json());
    const Fields fields(json, {}, Fields::lenient);
    if (!fields.member("results").is_array())
        throw ApiFailure(ApiFailureKind::server, {.code = u"unreadable_push"_s});
    std::vector<SyncPushResult> results;
    for (const Fields& entry : fields.objects("results")) {
        if (auto result = readResult(entry)) results.push_back(std::move(*result));
    }
    return results;
}

Task<SyncPushBatchResult> applyPushResults(Database& database, const RecordBodies& bodies,
                                           const std::vector<PushOperation>& sent,
                                           const std::vector<SyncPushResult>& results) {
    // Points into `results`, which must not change meanwhile. If an id comes twice, the later
    // result replaces the earlier one.
    QHash<QString, const SyncPushResult*> byId;
    for (const SyncPushResult& result : results)
        byId.insert(result.operationId, &result);
    // Stands in for operations that the answer leaves out: its empty status leads to the last
    // branch of `applyResult`, so they stay pending.
    static const SyncPushResult unanswered;
    SyncPushBatchResult batch;
    auto next = sent.begin();
    const auto applyNext = [&] {
        // Read only when its turn comes, since the record may have changed while earlier slices
        // ran.
        auto record = database.find<OutboxRecordRow>(next->seq);
        if (!record)
            throw Failure(FailureKind::state, u"apply the server's answer"_s,
                          u"no record of "_s + next->operationId);
        handleAlone(database, next->seq, [&] {
            applyResult(database, bodies, std::move(*record), *byId.value(next->operationId, &unanswered),
                        batch);
        });
        return ++next != sent.end();
    };
    co_await inSlices(database, applyNext);
    co_return batch;
}

}  // namespace zeq

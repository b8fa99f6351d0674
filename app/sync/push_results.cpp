#include "app/sync/push_results.h"

#include <QHash>

#include "app/core/literals.h"
#include "app/database/in_slices.h"
#include "app/database/outbox.h"
#include "app/server/api_failure.h"
#include "app/sync/push_plan.h"
#include "app/sync/server_figures.h"
#include "app/sync/settlement.h"

namespace zeq {

namespace {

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

EntityKinds accept(Database& database, OutboxRecordRow record, const SyncPushResult& result) {
    if (result.response) keepServerFigures(database, record, *result.response);
    record.response = result.response ? std::optional(jsonText(*result.response)) : std::nullopt;
    record.reasonMessage.reset();
    return settle(database, std::move(record), result.status);
}

EntityKinds reject(Database& database, OutboxRecordRow record, const SyncPushResult& result) {
    record.reasonMessage = joined(result.reasonMessage, result.nextAction);
    record.rejectId = result.rejectId;
    return settle(database, std::move(record), result.status, result.reasonCode);
}

/// A PIN that was refused because something else of the person had changed. The last one typed is meant.
bool isOutrunPin(const OutboxRecordRow& record, const SyncPushResult& result) {
    constexpr qint64 mostAttempts = 5;
    if (record.operationType != u"api.call" || record.attempts >= mostAttempts ||
        !result.reasonCode.endsWith(u".version_conflict"))
        return false;
    const Json payload = storedJson(record.payload);
    return Fields(payload, {}, Fields::lenient).optionalText("path").value_or(QString()).endsWith(u"/pin");
}

void applyResult(Database& database, OutboxRecordRow record, const SyncPushResult& result,
                 SyncPushBatchResult& batch) {
    // Somebody else may have ended it while the answer was on its way.
    if (record.state != u"pending") return;
    record.lastAttemptAt = now();
    if (result.status == u"accepted" || result.status == u"duplicate") {
        batch.changedKinds.merge(accept(database, std::move(record), result));
        ++batch.accepted;
    } else if (result.status == u"rejected" && isOutrunPin(record, result)) {
        record.reasonCode = awaitsPull;
        database.put(record);
        database.put(RefusalDecisionRow{.operationId = record.operationId, .sentAs = newUuidV7()});
        ++batch.rejected;
    } else if (result.status == u"rejected") {
        batch.changedKinds.merge(reject(database, std::move(record), result));
        ++batch.rejected;
    } else {
        if (result.status == u"deferred") {
            record.reasonCode = result.reasonCode;
            record.reasonMessage = result.reasonMessage;
        }
        database.put(record);
    }
}

}  // namespace

std::vector<SyncPushResult> parseSyncPushResults(const QByteArray& answer) {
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

Task<SyncPushBatchResult> applyPushResults(Database& database, const std::vector<PushOperation>& sent,
                                           const std::vector<SyncPushResult>& results) {
    QHash<QString, const SyncPushResult*> byId;
    for (const SyncPushResult& result : results)
        byId.insert(result.operationId, &result);
    static const SyncPushResult unanswered;
    SyncPushBatchResult batch;
    auto next = sent.begin();
    const auto applyNext = [&] {
        auto record = database.find<OutboxRecordRow>(next->seq);
        if (!record)
            throw Failure(FailureKind::state, u"apply the server's answer"_s,
                          u"no record of "_s + next->operationId);
        applyResult(database, std::move(*record), *byId.value(next->operationId, &unanswered), batch);
        return ++next != sent.end();
    };
    co_await inSlices(database, applyNext);
    co_return batch;
}

}  // namespace zeq

/*
 * Carries out what the sync tests script for the server and do on the till. Answers wait in a
 * queue and a call takes the front one; once none is left, a call goes to `otherwise` if that is
 * set, and else it is offline. The till's helpers work on its own database, so a test queues work,
 * scripts the answers, runs a pull or push and reads the rows back.
 */
#include "tests/sync/scripted_till.h"

#include "app/database/outbox.h"
#include "app/database/rows/catalog.h"

namespace zeq {

void ScriptedServer::answer(const Json& json, int status) {
    answer([json, status](const HttpCall&) { return HttpAnswer{status, {}, jsonBytes(json)}; });
}

void ScriptedServer::refuse(int status, const QString& code) {
    answer({{"error", {{"code", code}}}}, status);
}

void ScriptedServer::breakLine() {
    answer([](const HttpCall&) { return offline(); });
}

HttpAnswer ScriptedServer::next(const HttpCall& call) {
    if (answers_.empty()) return otherwise ? otherwise(call) : offline();
    // Taken out of the queue before it runs, so an answer that throws is used up all the same.
    const Answer next = std::move(answers_.front());
    answers_.pop_front();
    return next(call);
}

void ScriptedTill::join(const QString& tenant) {
    database.put(DeviceRegistrationRow{.phase = u"registered"_s, .tenantId = tenant, .deviceId = u"d1"_s});
}

QString ScriptedTill::queue(const QString& type, const Json& payload, std::optional<QString> group,
                            std::optional<QString> id) {
    // A test that passes {} for the payload gives null, which is queued as an empty object.
    return enqueueOutboxOperation(database, {type, now(), payload.is_null() ? Json::object() : payload,
                                             std::move(group), std::move(id)});
}

QString ScriptedTill::rename(const QString& productId, const QString& name) {
    const ServerWrite write{.method = u"PATCH"_s,
                            .path = u"/catalog/products/"_s + productId,
                            .body = Json{{"name", name}},
                            .touched = {{u"product"_s, productId}}};
    return queueServerWrite(database, secrets, u"st1"_s, write, [&] {
        database.run("UPDATE mirror_products SET name = ?, version = version + 1 WHERE id = ?", name,
                     productId);
    });
}

OutboxRecordRow ScriptedTill::record(const QString& operationId) {
    // The id has to be in the outbox: the result is dereferenced unchecked.
    return *database.first<OutboxRecordRow>("WHERE operation_id = ?", operationId);
}

QString ScriptedTill::productName(const QString& id) {
    const auto product = database.find<MirrorProductRow>(id);
    return product ? product->name : QString();
}

}  // namespace zeq

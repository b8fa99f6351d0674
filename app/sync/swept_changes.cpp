#include "app/sync/swept_changes.h"

#include <algorithm>
#include <map>

#include "app/core/literals.h"
#include "app/database/outbox.h"
#include "app/database/record_changes.h"
#include "app/database/rows/catalog.h"
#include "app/server/server_write.h"
#include "app/sync/mirror_edits.h"
#include "app/sync/push_plan.h"

namespace zeq {

namespace {

/// By then another till's change has arrived, and nobody can have taken this one back on purpose.
constexpr auto safeAfter = 5s;
/// Stored times are whole seconds, and an answer's may be that of the next one.
constexpr auto freshFor = safeAfter - 2s;

/// A server that doesn't keep what it takes isn't asked for ever.
constexpr int mostTries = 5;
constexpr auto triesKey = "tries";

/// What this till has changed lately in one set, or one code that it gave to a product.
struct FreshChange {
    std::vector<OutboxRecordRow> records = {};
    QString path = {};
    bool isCode = false;
    /// In the body of the write.
    Json changes = Json::object();
    /// Their rows by kind and id.
    Json rows = Json::object();
};

bool writesWholeSet(const Json& payload) {
    return payload.is_object() && payload.value("method", Json()) == "PUT" && !payload.contains("if_match");
}

bool addsCode(const OutboxRecordRow& record, const Json& payload) {
    return kindOfOperation(record.operationType, payload) == u"POST /catalog/products/*/barcodes";
}

const QByteArray taken =
    "operation_id IN (SELECT operation_id FROM queued_changes) AND +registration = ? AND +state IN "
    "('accepted', 'duplicate') ";
/// Not those of the last seconds: somebody else's write may still be on its way. What lies further ahead was
/// answered before the PC's clock was set back.
const QByteArray longEnough = "AND resolved_at NOT BETWEEN ? AND ? ";

/// Codes that the feed has brought back. A shop may give thousands at once.
void forgetSafeCodes(Database& database, Instant from, Instant to) {
    database.run(
        "DELETE FROM queued_changes WHERE operation_id IN (SELECT operation_id FROM outbox_records "
        "JOIN mirror_barcodes ON code = payload ->> '$.body.code' WHERE " +
            taken + longEnough + "AND generation >= 0)",
        readRegistrationId(database), from, to);
}

/// By set or code.
std::map<QString, FreshChange> freshChanges(Database& database, Instant from, Instant to) {
    std::map<QString, FreshChange> all;
    for (OutboxRecordRow& record : database.all<OutboxRecordRow>(
             "WHERE " + taken + longEnough + "ORDER BY +seq", readRegistrationId(database), from, to)) {
        const auto queued = database.find<QueuedChangesRow>(record.operationId);
        const Json payload = storedJson(record.payload);
        const QString path = textAt(payload, "path");
        const bool isCode = addsCode(record, payload);
        FreshChange& change = all[isCode ? record.operationId : path];
        change.path = path;
        change.isCode = isCode;
        change.changes = isCode ? changesBetween({}, payload.value("body", Json()))
                                : joinedChanges(std::move(change.changes), storedJson(queued->body));
        change.rows.update(storedJson(queued->rows));
        change.records.push_back(std::move(record));
    }
    return all;
}

/// Each row that the till has changed, with its key.
template <class Use>
void forEachRow(const FreshChange& change, Use use) {
    for (const auto& [name, changes] : change.rows.items()) {
        const QString record = QString::fromStdString(name);
        if (name != triesKey)
            use(MirrorEntityKey{record.section(u':', 0, 0), record.section(u':', 1)}, changes);
    }
}

/// As the server has it. This till's own rows stand until the feed has missed them twice.
std::optional<Json> setAtServer(Database& database, const RecordBodies& bodies, const FreshChange& change) {
    std::vector<std::pair<MirrorEntityKey, std::optional<Json>>> missing;
    forEachRow(change, [&](const MirrorEntityKey& key, const Json&) {
        if (!isAwaited(database, key)) return;
        missing.emplace_back(key, readMirrorRow(database, key));
        restoreMirrorRow(database, key, {});
    });
    const auto body = bodies.fromRows(change.path);
    for (const auto& [key, row] : missing)
        restoreMirrorRow(database, key, row);
    return body ? std::optional(body->body) : std::nullopt;
}

/// The state of what this till has written of the same record since. None: nothing.
std::optional<QString> laterWrite(Database& database, const OutboxRecordRow& record) {
    return database.value<QString>(
        "SELECT state FROM outbox_records WHERE seq > ? AND +registration = ? AND +group_id IS ? AND "
        "operation_type = 'api.call' AND state IN ('pending', 'accepted', 'duplicate') AND "
        "payload ->> '$.method' = 'PUT' ORDER BY seq DESC LIMIT 1",
        record.seq, record.registration, record.groupId);
}

/// An empty object: the server has lost the code. None: it has it, or there is nothing left to give it to.
std::optional<Json> codeAtServer(Database& database, const FreshChange& change) {
    const QString product = change.path.section(u'/', 3, 3);
    const Json code = change.changes.value("code", Json::array({nullptr, ""}))[1];
    const auto row = database.first<MirrorBarcodeRow>("WHERE code = ?", code.get<QString>());
    const bool isLost = row ? row->productId == product && isAwaited(database, {u"barcode"_s, row->id})
                            : database.find<MirrorProductRow>(product).has_value();
    // What this till has written of the product since names its codes as a person here wants them.
    if (!isLost || laterWrite(database, change.records.back())) return {};
    return Json::object();
}

void sendAnew(Database& database, const FreshChange& change, const Json& before, const Json& after) {
    const OutboxRecordRow& record = change.records.back();
    Json payload = storedJson(record.payload);
    payload["body"] = after;
    const QString id = enqueueOutboxOperation(
        database, {record.operationType, now(), std::move(payload), record.groupId, newUuidV7()});
    Json rows = change.rows;
    rows[triesKey] = rows.value(triesKey, 0) + 1;
    database.insert(QueuedChangesRow{id, jsonText(rows), jsonText(changesBetween(before, after))});
    if (!change.isCode) return;
    // Until the feed brings it anew, the code is scanned here as before.
    forEachRow(change, [&](const MirrorEntityKey& key, const Json& changes) {
        if (key.entityType != u"barcode") return;
        if (!readMirrorRow(database, key)) restoreMirrorRow(database, key, withChanges({}, changes));
        awaitFeed(database, key);
    });
}

/// Whether it goes once more.
bool checkChange(Database& database, const RecordBodies& bodies, const FreshChange& change, Instant askedAt) {
    const OutboxRecordRow& last = change.records.back();
    if (!change.isCode && laterWrite(database, last) == u"pending") return false;
    // By now a colleague may have seen it and taken it back.
    const auto age = askedAt - last.resolvedAt.value_or(last.occurredAt);
    const bool isOld = age < 0s || age >= 2 * safeAfter;
    const auto present = isOld           ? std::nullopt
                         : change.isCode ? codeAtServer(database, change)
                                         : setAtServer(database, bodies, change);
    const Json wanted = present ? withLostChanges(*present, change.changes) : Json();
    const bool isSwept = present && wanted != *present && change.rows.value(triesKey, 0) < mostTries;
    if (isSwept) sendAnew(database, change, *present, wanted);
    for (const OutboxRecordRow& record : change.records)
        database.remove<QueuedChangesRow>(record.operationId);
    return isSwept;
}

}  // namespace

bool canBeSwept(const OutboxRecordRow& record) {
    if (record.operationType != u"api.call") return false;
    const Json payload = storedJson(record.payload);
    return writesWholeSet(payload) || addsCode(record, payload);
}

void awaitPullForSets(Database& database, const std::vector<PushOperation>& sent) {
    for (const PushOperation& operation : sent) {
        auto record = database.find<OutboxRecordRow>(operation.seq);
        if (!record || record->state != u"pending" || record->reasonCode ||
            record->operationType != u"api.call" || !writesWholeSet(storedJson(record->payload)) ||
            !database.find<QueuedChangesRow>(record->operationId))
            continue;
        record->reasonCode = awaitsPull;
        record->lastAttemptAt = now();
        database.put(*record);
    }
}

bool hasFreshChanges(Database& database) {
    return database
        .value<qint64>("SELECT 1 FROM outbox_records WHERE " + taken + "LIMIT 1",
                       readRegistrationId(database))
        .has_value();
}

bool sendSweptChangesAgain(Database& database, const RecordBodies& bodies, Instant askedAt) {
    if (!hasFreshChanges(database)) return false;
    return database.transaction([&] {
        const Instant from = askedAt - freshFor, to = now() + 1s;
        forgetSafeCodes(database, from, to);
        bool any = false;
        for (const auto& [name, change] : freshChanges(database, from, to))
            any |= checkChange(database, bodies, change, askedAt);
        return any;
    });
}

std::optional<milliseconds> timeToSweepCheck(Database& database, Instant pulledAt) {
    Rows answers = database.query("SELECT MIN(resolved_at), MAX(resolved_at) FROM outbox_records WHERE " +
                                      taken + "AND resolved_at >= ?",
                                  readRegistrationId(database), pulledAt - freshFor);
    const auto first = answers.next() ? answers.get<std::optional<Instant>>(0) : std::nullopt;
    if (!first) return {};
    // One pull tells of all that came shortly after each other, and before the first is old.
    const Instant due = std::min(answers.get<Instant>(1) + safeAfter, *first + 2 * safeAfter - 1s);
    return std::clamp<milliseconds>(due - now(), 0s, safeAfter);
}

}  // namespace zeq

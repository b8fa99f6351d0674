/*
 * Brings queued operations from the outbox into the form in which they are sent, and keeps the
 * marks that decide when they are tried again. `takeForSending` renews a record, checks what it
 * depends on, and then either blocks it with a reason or counts the attempt and builds the wire
 * form. The other functions read or set `reason_code` and `last_attempt_at`, by which `PushPlan`
 * picks what goes next. Their updates touch pending rows alone, so an operation that has ended
 * stays as it is.
 */
#include "app/sync/push_batch.h"

#include "app/core/literals.h"
#include "app/database/outbox.h"
#include "app/server/server_write.h"
#include "app/sync/order_ids.h"
#include "app/sync/overtaken.h"
#include "app/sync/push_plan.h"
#include "app/sync/settlement.h"

namespace zeq {

namespace {

/// Brings a write up to what others have changed meanwhile. While the server's word on it is missing it stays
/// as it was sent. False: somebody else was faster, and yet there is nothing newer.
bool renew(Database& database, const RecordBodies& bodies, OutboxRecordRow& record) {
    const bool isWaiting = record.reasonCode == awaitsPull;
    // An API call that was never sent is laid over the newest copy. After a first attempt the
    // server may have it already, so it must go again unchanged unless it was told to wait for a
    // pull.
    if (!isWaiting && (record.operationType != u"api.call" || record.attempts > 0)) return true;
    const bool isNewer = layOverCopy(database, bodies, record);
    const bool wasRefused = isWaiting && database.find<RefusalDecisionRow>(record.operationId);
    if (isWaiting) record.reasonCode.reset();
    // The cleared reason has to be saved even when the copy brought nothing newer, or the record
    // would go on waiting for a pull.
    if (isWaiting || isNewer) database.put(record);
    return isNewer || !wasRefused;
}

/// A guest whose booking was refused is served all the same: the server has nothing that the later steps
/// could change.
bool fellWithFirst(Database& database, const OutboxRecordRow& record) {
    // The first record of a group gives the group its id, so it can't fall with itself.
    if (record.operationId == *record.groupId) return false;
    const auto state =
        database.value<QString>("SELECT state FROM outbox_records WHERE operation_id = ?", *record.groupId);
    // A first record that is still pending stops nobody here; only one that ended badly does.
    return state == u"rejected" || state == u"blocked" || state == u"aside";
}

/// A sale that has ended takes no payment any more, and a refused one may still be taken. Debts are charged
/// behind its end as well.
bool lacksPayment(Database& database, const OutboxRecordRow& record) {
    return record.operationType == u"order.complete" &&
           database.value<qint64>(
               "SELECT 1 FROM outbox_records WHERE registration = ? AND state IN ('rejected', 'blocked') "
               "AND group_id = ? AND operation_type = 'payment.capture' LIMIT 1",
               record.registration, *record.groupId);
}

// `instr` merely narrows the rows, since the id may stand anywhere in a payload, such as in the
// path of a later change. `createdRecord` then tells whether the call was the one that creates the
// record. A pending creation at which the server fails counts as in vain, too.
bool wasCreatedInVain(Database& database, const QString& registration, const QString& id) {
    Rows refused = database.query(
        "SELECT payload FROM outbox_records WHERE registration = ? AND (state IN ('rejected', 'blocked', "
        "'aside') OR (state = 'pending' AND reason_code = ?)) AND operation_type = 'api.call' AND "
        "instr(payload, ?) > 0",
        registration, serverFailsAt, id);
    while (refused.next()) {
        if (createdRecord(storedJson(refused.get<QString>(0))) == id) return true;
    }
    return false;
}

/// A guest whom the server didn't take as a member, or fails at, has their hour all the same.
void leaveOutRefusedMember(Database& database, const OutboxRecordRow& booking, Json& payload) {
    // Only the payload to be sent loses the member. The stored one keeps it, so a later attempt
    // names the member again if they have been taken by then.
    const auto member = Fields(payload, {}, Fields::lenient).optionalText("customer_id");
    if (member && wasCreatedInVain(database, booking.registration, *member)) payload.erase("customer_id");
}

/// Why the operation can never be sent; empty: `payload` is ready.
QString prepare(Database& database, const QueuedSecrets& secrets, const RecordBodies& bodies,
                OutboxRecordRow& record, Json& payload) {
    // Has to come before the payload is parsed, because renewing may rewrite it.
    if (!renew(database, bodies, record)) return u"terminal.version_conflict"_s;
    auto stored = parseJson(record.payload.toUtf8());
    if (stored && stored->is_object()) stored = secrets.open(std::move(*stored));
    if (!stored || !stored->is_object()) return u"terminal.unreadable_payload"_s;
    payload = std::move(*stored);
    if (record.operationType == u"appointment.book") leaveOutRefusedMember(database, record, payload);
    if (!record.groupId) return {};
    // Outside a sale only the group's first record matters. Parts of a sale go by the state of the
    // sale as a whole, below.
    if (!isPartOfSale(record.operationType))
        return fellWithFirst(database, record) ? u"terminal.earlier_record_rejected"_s : QString();
    const auto sale = saleOf(database, record);
    // Without the sale nothing of it can be taken. Whatever else was refused of it costs only itself.
    if (sale.isRefused || lacksPayment(database, record)) return u"terminal.earlier_record_rejected"_s;
    if (!needsServerOrderId(record.operationType, payload)) return {};
    if (sale.orderId.isEmpty()) return u"terminal.no_order_id"_s;
    payload = withServerOrderId(record.operationType, std::move(payload), sale.orderId);
    record.payload = jsonText(payload);
    database.put(record);
    return {};
}

PushOperation operationOf(Database& database, const OutboxRecordRow& record, Json payload) {
    const auto decision = database.find<RefusalDecisionRow>(record.operationId);
    // After a refusal the operation may have gone out under another id. The server knows it by
    // that one, so `sentAs` wins over the till's own id.
    const QString id = decision ? decision->sentAs.value_or(record.operationId) : record.operationId;
    // Worked out before the payload is moved into the wire form, which leaves nothing to read the
    // path from.
    const QString kind = kindOfOperation(record.operationType, payload);
    return {record.seq, id,
            Json{{"operation_id", id},
                 {"operation_type", record.operationType},
                 {"occurred_at", isoText(record.occurredAt)},
                 {"payload", std::move(payload)}},
            kind};
}

}  // namespace

std::optional<PushOperation> takeForSending(Database& database, const QueuedSecrets& secrets,
                                            const RecordBodies& bodies, qint64 seq) {
    auto record = database.find<OutboxRecordRow>(seq);
    // Somebody may have ended it since it was chosen.
    if (!record || record->state != u"pending") return {};
    Json payload;
    const QString obstacle = prepare(database, secrets, bodies, *record, payload);
    if (!obstacle.isEmpty()) {
        settle(database, *record, u"blocked"_s, obstacle);
        return {};
    }
    // The count is raised only after `prepare`, which looks at the attempts made before this one
    // and may write the whole row back. Raised earlier, a first attempt would look like a repeated
    // one and would not be renewed.
    database.run("UPDATE outbox_records SET attempts = attempts + 1, last_attempt_at = ? WHERE seq = ?",
                 now(), seq);
    return operationOf(database, *record, std::move(payload));
}

// If the work throws, its transaction is undone, and the mark is written outside of it so that it
// lasts. The exception ends here and the caller goes on with the next operation. With
// `last_attempt_at` set to now, the waiting time in `PushPlan` starts afresh.
void handleAlone(Database& database, qint64 seq, const std::function<void()>& work) {
    try {
        database.transaction(work);
    } catch (...) {
        reportFailure(std::current_exception(), u"handle a queued operation"_s);
        database.run(
            "UPDATE outbox_records SET reason_code = ?, last_attempt_at = ? WHERE seq = ? AND state = "
            "'pending'",
            serverFailsAt, now(), seq);
    }
}

// `COALESCE` on the reason is needed because NULL NOT IN (...) isn't true in SQL and would drop
// the operations that have no reason at all. The left join keeps those without a refusal decision,
// which go by their own id. The result carries only `seq` and that id; `wire` and `kind` stay
// empty.
std::vector<PushOperation> selectUnresolvedOperations(Database& database, size_t limit) {
    Rows rows = database.query(
        "SELECT seq, COALESCE(sent_as, operation_id) FROM outbox_records LEFT JOIN refusal_decisions USING "
        "(operation_id) "
        "WHERE registration = ? AND state = 'pending' AND attempts > 0 AND COALESCE(reason_code, '') NOT IN "
        "(?, ?, ?) "
        "ORDER BY seq LIMIT ?",
        readRegistrationId(database), serverFailsAt, awaitsPull, awaitsRecord, limit);
    std::vector<PushOperation> found;
    while (rows.next())
        found.push_back({rows.get<qint64>(0), rows.get<QString>(1)});
    return found;
}

// Taking the mark away clears whatever reason the record has, but leaves the time of its last
// attempt.
void setServerFailsAt(Database& database, qint64 seq, bool fails) {
    database.run("UPDATE outbox_records SET reason_code = ? WHERE seq = ? AND state = 'pending'",
                 fails ? std::optional(serverFailsAt) : std::nullopt, seq);
}

// `PushPlan` reads a missing time as the start of 1970, so the operation is due at once and comes
// before those with a later time.
void tryAgainAtOnce(Database& database, qint64 seq) {
    database.run("UPDATE outbox_records SET last_attempt_at = NULL WHERE seq = ? AND state = 'pending'", seq);
}

void tryKindAgainAtOnce(Database& database, const QString& kind, Instant triedBefore) {
    std::vector<qint64> waiting;
    Rows rows = database.query(
        "SELECT seq, operation_type, payload FROM outbox_records WHERE registration = ? AND state = "
        "'pending' AND reason_code = ? AND last_attempt_at < ?",
        readRegistrationId(database), serverFailsAt, triedBefore);
    while (rows.next()) {
        if (kindOfOperation(rows.get<QString>(1), storedJson(rows.get<QString>(2))) == kind)
            waiting.push_back(rows.get<qint64>(0));
    }
    // Updated only after all rows are read, so that the query doesn't run over a table that
    // changes beneath it.
    for (const qint64 seq : waiting)
        tryAgainAtOnce(database, seq);
}

// Needs no payloads, as the kind doesn't matter here: one statement frees all that wait in this
// registration.
void tryAllAgainAtOnce(Database& database) {
    database.run(
        "UPDATE outbox_records SET last_attempt_at = NULL WHERE registration = ? AND state = 'pending' AND "
        "reason_code = ?",
        readRegistrationId(database), serverFailsAt);
}

}  // namespace zeq

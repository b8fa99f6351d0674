#include "app/sync/settlement.h"

#include "app/core/literals.h"
#include "app/database/outbox.h"
#include "app/server/queued_secrets.h"
#include "app/sync/mirror_apply.h"
#include "app/sync/mirror_edits.h"
#include "app/sync/push_plan.h"
#include "app/sync/swept_changes.h"

namespace zeq {

namespace {

// Two ranges of the index; with <> the database would read every record that there ever was.
const QByteArray stranded =
    " FROM outbox_records WHERE (registration < ?1 OR registration > ?1) AND state NOT IN ('accepted', "
    "'duplicate')";

void blankSecrets(OutboxRecordRow& record) {
    if (record.operationType != u"api.call") return;
    const auto payload = parseJson(record.payload.toUtf8());
    if (const auto blank = payload ? QueuedSecrets::blank(*payload) : std::nullopt)
        record.payload = jsonText(*blank);
}

/// A sale or a reservation stands and falls with its first operation, which bears the id of the group. What
/// follows are facts, of which none may cost another, also where another till made the first one. The writes
/// of a group without such a first one build on each other.
bool isFact(Database& database, const OutboxRecordRow& record) {
    if (record.operationId == *record.groupId) return false;
    return record.operationType != u"api.call" ||
           database.value<qint64>("SELECT 1 FROM outbox_records WHERE operation_id = ?", *record.groupId);
}

/// Behind the last pull, whose figures don't know of what is settled now. Stored times are whole seconds, and
/// a pull and a push often share one.
Instant timeOfAnswer(Database& database) {
    const auto pulled = database.value<Instant>("SELECT caught_up_at FROM sync_pull_states WHERE id = 1");
    return pulled ? std::max(now(), *pulled + 1s) : now();
}

EntityKinds end(Database& database, OutboxRecordRow record, const QString& state, const QString& reasonCode) {
    record.state = state;
    record.resolvedAt = timeOfAnswer(database);
    record.reasonCode = reasonCode.isEmpty() ? std::nullopt : std::optional(reasonCode);
    blankSecrets(record);
    database.put(record);
    const bool isTaken = state == u"accepted" || state == u"duplicate";
    EntityKinds changed = isTaken ? settleAcceptedEdits(database, record.operationId)
                                  : revertRefusedEdits(database, record.operationId);
    // Somebody may yet take it back unawares.
    if (!isTaken || !canBeSwept(record)) database.remove<QueuedChangesRow>(record.operationId);
    return changed;
}

}  // namespace

EntityKinds settle(Database& database, OutboxRecordRow record, const QString& state,
                   const QString& reasonCode) {
    return database.transaction([&] {
        EntityKinds changed = end(database, record, state, reasonCode);
        if (!record.groupId || (state != u"rejected" && state != u"blocked")) return changed;
        if (isFact(database, record) || isChangeByItself(record.operationType, storedJson(record.payload)))
            return changed;
        for (auto& later : database.all<OutboxRecordRow>(
                 "WHERE registration = ? AND state = 'pending' AND seq > ? AND group_id = ? ORDER BY seq",
                 record.registration, record.seq, *record.groupId))
            changed.merge(
                end(database, std::move(later), u"blocked"_s, u"terminal.earlier_record_rejected"_s));
        return changed;
    });
}

qint64 countStrandedOperations(Database& database) {
    return *database.value<qint64>("SELECT COUNT(*)" + stranded, readRegistrationId(database));
}

int deleteStrandedOutboxRecords(Database& database) {
    return database.transaction([&] {
        const QString registration = readRegistrationId(database);
        const int edits = database.run(
            "DELETE FROM pending_mirror_edits WHERE operation_id IN (SELECT operation_id" + stranded + ')',
            registration);
        if (edits > 0) beginFullResync(database);
        database.run("DELETE FROM queued_changes WHERE operation_id IN (SELECT operation_id" + stranded + ')',
                     registration);
        return database.run("DELETE" + stranded, registration);
    });
}

}  // namespace zeq

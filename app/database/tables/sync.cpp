/*
 * Describes the tables behind the exchange with the server: the outbox, pending edits, queued
 * changes, pull and push state, and the device's registration and policy. The column operation_id
 * is the thread between them, since it appears in the outbox, the pending edits, the queued
 * changes, the refusal decisions and the doubted entries. A ColumnRole as third item marks a
 * special column, where other columns may have an SQL literal in that place.
 */
#include "app/database/rows/sync.h"

#include "app/database/rows/join_code.h"
#include "app/database/table.h"

namespace zeq {

template <>
const Table& tableOf<PendingMirrorEditRow>() {
    using Row = PendingMirrorEditRow;
    // Here operation_id is neither the key nor marked unique, so one operation can have several
    // pending edits, for example one for each of three entities. The numbered id is what tells
    // them apart.
    static const Table table("pending_mirror_edits", {"id"},
                             {
                                 {"id", &Row::id, ColumnRole::numbered},
                                 {"operation_id", &Row::operationId},
                                 {"entity_type", &Row::entityType},
                                 {"entity_id", &Row::entityId},
                                 {"before_row", &Row::beforeRow},
                                 {"feed_held", &Row::feedHeld, "0"},
                                 {"created_at", &Row::createdAt},
                             });
    return table;
}

template <>
const Table& tableOf<QueuedChangesRow>() {
    using Row = QueuedChangesRow;
    // With operation_id as the key, an operation has at most one row, and both rows and body
    // belong to it.
    static const Table table(
        "queued_changes", {"operation_id"},
        {{"operation_id", &Row::operationId}, {"rows", &Row::rows}, {"body", &Row::body}});
    return table;
}

template <>
const Table& tableOf<SyncPullStateRow>() {
    using Row = SyncPullStateRow;
    // The role onlyRow marks id as the key of a table for one state record, so cursor, generation
    // and resyncing are read and changed as parts of that record.
    static const Table table("sync_pull_states", {"id"},
                             {
                                 {"id", &Row::id, ColumnRole::onlyRow},
                                 {"cursor", &Row::cursor},
                                 {"generation", &Row::generation},
                                 {"resyncing", &Row::resyncing},
                                 {"caught_up_at", &Row::caughtUpAt},
                             });
    return table;
}

template <>
const Table& tableOf<OutboxRecordRow>() {
    using Row = OutboxRecordRow;
    // Two columns identify a record: seq is the numbered key, and operation_id is marked unique
    // besides. An operation therefore can't be entered a second time under a new seq. The literal
    // for attempts is a bare number, and the one for registration is quoted text; the columns
    // about the outcome, from resolved_at to reject_id, carry none.
    static const Table table("outbox_records", {"seq"},
                             {
                                 {"seq", &Row::seq, ColumnRole::numbered},
                                 {"operation_id", &Row::operationId, ColumnRole::unique},
                                 {"operation_type", &Row::operationType},
                                 {"occurred_at", &Row::occurredAt},
                                 {"payload", &Row::payload},
                                 {"group_id", &Row::groupId},
                                 {"state", &Row::state},
                                 {"registration", &Row::registration, "''"},
                                 {"attempts", &Row::attempts, "0"},
                                 {"last_attempt_at", &Row::lastAttemptAt},
                                 {"resolved_at", &Row::resolvedAt},
                                 {"response", &Row::response},
                                 {"reason_code", &Row::reasonCode},
                                 {"reason_message", &Row::reasonMessage},
                                 {"reject_id", &Row::rejectId},
                             });
    return table;
}

template <>
const Table& tableOf<RefusalDecisionRow>() {
    using Row = RefusalDecisionRow;
    // One decision for each operation: a new one for the same operation_id has to change the
    // existing row.
    static const Table table("refusal_decisions", {"operation_id"},
                             {
                                 {"operation_id", &Row::operationId},
                                 {"sent_as", &Row::sentAs},
                                 {"put_aside_at", &Row::putAsideAt},
                             });
    return table;
}

template <>
const Table& tableOf<ToldEntryRow>() {
    // The only column is also the key, so a row says no more than that its id is present. The
    // outer braces are the list of columns and the inner ones its single column.
    static const Table table("told_entries", {"id"}, {{"id", &ToldEntryRow::id}});
    return table;
}

template <>
const Table& tableOf<DoubtedEntryRow>() {
    using Row = DoubtedEntryRow;
    // The key is the pair, so the same id can be doubted under two operations as two rows, while
    // told_entries holds an id just once.
    static const Table table("doubted_entries", {"operation_id", "id"},
                             {{"operation_id", &Row::operationId}, {"id", &Row::id}});
    return table;
}

template <>
const Table& tableOf<SyncPushStateRow>() {
    using Row = SyncPushStateRow;
    // Success and failure have separate times, so recording one needn't erase the other.
    static const Table table("sync_push_states", {"id"},
                             {
                                 {"id", &Row::id, ColumnRole::onlyRow},
                                 {"last_success_at", &Row::lastSuccessAt},
                                 {"last_failure_at", &Row::lastFailureAt},
                                 {"last_failure", &Row::lastFailure},
                                 {"consecutive_failures", &Row::consecutiveFailures, "0"},
                             });
    return table;
}

template <>
const Table& tableOf<LocalSequenceRow>() {
    using Row = LocalSequenceRow;
    // Each name has a single row with its value, so sequences with different names count
    // independently.
    static const Table table("local_sequences", {"name"},
                             {
                                 {"name", &Row::name},
                                 {"value", &Row::value},
                             });
    return table;
}

template <>
const Table& tableOf<DeviceRegistrationRow>() {
    using Row = DeviceRegistrationRow;
    // Kept as a single record through onlyRow; tenant_id and device_id are plain columns, so a
    // change of device alters this row and adds none.
    static const Table table("device_registrations", {"id"},
                             {
                                 {"id", &Row::id, ColumnRole::onlyRow},
                                 {"phase", &Row::phase},
                                 {"tenant_id", &Row::tenantId},
                                 {"device_id", &Row::deviceId},
                                 {"request_expires_at", &Row::requestExpiresAt},
                                 {"rejection_reason", &Row::rejectionReason},
                                 {"updated_at", &Row::updatedAt},
                             });
    return table;
}

template <>
const Table& tableOf<DeviceJoinCodeRow>() {
    using Row = DeviceJoinCodeRow;
    static const Table table("device_join_codes", {"id"},
                             {{"id", &Row::id, ColumnRole::onlyRow}, {"code", &Row::code}});
    return table;
}

template <>
const Table& tableOf<DevicePolicyRow>() {
    using Row = DevicePolicyRow;
    // Unlike the registration, this is keyed by device_id and has no onlyRow mark, so policies of
    // two devices can stand side by side. A reader has to ask for the device it means.
    static const Table table("device_policies", {"device_id"},
                             {
                                 {"device_id", &Row::deviceId},
                                 {"branch_id", &Row::branchId},
                                 {"display_name", &Row::displayName},
                                 {"access_preset", &Row::accessPreset},
                                 {"capabilities", &Row::capabilities},
                                 {"pin_hash", &Row::pinHash},
                                 {"version", &Row::version},
                                 {"server_updated_at", &Row::serverUpdatedAt},
                                 {"fetched_at", &Row::fetchedAt},
                             });
    return table;
}

}  // namespace zeq

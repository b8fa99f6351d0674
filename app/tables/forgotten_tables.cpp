#include "app/core/literals.h"
#include "app/tables/open_tables.h"

namespace zeq {

namespace {

/// Whether this till has given the table free since its guests came.
bool wasReleased(Database& database, const QString& tableId, Instant since) {
    return database
        .value<qint64>(
            "SELECT 1 FROM outbox_records WHERE resolved_at >= ? AND operation_type = 'table.release' "
            "AND payload ->> '$.table_id' = ? AND occurred_at >= ? LIMIT 1",
            since, tableId, since)
        .has_value();
}

}  // namespace

void OpenTables::releaseForgotten() {
    QStringList forgotten;
    for (const DiningTable& table : *tables_) {
        const TableOccupancy* occupancy = state_->occupancyOf(table.id);
        const bool isCurrent = current_.value() && current_->value().id == table.id;
        if (!occupancy || occupancy->pending || isCurrent || !state_->isHeldHere(table.id) ||
            state_->orderOf(table.id))
            continue;
        if (!occupancy->guests || wasReleased(database_, table.id, occupancy->openedAt))
            forgotten << table.id;
    }
    database_.transaction([&] {
        for (const QString& id : forgotten)
            giveFree(id, ReleaseReason::empty);
    });
}

}  // namespace zeq

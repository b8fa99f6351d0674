#include "app/core/text.h"
#include "app/database/rows/sync.h"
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

std::optional<OutboxRecordRow> lastClaim(Database& database, const QString& tableId, Instant since) {
    return database.first<OutboxRecordRow>(
        "WHERE resolved_at >= ? AND operation_type = 'table.claim' AND payload ->> '$.table_id' = ? "
        "ORDER BY +seq DESC LIMIT 1",
        since, tableId);
}

/// A table that somebody else held may be free now. Any other refusal would only come again.
bool mayClaimAgain(const OutboxRecordRow& last) {
    const bool wasTaken = last.state == u"accepted" || last.state == u"duplicate";
    return (wasTaken || last.reasonCode == u"tables.held_elsewhere") && now() - *last.resolvedAt >= 1min;
}

std::optional<int> guestsOf(const OutboxRecordRow& claim) {
    const Json payload = storedJson(claim.payload);
    const auto guests = Fields(payload, {}, Fields::lenient).optionalInteger("guests");
    return guests ? std::optional(int(*guests)) : std::nullopt;
}

}  // namespace

void OpenTables::claimUnheld() {
    // A copy: each claim changes the state.
    const TablesState state = *state_;
    for (const auto& [id, entry] : state.orders) {
        if (state.occupancyOf(id) || !activeTable(id)) continue;
        const auto last = lastClaim(database_, id, entry.openedAt);
        if (last && !mayClaimAgain(*last)) continue;
        claim(entry.openedAt, id, last ? guestsOf(*last) : std::nullopt);
        orders_.keep(id, entry);
    }
}

void OpenTables::noticeLost() {
    const Instant since = std::exchange(lostUntil_, now());
    // By the answers' times: in the queue's own order SQLite would go through all years.
    for (const auto& claim : database_.all<OutboxRecordRow>(
             "WHERE resolved_at >= ? AND operation_type = 'table.claim' AND reason_code = "
             "'tables.held_elsewhere' ORDER BY +seq",
             since)) {
        const Json payload = storedJson(claim.payload);
        const QString id = Fields(payload, {}, Fields::lenient).optionalText("table_id").value_or(QString());
        const bool isServed = state_->orderOf(id) || (current_.value() && current_->value().id == id);
        if (!guestsOf(claim) || isServed || state_->isHeldHere(id) ||
            wasReleased(database_, id, claim.occurredAt))
            continue;
        lost_.set({});
        lost_.set(id);
    }
}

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

// The part of OpenTables that takes orders from one table to another.
#include <algorithm>

#include "app/tables/open_tables.h"
#include "app/tables/order_moves.h"

namespace zeq {

TableResult OpenTables::moveTo(const QString& tableId) {
    if (!current_.value()) return TableError::noOpenTable;
    const QString from = current_->value().id;
    if (!activeTable(tableId)) return TableError::unknownTable;
    if (state_->isInUse(tableId) || tableId == from) return TableError::tableTaken;
    const TableOccupancy* occupancy = state_->occupancyOf(from);
    const TableOrderEntry entry{openedAt_, *order()};
    const Instant at = now();
    const QString group = newUuidV7(at);
    const TableClaim claim{.tableId = tableId,
                           .staffId = staffFor(tableId),
                           .guests = occupancy ? occupancy->guests : std::nullopt,
                           .group = group};
    database_.transaction([&] {
        move_ = Move{claimTable(database_, at, claim), from, tableId};
        releaseTable(database_, at, from, ReleaseReason::moved, group);
        moveTableSends(database_, from, tableId);
        orders_.forget(from);
        makeCurrent(tableId, entry);
        park();
    });
    moveWatch_ = state_.watch([this] { settleMove(); });
    return {};
}

void OpenTables::settleMove() {
    if (!move_) return;
    const ClaimOutcome outcome = claimOutcome(database_, move_->claimId);
    if (outcome == ClaimOutcome::pending) return;
    const Move move = *std::exchange(move_, {});
    moveWatch_ = {};
    if (outcome == ClaimOutcome::refused) bringBack(move);
}

// Another till was faster at the new table. The old one is still this till's: its release went down with the
// claim.
void OpenTables::bringBack(const Move& move) {
    const bool isCurrent = current_.value() && current_->value().id == move.to;
    std::optional<TableOrderEntry> entry;
    if (isCurrent)
        entry = TableOrderEntry{openedAt_, *order()};
    else if (const TableOrderEntry* kept = state_->orderOf(move.to))
        entry = *kept;
    if (!entry) return;
    entry->order.source = {SaleMode::table, move.from};
    database_.transaction([&] {
        moveTableSends(database_, move.to, move.from);
        orders_.forget(move.to);
        orders_.keep(move.from, *entry);
        orders_.flush(move.from);
    });
    if (isCurrent) makeCurrent(move.from, *entry);
}

TableResult OpenTables::merge(const QString& tableId) {
    if (!current_.value()) return TableError::noOpenTable;
    const QString id = current_->value().id;
    if (tableId == id || !activeTable(tableId)) return TableError::unknownTable;
    const TablesState state = *state_;
    if (state.isHeldElsewhere(tableId)) return TableError::heldElsewhere;
    if (!state.isInUse(tableId)) return TableError::tableFree;
    const TableOrderEntry* other = state.orderOf(tableId);
    const TableOccupancy* incoming = state.occupancyOf(tableId);
    const TableOccupancy* own = state.occupancyOf(id);
    const SaleOrder merged = mergeOrderLines(*order(), other ? other->order.lines : std::vector<OrderLine>());
    database_.transaction([&] {
        giveFree(tableId, ReleaseReason::moved);
        if (incoming && incoming->guests)
            setGuests(id, (own ? own->guests.value_or(0) : 0) + *incoming->guests);
        order().set(merged);
        park();
    });
    return {};
}

TableResult OpenTables::moveLine(const QString& productId, Thousandths quantity, const QString& tableId) {
    if (!current_.value()) return TableError::noOpenTable;
    const QString id = current_->value().id;
    SaleOrder order = *this->order();
    const auto line =
        std::ranges::find(order.lines, productId, [](const OrderLine& line) { return line.product.id; });
    if (line == order.lines.end() || quantity <= Thousandths()) return TableError::noLine;
    if (tableId == id || !activeTable(tableId)) return TableError::unknownTable;
    const TablesState state = *state_;
    if (state.isHeldElsewhere(tableId)) return TableError::heldElsewhere;

    const SplitLine split = splitOrderLine(*line, quantity);
    if (split.staying)
        *line = *split.staying;
    else
        order.lines.erase(line);
    order.selectedProductId.reset();
    const TableOrderEntry* kept = state.orderOf(tableId);
    TableOrderEntry target = kept ? *kept : TableOrderEntry{state.openedAt(tableId).value_or(now()), {}};
    target.order.source = {SaleMode::table, tableId};
    target.order = mergeOrderLines(std::move(target.order), {split.moving});
    database_.transaction([&] {
        if (!state.isInUse(tableId)) {
            const TableClaim claim{.tableId = tableId, .staffId = staffFor(tableId)};
            claimTable(database_, now(), claim);
        }
        orders_.keep(tableId, target);
        orders_.flush(tableId);
        if (order.lines.empty()) {
            giveFree(id, ReleaseReason::moved);
        } else {
            this->order().set(order);
            park();
        }
    });
    if (order.lines.empty()) leaveCurrent();
    return {};
}

}  // namespace zeq

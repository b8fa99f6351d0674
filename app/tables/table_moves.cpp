// The part of OpenTables that takes orders from one table to another.
#include <algorithm>

#include "app/admin/payment_request.h"
#include "app/tables/open_tables.h"
#include "app/tables/order_moves.h"

namespace zeq {

TableResult OpenTables::moveTo(const QString& tableId) {
    if (!current_.value()) return TableError::noOpenTable;
    const QString from = current_->value().id;
    if (!activeTable(tableId)) return TableError::unknownTable;
    if (state_->isInUse(tableId) || tableId == from) return TableError::tableTaken;
    // Guests, bill and waiter are read now, because the old table's occupancy is given up in the
    // transaction. A table that is held by another till isn't released here: that is up to its
    // holder.
    const TableOccupancy* occupancy = state_->occupancyOf(from);
    const std::optional<int> guests = occupancy ? occupancy->guests : std::nullopt;
    const bool wantBill = occupancy && occupancy->billRequestedAt;
    const std::optional<QString> waiter = state_->staffIdOf(from);
    // The opening time goes along, so the guests have been seated as long as before.
    TableOrderEntry entry{openedAt_, *order()};
    entry.order.source = {SaleMode::table, tableId};
    database_.transaction([&] {
        claim(now(), tableId, guests, waiter);
        if (wantBill) updateTable(database_, now(), tableId, {.billRequested = true});
        moveTakeovers(from, tableId);
        // On its own: the old table is free in any case.
        if (state_->isHeldHere(from)) releaseTable(database_, now(), from, ReleaseReason::moved);
        moveTriedTickets(database_, from, tableId);
        orders_.forget(from);
        orders_.keep(tableId, entry);
        // An order without lines gets this besides, so that the time and the waiter of guests who
        // haven't ordered yet aren't lost.
        if (entry.order.lines.empty()) orders_.keepSeated(tableId, {openedAt_, waiter});
    });
    // The screen follows after the transaction, when the new table has its order.
    makeCurrent(tableId, entry);
    park();
    return {};
}

// The current table stays and takes in the other one's order, guests and takeovers; the other
// becomes free. A table in use without an order can be merged too: then just its guests come.
TableResult OpenTables::merge(const QString& tableId) {
    if (!current_.value()) return TableError::noOpenTable;
    const QString id = current_->value().id;
    if (tableId == id || !activeTable(tableId)) return TableError::unknownTable;
    // A copy: `other`, `incoming` and `own` point into it and are still used after the transaction
    // has begun to change the state.
    const TablesState state = *state_;
    if (state.isHeldElsewhere(tableId)) return TableError::heldElsewhere;
    if (!state.isInUse(tableId)) return TableError::tableFree;
    const TableOrderEntry* other = state.orderOf(tableId);
    const TableOccupancy* incoming = state.occupancyOf(tableId);
    const TableOccupancy* own = state.occupancyOf(id);
    const SaleOrder merged = other ? mergeOrders(*order(), other->order) : *order();
    database_.transaction([&] {
        moveTriedTickets(database_, tableId, id);
        moveTakeovers(tableId, id);
        giveFree(tableId, ReleaseReason::moved);
        if (incoming && incoming->guests)
            setGuests(id, (own ? own->guests.value_or(0) : 0) + *incoming->guests);
        orders_.keep(id, {openedAt_, merged});
    });
    order().set(merged);
    park();
    return {};
}

TableResult OpenTables::moveLine(const QString& productId, Thousandths quantity, const QString& tableId) {
    if (!current_.value()) return TableError::noOpenTable;
    const QString id = current_->value().id;
    // Everything is worked out on copies, so each refusal below leaves both tables as they were.
    SaleOrder order = *this->order();
    const auto line =
        std::ranges::find(order.lines, productId, [](const OrderLine& line) { return line.product.id; });
    if (line == order.lines.end() || quantity <= Thousandths()) return TableError::noLine;
    if (tableId == id || !activeTable(tableId)) return TableError::unknownTable;
    const TablesState state = *state_;
    if (state.isHeldElsewhere(tableId)) return TableError::heldElsewhere;

    const SplitLine split = splitOrderLine(*line, quantity);
    // With nothing staying, the whole line goes. `line` is invalid after the erase and isn't used
    // again.
    if (split.staying)
        *line = *split.staying;
    else
        order.lines.erase(line);
    order.selectedProductId.reset();
    const TableOrderEntry* kept = state.orderOf(tableId);
    // The opening time is that of the order kept there, else that of the table's occupancy, else
    // now.
    TableOrderEntry target = kept ? *kept : TableOrderEntry{state.openedAt(tableId).value_or(now()), {}};
    target.order.source = {SaleMode::table, tableId};
    if (!state.isInUse(tableId)) {
        // Whoever leaves early was promised the same as the others.
        target.order.discount = order.discount;
        target.order.serviceChargeWaived = order.serviceChargeWaived;
    }
    // Has to be priced after the line has left: money counts as spare against what the staying
    // dishes cost.
    const Tugriks due = priceOrder(order, priceRules(host_)).due;
    SaleOrder moving{.lines = {split.moving},
                     .customerId = order.lines.empty() ? order.customerId : std::nullopt,
                     .stamps = takeSpareStamps(order, productId),
                     .given = takeSpareMoney(order, due)};
    database_.transaction([&] {
        // A payment request belongs to one table. When the order is empty all of them go along;
        // otherwise the host parts them to fit the money that moves, and those are removed from
        // the old order.
        moving.requests = order.lines.empty()
                              ? order.requests
                              : host_.write(PartMoneyByPhoneChange{{}, order.requests, moving.given});
        order.requests.removeIf([&](const QString& each) { return moving.requests.contains(each); });
        target.order = mergeOrders(std::move(target.order), moving);
        if (!state.isInUse(tableId)) claim(now(), tableId, {});
        orders_.keep(tableId, target);
        // The last dish has gone: the old table is given up as in a move, and its takeovers follow
        // the guests.
        if (order.lines.empty()) {
            moveTriedTickets(database_, id, tableId);
            moveTakeovers(id, tableId);
            giveFree(id, ReleaseReason::moved);
        } else
            orders_.keep(id, {openedAt_, order});
    });
    orders_.flush(tableId);
    // The shown order changes after the transaction. If it is empty, its table has been given free
    // already, and the till leaves it instead of parking it.
    if (!order.lines.empty()) {
        this->order().set(order);
        park();
    }
    if (order.lines.empty()) leaveCurrent();
    return {};
}

}  // namespace zeq

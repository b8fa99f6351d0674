// The part of OpenTables that keeps one order for one table. Its holder has it. Whoever takes it over works
// on a copy, tells what he changes or was paid, and follows what is told; the holder lays that over its
// order.
#include <algorithm>

#include "app/catalog/catalog.h"
#include "app/checkout/checkout.h"
#include "app/core/text.h"
#include "app/sale/sale.h"
#include "app/tables/open_tables.h"
#include "app/tables/order_moves.h"

namespace zeq {

namespace {

/// Somebody has given money for it here, or it knows more than the other till.
bool isItsOwn(const SaleOrder& order, const SaleOrder& taken) {
    // giveUpLeft keeps the copy while one of these holds, because the holder's order wouldn't have
    // it.
    return !order.given.empty() || !order.requests.isEmpty() || order.customerId ||
           chargeOf(order) != chargeOf(taken) || !dishesBetween(taken.lines, order.lines).empty();
}

/// What is still being chosen nobody has to pay yet.
void leaveOutNew(std::vector<OrderLine>& lines, const SaleOrder& known) {
    // The cap is what has been sent plus what was unsent when the holder last knew of it. Known
    // with 3, of which 1 was sent, and now 5 with 1 sent: min(5, 1 + 2) = 3 stay. Once 4 of the 5
    // are sent, the cap is 6 and all 5 stay. A dish that the holder doesn't know, with nothing
    // sent, drops to zero and is erased below.
    for (OrderLine& line : lines) {
        const OrderLine* before = lineOf(known, line.product.id);
        const Thousandths unsent = before ? before->quantity - before->sentQuantity : Thousandths();
        line.quantity = std::min(line.quantity, line.sentQuantity + unsent);
    }
    std::erase_if(lines, [](const OrderLine& line) { return line.quantity <= Thousandths(); });
}

}  // namespace

bool OpenTables::isCurrent(const QString& tableId) const {
    return current_.value() && current_->value().id == tableId;
}

bool OpenTables::isBeingPaid(const QString& tableId) const {
    // The query names no table: its answer is about the current order, so for another table it
    // would mean nothing.
    return isCurrent(tableId) && *host_.answer(OrderBeingPaidQuery{});
}

std::optional<SaleOrder> OpenTables::orderElsewhere(const QString& tableId) const {
    // Payments that list their dishes leave a rest to be shown; their ids go to toldOrder. Without
    // such a list, a paid takeover ends the whole order.
    QStringList paid;
    for (const OrderChange& change : state_->changesOf(tableId))
        if (change.isPaid) paid << change.id;
    const Takeover* taken = state_->takeoverOf(tableId);
    // Whoever paid without a word of the dishes paid for all of them.
    const bool isOver = taken && (taken->haveLeft || (taken->isPaid() && paid.isEmpty()));
    return isOver ? std::nullopt : toldOrder(tableId, paid);
}

std::optional<Tugriks> OpenTables::owed(const QString& tableId) const {
    const auto dueOf = [this](const SaleOrder& order) { return priceOrder(order, priceRules(host_)).due; };
    // An order kept here comes first. If dishes were paid for elsewhere, the rest is priced anew;
    // if just a sum is known, it is taken off, but not below zero: 50000 due and 30000 paid leave
    // 20000, and 60000 paid leave 0.
    if (const TableOrderEntry* entry = state_->orderOf(tableId)) {
        if (const auto paid = paidElsewhere(tableId)) return dueOf(paid->rest);
        const auto ended = endedElsewhere(tableId);
        const Tugriks due = dueOf(entry->order);
        return ended && ended->isPaid() ? std::max(due - ended->total, Tugriks()) : due;
    }
    const RemoteTableOrder* known = state_->orderElsewhere(tableId);
    if (!known) return {};
    const bool isChanged = !state_->changesOf(tableId).empty() || state_->takeoverOf(tableId);
    // The total that the other till told holds as long as nobody has told a change or taken the
    // order over. After that the order is put together and priced here; one that is over owes
    // nothing.
    if (!isChanged) return known->total;
    const auto order = orderElsewhere(tableId);
    return order ? dueOf(*order) : Tugriks();
}

std::optional<OpenTables::PaidElsewhere> OpenTables::paidDishes(const QString& tableId) const {
    const TablesState& state = *state_;
    const TableOrderEntry* entry = state.orderOf(tableId);
    if (!entry) return {};
    // Starts from the whole order and takes off what other tills were paid for. `changes` and
    // `over` remember where that came from, so that settlePaid can close exactly those. The order
    // itself isn't touched.
    PaidElsewhere paid{.rest = entry->order};
    const ProductList& products = host_.answer(CatalogProductsQuery{}).value();
    const auto settle = [&](const QString& stateId, const QStringList& known) {
        for (const OrderChange& change : state.changes) {
            // This till's own payments don't count, nor do those that are in `known`: settlePaid
            // has already taken them off the order.
            if (!change.isPaid || change.stateId != stateId || change.deviceId == state.deviceId ||
                known.contains(change.id))
                continue;
            paid.rest = withDishes(std::move(paid.rest), change.dishes, change.at, products);
            paid.changes.push_back(change);
        }
    };
    const TableOccupancy* occupancy = state.occupancyOf(tableId);
    // An opening without an id would match the changes that carry none.
    if (state.isHeldHere(tableId) && !occupancy->stateId.isEmpty()) settle(occupancy->stateId, {});
    for (const TakenOrder& taken : state.taken) {
        if (taken.seatedAt != tableId) continue;
        const auto opening = database_.find<MirrorTableStateRow>(taken.stateId);
        // They sit at another table of that till, or have paid there.
        const bool isOver = opening && opening->releasedAt && opening->releaseReason != u"empty"_s &&
                            opening->deviceId != state.deviceId;
        if (!isOver) {
            settle(taken.stateId, taken.paid);
            continue;
        }
        // No list of paid dishes is needed here: everything that was taken over goes. What was
        // added here since then stays in the rest.
        paid.rest = withDishes(std::move(paid.rest), withoutThese(taken.order.lines), now(), products);
        paid.over.push_back(taken);
    }
    return paid.changes.empty() && paid.over.empty() ? std::nullopt : std::optional(std::move(paid));
}

std::optional<OpenTables::PaidElsewhere> OpenTables::paidElsewhere(const QString& tableId) const {
    auto paid = paidDishes(tableId);
    // No dishes were told, but the sum matches: everything is paid. Just the lines go, so that
    // settlePaid still sees the money given here and the requests.
    if (!paid && isSumPaid(tableId)) {
        paid = PaidElsewhere{.rest = state_->orderOf(tableId)->order};
        paid->rest.lines.clear();
    }
    if (!paid || paid->rest.lines.empty() || !wasSilent(tableId, paid->changes)) return paid;
    // What nobody there had heard of the guests may have told: the sum says so.
    const auto ended = endedElsewhere(tableId);
    // The limit lies halfway between the whole and the whole without the rest. With 50000 for all
    // and a rest of 10000 it is 45000: a payment of 50000 covered the rest too, one of 40000
    // didn't.
    const Tugriks all = priceOrder(state_->orderOf(tableId)->order, priceRules(host_)).due,
                  rest = priceOrder(paid->rest, priceRules(host_)).due;
    if (ended && ended->isPaid() && ended->total.value > all.value - rest.value / 2) paid->rest.lines.clear();
    return paid;
}

bool OpenTables::isSumPaid(const QString& tableId) const {
    const TableOrderEntry* entry = state_->orderOf(tableId);
    // Being held here is checked first, because the next line needs an occupancy to read the
    // opening from.
    if (!entry || !state_->isHeldHere(tableId)) return false;
    const QString& opening = state_->occupancyOf(tableId)->stateId;
    const Tugriks due = priceOrder(entry->order, priceRules(host_)).due;
    // What they owed as they were taken comes first, then what they paid if that was another sum.
    return std::ranges::any_of(state_->takeovers, [&](const Takeover& each) {
        // The sum must match exactly. If the order has changed since the payment, this says no,
        // and owed takes the sum off instead.
        return each.stateId == opening && each.isPaid() && each.total == due;
    });
}

bool OpenTables::wasSilent(const QString& tableId, const std::vector<OrderChange>& changes) const {
    return std::ranges::any_of(changes, [&](const OrderChange& change) {
        // A payment that was heard of at once finds its order told at once.
        if (change.at < startedAt_) return true;
        // Looks for an order of this table that was put in the queue before the payment and is
        // still there, or left it a minute or more after the payment. Paid at 18:30, an order from
        // 18:20 that was resolved at 18:32 counts, and one resolved at 18:21 doesn't. The second
        // bound on `occurred_at` keeps an order that was queued less than a minute ago from
        // passing for a late one.
        const auto late = database_.value<qint64>(
            "SELECT 1 FROM outbox_records WHERE (state = 'pending' OR resolved_at >= ?) AND operation_type = "
            "'table.order_put' AND payload ->> '$.table_id' = ? AND occurred_at <= ? LIMIT 1",
            change.at + 1min, tableId, std::min(change.at, now() - 1min));
        return late.has_value();
    });
}

void OpenTables::shareOrders() {
    // Copies: each step changes the state.
    for (const auto& [id, occupancy] : std::map(state_->occupancies))
        if (state_->isHeldHere(id) && !isBeingPaid(id)) takeChanges(id);
    for (const TakenOrder& taken : std::vector(state_->taken))
        if (!isBeingPaid(taken.seatedAt)) followTaken(taken);
    // Comes after the two loops above, so that payments are taken off orders that already have the
    // changes told by others. settlePaid itself passes over the current table when `isPaying` is
    // false.
    for (const auto& [id, entry] : TableOrderEntries(state_->orders))
        settlePaid(id, false);
    seatLeftovers();
}

// The same steps for one table, but without asking isBeingPaid: a caller that is about to take
// money wants the latest order, and says so with `isPaying`.
void OpenTables::shareOrder(const QString& tableId, bool isPaying) {
    if (state_->isHeldHere(tableId)) takeChanges(tableId);
    for (const TakenOrder& taken : std::vector(state_->taken))
        if (taken.seatedAt == tableId) followTaken(taken);
    settlePaid(tableId, isPaying);
}

void OpenTables::changeOrder(const QString& tableId, TableOrderEntry entry) {
    // The entry may be a new one or come from elsewhere, so its source is set here for all
    // callers.
    entry.order.source = {SaleMode::table, tableId};
    // Has to come before the next line, which moves the order out of the entry.
    orders_.keep(tableId, entry);
    if (isCurrent(tableId)) order().set(std::move(entry.order));
}

void OpenTables::takeChanges(const QString& tableId) {
    // The table must be held here. The state is copied because the steps in the transaction change
    // it, while `known` and the loops still point into it.
    const TablesState state = *state_;
    const ProductList& products = host_.answer(CatalogProductsQuery{}).value();
    const TableOrderEntry* known = state.orderOf(tableId);
    const TableOrderEntry before =
        known ? *known : TableOrderEntry{state.openedAt(tableId).value_or(now()), {}};
    TableOrderEntry entry = before;
    QStringList taken;
    std::vector<OrderChange> moved;
    // Guests who have changed their table were known by the one before.
    QStringList openings{state.occupancyOf(tableId)->stateId};
    // A taken order without lines is what remains of guests who came here from another table.
    // Other tills may still tell changes under that opening.
    for (const TakenOrder& each : state.taken)
        if (each.seatedAt == tableId && each.order.lines.empty()) openings << each.stateId;
    for (const OrderChange& change : state.changes) {
        if (change.stateId.isEmpty() || !openings.contains(change.stateId)) continue;
        // A change is taken as a whole or not at all. If one of its dishes is neither in the order
        // nor in the catalogue, the change stays where it is and is looked at again the next time.
        const bool isKnown = std::ranges::all_of(change.dishes, [&](const ChangedDish& dish) {
            return lineOf(entry.order, dish.productId) || products.find(dish.productId);
        });
        if (change.isPaid || change.deviceId == state.deviceId || !isKnown) continue;
        entry.order = withChange(std::move(entry.order), change, products);
        if (change.haveMoved) moved.push_back(change);
        taken << change.id;
    }
    if (taken.isEmpty()) return;
    // When the guests have moved away with everything, the table becomes free. If dishes remain,
    // they get an opening of their own, unless the other till may not have heard of them: then the
    // opening stays as it is.
    const bool isFree = !moved.empty() && entry.order.lines.empty();
    const bool isRest = !moved.empty() && !isFree && !wasSilent(tableId, moved);
    // The order and the end of its changes belong together. If the order were kept and the changes
    // weren't cancelled, the next call would add the same dishes again; the other way round they
    // would be lost.
    database_.transaction([&] {
        if (isRest) openAnew(tableId, ReleaseReason::moved);
        if (isFree)
            giveFree(tableId, ReleaseReason::moved);
        else if (entry != before)
            changeOrder(tableId, entry);
        orders_.flush(tableId);
        for (const QString& id : taken)
            cancelTableNumber(database_, id, now());
    });
    if (isFree && isCurrent(tableId)) leaveCurrent();
    tellSoon();
}

// Compares three orders: what the holder told last time (`taken.order`), what it tells now, and
// the one kept here. `taken` should come from a copy of the list, as in shareOrders, because
// forgetTaken and keepTaken change the list itself.
void OpenTables::followTaken(const TakenOrder& taken) {
    const TableOrderEntry* known = state_->orderOf(taken.seatedAt);
    if (!known) return orders_.forgetTaken(taken.stateId);
    const auto renewed = state_->renewed.find(taken.stateId);
    if (renewed != state_->renewed.end() && state_->orderElsewhere(taken.tableId)) {
        TakenOrder fresh = taken;
        fresh.stateId = renewed->second;
        // `paid` holds ids of earlier openings besides those of paid changes. settlePaid needs
        // them to find the takeovers that were told under the old opening.
        fresh.paid << taken.stateId;
        database_.transaction([&] {
            orders_.forgetTaken(taken.stateId);
            orders_.keepTaken(fresh);
        });
        // Again with the new id: that opening may have been renewed in its turn, or released.
        return followTaken(fresh);
    }
    const auto opening = database_.find<MirrorTableStateRow>(taken.stateId);
    if (opening && opening->releasedAt) {
        // That till has given its guests up: they are served here now.
        if (opening->releaseReason != u"empty"_s || opening->deviceId == state_->deviceId) return;
        return database_.transaction([&] {
            orders_.forgetTaken(taken.stateId);
            forgetTold(taken.stateId);
        });
    }
    const TableOccupancy* occupancy = state_->occupancyOf(taken.tableId);
    // The table there may have other guests by now. Their order must not flow into this one.
    const bool isThere = occupancy && occupancy->stateId == taken.stateId;
    const auto told = isThere ? toldOrder(taken.tableId, taken.paid) : std::nullopt;
    if (!told) return;
    // Just the difference since the last time is laid over the order here, so that what was added
    // here stays. Last told 2, now 3, and 4 here: the result is 5.
    const std::vector<ChangedDish> dishes = dishesBetween(taken.order.lines, told->lines);
    if (dishes.empty() && chargeOf(taken.order) == chargeOf(*told)) return giveUpLeft(taken);
    TableOrderEntry entry = *known;
    // The holder's discount and service charge are taken if nobody has changed them here since.
    // Otherwise those set here stay.
    const bool isCharged = chargeOf(entry.order) == chargeOf(taken.order);
    entry.order =
        withDishes(std::move(entry.order), dishes, now(), host_.answer(CatalogProductsQuery{}).value());
    if (isCharged) {
        entry.order.discount = told->discount;
        entry.order.serviceChargeWaived = told->serviceChargeWaived;
    }
    TakenOrder fresh = taken;
    // What was told now is the base for the next comparison. It is kept together with the order,
    // or the same difference would be added twice.
    fresh.order = *told;
    database_.transaction([&] {
        orders_.keepTaken(fresh);
        changeOrder(taken.seatedAt, std::move(entry));
    });
}

// A dead till has heard nothing, and its guests stay here.
void OpenTables::giveUpLeft(const TakenOrder& taken) {
    // Called when the holder's order is the same as last time. The copy here is then needed no
    // longer, if nobody is working on it.
    const TablesState& state = *state_;
    // The holder cancels a change once it has taken it in. One that is still in the list hasn't
    // arrived, and would exist nowhere else if the copy went.
    const bool isHeard = std::ranges::none_of(state.changes, [&](const OrderChange& change) {
        return change.stateId == taken.stateId && change.deviceId == state.deviceId;
    });
    const bool isAlone = taken.seatedAt == taken.tableId && !state.isHeldHere(taken.tableId);
    if (!isHeard || !isAlone || isCurrent(taken.tableId) ||
        isItsOwn(state.orderOf(taken.tableId)->order, taken.order))
        return;
    // "empty" tells that the table wasn't paid for here.
    database_.transaction([&] { giveFree(taken.tableId, ReleaseReason::empty); });
    tellSoon();
}

void OpenTables::settlePaid(const QString& tableId, bool isPaying) {
    const auto paid = paidElsewhere(tableId);
    if (!paid) return;
    // With no lines left the table can be closed; otherwise the paid dishes go and the guests stay
    // with the rest.
    const bool isOver = paid->rest.lines.empty();
    // Whoever stands there is asked, and what was given here somebody has to give back.
    if (isCurrent(tableId) && (!isPaying || isOver)) return;
    if (isOver && (!paid->rest.given.empty() || !paid->rest.requests.isEmpty())) return;
    const TablesState state = *state_;
    const bool isHeldHere = state.isHeldHere(tableId);
    TableOrderEntry entry{state.orderOf(tableId)->openedAt, paid->rest};
    database_.transaction([&] {
        if (isHeldHere) {
            // These changes were told to the holder, so the holder ends them. A till that merely
            // took the order over notes them in `taken.paid` further down.
            for (const OrderChange& change : paid->changes)
                cancelTableNumber(database_, change.id, now());
        }
        for (const TakenOrder& taken : paid->over) {
            orders_.forgetTaken(taken.stateId);
            // This till's own takeovers of that order end with it, including those told under an
            // opening that was renewed since.
            for (const Takeover& own : state.takenHere(tableId))
                if (own.stateId == taken.stateId || taken.paid.contains(own.stateId))
                    cancelTableNumber(database_, own.id, now());
        }
        if (isOver) return giveFree(tableId, isHeldHere ? ReleaseReason::paid : ReleaseReason::empty);
        for (TakenOrder taken : state.taken) {
            if (taken.seatedAt != tableId) continue;
            for (const OrderChange& change : paid->changes) {
                if (change.stateId != taken.stateId) continue;
                // The id keeps paidDishes from taking the change off again. The dishes leave the
                // base as well, so that it stays comparable with what the holder tells in
                // followTaken.
                taken.paid << change.id;
                taken.order = withDishes(std::move(taken.order), change.dishes, change.at,
                                         host_.answer(CatalogProductsQuery{}).value());
                orders_.keepTaken(taken);
            }
        }
        // The rest goes on under a new opening, so that what was paid under the old one no longer
        // matches it.
        if (isHeldHere && !paid->changes.empty()) openAnew(tableId, ReleaseReason::paid);
        changeOrder(tableId, std::move(entry));
        orders_.flush(tableId);
    });
    tellSoon();
}

void OpenTables::openAnew(const QString& tableId, ReleaseReason reason) {
    // The table must have an occupancy. Guests and waiter are read before the release, because the
    // claim below needs them afterwards.
    const std::optional<int> guests = state_->occupancyOf(tableId)->guests;
    const std::optional<QString> waiter = state_->staffIdOf(tableId);
    // By this moment the others know that it is for the same guests.
    const Instant at = now();
    releaseTable(database_, at, tableId, reason);
    claim(at, tableId, guests, waiter);
}

void OpenTables::tellChanges(const QString& tableId, bool isLeft) {
    const TablesState state = *state_;
    const TableOrderEntry* entry = state.orderOf(tableId);
    const DiningTable* table = tableWithId(*tables_, tableId);
    if (!table || !state.isHeldElsewhere(tableId)) return;
    // Orders whose guests sit at another table than the one they were taken from are passed over.
    // Each change is the difference from what the holder last knew, so a second call without
    // anything new tells nothing, unless the table is being left.
    for (TakenOrder taken : state.taken) {
        if (taken.seatedAt != tableId || taken.tableId != tableId) continue;
        std::vector<OrderLine> lines = entry ? entry->order.lines : std::vector<OrderLine>();
        // Works on a copy of the lines: dishes still being chosen stay in the order here and are
        // told after they're sent. On leaving, they're told as they are.
        if (!isLeft) leaveOutNew(lines, taken.order);
        const OrderChange change{.tableId = tableId,
                                 .stateId = taken.stateId,
                                 .at = now(),
                                 .dishes = dishesBetween(taken.order.lines, lines),
                                 .charge = entry && chargeOf(entry->order) != chargeOf(taken.order)
                                               ? std::optional(chargeOf(entry->order))
                                               : std::nullopt};
        if (!isLeft && change.dishes.empty() && !change.charge) continue;
        // From now on the holder is taken to know these lines. This has to follow the comparison
        // above, which needs the old ones.
        taken.order.lines = std::move(lines);
        // The change passed here carries a charge and no dishes, so an empty product list will do.
        if (change.charge) taken.order = withChange(std::move(taken.order), {.charge = change.charge}, {});
        database_.transaction([&] {
            tellOrderChange(database_, table->branchId, change);
            orders_.keepTaken(taken);
        });
    }
}

void OpenTables::forgetTold(const QString& stateId) {
    // A copy, because cancelling changes the list that is being walked.
    for (const OrderChange& change : std::vector(state_->changes))
        if (change.stateId == stateId && change.deviceId == state_->deviceId && !change.isPaid)
            cancelTableNumber(database_, change.id, now());
}

void OpenTables::tellPaid(const QString& tableId) {
    for (const TakenOrder& taken : std::vector(state_->taken)) {
        const DiningTable* table = tableWithId(*tables_, taken.tableId);
        // The dishes told as paid are those that the holder knows of, not the present lines: it
        // has to take them off its own order. The table told is the one they were taken from,
        // wherever the guests sit now.
        if (taken.seatedAt != tableId || taken.order.lines.empty() || !table) continue;
        tellOrderChange(database_, table->branchId,
                        {.tableId = taken.tableId,
                         .stateId = taken.stateId,
                         .at = now(),
                         .isPaid = true,
                         .dishes = withoutThese(taken.order.lines)});
    }
}

void OpenTables::seatLeftovers() {
    // Finds dishes that this till told for an opening that has ended and that no taken order
    // follows any more. Nobody will take them in, so they go back to an order at their table here.
    const TablesState state = *state_;
    const ProductList& products = host_.answer(CatalogProductsQuery{}).value();
    std::set<QString> seen;
    for (const OrderChange& own : state.changes) {
        const bool isOwn = own.deviceId == state.deviceId && !own.isPaid;
        const bool isServed = std::ranges::count(state.taken, own.stateId, &TakenOrder::stateId) > 0;
        // One pass gathers all changes of an opening, so `seen` lets each opening through once. It
        // is filled last: a table that is being paid isn't marked, and gets its turn later.
        if (!isOwn || isServed || isBeingPaid(own.tableId) || !seen.insert(own.stateId).second) continue;
        const auto opening = database_.find<MirrorTableStateRow>(own.stateId);
        if (!opening || !opening->releasedAt) continue;
        // Their own till finds it, and knows where they sit by now.
        if (opening->releaseReason == u"moved"_s && now() - *opening->releasedAt < 1min) continue;
        SaleOrder ordered, left;
        // The unpaid changes go first, so that a payment finds the dishes that it takes off.
        for (const bool arePaid : {false, true}) {
            for (const OrderChange& change : state.changes) {
                if (change.stateId != own.stateId || change.isPaid != arePaid) continue;
                left = withDishes(std::move(left), change.dishes, change.at, products);
                if (change.deviceId == state.deviceId && !arePaid)
                    ordered = withDishes(std::move(ordered), change.dishes, change.at, products);
            }
        }
        // What another till told as well is its own concern.
        for (OrderLine& line : ordered.lines) {
            const OrderLine* rest = lineOf(left, line.product.id);
            // `left` has everybody's changes, `ordered` just the unpaid ones of this till. If it
            // told 3 and another took 2 away, 1 comes back; if another added 2, left is 5 and 3
            // come back.
            line = withQuantity(line, rest ? std::min(rest->quantity, line.quantity) : Thousandths());
        }
        std::erase_if(ordered.lines, [](const OrderLine& line) { return line.quantity.isZero(); });
        database_.transaction([&] {
            // Also done if no dishes remain, or the same changes would be gone through at each
            // call. It shares the transaction with changeOrder, so that the dishes can't be seated
            // twice.
            forgetTold(own.stateId);
            if (ordered.lines.empty()) return;
            const TableOrderEntry* known = state.orderOf(own.tableId);
            TableOrderEntry entry = known ? *known : TableOrderEntry{now(), {}};
            entry.order = mergeOrders(std::move(entry.order), ordered);
            changeOrder(own.tableId, std::move(entry));
        });
    }
}

}  // namespace zeq

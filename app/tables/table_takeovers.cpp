// The part of OpenTables that takes tables from a till that is dead, and hears of those that were taken from
// it.
#include <algorithm>
#include <set>

#include "app/catalog/catalog.h"
#include "app/core/dots.h"
#include "app/core/text.h"
#include "app/database/unread_lists.h"
#include "app/sale/sale.h"
#include "app/server/terminal_device.h"
#include "app/sync/sync_messages.h"
#include "app/tables/open_tables.h"
#include "app/tables/table_order_json.h"
#include "app/tables/told_charge.h"

namespace zeq {

namespace {

/// Whoever charges guests has their money by then.
constexpr auto longestPayment = 3min;

/// Whether the server may have taken the claim, though nobody has heard so.
bool wasOffered(Database& database, const QString& tableId, const TableOccupancy& occupancy) {
    return database
        .value<qint64>(
            "SELECT 1 FROM outbox_records WHERE state = 'pending' AND attempts > 0 AND "
            "(operation_type = 'table.claim' AND payload ->> '$.table_id' = ? OR "
            "operation_type = 'reservation.seat' AND payload ->> '$.reservation_id' = ?) LIMIT 1",
            tableId, occupancy.reservationId.value_or(QString()))
        .has_value();
}

/// Whose guests were taken. Who took them may not have heard that those whom he names had left, and that
/// others had sat down.
std::optional<MirrorTableStateRow> openingOf(Database& database, const Takeover& takeover) {
    auto named = database.find<MirrorTableStateRow>(takeover.stateId);
    if (!named || !named->releasedAt || *named->releasedAt > takeover.begunAt) return named;
    // Nobody was taken from a table that was opened and left again without an order.
    auto later = database.all<MirrorTableStateRow>(
        "WHERE table_id = ? AND device_id = ? AND opened_at BETWEEN ? AND ? AND id <> ? "
        "AND release_reason IS NOT 'empty' "
        "ORDER BY opened_at DESC LIMIT 1",
        named->tableId, named->deviceId, *named->releasedAt, takeover.begunAt, named->id);
    return later.empty() ? named : std::move(later.front());
}

/// By what name others took the guests of this till's table, if it isn't their own.
QString openingTakenAs(Database& database, const TablesState& state, const QString& tableId) {
    const QString& own = state.occupancyOf(tableId)->stateId;
    std::set<QString> known;
    for (const Takeover& each : state.takeovers) {
        // What follows the first one, like a corrected sum, is about the same guests.
        if (each.tableId != tableId || !known.insert(each.stateId).second) continue;
        const auto opening = openingOf(database, each);
        if (opening && opening->id == own) return each.stateId;
    }
    return {};
}

}  // namespace

TableResult OpenTables::openAsSeen(QString tableId) {
    if (!activeTable(tableId)) return TableError::unknownTable;
    if (const auto refused = refusal()) return refused;
    if (state_->isHeldElsewhere(tableId) && !state_->orderOf(tableId)) beginTakeover(tableId, true);
    return openFree(tableId, {});
}

std::optional<SaleOrder> OpenTables::toldOrder(const QString& tableId, const QStringList& paid) const {
    const RemoteTableOrder* known = state_->orderElsewhere(tableId);
    if (!known) return {};
    SaleOrder order{.source = {SaleMode::table, tableId}, .lines = known->lines()};
    const ProductList& products = host_.answer(CatalogProductsQuery{}).value();
    for (OrderLine& line : order.lines) {
        // Midnight changes no price that was told before it.
        if (!line.orderedOn) line.orderedOn = today();
        const Product* product = products.find(line.product.id);
        if (!product) continue;
        const Tugriks price = line.product.price;
        line.product = *product;
        line.product.price = price;
    }
    order = chargedAs(order, state_->openedAt(tableId).value_or(now()), known->total, priceRules(host_));
    for (const bool arePaid : {false, true}) {
        for (const OrderChange& change : state_->changesOf(tableId))
            if (change.isPaid == arePaid && (!arePaid || paid.contains(change.id)))
                order = withChange(std::move(order), change, products);
    }
    return order;
}

TableResult OpenTables::takeOver(QString tableId) {
    const auto order = orderElsewhere(tableId);
    if (!order || order->lines.empty() || valueForRule(state_).orderOf(tableId))
        return TableError::tableTaken;
    if (const auto refused = refusal()) return refused;
    TakenOrder taken{.stateId = state_->occupancyOf(tableId)->stateId,
                     .tableId = tableId,
                     .seatedAt = tableId,
                     .order = *order};
    for (const OrderChange& change : state_->changesOf(tableId))
        if (change.isPaid) taken.paid << change.id;
    TableOrderEntry entry{state_->openedAt(tableId).value_or(now()), *order};
    clearOrder();
    database_.transaction([&] {
        beginTakeover(tableId, false);
        orders_.keepTaken(taken);
        orders_.keep(tableId, entry);
    });
    makeCurrent(tableId, std::move(entry));
    return {};
}

void OpenTables::beginTakeover(const QString& tableId, bool haveLeft) {
    const TableOccupancy* occupancy = state_->occupancyOf(tableId);
    const DiningTable* table = tableWithId(*tables_, tableId);
    if (!occupancy || !table || occupancy->stateId.isEmpty()) return;
    const RemoteTableOrder* order = state_->orderElsewhere(tableId);
    const TerminalDevice& till = *host_.answer(ThisTerminalQuery{});
    zeq::beginTakeover(database_, table->branchId,
                       {.tableId = tableId,
                        .stateId = occupancy->stateId,
                        .deviceId = till.deviceId,
                        .deviceName = till.displayName.trimmed(),
                        .at = now(),
                        .total = order ? order->total : Tugriks(),
                        .haveLeft = haveLeft});
    flows_.start(push(), u"tell of a taken table"_s);
}

void OpenTables::tellTakeoversAgain() {
    if (database_.transaction([&] { return repeatRefusedNumbers(database_); }))
        flows_.start(push(), u"tell of a taken table"_s);
}

void OpenTables::endTakeovers(const QString& tableId, ReleaseReason reason) {
    const std::vector<Takeover> taken = state_->takenHere(tableId), takeovers = state_->takeovers;
    for (const Takeover& own : takeovers) {
        if (own.tableId != tableId || own.deviceId != state_->deviceId || own.isOver) continue;
        // Nobody had anything: whoever sat there before may still pay here.
        if (reason == ReleaseReason::empty)
            cancelTableNumber(database_, own.id, now());
        else if (own.haveLeft)
            endTableNumber(database_, own.id, now());
    }
    if (reason != ReleaseReason::paid) return;
    for (const Takeover& each : taken)
        endTableNumber(database_, each.id, now());
}

// A number keeps its text: the sum needs one of its own. Should the server refuse it, they have paid all the
// same.
void OpenTables::correctPaid(const std::vector<Takeover>& taken, Tugriks paid) {
    // Of several parties nobody knows who had what.
    if (taken.size() != 1 || taken.front().total == paid) return;
    const DiningTable* table = tableWithId(*tables_, taken.front().tableId);
    if (!table) return;
    Takeover corrected = taken.front();
    corrected.total = paid;
    corrected.at = now();
    endTableNumber(database_, zeq::beginTakeover(database_, table->branchId, corrected), now());
}

void OpenTables::moveTakeovers(const QString& from, const QString& tableId) {
    for (TakenOrder taken : std::vector(state_->taken)) {
        if (taken.seatedAt != from) continue;
        const DiningTable* left = tableWithId(*tables_, taken.tableId);
        if (!taken.order.lines.empty() && left) {
            // They are this till's guests now.
            tellOrderChange(database_, left->branchId,
                            {.tableId = taken.tableId,
                             .stateId = taken.stateId,
                             .at = now(),
                             .haveMoved = true,
                             .dishes = withoutThese(taken.order.lines)});
            orders_.forgetTaken(taken.stateId);
            continue;
        }
        taken.seatedAt = tableId;
        orders_.keepTaken(taken);
    }
    if (const TableOccupancy* own = state_->occupancyOf(from);
        state_->isHeldHere(from) && !own->stateId.isEmpty())
        orders_.keepTaken({.stateId = own->stateId, .tableId = from, .seatedAt = tableId});
    const DiningTable* table = tableWithId(*tables_, tableId);
    // The office has deleted it under its guests.
    if (!table) table = tableWithId(*tables_, from);
    const std::vector<Takeover> taken = state_->takenHere(from);
    for (Takeover each : taken) {
        cancelTableNumber(database_, each.id, now());
        each.tableId = tableId;
        each.at = now();
        zeq::beginTakeover(database_, table->branchId, each);
    }
}

std::optional<Takeover> OpenTables::endedElsewhere(const QString& tableId) const {
    if (!state_->orderOf(tableId)) return {};
    const std::vector<Takeover> taken = state_->takenHere(tableId);
    if (taken.empty() && !state_->isHeldHere(tableId)) return {};
    // What others were paid has left the order: the rest was ordered since.
    const bool isRest = std::ranges::any_of(state_->taken, [&](const TakenOrder& each) {
        return each.seatedAt == tableId && !each.paid.isEmpty();
    });
    if (isRest && !paidDishes(tableId)) return {};
    // Guests who were taken from one till may sit at a table that this one holds by now: a third takes them
    // from it.
    QStringList openings;
    for (const Takeover& each : taken)
        openings << each.stateId;
    if (state_->isHeldHere(tableId))
        openings << state_->occupancyOf(tableId)->stateId << openingTakenAs(database_, *state_, tableId);
    // The till from which it was taken is back, and its guests paid there.
    if (!taken.empty()) {
        const auto holder = openingOf(database_, taken.front());
        if (holder && holder->releasedAt && holder->releaseReason == u"paid"_s)
            return Takeover{.tableId = tableId,
                            .stateId = holder->id,
                            .deviceId = holder->deviceId,
                            .deviceName = holder->deviceName.value_or(QString()),
                            .at = *holder->releasedAt,
                            .isOver = true};
    }
    openings.removeAll(QString());
    const Takeover* latest = nullptr;
    for (const Takeover& each : state_->takeovers) {
        if (!openings.contains(each.stateId) || each.deviceId == state_->deviceId) continue;
        // Whoever sits there next changes nothing about who has paid.
        if (!latest || !latest->isPaid() || each.isPaid()) latest = &each;
    }
    return latest ? std::optional(*latest) : std::nullopt;
}

std::optional<Instant> OpenTables::deafSince(const QString& tableId) const {
    const auto heard = host_.answer(SyncSummaryQuery{})->caughtUpAt;
    if (!heard) return {};
    // A third till may have taken the same guests.
    const std::vector<Takeover> taken = state_->takenHere(tableId);
    if (!taken.empty() && *heard <= taken.front().at) return heard;
    if (!taken.empty() && !state_->isHeldHere(tableId)) return {};
    const TableOccupancy* occupancy = state_->occupancyOf(tableId);
    // What nobody else knows of can't be taken by anybody.
    if (!occupancy || occupancy->openedAt >= startedAt_ || *heard >= startedAt_) return {};
    return !occupancy->pending || wasOffered(database_, tableId, *occupancy) ? heard : std::nullopt;
}

bool OpenTables::mayBeSentElsewhere(const QString& tableId) const {
    const TableOrderEntry* entry = state_->orderOf(tableId);
    const auto ended = endedElsewhere(tableId);
    if (!entry || !ended) return false;
    const auto isUnsent = [](const OrderLine* line) { return line && line->sentQuantity < line->quantity; };
    // As it was told when they were taken.
    const auto told = database_.value<QString>(
        "SELECT payload ->> '$.lines' FROM outbox_records WHERE resolved_at BETWEEN ? AND ? AND "
        "operation_type = 'table.order_put' AND payload ->> '$.table_id' = ? ORDER BY +seq DESC LIMIT 1",
        entry->openedAt, ended->begunAt, tableId);
    return std::ranges::any_of(tableOrderLinesFromJson(told.value_or(QString())), [&](const OrderLine& line) {
        return isUnsent(&line) && isUnsent(lineOf(entry->order, line.product.id));
    });
}

Task<> OpenTables::hearOfCurrent() {
    if (!current_.value()) co_return;
    const QString id = current_->value().id;
    const bool isShared = state_->isHeldElsewhere(id) || endedElsewhere(id);
    if (!isShared || !hasLine_) co_return;
    co_await withLimit(host_.carryOut(HearNewsCommand()), 2s, SyncPullResult());
    if (isCurrent(id)) shareOrder(id, false);
}

// What the kitchen never got they haven't had.
Tugriks OpenTables::servedDue(const QString& tableId) const {
    const TableOrderEntry* entry = state_->orderOf(tableId);
    if (!entry) return {};
    SaleOrder served = entry->order;
    for (OrderLine& line : served.lines)
        line.quantity = line.sentQuantity;
    std::erase_if(served.lines, [](const OrderLine& line) { return line.quantity.isZero(); });
    return priceOrder(served, priceRules(host_)).due;
}

QString OpenTables::billsOfCurrent() const {
    const CurrentTable& table = *current_.value();
    const Tugriks due = priceOrder(*order(), priceRules(host_)).due;
    QStringList bills{withDots({u"Ширээ "_s + table.name, formatMoney(due)})};
    const auto ended = endedElsewhere(table.id);
    if (!ended) return bills.front();
    const bool isKnown = !ended->total.isZero();
    bills.prepend(withDots({ended->text(state_->deviceId), clockText(ended->at),
                            isKnown ? formatMoney(ended->total) : QString()}));
    const Tugriks had = servedDue(table.id);
    if (isKnown && !ended->haveLeft && had > ended->total)
        bills << u"Тэндхээс %1 илүү. Төлөөгүй захиалга байвал «Мөр шилжүүлэх»-ээр салгаж төлүүлнэ."_s.arg(
            formatMoney(had - ended->total));
    return bills.join(u'\n');
}

Task<std::optional<PaidTwiceDoubt>> OpenTables::doubtPaidTwice(bool isPaid) {
    if (!current_.value()) co_return std::nullopt;
    const CurrentTable table = *current_.value();
    SyncPullResult news;
    if (hasLine_) news = co_await withLimit(host_.carryOut(HearNewsCommand()), 4s, SyncPullResult());
    if (!isCurrent(table.id)) co_return std::nullopt;
    if (!isPaid) shareOrder(table.id, true);
    const auto ended = endedElsewhere(table.id);
    // Another till may have had them on its screen a moment ago; only one that is dead keeps them.
    if (ended && (ended->isSettled() || (!isPaid && now() - ended->begunAt > longestPayment)))
        co_return PaidTwiceDoubt{u"Зочид дахин төлөх үү?"_s, billsOfCurrent(), u"Дахин төлүүлэх"_s, true};
    const auto since = deafSince(table.id);
    if (isPaid || !since || news.outcome == SyncPullOutcome::caughtUp) co_return std::nullopt;
    co_return PaidTwiceDoubt{
        u"Зочид өөр касс дээр төлөөгүй юу?"_s,
        billsOfCurrent() +
            u"\nЭнэ касс %1-оос хойш холболтгүй: энэ хооронд өөр касс мөнгийг нь авсан эсэх "
            "мэдэгдэхгүй."_s.arg(clockText(*since)),
        u"Төлөөгүй"_s};
}

}  // namespace zeq

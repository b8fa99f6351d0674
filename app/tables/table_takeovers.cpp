// The part of OpenTables that takes tables from a till that is dead, and hears of those that were taken from
// it.
#include <algorithm>

#include "app/catalog/catalog.h"
#include "app/core/dots.h"
#include "app/core/text.h"
#include "app/database/unread_lists.h"
#include "app/sale/sale.h"
#include "app/server/terminal_device.h"
#include "app/sync/sync_messages.h"
#include "app/tables/open_tables.h"

namespace zeq {

namespace {

/// Gives the order the discount that makes it cost as much. False: none does.
bool chargeAs(SaleOrder& order, Tugriks total, const PriceRules& rules) {
    // Whoever needed no discount was given none.
    for (const bool waived : {false, true}) {
        order.serviceChargeWaived = waived;
        order.discount = {};
        if (priceOrder(order, rules).due == total) return true;
    }
    for (const bool waived : {false, true}) {
        order.serviceChargeWaived = waived;
        order.discount = {};
        const qint64 full = priceOrder(order, rules).due.value;
        if (full < total.value) continue;
        const qint64 share = ((full - total.value) * 10'000 + full / 2) / full;
        // Rounding hides the last hundredths; people give whole percents.
        for (const qint64 wanted : {(share + 50) / 100 * 100, share, share - 1, share + 1}) {
            order.discount = BasisPoints(wanted);
            if (priceOrder(order, rules).due == total) return true;
        }
    }
    return false;
}

/// What was promised to its guests stands in their sum alone; the order as it was, where nothing explains the
/// sum. Past midnight the first dishes may be those of the evening, which no ticket need have told.
SaleOrder chargedAs(const SaleOrder& known, Instant openedAt, Tugriks total, const PriceRules& rules) {
    const QDate firstDay = businessDay(openedAt);
    for (size_t first = known.lines.size() + 1; first-- > 0;) {
        SaleOrder order = known;
        for (size_t i = 0; i < first; ++i)
            order.lines[i].orderedOn = firstDay;
        if (chargeAs(order, total, rules)) return order;
        if (firstDay == rules.day) break;
    }
    return known;
}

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

}  // namespace

TableResult OpenTables::openAsSeen(const QString& tableId) {
    if (!activeTable(tableId)) return TableError::unknownTable;
    if (const auto refused = refusal()) return refused;
    if (state_->isHeldElsewhere(tableId) && !state_->orderOf(tableId)) beginTakeover(tableId, true);
    return openFree(tableId, {});
}

TableResult OpenTables::takeOver(const QString& tableId) {
    const RemoteTableOrder* known = valueForRule(state_).orderElsewhere(tableId);
    const Takeover* taken = state_->takeoverOf(tableId);
    const bool isSettled = taken && taken->isSettled();
    if (!known || isSettled || state_->orderOf(tableId)) return TableError::tableTaken;
    if (const auto refused = refusal()) return refused;
    TableOrderEntry entry{state_->openedAt(tableId).value_or(now()),
                          {.source = {SaleMode::table, tableId}, .lines = known->lines()}};
    const ProductList& products = host_.answer(CatalogProductsQuery{}).value();
    for (OrderLine& line : entry.order.lines) {
        // Whoever took them before has sent what was new; it is cooked once.
        if (taken) line.sentQuantity = line.quantity;
        const Product* product = products.find(line.product.id);
        if (!product) continue;
        const Tugriks price = line.product.price;
        line.product = *product;
        line.product.price = price;
    }
    entry.order = chargedAs(entry.order, entry.openedAt, known->total, priceRules(host_));
    clearOrder();
    database_.transaction([&] {
        beginTakeover(tableId, false);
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
    if (database_.transaction([&] { return repeatRefusedTakeovers(database_); }))
        flows_.start(push(), u"tell of a taken table"_s);
}

void OpenTables::endTakeovers(const QString& tableId, ReleaseReason reason) {
    const std::vector<Takeover> taken = state_->takenHere(tableId), takeovers = state_->takeovers;
    for (const Takeover& own : takeovers) {
        if (own.tableId != tableId || own.deviceId != state_->deviceId || own.isOver) continue;
        // Nobody had anything: whoever sat there before may still pay here.
        if (reason == ReleaseReason::empty)
            cancelTakeover(database_, own.id, now());
        else if (own.haveLeft)
            endTakeover(database_, own.id, now());
    }
    if (reason != ReleaseReason::paid) return;
    for (const Takeover& each : taken)
        endTakeover(database_, each.id, now());
}

void OpenTables::moveTakeovers(const QString& from, const QString& tableId) {
    const DiningTable* table = tableWithId(*tables_, tableId);
    // The office has deleted it under its guests.
    if (!table) table = tableWithId(*tables_, from);
    const std::vector<Takeover> taken = state_->takenHere(from);
    for (Takeover each : taken) {
        cancelTakeover(database_, each.id, now());
        each.tableId = tableId;
        each.at = now();
        zeq::beginTakeover(database_, table->branchId, each);
    }
}

std::optional<Takeover> OpenTables::endedElsewhere(const QString& tableId) const {
    if (!state_->orderOf(tableId)) return {};
    const std::vector<Takeover> taken = state_->takenHere(tableId);
    if (taken.empty() && !state_->isHeldHere(tableId)) return {};
    const QString opening = taken.empty() ? state_->occupancyOf(tableId)->stateId : taken.front().stateId;
    // The till from which it was taken is back, and its guests paid there.
    if (!taken.empty()) {
        const auto holder = database_.find<MirrorTableStateRow>(opening);
        if (holder && holder->releasedAt && holder->releaseReason == u"paid"_s)
            return Takeover{.tableId = tableId,
                            .stateId = opening,
                            .deviceId = holder->deviceId,
                            .deviceName = holder->deviceName.value_or(QString()),
                            .at = *holder->releasedAt,
                            .isOver = true};
    }
    if (opening.isEmpty()) return {};
    const Takeover* latest = nullptr;
    for (const Takeover& each : state_->takeovers) {
        if (each.stateId != opening || each.deviceId == state_->deviceId) continue;
        // Whoever sits there next changes nothing about who has paid.
        if (!latest || !latest->isPaid()) latest = &each;
    }
    return latest ? std::optional(*latest) : std::nullopt;
}

std::optional<Instant> OpenTables::deafSince(const QString& tableId) const {
    const auto heard = host_.answer(SyncSummaryQuery{})->caughtUpAt;
    if (!heard) return {};
    // A third till may have taken the same guests.
    const std::vector<Takeover> taken = state_->takenHere(tableId);
    if (!taken.empty()) return *heard <= taken.front().at ? heard : std::nullopt;
    const TableOccupancy* occupancy = state_->occupancyOf(tableId);
    // What nobody else knows of can't be taken by anybody.
    if (!occupancy || occupancy->openedAt >= startedAt_ || *heard >= startedAt_) return {};
    return !occupancy->pending || wasOffered(database_, tableId, *occupancy) ? heard : std::nullopt;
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
    // What the kitchen never got they haven't had.
    SaleOrder served = *order();
    for (OrderLine& line : served.lines)
        line.quantity = line.sentQuantity;
    std::erase_if(served.lines, [](const OrderLine& line) { return line.quantity.isZero(); });
    const Tugriks had = priceOrder(served, priceRules(host_)).due;
    if (isKnown && !ended->haveLeft && had > ended->total)
        bills << u"Тэндхээс %1 илүү. Төлөөгүй захиалга байвал «Мөр шилжүүлэх»-ээр салгаж төлүүлнэ."_s.arg(
            formatMoney(had - ended->total));
    return bills.join(u'\n');
}

Task<std::optional<PaidTwiceDoubt>> OpenTables::doubtPaidTwice() {
    if (!current_.value()) co_return std::nullopt;
    const CurrentTable table = *current_.value();
    if (deafSince(table.id)) co_await withLimit(host_.carryOut(SyncPullCommand()), 4s, SyncPullResult());
    const QString bills = billsOfCurrent();
    if (endedElsewhere(table.id))
        co_return PaidTwiceDoubt{u"Зочид дахин төлөх үү?"_s, bills, u"Дахин төлүүлэх"_s, true};
    const auto since = deafSince(table.id);
    if (!since) co_return std::nullopt;
    co_return PaidTwiceDoubt{
        u"Зочид өөр касс дээр төлөөгүй юу?"_s,
        bills +
            u"\nЭнэ касс %1-оос хойш холболтгүй: энэ хооронд өөр касс мөнгийг нь авсан эсэх "
            "мэдэгдэхгүй."_s.arg(clockText(*since)),
        u"Төлөөгүй"_s};
}

}  // namespace zeq

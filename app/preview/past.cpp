/*
 * Plays fourteen finished days and the day in progress through the till's own modules, so that
 * their stores fill up in order of time. Past::live() sets the clock for each step and liveDay()
 * moves it from event to event; sales and deliveries take their date from now(), so each belongs
 * after its goTo(). One seeded Chance is shared with PastSales, which makes the sales: a draw
 * added, dropped or moved changes what is drawn after it. liveThroughPast() signs the owner in
 * first and out at the end.
 */
#include "app/preview/past.h"

#include "app/admin/audit_event.h"
#include "app/bookings/appointment.h"
#include "app/bookings/bookings.h"
#include "app/core/literals.h"
#include "app/core/wrong_clock.h"
#include "app/database/outbox.h"
#include "app/database/rows/bookings.h"
#include "app/database/rows/staff.h"
#include "app/drawer/drawer_module.h"
#include "app/fiscal/fiscal_module.h"
#include "app/inventory/inventory_module.h"
#include "app/kitchen/kitchen.h"
#include "app/preview/past_sales.h"
#include "app/sale/order_edits.h"
#include "app/server/signed_in_staff.h"
#include "app/tables/tables_module.h"

namespace zeq {

// present_ is declared first, so now() is read before the offset is touched. The call that fetches
// the old offset also clears it, so it is put back at once.
InThePast::InThePast() : present_(now()), ahead_(setClockWrong({})) {
    setClockWrong(ahead_);
}

// Also runs when a step throws, so a failed run doesn't leave the clock in the past.
InThePast::~InThePast() {
    setClockWrong(ahead_);
}

// The offset returns to ahead_ first, because the distance has to be measured from the unshifted
// clock; otherwise jumps would add up. At a present of 12:00, going to 09:00 adds minus three
// hours, wherever the clock stood before.
void InThePast::goTo(Instant moment) const {
    setClockWrong(ahead_);
    setClockWrong(ahead_ + (moment - now()));
}

namespace {

constexpr int dayCount = 14;
// Stays in the drawer overnight: closeDay() keeps this much and the next openDay() starts with it.
constexpr Tugriks change{100'000};

/// Refused by the business's own rules: the sample doesn't fit them.
void mustWork(const std::optional<Refusal>& refusal) {
    if (refusal) throw Failure(FailureKind::state, u"live through a preview's past"_s, refusal->text);
}

// The order of the fields counts: sales_ keeps a reference to chance_, which has to be built
// before it.
class Past {
  public:
    explicit Past(const LivingTill& till)
        : till_(till),
          sales_(till, chance_),
          resources_(*till.host.answer(BookingResourcesQuery{})),
          members_(*till.host.answer(MembersQuery{})),
          suppliers_(*till.host.answer(SuppliersQuery{})) {}

    void live();

  private:
    struct Visit {
        QString appointmentId;
        Product service;
        MemberProfile member;
    };
    /// What happens in a day, by its time. Without a visit: somebody buys something.
    using Events = std::vector<std::pair<Instant, std::optional<Visit>>>;

    void liveDay(QDate day, Instant opens, Instant closes);
    void closeDay(bool isShort);
    Events customersOf(Instant opens, Instant closes);
    void bookDay(QDate day, Events& events);
    void buy(int ago);
    std::vector<StockQuantityLine> goodsOf(const Supplier& supplier, int most);
    void orderAndConsign();
    void moveGoods(bool arrives);
    void reserveTables();
    void seatGuests();
    void seat(const DiningTable& table, milliseconds ago);

    const LivingTill& till_;
    const InThePast clock_;
    Chance chance_;
    PastSales sales_;
    std::vector<BookingResource> resources_;
    Members members_;
    std::vector<Supplier> suppliers_;
    // The first simple cash sale since the last return, carried over the days until a return uses
    // it.
    std::optional<LocalReceipt> returnable_;
};

void Past::live() {
    const Instant present = clock_.present();
    const QDate today = businessDay(present);
    // Runs from the oldest day to yesterday, since stock and drawer build on what earlier days
    // left. Deliveries and transfers come before the drawer opens, so the day's sales find the
    // goods.
    for (int ago = dayCount; ago > 0; --ago) {
        const QDate day = today.addDays(-ago);
        const Instant opens = startOfDay(day) + 9h;
        clock_.goTo(opens - 10min);
        if (ago == 10) orderAndConsign();
        // Holds for 14, 11, 8, 5 and 2 days ago, so the very first day already begins with a
        // delivery.
        if (ago % 3 == 2) buy(ago);
        // The transfer of six days ago is received at once; yesterday's stays on its way.
        if (ago == 6 || ago == 1) moveGoods(ago == 6);
        if (ago == 9) till_.host.publish(AuditEvent{{}, u"branch.updated"_s, u"Цагийн хуваарь"_s, {}});
        if (ago == 4) till_.host.publish(AuditEvent{{}, u"role.updated"_s, u"Кассчин"_s, {}});
        till_.drawer.openDay(change);
        liveDay(day, opens, opens + 12h);
        clock_.goTo(opens + 12h + 15min);
        closeDay(ago == 5);
    }
    // Whoever comes at night finds a day that has just begun.
    const Instant opens = std::clamp(present - 1h, startOfDay(today), startOfDay(today) + 9h);
    // The day opens an hour before the present, but not before the day's start nor after its ninth
    // hour. At three in the afternoon that is nine o'clock; half an hour into the day it is the
    // day's start. No closeDay() follows, so this day stays open.
    clock_.goTo(opens);
    till_.drawer.openDay(change);
    liveDay(today, opens, present);
    // Nothing booked for tomorrow has ended yet, so no event is added and the list can be dropped.
    Events none;
    bookDay(today.addDays(1), none);
    clock_.goTo(present);
    reserveTables();
    seatGuests();
}

// Customers and finished appointments are merged by time, as each sale is dated by the clock. Only
// the times are compared, and the stable sort keeps a customer before a visit of the same moment.
void Past::liveDay(QDate day, Instant opens, Instant closes) {
    Events events = customersOf(opens, closes);
    bookDay(day, events);
    std::ranges::stable_sort(events, {}, &Events::value_type::first);
    for (const auto& [time, visit] : events) {
        clock_.goTo(time);
        if (visit) {
            const LocalReceipt sale = sales_.sellVisit(visit->service, visit->member, visit->appointmentId);
            // bookDay() wrote the appointment without an order, since the sale's id exists only
            // now.
            till_.database.run("UPDATE mirror_appointments SET order_id = ? WHERE id = ?", sale.id,
                               visit->appointmentId);
            continue;
        }
        const LocalReceipt sale = sales_.sell();
        // takeBack() refunds the first payment and records nothing about points, so only a cash
        // sale without a member is chosen.
        const bool isSimple = !sale.customerId && sale.payments.front().kind == PaymentKind::cash;
        if (isSimple && !returnable_) returnable_ = sale;
    }
    // One customer in some days comes back.
    if (day.day() % 5 != 0 || !returnable_) return;
    // Reached on the 5th, 10th, 15th and so on, after the day's last event, so the return isn't
    // dated before its sale. Without the reset the same sale would be returned again.
    sales_.takeBack(*returnable_);
    returnable_.reset();
}

// The first customer comes four minutes after opening, and each pause is 40 to 159 percent of
// fifty minutes, so 20 to 79.5 minutes. It is reckoned in milliseconds because whole minutes would
// lose the fraction in the division.
Past::Events Past::customersOf(Instant opens, Instant closes) {
    Events events;
    constexpr auto pause = 50min;
    for (Instant time = opens + 4min; time < closes;
         time += std::chrono::duration_cast<milliseconds>(pause) * (40 + chance_.below(120)) / 100)
        events.emplace_back(time, std::nullopt);
    return events;
}

// A form without counts tells the expected cash; the counts are then filled to match it, or to
// fall 1000 short, and the same form closes the day.
void Past::closeDay(bool isShort) {
    DayCloseForm form{.keep = change};
    qint64 left = till_.drawer.closeOf(form).expected().value - (isShort ? 1000 : 0);
    std::vector<qint64> notes = banknotes();
    // The largest note comes first. With notes of 20000, 5000 and 1000, an amount of 47000 becomes
    // two, one and two of them, with nothing left.
    std::ranges::sort(notes, std::greater());
    for (const qint64 note : notes) {
        form.counts[note] = left / note;
        left %= note;
    }
    // A rest smaller than the smallest note is a gap too, so it needs a reason just as a short day
    // does.
    if (isShort || left > 0) form.reason = CashGapReason::changeGiven;
    mustWork(till_.drawer.closeDay(till_.drawer.closeOf(form)));
}

// Gives each resource up to three appointments and adds an event for each one that is done. States
// are judged by the real present, as now() may stand days before it.
void Past::bookDay(QDate day, Events& events) {
    const ProductList& products = *till_.host.answer(CatalogProductsQuery{});
    const Instant present = clock_.present();
    for (const BookingResource& resource : resources_) {
        std::vector<Product> services;
        for (const Product& product : products)
            if (product.durationMinutes && resource.doesService(product.id)) services.push_back(product);
        for (const auto hour : {10h, 13h, 16h}) {
            // The empty lists are ruled out before any draw, which also keeps below() from
            // dividing by zero.
            if (services.empty() || members_.empty() || !chance_.percent(55)) continue;
            const Product& service = services[size_t(chance_.below(int(services.size())))];
            const MemberProfile& member = members_[size_t(chance_.below(int(members_.size())))];
            // The cap of 150 minutes keeps a resource's slots apart: the latest start, 10:30, ends
            // at 13:00, the earliest start of the next one.
            const Instant starts = startOfDay(day) + hour + 30min * chance_.below(2);
            const Instant ends =
                starts + std::chrono::minutes(std::min<qint64>(*service.durationMinutes, 150));
            AppointmentState state = AppointmentState::booked;
            if (ends < present)
                state = chance_.percent(8) ? AppointmentState::noShow : AppointmentState::done;
            else if (starts < present)
                state = AppointmentState::inService;
            // A version 7 UUID carries its time, so the booking looks made a day before it starts.
            const QString id = newUuidV7(starts - 24h);
            till_.database.put(MirrorAppointmentRow{.id = id,
                                                    .branchId = resource.branchId,
                                                    .resourceId = resource.id,
                                                    .customerId = member.id,
                                                    .customerName = member.name,
                                                    .customerPhone = member.phone,
                                                    .startsAt = starts,
                                                    .endsAt = ends,
                                                    .state = wireText(state),
                                                    .staffId = resource.staffId,
                                                    .version = 1,
                                                    .serverUpdatedAt = std::min(starts, present)});
            // The capped length is stored, so that it agrees with the appointment's start and end:
            // a service of 180 minutes is kept as 150.
            till_.database.put(MirrorAppointmentServiceRow{.id = newUuidV7(starts - 24h),
                                                           .appointmentId = id,
                                                           .branchId = resource.branchId,
                                                           .productId = service.id,
                                                           .name = service.name,
                                                           .durationMinutes = (ends - starts) / 1min,
                                                           .priceAmount = service.price.value,
                                                           .priceCurrency = u"MNT"_s});
            if (state == AppointmentState::done) events.emplace_back(ends, Visit{id, service, member});
        }
    }
}

// Takes the supplier's first products that have a cost and tracked stock, up to the given number.
// Quantities are in thousandths and come to 6, 12, 18 or 24 whole units. The result is empty if
// nothing fits.
std::vector<StockQuantityLine> Past::goodsOf(const Supplier& supplier, int most) {
    std::vector<StockQuantityLine> lines;
    for (const Product& product : *till_.host.answer(CatalogProductsQuery{})) {
        if (product.supplierId != supplier.id || !product.cost || !product.trackStock) continue;
        if (int(lines.size()) == most) break;
        lines.push_back({product.id, Thousandths(1000 * (6 + 6 * chance_.below(4))), product.cost});
    }
    return lines;
}

// The paper's number rises as the days pass: 14 days ago gives 1142, 11 days ago gives 1163.
void Past::buy(int ago) {
    if (suppliers_.empty()) return;
    const Supplier& supplier = suppliers_[size_t(ago) % suppliers_.size()];
    GoodsReceipt receipt{.storageId = saleStorageOfDevice(till_.host)->storageId,
                         .supplierId = supplier.id,
                         .paperNumber = u"ХБ-%1"_s.arg(1240 - ago * 7),
                         .lines = goodsOf(supplier, 12),
                         .receivedAt = now()};
    const auto result = till_.inventory.receiveGoods(std::move(receipt));
    if (const auto* refusal = std::get_if<Refusal>(&result)) mustWork(*refusal);
}

void Past::orderAndConsign() {
    if (suppliers_.empty()) return;
    const QString storage = saleStorageOfDevice(till_.host)->storageId;
    const Supplier& maker = suppliers_.back();
    const std::vector<StockQuantityLine> goods = goodsOf(maker, 3);
    Consignments& consignments = till_.inventory.consignments();
    mustWork(consignments.start({maker.id, storage, u"Сар бүрийн эцэст тооцно"_s, goods}));
    // start() hands back only a refusal, so the id is read from the list afterwards.
    const QString consignment = consignments.all()->front().id;
    const auto sell = [&](Thousandths quantity) {
        std::vector<ConsignmentFigures> sold;
        for (const StockQuantityLine& line : goods)
            sold.push_back({.productId = line.productId, .sold = quantity});
        mustWork(consignments.addFigures(consignment, sold));
    };
    // Two of each are sold and settled, then one more, which leaves figures after the settlement.
    // goodsOf() gives at least six of each, so three are covered.
    sell(Thousandths(2000));
    consignments.settle(consignment);
    sell(Thousandths(1000));

    PurchaseOrders& orders = till_.inventory.orders();
    const QDate today = businessDay(clock_.present());
    const auto order = [&](const Supplier& supplier, int daysAgo, bool isSent) {
        clock_.goTo(startOfDay(today.addDays(-daysAgo)) + 8h);
        PurchaseOrderDraft draft{.supplierId = supplier.id,
                                 .storageId = storage,
                                 .expectedOn = today.addDays(2),
                                 .lines = goodsOf(supplier, 6)};
        mustWork(orders.save(draft, isSent));
    };
    // The order is dated yesterday, later than the day being lived, so the clock has to come back
    // before that day goes on.
    const Instant then = now();
    order(suppliers_.front(), 1, true);
    clock_.goTo(then);
}

/// Between the branch's storages, where it has more than one.
void Past::moveGoods(bool arrives) {
    const std::vector<Storage>& storages = *till_.host.answer(StoragesQuery{});
    if (storages.size() < 2 || suppliers_.empty()) return;
    TransferDraft draft{.fromStorageId = storages[0].id,
                        .toStorageId = storages[1].id,
                        .lines = goodsOf(suppliers_.front(), 4)};
    // goodsOf() only picks the products here: each line becomes three units, without a cost.
    for (StockQuantityLine& line : draft.lines)
        line = {line.productId, Thousandths(3000), {}};
    Transfers& transfers = till_.inventory.transfers();
    mustWork(transfers.dispatch(draft));
    if (!arrives) return;
    std::vector<TransferReceiptLine> lines;
    for (const StockQuantityLine& line : draft.lines)
        lines.push_back({line.productId, line.quantity, {}});
    mustWork(transfers.receive(transfers.page(nullptr, 1).front().id, lines, true));
}

// Uses the tables at index 3 and 4, which seatGuests() leaves free.
void Past::reserveTables() {
    const std::vector<DiningTable> tables = till_.tables.branchTables();
    if (tables.size() < 5) return;
    const QDate today = businessDay(now());
    // This evening counts only if it is more than half an hour away: at 18:40 the first
    // reservation moves to tomorrow, at 15:00 it stays today.
    const Instant evening = startOfDay(today) + 19h;
    // Late in the evening the next one is meant.
    const Instant first = evening > now() + 30min ? evening : evening + 24h;
    ReservationBook& book = till_.tables.reservations();
    mustWork(book.book({.tableId = tables[3].id,
                        .guestName = u"Б. Мөнхбат"_s,
                        .phone = u"99117722"_s,
                        .note = u"Цонхны дэргэд"_s,
                        .startsAt = first,
                        .partySize = 4}));
    mustWork(book.book({.tableId = tables[4].id,
                        .guestName = u"Н. Уянга"_s,
                        .phone = u"88445566"_s,
                        .startsAt = first + 24h,
                        .partySize = 3}));
}

/// Some wait for their food, one table wants to pay.
void Past::seatGuests() {
    const std::vector<DiningTable> tables = till_.tables.branchTables();
    if (tables.size() < 7) return;
    seat(tables[1], 12min);
    seat(tables[6], 20min);
    seat(tables[5], 80min);
    till_.tables.open().setBillRequested(tables[5].id, true);
}

// Opens the table as of some minutes ago, orders, marks the dishes as sent three minutes later and
// returns to the present. Without any dishes the table isn't opened.
void Past::seat(const DiningTable& table, milliseconds ago) {
    const KitchenStations& stations = *till_.host.answer(KitchenStationsQuery{});
    const std::vector<Product> dishes = sales_.dishes(stations);
    if (dishes.empty()) return;
    clock_.goTo(clock_.present() - ago);
    OpenTables& open = till_.tables.open();
    SaleOrderController& order = till_.host.answer(CurrentOrderState{});
    open.open(table.id, int(table.seats));
    for (int i = 0; i < 1 + int(table.seats) / 2; ++i)
        editOrder(order, addProductToOrder, dishes[size_t(chance_.below(int(dishes.size())))]);
    // Copied while the table's order is the current one, before leave().
    const std::vector<OrderLine> lines = order->lines;
    open.leave();
    clock_.goTo(now() + 3min);
    MarkKitchenSentChange sent{{}, table.id, {}};
    for (const OrderLine& line : lines)
        sent.sends[line.product.id] = {now(), line.quantity, stations.of(line.product), {}};
    till_.host.write(sent);
    clock_.goTo(clock_.present());
}

/// Sales, whose operations somebody asks for: a return needs the server's word. Everything else waits.
void answerSales(Database& database) {
    // Each kind of operation gets its own response: an order its group's id, a payment its
    // operation's id, and anything else an empty object.
    database.run(
        "UPDATE outbox_records SET state = 'accepted', resolved_at = ?, response = CASE operation_type "
        "WHEN 'order.create' THEN json_object('order_id', group_id) "
        "WHEN 'payment.capture' THEN json_object('attempt_id', operation_id) ELSE '{}' END "
        "WHERE state = 'pending' AND group_id IN (SELECT id FROM local_sales)",
        now() + 1s);
}

}  // namespace

void liveThroughPast(const LivingTill& till) {
    // Without anybody in the owner role there is no row, and value() below throws.
    const auto owner = till.database.first<MirrorStaffRow>(
        "WHERE role_ids LIKE '%' || (SELECT id FROM mirror_roles WHERE code = 'owner') || '%' ORDER BY id");
    till.staff.signIn(owner.value(), AccessSource::pin);
    // The temporary ends with this statement and puts the clock back, so the answers below are
    // dated in the present.
    Past(till).live();
    answerSales(till.database);
    till.host.answer(LastFiledSaleQuery{}).set({});
    till.staff.signOut();
}

}  // namespace zeq

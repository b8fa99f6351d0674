/*
 * Plays a café evening by chance at several tills, and then compares the tills, the server's book
 * and a count of its own. The constructor gives each duty a weight, and pass() draws a till and a
 * duty, lets the clock run on a little, and starts again. Duties change orders through the tills
 * while ordered_ and sales_ keep what guests should have got and paid. The calls belong in the
 * order open(), pass(), end(), check(): end() pays what is left and settles refusals, without
 * which check() would find open orders and unsent records.
 */
#include "tests/business/evening.h"

#include <gtest/gtest.h>

#include "app/admin/sale_modes.h"
#include "app/checkout/checkout.h"
#include "app/checkout/pay_checks.h"
#include "app/core/literals.h"
#include "app/core/text.h"
#include "app/drawer/drawer_module.h"
#include "app/inventory/inventory_module.h"
#include "app/inventory/stock.h"
#include "app/kitchen/kitchen.h"
#include "app/kitchen/order_number_rules.h"
#include "app/kitchen/order_numbers.h"
#include "app/members/member.h"
#include "app/members/members_module.h"
#include "app/sale/order_edits.h"
#include "app/sale/sale.h"
#include "app/server/till_access.h"
#include "app/sync/refusals.h"
#include "app/sync/sync.h"
#include "app/sync/sync_messages.h"
#include "app/tables/tables_module.h"

namespace zeq {

namespace {

// Duties draw table numbers from 1 to this, and letGuestsGo() walks the same range, so a guest
// can't be left at a table nobody looks at.
constexpr int tables = 14;

// Kind and name are joined before the id is made, so a name has to be spelt just as the sample
// shop has it.
QStringList ids(const char* kind, std::initializer_list<const char*> names) {
    QStringList list;
    for (const char* name : names)
        list << shop::sampleId(QString::fromUtf8(kind) + QString::fromUtf8(name));
    return list;
}

}  // namespace

// One seed feeds both the duties' draws and the business.
Evening::Evening(quint32 seed, Instant opening, int tills)
    : random_(seed),
      business_(opening, tills, seed),
      dishes_(ids("product-", {"Сүүтэй цай", "Капучино", "Цуйван", "Бууз 5 ширхэг", "Банштай шөл", "Тирамису",
                               "Цезарь салат тахиатай", "Цайвар шар айраг 0.5 л"})),
      goods_(ids("product-", {"Круассан", "Багет", "Кола 0.5 л", "Цэвэр ус 0.5 л", "Бохь"})),
      members_(ids("member-", {"2", "3", "5", "6"})) {
    // Weights are shares of their sum, here 98, so serve comes up in 30 of 98 draws. A class that
    // adds duties of its own makes all of these rarer.
    addDuty(30, &Evening::serve);
    addDuty(22, &Evening::payTable);
    addDuty(4, &Evening::moveTable);
    addDuty(3, &Evening::mergeTables);
    addDuty(4, &Evening::moveLine);
    addDuty(5, &Evening::takeBack);
    addDuty(8, &Evening::sellGoods);
    addDuty(8, &Evening::sellAtCounter);
    addDuty(4, &Evening::repay);
    addDuty(3, &Evening::reserve);
    addDuty(3, &Evening::seat);
    addDuty(3, &Evening::adjustStock);
    addDuty(1, &Evening::losePower);
}

// Signing in comes first, as the day is opened by whoever is signed in.
void Evening::open() {
    for (const auto& till : business_.tills()) {
        signIn(*till);
        till->till().drawer().openDay(openingCash);
    }
}

QString Evening::table(int number) {
    return shop::sampleId(u"table-%1"_s.arg(number));
}

// Till numbers start at 1 and there are three people, so an evening with a fourth till has to
// override this.
void Evening::signIn(PlayedTill& till) {
    static constexpr std::pair<const char16_t*, const char16_t*> people[] = {
        {u"staff-manager", u"2222"}, {u"staff-cashier", u"4444"}, {u"staff-barista", u"7777"}};
    const auto& [person, pin] = people[till.number() - 1];
    till.signIn(sampleId(QString::fromUtf16(person)), QString::fromUtf16(pin));
    ASSERT_TRUE(*till->access().signedIn());
}

// The tally counts whether or not anything is logged. The environment is read once, at the first
// note of the process.
void Evening::note(PlayedTill& till, const QString& what, const QString& details) {
    ++tally_[what];
    static const bool isWanted = qEnvironmentVariableIsSet("ZEQ_EVENING_LOG");
    if (isWanted)
        qInfo().noquote() << isoText(now() + 8h).left(19) << till.number()
                          << (till.line().state == PlayedLine::up ? u" "_s : u"-"_s) << what << details;
}

// Runs duties until the time is over. The last pause may overshoot the end by up to longestPause_
// seconds.
void Evening::pass(std::chrono::minutes time) {
    // Summed on each call, so duties added after construction count too.
    int sum = 0;
    for (const Duty& duty : duties_)
        sum += duty.weight;
    const Instant end = now() + time;
    while (now() < end) {
        followLines();
        PlayedTill& till = anyTill();
        // Takes weights off the draw until it falls below zero. With a draw of 51, serve leaves 21
        // and payTable makes it -1, so payTable is chosen; 52 goes on to moveTable. A draw stays
        // below the sum, so the walk can't run past the last duty.
        int chosen = upTo(sum - 1);
        auto duty = duties_.begin();
        while ((chosen -= duty->weight) >= 0)
            ++duty;
        if (till.isOn()) duty->work(till);
        // The pause may be 0 seconds, so two duties can fall into the same moment. It also passes
        // when the drawn till was off, or time would stand still with all of them off.
        business_.pass(1s * upTo(longestPause_));
    }
}

// The last till stands in the garden, where the line comes and goes; the others' breaks now and then.
void Evening::followLines() {
    // It fails now and then, and sometimes for minutes.
    if (now() >= serverIsIllUntil_ && inHundred(1)) serverIsIllUntil_ = now() + 1min * (1 + upTo(14));
    // Set anew before each duty, so an illness ends by itself with the first duty after its time.
    for (const auto& till : business_.tills())
        till->line().serverFails = now() < serverIsIllUntil_ ? 70 : 3;
    PlayedLine& garden = business_.tills().back()->line();
    // The garden's line turns over in 5 of 100 rounds, either way, which makes it down about as
    // long as up.
    if (inHundred(5)) garden.state = garden.state == PlayedLine::up ? PlayedLine::down : PlayedLine::up;
    // The highest index drawn is the size less two, so with three tills it is 0 or 1 and the
    // garden's till is left out.
    PlayedLine& other = business_.tills()[size_t(upTo(int(business_.tills().size()) - 2))]->line();
    other.breaks = 5;
    // A broken line is mended the next time its till is drawn, which with three tills takes two
    // rounds on average.
    if (other.state != PlayedLine::up)
        other.state = PlayedLine::up;
    else if (inHundred(3))
        other.state = inHundred(50) ? PlayedLine::down : PlayedLine::hanging;
}

// Adds one to three lines to the till's present order and books in ordered_ what really came of
// them. Callers have to see to it that the right order is open.
void Evening::order(PlayedTill& till, const QStringList& menu) {
    for (int lines = 1 + upTo(2); lines > 0; --lines) {
        const Product* known = till->host().answer(CatalogProductsQuery{})->find(anyOf(menu));
        // Another till has just added it.
        const Product product = known ? *known : till.product(menu.front());
        // The same product may be in the order already, so only the difference is booked, not the
        // line's quantity.
        const Thousandths before = orderedOf(till, product.id);
        ASSERT_FALSE(editOrder(till.order(), addProductsToOrder, product, 1 + upTo(2)));
        // A weight between 0.02 and 1.52 kg, in thousandths.
        if (product.unit == ItemUnit::kilogram)
            ASSERT_FALSE(editOrder(till.order(), weighOrderLine, product.id, Thousandths(20 + upTo(1500))));
        // This sets the whole line, so what was there before has to be added. With 500 there and a
        // draw of 3 it becomes 500 + 250 * 4 = 1500, and 1000 are booked.
        if (product.unit == ItemUnit::litre)
            ASSERT_FALSE(editOrder(till.order(), setOrderLineQuantity, product.id,
                                   before + Thousandths(250 * (1 + upTo(7)))));
        ordered_[product.id] += (orderedOf(till, product.id) - before).value;
    }
}

// A product without a line counts as zero, so callers can take differences across a line that
// appears or goes.
Thousandths Evening::orderedOf(PlayedTill& till, const QString& productId) {
    const OrderLine* line = lineOf(*till.order(), productId);
    return line ? line->quantity : Thousandths();
}

// A first failure is accepted. With kitchen paper in play the second try has to succeed; without
// it the waiters tell the cook, and nothing is tried again.
void Evening::sendToKitchen(PlayedTill& till) {
    if (business_.finish(till->host().carryOut(SendTableOrderToKitchenCommand())) || !hasKitchenPaper_)
        return;
    // Lines that found no paper stay, and go out once there is some.
    till.setPaper(true);
    EXPECT_TRUE(business_.finish(till->host().carryOut(SendTableOrderToKitchenCommand())));
}

// Tries credit first if chance says so, and falls back to an ordinary sale. Either way noteSale()
// is called once for a sale that went through, which checkGoods() relies on. A chance of 0 never
// lends.
void Evening::pay(PlayedTill& till, int creditChance) {
    if (inHundred(creditChance)) {
        // Has to stand in the order before settle(), since a debt needs somebody who owes it.
        editOrder(till.order(), setOrderMember, std::optional(anyOf(members_)));
        const SaleOutcome lent = settle(till, true);
        if (const auto* receipt = std::get_if<LocalReceipt>(&lent)) {
            note(till, u"lends"_s, QString::number(receipt->credit.value));
            return noteSale(till, *receipt);
        }
        // The one refusal a loan may meet. The guests still have to pay, so the code goes on to
        // the sale below.
        EXPECT_EQ(std::get<SaleRefusal>(lent).kind, SaleFailureKind::loan);
    }
    // Without credit there is no reason left to refuse, so a refusal here ends the duty with a
    // fatal failure.
    const SaleOutcome outcome = settle(till, false);
    if (const auto* refusal = std::get_if<SaleRefusal>(&outcome)) FAIL() << refusal->text.toStdString();
    noteSale(till, std::get<LocalReceipt>(outcome));
}

// Guests sit down, or order more.
void Evening::serve(PlayedTill& till) {
    OpenTables& open = till->tables().open();
    const int number = 1 + upTo(tables - 1);
    // A till may find the table taken, and that is the only refusal allowed. Nothing was ordered
    // yet, so nothing has to be undone.
    if (const auto refusal = open.open(table(number), 1 + upTo(5))) {
        EXPECT_EQ(*refusal, TableError::tableTaken);
        return;
    }
    order(till, inHundred(80) ? dishes_ : goods_);
    note(till, u"serves"_s, u"%1: %2"_s.arg(number).arg(orderLinesSummary(till.order()->lines)));
    // The other 30 in 100 stay unsent until somebody sends them, at the latest payTable().
    if (inHundred(70)) sendToKitchen(till);
    // Otherwise the table stays open at the till, and later duties have to cope with that.
    if (inHundred(70)) open.leave();
}

// Draws one of the orders this till knows, or nothing if there are none. The id is returned by
// value, as the orders may change as soon as the caller opens one.
std::optional<QString> Evening::ownTable(PlayedTill& till) {
    const auto& orders = till->tables().open().state()->orders;
    if (orders.empty()) return {};
    return std::next(orders.begin(), upTo(int(orders.size()) - 1))->first;
}

void Evening::payTable(PlayedTill& till) {
    const auto id = ownTable(till);
    if (!id) return;
    const auto refusal = till->tables().open().open(*id);
    ASSERT_FALSE(refusal) << "an order that nobody can pay";
    // Has to come before the payment: lines that serve() left unsent would otherwise be sold and
    // not cooked, and checkGoods() compares both.
    sendToKitchen(till);
    note(till, u"is paid"_s, orderLinesSummary(till.order()->lines));
    pay(till, 15);
}

void Evening::moveTable(PlayedTill& till) {
    const auto id = ownTable(till);
    // The test for an id comes first, as the second half reads it. A refusal to open just ends the
    // duty.
    if (!id || till->tables().open().open(*id)) return;
    const int number = 1 + upTo(tables - 1);
    // The new table is drawn blindly and may be in use, so a refusal is ordinary and only a
    // success is noted.
    const auto refusal = till->tables().open().moveTo(table(number));
    if (!refusal) note(till, u"moves guests"_s, u"to %1"_s.arg(number));
}

void Evening::mergeTables(PlayedTill& till) {
    const auto id = ownTable(till);
    if (!id || till->tables().open().open(*id)) return;
    // Not tested for being empty, as the order just opened is still among them. It may be the same
    // table again, always so with a single order; merge() has to answer that.
    const auto other = ownTable(till);
    if (!till->tables().open().merge(*other)) note(till, u"merges two tables"_s);
}

void Evening::moveLine(PlayedTill& till) {
    const auto id = ownTable(till);
    if (!id || till->tables().open().open(*id) || till.order()->lines.empty()) return;
    // A copy, because moving changes the order it comes from.
    const OrderLine line = till.order()->lines.front();
    const int number = 1 + upTo(tables - 1);
    // Moves one piece, 1000 thousandths. ordered_ stays as it is, since the guests' sum over all
    // tables doesn't change.
    if (!till->tables().open().moveLine(line.product.id, Thousandths(1000), table(number)))
        note(till, u"moves a line"_s, u"to %1"_s.arg(number));
}

// Only a manager takes back what the kitchen has.
void Evening::takeBack(PlayedTill& till) {
    const auto id = ownTable(till);
    if (!id || till->tables().open().open(*id) || till.order()->lines.empty()) return;
    // Copied, since the line may be gone from the order when its product and name are needed
    // below.
    const OrderLine line = till.order()->lines.back();
    if (*till->host().answer(KitchenVoidRefusalQuery{})) return;
    // Who was taken from a dead till and has nothing left to pay here is asked there once more.
    const bool isTaken = !till->tables().open().state()->takenHere(*id).empty();
    if (isTaken && till.order()->lines.size() == 1) return;
    const Thousandths before = line.quantity;
    // The cook has to hear of it.
    till.setPaper(true);
    // Of a line the kitchen has, even in part, one piece is called off; an unsent line goes
    // altogether.
    if (line.sentQuantity > Thousandths())
        business_.finish(till->host().carryOut(
            VoidSentLineCommand{{}, line.product.id, Thousandths(1000), {}, {}, u"Буцаасан"_s}));
    else
        editOrder(till.order(), removeProductFromOrder, line.product.id);
    // Books what really went. From 3000 sent, 2000 are left and 1000 come off; an unsent 3000
    // leaves nothing and all 3000 come off. If the kitchen's void failed, the difference is 0.
    ordered_[line.product.id] -= (before - orderedOf(till, line.product.id)).value;
    note(till, u"takes back an order"_s, line.product.name);
}

bool Evening::sellsBy(PlayedTill& till, SaleMode mode) {
    return till->host().answer(SaleModeSetupQuery{})->has(mode);
}

// Nobody takes away what isn't there.
bool Evening::hasToGoWithout(PlayedTill& till) {
    // order() has booked these lines already, so on a shortage they are taken out of ordered_
    // again and the order is emptied. The caller must then stop before it pays.
    if (stockShortagesCheck(till->host(), *till.order()).empty()) return false;
    for (const OrderLine& line : till.order()->lines)
        ordered_[line.product.id] -= line.quantity.value;
    till.order().set({});
    return true;
}

void Evening::sellGoods(PlayedTill& till) {
    if (!sellsBy(till, SaleMode::registerSale)) return;
    // Leaves the open table first, or the goods would end up on its guests' bill.
    till->tables().open().leave();
    order(till, goods_);
    if (hasToGoWithout(till)) return;
    note(till, u"sells"_s, orderLinesSummary(till.order()->lines));
    pay(till, 20);
}

void Evening::sellAtCounter(PlayedTill& till) {
    if (!sellsBy(till, SaleMode::counter)) return;
    till->tables().open().leave();
    order(till, dishes_);
    if (hasToGoWithout(till)) return;
    // Changed as a copy and set as a whole. The number is asked for only after the shortage check,
    // for an order that will be paid.
    SaleOrder called = *till.order();
    called.source = {SaleMode::counter, till->host().answer(NextOrderNumberQuery{})->label()};
    till.order().set(called);
    note(till, u"sells at the counter"_s, orderLinesSummary(till.order()->lines));
    // Never on credit. Nothing is sent to the kitchen by hand here, yet checkGoods() wants these
    // dishes cooked too; tickets stuck for want of paper are left to printAgain().
    pay(till);
}

void Evening::repay(PlayedTill& till) {
    const QString member = anyOf(members_);
    // The debt as this till knows it. Another till may have taken money for it meanwhile, which
    // the server then refuses and decide() puts aside.
    const Tugriks debt = till->members().credit().debtOf(member);
    if (debt < Tugriks(1)) return;
    // Never more than is owed: of 1001 it is 501, and of 1 it is 1.
    const Tugriks amount = inHundred(50) ? debt : Tugriks(1 + debt.value / 2);
    for (const PaymentMethod& method : *till->host().answer(PaymentMethodsQuery{})) {
        if (method.kind != PaymentKind::cash) continue;
        EXPECT_FALSE(till->members().credit().repay(member, amount, method));
        noteRepaid(till, amount);
        note(till, u"is repaid"_s, u"%1 of a debt of %2"_s.arg(amount.value).arg(debt.value));
    }
}

void Evening::reserve(PlayedTill& till) {
    // Begins 10 to 100 minutes from now. Nobody looks whether the table is promised already, so
    // two tills can clash while a line is down.
    till->tables().reservations().book({.tableId = table(1 + upTo(tables - 1)),
                                        .guestName = u"Зочин %1"_s.arg(upTo(1000)),
                                        .phone = u"99112233"_s,
                                        .startsAt = now() + 10min * (1 + upTo(9)),
                                        .partySize = 1 + upTo(5)});
}

void Evening::seat(PlayedTill& till) {
    ReservationBook& book = till->tables().reservations();
    // The list is copied because ending or seating changes the book, while the reference drawn
    // from it is still used afterwards.
    const std::vector<Reservation> list = *book.list();
    if (list.empty()) return;
    const Reservation& reservation = list[size_t(upTo(int(list.size()) - 1))];
    if (inHundred(30)) {
        book.end(reservation.id, ReservationStatus::cancelled);
        return;
    }
    if (book.seat(reservation.id)) return;
    note(till, u"seats"_s, reservation.guestName);
    // Goes into the order that seating opened. It is neither sent nor left, so payTable() has to
    // send it.
    order(till, dishes_);
}

void Evening::adjustStock(PlayedTill& till) {
    // signIn() puts the manager at till 1.
    if (till.number() != 1) return;
    const auto place = saleStorageOfDevice(till->host());
    const QString product = anyOf(goods_);
    // Whole pieces from -10 to 10, and 0 may come up as well.
    const Thousandths change(1000 * (upTo(20) - 10));
    till->inventory().adjustStock(product, place->storageId, change, u"Тоолсон"_s);
    noteStock(place->storageId, product, change);
    note(till, u"corrects its stock"_s);
}

void Evening::losePower(PlayedTill& till) {
    note(till, u"loses its power"_s);
    // The restarted till needs somebody signed in before its next duty.
    till.restart();
    signIn(till);
}

void Evening::end() {
    // Comes before the paying, so that each till knows what the others did while lines were down.
    business_.synchronise();
    for (const auto& till : business_.tills()) {
        // Paying takes an order away, so this ends when none is left. A fatal failure leaves the
        // order where it is, and without the second condition the loop would never end.
        while (ownTable(*till) && !testing::Test::HasFatalFailure())
            payTable(*till);
        letGuestsGo(*till);
    }
    business_.pass(1min);
    for (const auto& till : business_.tills())
        printAgain(*till);
    // Money that was refused with its debt is sent again with it, and may have been paid elsewhere all the
    // same.
    for (int round = 0; round < 2; ++round) {
        // Refusals are known only after an exchange, so each round synchronises before it decides.
        business_.synchronise();
        for (const auto& till : business_.tills())
            decide(*till);
    }
    // Sends what the second round decided, or check() would find it pending.
    business_.synchronise();
}

// Who was counted sits there, whatever was taken back. All other tables without an order are free by
// themselves.
void Evening::letGuestsGo(PlayedTill& till) {
    OpenTables& open = till->tables().open();
    open.leave();
    for (int number = 1; number <= tables; ++number) {
        // Looked up anew for each table, as freeing one changes the state. Null means that nobody
        // sits there.
        const TableOccupancy* occupancy = open.state()->occupancyOf(table(number));
        // A table held by another till is left for that till's own turn.
        if (occupancy && occupancy->guests && open.state()->isHeldHere(table(number)))
            open.free(table(number));
    }
}

// The counter's tickets that found no paper.
void Evening::printAgain(PlayedTill& till) {
    till.setPaper(true);
    // Goes through a copy, since each retry changes the entries.
    for (const KitchenDispatchEntry& entry :
         std::vector(till->host().answer(KitchenDispatchQuery{})->entries))
        if (entry.canRetry() && entry.isProblem())
            business_.finish(till->host().carryOut(RetryKitchenDispatchCommand{{}, {entry.number}}));
}

// The office may have closed it since they bought on credit.
void Evening::openCredit(const QString& memberId) {
    // Changes the server's book directly, past all tills. The member must have a balance there
    // already; the rest of the row stays as it was.
    Json balance = *business_.book().find(u"customer_loan_balance"_s, memberId);
    balance["loan_enabled"] = true;
    business_.book().put(u"customer_loan_balance"_s, memberId, balance);
}

// Settles only the refusals that an evening like this is bound to bring. Any other stays in the
// till's database and fails in check().
void Evening::decide(PlayedTill& till) {
    for (const RefusedOperation& refused : readRefusals(till.database())) {
        const QString reason = refused.record.reasonCode.value_or(QString());
        // Refusals of the same sort are listed under one record, so its own id and theirs are
        // handled together.
        const QStringList ids = QStringList(refused.record.operationId) + refused.alike;
        EXPECT_FALSE(refused.subject.isEmpty())
            << refused.record.operationType.toStdString() << ' ' << refused.record.payload.toStdString();
        const bool isDebt = reason == u"customers.loan_over_limit" || reason == u"customers.loan_not_allowed";
        // Credit has to be open before the debt is sent again, or the server would refuse it for
        // the same reason.
        if (isDebt) openCredit(storedJson(refused.record.payload)["customer_id"].get<QString>());
        // Two tills lent to the same member: the goods are gone, and the debt has to stand. Others did what
        // they might no longer do when the server heard of it.
        if (isDebt || reason == u"authz.permission_denied" || reason == u"sync.actor_inactive") {
            note(till, u"needs the owner"_s, refused.subject);
            till->sync().sendAgain(ids, sampleId(u"staff-owner"_s));
        }
        // They promised a table to two guests, or took money for the same debt: somebody talks to them.
        if (refused.record.operationType.startsWith(u"reservation.") ||
            reason == u"customers.loan_nothing_owed")
            till->sync().putAside(ids);
    }
}

// Compares goods once for the whole business, then each till with the server's book.
void Evening::check() {
    checkGoods();
    for (const auto& till : business_.tills()) {
        SCOPED_TRACE("till " + std::to_string(till->number()));
        const SyncStatusSummary& summary = *till->till().sync().summary();
        EXPECT_EQ(summary.pending, 0);
        for (const RefusedOperation& refused : readRefusals(till->database()))
            ADD_FAILURE() << refused.record.operationType.toStdString() << ' '
                          << refused.record.reasonCode.value_or(QString()).toStdString() << ' '
                          << refused.record.payload.toStdString();
        checkFloor(*till);
        checkStock(*till);
        checkDebts(*till);
    }
}

// Whatever was ordered was paid once, and cooked once; only what came back needn't be.
void Evening::checkGoods() {
    // A copy that isn't const, because looking up a product without sales adds it with 0.
    // Something ordered and wholly taken back is thus expected as 0 and not skipped.
    Trade::Sums trade = trade_.sums();
    EXPECT_EQ(trade.sales, sales_);
    for (const auto& [id, quantity] : ordered_) {
        const std::string name = business_.tills()[0]->product(id).name.toStdString();
        EXPECT_EQ(trade.sold[id], quantity) << "sold of " << name;
        // Goods from the shelf aren't cooked, so only dishes are compared with the kitchen.
        if (dishes_.contains(id))
            EXPECT_EQ(trade.cooked[id], hasKitchenPaper_ ? quantity : 0) << "cooked of " << name;
        EXPECT_LE(trade.calledOff[id], trade.returned[id]) << "called off of " << name;
    }
}

void Evening::checkFloor(PlayedTill& till) {
    const TablesState& state = *till->tables().open().state();
    EXPECT_TRUE(state.orders.empty());
    std::set<QString> held;
    // A table counts as held when its row has no release time, whether the column is absent or
    // null.
    for (const auto& [id, row] : business_.book().rows(u"dining_table_state"_s))
        if (!row.contains("released_at") || row["released_at"].is_null())
            held.insert(row["table_id"].get<QString>());
    std::set<QString> shown;
    for (const auto& [id, occupancy] : state.occupancies)
        shown.insert(id);
    // Compared before both are expected empty, so a failure shows which tables the till and the
    // server disagree on.
    EXPECT_EQ(shown, held);
    EXPECT_TRUE(held.empty());
    // Only the tables are compared, not since when they wait to be cleaned.
    const auto dirty = [](const TablesState& state) {
        std::set<QString> tables;
        for (const auto& [id, since] : state.toClean)
            tables.insert(id);
        return tables;
    };
    // All tills are held against the first, so if each agrees with it they agree with one another.
    EXPECT_EQ(dirty(state), dirty(*business_.tills()[0]->till().tables().open().state()));
}

void Evening::checkStock(PlayedTill& till) {
    std::map<std::pair<QString, QString>, Thousandths> levels;
    const StockLevelList known = waitFor(till->host().carryOut(ReadStockLevelsCommand{}));
    for (const StockLevel& level : *known)
        levels[{level.itemId, level.storageId}] = level.quantity;
    for (const auto& [id, row] : business_.book().rows(u"stock"_s)) {
        const QString product = row["product_id"].get<QString>();
        // A level the till doesn't know reads as 0, which is right only if the server has 0 too.
        const Thousandths quantity = levels[{product, row["storage_id"].get<QString>()}];
        // The server keeps decimal text: "2.5" becomes 2500000 millionths and then 2500
        // thousandths.
        EXPECT_EQ(quantity, toThousandths(*parseDecimalMillionths(row["quantity"].get<QString>())))
            << till.product(product).name.toStdString();
    }
}

void Evening::checkDebts(PlayedTill& till) {
    std::map<QString, Tugriks> debts;
    // Members who owe nothing are left out, so the till mustn't list them with a 0 either.
    for (const auto& [id, row] : business_.book().rows(u"customer_loan_balance"_s))
        if (const qint64 owed = row["balance_minor"].get<qint64>()) debts[id] = Tugriks(owed);
    EXPECT_EQ(till->host().answer(MemberDebtsQuery{}), debts);
}

}  // namespace zeq

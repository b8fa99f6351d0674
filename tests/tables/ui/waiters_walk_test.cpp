/*
 * Walks through table service in the till's own window, by taps on named widgets and by keys, and
 * keeps pictures of the screens on the way. The helpers bring the till to a starting point, a
 * filled floor or an open day; the tests then go on as a waiter would and check the result in the
 * tables' state, the reservations or the current order. Changes by the office or another till are
 * played by writing mirror rows, by SQL or through the test server. After a change made behind the
 * window's back, settle() or until() has to let the screen catch up before the next tap.
 */
#include <QTcpServer>

#include "app/admin/branch.h"
#include "app/admin/sale_modes.h"
#include "app/core/open_page.h"
#include "app/database/database.h"
#include "app/database/rows/dining_tables.h"
#include "app/database/rows/sync.h"
#include "app/kit/fields/kit_text_field.h"
#include "app/kit/overlays/layer.h"
#include "app/kit/rows/row_tile.h"
#include "app/kitchen/kitchen.h"
#include "app/kitchen/order_numbers.h"
#include "app/sale/business_day.h"
#include "app/server/staff_access.h"
#include "app/shell/ui/till_pages.h"
#include "app/tables/tables_module.h"
#include "tests/sale/ui/selling_window.h"
#include "tests/tables/waiter.h"

namespace zeq {
namespace {

/// A waiter's evening at the till's window.
class WaitersWalk : public SellingWindow {
  protected:
    // The walks leave the selling page for settings, drawer and floor plan, so the window gets the
    // pages of the whole till.
    void addPages() override { addTillPages(*till, theme, preferences); }

    OpenTables& tables() { return till->tables().open(); }
    static QString table(int number) { return WaitersTill::table(number); }
    QString current() { return tables().current().value() ? tables().current()->value().id : QString(); }
    // One wide and one upright window, because the table page shows order and menu side by side in
    // the first and one at a time in the second.
    static const std::vector<QSize>& shapes() {
        static const std::vector<QSize> both{{1366, 768}, {600, 960}};
        return both;
    }

    // Pays the current order from the first tap to the result. It needs something that the kitchen
    // hasn't got yet, since it waits for that question and fails if the question doesn't come.
    void pay() {
        // The keys below go to whatever dialog is in front, so each step waits until its dialog is
        // there and has come to rest. Typing earlier would reach the one before it.
        const auto waitToSee = [this](const QString& key) {
            until([&] { return shows(key); });
            settle();
        };
        tap(u"sell-pay"_s);
        // What the other tills did is asked for first.
        waitToSee(u"kitchen-unsent-skip"_s);
        tap(u"kitchen-unsent-skip"_s);
        waitToSee(u"confirm-shop"_s);
        key(Qt::Key_Return);
        waitToSee(u"sell-payment-dialog"_s);
        type(u"99999"_s);
        key(Qt::Key_Return);
        waitToSee(u"sale-result"_s);
    }
    // fillFloor() and openFloor() both call this and some tests use both, so a day that is already
    // open is left alone.
    void beginDay() {
        if (!*till->host().answer(DayOpenQuery{})) openDay();
    }
    /// What is new on the current table's order.
    void sentToKitchen(const QString& station, milliseconds ago) {
        // Reports the full quantity of each line, whatever was sent before, so it suits an order
        // of which nothing has gone out. The change is written directly and needs no kitchen
        // printer.
        MarkKitchenSentChange sent{{}, current(), {}};
        for (const OrderLine& line : order()->lines)
            sent.sends[line.product.id] = {now() - ago, line.quantity, station, {}};
        till->host().write(sent);
    }
    void openFloor() {
        // The mode is chosen before the page is opened, so that the tap leads to the floor and not
        // to the counter.
        beginDay();
        till->host().answer(ChosenSaleModeState{}).set(SaleMode::table);
        tap(u"menu-sell"_s);
    }
    /// A table in each of its states.
    void fillFloor() {
        // Table 1 has waited 7 minutes for the kitchen and table 4 24 minutes, table 5 wants its
        // bill, 7 belongs to another till, 2 is to be cleaned and 6 is booked in 40 minutes. No
        // table is current at the end.
        beginDay();
        EXPECT_FALSE(tables().open(table(1), 2));
        add(u"Сүүтэй цай", 2000);
        sentToKitchen(u"Бар"_s, 7min);
        EXPECT_FALSE(tables().open(table(4), 4));
        add(u"Сүүтэй цай", 3000);
        add(u"Улаан дарс 0.75 л", 1000);
        sentToKitchen(u"Гал тогоо"_s, 24min);
        EXPECT_FALSE(tables().open(table(5), 3));
        add(u"Сүүтэй цай", 1000);
        tables().setBillRequested(table(5), true);
        // Without this, table 5 would still be the current one when a test opens the floor.
        tables().leave();
        Database& database = till->database();
        MirrorTableStateRow other;
        other.id = u"other"_s;
        other.tableId = table(7);
        other.deviceId = u"other"_s;
        other.deviceName = u"Касс 2"_s;
        other.guests = 6;
        other.openedAt = now() - 95min;
        database.put(other);
        // The other till's order is a row of its own beside the occupancy; both are needed for a
        // table that can be paid here. Four at 3 000 make the 12 000, and three of them are with
        // the kitchen.
        MirrorOpenTableOrderRow order;
        order.id = u"order"_s;
        order.tableId = table(7);
        order.deviceId = u"other"_s;
        order.lines =
            u"[{\"key\":\"a\",\"name\":\"Хуушуур\",\"quantity\":\"4\",\"unit_price\":3000,\"note\":\"Хурдан\",\"sent_quantity\":\"3\",\"sends\":[{\"at\":\"%1\",\"quantity\":\"3\",\"station\":\"Гал тогоо\"}]}]"_s
                .arg(isoText(now() - 80min));
        order.totalAmount = 12'000;
        database.put(order);
        // The row is used again under a new id, so a second one is stored and table 7 keeps its
        // own. The release three minutes ago, with the reason paid, makes table 2 one to clean.
        other.id = u"paid"_s;
        other.tableId = table(2);
        other.releasedAt = now() - 3min;
        other.releaseReason = u"paid"_s;
        database.put(other);
        EXPECT_FALSE(till->tables().reservations().book({.tableId = table(6),
                                                         .guestName = u"Болормаа"_s,
                                                         .phone = u"99112233"_s,
                                                         .startsAt = now() + 40min,
                                                         .partySize = 4}));
    }
};

TEST_F(WaitersWalk, TheFloorAndItsGuests) {
    fillFloor();
    openFloor();
    picture(u"tables-01-floor"_s, allShapes());
    picture(u"tables-01-floor"_s, shapes(), 1.5);
    tap(u"sell-tables-list"_s);
    picture(u"tables-02-list"_s, shapes());
    // Another branch has guests of its own.
    till->database().put(MirrorDiningTableRow{.id = u"far"_s,
                                              .branchId = shop::sampleId(u"branch-zaisan"_s),
                                              .name = u"Т1"_s,
                                              .seats = 4,
                                              .active = true});
    till->database().put(MirrorTableReservationRow{.id = u"far-guest"_s,
                                                   .tableId = u"far"_s,
                                                   .guestName = u"Наран"_s,
                                                   .partySize = 2,
                                                   .startsAt = now() + 1h,
                                                   .state = u"booked"_s});
    // A table that the till doesn't know can't be said to belong to another branch, so these
    // guests are shown, while those of the known table in the other branch are not. Counted from
    // 0, that makes arrivals 0 and 1 and no arrival 2.
    till->database().put(MirrorTableReservationRow{.id = u"no-table"_s,
                                                   .tableId = u"gone"_s,
                                                   .guestName = u"Дорж"_s,
                                                   .partySize = 2,
                                                   .startsAt = now() + 1h,
                                                   .state = u"booked"_s});
    tap(u"sell-tables-plan"_s);
    picture(u"tables-03-arrivals"_s);
    EXPECT_TRUE(shows(u"sell-floor-arrival-1"_s)) << "the office has deleted their table, and they come";
    EXPECT_FALSE(shows(u"sell-floor-arrival-2"_s));
    tap(u"sell-tables-reservations"_s);
    EXPECT_TRUE(shows(u"reservations-row-"_s + till->tables().reservations().list()->front().id));
    EXPECT_FALSE(shows(u"reservations-row-far-guest"_s));
    picture(u"tables-03-reservations"_s);
    tap(u"sell-tables-plan"_s);
    tap(u"sell-table-"_s + table(7));
    picture(u"tables-04-held"_s, shapes());
    tap(u"held-back"_s);
    tap(u"sell-table-"_s + table(6));
    picture(u"tables-05-reservation"_s, shapes());
    tap(u"reservation-edit"_s);
    picture(u"tables-06-reservation-editor"_s, shapes());
    tap(u"reservation-date"_s);
    tap(u"reservation-date-tomorrow"_s);
    picture(u"tables-07-day"_s, shapes());
    tap(u"reservation-date-apply"_s);
    tap(u"reservation-time"_s);
    picture(u"tables-07-time"_s, shapes());
    tap(u"reservation-time-cancel"_s);
    // Who has no keyboard corrects the guest's phone on the pad.
    tap(u"reservation-phone-keys"_s);
    // The digits typed on the pad replace the old number instead of being added to it.
    for (const QChar digit : u"07"_s)
        tap(u"keypad-"_s + digit);
    picture(u"tables-07-phone"_s, shapes(), 1.25);
    tap(u"number-pad-done"_s);
    EXPECT_EQ(static_cast<KitTextField*>(spot(u"reservation-phone"_s).widget)->text(), u"07"_s);
    tap(u"reservation-editor-cancel"_s);
    // The editor has unsaved changes by now, so cancelling asks first. The reservation stays as it
    // was, and its guests are seated next.
    tap(u"question-yes"_s);
    tap(u"reservation-seat"_s);
    EXPECT_EQ(current(), table(6));
    tap(u"breadcrumb-floor"_s);
    EXPECT_EQ(current(), QString());
    // The four guests come from the reservation. Leaving the table for the floor keeps them seated
    // although nothing has been ordered.
    EXPECT_EQ(tables().state()->occupancyOf(table(6))->guests, 4) << "they sit there without an order, too";
    // The counter's kitchen hears of what is paid there.
    tap(u"sell-takeaway"_s);
    EXPECT_TRUE(shows(u"counter-order"_s));
    EXPECT_TRUE(till->host().answer(CounterScreenState{})->takeAway);
}

TEST_F(WaitersWalk, TheServiceChargeMakesItsServiceWithACode) {
    // Opens the setting straight from its menu name; the service to be charged doesn't exist yet
    // and is made from within this page.
    till->host().write(OpenMenuChange{{}, u"settings.serviceCharge"_s});
    settle();
    tap(u"service-charge-on"_s);
    picture(u"tables-service-charge"_s, shapes());
    tap(u"service-charge-open-item"_s);
    picture(u"tables-service-charge-item"_s, shapes());
    tap(u"item-save"_s);
    until([&] { return shows(u"buna-inspector"_s); });
    settle();
    // The codes are search results whose names the test doesn't know beforehand, so it takes the
    // first visible row. Empty means that none has arrived yet.
    const auto firstCode = [&]() -> QString {
        for (const RowTile* tile : window->findChildren<RowTile*>())
            if (tile->objectName().startsWith(u"buna-code-"_s) && tile->isVisible())
                return tile->objectName();
        return {};
    };
    until([&] { return !firstCode().isEmpty(); });
    picture(u"tables-service-charge-code"_s);
    tap(firstCode());
    tap(u"record-save"_s);
    // Saving is over when the editor has closed; the catalogue is asked for the new product after
    // that.
    until([&] { return !shows(u"item-save"_s); });
    const Product* service = product(u"Үйлчилгээ"_s);
    ASSERT_TRUE(service);
    EXPECT_EQ(service->kind, ItemKind::service);
    picture(u"tables-service-charge-chosen"_s);
    tap(u"service-charge-save"_s);
    const BranchPolicies& rules =
        *till->host().answer(BranchPoliciesQuery{{}, till->host().answer(CurrentBranchQuery{})->id});
    EXPECT_EQ(rules.serviceChargeProductId, service->id);
    // Who tidies the catalogue changes nobody's bill.
    till->database().run("UPDATE mirror_products SET active = 0 WHERE id = ?", service->id);
    // The rule goes by the product that was chosen, whether or not it is still active, so open
    // bills keep their charge.
    EXPECT_TRUE(priceRules(till->host()).serviceCharge);
}

/// Taken off, the charge for service is a discount of ten percent.
TEST_F(WaitersWalk, WhoMayGiveNoDiscountLeavesTheChargeForService) {
    // 1 000 basis points are 10%. A product is set along with the rate, because the charge is sold
    // as one.
    till->database().run(
        "UPDATE mirror_operational_policies SET service_charge_basis_points = 1000, "
        "service_charge_product_id = ?",
        product(u"Американо"_s)->id);
    openFloor();
    EXPECT_FALSE(tables().open(table(1), 2));
    add(u"Сүүтэй цай", 2000);
    tables().showBill(true);
    settle();
    tap(u"bill-service"_s);
    ASSERT_TRUE(order()->serviceChargeWaived);
    till->database().run("UPDATE mirror_roles SET permissions = replace(permissions, 'orders.discount', '')");
    // The right is taken away in the database, so the test waits until the till itself would
    // refuse before it taps again.
    until([&] { return permissionRefusal(till->host(), Permission::ordersDiscount).has_value(); });
    settle();
    tap(u"bill-service"_s);
    EXPECT_FALSE(order()->serviceChargeWaived) << "putting it back costs nobody anything";
    // The same button now works in one direction: the tap before put the charge back, this one
    // would waive it and is refused with a reason on the screen.
    tap(u"bill-service"_s);
    picture(u"tables-12-bill-barred"_s, shapes());
    EXPECT_FALSE(order()->serviceChargeWaived);
    EXPECT_TRUE(shows(u"bill-service-reason"_s));
}

TEST_F(WaitersWalk, TheHostIsToldThatAnotherTillWasFaster) {
    openFloor();
    server.judge(u"table.claim"_s, u"rejected"_s, u"tables.held_elsewhere"_s, 2);
    // They sit by then.
    server.http().fail(u"/v1/sync/push"_s, Fault::late(1s));
    // The answer to the claim comes a second late, so table and number of guests are entered
    // before the refusal is known. Until then the table counts as this till's, with four guests.
    tap(u"sell-table-"_s + table(3));
    key(Qt::Key_4);
    key(Qt::Key_Return);
    EXPECT_EQ(till->tables().open().state()->occupancyOf(table(3))->guests, 4);
    tap(u"breadcrumb-floor"_s);
    // A reference to the live list, so that the loop below sees a notice as soon as it is added.
    const auto& notices = *layerOf(spot(u"sell-tables"_s).widget).notices();
    // Pulls again on each round, since the refusal becomes known through an exchange with the
    // server and not through the tap.
    until([&] {
        waitFor(till->host().carryOut(SyncPullCommand()));
        return !notices.empty();
    });
    settle();
    picture(u"tables-31-lost"_s, shapes());
    EXPECT_TRUE(notices.back().text.startsWith(u"Ширээ 3: "_s)) << notices.back().text.toStdString();
}

TEST_F(WaitersWalk, LunchGuestsLeaveTheEveningsBookingAlone) {
    openFloor();
    const Instant evening = startOfDay(today()) + 19h;
    EXPECT_FALSE(till->tables().reservations().book(
        {.tableId = table(3), .guestName = u"Болд"_s, .startsAt = evening, .partySize = 2}));
    settle();
    tap(u"sell-table-"_s + table(3));
    picture(u"tables-05-booked-later"_s, shapes());
    // The table is opened beside the reservation instead of seating it, so the two guests are
    // counted and the booking stays open for the evening.
    tap(u"reservation-open-table"_s);
    tap(u"guests-2"_s);
    EXPECT_EQ(current(), table(3));
    EXPECT_EQ(tables().state()->occupancyOf(table(3))->guests, 2);
    EXPECT_TRUE(till->tables().reservations().list()->back().isBooked());
}

TEST_F(WaitersWalk, AnotherTillsDeadOrderIsPaidHere) {
    fillFloor();
    openFloor();
    tap(u"sell-table-"_s + table(7));
    // Paying here takes over the order as well, after a question; the one line of the other till
    // becomes the current order.
    tap(u"held-pay-here"_s);
    picture(u"tables-04-held-question"_s, shapes());
    tap(u"question-yes"_s);
    EXPECT_EQ(current(), table(7));
    EXPECT_EQ(order()->lines.size(), 1u);
    picture(u"tables-04-held-paid-here"_s);
    // The other one works after all, and has taken the money.
    tap(u"table-more"_s);
    // Gives the takeover up again: this till drops its copy of the order, and the table goes back
    // to the till that holds it in the mirror.
    tap(u"table-more-paid-elsewhere"_s);
    picture(u"tables-04-paid-elsewhere"_s, shapes());
    tap(u"question-yes"_s);
    EXPECT_EQ(current(), QString());
    EXPECT_FALSE(tables().state()->orderOf(table(7)));
    EXPECT_TRUE(tables().state()->isHeldElsewhere(table(7)));
}

TEST_F(WaitersWalk, AnotherTillsGuestsPayHereThoughTheOfficeGaveTheirTableUp) {
    fillFloor();
    // Switched off by the office while guests still sit there. The table has to stay on the floor,
    // or nobody could reach their order.
    till->database().run("UPDATE mirror_dining_tables SET active = 0 WHERE id = ?", table(7));
    openFloor();
    tap(u"sell-table-"_s + table(7));
    ASSERT_TRUE(shows(u"held-pay-here"_s));
    picture(u"tables-04-held-given-up"_s);
    tap(u"held-pay-here"_s);
    tap(u"question-yes"_s);
    EXPECT_EQ(current(), table(7));
    EXPECT_EQ(order()->lines.size(), 1u);
    tap(u"breadcrumb-floor"_s);
    picture(u"tables-04-given-up-floor"_s);
}

TEST_F(WaitersWalk, TablesAreBookedBeforeTheDayIsOpened) {
    // No day is opened here. The floor can still be looked at and booked on, but a tap on a table
    // doesn't take it.
    till->host().answer(ChosenSaleModeState{}).set(SaleMode::table);
    tap(u"menu-sell"_s);
    EXPECT_TRUE(shows(u"sell-reserve"_s));
    tap(u"sell-table-"_s + table(3));
    EXPECT_EQ(current(), QString());
    picture(u"tables-00-no-day"_s, shapes());
    tap(u"sell-floor-open-day"_s);
    EXPECT_FALSE(shows(u"sell-tables"_s));
}

TEST_F(WaitersWalk, WithoutALineTheWaiterSeesWhoHasLeft) {
    fillFloor();
    openFloor();
    tap(u"sell-table-"_s + table(7));
    EXPECT_TRUE(shows(u"held-open-here"_s)) << "the other till may be dead";
    server.stop();
    // A pull that is still running could write its own time over the one set below, so it has to
    // end first.
    until([&] { return !till->sync().pull().status()->isRunning; });
    SyncPullStateRow heard = *till->database().find<SyncPullStateRow>(1);
    // Makes the last word from the server 50 minutes old, so the other till's state can no longer
    // be taken as current.
    heard.caughtUpAt = now() - 50min;
    till->database().put(heard);
    tap(u"held-back"_s);
    tap(u"sell-table-"_s + table(7));
    picture(u"tables-04-held-long-ago"_s, shapes());
    // Opening differs from paying here: the table is taken for new guests and starts with an empty
    // order.
    tap(u"held-open-here"_s);
    picture(u"tables-04-held-gone"_s, shapes());
    tap(u"question-yes"_s);
    EXPECT_EQ(current(), table(7));
    EXPECT_TRUE(order()->lines.empty());
    tap(u"breadcrumb-floor"_s);
    EXPECT_FALSE(shows(u"held-table"_s));
}

/// Another till gives the guests an hour more while somebody corrects their name here.
TEST_F(WaitersWalk, AReservationKeepsWhatAColleagueChangesMeanwhile) {
    Database& database = till->database();
    MirrorTableReservationRow booked{.id = u"r"_s, .tableId = table(6), .guestName = u"Болормаа"_s};
    booked.partySize = 2;
    booked.state = u"booked"_s;
    booked.startsAt = startOfDay(today()) + 23h;
    database.put(booked);
    openFloor();
    tap(u"sell-table-"_s + table(6));
    // The editor opens with 23:00. The row is then moved to 23:30 underneath it, as a pull would
    // do.
    tap(u"reservation-edit"_s);
    booked.startsAt += 30min;
    database.put(booked);
    tap(u"reservation-guest"_s);
    // The cursor goes to the end so that the digit is added to the name and doesn't replace it.
    key(Qt::Key_End);
    type(u"2"_s);
    tap(u"reservation-save"_s);
    until([&] { return !shows(u"reservation-save"_s); });
    const Reservation* now = till->tables().reservations().find(u"r"_s);
    EXPECT_EQ(now->guestName, u"Болормаа2"_s);
    // Saving has to write just the field that was edited. Writing the whole form back would undo
    // the colleague's 23:30.
    EXPECT_EQ(now->startsAt, booked.startsAt);
}

TEST_F(WaitersWalk, TwoTablesAMoveAndABill) {
    openFloor();
    tap(u"sell-table-"_s + table(3));
    picture(u"tables-08-guests"_s);
    tap(u"guests-2"_s);
    EXPECT_EQ(current(), table(3));
    EXPECT_EQ(tables().state()->occupancyOf(table(3))->guests, 2);
    const QString tea = product(u"Сүүтэй цай"_s)->id;
    add(u"Круассан", 1000);
    editOrder(order(), addProductToOrder, *product(u"Сүүтэй цай"_s));
    settle();
    tap(u"table-new-"_s + tea);
    tap(u"table-note-2"_s);
    EXPECT_EQ(order()->lines.back().note, u"Хурдан");
    // Two teas with a remark and one croissant are now ordered, which the rest of the walk builds
    // on.
    tap(u"table-new-"_s + tea + u"-more"_s);
    EXPECT_EQ(order()->lines.back().quantity, Thousandths(2000));
    picture(u"tables-09-order"_s, allShapes());
    picture(u"tables-09-order"_s, shapes(), 1.5);

    // On a tablet the menu has all the room, and the order opens from its sum.
    window->resize(600, 960);
    settle();
    EXPECT_FALSE(shows(u"table-ticket"_s));
    // The button that opens the order also tells how many lines won't be printed, here one.
    EXPECT_TRUE(
        window->findChild<QWidget*>(u"table-show-order"_s)->accessibleName().contains(u"1 хэвлэхгүй"_s))
        << "no station makes the croissant";
    tap(u"table-show-order"_s);
    picture(u"tables-09-ticket"_s, {{600, 960}}, 1.25);
    window->resize(600, 960);
    settle();
    EXPECT_FALSE(shows(u"table-menu"_s));
    tap(u"table-show-menu"_s);
    window->resize(1366, 768);
    settle();

    // The kitchen hasn't got the tea yet.
    tap(u"breadcrumb-floor"_s);
    tap(u"kitchen-unsent-back"_s);
    EXPECT_EQ(current(), table(3));
    // One of the two teas goes to the kitchen. The other is still new, so leaving the table asks
    // about it again below.
    till->host().write(
        MarkKitchenSentChange{{}, table(3), {{tea, {now() - 12min, Thousandths(1000), u"Бар"_s}}}});
    settle();
    picture(u"tables-10-sent"_s, shapes());
    tap(u"sell-table-back"_s);
    tap(u"kitchen-unsent-skip"_s);
    EXPECT_EQ(current(), QString());

    // The counter has orders of its own: the table's goes back to its table.
    tap(u"sell-table-"_s + table(3));
    tap(u"sell-mode-counter"_s);
    tap(u"kitchen-unsent-skip"_s);
    EXPECT_EQ(current(), QString());
    EXPECT_TRUE(order()->lines.empty());
    // Changing the mode empties the current order but not the table's, which waits for the waiter
    // to come back.
    EXPECT_TRUE(tables().state()->orderOf(table(3)));
    tap(u"sell-mode-table"_s);

    tap(u"sell-table-"_s + table(4));
    tap(u"guests-skip"_s);
    add(u"Улаан дарс 0.75 л", 1000);
    settle();
    tap(u"sell-table-move"_s);
    picture(u"tables-11-move"_s, shapes());
    picture(u"tables-11-move"_s, shapes(), 1.25);
    tap(u"sell-move-row-"_s + table(8));
    // The order and the waiter go along, so table 8 is current without another tap.
    EXPECT_EQ(current(), table(8));
    tap(u"breadcrumb-sell"_s);
    EXPECT_EQ(current(), QString());

    tap(u"sell-table-"_s + table(3));
    EXPECT_EQ(order()->lines.size(), 2u);
    tap(u"table-more"_s);
    tap(u"table-more-move-line"_s);
    tap(u"table-move-line-row-"_s + tea);
    picture(u"tables-11-move-line"_s, shapes(), 1.25);
    tap(u"table-move-line-close"_s);
    tap(u"table-view-bill"_s);
    picture(u"tables-12-bill"_s, allShapes());
    tap(u"bill-print"_s);
    // Without a printer the bill isn't printed and the reason is told. The request for the bill is
    // noted once a print has gone through.
    EXPECT_EQ(layerOf(window->focusWidget()).notices()->back().text, u"Касс принтер алга.");
    addPrinter();
    tap(u"bill-print"_s);
    until([&] { return tables().state()->occupancyOf(table(3))->billRequestedAt.has_value(); });
    settle();
    EXPECT_EQ(printed(u"ТООЦОО"_s), 1);
    EXPECT_TRUE(shows(u"bill-requested"_s));
    tap(u"bill-discount"_s);
    picture(u"tables-13-discount"_s);
    type(u"5"_s);
    key(Qt::Key_Return);
    // The 5 is typed in percent and kept as 500 basis points.
    EXPECT_EQ(order()->discount, BasisPoints(500));
    key(Qt::Key_Escape);
    EXPECT_TRUE(shows(u"table-order"_s));
    pay();
    picture(u"tables-14-paid"_s);
    // Paying ends the seating and leaves the table to be cleaned.
    EXPECT_TRUE(tables().state()->toClean.contains(table(3)));
    tap(u"sale-next"_s);
    EXPECT_TRUE(shows(u"sell-table-"_s + table(3)));
}

TEST_F(WaitersWalk, WhoWantsToPayNeedntWaitForTheKitchensPrinter) {
    QTcpServer standsStill;
    // Listens on a port chosen by the system but doesn't answer, so a job sent to this printer
    // stays under way for as long as the test needs.
    standsStill.listen(QHostAddress::LocalHost);
    till->devices().hardware().putPrinter(
        {.id = u"bar"_s,
         .name = u"Бар"_s,
         .role = PrinterRole::kitchen,
         .connection = NetworkPrinter{u"127.0.0.1"_s, standsStill.serverPort()}});
    openFloor();
    ASSERT_FALSE(tables().open(table(1), 2));
    add(u"Сүүтэй цай", 1000);
    settle();
    key(Qt::Key_F9);
    ASSERT_TRUE(till->host().answer(KitchenDispatchQuery{})->busy);
    key(Qt::Key_F12);
    ASSERT_TRUE(shows(u"sale-checking"_s));
    // Leaving the check closes just the dialog; the kitchen's ticket goes on printing behind it.
    key(Qt::Key_Escape);
    EXPECT_FALSE(shows(u"sale-checking"_s));
    EXPECT_TRUE(till->host().answer(KitchenDispatchQuery{})->busy);
    picture(u"tables-32-printing"_s);
}

TEST_F(WaitersWalk, ABillThatIsOpenFollowsTheBranchsRules) {
    openFloor();
    tap(u"sell-table-"_s + table(3));
    tap(u"guests-2"_s);
    add(u"Сүүтэй цай", 1000);
    settle();
    tap(u"table-view-bill"_s);
    ASSERT_TRUE(shows(u"bill-discount"_s));
    EXPECT_FALSE(shows(u"bill-discount-reason"_s));
    // Changed while the bill is open: it has to show the new limit without being closed and opened
    // again.
    till->database().run("UPDATE mirror_operational_policies SET max_manual_discount_basis_points = 0");
    settle();
    EXPECT_TRUE(shows(u"bill-discount-reason"_s));
}

TEST_F(WaitersWalk, WhoeverJoinsABillHearsOfItsDiscount) {
    openFloor();
    ASSERT_FALSE(tables().open(table(1), 2));
    add(u"Сүүтэй цай", 1000);
    EXPECT_FALSE(editOrder(order(), setDiscountFromText, u"10"_s, BasisPoints(10'000)));
    // Opening table 3 puts the order of table 1 back on its table, with its discount of 10%.
    ASSERT_FALSE(tables().open(table(3), 2));
    add(u"Сүүтэй цай", 1000);
    settle();
    tap(u"table-more"_s);
    tap(u"table-more-merge"_s);
    tap(u"table-merge-row-"_s + table(1));
    picture(u"tables-33-merge"_s, shapes());
    tap(u"question-yes"_s);
    // The merged bill keeps the discount of the table that takes the guests in, here 0%, and the
    // waiter is told what the other one had.
    EXPECT_EQ(layerOf(window->focusWidget()).notices()->back().text,
              u"Нэгтгэсэн тооцооны хөнгөлөлт 0%. Ширээ 1: 10% байсан."_s);
    picture(u"tables-33-merged"_s);
}

TEST_F(WaitersWalk, TheLastGuestsPayThoughTheBranchServesNoTablesAnyMore) {
    openFloor();
    tap(u"sell-table-"_s + table(3));
    tap(u"guests-2"_s);
    add(u"Сүүтэй цай", 1000);
    // The branch now sells at the register alone. The table that is current stays open until it is
    // paid, and the mode disappears afterwards.
    till->database().run("UPDATE mirror_branches SET sales_channels = '[\"register\"]'");
    settle();
    EXPECT_EQ(current(), table(3));
    addPrinter();
    pay();
    picture(u"tables-30-last-guests"_s);
    tap(u"sale-next"_s);
    until([&] { return !shows(u"sale-result"_s); });
    EXPECT_FALSE(till->host().answer(SaleModeSetupQuery{})->has(SaleMode::table));
    EXPECT_EQ(current(), QString());
}

TEST_F(WaitersWalk, GuestsWhoStillSitPayOnceADayIsOpen) {
    openFloor();
    ASSERT_FALSE(tables().open(table(1), 2));
    add(u"Сүүтэй цай", 1000);
    tap(u"menu-drawer"_s);
    tap(u"drawer-close-day"_s);
    spot(u"drawer-note-10000-row"_s).focus();
    type(u"5"_s);
    key(Qt::Key_Return);
    tap(u"drawer-close-print"_s);
    // The day closes although a table hasn't paid. Its order outlives the closing but can't be
    // reached until a new day is open.
    ASSERT_FALSE(*till->host().answer(DayOpenQuery{}));
    tap(u"menu-sell"_s);
    EXPECT_EQ(current(), QString());
    tap(u"sell-table-"_s + table(1));
    EXPECT_EQ(current(), QString());
    picture(u"tables-34-day-closed"_s, shapes());
    openDay();
    tap(u"sell-table-"_s + table(1));
    EXPECT_EQ(current(), table(1));
    EXPECT_EQ(order()->lines.size(), 1u);
}

TEST_F(WaitersWalk, GuestsWhoLeftWithoutPayingAreEndedAtOnce) {
    openFloor();
    ASSERT_FALSE(tables().open(table(1), 2));
    add(u"Сүүтэй цай", 2000);
    sentToKitchen(u"Бар"_s, 7min);
    settle();
    tap(u"table-more"_s);
    tap(u"table-more-free"_s);
    picture(u"tables-35-left"_s, shapes());
    tap(u"question-yes"_s);
    EXPECT_EQ(current(), QString());
    EXPECT_FALSE(tables().state()->isInUse(table(1)));
    // Nobody has paid, yet the table is to be cleaned, just as after a payment.
    EXPECT_TRUE(tables().state()->toClean.contains(table(1)));
}

TEST_F(WaitersWalk, TheFloorFollowsTheOtherTills) {
    openFloor();
    // Put on the server without asking the till to pull; the table has to change by itself while
    // the floor is open.
    server.cafe().book.put(u"dining_table_state"_s, u"other"_s,
                           {{"table_id", table(9)},
                            {"branch_id", till->host().answer(CurrentBranchQuery{})->id},
                            {"device_id", "other"},
                            {"device_name", "Касс 2"},
                            {"staff_id", nullptr},
                            {"opened_at", isoText(now())}});
    // Long before the till asks for news by itself.
    until([&] { return tables().state()->isHeldElsewhere(table(9)); });
}

TEST_F(WaitersWalk, TheFloorPlan) {
    tap(u"menu-settings"_s);
    tap(u"settings-card-floorPlan"_s);
    picture(u"tables-15-floor-plan"_s, shapes());
    const Spot canvas = spot(u"floor-table-"_s + table(4));
    const QPoint from = canvas.box().center();
    QTest::mousePress(canvas.widget, Qt::LeftButton, {}, from);
    // A short move comes first, so that the press is recognised as a drag before it goes on to 64.
    QTest::mouseMove(canvas.widget, from + QPoint(20, 0));
    QTest::mouseMove(canvas.widget, from + QPoint(64, 0));
    QTest::mouseRelease(canvas.widget, Qt::LeftButton, {}, from + QPoint(64, 0));
    settle();
    const DiningTable moved = *tableWithId(*tables().tables(), table(4));
    EXPECT_GT(moved.x, 40);
    // The place snaps to the grid of 20, though the mouse moved by 64.
    EXPECT_EQ(*moved.x % 20, 0);
    tap(u"floor-table-"_s + table(4));
    picture(u"tables-16-table"_s, shapes());
    tap(u"table-cancel"_s);
    // Whoever looks at the terrace adds a table there.
    tap(u"floor-filter-zone"_s);
    tap(u"floor-filter-zone-Террас"_s);
    tap(u"floor-new"_s);
    // The filtered hall is filled in for a new table, and the typed 99 goes into its name.
    EXPECT_EQ(static_cast<KitTextField*>(spot(u"table-zone"_s).widget)->text(), u"Террас"_s);
    type(u"99"_s);
    tap(u"table-save"_s);
    const std::vector<Hall> halls = tablesByZone(till->tables().branchTables());
    EXPECT_EQ(halls.front().name, u"Танхим"_s) << "every waiter's floor begins as before";
    EXPECT_EQ(halls.back().tables.back().name, u"99"_s);
}

}  // namespace
}  // namespace zeq

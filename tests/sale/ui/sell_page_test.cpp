/*
 * Walks through whole sales at the register window by keys, taps and scans, and checks the order,
 * the printed papers, the database and what is on screen. A scan fills the order, F12 leads to the
 * payment, and the tax service's answer ends in a result window that the next scan or Return
 * closes. The same order is also reached from tables, held orders and the member search. Slow
 * services, a missing printer, a silent scale and damaged tables are set up before the step that
 * meets them. Since much of this finishes later, until() waits for a visible sign before anything
 * is compared.
 */
#include <ctime>

#include "app/checkout/sale_history.h"
#include "app/core/device_file.h"
#include "app/core/device_settings.h"
#include "app/core/text.h"
#include "app/database/database.h"
#include "app/database/rows/kitchen.h"
#include "app/kit/fields/kit_text_field.h"
#include "app/kit/overlays/layer.h"
#include "app/kit/stage.h"
#include "app/kitchen/kitchen.h"
#include "app/members/member.h"
#include "app/printing/hardware_module.h"
#include "app/receipts/receipt_copy.h"
#include "app/sale/parked_orders.h"
#include "app/sale/scale.h"
#include "app/sale/ui/cart_facts.h"
#include "app/tables/tables_module.h"
#include "tests/sale/ui/selling_window.h"

namespace zeq {
namespace {

// Opens the day itself, unlike the tests on Register, which scan straight away.
TEST_F(SellingWindow, NothingIsSoldBeforeTheDayIsOpen) {
    EXPECT_TRUE(shows(u"sell-day-not-open"_s));
    EXPECT_FALSE(shows(u"sell-code"_s));
    picture(u"00-closed"_s);
    openDay();
    ASSERT_TRUE(shows(u"sell-code"_s));
    // The focus lies in an input inside the field, hence the question about an ancestor. Without
    // it the first code would be typed into nothing.
    EXPECT_TRUE(spot(u"sell-code"_s).widget->isAncestorOf(focus()));
}

TEST_F(Register, ASaleByKeysAlone) {
    picture(u"01-empty"_s);
    scan(codeOf(u"Цэвэр ус 0.5 л"_s));
    ASSERT_EQ(order()->lines.size(), 1u);
    // The count applies to the next code alone: one bottle is there, three are added, which makes
    // 4000 thousandths, and the sign of the count goes away.
    type(u"3*"_s);
    EXPECT_TRUE(shows(u"sell-times"_s));
    scan(codeOf(u"Цэвэр ус 0.5 л"_s));
    EXPECT_EQ(line().quantity, Thousandths(4000));
    EXPECT_FALSE(shows(u"sell-times"_s));

    // Somebody brings something back.
    key(Qt::Key_F7);
    EXPECT_TRUE(shows(u"last-receipts"_s));
    key(Qt::Key_Escape);

    // Another customer comes first.
    key(Qt::Key_F4);
    EXPECT_TRUE(order()->lines.empty());
    scan(codeOf(u"Багет"_s));
    // The first F8 only asks and the second one confirms. Clearing the baguette must not touch the
    // order that was put aside.
    key(Qt::Key_F8);
    EXPECT_TRUE(shows(u"sell-clear-question"_s));
    key(Qt::Key_F8);
    EXPECT_TRUE(order()->lines.empty());
    key(Qt::Key_F6);
    ASSERT_TRUE(shows(u"sell-held-1"_s));
    picture(u"05-held"_s);
    tap(u"sell-held-1"_s);
    ASSERT_EQ(order()->lines.size(), 1u);

    for (const char16_t* name : {u"Круассан", u"Хар шоколад 70% 100 г", u"Кола 1.5 л", u"Багет"})
        scan(codeOf(QString::fromUtf16(name)));
    picture(u"02-lines"_s, allShapes());
    payInCash(u"100000"_s);
    picture(u"04-paid"_s, allShapes());
    EXPECT_EQ(taxService.receipts().size(), 1u);
    // Printing ends some time after the sale, so the paper is awaited first and then counted,
    // which would also show one printed twice.
    until([&] { return printed(u"ZEQ 0001"_s) > 0; });
    EXPECT_EQ(printed(u"ZEQ 0001"_s), 1);

    // The next customer's goods are at the scanner already.
    scan(codeOf(u"Багет"_s));
    EXPECT_FALSE(shows(u"sale-result"_s));
    ASSERT_EQ(order()->lines.size(), 1u);
    EXPECT_EQ(line().product.name, u"Багет"_s);
    EXPECT_TRUE(spot(u"sell-code"_s).widget->isAncestorOf(focus()));
}

// A scan makes the quantity an old one, so the next digit replaces it: 5 becomes 6 by the scan,
// then 7 and not 67. Digits without a scan between them are joined, 2 and 4 making 24, and erasing
// takes the last one away.
TEST_F(Register, ADigitOnThePadBeginsAnewWhenTheQuantityIsAnOldOne) {
    scan(codeOf(u"Багет"_s));
    tap(u"keypad-5"_s);
    EXPECT_EQ(line().quantity, Thousandths(5000));
    scan(codeOf(u"Багет"_s));
    tap(u"keypad-7"_s);
    EXPECT_EQ(line().quantity, Thousandths(7000));
    scan(codeOf(u"Багет"_s));
    tap(u"keypad-2"_s);
    tap(u"keypad-4"_s);
    EXPECT_EQ(line().quantity, Thousandths(24'000));
    tap(u"keypad-erase"_s);
    EXPECT_EQ(line().quantity, Thousandths(2000));
    // So many pieces are asked about.
    for (const char16_t* key : {u"keypad-0", u"keypad-0", u"keypad-0"})
        tap(QString::fromUtf16(key));
    EXPECT_EQ(line().quantity, Thousandths(200'000));
    tap(u"question-yes"_s);
    EXPECT_EQ(line().quantity, Thousandths(2'000'000));
}

TEST_F(Register, AReceiptThatDidNotPrintIsNotPassedOver) {
    scan(codeOf(u"Багет"_s));
    // Without its folder the printer can't take the receipt, while the sale itself goes through.
    QDir(folder.path() + u"/printers/bills"_s).removeRecursively();
    payInCash(u"10000"_s);
    // The button can act again once an attempt has ended, so waiting for it means waiting for the
    // failure.
    const auto canRepeat = [this] {
        return static_cast<Control*>(spot(u"sale-print-again"_s).widget)->canAct();
    };
    until(canRepeat);
    picture(u"14-not-printed"_s);
    // While the receipt is unprinted, Return repeats the printing instead of closing the window.
    // After a success the same key closes it.
    key(Qt::Key_Return);
    ASSERT_TRUE(shows(u"sale-result"_s)) << "it tries again";
    until(canRepeat);
    addPrinter();
    tap(u"sale-print-again"_s);
    until([&] { return printed(u"ZEQ 0001"_s) == 1; });
    settle();
    key(Qt::Key_Return);
    EXPECT_FALSE(shows(u"sale-result"_s));
}

// The roll may have ended in the middle of its code.
TEST_F(Register, AReceiptComesAgainWithItsCodeForADay) {
    scan(codeOf(u"Багет"_s));
    payInCash(u"10000"_s);
    const auto papers = [this] { return printed(u"ZEQ 0001"_s); };
    // Takes the last file by name and reads it whole. At least one paper must exist, so wait for
    // it before calling this.
    const auto lastPaper = [this] {
        const QDir bills(folder.path() + u"/printers/bills"_s);
        return *DeviceFile(bills.filePath(bills.entryList(QDir::Files, QDir::Name).last())).read();
    };
    until([&] { return papers() == 1; });
    settle();
    const QByteArray first = lastPaper();
    tap(u"sale-print-again"_s);
    until([&] { return papers() == 2; });
    // Compared byte by byte: the repeated receipt must carry the same code and no mark of a copy.
    EXPECT_EQ(lastPaper(), first);
    settle();
    key(Qt::Key_Return);
    ASSERT_FALSE(shows(u"sale-result"_s));

    // The test has made a single sale, so the query needs no condition.
    const auto id = till->database().value<QString>("SELECT id FROM local_sales");
    const LocalReceipt sale = *SaleHistory(till->database()).find(*id);
    EXPECT_FALSE(waitFor(printAgain(till->host(), sale)).isCopy);
    EXPECT_EQ(lastPaper(), first) << "from the list of receipts";
    const auto closeDay = [this] {
        // closeDay() gives back something that counts as true when it refuses, so false means that
        // the day is closed.
        EXPECT_FALSE(till->drawer().closeDay(till->drawer().closeOf({})));
        settle();
    };
    closeDay();
    EXPECT_FALSE(waitFor(printAgain(till->host(), sale)).isCopy) << "the last one of the evening";
    // Moves the filing 25 hours back, just past a day, and then another day is opened and closed.
    // From then on the paper is a copy and differs from the first.
    till->database().run("UPDATE fiscal_filings SET created_at = ?", now() - 25h);
    openDay();
    closeDay();
    EXPECT_TRUE(waitFor(printAgain(till->host(), sale)).isCopy);
    EXPECT_NE(lastPaper(), first);
}

// A slow tax service outlives the cashier: his access ends, or the till locks.
TEST_F(Register, WhoeverSignsInTakesOverWhatWasBeingKept) {
    // Pays, locks the till while the receipt is still awaited, scans a baguette at the locked till
    // and signs in again. With isLost the connection breaks after the request has gone out, so the
    // till can't know whether the receipt was made.
    const auto payAndLock = [this](milliseconds late, bool isLost) {
        key(Qt::Key_F12);
        // The shop may have to be confirmed before the payment opens, so either window ends the
        // wait.
        until([&] { return shows(u"confirm-shop"_s) || shows(u"sell-payment-dialog"_s); });
        if (shows(u"confirm-shop"_s)) key(Qt::Key_Return);
        until([&] { return shows(u"sell-payment-dialog"_s); });
        settle();
        // Forgets the earlier requests, so that the wait for a request further down can't be
        // satisfied by an old one.
        taxService.http().forgetRequests();
        taxService.http().fail(u"/rest/receipt"_s, Fault::late(late));
        type(u"90000"_s);
        key(Qt::Key_Return);
        until([&] { return shows(u"sale-keeping"_s); });
        // An order whose receipt is under way must give a reason why it can't be cleared.
        EXPECT_NE(readCartFacts(till->host()).clearRefusal(), QString());
        till->lock();
        settle();
        EXPECT_TRUE(shows(u"sale-keeping"_s)) << "nobody puts goods into an order that ends";
        scan(codeOf(u"Багет"_s));
        if (isLost) {
            // The request has to arrive before the service stops; otherwise nothing would have
            // been sent and nothing would be in doubt.
            until([&] { return !taxService.http().requestsTo(u"/rest/receipt"_s).empty(); });
            taxService.http().stop();
            taxService.http().start();
        }
        until([&] { return !shows(u"sale-keeping"_s); });
        signIn();
        settle();
    };
    scan(codeOf(u"Круассан"_s));
    // The answer comes while the till is locked, and whoever signs in must still find the result
    // and a single paper.
    payAndLock(300ms, false);
    until([&] { return shows(u"sale-result"_s); });
    until([&] { return printed(u"ZEQ 0001"_s) == 1; });
    QTest::qWait(500);
    key(Qt::Key_Return);
    ASSERT_EQ(order()->lines.size(), 1u) << "what was scanned meanwhile";
    EXPECT_EQ(line().product.name, u"Багет"_s);

    // Pays the baguette that was scanned during the first round, and scans another one while this
    // payment hangs.
    payAndLock(15s, true);
    until([&] { return shows(u"receipt-unanswered"_s); });
    settle();
    picture(u"17-interrupted"_s, allShapes());
    tap(u"receipt-unanswered-no"_s);
    until([&] { return !shows(u"receipt-unanswered"_s); });
    EXPECT_FALSE(*till->host().answer(InterruptedPaymentState{}));
    settle();
    // One piece and not two: the order that was not paid is back as it was, and the second
    // baguette still waits. F4 puts the order aside, and the new one takes the waiting code, which
    // empties the list.
    EXPECT_EQ(line().quantity, Thousandths(1000)) << "the code waits for the next order";
    key(Qt::Key_F4);
    EXPECT_EQ(line().quantity, Thousandths(1000)) << "which begins with it";
    EXPECT_TRUE(till->host().answer(NextCodesState{})->isEmpty());
}

TEST_F(Register, TheOrderOfAMember) {
    const auto& members = till->host().answer(MembersQuery{});
    // The list of members fills after the start, and the reference follows it, so it can be asked
    // again until somebody is in it.
    until([&] { return !members->empty(); });
    const MemberProfile member = members->front();
    tap(u"sell-member"_s);
    ASSERT_TRUE(shows(u"payment-member-find"_s));
    picture(u"15-members"_s, {{1366, 768}, {600, 960}});
    EXPECT_FALSE(shows(u"payment-member-"_s + member.id)) << "customers look on";
    // The phone number has to be typed in full here, for no member is listed before a search.
    type(member.phone);
    key(Qt::Key_Return);
    EXPECT_EQ(order()->customerId, member.id);
    ASSERT_TRUE(shows(u"sell-member-name"_s));
    picture(u"16-member"_s);
    EXPECT_EQ(windows.customerSnapshot()->memberName, QString())
        << "the customer sees it with the first line";
    scan(codeOf(u"Багет"_s));
    EXPECT_EQ(windows.customerSnapshot()->memberName, member.name);
}

TEST_F(Register, GoodsFromTheirTiles) {
    till->settings().setRegisterItemsHidden(false);
    settle();
    tap(u"sell-item-"_s + product(u"Айриш кофе"_s)->id);
    ASSERT_EQ(order()->lines.size(), 1u);
    // With the coffee these make five lines, so line(4) is the baguette, the one that the line's
    // buttons below work on.
    for (const char16_t* name : {u"Круассан", u"Хар шоколад 70% 100 г", u"Кола 1.5 л", u"Багет"})
        add(name, 2000);
    settle();
    picture(u"03-items"_s, allShapes());
    picture(u"03-items"_s, {{1366, 768}, {600, 960}}, 1.5);

    const QString bread = product(u"Багет"_s)->id;
    tap(u"sell-line-"_s + bread + u"-count-more"_s);
    EXPECT_EQ(line(4).quantity, Thousandths(3000));
    tap(u"sell-line-keys"_s);
    // Even after Return the thousand is not in the order yet. With no as the answer, the three
    // pieces from before must stand.
    type(u"1000"_s);
    key(Qt::Key_Return);
    ASSERT_TRUE(shows(u"question"_s)) << "a thousand loaves are meant seldom";
    tap(u"question-no"_s);
    EXPECT_EQ(line(4).quantity, Thousandths(3000));
    tap(u"sell-line-note"_s);
    type(u"zuseh"_s);
    key(Qt::Key_Return);
    EXPECT_EQ(line(4).note, u"zuseh"_s);
    // Five lines become four, and the focus must be back in the code field for the next scan.
    tap(u"sell-line-remove"_s);
    EXPECT_EQ(order()->lines.size(), 4u);
    EXPECT_TRUE(spot(u"sell-code"_s).widget->isAncestorOf(focus()));
}

TEST_F(Register, ATallWindowShowsTheOrderOrTheGoods) {
    window->resize(600, 960);
    settle();
    // An empty order may show the button for a member in place of its lines, so either proves that
    // the order is in view.
    EXPECT_TRUE(shows(u"sell-lines"_s) || shows(u"sell-member"_s));
    EXPECT_FALSE(shows(u"sell-browser"_s));
    tap(u"sell-toggle-items"_s);
    ASSERT_TRUE(shows(u"sell-browser"_s));
    const QString coffee = product(u"Айриш кофе"_s)->id;
    tap(u"sell-item-"_s + coffee);
    // The goods and the order take turns in a window this narrow. What was tapped among the goods
    // has to be in the order after the switch.
    tap(u"sell-show-order"_s);
    EXPECT_FALSE(shows(u"sell-browser"_s));
    EXPECT_TRUE(shows(u"sell-line-"_s + coffee));
}

// A waiter sells from the shelf, too: the register then works on the table's order.
TEST_F(Register, ALowWindowWithLargeLettersShowsTheWholeSum) {
    window->resize(1024, 600);
    preferences.set({1.5, true});
    settle();
    const auto expectWhole = [this] {
        const QWidget* sum = spot(u"sell-total-due"_s).widget;
        // A label lower than its size hint would cut off the sum.
        EXPECT_GE(sum->height(), sum->sizeHint().height());
    };
    // The order beside a pad for its quantities, then beside the goods.
    for (const bool isNext : {false, true}) {
        if (isNext) tap(u"sell-toggle-items"_s);
        expectWhole();
        scan(plainGoods(till->host())[0]->barcodes[0]);
        expectWhole();
        if (!isNext) EXPECT_GE(spot(u"keypad-5"_s).box().width(), 60) << "a finger hits two of them";
        order().set({});
        settle();
    }
}

TEST_F(Register, ATablesOrderAtTheRegister) {
    tap(u"sell-mode-table"_s);
    EXPECT_FALSE(shows(u"sell-code"_s));
    // open() gives back something that counts as true when it fails. The mode then changes to the
    // register, which goes on with the table's order.
    ASSERT_FALSE(till->tables().open().open(shop::sampleId(u"table-1"_s), 2));
    till->host().answer(ChosenSaleModeState{}).set(SaleMode::registerSale);
    settle();
    ASSERT_TRUE(shows(u"sell-table-bar"_s));
    scan(codeOf(u"Айриш кофе"_s));
    ASSERT_EQ(order()->lines.size(), 1u);
    EXPECT_TRUE(shows(u"sell-kitchen-send"_s));
    // A table's order can be sent to the kitchen but not held, since it already has its place at
    // the table.
    EXPECT_FALSE(shows(u"sell-hold"_s));
    picture(u"11-table"_s, {{1366, 768}, {600, 960}});
    key(Qt::Key_F9);
    until([&] { return !till->host().answer(KitchenDispatchQuery{})->entries.empty(); });
    settle();
    picture(u"12-no-kitchen-printer"_s);
    // The dispatch is recorded, but no printer has taken it, so nothing may count as sent.
    EXPECT_TRUE(line().sentQuantity.isZero());
    tap(u"sell-table-back"_s);
    picture(u"13-unsent"_s);
    EXPECT_TRUE(till->tables().open().current()->has_value()) << "the kitchen doesn't know of the coffee yet";
}

// The till asks once more whether another one has their money.
TEST_F(Register, WhatIsScannedBehindATablesPaymentIsTheNextCustomers) {
    ASSERT_FALSE(till->tables().open().open(shop::sampleId(u"table-1"_s), 2));
    till->host().answer(ChosenSaleModeState{}).set(SaleMode::registerSale);
    settle();
    const std::vector<const Product*> goods = plainGoods(till->host());
    scan(goods[0]->barcodes.front());
    openPayment();
    // Slows the server down before the payment is confirmed, so the keys below arrive while the
    // till is still waiting for it.
    server.http().fail(u"/v1/sync/"_s, shop::Fault::late(1s), 9);
    type(u"90000"_s);
    QTest::keyClick(focus(), Qt::Key_Return);
    until([&] { return !shows(u"sell-payment-dialog"_s); });
    // Once more, for the window with the change.
    key(Qt::Key_Return);
    // The dialog is gone and the result isn't there yet. Count and code must wait for the next
    // order and not join the table's, which is being paid.
    type(u"3*"_s);
    scan(goods[1]->barcodes.front());
    until([&] { return shows(u"sale-result"_s); });
    // The second Return must not have paid again, so a single sale is in the history.
    EXPECT_EQ(SaleHistory(till->database()).count(), 1);
    key(Qt::Key_Return);
    until([&] { return !order()->lines.empty(); });
    EXPECT_EQ(line().product.id, goods[1]->id);
    EXPECT_EQ(line().quantity, Thousandths(3000));
}

TEST_F(Register, ATablesMoneyIsKnownAfterAPowerCutHoweverSlowTheServerIs) {
    ASSERT_FALSE(till->tables().open().open(shop::sampleId(u"table-1"_s), 2));
    till->host().answer(ChosenSaleModeState{}).set(SaleMode::registerSale);
    settle();
    scan(plainGoods(till->host())[0]->barcodes.front());
    openPayment();
    server.http().fail(u"/v1/sync/"_s, shop::Fault::late(3s), 9);
    key(Qt::Key_F2);
    QTest::keyClick(focus(), Qt::Key_Return);
    // Confirmed here, while the server still has most of its three seconds to go. The restart thus
    // finds what was stored before any answer.
    until([&] { return till->host().answer(LastSaleState{})->isConfirmed; });
    server.http().clearFaults();
    // The delay is lifted first, so that starting again isn't held up by it.
    restart();
    // Reads the order from the database and not from the window, for this is what survives a power
    // cut. The card payment must be among what was given.
    const auto waiting =
        loadParkedOrders(till->database(), ParkedKind::table, *till->host().answer(CatalogProductsQuery{}));
    ASSERT_EQ(waiting.size(), 1u);
    EXPECT_EQ(waiting[0].order.given.size(), 1u) << "the card would be charged twice";
}

TEST_F(Register, ACounterThatWasGivenUpOnlyCalls) {
    till->host().answer(ChosenSaleModeState{}).set(SaleMode::counter);
    settle();
    ASSERT_FALSE(shows(u"sell-code-scan"_s));
    Database& database = till->database();
    // A number that is ready today and not yet handed out keeps the counter's board needed after
    // the branch gives up the counter.
    database.put(MirrorOrderNumberRow{.id = u"a"_s,
                                      .branchId = till->host().answer(CurrentBranchQuery{})->id,
                                      .number = 7,
                                      .businessDate = dayText(today()),
                                      .state = u"ready"_s,
                                      .createdAt = now()});
    // Takes the counter out of the branch's channels while it is the chosen mode, so the page has
    // to fall back to the register.
    database.run("UPDATE mirror_branches SET sales_channels = '[\"register\"]'");
    settle();
    EXPECT_TRUE(shows(u"sell-code-scan"_s)) << "the register stays";
    tap(u"sell-mode-counter"_s);
    EXPECT_TRUE(shows(u"counter-board"_s));
    tap(u"counter-back"_s);
    EXPECT_TRUE(shows(u"sell-code-scan"_s)) << "it takes no orders";
    tap(u"sell-mode-counter"_s);
    // With the last number handed out nothing is left to call, so both the board and the way to it
    // must disappear.
    database.run("UPDATE mirror_order_numbers SET state = 'handed'");
    settle();
    EXPECT_TRUE(shows(u"sell-code-scan"_s) && !shows(u"sell-mode-counter"_s));
}

TEST_F(Register, WithoutAScaleTheWeightIsAsked) {
    const QString apples = codeOf(u"Алим"_s);
    scan(apples);
    ASSERT_TRUE(shows(u"number-pad"_s));
    picture(u"06-weight"_s);
    // Escape adds nothing: the first time no line is left, and later the apples keep the 1350 they
    // already had.
    key(Qt::Key_Escape);
    EXPECT_TRUE(order()->lines.empty());
    scan(apples);
    type(u"1.35"_s);
    key(Qt::Key_Return);
    ASSERT_EQ(order()->lines.size(), 1u);
    EXPECT_EQ(line().quantity, Thousandths(1350));
    scan(apples);
    key(Qt::Key_Escape);
    EXPECT_EQ(line().quantity, Thousandths(1350));
    scan(apples);
    type(u"0.8"_s);
    key(Qt::Key_Return);
    EXPECT_EQ(line().quantity, Thousandths(2150)) << "the second bag comes on top";

    // Whatever is scanned meanwhile is in the order, and weighed in its turn.
    scan(apples);
    // None of these codes may land in the pad that is asking for the apples. They make three
    // lines, since the apples have one already.
    scan(codeOf(u"Багет"_s));
    scan(codeOf(u"Банан"_s));
    scan(apples);
    EXPECT_EQ(order()->lines.size(), 3u);
    type(u"1"_s);
    key(Qt::Key_Return);
    // The answers go in the order of the scans: 1 kg makes the apples 2150 + 1000 = 3150, then 2
    // kg are for the bananas. The second scan of the apples asks nothing more.
    EXPECT_EQ(line().quantity, Thousandths(3150));
    type(u"2"_s);
    key(Qt::Key_Return);
    EXPECT_EQ(order()->lines.back().quantity, Thousandths(2000));
    EXPECT_FALSE(shows(u"number-pad"_s));

    // With a scale that never answered.
    editOrder(order(), addProductToOrder, *product(u"Алим"_s));
    key(Qt::Key_F12);
    EXPECT_TRUE(shows(u"number-pad"_s)) << "nobody pays for what wasn't weighed";
    key(Qt::Key_Escape);
    EXPECT_FALSE(shows(u"sell-payment-dialog"_s));
}

TEST_F(Register, TheScaleWeighsWhicheverPageShows) {
    till->devices().hardware().setScalePort(u"COM9"_s);
    Scale& scale = till->host().answer(ScaleQuery{});
    // An unsettled reading comes before the steady one, as when a new bag is put on. Each raises
    // the frame count, so the second can be told from a stale reading. Grams are thousandths of a
    // kilogram, hence 1350 as they are.
    const auto weigh = [&](qint64 grams) {
        scale.set({ScaleReading{0, false}, scale->frames + 1});
        scale.set({ScaleReading{grams, true}, scale->frames + 1});
        settle();
    };
    const QString apples = codeOf(u"Алим"_s);
    scan(apples);
    // The weight arrives while another page is shown, and must still reach the line that waits for
    // it.
    tap(u"menu-drawer"_s);
    weigh(1350);
    EXPECT_EQ(line().quantity, Thousandths(1350));
    tap(u"menu-sell"_s);

    scan(apples);
    // One weight can't be shared between two bags, so the second scan is refused with a notice,
    // and 800 g are added once: 1350 + 800 = 2150.
    scan(apples);
    EXPECT_TRUE(std::ranges::any_of(
        *layerOf(window->findChild<Stage*>()).notices(),
        [](const Notice& notice) { return notice.text.startsWith(u"Бараа нэмэгдсэнгүй"); }))
        << "a third bag would share the weight of the second";
    weigh(800);
    EXPECT_EQ(line().quantity, Thousandths(2150));

    // The scale is slower than the cashier, and answers all the same.
    scan(apples);
    // The reading isn't steady, so F12 brings up the pad. The steady 500 g that follow answer it,
    // close it and let the payment go on, with 2650 in the line.
    scale.set({ScaleReading{200, false}, scale->frames + 1});
    key(Qt::Key_F12);
    until([&] { return shows(u"number-pad"_s); });
    weigh(500);
    until([&] { return shows(u"confirm-shop"_s) || shows(u"sell-payment-dialog"_s); });
    EXPECT_FALSE(shows(u"number-pad"_s));
    EXPECT_EQ(line().quantity, Thousandths(2650));
}

TEST_F(Register, TheOrderInOneColumn) {
    till->settings().setOrderInOneColumn(true);
    for (const char16_t* name : {u"Круассан", u"Хар шоколад 70% 100 г", u"Алим", u"Кола 1.5 л", u"Багет"})
        add(name, 2000);
    settle();
    picture(u"20-column"_s, allShapes());
    picture(u"20-column"_s, {{1366, 768}, {1024, 768}}, 1.5);
    const QString bread = product(u"Багет"_s)->id;
    const QString field = u"sell-line-"_s + bread + u"-count"_s;
    spot(field).focus();
    type(u"15"_s);
    EXPECT_EQ(line(4).quantity, Thousandths(15'000)) << "the old number is gone with the first digit";
    key(Qt::Key_Return);
    EXPECT_TRUE(spot(u"sell-code"_s).widget->isAncestorOf(focus()));
    // The button counts from the number typed before, 15 down to 14, and not from the two pieces
    // at the start.
    tap(field + u"-less"_s);
    EXPECT_EQ(line(4).quantity, Thousandths(14'000));
    spot(field).focus();
    // Zero is not taken: the line keeps 14, the error shows and the focus stays. Leaving the field
    // brings the 14 back and removes the error.
    type(u"0"_s);
    key(Qt::Key_Return);
    EXPECT_EQ(line(4).quantity, Thousandths(14'000));
    auto* input = static_cast<KitTextField*>(spot(field).widget);
    EXPECT_EQ(input->error(), u"Буруу тоо");
    EXPECT_TRUE(input->input()->hasFocus()) << "to be typed again";
    spot(u"sell-code"_s).focus();
    EXPECT_EQ(input->text(), u"14"_s);
    EXPECT_EQ(input->error(), u"");
    scan(codeOf(u"Багет"_s));
    // The field shows what is in the order, so a scan of the same article must raise its number
    // too.
    EXPECT_EQ(static_cast<KitTextField*>(spot(field).widget)->text(), u"15"_s);

    till->settings().setRegisterItemsHidden(false);
    settle();
    ASSERT_TRUE(shows(field));
    picture(u"21-column-items"_s, allShapes());
    picture(u"21-column-items"_s, {{1366, 768}, {1024, 768}}, 1.5);
    payInCash(u"200000"_s);
    EXPECT_TRUE(order()->lines.empty());
}

TEST_F(Register, AnUnfinishedOrderIsNeitherTheColleaguesNorTomorrows) {
    scan(codeOf(u"Багет"_s));
    tap(u"menu-drawer"_s);
    tap(u"drawer-close-day"_s);
    tap(u"drawer-reason-miscount"_s);
    // The day can't simply close over an order with goods in it. The window asks, and holding the
    // order empties the register and keeps the goods.
    tap(u"drawer-close-print"_s);
    ASSERT_TRUE(shows(u"drawer-order"_s));
    picture(u"22-left-order"_s);
    tap(u"drawer-order-hold"_s);
    EXPECT_TRUE(order()->lines.empty());
    EXPECT_EQ(till->host().answer(HeldOrdersQuery{})->size(), 1u);
}

TEST_F(Register, ACodeThatNobodyHasStaysInSight) {
    scan(u"9999999"_s);
    EXPECT_TRUE(shows(u"sell-not-found"_s));
    picture(u"07-unknown"_s, {{600, 960}});
    // A code that is found takes the message away and is sold as usual, without the unknown one
    // leaving a line.
    scan(codeOf(u"Багет"_s));
    EXPECT_FALSE(shows(u"sell-not-found"_s));
    EXPECT_EQ(order()->lines.size(), 1u);
}

TEST_F(Register, ACodeOfTheCommonLibraryIsSoldAtOnce) {
    till->database().put(
        ProductLibraryRow{u"8650000000017"_s, u"Сүүтэй талх"_s, u"сүүтэй талх"_s, u"Талх"_s, u"2349000"_s});
    scan(u"8650000000017"_s);
    // Another till may have it.
    until([&] { return shows(u"sell-library-found"_s); });
    picture(u"10-library"_s, {{1366, 768}, {600, 960}});
    // The library knows the name but the till still needs a price. With it the product is made and
    // put into the order in one step.
    type(u"4200"_s);
    key(Qt::Key_Return);
    until([&] { return !order()->lines.empty(); });
    EXPECT_EQ(line().product.name, u"Сүүтэй талх"_s);
    EXPECT_EQ(line().product.price, Tugriks(4200));
}

TEST_F(Register, GoodsThatCantBeReadAreNotMadeAnew) {
    Database& database = till->database();
    database.put(
        ProductLibraryRow{u"8650000000017"_s, u"Сүүтэй талх"_s, u"сүүтэй талх"_s, u"Талх"_s, u"2349000"_s});
    // Without its column the barcodes can't be read, and the changed products make the catalogue
    // load again. The library knows this code, so offering it would make the product a second
    // time.
    database.run("ALTER TABLE mirror_barcodes RENAME COLUMN code TO damaged");
    database.run("UPDATE mirror_products SET version = version + 1");
    settle();
    scan(u"8650000000017"_s);
    EXPECT_FALSE(shows(u"sell-library-found"_s));
    EXPECT_FALSE(shows(u"sell-not-found"_s)) << "it may well be there";
}

TEST_F(Register, ADiscountWithinTheBranchesLimit) {
    scan(codeOf(u"Багет"_s));
    tap(u"sell-discount"_s);
    type(u"99.5"_s);
    picture(u"08-discount"_s);
    key(Qt::Key_Return);
    EXPECT_TRUE(shows(u"number-pad"_s)) << "more than the branch allows can't be confirmed";
    // Delete empties the whole field; if any of 99.5 were left, 7.5 could not be read. As basis
    // points 7.5 percent are 750.
    key(Qt::Key_Delete);
    type(u"7.5"_s);
    key(Qt::Key_Return);
    EXPECT_EQ(order()->discount, BasisPoints(750));
    EXPECT_TRUE(shows(u"sell-total-discount"_s));
    picture(u"09-discounted"_s);
    tap(u"sell-discount-remove"_s);
    EXPECT_TRUE(order()->discount.isZero());
}

// A person waits from 16 ms on.
TEST_F(Register, AScanAmongFiftyThousandGoods) {
    // A real row serves as the pattern, and id, number and name are changed for each copy. They
    // get no barcodes of their own, so the loop further down types their numbers.
    MirrorProductRow row = *till->database().first<MirrorProductRow>("WHERE name = ?", u"Багет"_s);
    // One transaction for all rows, for committing 50,000 times would take far longer than the
    // test itself.
    till->database().transaction([&] {
        for (int i = 0; i < 50'000; ++i) {
            row.id = u"p%1"_s.arg(i);
            row.sku = u"S%1"_s.arg(i);
            row.name = u"Бараа %1"_s.arg(i);
            till->database().put(row);
        }
    });
    until([&] { return till->host().answer(CatalogProductsQuery{})->find(u"p49999"_s) != nullptr; });
    QTest::qWait(1500);
    settle();
    std::vector<double> times;
    for (int i = 0; i < 20; ++i) {
        // Takes every 2000th article, from s0 to s38000. The small s has to find the capital one.
        // Typing is left out of the time, which starts with Return.
        type(u"s%1"_s.arg(i * 2000));
        // What the program works, whatever else this PC does.
        const std::clock_t start = std::clock();
        QTest::keyClick(focus(), Qt::Key_Return);
        QCoreApplication::processEvents();
        QCoreApplication::processEvents();
        times.push_back(1000.0 * double(std::clock() - start) / CLOCKS_PER_SEC);
    }
    std::ranges::sort(times);
    // On a busy machine the goods are still being indexed: the codes wait for that.
    until([&] { return order()->lines.size() == 20; });
    std::printf("a scan until its line shows: %.1f ms, the longest %.1f ms\n", times[10], times.back());
    // Of the 20 sorted times the eleventh is judged, so a single slow scan doesn't fail the test.
    // The longest is printed and not limited.
    EXPECT_LT(times[10], 40);
}

}  // namespace
}  // namespace zeq

/*
 * Plays the stock pages as somebody at the till would, with presses, typed keys and scanned codes
 * on a page that stands on a ShownStage. What comes of it is read twice: from the fields and
 * labels on the stage, and from the office's inventory, host and database. The page and the direct
 * calls on the office share the same data, so a test can change stock behind an open page, then
 * settle() and look at what the page made of it. Time passes when a test advances office.clock.
 * Quantities are thousandths: a level of 3000 is three pieces.
 */
#include <gmock/gmock.h>

#include <QPointer>

#include "app/database/rows/bookings.h"
#include "app/inventory/ui/adjust_dialog.h"
#include "app/inventory/ui/history_window.h"
#include "app/inventory/ui/receiving_page.h"
#include "app/inventory/ui/stock_page.h"
#include "app/inventory/ui/storages_page.h"
#include "app/inventory/ui/suppliers_page.h"
#include "app/inventory/ui/transfers_page.h"
#include "app/kit/fields/kit_text_field.h"
#include "app/kit/input/idle_lock.h"
#include "app/kit/marks/label.h"
#include "app/kit/pickers/date_fields.h"
#include "tests/inventory/stock_office.h"
#include "tests/kit/shown_stage.h"
#include "tests/support/pictures.h"
#include "tests/support/scan.h"

namespace zeq {
namespace {

class StockScreens : public testing::Test {
  protected:
    // Declared before the desk, which is built from its inventory and host: members are made in
    // this order and destroyed in reverse, so the office outlives the desk.
    StockOffice office;
    StockDesk desk{office.inventory, office.host};

    // The till starts in the east branch. A test that has to stand at the receiving end of a
    // transfer puts the row for the same deviceId again, with west. Milk is 8650001 and rice is
    // 8650002 in all the scans below.
    StockScreens() {
        office.fill();
        office.database.put(MirrorBranchRow{.id = u"east"_s, .name = u"Зүүн салбар"_s, .active = true});
        office.database.put(MirrorBranchRow{.id = u"west"_s, .name = u"Баруун салбар"_s, .active = true});
        office.database.put(DevicePolicyRow{.deviceId = u"till"_s, .branchId = u"east"_s});
        office.database.put(MirrorSupplierRow{.id = u"apu"_s, .name = u"АПУ"_s, .active = true});
        office.database.put(barcodeRow(u"milk"_s, u"8650001"_s));
        office.database.put(barcodeRow(u"rice"_s, u"8650002"_s));
    }
    /// Sixty goods more, with the barcodes "4000000" to "4000059".
    void addGoods() {
        // The number is padded to two digits in the id but not in the name: 7 gives item07, "Бараа
        // 7", the code 4000007 and a cost of 1007. Since each cost differs, a line that shows the
        // wrong item's cost is noticed.
        for (int i = 0; i < 60; ++i) {
            const QString id = u"item%1"_s.arg(i, 2, 10, QChar(u'0'));
            MirrorProductRow row = productRow(id, u"Бараа "_s + QString::number(i));
            row.trackStock = true;
            row.costAmount = 1000 + i;
            row.priceAmount = 2000;
            office.database.put(row);
            office.database.put(barcodeRow(id, QString::number(4'000'000 + i)));
        }
    }
    void addLibraryProduct() {
        office.database.put(ProductLibraryRow{.barcode = u"8651182910599"_s,
                                              .name = u"Элсэн чихэр 1 кг"_s,
                                              .shelf = u"Хүнсний бараа"_s,
                                              .code = u"2351100"_s});
    }
    // Everything in the field is selected first, so the text replaces what stood there instead of
    // being added to it. The focus stays behind in the field, which the tests use when they press
    // Return afterwards. The ASSERT only leaves this helper: the test itself goes on after a
    // missing field.
    static void type(ShownStage& shown, const QString& key, const QString& text) {
        auto* field = shown.stage.findChild<KitTextField*>(key);
        ASSERT_TRUE(field) << key.toStdString();
        field->input()->setFocus();
        field->input()->selectAll();
        QTest::keyClicks(field->input(), text, Qt::NoModifier, 0);
        settle();
    }
    // A field that isn't there gives "missing" and not an empty text, because several tests expect
    // an empty field and would pass without one.
    static QString textOf(ShownStage& shown, const QString& key) {
        auto* field = shown.stage.findChild<KitTextField*>(key);
        return field ? field->text() : u"missing"_s;
    }
};

TEST_F(StockScreens, ADeliveryOfSixtyLinesIsReceivedWithTheScannerAlone) {
    addGoods();
    {
        // The till locks in the middle of it.
        ShownStage before(new ReceivingPage(desk), {1366, 768});
        // The stage is destroyed at the end of this block with the delivery neither saved nor
        // cancelled. The next page can only get the forty lines from what the inventory has kept.
        before.press(u"receiving-new"_s);
        for (int i = 0; i < 40; ++i)
            scanInto(&before.stage, QString::number(4'000'000 + i));
    }
    ShownStage shown(new ReceivingPage(desk), {1366, 768});
    shown.press(u"receiving-new"_s);
    const auto widthOfQuantity = [&] {
        return shown.stage.findChild<KitTextField*>(u"receive-line-0-qty"_s)->width();
    };
    // Taken while only the resumed lines are there. It is compared again after twenty-one more
    // lines and a refused save, and must be the same.
    const int resumed = widthOfQuantity();
    for (int i = 40; i < 60; ++i)
        scanInto(&shown.stage, QString::number(4'000'000 + i));
    EXPECT_FALSE(shown.spot(u"receive-line-59"_s).widget->visibleRegion().isEmpty()) << "what came shows";
    scanInto(&shown.stage, u"4000007"_s);
    type(shown, u"receive-code"_s, u"12*"_s);
    scanInto(&shown.stage, u"4000008"_s);
    // The last line's number has the keyboard still.
    type(shown, u"receive-line-9-qty"_s, u"5*"_s);
    scanInto(&shown.stage, u"4000010"_s);
    scanInto(&shown.stage, u"8650002"_s);
    EXPECT_EQ(textOf(shown, u"receive-line-7-qty"_s), u"2"_s) << "a second scan counts up";
    EXPECT_EQ(textOf(shown, u"receive-line-8-qty"_s), u"13"_s) << "a count before a scan, too";
    EXPECT_EQ(textOf(shown, u"receive-line-9-qty"_s), u"1"_s);
    EXPECT_EQ(textOf(shown, u"receive-line-10-qty"_s), u"6"_s);
    EXPECT_EQ(textOf(shown, u"receive-line-59-cost"_s), u"1 059"_s);
    keepPictures(u"receiving"_s, shown.stage, shown.theme);
    // A line without a cost holds up the whole delivery: not even the sixty complete lines are
    // queued.
    shown.press(u"receive-save"_s);
    EXPECT_TRUE(office.queued().empty()) << "rice has no cost yet";
    type(shown, u"receive-line-60-cost"_s, u"1200"_s);
    EXPECT_EQ(widthOfQuantity(), resumed) << "it stood below its caption from the start";
    // From the cost of rice, Return and Down have to end in the quantity of rice, for the keys go
    // to whatever has the focus. The comma is a decimal sign: 25,5 is booked as 25500 thousandths.
    shown.key(Qt::Key_Return);
    shown.key(Qt::Key_Down);
    QTest::keyClicks(QApplication::focusWidget(), u"25,5"_s, Qt::NoModifier, 0);
    shown.press(u"receive-save"_s);
    EXPECT_FALSE(shown.spot(u"receive-save"_s)) << "the window has closed";
    // Two scans of item07 are two pieces, 2000 thousandths. Saving also makes the typed cost of
    // rice its cost in the catalogue and clears the begun delivery, or the next one would start
    // with these lines.
    EXPECT_EQ(office.level(u"item07"_s, u"room"_s), 2000);
    EXPECT_EQ(office.level(u"rice"_s, u"room"_s), 25'500);
    EXPECT_EQ(office.host.answer(CatalogProductsQuery{})->find(u"rice"_s)->cost, Tugriks(1200));
    EXPECT_EQ(office.inventory.receipts().count(), 1);
    EXPECT_TRUE(office.inventory.begunDelivery().lines.empty());
    keepPictures(u"receipts"_s, shown.stage, shown.theme);
}

TEST_F(StockScreens, StockIsCorrectedAndItsHistoryShows) {
    // One movement is a count and the other a sale that takes rice to -250, so the list shows a
    // negative level beside a positive one.
    office.inventory.addStockMovement(u"milk"_s, u"room"_s, Thousandths(5000), u"Тоолсон"_s,
                                      MovementSource::adjustment);
    office.inventory.addStockMovement(u"rice"_s, u"shop"_s, Thousandths(-250), u"Борлуулалт"_s,
                                      MovementSource::order);
    ShownStage shown(new StockPage(desk), {1366, 768});
    keepPictures(u"stock"_s, shown.stage, shown.theme);
    // The scan picks milk in the list, and the buttons pressed from here on act on the picked
    // product.
    scanInto(&shown.stage, u"8650001"_s);
    shown.press(u"stock-edit-amount"_s);
    // The figure here is the new level and not a difference. Typing the 5 that is there already
    // leaves 5000, and the dialog stays open for the next try; typing 3 then takes the level from
    // 5000 to 3000.
    type(shown, u"stock-amount-field"_s, u"5"_s);
    shown.press(u"stock-amount-save"_s);
    EXPECT_EQ(office.level(u"milk"_s, u"room"_s), 5000) << "nothing has changed";
    type(shown, u"stock-amount-field"_s, u"3"_s);
    keepPictures(u"adjust"_s, shown.stage, shown.theme);
    shown.press(u"stock-amount-save"_s);
    EXPECT_EQ(office.level(u"milk"_s, u"room"_s), 3000);
    shown.press(u"stock-moves-all"_s);
    keepPictures(u"history"_s, shown.stage, shown.theme);
    // The stock list is a table on the same stage, so the history's table is taken as the last one
    // found. Return on its first row opens the single movement.
    shown.stage.findChildren<DataTableView*>().back()->focusFirstRow();
    shown.key(Qt::Key_Return);
    EXPECT_TRUE(shown.spot(u"movement-close"_s));
    keepPictures(u"movement"_s, shown.stage, shown.theme);
}

/// Who has no keyboard takes goods away, too, and the pad never turns a loss into a gain.
TEST_F(StockScreens, AChangeIsTypedWithAFinger) {
    for (const QSize size : {QSize(1366, 768), QSize(600, 960)}) {
        // The dialog's flow is started straight on an empty stage, so no page has to be led to it
        // first at either size.
        ShownStage shown(new QWidget, size);
        Flows flows;
        flows.start(adjustStock(shown.stage.content(), desk, *desk.products()->find(u"milk"_s),
                                *desk.storage(u"room"_s)));
        settle();
        // Read anew in each round, because both sizes work on the same office: the first round
        // goes from 0 to -5000, the second from -5000 to -10000.
        const qint64 before = office.level(u"milk"_s, u"room"_s);
        shown.press(u"stock-amount-mode-change"_s);
        shown.press(u"stock-amount-field-keys"_s);
        shown.press(u"stock-amount-take"_s);
        shown.press(u"keypad-5"_s);
        keepPictures(u"adjust-pad-%1"_s.arg(size.width()), shown.stage, shown.theme);
        shown.press(u"number-pad-done"_s);
        EXPECT_EQ(textOf(shown, u"stock-amount-field"_s), u"-5"_s);
        // Opening the pad on -5 and closing it without a key must give -5 back. Losing the sign on
        // the way would turn five pieces taken away into five added.
        shown.press(u"stock-amount-field-keys"_s);
        shown.press(u"number-pad-done"_s);
        EXPECT_EQ(textOf(shown, u"stock-amount-field"_s), u"-5"_s) << "it was only looked at";
        shown.press(u"stock-amount-save"_s);
        EXPECT_EQ(office.level(u"milk"_s, u"room"_s), before - 5000);
    }
}

/// What stands beside the list elsewhere stands in a window here, and lives on there.
TEST_F(StockScreens, AProductsWindowFollowsItsStock) {
    ShownStage shown(new StockPage(desk), {600, 960});
    scanInto(&shown.stage, u"8650001"_s);
    // In the narrow layout the scan may leave milk as a row in the list, and then Return opens it.
    // When the window is there already, the key would go into it, so it is pressed only if needed.
    if (!shown.spot(u"stock-edit-amount"_s)) shown.key(Qt::Key_Return);
    // Its window opens once the list knows that no other good has this code.
    office.clock.advance(1ms);
    settle();
    // The label is looked up at each call and the last of that name is taken, so a label that was
    // replaced in the meantime isn't read by mistake.
    const auto total = [&] {
        return shown.stage.findChildren<Label*>(u"stock-picked-total"_s).back()->text();
    };
    EXPECT_EQ(total(), u"0 ш"_s);
    shown.press(u"stock-edit-amount"_s);
    type(shown, u"stock-amount-field"_s, u"5"_s);
    shown.press(u"stock-amount-save"_s);
    settle();
    EXPECT_EQ(office.level(u"milk"_s, u"room"_s), 5000);
    EXPECT_EQ(total(), u"5 ш"_s);
    // Whatever else is sold meanwhile takes no press away.
    const QPointer<QWidget> button = shown.spot(u"stock-edit-amount"_s).widget;
    office.inventory.addStockMovement(u"rice"_s, u"room"_s, Thousandths(-500), u"Борлуулалт"_s,
                                      MovementSource::order);
    settle();
    EXPECT_TRUE(button);
    keepPictures(u"stock-item"_s, shown.stage, shown.theme);
}

/// Beside the list, too, what is sold of other goods takes no press away, and nothing jumps to its top.
TEST_F(StockScreens, WhatStandsBesideTheListStaysWhileStockMoves) {
    ShownStage shown(new StockPage(desk), {1366, 768});
    scanInto(&shown.stage, u"8650001"_s);
    const QPointer<QWidget> button = shown.spot(u"stock-edit-amount"_s).widget;
    ASSERT_TRUE(button);
    // Pressed and held while stock moves twice. A click needs the press and the release on the
    // same widget, so a button that was rebuilt in between would swallow it.
    QTest::mousePress(button, Qt::LeftButton, {}, button->rect().center());
    // Rice is the product that isn't shown and milk is the one that is. The first movement must
    // leave the panel alone, the second must change its total to 2 without replacing the button.
    for (const QString& item : {u"rice"_s, u"milk"_s}) {
        office.inventory.addStockMovement(item, u"room"_s, Thousandths(2000), u"Тоолсон"_s,
                                          MovementSource::adjustment);
        office.clock.advance(1ms);
        settle();
    }
    ASSERT_TRUE(button);
    EXPECT_EQ(shown.stage.findChildren<Label*>(u"stock-picked-total"_s).back()->text(), u"2 ш"_s);
    QTest::mouseRelease(button, Qt::LeftButton, {}, button->rect().center());
    settle();
    EXPECT_TRUE(shown.spot(u"stock-amount-field"_s)) << "the finger was on the button all the time";
    keepPictures(u"stock-beside"_s, shown.stage, shown.theme);
}

/// A customer wants to pay in the middle of a delivery.
TEST_F(StockScreens, ABegunDeliveryGoesOnLaterOrIsThrownAway) {
    ShownStage shown(new ReceivingPage(desk), {1366, 768});
    // Opens the delivery, scans milk, asks to leave and answers with the given choice. The two
    // calls build on each other: the first keeps one line, and the second opens on that line and
    // throws it away with its own scan.
    const auto leaveBy = [&](const QString& choice) {
        shown.press(u"receiving-new"_s);
        scanInto(&shown.stage, u"8650001"_s);
        shown.press(u"receive-cancel"_s);
        keepPictures(u"receiving-leave"_s, shown.stage, shown.theme);
        shown.press(choice);
        EXPECT_FALSE(shown.spot(u"receive-save"_s)) << choice.toStdString();
    };
    leaveBy(u"receive-later"_s);
    ASSERT_EQ(office.inventory.begunDelivery().lines.size(), 1u);
    leaveBy(u"receive-throw-away"_s);
    EXPECT_TRUE(office.inventory.begunDelivery().lines.empty());
    // The page opens a delivery with no line at all, so the one thrown away isn't kept in the page
    // either.
    shown.press(u"receiving-new"_s);
    EXPECT_FALSE(shown.spot(u"receive-line-0-qty"_s));
}

TEST_F(StockScreens, WhileTheServerIsAskedTheHistoryIsntEmpty) {
    office.inventory.addStockMovement(u"milk"_s, u"room"_s, Thousandths(5000), u"Тоолсон"_s,
                                      MovementSource::adjustment);
    ShownStage shown(new QWidget, {1366, 768});
    // Held before the history is started, so that it meets an unanswered pull. It stays that way
    // until answer.give() below.
    const Pending<Done> answer = PlayedSync::holdPull();
    Flows flows;
    flows.start(showStockHistory(shown.stage.content(), desk, *desk.products()->find(u"milk"_s),
                                 *desk.storage(u"room"_s)));
    settle();
    const auto figures = [&] { return shown.spot(u"action-bar"_s).widget->accessibleName(); };
    // The balance is known without the server, but what came and went isn't yet. A dash says so,
    // where a 0 would be a wrong figure; after the answer the same bar shows +5 and a real 0.
    EXPECT_EQ(figures(), u"Орсон —, Гарсан —, Үлдэгдэл 5 ш"_s);
    keepPictures(u"history-waits"_s, shown.stage, shown.theme);
    answer.give({});
    settle();
    EXPECT_EQ(figures(), u"Орсон +5 ш, Гарсан 0 ш, Үлдэгдэл 5 ш"_s);
}

/// A missing cost shows in its field: nothing moves from its place, and the cursor is there.
TEST_F(StockScreens, ADeliveryLeadsToWhatIsMissing) {
    for (const QSize size : {QSize(1366, 768), QSize(600, 960)}) {
        // A round ends without saving or cancelling, so its two lines are kept. Without this the
        // second size would start with them and not with an empty delivery.
        office.inventory.keepBegunDelivery({});
        ShownStage shown(new ReceivingPage(desk), size);
        shown.press(u"receiving-new"_s);
        for (const QString& code : {u"8650001"_s, u"8650002"_s})
            scanInto(&shown.stage, code);
        // The height of the line is compared before and after the refused save: the fault has to
        // fit into the field as its hint and must not make the line grow under the finger.
        const int before = shown.stage.findChild<QWidget*>(u"receive-line-0"_s)->height();
        shown.press(u"receive-save"_s);
        settle();
        EXPECT_EQ(shown.stage.findChild<QWidget*>(u"receive-line-0"_s)->height(), before);
        // Neither milk nor rice has a cost, and the cursor goes to the first of them.
        auto* cost = shown.stage.findChild<KitTextField*>(u"receive-line-0-cost"_s);
        EXPECT_TRUE(cost->input()->hasFocus());
        EXPECT_EQ(cost->decoration().hint, u"Өртөг?"_s);
        keepPictures(u"delivery-faults-%1"_s.arg(size.width()), shown.stage, shown.theme);
    }
}

TEST_F(StockScreens, ANewTransferShowsWhateverWasSearched) {
    ShownStage shown(new TransfersPage(desk), {1366, 768});
    // A search that fits no transfer would hide the one about to be made. Dispatching has to empty
    // the field, so that the table shows its one row.
    type(shown, u"transfers-search"_s, u"nowhere"_s);
    shown.press(u"transfers-new"_s);
    scanInto(&shown.stage, u"8650001"_s);
    shown.press(u"transfer-to-branch"_s);
    shown.press(u"transfer-to-branch-west"_s);
    shown.press(u"transfer-dispatch"_s);
    ASSERT_EQ(office.inventory.transfers().count(), 1);
    settle();
    EXPECT_EQ(textOf(shown, u"transfers-search"_s), QString());
    EXPECT_EQ(shown.stage.findChild<DataTableView*>()->shownRows().size(), 1);
}

TEST_F(StockScreens, ATransferLeadsToWhatThereIsTooLittleOf) {
    office.blockNegativeStock();
    office.inventory.addStockMovement(u"milk"_s, u"room"_s, Thousandths(10'000), u"Тоолсон"_s,
                                      MovementSource::adjustment);
    ShownStage shown(new TransfersPage(desk), {600, 960});
    shown.press(u"transfers-new"_s);
    for (const QString& code : {u"8650001"_s, u"8650002"_s})
        scanInto(&shown.stage, code);
    type(shown, u"transfer-line-line-1-qty"_s, u"2"_s);
    shown.press(u"transfer-to-branch"_s);
    shown.press(u"transfer-to-branch-west"_s);
    shown.press(u"transfer-dispatch"_s);
    settle();
    EXPECT_EQ(office.inventory.transfers().count(), 0);
    EXPECT_TRUE(shown.stage.findChild<KitTextField*>(u"transfer-line-line-1-qty"_s)->input()->hasFocus());
}

TEST_F(StockScreens, ATransferIsScannedSentAndReceived) {
    ShownStage shown(new TransfersPage(desk), {1366, 768});
    shown.press(u"transfers-new"_s);
    // Scans of the same code gather in one line, so three scans are a quantity of 3 and not three
    // lines.
    for (int i = 0; i < 3; ++i)
        scanInto(&shown.stage, u"8650001"_s);
    EXPECT_EQ(textOf(shown, u"transfer-line-line-0-qty"_s), u"3"_s);
    shown.press(u"transfer-dispatch"_s);
    EXPECT_EQ(office.inventory.transfers().count(), 0) << "no target yet";
    keepPictures(u"transfer-draft"_s, shown.stage, shown.theme);
    shown.press(u"transfer-to-branch"_s);
    shown.press(u"transfer-to-branch-west"_s);
    shown.press(u"transfer-dispatch"_s);
    ASSERT_EQ(office.inventory.transfers().count(), 1);
    // Nothing was in stock and negative levels aren't blocked here, so sending three pieces leaves
    // 0 - 3000.
    EXPECT_EQ(office.level(u"milk"_s, u"room"_s), -3000);
    keepPictures(u"transfers"_s, shown.stage, shown.theme);

    // The same till now stands in the west branch, which makes the transfer it has just sent one
    // that it can receive.
    office.database.put(DevicePolicyRow{.deviceId = u"till"_s, .branchId = u"west"_s});
    settle();
    const QString id = office.inventory.transfers().page(nullptr, 1).at(0).id;
    ASSERT_TRUE(shown.stage.findChild<TransfersPage*>()->findChild<DataTableView*>()->focusRow(id));
    shown.key(Qt::Key_Return);
    EXPECT_EQ(textOf(shown, u"transfer-receive-0-qty"_s), u"3"_s);
    // Three were sent, so four are refused and nothing is booked. Two are accepted: less than was
    // sent may arrive, and only those 2000 reach the shop.
    type(shown, u"transfer-receive-0-qty"_s, u"4"_s);
    shown.press(u"transfer-receive"_s);
    EXPECT_EQ(office.level(u"milk"_s, u"shop"_s), 0) << "more than was sent";
    type(shown, u"transfer-receive-0-qty"_s, u"2"_s);
    // Return in a line is no receipt. Booking takes the button, pressed below.
    shown.key(Qt::Key_Return);
    EXPECT_EQ(office.level(u"milk"_s, u"shop"_s), 0) << "the other lines aren't counted yet";
    keepPictures(u"transfer-receipt"_s, shown.stage, shown.theme);
    shown.press(u"transfer-receive"_s);
    EXPECT_EQ(office.level(u"milk"_s, u"shop"_s), 2000);
}

/// Whoever scans or counts boxes is called away.
TEST_F(StockScreens, WhatIsTypedIntoATransferOutlivesAPause) {
    int locks = 0;
    ShownStage shown(new TransfersPage(desk), {1366, 768});
    IdleLockHolder idle(shown.stage, [&] { ++locks; });
    // The lock is due after five minutes and the clock moves by an hour, so no lock in that time
    // means that the unsent lines hold it back. Once they are dispatched, the same hour does lock.
    idle.setMinutes(5);
    shown.press(u"transfers-new"_s);
    scanInto(&shown.stage, u"8650001"_s);
    office.clock.advance(1h);
    EXPECT_EQ(locks, 0);
    shown.press(u"transfer-to-branch"_s);
    shown.press(u"transfer-to-branch-west"_s);
    shown.press(u"transfer-dispatch"_s);
    office.clock.advance(1h);
    // Reads the count and sets it back to 0 in one go, so the second half starts afresh. More than
    // one lock in an hour is fine, hence greater than and not equal.
    EXPECT_GT(std::exchange(locks, 0), 0);

    office.database.put(DevicePolicyRow{.deviceId = u"till"_s, .branchId = u"west"_s});
    settle();
    const QString id = office.inventory.transfers().page(nullptr, 1).at(0).id;
    ASSERT_TRUE(shown.stage.findChild<DataTableView*>()->focusRow(id));
    shown.key(Qt::Key_Return);
    // A note alone, with no quantity changed, is enough to hold off the lock and to make closing
    // ask.
    type(shown, u"transfer-receive-0-note"_s, u"Torn"_s);
    office.clock.advance(1h);
    EXPECT_EQ(locks, 0);
    shown.press(u"transfer-close"_s);
    EXPECT_TRUE(shown.spot(u"transfer-receive-0-note"_s)) << "it asks first";
}

/// While somebody types on the pad, the product leaves the catalogue, and another till takes in the rest.
TEST_F(StockScreens, ANumberPadOutlivesNothingThatItsLineNeeds) {
    ASSERT_FALSE(office.inventory.transfers().dispatch(
        {.fromStorageId = u"room"_s,
         .toStorageId = u"shop"_s,
         .lines = {{u"milk"_s, Thousandths(5000)}, {u"rice"_s, Thousandths(2500)}}}));
    office.database.put(DevicePolicyRow{.deviceId = u"till"_s, .branchId = u"west"_s});
    settle();
    ShownStage shown(new TransfersPage(desk), {600, 960});
    const QString id = office.inventory.transfers().page(nullptr, 1).at(0).id;
    ASSERT_TRUE(shown.stage.findChild<DataTableView*>()->focusRow(id));
    shown.key(Qt::Key_Return);
    shown.press(u"transfer-receive-1-qty-keys"_s);
    // The product goes while the pad of its line is open. The keys must still reach the field,
    // which ends up with 1.5.
    office.database.run("DELETE FROM mirror_products WHERE id = 'rice'");
    settle();
    for (const char16_t* key : {u"keypad-1", u"number-pad-point", u"keypad-5", u"number-pad-done"})
        shown.press(QString::fromUtf16(key));
    EXPECT_EQ(textOf(shown, u"transfer-receive-1-qty"_s), u"1.5"_s);
    keepPictures(u"transfer-gone"_s, shown.stage, shown.theme, {{600, 960}});
    shown.press(u"transfer-receive-1-qty-keys"_s);
    // Takes in both lines in full through the inventory, past the open page. The transfer is
    // finished then, so the pad and the receive button have to go, and only closing is left.
    EXPECT_FALSE(office.inventory.transfers().receive(
        id, {{u"milk"_s, Thousandths(5000), {}}, {u"rice"_s, Thousandths(2500), {}}}, false));
    settle();
    keepPictures(u"transfer-ended"_s, shown.stage, shown.theme, {{600, 960}});
    EXPECT_FALSE(shown.spot(u"number-pad-done"_s)) << "its line can't be changed any more";
    EXPECT_FALSE(shown.spot(u"transfer-receive"_s));
    EXPECT_TRUE(shown.spot(u"transfer-close"_s));
}

TEST_F(StockScreens, PlacesAreMade) {
    {
        ShownStage shown(new StoragesPage(desk), {1366, 768});
        shown.press(u"storages-new"_s);
        type(shown, u"storage-name"_s, u"Freezer"_s);
        keepPictures(u"storage-editor"_s, shown.stage, shown.theme);
        shown.press(u"record-save"_s);
        // Room and shop are there from the start, and the new place is the third.
        EXPECT_EQ(office.host.answer(StoragesQuery{})->size(), 3u);
        keepPictures(u"storages"_s, shown.stage, shown.theme);
    }
    ShownStage shown(new SuppliersPage(desk), {1366, 768});
    shown.press(u"suppliers-new"_s);
    type(shown, u"supplier-name"_s, u"Suu"_s);
    shown.press(u"supplier-save"_s);
    EXPECT_EQ(office.host.answer(SuppliersQuery{})->size(), 2u);
    keepPictures(u"suppliers"_s, shown.stage, shown.theme);
}

/// Goods of the 23rd are booked on the 23rd, and the cursor waits for the scanner when the day is whole.
TEST_F(StockScreens, ADeliveryIsBookedOnTheDayThatWasTyped) {
    struct Case {
        QString typed;
        /// Invalid: it is asked about, and today's when it is saved as it stands.
        QDate meant;
    };
    const QDate now(2026, 5, 2);
    // Counts the receipts expected so far for each day. The cases without a valid day share the
    // null date as their key and are looked for on today's date.
    std::map<QDate, int> booked;
    const auto booksOn = [&](const Case& each, const QString& end) {
        SCOPED_TRACE((each.typed + u", then "_s + end).toStdString());
        ShownStage shown(new ReceivingPage(desk), {1366, 768});
        shown.press(u"receiving-new"_s);
        scanInto(&shown.stage, u"8650001"_s);
        type(shown, u"receive-line-0-cost"_s, u"100"_s);
        auto* day = shown.stage.findChild<DateField*>(u"receive-day"_s);
        day->setFocus();
        // The keys go to whatever has the focus, and each is settled, because the field may pass
        // the cursor on once the day is whole. A digit that came after that would end up in the
        // code field, which is checked next.
        for (const QChar sign : each.typed) {
            QTest::keyClick(QApplication::focusWidget(), sign.toLatin1());
            settle();
        }
        EXPECT_EQ(textOf(shown, u"receive-code"_s), QString()) << "no digit is left over";
        if (end == u"Enter") shown.key(Qt::Key_Return);
        if (end == u"Tab") shown.key(Qt::Key_Tab);
        if (end == u"a scan") scanInto(&shown.stage, u"8650001"_s);
        shown.press(u"receive-save"_s);
        // A day that isn't valid is refused once, with the cursor and an error in its field. The
        // second press saves all the same and books on today.
        if (!each.meant.isValid()) {
            ASSERT_TRUE(day->hasFocus());
            EXPECT_FALSE(day->error().isEmpty());
            office.clock.advance(1s);
            shown.press(u"receive-save"_s);
        }
        QList<QDate> days;
        // The office keeps the receipts of all rounds, so the number for a day has to go up by one
        // each time: the second round of 2026/04/23 expects 2. Twenty rounds fit into the page of
        // 100.
        for (const GoodsReceipt& receipt : office.inventory.receipts().page(nullptr, 100))
            days << businessDay(receipt.receivedAt);
        EXPECT_EQ(days.count(each.meant.isValid() ? each.meant : now), ++booked[each.meant]);
    };
    // 2026/4/2 could still become 2026/4/21, so its last key can't tell that the day is whole.
    // 2026/05/12 is a real day but lies after today, and 2026/0 is broken off.
    for (const Case& each : {Case{u"2026/04/23"_s, {2026, 4, 23}},
                             {u"2026/4/2"_s, {2026, 4, 2}},
                             {u"4/21"_s, {2026, 4, 21}},
                             {u"2026/05/12"_s, {}},
                             {u"2026/0"_s, {}}}) {
        for (const QString& end : {u"nothing"_s, u"Enter"_s, u"Tab"_s, u"a scan"_s})
            booksOn(each, end);
    }
}

/// A box of 24 of something that the shop didn't have yet, then one of what it has.
TEST_F(StockScreens, ACountBeforeNewGoodsIsTheirs) {
    // The tests that save a new item put a tax category and its rule first; those that only look
    // at its window do without.
    office.database.put(MirrorTaxCategoryRow{u"vat"_s, u"VAT"_s, u"НӨАТ"_s, {}, true});
    office.database.put(taxRuleRow(u"vat"_s, 10, 100));
    addLibraryProduct();
    ShownStage shown(new ReceivingPage(desk), {1366, 768});
    shown.press(u"receiving-new"_s);
    type(shown, u"receive-code"_s, u"24*"_s);
    scanInto(&shown.stage, u"8651182910599"_s);
    shown.press(u"receive-new-item"_s);
    EXPECT_EQ(textOf(shown, u"new-item-name"_s), u"Элсэн чихэр 1 кг"_s);
    EXPECT_EQ(shown.stage.findChild<SelectField*>(u"new-item-category"_s)->text(), u"Хүнсний бараа"_s);
    keepPictures(u"new-item"_s, shown.stage, shown.theme);
    QTest::keyClicks(QApplication::focusWidget(), u"3000"_s);
    EXPECT_EQ(textOf(shown, u"new-item-cost"_s), u"3 000"_s) << "the cursor is there";
    type(shown, u"new-item-price"_s, u"3900"_s);
    shown.press(u"new-item-save"_s);
    EXPECT_EQ(textOf(shown, u"receive-line-0-qty"_s), u"24"_s);
    scanInto(&shown.stage, u"8650001"_s);
    EXPECT_EQ(textOf(shown, u"receive-line-1-qty"_s), u"1"_s);
    // The library's shelf has become a category of the shop's own along with the item.
    const auto& categories = *office.host.answer(CatalogCategoriesQuery{});
    ASSERT_EQ(categories.size(), 1u);
    EXPECT_EQ(categories[0].name, u"Хүнсний бараа"_s);
}

/// The second thing from a shelf: its category is there, stands in the list once, and nobody has to take it.
TEST_F(StockScreens, NewGoodsAreInTheLibrarysCategoryUnlessSomebodySaysNo) {
    office.database.put(MirrorTaxCategoryRow{u"vat"_s, u"VAT"_s, u"НӨАТ"_s, {}, true});
    office.database.put(taxRuleRow(u"vat"_s, 10, 100));
    office.database.put(
        MirrorProductCategoryRow{.id = u"food"_s, .name = u"Хүнсний бараа"_s, .active = true});
    addLibraryProduct();
    ShownStage shown(new ReceivingPage(desk), {1366, 768});
    shown.press(u"receiving-new"_s);
    scanInto(&shown.stage, u"8651182910599"_s);
    shown.press(u"receive-new-item"_s);
    const auto* category = shown.stage.findChild<SelectField*>(u"new-item-category"_s);
    EXPECT_EQ(category->text(), u"Хүнсний бараа"_s);
    shown.press(u"new-item-category"_s);
    // The shop's own category is listed by its id. A row under the shelf's name as well would
    // offer the same category twice.
    EXPECT_TRUE(shown.spot(u"picker-row-food"_s));
    EXPECT_FALSE(shown.spot(u"picker-row-Хүнсний бараа"_s));
    // Choosing "Сонгоогүй" must win over the library's proposal: the saved product has no category
    // at all.
    shown.press(u"picker-row-Сонгоогүй"_s);
    EXPECT_EQ(category->text(), u"Сонгоогүй"_s);
    type(shown, u"new-item-cost"_s, u"900"_s);
    type(shown, u"new-item-price"_s, u"1500"_s);
    shown.press(u"new-item-save"_s);
    const auto made = office.host.answer(CatalogProductsQuery{})->withCode(u"8651182910599"_s);
    ASSERT_EQ(made.size(), 1u);
    EXPECT_EQ(made.front()->categoryId, std::nullopt);
}

/// Quick hands: the next thing is scanned while the window of the last one is open.
TEST_F(StockScreens, ALibrarysNameGoesWithItsCode) {
    addLibraryProduct();
    office.database.put(ProductLibraryRow{.barcode = u"8651111111118"_s, .name = u"Давс 1 кг"_s});
    ShownStage shown(new ReceivingPage(desk), {1366, 768});
    shown.press(u"receiving-new"_s);
    scanInto(&shown.stage, u"8651182910599"_s);
    shown.press(u"receive-new-item"_s);
    // The window takes the new code, and the name has to change with it, or salt would be saved as
    // sugar. Once a name has been typed, a further scan leaves it alone.
    scanInto(&shown.stage, u"8651111111118"_s);
    EXPECT_EQ(textOf(shown, u"new-item-barcode"_s), u"8651111111118"_s);
    EXPECT_EQ(textOf(shown, u"new-item-name"_s), u"Давс 1 кг"_s);
    type(shown, u"new-item-name"_s, u"Salt"_s);
    scanInto(&shown.stage, u"8651182910599"_s);
    EXPECT_EQ(textOf(shown, u"new-item-name"_s), u"Salt"_s) << "somebody typed it";
}

/// Who has searched for it by its name has typed the name.
TEST_F(StockScreens, NewGoodsBeginWithWhatWasSoughtInVain) {
    ShownStage shown(new ReceivingPage(desk), {1366, 768});
    shown.press(u"receiving-new"_s);
    // This is no barcode, so it goes into the name and the barcode stays empty.
    type(shown, u"receive-code"_s, u"Pepsi"_s);
    shown.press(u"receive-new-item"_s);
    EXPECT_EQ(textOf(shown, u"new-item-name"_s), u"Pepsi"_s);
    EXPECT_EQ(textOf(shown, u"new-item-barcode"_s), QString());
}

/// Nothing can put a booked cost right.
TEST_F(StockScreens, ACostWithANoughtTooManyIsAskedAbout) {
    MirrorProductRow milk = *office.database.find<MirrorProductRow>(u"milk"_s);
    // The price gives the cost something to be measured against: 18000 is more than six times 2800
    // and is asked about, while 1800 lies below it and is booked without a question.
    milk.priceAmount = 2800;
    office.database.put(milk);
    ShownStage shown(new ReceivingPage(desk), {1366, 768});
    shown.press(u"receiving-new"_s);
    scanInto(&shown.stage, u"8650001"_s);
    type(shown, u"receive-line-0-cost"_s, u"18000"_s);
    shown.press(u"receive-save"_s);
    ASSERT_TRUE(shown.spot(u"question-yes"_s));
    keepPictures(u"delivery-odd-cost"_s, shown.stage, shown.theme);
    shown.press(u"question-no"_s);
    EXPECT_EQ(office.inventory.receipts().count(), 0);
    EXPECT_TRUE(shown.stage.findChild<KitTextField*>(u"receive-line-0-cost"_s)->input()->hasFocus());
    // Typed without selecting anything first: the field must have come back with its old figure
    // selected, or the digits would be added to 18000.
    QTest::keyClicks(QApplication::focusWidget(), u"1800"_s);
    shown.press(u"receive-save"_s);
    EXPECT_EQ(office.inventory.receipts().count(), 1);
    EXPECT_EQ(office.host.answer(CatalogProductsQuery{})->find(u"milk"_s)->cost, Tugriks(1800));
}

}  // namespace
}  // namespace zeq

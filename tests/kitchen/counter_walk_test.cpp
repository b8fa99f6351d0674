/*
 * Drives the till's window with taps, keys and scans through selling at a counter, from the first
 * dish to the number called out to the customer. The fixture gives its printers folders of their
 * names, so a file in such a folder is a printed page and a removed folder is a printer that
 * fails. Tests act on widgets by their keys and then compare the screen with the open order and
 * with answers from the till's host. Printing goes on behind the sale, so a test has to wait with
 * until or settle before it looks at the result.
 */
#include "app/admin/branch_office.h"
#include "app/core/clock.h"
#include "app/core/open_page.h"
#include "app/core/text.h"
#include "app/database/rows/kitchen.h"
#include "app/drawer/drawer_module.h"
#include "app/kitchen/kitchen.h"
#include "app/kitchen/order_numbers.h"
#include "app/printing/hardware_module.h"
#include "app/shell/ui/till_pages.h"
#include "tests/sale/ui/selling_window.h"

namespace zeq {
namespace {

/// Somebody who takes orders at a café's counter, with a kitchen behind.
class CounterWalk : public SellingWindow {
  protected:
    void SetUp() override {
        SellingWindow::SetUp();
        for (const auto& [name, role] : {std::pair{u"Гал тогоо"_s, PrinterRole::kitchen},
                                         {u"Бар"_s, PrinterRole::kitchen},
                                         {u"Касс"_s, PrinterRole::receipt}}) {
            // The folder is what makes the printer work: printed() lists the files in it, and
            // tests remove it to let tickets fail.
            QDir(folder.path()).mkpath(u"printers/"_s + name);
            till->devices().hardware().putPrinter(
                {.id = name, .name = name, .role = role, .connection = SystemPrinter{name}});
        }
        till->drawer().openDay(Tugriks(50'000));
        // With the counter as the sole sale mode, the sell menu opens straight on the counter's
        // order. Tests that set two modes tap a "sell-mode-" button to choose one.
        till->branches().setSaleModes(till->host().answer(CurrentBranchQuery{})->id, {SaleMode::counter});
        till->host().write(OpenMenuChange{{}, u"sell"_s});
        settle();
    }
    void addPages() override { addTillPages(*till, theme, preferences); }

    QStringList printed(const QString& printer) {
        return QDir(folder.filePath(u"printers/"_s + printer)).entryList(QDir::Files);
    }
    // The settle behind the wait lets the events that came with the widget run out, so that the
    // next key or tap meets a finished screen.
    void waitToSee(const QString& key) {
        until([&] { return shows(key); });
        settle();
    }
    // The tile's key ends in the product's id, which sampleId derives from the name, so the name
    // has to be spelled as in the sample data.
    void dish(const QString& name) { tap(u"counter-dish-"_s + sampleId(u"product-"_s + name)); }
    /// The day's first sale: the till asks for its branch.
    void pay() {
        // Fits one call per test: it waits for the branch question that comes with the first sale
        // of the day. Each dialog has to be there before the next key is sent, or the key would go
        // to the screen below it.
        key(Qt::Key_F12);
        waitToSee(u"confirm-shop"_s);
        key(Qt::Key_Return);
        waitToSee(u"sell-payment-dialog"_s);
        type(u"99000"_s);
        key(Qt::Key_Return);
        waitToSee(u"sale-result"_s);
    }
};

TEST_F(CounterWalk, FromTheOrderToTheCustomer) {
    ASSERT_TRUE(shows(u"counter-order"_s));
    picture(u"counter-empty"_s, allShapes());
    const auto& menu = *till->host().answer(CatalogProductsQuery{});
    const KitchenStations& stations = *till->host().answer(KitchenStationsQuery{});
    int taken = 0;
    for (const Product& product : menu) {
        // Takes the first two products that have a station and a tile in sight. Without a station
        // no ticket would be printed, and the wait for a kitchen page further down would never
        // end.
        if (stations.of(product).isEmpty() || !shows(u"counter-dish-"_s + product.id) || taken == 2) continue;
        tap(u"counter-dish-"_s + product.id);
        ++taken;
    }
    ASSERT_EQ(order()->lines.size(), 2u);
    // A remark goes to the line added last, hence lines.back() below.
    tap(u"counter-note-1"_s);
    EXPECT_EQ(order()->lines.back().note, u"Халуун"_s);
    tap(u"counter-away"_s);
    picture(u"counter-order"_s, allShapes());
    // Set anew because picture takes sizes of its own; the same is done after the next two
    // pictures.
    window->resize(600, 960);
    settle();
    tap(u"sell-show-order"_s);
    EXPECT_FALSE(shows(u"counter-menu"_s)) << "on tall windows the order takes the menu's place";
    picture(u"counter-ticket"_s, {{600, 960}});
    window->resize(600, 960);
    settle();
    tap(u"counter-show-menu"_s);
    EXPECT_TRUE(shows(u"counter-menu"_s));
    window->resize(1366, 768);
    settle();

    // F8 merely asks whether to clear the order. Escape declines, so both lines must still be
    // there to be paid.
    key(Qt::Key_F8);
    waitToSee(u"sell-clear-question"_s);
    key(Qt::Key_Escape);
    ASSERT_EQ(order()->lines.size(), 2u);
    pay();
    picture(u"counter-paid"_s);
    const auto& active = till->host().answer(ActiveOrderNumbersQuery{});
    ASSERT_EQ(active->size(), 1u);
    EXPECT_TRUE(active->front().takeAway);
    // Which of the two stations cooks the chosen dishes depends on the sample menu, so a page at
    // either will do.
    until([&] { return !printed(u"Бар"_s).isEmpty() || !printed(u"Гал тогоо"_s).isEmpty(); });
    tap(u"sale-next"_s);
    EXPECT_FALSE(shows(u"sale-result"_s));

    tap(u"counter-numbers"_s);
    // Kept as a string, since the entry leaves the active numbers with the second tap and front()
    // could no longer be asked.
    const QString number = u"counter-number-"_s + active->front().id;
    picture(u"counter-board"_s, allShapes());
    // The first tap calls the number out as ready, the second hands the order over and takes it
    // off the board.
    tap(number);
    EXPECT_EQ(*till->host().answer(ReadyNumberLabelsQuery{}), QStringList{u"1"_s});
    picture(u"counter-board-ready"_s);
    tap(number);
    EXPECT_FALSE(shows(number));
    tap(u"counter-back"_s);
    EXPECT_TRUE(shows(u"counter-order"_s));
    // Opened a second time to show that Escape leads back to the order just as the button does.
    tap(u"counter-numbers"_s);
    key(Qt::Key_Escape);
    EXPECT_TRUE(shows(u"counter-order"_s));
}

TEST_F(CounterWalk, WhoeverHasWaitedLongestStaysInReach) {
    // The age follows from the number: 1 is 59 seconds old, 30 is 30 seconds old, and 31, put
    // later, is 29 seconds old. A higher number is thus always the newer one.
    const auto put = [&](qint64 number) {
        till->database().put(MirrorOrderNumberRow{.id = u"n%1"_s.arg(number),
                                                  .branchId = till->host().answer(CurrentBranchQuery{})->id,
                                                  .number = number,
                                                  .businessDate = dayText(today()),
                                                  .dine = u"here"_s,
                                                  .state = u"preparing"_s,
                                                  .createdAt = now() - (60 - number) * 1s});
    };
    for (qint64 number = 1; number <= 30; ++number)
        put(number);
    tap(u"counter-numbers"_s);
    picture(u"counter-board-full"_s, allShapes());
    // A widget that is scrolled half out of view still exists, so its whole box has to lie within
    // the visible region.
    const auto isInSight = [this](const QString& key) {
        const Spot shown = spot(key);
        return shown && shown.widget->visibleRegion().boundingRect().contains(shown.box());
    };
    // Both ends of the queue must be visible at once, though thirty numbers are waiting: the
    // oldest and the newest.
    EXPECT_TRUE(isInSight(u"counter-number-n1"_s));
    EXPECT_TRUE(isInSight(u"counter-number-n30"_s)) << "the newest stands first";
    // The finger is on its way when the next one comes.
    const Spot meant = spot(u"counter-number-n30"_s);
    // The place is taken before number 31 arrives and clicked afterwards. Were the board to move
    // its tiles at once, 31 would slip under the finger and the wrong guest would be called.
    const QPoint place = meant.box().center();
    put(31);
    settle();
    QTest::mouseClick(meant.widget, Qt::LeftButton, {}, place);
    settle();
    const auto& active = *till->host().answer(ActiveOrderNumbersQuery{});
    // Compares both ways: n30 has to be ready, and any other number that is ready fails the test
    // as well.
    for (const OrderNumber& number : active)
        EXPECT_EQ(number.state == OrderNumberState::ready, number.id == u"n30") << number.number;
}

TEST_F(CounterWalk, ACountBeforeACodeCounts) {
    // The typed "3*" multiplies the next scan, giving 3,000 thousandths. The scan after it adds a
    // single piece, so the line ends at 4,000 and not at 6,000.
    type(u"3*"_s);
    scan(codeOf(u"Багет"_s));
    ASSERT_EQ(order()->lines.size(), 1u);
    EXPECT_EQ(order()->lines.front().quantity, Thousandths(3'000));
    scan(codeOf(u"Багет"_s));
    EXPECT_EQ(order()->lines.front().quantity, Thousandths(4'000)) << "it counts once";

    // What is typed behind an order isn't the next one's.
    type(u"5*"_s);
    // F4 puts the order aside and leaves an empty one. The "5*" typed before it has to go as well,
    // or the next scan would count 5,000 instead of 1,000.
    key(Qt::Key_F4);
    ASSERT_TRUE(order()->lines.empty());
    scan(codeOf(u"Багет"_s));
    EXPECT_EQ(order()->lines.front().quantity, Thousandths(1'000));
}

TEST_F(CounterWalk, AnOrderIsPutAsideAndTakenUp) {
    dish(u"Латте"_s);
    tap(u"counter-away"_s);
    key(Qt::Key_F4);
    EXPECT_TRUE(order()->lines.empty());
    picture(u"counter-held"_s, allShapes());
    // F6 offers the orders put aside and Return takes up the one there is. Its mark for taking
    // away has to come back together with its line.
    key(Qt::Key_F6);
    key(Qt::Key_Return);
    EXPECT_EQ(order()->lines.size(), 1u);
    EXPECT_TRUE(till->host().answer(CounterScreenState{})->takeAway);
}

TEST_F(CounterWalk, TheSumStaysWholeWhateverWasOrdered) {
    for (const char16_t* name : {u"Латте", u"Мокка", u"Капучино", u"Эспрессо", u"Кортадо"})
        dish(QString::fromUtf16(name));
    // Large text and a narrower window both take room from the order's column, so the pay button
    // is checked in all four combinations.
    for (const double textScale : {1.0, 1.5}) {
        preferences.set({textScale, true});
        for (const QSize size : {QSize(1366, 768), QSize(1024, 768)}) {
            window->resize(size);
            settle();
            QWidget* pay = spot(u"sell-pay"_s).widget;
            ASSERT_TRUE(pay);
            // An equal visible region means that nothing cuts the button off; the minimum height
            // below means that its text isn't squeezed either.
            EXPECT_EQ(pay->visibleRegion().boundingRect(), pay->rect()) << size.width() << ' ' << textScale;
            EXPECT_GE(pay->height(), pay->minimumSizeHint().height()) << size.width() << ' ' << textScale;
        }
    }
    picture(u"counter-five"_s, {{1366, 768}, {1024, 768}}, 1.5);
}

/// A slip of the finger is taken out; the remark is for the drink before it.
TEST_F(CounterWalk, TheLastLineIsTheCurrentOneBehindThatWhichGoes) {
    dish(u"Латте"_s);
    dish(u"Мокка"_s);
    // Mokka was ordered once, so one less removes its line. The remark tapped next must then reach
    // the Latte, now the last line, and not the one that has gone.
    tap(u"sell-line-"_s + product(u"Мокка"_s)->id + u"-count-less"_s);
    tap(u"counter-note-0"_s);
    ASSERT_EQ(order()->lines.size(), 1u);
    EXPECT_EQ(order()->lines.front().note, u"Сүүгүй"_s);
}

/// "Элсэн чихэргүй" goes on in a second line.
TEST_F(CounterWalk, EachRemarkForAChosenDishCanBePressed) {
    // The number passed in appears just in the failure message: a window's width in the first
    // loop, a remark's index in the second. ASSERT_TRUE leaves the lambda alone, so the calling
    // loop goes on after a missing chip.
    const auto expectAll = [this](int place) {
        for (const auto* remark :
             {u"counter-note-0", u"counter-note-1", u"counter-note-2", u"counter-note-3"}) {
            const QWidget* chip = spot(QString::fromUtf16(remark)).widget;
            ASSERT_TRUE(chip);
            EXPECT_EQ(chip->visibleRegion().boundingRect(), chip->rect()) << place;
        }
    };
    dish(u"Латте"_s);
    for (const int width : {900, 1024, 1366, 1920}) {
        window->resize(width, 768);
        settle();
        expectAll(width);
    }
    // For one of two cups: the words grow, and go on in further lines.
    dish(u"Латте"_s);
    // With two cups in the line, each remark is for one of them and is added as "1 × …". The note
    // grows with each tap, so the chips are checked again every time.
    for (int remark = 0; remark < 4; ++remark) {
        tap(u"counter-note-%1"_s.arg(remark));
        expectAll(remark);
    }
    picture(u"counter-remarks"_s, allShapes());
    EXPECT_EQ(order()->lines.front().note, u"1 × Сүүгүй, 1 × Халуун, 1 × Том, 1 × Элсэн чихэргүй"_s);
}

TEST_F(CounterWalk, ATicketThatNobodyGotIsSeenInTallWindows) {
    QDir(folder.filePath(u"printers/Бар"_s)).removeRecursively();
    window->resize(600, 960);
    settle();
    dish(u"Латте"_s);
    pay();
    tap(u"sale-next"_s);
    const auto& dispatch = till->host().answer(KitchenDispatchQuery{});
    // Not being busy is also true before the sending has begun, so an entry has to be there as
    // well. The answer is held by reference and shows the current state on every pass.
    until([&] { return !dispatch->busy && !dispatch->entries.empty(); });
    settle();
    picture(u"counter-no-paper"_s, {{600, 960}});
    window->resize(600, 960);
    settle();
    EXPECT_TRUE(shows(u"kitchen-reprint-"_s + QString::number(dispatch->entries.back().number)));
}

TEST_F(CounterWalk, APrinterThatWasAwayForAnHourPrintsAllAtOnePress) {
    const QString bar = folder.filePath(u"printers/Бар"_s);
    QDir(bar).removeRecursively();
    dish(u"Латте"_s);
    // The commands go straight to the host, without forty sales on the screen. Waiting for each
    // one lets the tickets fail in order.
    for (int sale = 1; sale <= 40; ++sale) {
        SendCounterOrderToKitchenCommand tickets{{}, u"№%1"_s.arg(sale), u"Энд идэх"_s, this->order()->lines};
        waitFor(till->host().carryOut(std::move(tickets)));
    }
    settle();
    picture(u"counter-many-tickets"_s, {{1366, 768}, {600, 960}});
    const auto& dispatch = till->host().answer(KitchenDispatchQuery{});
    const QString first = QString::number(dispatch->entries.front().number);
    // The failed tickets share one notice, known by the number of the first entry; the last one
    // gets none of its own.
    EXPECT_FALSE(shows(u"kitchen-notice-"_s + QString::number(dispatch->entries.back().number)));
    tap(u"kitchen-dismiss-"_s + first);
    ASSERT_TRUE(shows(u"kitchen-dismiss-question"_s))
        << "a finger that slipped would leave forty guests hungry";
    // Escape keeps the tickets. The folder is made again before the reprint, or all forty would
    // fail once more.
    key(Qt::Key_Escape);
    QDir().mkpath(bar);
    tap(u"kitchen-reprint-"_s + first);
    until([&] { return !dispatch->repeats; });
    settle();
    EXPECT_EQ(printed(u"Бар"_s).size(), 40);
    EXPECT_FALSE(shows(u"kitchen-notice-"_s + first));
}

TEST_F(CounterWalk, ANewStationsPrinterLeadsToItsDishes) {
    // The new station shares the bar's system printer, so it could print, but no dish has a route
    // to "Грилл" yet. That is what the notice is about.
    till->devices().hardware().putPrinter({.id = u"grill"_s,
                                           .name = u"Грилл"_s,
                                           .role = PrinterRole::kitchen,
                                           .connection = SystemPrinter{u"Бар"_s}});
    // Saves the printer unchanged, waits for the notice and presses what it offers. Where this
    // leads depends on the branch's sale modes, hence the two calls.
    const auto follow = [this] {
        till->host().write(OpenMenuChange{{}, u"settings.hardware"_s});
        settle();
        tap(u"printer-row-grill"_s);
        waitToSee(u"printer-save"_s);
        tap(u"printer-save"_s);
        waitToSee(u"toast-printer-without-dishes"_s);
        QTest::qWait(600);  // a notice can be pressed once it has been seen
        tap(u"message-offer"_s);
    };
    follow();
    waitToSee(u"kitchen-routes"_s);
    EXPECT_FALSE(shows(u"toast-printer-without-dishes"_s)) << "what it asked for stands there";
    // A new business sells at the register alone, where no dish is printed.
    till->database().run("UPDATE mirror_branches SET sales_channels = '[\"register\"]'");
    follow();
    waitToSee(u"channels-save"_s);
    // The way goes on from there.
    tap(u"business-type-counter"_s);
    tap(u"channels-save"_s);
    waitToSee(u"toast-printer-without-dishes"_s);
    picture(u"counter-without-dishes"_s);
    QTest::qWait(600);
    tap(u"message-offer"_s);
    waitToSee(u"kitchen-routes"_s);
}

TEST_F(CounterWalk, FoodToTakeAwayAtTheRegisterLeadsToTheWayThatIsCooked) {
    const QString branch = till->host().answer(CurrentBranchQuery{})->id;
    till->branches().setSaleModes(branch, {SaleMode::registerSale, SaleMode::table});
    settle();
    tap(u"sell-mode-register"_s);
    scan(codeOf(u"Багет"_s));
    EXPECT_FALSE(shows(u"sell-uncooked"_s)) << "bread is cooked nowhere";
    // The Latte is added to the order itself, not through a tile or a code, so the hint has to
    // follow the order and not the way a product came into it.
    editOrder(order(), addProductToOrder, *product(u"Латте"_s));
    settle();
    ASSERT_TRUE(shows(u"sell-uncooked"_s));
    picture(u"register-uncooked"_s, allShapes());
    // The button opens the page with the sale modes; the choice is still to be saved there.
    tap(u"sell-uncooked-switch-on"_s);
    EXPECT_TRUE(shows(u"channels-save"_s));
}

TEST_F(CounterWalk, AnOrderThatAPowerCutInterruptedStandsWhereItWasTaken) {
    const QString branch = till->host().answer(CurrentBranchQuery{})->id;
    till->branches().setSaleModes(branch, {SaleMode::table, SaleMode::counter});
    settle();
    tap(u"sell-mode-counter"_s);
    dish(u"Латте"_s);
    // The order has to come back from what was stored, and the screen has to be the counter's
    // although tables stand first in the list of modes.
    restart();
    EXPECT_TRUE(shows(u"counter-order"_s)) << "a café that has tables, too, but no register";
    EXPECT_EQ(order()->lines.size(), 1u);
    EXPECT_FALSE(shows(u"counter-afterwards"_s)) << "its lines need the room";
}

TEST_F(CounterWalk, WhoHasPaidIsCalledAfterTheDayWasClosed) {
    dish(u"Латте"_s);
    pay();
    key(Qt::Key_Return);
    // The number becomes active behind the sale, so the day is closed only after it is there.
    until([&] { return !till->host().answer(ActiveOrderNumbersQuery{})->empty(); });
    DrawerDayClose close = till->drawer().closeOf({});
    close.reason = u"Бусад"_s;
    // closeDay gives back something when it refuses; an empty result means that the day is closed.
    ASSERT_FALSE(till->drawer().closeDay(close));
    waitToSee(u"sell-day-not-open"_s);
    tap(u"sell-numbers"_s);
    ASSERT_TRUE(shows(u"counter-board"_s));
    // Back has to lead to the screen it came from, which now says that the day isn't open.
    tap(u"counter-back"_s);
    EXPECT_TRUE(shows(u"sell-day-not-open"_s)) << "nothing is sold";
}

}  // namespace
}  // namespace zeq

/*
 * Drives the whole till window on the virtual screen with clicks, keys and scans, and checks the
 * pixels as well as what the till has stored. RealTill prepares a joined till with a printer and
 * an open day, then puts the window on the screen. Tests act mostly through screen and read the
 * result from till, the order or the window. Input takes effect through the event loop, so a step
 * waits for its result before the next one builds on it.
 */
#include <gtest/gtest.h>

#include <QDir>
#include <ctime>

#include "app/checkout/checkout.h"
#include "app/checkout/sale_history.h"
#include "app/core/open_page.h"
#include "app/database/database.h"
#include "app/drawer/drawer.h"
#include "app/drawer/drawer_module.h"
#include "app/kit/fields/kit_text_field.h"
#include "app/printing/hardware_module.h"
#include "app/shell/ui/till_pages.h"
#include "app/shell/ui/till_window.h"
#include "tests/checkout/joined_till.h"
#include "tests/window/real_window.h"

namespace zeq {
namespace {

/// The till's own window, as it stands on the counter.
class RealTill : public JoinedTill {
  protected:
    void SetUp() override {
        JoinedTill::SetUp();
        QDir(folder.path()).mkpath(u"printers/bills"_s);
        till->devices().hardware().putPrinter(
            {.id = u"bills"_s, .name = u"Касс"_s, .connection = SystemPrinter{u"bills"_s}});
        till->drawer().openDay(Tugriks(50'000));
        window = std::make_unique<TillWindow>(*till, theme, preferences);
        window->resize(1366, 768);
        // Comes last: the constructor shows the window and waits until it is active and still, so
        // it needs its pages and size.
        screen.emplace(*window);
    }
    // screen only refers to the window, so nothing may use it after this.
    void TearDown() override { window.reset(); }
    void addPages() override { addTillPages(*till, theme, preferences); }

    QString codeOf(const char16_t* name) {
        for (const Product& product : *till->host().answer(CatalogProductsQuery{})) {
            if (product.name == QStringView(name)) return product.barcodes.front();
        }
        // An unknown name gives an empty code, which a scan would play as a lone Enter.
        return {};
    }
    size_t lines() { return order()->lines.size(); }

    Theme theme;
    Observable<DisplayPreferences> preferences;
    std::unique_ptr<TillWindow> window;
    std::optional<OnScreen> screen;
};

/// Milliseconds of work while so many pass.
double workOf(int milliseconds) {
    // clock() counts the processor time of the process, not the time that passes. An idle wait of
    // 150 ms costs almost nothing, while qWait still lets timers and motions run.
    const std::clock_t before = std::clock();
    QTest::qWait(milliseconds);
    return 1000.0 * double(std::clock() - before) / CLOCKS_PER_SEC;
}

/// Every third page, from this one on.
class PagesOfARealTill : public RealTill, public testing::WithParamInterface<int> {};
// The parameters 0, 1 and 2 are starting places: 0 takes pages 0, 3, 6 and so on, so together the
// three runs cover each page once.
INSTANTIATE_TEST_SUITE_P(, PagesOfARealTill, testing::Range(0, 3));

TEST_P(PagesOfARealTill, ShowWhatTheyPaintedAndThenSleep) {
    till->database().run("UPDATE mirror_branches SET sales_channels = ?",
                         uR"(["register","table","counter","booking"])"_s);
    auto pages = till->host().pages();
    std::erase_if(pages, [](const ModulePage* page) {
        return !menuPage(page->id) && page->id != u"sell" && page->id != u"drawer";
    });
    // Without this, a filter that drops too much would leave the loop little to check, and the
    // test would still pass.
    ASSERT_GT(pages.size(), 30U);
    for (size_t i = size_t(GetParam()); i < pages.size(); i += 3) {
        const ModulePage* page = pages[i];
        till->host().write(OpenMenuChange{{}, page->id});
        screen->afterMotions();
        // On a busy machine a motion may take its time to begin.
        until([&] { return screen->difference(2) < 0.0001; }, page->id);
        // What a server answers may come late; a blinking caret takes less than the limit, any motion more.
        double least = 1000;
        // One quiet round is enough: less than 15 ms of work in 150 ms. It gives up after ten
        // rounds, about 1.5 seconds.
        for (int round = 0; round < 10 && least >= 15; ++round)
            least = std::min(least, workOf(150));
        EXPECT_LT(least, 15) << page->id.toStdString() << " works while nobody touches it";
    }
}

TEST_F(RealTill, TheNextKeysBelongToThePageThatWasOpenedByKeys) {
    screen->click(u"menu-catalog"_s);
    screen->afterMotions();
    OnScreen::press(u"Tab"_s);
    OnScreen::press(u"Return"_s);
    screen->afterMotions();
    QTest::qWait(500);
    OnScreen::press(u"Return"_s);
    OnScreen::type(u"ba"_s);
    const auto* search = dynamic_cast<KitTextField*>(screen->spot(u"items-search"_s).widget);
    ASSERT_TRUE(search);
    until([&] { return search->text() == u"ba"_s; });
    // Escape gives the search up, and the page only after it.
    OnScreen::press(u"Escape"_s);
    EXPECT_EQ(search->text(), QString());
    EXPECT_TRUE(search->isVisible());
    OnScreen::press(u"Escape"_s);
    // search is still read here, so leaving the page must hide the field, not delete it.
    EXPECT_FALSE(search->isVisible());
}

TEST_F(RealTill, TheFourthDigitSignsInAndAnEnterBehindItDoesNothingMore) {
    // Without an open day, signing in leads to the drawer's opening, where a stray Enter could
    // open the day.
    till->database().run("DELETE FROM local_drawer_days");
    till->lock();
    until([&] { return bool(screen->spot(u"person-pin"_s)); });
    screen->afterMotions();
    // A single xdotool run sends the PIN and Return, so the test doesn't wait between the fourth
    // digit and the Enter.
    OnScreen::input(
        {u"type"_s, u"--delay"_s, u"90"_s, u"--args"_s, u"1"_s, u"2222"_s, u"key"_s, u"Return"_s});
    until([&] { return bool(screen->spot(u"drawer-open"_s)); });
    screen->afterMotions();
    EXPECT_FALSE(till->drawer().state()->openDay);
}

TEST_F(RealTill, SellsToTheNextCustomerBeforeTheFirstHasLeft) {
    screen->click(u"menu-sell"_s);
    screen->afterMotions();
    OnScreen::scan({codeOf(u"Багет"), codeOf(u"Круассан")});
    until([&] { return lines() == 2; });
    OnScreen::press(u"F12"_s);
    until([&] { return bool(screen->spot(u"confirm-shop"_s)); });
    screen->afterMotions();
    OnScreen::press(u"Return"_s);
    until([&] { return bool(screen->spot(u"sell-payment-dialog"_s)); });
    screen->afterMotions();
    // Cash takes the whole amount.
    screen->click(u"payment-full-"_s + tender(PaymentKind::cash, {}).methodId);
    // Who presses twice pays once.
    OnScreen::input({u"key"_s, u"--repeat"_s, u"2"_s, u"--repeat-delay"_s, u"150"_s, u"Return"_s});
    until([&] { return SaleHistory(till->database()).count() == 1; });
    // Scanned as soon as the sale is stored, without waiting for motions. One line means a new
    // order; in the old one it would be added to the first two.
    OnScreen::scan({codeOf(u"Багет")});
    until([&] { return lines() == 1; });
    screen->afterMotions();
    EXPECT_EQ(lines(), 1U);
    EXPECT_EQ(SaleHistory(till->database()).count(), 1);
}

TEST_F(RealTill, ASlipDoesNotShutTheTillInFrontOfAQueue) {
    screen->click(u"menu-sell"_s);
    screen->afterMotions();
    OnScreen::scan({codeOf(u"Багет")});
    until([&] { return lines() == 1; });
    for (const QString& answer : {u"question-no"_s, u"question-yes"_s}) {
        // Closing is refused in both rounds, since the question comes first. After no, the order
        // is still there and the next close() asks again; after yes, the window closes later by
        // itself.
        EXPECT_FALSE(window->close());
        until([&] { return bool(screen->spot(answer)); });
        screen->afterMotions();
        EXPECT_TRUE(window->isVisible());
        screen->click(answer);
        screen->afterMotions();
    }
    until([&] { return !window->isVisible(); });
}

TEST_F(RealTill, ClosesOnceTheSaleIsKeptAndStaysWhenItIsRefused) {
    // A reference, so that set() reaches the state that the window follows; no real sale is made.
    auto& sale = till->host().answer(LastSaleState{});
    sale.set({.stage = LastSaleStatus::keeping});
    EXPECT_FALSE(window->close());
    // Back to the default state, the waiting close is dropped. In the second round posted carries
    // it out, without another close().
    sale.set({});
    QTest::qWait(300);
    EXPECT_TRUE(window->isVisible());
    sale.set({.stage = LastSaleStatus::keeping});
    EXPECT_FALSE(window->close());
    QTest::qWait(300);
    EXPECT_TRUE(window->isVisible());
    sale.set({.stage = LastSaleStatus::posted});
    until([&] { return !window->isVisible(); });
}

}  // namespace
}  // namespace zeq

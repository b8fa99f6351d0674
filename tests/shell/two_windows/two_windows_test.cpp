#include <gtest/gtest.h>

#include <QApplication>
#include <QTemporaryDir>
#include <QWindow>

#include "app/core/literals.h"
#include "app/kit/painted_parts.h"
#include "app/printing/printing.h"
#include "app/shell/before_end.h"
#include "app/shell/window_channel.h"
#include "runner/windows.h"
#include "tests/printing/played_printer.h"
#include "tests/support/flow.h"

namespace zeq {
namespace {

/// The corner of the window's ground: 0 is black.
int lightnessOf(QWidget* window) {
    return window->grab().toImage().pixelColor(4, 4).lightness();
}

TEST(TwoWindows, TheCustomersFollowsTheTillAndLeavesItTheFocus) {
    ASSERT_EQ(QApplication::screens().size(), 2);
    QTemporaryDir folder;
    // What is chosen here is nobody's own setting.
    qputenv("XDG_CONFIG_HOME", folder.path().toUtf8());
    WindowChannel channel;
    Till till({folder.path()}, channel);
    TillWindows windows(till, channel);
    till.start();
    windows.show();
    settle();
    QWidget *main = nullptr, *customer = nullptr;
    for (QWidget* window : QApplication::topLevelWidgets())
        (window->objectName() == u"customer-display" ? customer : main) = window;
    ASSERT_TRUE(main && customer);
    EXPECT_NE(customer->screen(), main->screen());

    QWidget* page = till.host().page(u"settings.accessibility"_s)->make(main);
    page->show();
    for (const auto& [choice, isDark] : {std::pair(u"dark"_s, true), std::pair(u"light"_s, false)}) {
        findSpot(page, u"display-theme-"_s + choice).press();
        settle();
        EXPECT_EQ(lightnessOf(customer) < 80, isDark);
    }
    channel.setCustomerFullscreen(false);
    settle();
    EXPECT_FALSE(customer->isFullScreen());
    // Changing a window's flags makes it anew. A tap on it must not take the focus from the till, ever.
    EXPECT_TRUE(customer->windowHandle()->flags() & Qt::WindowDoesNotAcceptFocus);

    // The till is moved to the other monitor: there it would vanish behind the customer's window.
    const auto screens = QApplication::screens();
    main->showNormal();
    main->setGeometry(screens[1]->geometry().adjusted(10, 10, -10, -10));
    until([&] { return screens[0]->geometry().contains(customer->geometry().center()); });
    EXPECT_TRUE(screens[1]->geometry().contains(main->geometry().center()));
}

// Who opens it once more wants it open.
TEST(TwoWindows, AClosedTillThatStillPrintsStaysForWhoeverOpensIt) {
    QTemporaryDir folder;
    WindowChannel channel;
    Till till({folder.path()}, channel);
    TillWindows windows(till, channel);
    till.start();
    windows.show();
    const auto all = QApplication::topLevelWidgets();
    const auto found =
        std::ranges::find_if(all, [](QWidget* each) { return qobject_cast<TillWindow*>(each); });
    ASSERT_NE(found, all.end());
    QWidget* main = *found;
    PlayedPrinter printer;
    const auto closeWhilePrinting = [&] {
        printer.roll = 0;
        const Started paper(
            till.host().carryOut(TestPrintCommand{{}, {.id = u"bills"_s, .connection = printer.address()}}));
        EXPECT_FALSE(main->close());
    };
    closeWhilePrinting();
    windows.comeToFront();
    printer.putNewRoll();
    waitFor(finishSaleAndPaper(till.host()));
    // The till looks ten times a second whether it may end.
    waitFor(pause(300ms));
    EXPECT_TRUE(main->isVisible());
    closeWhilePrinting();
    printer.putNewRoll();
    until([&] { return !main->isVisible(); });
}

}  // namespace
}  // namespace zeq

/*
 * Drives the card windows with real mouse and key events and checks their layout, timing and the
 * flows behind them. The layout tests use layoutZones alone, and the window tests take their click
 * positions from the same function, so they follow a changed layout. Update and setup are run as
 * coroutines beside the test, which advances a manual clock or pumps events until their view
 * changes. At the end the cards are drawn to see that title and line fit.
 */
#include <gtest/gtest.h>

#include <QImage>
#include <QPainter>
#include <QSignalSpy>
#include <QTest>

#include "launcher/card/card_canvas.h"
#include "launcher/card/card_painter.h"
#include "launcher/card/setup_window.h"
#include "launcher/card/uninstall_window.h"
#include "launcher/card/update_window.h"
#include "tests/launcher/fake_commands.h"
#include "tests/launcher/trials/setup_pc.h"
#include "tests/support/flow.h"

namespace zeq {
namespace {

using cardwin::Kind;

// The numbers are what buttonPressed reports, apart from the position of a button in its row.
const cardwin::Button secondary{1, u"Болих"_s, Kind::secondary}, primary{2, u"Суулгах"_s, Kind::primary},
    dangerous{3, u"Устгах"_s, Kind::danger};

TEST(Card, SharesItsRowAmongItsButtons) {
    const auto two = cardwin::layoutZones({.buttons = {secondary, primary}}).buttons;
    // The row is 324 wide, from 60 to 384. The two widths add up to 312, which leaves a gap of 12,
    // and the primary button gets about 1.35 times the width of the other.
    EXPECT_NEAR(two[0].width(), 132.8, 0.1);
    EXPECT_NEAR(two[1].width(), 179.2, 0.1);
    EXPECT_EQ(two[1].right(), 384);
    EXPECT_EQ(cardwin::layoutZones({.buttons = {primary}}).buttons[0], QRectF(60, 322, 324, 54));
    EXPECT_EQ(cardwin::layoutZones({.bar = true}).band, QRectF(60, 320, 324, 56));
    // With both a band and buttons the body ends at 234, so that the band finds room above the
    // button row.
    EXPECT_EQ(cardwin::layoutZones({.bar = true, .buttons = {primary}}).body.bottom(), 234);
}

class CardWindow : public testing::Test {
  protected:
    void show(const cardwin::View& view) {
        window.setView(view);
        window.open();
    }
    QPoint middleOf(int button) {
        // Takes the button's position in the view, not its number, and answers in window
        // coordinates.
        return cardwin::layoutZones(window.view()).buttons[button].center().toPoint();
    }

    cardwin::Window window{{}};
    // The spies are connected before a test acts and, declared after the window, are gone before
    // it.
    QSignalSpy pressed{&window, &cardwin::Window::buttonPressed};
    QSignalSpy checked{&window, &cardwin::Window::checkPressed};
    QSignalSpy closed{&window, &cardwin::Window::closeWished};
};

TEST_F(CardWindow, StandsInTheMiddleAndStaysUntilItsCallerCloses) {
    show({.buttons = {secondary, primary}});
    // It is the card that stands in the middle, not the window around it. One pixel is allowed for
    // rounding.
    const QPointF middle = window.geometry().topLeft() + cardwin::Zones::card.center();
    EXPECT_LE((middle - window.screen()->geometry().center()).manhattanLength(), 1);
    // The window turns the request down and passes it on as closeWished. Escape does the same,
    // hence two signals and a window that is still there.
    EXPECT_FALSE(window.close());
    QTest::keyClick(&window, Qt::Key_Escape);
    EXPECT_EQ(closed.size(), 2);
    EXPECT_TRUE(window.isVisible());
}

TEST_F(CardWindow, PressesWhatThePointerWentDownAndUpOn) {
    show({.check = cardwin::Check{u"ZEQ нээх"_s, true}, .buttons = {secondary, primary}});
    // Of these four gestures only the first counts. The press on one button released on another is
    // dropped, and so is the right click.
    QTest::mouseClick(&window, Qt::LeftButton, {}, middleOf(1));
    QTest::mousePress(&window, Qt::LeftButton, {}, middleOf(0));
    QTest::mouseRelease(&window, Qt::LeftButton, {}, middleOf(1));
    QTest::mouseClick(&window, Qt::RightButton, {}, middleOf(0));
    ASSERT_EQ(pressed.size(), 1);
    EXPECT_EQ(pressed[0][0].toInt(), 2);
    // The band holds the check here, and a click on it must not count as a button.
    QTest::mouseClick(&window, Qt::LeftButton, {},
                      cardwin::layoutZones(window.view()).band.center().toPoint());
    EXPECT_EQ(checked.size(), 1);
}

TEST_F(CardWindow, TakesEnterForTheLastButtonUnlessItDestroys) {
    // The last button is the dangerous one, so Return does nothing and a stray key cannot remove
    // anything.
    show({.buttons = {secondary, dangerous}});
    QTest::keyClick(&window, Qt::Key_Return);
    EXPECT_TRUE(pressed.isEmpty());
    show({.buttons = {secondary, primary}});
    // Key_Enter is the one on the number pad; both keys have to work.
    QTest::keyClick(&window, Qt::Key_Enter);
    EXPECT_EQ(pressed.size(), 1);
}

TEST(UpdateWindow, CountsTheDownloadToEightyFive) {
    // Half of the download is 42.5 of 85 and is cut to 42. More bytes than announced stay at 85,
    // and an unknown total of 0 gives 0 instead of a division by zero.
    const std::tuple<qint64, qint64, int> rows[] = {{0, 10'000'000, 0},
                                                    {5'000'000, 10'000'000, 42},
                                                    {10'000'000, 10'000'000, 85},
                                                    {11, 10, 85},
                                                    {5, 0, 0}};
    for (const auto& [done, total, percent] : rows)
        EXPECT_EQ(launch::downloadPercent(done, total), percent);
}

TEST(UpdateWindow, LeavesAFailureToBeRead) {
    ManualClock clock(Instant(0ms));
    launch::UpdateWindow update;
    // The window is made with the first news, so an update that has nothing to tell shows none.
    EXPECT_EQ(update.window(), nullptr);
    update.downloading(0, 100);
    ASSERT_NE(update.window(), nullptr);
    // These 5 s come before the failure and must not count as time to read it.
    clock.advance(5s);
    update.failed(true);
    clock.advance(1s);
    Flows flows;
    flows.start(update.close());
    // 1 s and 1.9 s after the failure make 2.9 s, so the card still stands; the next 0.2 s take it
    // past 3 s and it goes.
    clock.advance(1900ms);
    EXPECT_NE(update.window(), nullptr);
    clock.advance(200ms);
    settle();
    EXPECT_EQ(update.window(), nullptr);
    // Nothing to fall back to: the alert follows at once.
    update.installing();
    update.failed(false);
    EXPECT_EQ(update.window(), nullptr);
}

// Writes the result once the task ends. Until then the caller's value stays, so -1 means still
// running.
Task<> store(Task<int> task, int* code) {
    *code = co_await std::move(task);
}

TEST(SetupWindow, InstallsOnceAndOpensTheTill) {
    FakeCommands commands;
    const SetupPc pc;
    QStringList report;
    // The shortcut folder lies below the temporary root, which keeps the test off the real
    // desktop.
    setup::SetupWindow setup({.dir = pc.root.root(), .shortcutDir = pc.root.root() + u"/desk"_s}, pc.setup,
                             [&report](const QString& line) { report << line; });
    const auto& window = setup.window();
    int code = -1;
    Flows flows;
    flows.start(store(setup.run(), &code));
    EXPECT_EQ(window.view().line, u"Хувилбар 1.4.0");
    // Setup shows its window as const, while QTest needs one it can send events to.
    auto* target = const_cast<cardwin::Window*>(&window);
    // Takes the check off the first card, which is why no shortcut record may exist after the
    // installation.
    QTest::mouseClick(target, Qt::LeftButton, {},
                      cardwin::layoutZones(window.view()).band.center().toPoint());
    EXPECT_FALSE(window.view().check->on);
    QTest::keyClick(target, Qt::Key_Return);
    // The second Return meets an installation already under way and must not begin another; the
    // single "ZEQ setup" line in the report shows that.
    QTest::keyClick(target, Qt::Key_Return);
    pumpUntil([&] { return window.view().mark == cardwin::Mark::success; });
    EXPECT_EQ(pc.root.installedVersion(), u"1.4.0");
    EXPECT_FALSE(QFileInfo::exists(pc.root.shortcutRecordPath()));
    EXPECT_EQ(report.filter(u"ZEQ setup"_s).size(), 1);
    // The last card brings a check of its own, set anew although the first one was cleared.
    EXPECT_TRUE(window.view().check->on);
    // Installed, but not finished: the run waits for the person to leave the last card.
    EXPECT_EQ(code, -1);
    QTest::keyClick(target, Qt::Key_Return);
    pumpUntil([&] { return code == 0 && commands.asked().last().startsWith(u"explorer"); });
    EXPECT_EQ(commands.asked().last(), u"explorer.exe|"_s + pc.root.launcherExe());
}

/// Every card that a person can meet.
std::vector<std::pair<const char*, cardwin::View>> everyCard() {
    using setup::RemovalStage, setup::Stage;
    launch::UpdateWindow update;
    // The lambda returns by value, so each entry keeps its own view while the window goes on to
    // the next one.
    const auto shown = [&update] { return update.window()->view(); };
    std::vector<std::pair<const char*, cardwin::View>> cards;
    update.downloading(42, 100);
    cards.push_back({"update-downloading", shown()});
    update.installing();
    cards.push_back({"update-installing", shown()});
    update.failed(true);
    cards.push_back({"update-failed", shown()});
    cards.push_back({"alert-no-release", launch::alertView(Cause::noApp)});
    cards.push_back({"alert-full-disk", launch::alertView(Cause::diskFull)});
    cards.push_back({"alert-no-rights", launch::alertView(Cause::noPermission)});
    cards.push_back({"alert", launch::alertView(Cause::other)});
    cards.push_back({"setup-choosing", setup::setupView(Stage::choosing, 0, u"1.4.0"_s, true)});
    cards.push_back({"setup-installing", setup::setupView(Stage::installing, 3, {}, true)});
    cards.push_back({"setup-done", setup::setupView(Stage::done, 0, {}, false)});
    // The names label failed checks and also become file names, so they must differ from each
    // other.
    for (const auto& [name, cause] :
         std::initializer_list<std::pair<const char*, Cause>>{{"setup-failed", Cause::other},
                                                              {"setup-still-open", Cause::inUse},
                                                              {"setup-full-disk", Cause::diskFull},
                                                              {"setup-no-rights", Cause::noPermission},
                                                              {"setup-not-whole", Cause::notWhole}}) {
        cards.push_back({name, setup::failureView(cause)});
    }
    cards.push_back({"removal-asking", setup::removalView(RemovalStage::asking)});
    cards.push_back({"removal-done", setup::removalView(RemovalStage::done)});
    cards.push_back({"removal-failed", setup::removalView(RemovalStage::failed)});
    return cards;
}

/// With ZEQ_PICTURES set to a folder, the cards are left there to be looked at.
TEST(Card, HasRoomForEveryText) {
    const QString folder = qEnvironmentVariable("ZEQ_PICTURES");
    for (const auto& [name, view] : everyCard()) {
        // Text widths can change with the scale, so each card is measured at 100 and at 150
        // percent.
        for (const qreal scale : {1.0, 1.5}) {
            QImage image((cardwin::Zones::window * scale).toSize(), QImage::Format_ARGB32_Premultiplied);
            // The image has the scaled number of pixels. With the ratio set before the painter
            // starts, the card is drawn in the same units at either scale.
            image.setDevicePixelRatio(scale);
            image.fill(folder.isEmpty() ? QColor(Qt::transparent) : QColor(0x3b5a78));
            QPainter painter(&image);
            drawCard(painter, scale, view);
            const cardwin::Canvas canvas(painter, scale);
            // The size and weight given here have to match those the title is drawn with, or the
            // measure says nothing about the card. The same goes for the line below.
            EXPECT_LT(canvas.measure(view.title, {23, 800}), 352) << name;
            EXPECT_LT(canvas.measure(view.line, {14.5, 600}), 352) << name;
            if (!folder.isEmpty())
                image.save(u"%1/%2-%3.png"_s.arg(folder, QString::fromUtf8(name)).arg(scale * 100));
        }
    }
}

}  // namespace
}  // namespace zeq

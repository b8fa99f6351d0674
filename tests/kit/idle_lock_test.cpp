/*
 * Checks when the lock comes: after the set minutes without input, but not during a hold or while
 * a visible page has something unsaved. ManualClock stands in for the time, so advance() replaces
 * waiting; it is made first and outlives the window and the holder. Each test counts the locks in
 * its callback.
 */
#include "app/kit/input/idle_lock.h"

#include "app/kit/forms/unsaved.h"
#include "app/kit/input/scans.h"
#include "app/kit/layout/box.h"
#include "tests/kit/shown_stage.h"
#include "tests/support/scan.h"

namespace zeq {

TEST(IdleLock, CountsFromTheLastKeyAndWaitsForAPayment) {
    ManualClock clock(Instant(1h));
    int locks = 0;
    auto* page = new QWidget;
    ShownStage window(page);
    IdleLockHolder holder(window.stage, [&] { ++locks; });
    // No minutes are set yet, so even an hour brings no lock.
    clock.advance(60min);
    EXPECT_EQ(locks, 0);
    holder.setMinutes(5);
    clock.advance(4min);
    QTest::keyClick(page, Qt::Key_A);
    clock.advance(4min);
    EXPECT_EQ(locks, 0);
    {
        const IdleHold payment;
        // 4 + 2 minutes are more than 5, yet the lock comes neither during the hold nor at once
        // when it ends.
        clock.advance(2min);
    }
    EXPECT_EQ(locks, 0);
    clock.advance(5min);
    EXPECT_EQ(locks, 1);

    // Nobody is there: the mouse moves by itself, and a customer touches his own screen.
    clock.advance(4min);
    QTest::mouseMove(page, {5, 5});
    QWidget customersScreen;
    QTest::mouseClick(&customersScreen, Qt::LeftButton);
    // 4 + 1 minutes since the last lock: had the move or the click on another window counted, it
    // would be too early.
    clock.advance(1min);
    EXPECT_EQ(locks, 2);
}

TEST(IdleLock, WhoDoesNothingButScanIsThere) {
    ManualClock clock(Instant(1h));
    int locks = 0, codes = 0;
    auto* page = new QWidget;
    takeCodes(page, [&](const QString&) { ++codes; });
    ShownStage window(page);
    IdleLockHolder holder(window.stage, [&] { ++locks; });
    holder.setMinutes(5);
    // 360 pieces at 10 s are an hour, twelve times the limit, and no single gap comes near it.
    for (int piece = 0; piece < 360; ++piece) {
        scanInto(page, u"4860012345678"_s);
        clock.advance(10s);
    }
    EXPECT_EQ(codes, 360);
    EXPECT_EQ(locks, 0);
    clock.advance(5min);
    EXPECT_EQ(locks, 1);
}

TEST(IdleLock, WaitsForAPageThatShowsWhatIsntSaved) {
    ManualClock clock(Instant(1h));
    int locks = 0;
    struct Page : QWidget {
        Unsaved unsaved{*this};
    };
    auto* form = new Page;
    auto* place = column();
    ShownStage window(holder(&place->add(form)));
    IdleLockHolder holder(window.stage, [&] { ++locks; });
    holder.setMinutes(5);
    const auto locksNow = [&] {
        clock.advance(6min);
        // Sets the count back to 0, so each answer covers only its own six minutes.
        return std::exchange(locks, 0) > 0;
    };
    EXPECT_TRUE(locksNow());
    EXPECT_FALSE(hasUnsaved(window.stage));
    form->unsaved.set(true);
    EXPECT_TRUE(hasUnsaved(window.stage));
    EXPECT_FALSE(locksNow());
    form->hide();
    EXPECT_TRUE(locksNow()) << "somebody has gone on";
    // Hiding didn't clear the mark; it holds the lock off again as soon as the page shows.
    form->show();
    EXPECT_FALSE(locksNow());
    form->unsaved.set(false);
    EXPECT_TRUE(locksNow());
}

}  // namespace zeq

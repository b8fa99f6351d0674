/*
 * Tests how watchers hear of changes and how a Refresh stops watching while its screen is hidden.
 * Plain objects play the widgets: show() sets their visible property and sends the event that goes
 * with it.
 */
#include "app/core/observable.h"

#include <gtest/gtest.h>

#include <QEvent>

#include "tests/support/flow.h"

namespace zeq {
namespace {

void show(QObject& widget, bool visible) {
    widget.setProperty("visible", visible);
    QEvent event(visible ? QEvent::Show : QEvent::Hide);
    QCoreApplication::sendEvent(&widget, &event);
}

/// Reads its value for whoever comes.
class ReadWhenWatched : public Observable<int> {
    // Changes the value from 0 to 1 while the first watcher is being added; that watcher must not
    // be called for it.
    void firstWatcherCame() const override { const_cast<ReadWhenWatched*>(this)->set(value() + 1); }
};

TEST(Watchable, TellsWhoeverBeginsToWatchOnlyWhatChangesFromThen) {
    ReadWhenWatched state;
    int calls = 0;
    const Watch watch = state.watch([&] { ++calls; });
    EXPECT_EQ(*state, 1);
    EXPECT_EQ(calls, 0) << "a page would show the same twice";
    state.set(5);
    EXPECT_EQ(calls, 1);
}

TEST(Refresh, SleepsWhileItsScreenIsHidden) {
    QObject window;
    QObject screen(&window);
    Observable<int> state;
    auto gone = std::make_unique<Observable<int>>();
    int calls = 0;
    Refresh refresh(&screen, [&] { ++calls; });
    refresh.watch(state);
    refresh.watch(*gone);
    state.set(1);
    settle();
    EXPECT_EQ(calls, 1) << "no window shows: a test, or a picture";

    show(window, true);
    state.set(2);
    settle();
    EXPECT_EQ(calls, 1);
    EXPECT_FALSE(state.isWatched());
    // Dies while the refresh sleeps: waking must not reach for it.
    gone.reset();
    show(screen, true);
    settle();
    // One call makes up for the change to 2 that was missed.
    EXPECT_EQ(calls, 2);
    state.set(3);
    settle();
    EXPECT_EQ(calls, 3);

    show(screen, false);
    EXPECT_FALSE(state.isWatched()) << "a list that it shows would be read again and again";
}

}  // namespace
}  // namespace zeq

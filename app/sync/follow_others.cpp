/*
 * Starts a pull as soon as a screen shows and again five seconds after each one ends, until the
 * screen is hidden.
 */
#include "app/sync/follow_others.h"

#include <QEvent>

#include "app/core/literals.h"
#include "app/sync/sync_messages.h"

namespace zeq {

static constexpr auto newsEvery = 5s;

FollowOthers::FollowOthers(QObject* screen, const Host& host) : QObject(screen), host_(host) {
    screen->installEventFilter(this);
}

bool FollowOthers::eventFilter(QObject*, QEvent* event) {
    // Show ends them too: a second one without a Hide would leave two loops running.
    if (event->type() == QEvent::Show || event->type() == QEvent::Hide) flows_.endAll();
    if (event->type() == QEvent::Show) flows_.start(follow(), u"follow the other tills"_s);
    return false;
}

Task<> FollowOthers::follow() {
    for (;;) {
        co_await host_.carryOut(SyncPullCommand());
        co_await pause(newsEvery);
    }
}

}  // namespace zeq

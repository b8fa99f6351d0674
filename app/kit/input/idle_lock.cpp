/*
 * Counts the idle time of one window with a single alarm and calls the lock when it runs out.
 * Input seen by an application-wide filter starts it anew; holds only postpone the ring, through
 * two variables that all holders share.
 */
#include "app/kit/input/idle_lock.h"

#include <QCoreApplication>
#include <QEvent>

#include "app/core/elapsed.h"

namespace zeq {

static int holds = 0;
static Instant holdEnded;

IdleLockHolder::IdleLockHolder(QWidget& window, std::function<void()> lock)
    : window_(window), lock_(std::move(lock)) {
    QCoreApplication::instance()->installEventFilter(this);
}

IdleLockHolder::~IdleLockHolder() = default;

void IdleLockHolder::setMinutes(int minutes) {
    if (minutes == minutes_) return;
    minutes_ = minutes;
    alarm_.cancel();
    if (minutes_ > 0) restart();
}

void IdleLockHolder::restart() {
    touched_ = now();
    alarm_.set(std::chrono::minutes(minutes_), [this] { ring(); });
}

void IdleLockHolder::ring() {
    const milliseconds idle = std::chrono::minutes(minutes_);
    const Instant held = holds > 0 ? now() : holdEnded;
    // With ten minutes and a hold that ended at minute eight, the ring at minute ten sets the
    // alarm for eight more.
    if (!hasPassed(idle, held)) return alarm_.set(held + idle - now(), [this] { ring(); });
    // Before lock_(), so that a setMinutes(0) called from there isn't undone by a new alarm.
    restart();
    lock_();
}

// A mouse that only moves may lie on a table that shakes.
bool IdleLockHolder::eventFilter(QObject* object, QEvent* event) {
    switch (event->type()) {
        case QEvent::KeyPress:
        case QEvent::MouseButtonPress:
        case QEvent::Wheel:
        case QEvent::TouchBegin:
            break;
        default:
            return false;
    }
    const bool isHere = object->isWidgetType() && static_cast<QWidget*>(object)->window() == &window_;
    if (isHere && minutes_ > 0 && hasPassed(1s, touched_)) restart();
    return false;
}

IdleHold::IdleHold() {
    ++holds;
}

bool IdleHold::isAny() {
    return holds > 0;
}

IdleHold::~IdleHold() {
    --holds;
    holdEnded = now();
}

}  // namespace zeq

/*
 * Calls lock_ once nobody has touched the program for the set minutes. Input only notes the time;
 * the alarm, when it goes off, works out what is left and sleeps on. IdleHold objects put this off
 * for every holder through the shared count.
 */
#include "app/kit/idle_lock.h"

#include <QCoreApplication>
#include <QEvent>

namespace zeq {

static int holds = 0;
static Instant holdEnded;

IdleLockHolder::IdleLockHolder(std::function<void()> lock, QObject* parent)
    : QObject(parent), lock_(std::move(lock)) {
    QCoreApplication::instance()->installEventFilter(this);
}

IdleLockHolder::~IdleLockHolder() = default;

void IdleLockHolder::setMinutes(int minutes) {
    if (minutes == minutes_) return;
    minutes_ = minutes;
    touched_ = now();
    alarm_.cancel();
    if (minutes_ > 0) lockWhenIdle();
}

void IdleLockHolder::lockWhenIdle() {
    // With 5 minutes set and a key at minute 3, the alarm at minute 5 finds 3 left. A running hold
    // always leaves the full span, and its end counts like a touch.
    const Instant since = holds > 0 ? now() : std::max(touched_, holdEnded);
    const milliseconds left = since + std::chrono::minutes(minutes_) - now();
    if (left > 0ms) return alarm_.set(left, [this] { lockWhenIdle(); });
    touched_ = now();
    alarm_.set(std::chrono::minutes(minutes_), [this] { lockWhenIdle(); });
    // Comes last: the next alarm is already set when the callback runs.
    lock_();
}

bool IdleLockHolder::eventFilter(QObject*, QEvent* event) {
    switch (event->type()) {
        case QEvent::KeyPress:
        case QEvent::MouseButtonPress:
        case QEvent::MouseMove:
        case QEvent::Wheel:
        case QEvent::TouchBegin:
        case QEvent::TouchUpdate:
            touched_ = now();
            break;
        default:
            break;
    }
    return false;
}

IdleHold::IdleHold() {
    ++holds;
}

IdleHold::~IdleHold() {
    --holds;
    holdEnded = now();
}

}  // namespace zeq

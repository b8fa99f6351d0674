#include "app/kit/input/idle_lock.h"

#include <QCoreApplication>
#include <QEvent>

#include "app/core/elapsed.h"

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
    if (!hasPassed(idle, held)) return alarm_.set(held + idle - now(), [this] { ring(); });
    restart();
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
            if (minutes_ > 0 && hasPassed(1s, touched_)) restart();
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

#include "app/kit/idle_lock.h"

#include <QCoreApplication>
#include <QEvent>

namespace zeq {

static int holds = 0;

IdleLockHolder::IdleLockHolder(std::function<void()> lock, QObject* parent)
    : QObject(parent), lock_(std::move(lock)) {
    QCoreApplication::instance()->installEventFilter(this);
}

IdleLockHolder::~IdleLockHolder() = default;

void IdleLockHolder::setMinutes(int minutes) {
    if (minutes == minutes_) return;
    minutes_ = minutes;
    restart();
}

void IdleLockHolder::restart() {
    alarm_.cancel();
    if (minutes_ <= 0) return;
    alarm_.set(std::chrono::minutes(minutes_), [this] { holds > 0 ? restart() : lock_(); });
}

bool IdleLockHolder::eventFilter(QObject*, QEvent* event) {
    switch (event->type()) {
        case QEvent::KeyPress:
        case QEvent::MouseButtonPress:
        case QEvent::MouseMove:
        case QEvent::Wheel:
        case QEvent::TouchBegin:
        case QEvent::TouchUpdate:
            if (minutes_ > 0) restart();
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
}

}  // namespace zeq

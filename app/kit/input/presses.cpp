/*
 * Filters the window's input before any widget sees it and swallows presses meant for what is no
 * longer there. An accepted press leaves its spot, target and time; the next one nearby is
 * measured against these, against the last change of step and against whether the event loop has
 * come to rest since the release. Enter has its own, simpler check. The verdict on a press holds
 * for its release and double click, too.
 */
#include "app/kit/input/presses.h"

#include <QAbstractEventDispatcher>
#include <QApplication>
#include <QMouseEvent>
#include <QWindow>

#include "app/core/elapsed.h"
#include "app/kit/input/native_key.h"
#include "app/kit/overlays/layer.h"
#include "app/kit/painted_parts.h"
#include "app/kit/stage.h"

namespace zeq {

namespace {

constexpr milliseconds doubleClick = 500ms;
/// Between taps in a row. Who presses anew because nothing happened takes longer.
constexpr milliseconds tapping = 250ms;
/// In units; a finger hits a little beside.
constexpr double sameSpot = 20;

bool isSoonAfter(const std::optional<Instant>& moment) {
    return moment && !hasPassed(doubleClick, *moment);
}

/// A press that waited may come from before that moment.
bool isSoonAfter(const std::optional<Instant>& moment, Instant pressed) {
    // With a step at 10 s, presses from after 5 s until before 10.5 s count as soon after it.
    return moment && pressed < *moment + doubleClick && pressed + longestWait > *moment;
}

}  // namespace

Presses::Presses(Stage& stage) : QObject(&stage), stage_(stage) {
    qApp->installEventFilter(this);
}

// On Linux a timer without delay rings when no event waits, on Windows the dispatcher falls asleep then.
void Presses::awaitRest() {
    isDone_ = false;
    rest_.set(0ms, [this] {
        connect(
            QAbstractEventDispatcher::instance(), &QAbstractEventDispatcher::aboutToBlock, this,
            [this] { isDone_ = true; }, Qt::SingleShotConnection);
    });
}

Presses::Target Presses::targetAt(QPoint place) const {
    for (QWidget* at = stage_.childAt(place); at; at = at->parentWidget()) {
        if (const auto* parts = dynamic_cast<const PaintedParts*>(at)) {
            const int part = parts->partAt(QPointF(at->mapFrom(&stage_, place)) / lookOf(at).scale);
            return {at, part < 0 ? QString() : parts->part(part).key, true};
        }
        // Anything but a control ends the climb; a control without work is passed over in favour
        // of what holds it.
        const auto* control = qobject_cast<const Control*>(at);
        // A button that has got another name belongs to another step.
        if (!control || control->hasWork()) return {at, at->accessibleName()};
    }
    return {};
}

bool Presses::isMeant(QPoint place, Instant pressed) const {
    if (!pressedAt_ || (place - place_).manhattanLength() > stage_.look().px(sameSpot)) return true;
    // The same target may be pressed again once the window is at rest, a painted part at once.
    // Another target in that spot must also wait until both the last press and the last step lie
    // far enough back.
    if (targetAt(place_) == target_) return isDone_ || target_.isPart;
    return isDone_ && !isSoonAfter(pressedAt_, pressed) && !isSoonAfter(stepAt_, pressed);
}

bool Presses::isMeantKey(int key) {
    if (key != Qt::Key_Return && key != Qt::Key_Enter) {
        enteredAt_.reset();
        return true;
    }
    // With an Enter accepted at 0 ms and a step at 100 ms, another Enter at 300 ms is refused and
    // one at 650 ms passes.
    const bool isOther = enteredAt_ && stepAt_ && *stepAt_ >= *enteredAt_ && isSoonAfter(stepAt_);
    if (!isOther) enteredAt_ = now();
    return !isOther;
}

bool Presses::eventFilter(QObject* object, QEvent* event) {
    if (!object->isWindowType() || object != stage_.window()->windowHandle()) return false;
    switch (event->type()) {
        case QEvent::KeyPress: {
            const auto* press = static_cast<QKeyEvent*>(event);
            if (press->isAutoRepeat()) return keyStep_ != step_;
            keyStep_ = step_;
            return !isMeantKey(press->key());
        }
        case QEvent::MouseButtonPress: {
            const auto* press = static_cast<QMouseEvent*>(event);
            const QPoint place = stage_.mapFromGlobal(press->globalPosition().toPoint());
            const Instant pressed = now() - waitOf(*press, stage_.devicePixelRatio());
            swallows_ = stage_.layer().takeNoticeAway(place);
            if (swallows_) return true;
            swallows_ = !isMeant(place, pressed);
            const auto last = std::exchange(lastAt_, pressed);
            if (swallows_) {
                // Whoever goes on tapping means what stood there.
                if (last && pressed < *last + tapping) pressedAt_ = lastAt_;
                return true;
            }
            place_ = place;
            target_ = targetAt(place);
            pressedAt_ = pressed;
            enteredAt_.reset();
            return false;
        }
        case QEvent::MouseButtonRelease:
            if (!swallows_) awaitRest();
            return swallows_;
        case QEvent::MouseButtonDblClick:
            return swallows_;
        case QEvent::Wheel:
            // Scrolling may put something else under the same spot, so the old press no longer
            // says anything about it.
            pressedAt_.reset();
            return false;
        default:
            return false;
    }
}

}  // namespace zeq

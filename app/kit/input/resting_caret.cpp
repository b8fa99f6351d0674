/*
 * Stops the blinking of carets ten seconds after the last key or mouse press, and gives the
 * system's flash time back at the next one.
 */
#include "app/kit/input/resting_caret.h"

#include <QApplication>
#include <QEvent>

#include "app/core/elapsed.h"

namespace zeq {

static constexpr milliseconds patience = 10s;

RestingCaret::RestingCaret() : flashTime_(QApplication::cursorFlashTime()), touched_(now()) {
    qApp->installEventFilter(this);
    alarm_.set(patience, [this] { rest(); });
}

void RestingCaret::rest() {
    if (hasPassed(patience, touched_)) return QApplication::setCursorFlashTime(0);
    // Presses don't move a running alarm: after one at second four, it rings at ten and is set for
    // four more.
    alarm_.set(touched_ + patience - now(), [this] { rest(); });
}

bool RestingCaret::eventFilter(QObject*, QEvent* event) {
    if (event->type() != QEvent::KeyPress && event->type() != QEvent::MouseButtonPress) return false;
    touched_ = now();
    if (alarm_.isSet()) return false;
    QApplication::setCursorFlashTime(flashTime_);
    alarm_.set(patience, [this] { rest(); });
    return false;
}

}  // namespace zeq

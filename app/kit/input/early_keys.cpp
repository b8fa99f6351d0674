/*
 * Holds keys typed before their window is ready and sends them on once something can take them.
 * Keys wait in keys_ until press() or catchUp() moves them to due_, from where pressNow() sends
 * them in order to whatever has the focus. KeyKeeper holds the focus for windows without a field,
 * and EndsByKeysBelow uses the same store to pass a function key to the page underneath.
 */
#include "app/kit/input/early_keys.h"

#include <QApplication>

#include "app/kit/overlays/overlay_frame.h"
#include "app/kit/stage.h"

namespace zeq {

EarlyKeys::EarlyKeys(Stage& stage) : QObject(&stage), stage_(stage) {}

EarlyKeys& EarlyKeys::of(const QWidget* widget) {
    Stage* stage = Stage::windowOf(widget);
    auto* own = stage->findChild<EarlyKeys*>(QString(), Qt::FindDirectChildrenOnly);
    return own ? *own : *new EarlyKeys(*stage);
}

void EarlyKeys::keep(const QKeyEvent& key) {
    // After an Enter nothing is changed any more, not even by Backspace.
    if (isOver_) return QApplication::beep();
    if (key.key() != Qt::Key_Backspace)
        keys_.emplace_back(key.clone());
    else if (!keys_.empty())
        keys_.pop_back();
    tellText();
}

void EarlyKeys::tellText() {
    QString text;
    for (const auto& key : keys_)
        text += key->text();
    text_.set(text);
}

bool EarlyKeys::take(const QKeyEvent& key) {
    const bool isEnter = key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter;
    if (!isEnter && key.key() != Qt::Key_Backspace && !writesText(key)) return false;
    if (isEnter)
        isOver_ = true;
    else
        keep(key);
    return true;
}

bool EarlyKeys::hold(Qt::Key key) const {
    return std::ranges::any_of(keys_, [key](const auto& each) { return each->key() == key; });
}

void EarlyKeys::forget() {
    keys_.clear();
    isOver_ = false;
    tellText();
}

void EarlyKeys::press() {
    if (keys_.empty()) return;
    // Moved before forget(), which empties keys_ but leaves due_ alone.
    std::ranges::move(keys_, std::back_inserter(due_));
    forget();
    pressSoon(8);
}

void EarlyKeys::pressSoon(int turns) {
    const auto press = [this, turns] {
        // Looks again on each turn of the event loop and stops early once something has the focus.
        // When the turns are used up, the keys are sent regardless.
        turns > 0 && isForNobody(stage_.window()->focusWidget()) ? pressSoon(turns - 1) : pressNow();
    };
    QMetaObject::invokeMethod(this, press, Qt::QueuedConnection);
}

void EarlyKeys::catchUp() {
    const QWidget* focus = stage_.window()->focusWidget();
    const bool isWaiting = qobject_cast<const KeyKeeper*>(focus) || qobject_cast<const OverlayFrame*>(focus);
    if ((keys_.empty() && due_.empty()) || isWaiting) return;
    std::ranges::move(keys_, std::back_inserter(due_));
    forget();
    pressNow();
}

void EarlyKeys::pressNow() {
    // Empties due_ before sending, as a key's handler may come back here and add to it.
    for (const auto& key : std::exchange(due_, {})) {
        // Each may lead to another field. Not by way of the window: they aren't to be taken for a scanner's.
        QWidget* focus = stage_.window()->focusWidget();
        QCoreApplication::sendEvent(focus ? focus : &stage_, key.get());
    }
}

bool isForNobody(const QWidget* focus) {
    // Has to come first: a KeyKeeper takes keys itself, whatever its focus policy.
    if (qobject_cast<const KeyKeeper*>(focus)) return false;
    return !focus || focus->focusPolicy() == Qt::NoFocus || qobject_cast<const OverlayFrame*>(focus);
}

void KeyKeeper::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    // A spontaneous show comes from the window system, such as after minimising, and mustn't move
    // the focus.
    if (!event->spontaneous()) setFocus(Qt::OtherFocusReason);
}

void KeyKeeper::keyPressEvent(QKeyEvent* event) {
    if (!take_(*event)) QWidget::keyPressEvent(event);
}

EndsByKeysBelow::EndsByKeysBelow(QWidget* content, std::function<void()> finish)
    : QObject(content), finish_(std::move(finish)) {}

bool EndsByKeysBelow::take(Stage& stage, const QKeyEvent& key) {
    const bool isFunction = key.key() >= Qt::Key_F1 && key.key() <= Qt::Key_F35;
    if (!isFunction || key.isAutoRepeat()) return false;
    for (QWidget* above = stage.window()->focusWidget(); above; above = above->parentWidget()) {
        auto* own = above->findChild<EndsByKeysBelow*>(QString(), Qt::FindDirectChildrenOnly);
        if (!own) continue;
        // finish_ may delete the content and own with it, so only this pointer is consulted
        // afterwards.
        const QPointer<QWidget> content(above);
        own->finish_();
        // What can't be taken is typed anew first.
        if (content && stage.layer().isReachable(content)) return true;
        EarlyKeys& keys = EarlyKeys::of(&stage);
        keys.keep(key);
        // Whoever asked gets the value before, though it may come by way of another flow.
        QMetaObject::invokeMethod(&keys, &EarlyKeys::press, Qt::QueuedConnection);
        return true;
    }
    return false;
}

bool writesText(const QKeyEvent& key) {
    const bool isCommand = key.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier);
    // A blank is printable and needs its own test. "7" passes; Ctrl+7 and Tab don't.
    return !isCommand && !key.text().isEmpty() && key.text().front().isPrint() && key.text() != u" ";
}

}  // namespace zeq

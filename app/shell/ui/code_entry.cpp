/*
 * Keeps one string that changes at its end, whether by keys, paste, an input method or a screen's
 * keypad. These all arrive in `edit`, which filters the whole new text through `fitting` and emits
 * only if something changed; `setText` uses the same filter without the signal. The subclass
 * decides in `taken` what each place accepts.
 */
#include "app/shell/ui/code_entry.h"

#include <QApplication>
#include <QClipboard>
#include <QMouseEvent>

#include "app/kit/fields/finger_tap.h"
#include "app/kit/input/text_keys.h"

namespace zeq {

CodeEntry::CodeEntry(const QString& key, const QString& label, int length, QWidget* parent)
    : Control(key, parent), label_(label), length_(length), filled_([this] { update(); }) {
    setAccessibleName(label);
    setFocusPolicy(Qt::StrongFocus);
    setAttribute(Qt::WA_InputMethodEnabled);
    whenTapped(this, [this] { askForTextKeys(*this); });
}

// Starts from nothing at each change, so `taken` must accept again what it returned before. For
// four digits, "12" with "3-45" pasted behind it becomes "1234": the dash is dropped, and the 5
// comes after the code is full.
QString CodeEntry::fitting(const QString& text) const {
    QString kept;
    for (const QChar typed : text) {
        if (kept.size() == length_) break;
        if (const QChar character = taken(kept, typed); !character.isNull()) kept += character;
    }
    return kept;
}

void CodeEntry::show(const QString& text) {
    text_ = text;
    filled_.to(static_cast<double>(text_.size()), {90});
    stateChanged();
}

void CodeEntry::setText(const QString& text) {
    if (const QString kept = fitting(text); kept != text_) show(kept);
}

void CodeEntry::edit(const QString& text) {
    const QString kept = fitting(text);
    if (kept == text_) return;
    show(kept);
    emit textEdited(text_);
}

void CodeEntry::type(const QString& characters) {
    edit(text_ + characters);
}

void CodeEntry::eraseLast() {
    // `chopped` must not get more than there is; on an empty text nothing changes and nobody is
    // told.
    edit(text_.chopped(std::min<qsizetype>(1, text_.size())));
}

void CodeEntry::setError(const QString& error) {
    if (error == error_) return;
    // `errorCame` runs only when an error follows none, not when one message replaces another or
    // is cleared.
    const bool isNew = error_.isEmpty();
    error_ = error;
    setAccessibleDescription(error);
    sizeChanged();
    stateChanged();
    if (isNew) errorCame();
}

void CodeEntry::keyPressEvent(QKeyEvent* event) {
    if (event->matches(QKeySequence::Paste)) return type(QApplication::clipboard()->text());
    if (event->matches(QKeySequence::DeleteStartOfWord)) return edit({});
    switch (event->key()) {
        case Qt::Key_Return:
        case Qt::Key_Enter:
            // A key held down submits once.
            if (!event->isAutoRepeat()) emit submitted();
            return;
        case Qt::Key_Backspace:
        case Qt::Key_Delete:
            return eraseLast();
        default:
            break;
    }
    const bool isTyped = !(event->modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier));
    const QString characters = event->text();
    // Ignored events go on to the parent, so shortcuts still work while the code has the focus.
    if (!isTyped || characters.isEmpty() || !characters.front().isPrint()) return event->ignore();
    type(characters);
}

void CodeEntry::mousePressEvent(QMouseEvent*) {
    setFocus(Qt::MouseFocusReason);
}

void CodeEntry::inputMethodEvent(QInputMethodEvent* event) {
    // Text still being composed isn't shown; without a commit the string is empty and changes
    // nothing.
    type(event->commitString());
    event->accept();
}

QVariant CodeEntry::inputMethodQuery(Qt::InputMethodQuery query) const {
    if (query == Qt::ImEnabled) return testAttribute(Qt::WA_InputMethodEnabled);
    if (query == Qt::ImHints) {
        // Tries a digit at the next place, so a code that mixes letters and digits can ask for
        // another keyboard as it grows.
        const bool wantsDigit = !taken(text_, u'0').isNull();
        return static_cast<int>(
            (wantsDigit ? Qt::ImhDigitsOnly : Qt::ImhUppercaseOnly | Qt::ImhNoPredictiveText) |
            Qt::ImhSensitiveData);
    }
    return Control::inputMethodQuery(query);
}

}  // namespace zeq

/*
 * Builds the search input on the kit's text field: a clear button that follows the text, keys
 * passed on from elsewhere on the page, and the Down key handed to whoever shows the results. Both
 * ways of emptying the field end in textEdited, so a listener needs no separate path for the
 * button. The trailing buttons take no focus, and their handlers put it into the input.
 */
#include "app/kit/fields/search_field.h"

#include <QKeyEvent>

#include "app/core/literals.h"
#include "app/kit/layout/box.h"

namespace zeq {

KitSearchField::KitSearchField(const QString& key, const QString& hint, QWidget* parent)
    : KitTextField(key, {.hint = hint, .icon = KitIconName::search}, parent),
      clear_(
          iconOnlyButton(key + u"-clear"_s, KitIconName::close, u"Арилгах"_s, KitIconButtonStyle::well, 32)) {
    clear_->setRound(true);
    clear_->setIconColour([](const AppTheme& theme) { return theme.surface.inkMuted; });
    clear_->whenPressed([this] { clear(); });
    clear_->setFocusPolicy(Qt::NoFocus);
    addTrailing(clear_);
    clear_->hide();
    // Codes, telephone numbers and names are looked for, but no signs that a layout has in the digits' place.
    input()->setInputMethodHints(Qt::ImhPreferNumbers);
    // QLineEdit sends textChanged for texts set by code too, so the button also follows setText().
    connect(input(), &QLineEdit::textChanged, this,
            [this](const QString& text) { setShown(clear_, !text.isEmpty()); });
}

void KitSearchField::focusAnew() {
    input()->setFocus(Qt::OtherFocusReason);
    input()->selectAll();
}

void KitSearchField::clear() {
    setText({});
    input()->setFocus(Qt::OtherFocusReason);
    emit textEdited({});
}

bool KitSearchField::typeOn(const QKeyEvent& event) {
    // Enter, Escape and Backspace carry control characters as their text, so the printable test
    // leaves them to the page.
    const bool isText = !event.text().isEmpty() && event.text().front().isPrint();
    if (!isText || event.modifiers() & (Qt::ControlModifier | Qt::AltModifier)) return false;
    input()->setFocus(Qt::OtherFocusReason);
    // Focus moves first, then a copy goes to the input, as the event at hand is const and was
    // meant for another widget.
    QKeyEvent again(event.type(), event.key(), event.modifiers(), event.text());
    QCoreApplication::sendEvent(input(), &again);
    return true;
}

bool KitSearchField::eventFilter(QObject* object, QEvent* event) {
    if (object == input() && event->type() == QEvent::KeyPress && down_) {
        const auto* key = static_cast<QKeyEvent*>(event);
        // The keypad flag is ignored because macOS sets it for arrow keys.
        if (key->key() == Qt::Key_Down && !(key->modifiers() & ~Qt::KeypadModifier)) {
            down_();
            return true;
        }
    }
    return KitTextField::eventFilter(object, event);
}

void KitSearchField::showScanButton(const QString& tip) {
    auto* scan =
        iconOnlyButton(objectName() + u"-scan"_s, KitIconName::scan, tip, KitIconButtonStyle::raised, 40);
    scan->setIconColour([](const AppTheme& theme) { return theme.surface.accent; });
    scan->whenPressed([this] { focusAnew(); });
    scan->setFocusPolicy(Qt::NoFocus);
    addTrailing(scan);
    scan->show();
}

}  // namespace zeq

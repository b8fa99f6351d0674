/*
 * Wraps a plain text editor as a form field and turns its changes into textEdited, limited in
 * length. Each change passes through takeEdit(), where isSetting_ tells the texts set by code from
 * typed ones. Enter is caught in the event filter before the editor can insert a line.
 */
#include "app/kit/fields/text_area.h"

#include <QKeyEvent>

#include "app/core/text.h"
#include "app/kit/fields/finger_tap.h"
#include "app/kit/input/text_keys.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/overlays/layer.h"

namespace zeq {

KitTextArea::KitTextArea(const QString& key, FieldDecoration decoration, int lines, QWidget* parent)
    : FieldFrame(key, std::move(decoration), parent), input_(new QPlainTextEdit(this)) {
    useKitScrollBars(input_);
    input_->setFocusPolicy(Qt::StrongFocus);
    input_->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    input_->setTabChangesFocus(true);
    input_->setContextMenuPolicy(Qt::NoContextMenu);
    input_->document()->setDocumentMargin(2);
    setLines(lines);
    setInput(input_);
    whenTapped(this, [this] { askForTextKeys(*input_); });
    connect(input_, &QPlainTextEdit::textChanged, this, &KitTextArea::takeEdit);
}

void KitTextArea::setText(const QString& text) {
    // setPlainText() would reset the caret and the undo history even for an equal text.
    if (text == this->text()) return;
    isSetting_ = true;
    input_->setPlainText(text);
    isSetting_ = false;
}

void KitTextArea::takeEdit() {
    const QString text = this->text();
    // Stands before the isSetting_ check, so that texts set by code update the filled state too.
    setFilled(!text.isEmpty());
    if (isSetting_) return;
    keepDialogOpen(this);
    // Counts code points: an emoji of two UTF-16 units is one character here.
    if (maxLength_ > 0 && text.toUcs4().size() > maxLength_) {
        QTextCursor caret = input_->textCursor();
        // Read before setText() moves the caret. With a limit of 5, a sixth character typed at the
        // end leaves 6, which is clamped to 5; one typed in the middle keeps its place. The nested
        // takeEdit() returns early, so textEdited is sent once.
        const int place = caret.position();
        setText(firstCharacters(text, maxLength_));
        caret.setPosition(std::min<int>(place, static_cast<int>(this->text().size())));
        input_->setTextCursor(caret);
    }
    attempt(this, objectName(), [this] { emit textEdited(this->text()); });
}

bool KitTextArea::eventFilter(QObject* object, QEvent* event) {
    if (submits_ && object == input_ && event->type() == QEvent::KeyPress) {
        const auto* key = static_cast<QKeyEvent*>(event);
        const bool isEnter = key->key() == Qt::Key_Return || key->key() == Qt::Key_Enter;
        if (isEnter && !(key->modifiers() & Qt::ShiftModifier)) {
            // A held Enter is swallowed without submitting again.
            if (!key->isAutoRepeat()) attempt(this, objectName(), [this] { emit submitted(); });
            return true;
        }
    }
    return FieldFrame::eventFilter(object, event);
}

void KitTextArea::dressInput() {
    input_->setPlaceholderText(dressText(input_));
}

}  // namespace zeq

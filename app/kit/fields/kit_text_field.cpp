#include "app/kit/fields/kit_text_field.h"

#include <QKeyEvent>
#include <QMouseEvent>
#include <QPainter>
#include <QTimer>

#include "app/kit/fields/finger_tap.h"
#include "app/kit/input/text_keys.h"
#include "app/kit/look/fade_edge.h"
#include "app/kit/overlays/layer.h"

namespace zeq {

namespace {

constexpr double smallestHint = 0.6;

/// Leaves held keys that do something, such as Enter, to nobody. A text that is too long fades at its end
/// while nobody writes; a hint shrinks, where Qt's own loses its end.
class PlainInput : public QLineEdit {
  public:
    explicit PlainInput(QWidget* parent) : QLineEdit(parent) {
        connect(this, &QLineEdit::textChanged, this, &PlainInput::fadeEnd);
    }
    void setHint(const QString& hint) {
        if (std::exchange(hint_, hint) != hint) update();
    }
    void setReplaced(bool isShort) {
        isReplaced_ = true;
        isShort_ = isShort;
    }

  protected:
    void paintEvent(QPaintEvent* event) override {
        QLineEdit::paintEvent(event);
        if (hint_.isEmpty() || !text().isEmpty()) return;
        const double room = width() - 4;
        const double scale = std::clamp(room / fontMetrics().horizontalAdvance(hint_), smallestHint, 1.0);
        QPainter painter(this);
        painter.setPen(palette().color(QPalette::PlaceholderText));
        painter.translate(2, 0);
        painter.scale(scale, scale);
        painter.drawText(QRectF(0, 0, room / scale, height() / scale), int(alignment()) | Qt::AlignVCenter,
                         fontMetrics().elidedText(hint_, Qt::ElideRight, qCeil(room / scale)));
    }
    void resizeEvent(QResizeEvent* event) override {
        QLineEdit::resizeEvent(event);
        fadeEnd();
    }
    // Whoever gives the focus wants to go on writing; who leaves sees the beginning again.
    void focusInEvent(QFocusEvent* event) override {
        QLineEdit::focusInEvent(event);
        if (event->reason() == Qt::OtherFocusReason && !hasSelectedText()) end(false);
        const bool comesBack =
            event->reason() == Qt::ActiveWindowFocusReason || event->reason() == Qt::PopupFocusReason;
        goesOn_ = comesBack && hasArrived_ && !wasWhole_;
        if (goesOn_) QTimer::singleShot(200, this, [this] { goesOn_ = false; });
        // From another program, too, unless he was in the middle of a number.
        if (isReplaced_ && !goesOn_) {
            hasArrived_ = true;
            selectAll();
            // The press that brings the focus follows at once, or the window's a moment later; one on the
            // field's frame never comes here.
            isArriving_ = comesBack || event->reason() == Qt::MouseFocusReason;
            QTimer::singleShot(comesBack ? 200 : 0, this, [this] { isArriving_ = false; });
        }
        fadeEnd();
    }
    // A finger that trembles would select a part of the number, and a double click one group of its digits.
    // Who presses a number once more does so for the same reason as before; one that is marked gets the
    // caret, unless it is short.
    void mousePressEvent(QMouseEvent* event) override {
        const bool isAgain =
            isReplaced_ && !goesOn_ && !text().isEmpty() && (isShort_ || selectedText() != text());
        isHeldWhole_ = std::exchange(isArriving_, false) || isAgain;
        if (isAgain) selectAll();
        if (!isHeldWhole_) QLineEdit::mousePressEvent(event);
    }
    void mouseDoubleClickEvent(QMouseEvent* event) override {
        isHeldWhole_ = isReplaced_;
        isHeldWhole_ ? selectAll() : QLineEdit::mouseDoubleClickEvent(event);
    }
    void mouseMoveEvent(QMouseEvent* event) override {
        if (!isHeldWhole_) QLineEdit::mouseMoveEvent(event);
    }
    void mouseReleaseEvent(QMouseEvent* event) override {
        if (!std::exchange(isHeldWhole_, false)) QLineEdit::mouseReleaseEvent(event);
    }
    void focusOutEvent(QFocusEvent* event) override {
        wasWhole_ = selectedText() == text();
        QLineEdit::focusOutEvent(event);
        if (event->reason() != Qt::PopupFocusReason && event->reason() != Qt::ActiveWindowFocusReason) {
            hasArrived_ = false;
            home(false);
        }
        fadeEnd();
    }
    void keyPressEvent(QKeyEvent* event) override {
        const bool isEnter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
        if (isEnter && event->isAutoRepeat()) return;
        QLineEdit::keyPressEvent(event);
        // Enter ends here: a dialog's own key must not act on it a second time.
        if (isEnter) event->accept();
    }

  private:
    void fadeEnd() {
        const bool isCut = !hasFocus() && fontMetrics().horizontalAdvance(displayText()) > width() - 4;
        if (isCut && !fade_) fade_ = new EdgeFade(this);
        if (fade_) fade_->set({0, 0, isCut ? lookOf(this).px(24) : 0, 0});
    }

    EdgeFade* fade_ = nullptr;
    QString hint_;
    bool isReplaced_ = false, isShort_ = false;
    /// Since somebody came to it within the window.
    bool hasArrived_ = false;
    /// All of it was marked when the window was left.
    bool wasWhole_ = false;
    /// The window has come back in the middle of a number, by a press that may follow.
    bool goesOn_ = false;
    bool isArriving_ = false;
    bool isHeldWhole_ = false;
};

}  // namespace

KitTextField::KitTextField(const QString& key, FieldDecoration decoration, QWidget* parent)
    : FieldFrame(key, std::move(decoration), parent), input_(new PlainInput(this)) {
    input_->setFrame(false);
    input_->setContextMenuPolicy(Qt::NoContextMenu);
    input_->setAttribute(Qt::WA_MacShowFocusRect, false);
    setInput(input_);
    whenTapped(this, [this] { askForTextKeys(*input_); });
    connect(input_, &QLineEdit::textChanged, this, [this] { setFilled(!input_->text().isEmpty()); });
    connect(input_, &QLineEdit::textEdited, this, [this] {
        // A search can be typed again.
        if (this->decoration().icon != KitIconName::search) keepDialogOpen(this);
        if (settleEdit()) attempt(this, objectName(), [this] { emit textEdited(input_->text()); });
    });
    connect(input_, &QLineEdit::returnPressed, this,
            [this] { attempt(this, objectName(), [this] { emit submitted(); }); });
}

void KitTextField::setText(const QString& text) {
    if (text == input_->text()) return;
    input_->setText(text);
    // A long text shows its beginning.
    if (!input_->hasFocus()) input_->setCursorPosition(0);
}

void KitTextField::setObscured(bool obscured) {
    input_->setEchoMode(obscured ? QLineEdit::Password : QLineEdit::Normal);
}

void KitTextField::setReadOnly(bool readOnly) {
    input_->setReadOnly(readOnly);
}

void KitTextField::setHasKeys(bool hasKeys) {
    input_->setAttribute(Qt::WA_InputMethodEnabled, !hasKeys);
}

void KitTextField::setTextAlignment(Qt::Alignment alignment) {
    input_->setAlignment(alignment | Qt::AlignVCenter);
}

bool KitTextField::settleEdit() {
    if (capitals_) makeCapitals();
    cutToLength();
    return true;
}

void KitTextField::replaceOnArrival(bool isShort) {
    static_cast<PlainInput*>(input_)->setReplaced(isShort);
}

void KitTextField::makeCapitals() {
    const int caret = input_->cursorPosition();
    setText(input_->text().toUpper());
    input_->setCursorPosition(caret);
}

void KitTextField::cutToLength() {
    const auto characters = input_->text().toUcs4();
    if (maxLength_ <= 0 || characters.size() <= maxLength_) return;
    const int caret = input_->cursorPosition();
    input_->setText(QString::fromUcs4(reinterpret_cast<const char32_t*>(characters.constData()), maxLength_));
    input_->setCursorPosition(caret);
}

void KitTextField::dressInput() {
    static_cast<PlainInput*>(input_)->setHint(dressText(input_));
}

}  // namespace zeq

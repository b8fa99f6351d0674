#include "app/kit/fields/amount_field.h"

#include <QKeyEvent>

#include "app/core/text.h"

namespace zeq {

namespace {

constexpr int mostDigits = 12;

QString digitsOf(const QString& text) {
    QString digits;
    for (const QChar character : text) {
        if (character >= u'0' && character <= u'9') digits += character;
    }
    return digits;
}

bool hasDecimalSign(const QString& text) {
    return text.contains(u'.') || text.contains(u',');
}

}  // namespace

AmountText editedAmount(const QString& before, const AmountText& edit) {
    const qsizetype toEnd = edit.text.size() - edit.caret;
    const auto at = [toEnd](const QString& text) {
        return AmountText{text, static_cast<int>(std::clamp<qsizetype>(text.size() - toEnd, 0, text.size()))};
    };
    if (hasDecimalSign(edit.text)) return at(before);

    QString text = edit.text;
    const QString digitsBefore = digitsOf(before);
    if (digitsOf(text) == digitsBefore && text.size() == before.size() - 1 && edit.caret > 0) {
        text.remove(edit.caret - 1, 1);
    }
    const QString digits = digitsOf(text);
    // One more digit than fits changes nothing, wherever it was typed.
    if (digits.size() > mostDigits && digitsBefore.size() == mostDigits) return at(before);
    return digits.isEmpty() ? AmountText{} : at(groupedDigits(digits.left(mostDigits).toLongLong()));
}

AmountField::AmountField(const QString& key, FieldDecoration decoration, Size size, QWidget* parent)
    : KitTextField(key, std::move(decoration), parent), size_(size) {
    if (size != Size::form) setTextAlignment(Qt::AlignRight);
    input()->setInputMethodHints(Qt::ImhDigitsOnly);
    dressInput();
    connect(this, &KitTextField::textEdited, this, &AmountField::takeEdit);
}

TextStyle AmountField::inputStyle() const {
    TextStyle style = KitTextField::inputStyle();
    if (size_ == Size::form) return style;
    style.size = size_ == Size::large ? 20 : 17;
    style.weight = TextWeight::heavy;
    style.lineHeight = 1.3;
    return style;
}

void AmountField::dressInput() {
    KitTextField::dressInput();
    fitText();
}

// Without its first digits it would be another amount: where there is too little room, all of them shrink.
void AmountField::fitText() {
    QFont font = fontOf(inputStyle(), look().scale * look().textScale);
    const double wanted = QFontMetricsF(font).horizontalAdvance(text());
    // The caret stands behind the last digit.
    const double room = input()->width() - 6;
    if (wanted > room && room > 0) font.setPixelSize(std::max(1, int(font.pixelSize() * room / wanted)));
    if (input()->font() != font) input()->setFont(font);
}

void AmountField::setText(const QString& text) {
    if (text != this->text()) put({text, static_cast<int>(text.size())});
}

Tugriks AmountField::amount() const {
    return Tugriks(digitsOf(text()).toLongLong());
}

void AmountField::setAmount(Tugriks amount) {
    if (amount == this->amount()) return;
    const QString text = amount.isZero() ? QString() : groupedDigits(amount.value);
    put({text, static_cast<int>(text.size())});
    if (input()->hasFocus()) input()->selectAll();
}

void AmountField::put(const AmountText& text) {
    KitTextField::setText(text.text);
    input()->setCursorPosition(text.caret);
    last_ = text.text;
    isPastSign_ = false;
    fitText();
}

void AmountField::takeEdit() {
    const bool isSign = hasDecimalSign(text());
    const bool isRefused = isPastSign_ && digitsOf(text()).size() > digitsOf(last_).size();
    const AmountText edit{text(), input()->cursorPosition()};
    const AmountText before{last_, edit.caret - int(edit.text.size() - last_.size())};
    put(isRefused ? before : editedAmount(last_, edit));
    isPastSign_ = isSign || isRefused;
    setError(isRefused ? u"Буруу тоо"_s : QString());
    emit amountEdited(amount());
}

bool AmountField::eventFilter(QObject* object, QEvent* event) {
    if (object == input() && event->type() == QEvent::Resize) fitText();
    if (object == input() && event->type() == QEvent::FocusIn) {
        // After the click that brought the focus has set its caret.
        QMetaObject::invokeMethod(input(), &QLineEdit::selectAll, Qt::QueuedConnection);
    }
    if (object == input() && event->type() == QEvent::KeyPress) {
        const auto* press = static_cast<QKeyEvent*>(event);
        // Delete takes the digit behind a blank, not the blank.
        const int caret = input()->cursorPosition();
        if (press->key() == Qt::Key_Delete && !input()->hasSelectedText() && text().mid(caret, 1) == u" ") {
            input()->setCursorPosition(caret + 1);
        }
    }
    return KitTextField::eventFilter(object, event);
}

}  // namespace zeq

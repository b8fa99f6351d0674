/*
 * Shows a number field's grouped text as an amount; the amount is read from the text each time.
 */
#include "app/kit/fields/amount_field.h"

#include "app/core/text.h"

namespace zeq {

AmountField::AmountField(const QString& key, FieldDecoration decoration, Size size, QWidget* parent)
    : NumberField(key, std::move(decoration), {.mostDigits = 12, .isGrouped = true}, parent), size_(size) {
    // Runs here because virtual calls in a base constructor can't reach this class's `inputStyle`.
    dressInput();
    connect(this, &KitTextField::textEdited, this, [this] { emit amountEdited(amount()); });
}

TextStyle AmountField::inputStyle() const {
    TextStyle style = KitTextField::inputStyle();
    if (size_ == Size::form) return style;
    style.size = size_ == Size::large ? 20 : 17;
    style.weight = TextWeight::heavy;
    style.lineHeight = 1.3;
    return style;
}

Tugriks AmountField::amount() const {
    // "1 250 000" gives 1250000, an empty text 0; 12 digits fit well into 64 bits.
    return Tugriks(text().remove(u' ').toLongLong());
}

void AmountField::setAmount(Tugriks amount) {
    if (amount != this->amount()) setText(amount.isZero() ? QString() : groupedDigits(amount.value));
}

}  // namespace zeq

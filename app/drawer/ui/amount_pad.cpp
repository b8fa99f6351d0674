#include "app/drawer/ui/amount_pad.h"

#include "app/core/literals.h"

namespace zeq {

AmountPad::AmountPad(AmountField* field, QWidget* parent) : Keypad(u"amount-pad"_s, parent) {
    setFocusPolicy(Qt::NoFocus);
    const auto type = [field](qint64 amount) {
        field->setAmount(Tugriks(amount));
        // Typed, not given: the keyboard goes on behind it.
        field->input()->end(false);
        emit field->amountEdited(field->amount());
    };
    whenTyped([field, type](const QString& digit) {
        const qint64 amount = field->amount().value;
        // As many digits as the field takes.
        if (amount < 100'000'000'000) type(amount * 10 + digit.toInt());
    });
    whenErased([field, type] { type(field->amount().value / 10); });
    whenCleared([type] { type(0); });
}

}  // namespace zeq

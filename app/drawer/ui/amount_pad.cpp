/*
 * Passes a number pad's digit, erase and clear keys on to an amount's field, which alone keeps the
 * amount.
 */
#include "app/drawer/ui/amount_pad.h"

#include "app/core/literals.h"

namespace zeq {

AmountPad::AmountPad(AmountField* field, QWidget* parent) : Keypad(u"amount-pad"_s, parent) {
    setFocusPolicy(Qt::NoFocus);
    // The field is held by a bare pointer and must outlive the pad's last key press.
    whenTyped([field](const QString& digit) { field->typeKey(digit); });
    whenErased([field] { field->eraseKey(); });
    whenCleared([field] { field->clearKey(); });
}

}  // namespace zeq

#pragma once

#include "app/kit/fields/amount_field.h"
#include "app/kit/fields/keypad.h"

namespace zeq {

/// A number pad that types into an amount's field. The focus stays where it is.
class AmountPad : public Keypad {
    Q_OBJECT
  public:
    explicit AmountPad(AmountField* field, QWidget* parent = nullptr);
};

}  // namespace zeq

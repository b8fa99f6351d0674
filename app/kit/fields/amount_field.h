#pragma once

#include "app/core/values.h"
#include "app/kit/fields/number_field.h"

namespace zeq {

/// The one field for whole amounts, in groups of three digits, 12 at most.
class AmountField : public NumberField {
    Q_OBJECT
  public:
    /// For forms, for lists of payments, and for the one amount that a panel is about.
    enum class Size { form, line, large };

    AmountField(const QString& key, FieldDecoration decoration, Size size = Size::form,
                QWidget* parent = nullptr);

    Tugriks amount() const;
    /// 0 shows as an empty field. Does nothing while the text says the same. What is typed next replaces it.
    void setAmount(Tugriks amount);

  signals:
    /// By a person.
    void amountEdited(Tugriks amount);

  protected:
    TextStyle inputStyle() const override;

  private:
    Size size_;
};

}  // namespace zeq

#pragma once

#include "app/core/values.h"
#include "app/kit/fields/kit_text_field.h"

namespace zeq {

struct AmountText {
    QString text;
    int caret = 0;
    bool operator==(const AmountText&) const = default;
};

/// What an edit makes of an amount's text: whole digits in groups, 12 at most, the caret as far from the end
/// as it was. A decimal sign refuses the edit; an edit that took only a blank away takes the digit before it
/// too.
AmountText editedAmount(const QString& before, const AmountText& edit);

/// The one field for whole amounts.
class AmountField : public KitTextField {
    Q_OBJECT
  public:
    /// For forms, for lists of payments, and for the one amount that a panel is about.
    enum class Size { form, line, large };

    AmountField(const QString& key, FieldDecoration decoration, Size size = Size::form,
                QWidget* parent = nullptr);

    /// Also "0", which `setAmount` leaves out.
    void setText(const QString& text);
    Tugriks amount() const;
    /// 0 shows as an empty field. Does nothing while the text says the same. What is typed next replaces it.
    void setAmount(Tugriks amount);

  signals:
    /// By a person.
    void amountEdited(Tugriks amount);

  protected:
    TextStyle inputStyle() const override;
    void dressInput() override;
    bool eventFilter(QObject* object, QEvent* event) override;

  private:
    void takeEdit();
    void put(const AmountText& text);
    void fitText();

    Size size_;
    QString last_;
    /// A decimal sign was typed: the digits behind it are no tugriks.
    bool isPastSign_ = false;
};

}  // namespace zeq

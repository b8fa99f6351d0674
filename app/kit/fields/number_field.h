#pragma once

#include "app/kit/fields/kit_text_field.h"

namespace zeq {

struct NumberForm {
    /// Before the point.
    int mostDigits = 9;
    bool isDecimal = false;
    bool isSigned = false;
    /// "12 500".
    bool isGrouped = false;
    /// "09", "001".
    bool keepsZeros = false;
};

struct NumberText {
    QString text;
    int caret = 0;
    bool operator==(const NumberText&) const = default;
};

enum class NumberEdit {
    taken,
    /// Of no meaning here, such as a point before any digit.
    ignored,
    refused
};

/// What an edit makes of a number's text, with the caret as far from the end as it was. In whole numbers a
/// comma before three digits parts thousands. Where an edit took only a group's blank away, the digit before
/// it goes, too.
std::pair<NumberText, NumberEdit> editedNumber(const QString& before, const NumberText& edit,
                                               const NumberForm& form);

/// The one field for numbers: digits and their unit, at the right. Whoever comes to it means another number,
/// by keyboard, click or pad: the first digit takes the old one's place.
class NumberField : public KitTextField {
    Q_OBJECT
  public:
    NumberField(const QString& key, FieldDecoration decoration, NumberForm form = {},
                QWidget* parent = nullptr);

    /// Keys of a pad on the screen. A number that was given, not typed, is replaced by the first digit;
    /// erasing takes its last one.
    void typeKey(const QString& key);
    void eraseKey();
    void clearKey();
    /// The number was entered in another way.
    void forgetSlip();

  signals:
    /// "3*" counts what is scanned next, which isn't this field's: the number that stood there is back. Where
    /// nobody listens, the field says that it isn't one.
    void counted(const QString& count);

  protected:
    void dressInput() override;
    bool settleEdit() override;
    bool eventFilter(QObject* object, QEvent* event) override;

  private:
    void put(const NumberText& text);
    void follow();
    /// Whether what comes now takes the whole number's place.
    void noteSelection();
    /// Ctrl+Z brings the number back that was typed over, and once more the new one.
    void exchangeWithOld();
    void putBackOld();
    void fitText();
    bool goesOnBehindSign(NumberText& edit);

    NumberForm form_;
    QString last_;
    /// What stood there before somebody began to type.
    std::optional<QString> old_;
    /// What stood there when somebody typed on after a while: "24", and "3*" for what comes next.
    QString beforePause_;
    Instant typedAt_{};
    bool isWhole_ = false;
    /// The program put the number there: nobody has typed it.
    bool isGiven_ = false;
    bool isTyping_ = false;
    /// Something in it wasn't taken: Enter doesn't go on with what is left of it.
    bool isRefused_ = false;
    /// An Enter was the last key, and met what isn't taken.
    std::optional<Instant> refusedAt_;
    /// A decimal sign behind a whole number, and the digits that followed it.
    QString behindSign_;
};

}  // namespace zeq

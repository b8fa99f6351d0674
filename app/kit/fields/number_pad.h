#pragma once

#include "app/core/task.h"
#include "app/kit/fields/kit_text_field.h"
#include "app/kit/input/action.h"
#include "app/kit/look/kit_icon_name.h"

namespace zeq {

class KitIconButton;
class NumberField;

/// A number as it is typed: "", "0." and "12." are legal on the way.
struct NumberEntry {
    QString text = {};
    bool isDecimal = false;
    /// 0: no limit.
    int mostDigits = 0;
    /// Digits that count nothing, as of a phone: those in front stay.
    bool keepsZeros = false;
    /// The number stood there before: the first digit or point takes its place, erasing edits it.
    bool isOld = false;
    /// A decimal sign in a whole number: nothing more is taken.
    bool isOver = false;
    /// There were digits behind that sign.
    bool isWrong = false;

    void digit(QChar digit);
    void point();
    void erase();
    /// Digits and the first decimal point of any text, as an old number.
    void read(const QString& initial);
};

struct NumberPrompt {
    QString title;
    QString initial = {};
    /// One number of a form: the Tab key, which always confirms it, leads on from where it was asked for.
    bool isInForm = false;
    bool isDecimal = false;
    /// Of a phone or a register: a zero in front stays.
    bool keepsZeros = false;
    /// Grouped, with ₮, 12 digits at most.
    bool isMoney = false;
    QString unit = {};
    QString hint = {};
    /// True: the value isn't acceptable; the hint turns red.
    std::function<bool(const QString&)> isOver = {};
    QString label = {};
    /// Given: an empty value can't be confirmed. "Болсон" otherwise.
    QString confirm = {};
    /// Given: no number is something else than 0, and shows as "—". True: it can be confirmed, which takes
    /// back the number that stood there.
    std::optional<bool> mayBeNone = {};
    /// Shows a window instead of a dialog.
    std::optional<KitIconName> icon = {};
    /// Makes what stands above the number, such as the item that it is for.
    std::function<QWidget*()> content = {};
    /// What a scanner reads meanwhile. It ends a number that somebody has begun, as Enter does, and comes
    /// behind it then.
    std::function<void(const QString& code, bool isBehindNumber)> takeCode = {};
    /// "3*" is typed for the next code, and isn't the number that is asked for.
    std::function<void(int)> takeCount = {};
    /// A code is the next thing's: it confirms the number as Enter does, and is for the page below.
    bool endsWithCode = false;
    /// Takes each confirmed number and gives what the same window asks for after it; none: it closes. Needs
    /// an icon.
    std::function<std::optional<NumberPrompt>(const QString& typed)> next = {};
};

/// Lets a cashier type one number with the pad or the keyboard. The text as it was typed; none: closed.
Task<std::optional<QString>> promptText(const QWidget* from, NumberPrompt prompt);

/// For a number that shows and is typed with such a pad: a digit over it opens the pad, and is the first one
/// there. False: the key is none.
bool typeIntoPad(const QWidget* number, const QKeyEvent& key, const std::function<void()>& open);

/// What every number does, also without a button for that, unless it has keys beside it.
void openPadByFinger(NumberField* field);
/// Puts a button into a field for digits that opens a pad for them, as a finger on the field does. The Tab
/// key goes past it.
KitIconButton* addPadButton(KitTextField* field, Work work);
/// The same, with the pad that fills the field. `prompt`: for what the field is about then.
KitIconButton* addNumberPad(KitTextField* field, std::function<NumberPrompt()> prompt);
KitIconButton* addNumberPad(KitTextField* field, NumberPrompt prompt);

}  // namespace zeq

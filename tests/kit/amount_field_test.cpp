/*
 * Drives number and text fields with clicks, keys and pads on a shown stage, and checks the text,
 * amount and error that come out. Two pieces are tested without a window: editedNumber, which
 * turns one edit into a new text, caret and verdict, and NumberEntry, which builds a text key by
 * key. The field tests mix keyboard and pad on one field through enter(), and the pad tests await
 * the pad's answer in a coroutine. Where a pause decides the outcome, a ManualClock is moved by
 * hand, so the speed of the machine doesn't matter.
 */
#include "app/kit/fields/amount_field.h"

#include <gmock/gmock.h>

#include "app/kit/buttons/kit_button.h"
#include "app/kit/fields/keypad.h"
#include "app/kit/fields/number_pad.h"
#include "app/kit/fields/search_field.h"
#include "app/kit/layout/box.h"
#include "tests/kit/shown_stage.h"

namespace zeq {

/// "12 3|45": the caret stands at the bar.
static NumberText marked(QString text) {
    // The place is read before the bar is taken out: "12 3|45" gives caret 4 in "12 345". A text
    // without a bar would give -1.
    const auto caret = static_cast<int>(text.indexOf(u'|'));
    return {text.remove(u'|'), caret};
}

TEST(NumberField, OpensAPadForAFingerUnlessThereAreKeysBesideIt) {
    auto* field = new AmountField(u"sum"_s, {.label = u"Дүн"_s});
    ShownStage window(field);
    for (const QString& key : {u"sum"_s, u"keypad-7"_s, u"number-pad-done"_s})
        window.tap(key);
    // The three taps open the pad, type 7 and confirm. Only the confirmed 7 reaches the amount.
    EXPECT_EQ(field->amount(), Tugriks(7));
    // With keys at hand the same tap must open no pad, so its done button can't be found.
    field->setHasKeys(true);
    window.tap(u"sum"_s);
    EXPECT_FALSE(window.spot(u"number-pad-done"_s));
}

// There is no room beside a letter, or an hour, for what is typed.
TEST(KitTextField, AShortTextIsTypedOverHoweverOftenItWasPressed) {
    auto* field = new KitTextField(u"letter"_s, {.label = u"Үсэг"_s});
    // The field is full with one character, so a letter typed beside the old one would find no
    // room. Each letter has to replace what stands there.
    field->setMaxLength(1);
    field->replaceOnArrival(true);
    field->setText(u"A"_s);
    ShownStage window(field);
    for (const QChar letter : u"BCD"_s) {
        window.tap(u"letter"_s);
        // The second press on a field that already has the focus would normally set a caret and
        // drop the marking. The next letter must still replace the old one.
        QTest::mouseClick(field->input(), Qt::LeftButton, {}, {2, 8});
        QTest::keyClicks(field->input(), letter);
        EXPECT_EQ(field->text(), letter);
    }
}

// Gives editedNumber the text before an edit and the raw text with its caret after it, as an input
// holds them once a key has come through. The function alone decides what is shown, so the caret
// is checked along with the text.
TEST(NumberField, RewritesEveryEdit) {
    // The forms differ in what they allow: only weight takes a decimal point and a sign, and only
    // hour keeps a leading zero, so "09" stays there while an amount makes "05" into "5".
    constexpr NumberForm amount{.mostDigits = 12, .isGrouped = true}, whole{.mostDigits = 4},
        weight{.isDecimal = true, .isSigned = true}, hour{.mostDigits = 2, .keepsZeros = true};
    // Each row is form, text before, raw edit, text after, verdict. A comma before three digits
    // groups ("15,000" is 15 000), but "15,50" is refused whole, as 1 550 would be a wrong sum.
    // Where only the blank of "1 234" was erased, the digit before it goes too, which leaves
    // "234". One digit too many is ignored and the old text stays, while a long number put into an
    // empty field is cut to its first 12 digits.
    const std::tuple<NumberForm, QString, QString, QString, NumberEdit> cases[] = {
        {amount, u"12 345"_s, u"12 3456|"_s, u"123 456|"_s, NumberEdit::taken},
        {amount, u"12 345"_s, u"12 345.|"_s, u"12 345|"_s, NumberEdit::refused},
        {amount, {}, u"1500.00|"_s, u"|"_s, NumberEdit::refused},
        {amount, {}, u".|"_s, u"|"_s, NumberEdit::ignored},
        {amount, {}, u"15,000|"_s, u"15 000|"_s, NumberEdit::taken},
        {amount, {}, u"1,250,000 ₮|"_s, u"1 250 000|"_s, NumberEdit::taken},
        {amount, {}, u"15,50|"_s, u"|"_s, NumberEdit::refused},
        {amount, {}, u"15,000.50|"_s, u"|"_s, NumberEdit::refused},
        {amount, u"1 234"_s, u"1|234"_s, u"|234"_s, NumberEdit::taken},
        {amount, u"12 345"_s, u"12 |45"_s, u"1 2|45"_s, NumberEdit::taken},
        {amount, u"12 345"_s, u"129| 345"_s, u"129| 345"_s, NumberEdit::taken},
        // " 3" was marked, and 3 typed.
        {amount, u"9 326"_s, u"93|26"_s, u"9 3|26"_s, NumberEdit::taken},
        {amount, u"5"_s, u"|"_s, u"|"_s, NumberEdit::taken},
        // A blank over all of it.
        {amount, u"9 326"_s, u" |"_s, u"9 326|"_s, NumberEdit::ignored},
        {weight, u"1.5"_s, u" |"_s, u"1.5|"_s, NumberEdit::ignored},
        {amount, u"12"_s, u"1a|2"_s, u"1|2"_s, NumberEdit::refused},
        {amount, u"0"_s, u"05|"_s, u"5|"_s, NumberEdit::taken},
        {amount, u"123 456 789 012"_s, u"123 456 789 0123|"_s, u"123 456 789 012|"_s, NumberEdit::ignored},
        {amount, u"123 456 789 012"_s, u"9|123 456 789 012"_s, u"|123 456 789 012"_s, NumberEdit::ignored},
        {amount, {}, u"12345678901234|"_s, u"123 456 789 012|"_s, NumberEdit::taken},
        {whole, u"24"_s, u"241|"_s, u"241|"_s, NumberEdit::taken},
        {whole, u"2400"_s, u"24001|"_s, u"2400|"_s, NumberEdit::ignored},
        {whole, {}, u"-|"_s, u"|"_s, NumberEdit::refused},
        {weight, u"1"_s, u"1,|"_s, u"1.|"_s, NumberEdit::taken},
        {weight, u"1.5"_s, u"1.5.|"_s, u"1.5|"_s, NumberEdit::refused},
        {weight, u"3"_s, u".|"_s, u"0.|"_s, NumberEdit::taken},
        {weight, {}, u"-.5|"_s, u"-0.5|"_s, NumberEdit::taken},
        {hour, u"0"_s, u"09|"_s, u"09|"_s, NumberEdit::taken},
    };
    for (const auto& [form, before, edit, after, verdict] : cases) {
        // The marked text of the row is split again here, so a right number with its caret in the
        // wrong place fails too.
        EXPECT_EQ(editedNumber(before, marked(edit), form), std::pair(marked(after), verdict))
            << edit.toStdString();
    }
}

/// Types what a row says: "k" by the keyboard, "p" by a pad on the screen, "<" erases. "c" clicks the field,
/// "w" is a moment in another program, "z" takes back.
static void enter(ShownStage& window, NumberField* field, const QString& keys) {
    // The keyboard is assumed until a row says "p". The choice then holds until the next "k" or
    // "p", so "ck6p0000" types the 6 on the keyboard and the zeros on the pad.
    bool isPad = false;
    for (const QChar key : keys) {
        if (key == u'k' || key == u'p') {
            isPad = key == u'p';
        } else if (key == u'c') {
            // Near the right edge, so that a click which sets the caret sets it behind the last
            // digit: the row "cck5" turns 12 into 125.
            QTest::mouseClick(field->input(), Qt::LeftButton, {}, {field->input()->width() - 6, 8});
        } else if (key == u'd') {
            // "d" is a double click. By itself it would mark one word, and in "50 000" that is
            // only a group, but the row "dk7" expects the whole number to be replaced.
            QTest::mouseDClick(field->input(), Qt::LeftButton, {}, {field->input()->width() - 6, 8});
        } else if (key == u'w') {
            // Both events go straight to the input with the reason that a change of window has. A
            // number half typed must survive them: in "ck6w0000" the zeros go on behind the 6.
            for (const QEvent::Type type : {QEvent::FocusOut, QEvent::FocusIn}) {
                QFocusEvent event(type, Qt::ActiveWindowFocusReason);
                QApplication::sendEvent(field->input(), &event);
            }
        } else if (key == u'z') {
            QTest::keyClick(field->input(), Qt::Key_Z, Qt::ControlModifier);
        } else if (key == u't') {
            // "t" is Tab. It goes through the window and not to the input, because the focus is
            // still on another control when it is pressed.
            window.key(Qt::Key_Tab);
        } else if (key == u'<') {
            // Pad keys call the field directly, so they work without the focus, while the
            // keyboard's keys are events sent to the input.
            isPad ? field->eraseKey() : QTest::keyClick(field->input(), Qt::Key_Backspace);
        } else {
            isPad ? field->typeKey(key) : QTest::keyClicks(field->input(), key);
        }
    }
}

// Whoever arrives at a field, by click, by Tab or by a first pad key, means a new number. After
// that first key the typing goes on behind it, whichever way the next keys come.
TEST(NumberField, TakesTheNewNumberForTheOldOne) {
    // With 12 in the field, "p<5" gives 15, since the pad erases the last digit, but "ck<5" gives
    // 5, since Backspace erases all that the click marked. In "ck9500z" one taking back undoes the
    // whole typing and returns 8 900, and a second one brings 9 500 again. In "ck15.50" nothing
    // behind the point is taken, so 15 stays and doesn't become 1 550.
    const std::tuple<QString, QString, QString> cases[] = {
        // old, keys, new
        {u"1"_s, u"ck24"_s, u"24"_s},
        {u"1"_s, u"tk24"_s, u"24"_s},
        {u"1"_s, u"p24"_s, u"24"_s},
        {u"1"_s, u"cp24"_s, u"24"_s},
        {{}, u"ck24"_s, u"24"_s},
        {{}, u"p24"_s, u"24"_s},
        {u"50000"_s, u"p60000"_s, u"60 000"_s},
        {u"50000"_s, u"ck6p0000"_s, u"60 000"_s},
        {u"50000"_s, u"p60ck7"_s, u"7"_s},
        {u"50000"_s, u"dk7"_s, u"7"_s},
        {u"1"_s, u"tkwc24"_s, u"24"_s},
        {u"50000"_s, u"ck6w0000"_s, u"60 000"_s},
        {u"50000"_s, u"ck6wc0000"_s, u"60 000"_s},
        // Whoever clicks again behind a slip means the whole number again.
        {u"50000"_s, u"ck6c7"_s, u"7"_s},
        // The second click sets the caret.
        {u"12"_s, u"cck5"_s, u"125"_s},
        {u"12"_s, u"p<5"_s, u"15"_s},
        {u"12"_s, u"cp<5"_s, u"15"_s},
        {u"12"_s, u"ck<5"_s, u"5"_s},
        // What isn't taken leaves the old number to be typed over.
        {u"8900"_s, u"ckx9500"_s, u"9 500"_s},
        {u"8900"_s, u"ck9500z"_s, u"8 900"_s},
        {u"8900"_s, u"ck9500z7"_s, u"7"_s},
        {u"8900"_s, u"ck9500zz"_s, u"9 500"_s},
        {{}, u"ck95z"_s, {}},
        // A point before any digit means nothing, also over an old number.
        {{}, u"ck.50000"_s, u"50 000"_s},
        {{}, u"p.50000"_s, u"50 000"_s},
        {u"100"_s, u"ck.50000"_s, u"50 000"_s},
        {{}, u"ck15,000"_s, u"15 000"_s},
        {{}, u"ck15.50"_s, u"15"_s},
    };
    for (const auto& [before, keys, after] : cases) {
        // The other button comes first and holds the focus, so each row really arrives at the
        // field from elsewhere, and one Tab is enough to get there.
        auto* other = new KitButton(u"other"_s, u"Өөр"_s);
        auto* field = new AmountField(u"amount"_s, {.suffix = u"₮"_s});
        ShownStage window(holder(&row()->add(other).add(field)));
        other->setFocus();
        // An empty text reads as 0 here. The row "ck95z" expects an empty field again, not a "0".
        field->setAmount(Tugriks(before.toLongLong()));
        settle();
        enter(window, field, keys);
        EXPECT_EQ(field->text(), after) << before.toStdString() << " " << keys.toStdString();
    }
}

// 24 of these, and a moment later three of the next ones.
TEST(NumberField, ACountBehindANumberLeavesTheNumber) {
    // Each row is first keys, pause, second keys, text that stays, count reported. The star makes
    // the digits just typed a count and gives the field back what it held before them. After 2 s
    // the 3 stands alone, so 24 stays and 3 is reported. After 300 ms the 2 still belongs to the
    // 1, so 12 is reported and the old 1 returns.
    const std::tuple<QString, milliseconds, QString, QString, QString> cases[] = {
        {u"24"_s, 2s, u"3*"_s, u"24"_s, u"3"_s},
        {u"2"_s, 2s, u"12*"_s, u"2"_s, u"12"_s},
        {u"1"_s, 300ms, u"2*"_s, u"1"_s, u"12"_s},
        {u"24"_s, 2s, u"*"_s, u"1"_s, u"24"_s},
    };
    for (const auto& [first, pause, second, stays, expected] : cases) {
        // Time stands still between keys unless a row moves it, so digits typed in one go belong
        // together on a slow machine too.
        ManualClock clock(Instant(1h));
        auto* field = new NumberField(u"count"_s, {}, {});
        QString count;
        QObject::connect(field, &NumberField::counted, field, [&](const QString& text) { count = text; });
        ShownStage window(holder(&column()->add(field).stretch()));
        field->setText(u"1"_s);
        field->input()->setFocus();
        // The 1 is marked, so the first digit replaces it. It is also the number that comes back
        // when all that was typed turns out to be a count.
        field->input()->selectAll();
        QTest::keyClicks(field->input(), first);
        clock.advance(pause);
        QTest::keyClicks(field->input(), second);
        EXPECT_EQ(field->text(), stays) << first.toStdString() << ' ' << second.toStdString();
        EXPECT_EQ(count, expected);
    }
}

TEST(NumberField, TabLeadsPastThePadToTheNextField) {
    auto* count = new NumberField(u"count"_s, {});
    auto* phone = new KitTextField(u"phone"_s, {});
    auto* name = new KitTextField(u"name"_s, {});
    // A pad brings a button of its own beside the field, which the next test presses as
    // "margin-keys". Tab must not stop there.
    addNumberPad(count, NumberPrompt());
    addNumberPad(phone, NumberPrompt());
    ShownStage window(holder(&column()->add(count).add(phone).add(name)));
    count->setFocus();
    // Each Tab starts where the last one ended: from count to phone, then from phone to name, both
    // times past a pad.
    for (const KitTextField* next : {phone, name}) {
        window.key(Qt::Key_Tab);
        EXPECT_TRUE(next->input()->hasFocus()) << next->objectName().toStdString();
    }
}

/// The pad has no sign: a loss that a finger only looks at stays one.
TEST(NumberField, ThePadLeavesAMinusThatStoodThere) {
    auto* margin = new NumberField(u"margin"_s, {}, {.isDecimal = true, .isSigned = true});
    // The pad is told of decimals but of no sign, while the field allows both.
    addNumberPad(margin, {.isDecimal = true});
    ShownStage window(holder(&column()->add(margin)));
    margin->setText(u"-20"_s);
    window.press(u"margin-keys"_s);
    // Confirmed without a key, so the pad must hand back the old text whole and not the 20 it
    // could have typed itself.
    window.press(u"number-pad-done"_s);
    EXPECT_EQ(margin->text(), u"-20"_s);
    window.press(u"margin-keys"_s);
    // The first key starts a new number, so the minus goes with the old digits and the result is
    // 5, neither -5 nor -205.
    window.key(Qt::Key_5);
    window.press(u"number-pad-done"_s);
    EXPECT_EQ(margin->text(), u"5"_s);
}

TEST(AmountField, BackspaceAndDeletePassABlank) {
    auto* field = new AmountField(u"amount"_s, {.label = u"Төлөх дүн"_s});
    ShownStage window(holder(&row()->add(field)));
    field->setAmount(Tugriks(1234567));
    // The text is "1 234 567" and the caret stands behind the first blank. Backspace must take the
    // 1 before it, as a blank alone would be put back at once and the key would seem dead.
    field->input()->setCursorPosition(2);
    QTest::keyClick(field->input(), Qt::Key_Backspace);
    EXPECT_EQ(field->text(), u"234 567"_s);
    // Now the caret stands before the blank of "234 567". Delete takes the 5 behind it, and 23 467
    // is grouped anew.
    field->input()->setCursorPosition(3);
    QTest::keyClick(field->input(), Qt::Key_Delete);
    EXPECT_EQ(field->text(), u"23 467"_s);
    field->setAmount({});
    EXPECT_EQ(field->text(), QString());
    field->setText(u"20000"_s);
    EXPECT_EQ(field->text(), u"20 000"_s) << "as a number pad gives it";
}

TEST(AmountField, TakesNothingBehindADecimalSign) {
    // Point and comma are treated alike when typed key by key, since at that moment no three
    // digits follow.
    for (const QString& typed : {u"1500.50"_s, u"1500,50"_s}) {
        auto* field = new AmountField(u"amount"_s, {.label = u"Төлөх дүн"_s});
        ShownStage window(holder(&row()->add(field)));
        QTest::keyClicks(field->input(), typed);
        EXPECT_EQ(field->amount(), Tugriks(1500));
        EXPECT_FALSE(field->error().isEmpty());
        // Backspace erases the last 0 of 1 500 and ends the refusal, so the 5 is taken behind 150
        // and the error goes.
        QTest::keyClick(field->input(), Qt::Key_Backspace);
        QTest::keyClicks(field->input(), u"5"_s);
        EXPECT_EQ(field->amount(), Tugriks(1505));
        EXPECT_TRUE(field->error().isEmpty());
    }
}

// The point lies between 0 and Enter.
TEST(AmountField, EnterAlwaysLeadsOn) {
    // The number is how many Returns it takes, without the hasty one in between. A bare point
    // costs nothing, but a digit behind it, a minus or a letter was refused, and the first Return
    // then only holds the user up.
    const std::pair<QString, int> cases[] = {
        {u"10000"_s, 1}, {u"10000."_s, 1}, {u"10000.5"_s, 2}, {u"10000-"_s, 2}, {u"10000x"_s, 2}};
    for (const auto& [typed, presses] : cases) {
        auto* field = new AmountField(u"amount"_s, {.label = u"Төлөх дүн"_s});
        int submitted = 0;
        QObject::connect(field, &KitTextField::submitted, field, [&] { ++submitted; });
        ManualClock clock(Instant(1h));
        ShownStage window(holder(&row()->add(field)));
        QTest::keyClicks(field->input(), typed);
        for (int i = 1; i <= presses; ++i) {
            EXPECT_EQ(submitted, 0) << typed.toStdString();
            QTest::keyClick(field->input(), Qt::Key_Return);
            if (i == presses) break;
            clock.advance(200ms);
            // Comes 200 ms after the first and must not submit. The next Return comes 400 ms later
            // and does.
            QTest::keyClick(field->input(), Qt::Key_Return);
            EXPECT_EQ(submitted, 0) << "nobody has read so soon what isn't taken";
            clock.advance(400ms);
        }
        EXPECT_EQ(submitted, 1) << typed.toStdString();
        // What was refused never got into the number, so the amount is 10 000 in every row.
        EXPECT_EQ(field->amount(), Tugriks(10'000)) << typed.toStdString();
        EXPECT_EQ(field->error(), QString()) << typed.toStdString();
    }
}

TEST(AmountField, ShowsAllDigitsWhereThereIsLittleRoom) {
    auto* field = new AmountField(u"amount"_s, {.suffix = u"₮"_s}, AmountField::Size::line);
    field->setFixedWidth(120);
    ShownStage window(holder(&row()->add(field)));
    // Measures with the font in use at the moment of the call, so it has to be called after the
    // amount was set.
    const auto width = [field] {
        return field->input()->fontMetrics().horizontalAdvance(field->input()->text());
    };
    field->setAmount(Tugriks(500));
    // Taken with a short number that needs no smaller letters, as the size to compare with.
    const int letters = field->input()->font().pixelSize();
    field->setAmount(Tugriks(112'500'000));
    EXPECT_LT(width(), field->input()->width());
    EXPECT_LT(field->input()->font().pixelSize(), letters);
    field->setAmount(Tugriks(500));
    // The size must be found from the full one each time. If it only ever shrank, one long number
    // would leave the field small.
    EXPECT_EQ(field->input()->font().pixelSize(), letters);
}

TEST(NumberEntry, TakesTheNewNumberForTheOldOne) {
    const std::tuple<QString, QString, bool, QString> cases[] = {
        {u"1"_s, u"5"_s, false, u"5"_s},     {u"1"_s, u"<5"_s, false, u"5"_s},
        {u"12"_s, u"<5"_s, false, u"15"_s},  {u"1"_s, u".12"_s, false, u"12"_s},
        {u"1.5"_s, u".2"_s, true, u"0.2"_s}, {{}, u".12"_s, false, u"12"_s}};
    for (const auto& [old, keys, isDecimal, text] : cases) {
        NumberEntry entry{.isDecimal = isDecimal};
        // A text that was read counts as old: the next digit or point replaces it, while erasing
        // keeps it and takes its last digit. So 12 with "<5" becomes 15, and 1.5 with ".2" becomes
        // 0.2.
        entry.read(old);
        for (const QChar key : keys)
            key == u'.' ? entry.point() : key == u'<' ? entry.erase() : entry.digit(key);
        EXPECT_EQ(entry.text, text) << old.toStdString() << " " << keys.toStdString();
    }
}

TEST(NumberEntry, KeepsALegalNumber) {
    // "<" erases.
    const std::tuple<QString, bool, int, QString> cases[] = {
        {u"005"_s, false, 0, u"5"_s},     {u".5"_s, true, 0, u"0.5"_s},  {u"1.2.3"_s, true, 0, u"1.23"_s},
        {u"1.2"_s, false, 0, u"1"_s},     {u"12."_s, true, 0, u"12."_s}, {u"1<<"_s, false, 0, {}},
        {u"12345"_s, false, 4, u"1234"_s}};
    for (const auto& [keys, isDecimal, most, text] : cases) {
        NumberEntry entry{.isDecimal = isDecimal, .mostDigits = most};
        for (const QChar key : keys) {
            if (key == u'.')
                entry.point();
            else if (key == u'<')
                entry.erase();
            else
                entry.digit(key);
        }
        EXPECT_EQ(entry.text, text) << keys.toStdString();
    }
    NumberEntry entry{.isDecimal = true};
    // Reading drops blanks and the sign of the currency and makes the comma a point. The 7 then
    // replaces all of it.
    entry.read(u"1 250,5 ₮"_s);
    EXPECT_EQ(entry.text, u"1250.5"_s);
    entry.digit(u'7');
    EXPECT_EQ(entry.text, u"7"_s);
    // A telephone number is no amount: its zeros in front belong to it.
    NumberEntry phone{.keepsZeros = true};
    for (const QChar digit : u"0070"_s)
        phone.digit(digit);
    EXPECT_EQ(phone.text, u"0070"_s);
}

struct PadUser : QWidget {
    Task<> prompt() {
        // 240 is the highest that passes. A text that toInt can't read counts as 0 and so is never
        // too much.
        NumberPrompt prompt{.title = u"Түгжих хугацаа"_s,
                            .isOver = [](const QString& text) { return text.toInt() > 240; }};
        const auto text = co_await promptText(this, std::move(prompt));
        // A pad closed without an answer leaves the word "closed", so it can't be mistaken for one
        // that is still open.
        answers << text.value_or(u"closed"_s);
    }
    QStringList answers;
    // Declared last and so destroyed first: a prompt still waiting ends before the answers it
    // writes to.
    Flows flows;
};

TEST(NumberPad, TakesKeysAndRefusesWhatIsTooMuch) {
    auto* asker = new PadUser;
    ShownStage window(asker);
    asker->flows.start(asker->prompt());
    settle();
    // A screen key, a key of the number block and a plain key all type into one number, here 241.
    window.press(u"keypad-2"_s);
    window.key(Qt::Key_4, Qt::KeypadModifier);
    window.key(Qt::Key_1);
    // A held Enter counts for nothing, and 241 is too much.
    QKeyEvent held(QEvent::KeyPress, Qt::Key_Return, Qt::NoModifier, {}, true);
    QApplication::sendEvent(QApplication::focusWidget(), &held);
    window.key(Qt::Key_Enter);
    EXPECT_TRUE(asker->answers.isEmpty());
    // Erasing after the refusal works on the refused number, so 241 becomes 24. Only a digit would
    // start afresh.
    window.key(Qt::Key_Backspace);
    QApplication::sendEvent(QApplication::focusWidget(), &held);
    settle();
    EXPECT_TRUE(asker->answers.isEmpty());
    window.key(Qt::Key_Return);
    EXPECT_EQ(asker->answers, QStringList{u"24"_s});
}

TEST(NumberPad, WhatIsTypedAfterARefusalIsAnotherNumber) {
    auto* asker = new PadUser;
    ShownStage window(asker);
    asker->flows.start(asker->prompt());
    settle();
    // The first Return refuses 241. The 1 and 9 then start a new number, where typing on would
    // give 24119.
    for (const Qt::Key key :
         {Qt::Key_2, Qt::Key_4, Qt::Key_1, Qt::Key_Return, Qt::Key_1, Qt::Key_9, Qt::Key_Return})
        window.key(key);
    EXPECT_EQ(asker->answers, QStringList{u"19"_s});
}

TEST(NumberPad, EnterAlwaysLeadsOn) {
    for (const bool isFinger : {false, true}) {
        ManualClock clock(Instant(1h));
        auto* asker = new PadUser;
        ShownStage window(asker);
        asker->flows.start(asker->prompt());
        settle();
        // This prompt takes no decimals, so the point closes 24 and the 5 is refused.
        for (const Qt::Key key : {Qt::Key_2, Qt::Key_4, Qt::Key_Period, Qt::Key_5})
            window.key(key);
        const auto confirm = [&] {
            isFinger ? window.press(u"number-pad-done"_s) : window.key(Qt::Key_Return);
            settle();
        };
        confirm();
        EXPECT_TRUE(asker->answers.isEmpty()) << "the 5 wasn't taken";
        // The clock hasn't moved since the first try, so this one is too soon to count as a second
        // decision.
        confirm();
        EXPECT_TRUE(asker->answers.isEmpty()) << "a double click";
        clock.advance(500ms);
        confirm();
        EXPECT_EQ(asker->answers, QStringList{u"24"_s});
    }
}

TEST(NumberPad, AHeldKeyGoesOnInItsOwnWindowOnly) {
    auto* asker = new PadUser;
    ShownStage window(asker);
    const auto backspace = [&](bool isHeld) {
        QKeyEvent event(QEvent::KeyPress, Qt::Key_Backspace, Qt::NoModifier, {}, isHeld);
        // Sent to the window itself and not to a widget, so the application decides who gets a
        // held key, as it does with real ones.
        QApplication::sendEvent(window.stage.windowHandle(), &event);
        settle();
    };
    // This press belongs to the page, before the pad is open. Its repeats must not erase in the
    // pad, so 24 stays.
    backspace(false);
    asker->flows.start(asker->prompt());
    settle();
    window.press(u"keypad-2"_s);
    window.press(u"keypad-4"_s);
    backspace(true);
    EXPECT_EQ(window.spot(u"number-pad-value"_s).widget->accessibleName(), u"24"_s);
    // A fresh press in the pad erases the 4, and its repeat erases the 2. The emptied pad reads as
    // 0.
    backspace(false);
    backspace(true);
    EXPECT_EQ(window.spot(u"number-pad-value"_s).widget->accessibleName(), u"0"_s);
}

TEST(NumberPad, FitsALowScreen) {
    auto* asker = new PadUser;
    ShownStage window(asker, {1024, 560});
    asker->flows.start(asker->prompt());
    settle();
    const Spot zero = window.spot(u"keypad-0"_s);
    // The box of a key is in its widget's own measure, so both places are brought to the stage
    // before they are compared.
    const QRect place(zero.widget->mapTo(&window.stage, zero.box().topLeft()), zero.box().size());
    const Spot done = window.spot(u"number-pad-done"_s);
    EXPECT_LT(place.bottom(), done.widget->mapTo(&window.stage, QPoint(0, 0)).y());
    EXPECT_GE(place.height(), 30);
}

TEST(KitSearchField, ReportsItsEmptyingOnce) {
    auto* field = new KitSearchField(u"search"_s, u"Хайх"_s);
    QStringList texts;
    QObject::connect(field, &KitTextField::textEdited, [&](const QString& text) { texts << text; });
    ShownStage window(holder(&row()->add(field)));
    EXPECT_FALSE(window.spot(u"search-clear"_s));
    QTest::keyClicks(field->input(), u"ab"_s);
    settle();
    window.press(u"search-clear"_s);
    // One report for each letter and one for the emptying, which must not come twice though a
    // button caused it and the input changed.
    EXPECT_EQ(texts, (QStringList{u"a"_s, u"ab"_s, {}}));
    EXPECT_FALSE(window.spot(u"search-clear"_s));
}

}  // namespace zeq

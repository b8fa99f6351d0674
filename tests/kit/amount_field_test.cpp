#include "app/kit/fields/amount_field.h"

#include <gmock/gmock.h>

#include "app/kit/fields/keypad.h"
#include "app/kit/fields/number_pad.h"
#include "app/kit/fields/search_field.h"
#include "app/kit/layout/box.h"
#include "tests/kit/shown_stage.h"

namespace zeq {

/// "12 3|45": the caret stands at the bar.
static AmountText marked(QString text) {
    const auto caret = static_cast<int>(text.indexOf(u'|'));
    return {text.remove(u'|'), caret};
}

TEST(AmountField, RewritesEveryEdit) {
    const std::tuple<QString, QString, QString> cases[] = {
        {u"12 345"_s, u"12 3456|"_s, u"123 456|"_s},
        {u"12 345"_s, u"12 345.|"_s, u"12 345|"_s},
        {{}, u"1500.00|"_s, u"|"_s},
        {u"1 234"_s, u"1|234"_s, u"|234"_s},
        {u"12 345"_s, u"12 |45"_s, u"1 2|45"_s},
        {u"12 345"_s, u"129| 345"_s, u"129| 345"_s},
        {u"5"_s, u"|"_s, u"|"_s},
        {u"12"_s, u"1a|2"_s, u"1|2"_s},
        {u"0"_s, u"05|"_s, u"5|"_s},
        {u"123 456 789 012"_s, u"123 456 789 0123|"_s, u"123 456 789 012|"_s},
        {u"123 456 789 012"_s, u"9|123 456 789 012"_s, u"|123 456 789 012"_s},
        {{}, u"12345678901234|"_s, u"123 456 789 012|"_s},
    };
    for (const auto& [before, edit, after] : cases)
        EXPECT_EQ(editedAmount(before, marked(edit)), marked(after)) << edit.toStdString();
}

TEST(AmountField, BackspaceAndDeletePassABlank) {
    auto* field = new AmountField(u"amount"_s, {.label = u"Төлөх дүн"_s});
    ShownStage window(holder(&row()->add(field)));
    field->setAmount(Tugriks(1234567));
    field->input()->setCursorPosition(2);
    QTest::keyClick(field->input(), Qt::Key_Backspace);
    EXPECT_EQ(field->text(), u"234 567"_s);
    field->input()->setCursorPosition(3);
    QTest::keyClick(field->input(), Qt::Key_Delete);
    EXPECT_EQ(field->text(), u"23 467"_s);
    field->setAmount({});
    EXPECT_EQ(field->text(), QString());
}

TEST(AmountField, TakesNothingBehindADecimalSign) {
    for (const QString& typed : {u"1500.50"_s, u"1500,50"_s}) {
        auto* field = new AmountField(u"amount"_s, {.label = u"Төлөх дүн"_s});
        ShownStage window(holder(&row()->add(field)));
        QTest::keyClicks(field->input(), typed);
        EXPECT_EQ(field->amount(), Tugriks(1500));
        EXPECT_FALSE(field->error().isEmpty());
        QTest::keyClick(field->input(), Qt::Key_Backspace);
        QTest::keyClicks(field->input(), u"5"_s);
        EXPECT_EQ(field->amount(), Tugriks(1505));
        EXPECT_TRUE(field->error().isEmpty());
    }
}

TEST(AmountField, ShowsAllDigitsWhereThereIsLittleRoom) {
    auto* field = new AmountField(u"amount"_s, {.suffix = u"₮"_s}, AmountField::Size::line);
    field->setFixedWidth(120);
    ShownStage window(holder(&row()->add(field)));
    const auto width = [field] {
        return field->input()->fontMetrics().horizontalAdvance(field->input()->text());
    };
    field->setAmount(Tugriks(500));
    const int letters = field->input()->font().pixelSize();
    field->setAmount(Tugriks(112'500'000));
    EXPECT_LT(width(), field->input()->width());
    EXPECT_LT(field->input()->font().pixelSize(), letters);
    field->setAmount(Tugriks(500));
    EXPECT_EQ(field->input()->font().pixelSize(), letters);
}

TEST(NumberEntry, KeepsALegalNumber) {
    // "c" clears, "<" erases.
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
    entry.read(u"1 250,5 ₮"_s);
    EXPECT_EQ(entry.text, u"1250.5"_s);
}

struct PadUser : QWidget {
    Task<> prompt() {
        NumberPrompt prompt{.title = u"Түгжих хугацаа"_s,
                            .isOver = [](const QString& text) { return text.toInt() > 240; }};
        const auto text = co_await promptText(this, std::move(prompt));
        answers << text.value_or(u"closed"_s);
    }
    QStringList answers;
    Flows flows;
};

TEST(NumberPad, TakesKeysAndRefusesWhatIsTooMuch) {
    auto* asker = new PadUser;
    ShownStage window(asker);
    asker->flows.start(asker->prompt());
    settle();
    window.press(u"keypad-2"_s);
    window.key(Qt::Key_4, Qt::KeypadModifier);
    window.key(Qt::Key_1);
    // A held Enter counts for nothing, and 241 is too much.
    QKeyEvent held(QEvent::KeyPress, Qt::Key_Return, Qt::NoModifier, {}, true);
    QApplication::sendEvent(QApplication::focusWidget(), &held);
    window.key(Qt::Key_Enter);
    EXPECT_TRUE(asker->answers.isEmpty());
    window.key(Qt::Key_Backspace);
    QApplication::sendEvent(QApplication::focusWidget(), &held);
    settle();
    EXPECT_TRUE(asker->answers.isEmpty());
    window.key(Qt::Key_Return);
    EXPECT_EQ(asker->answers, QStringList{u"24"_s});
}

TEST(NumberPad, FitsALowScreen) {
    auto* asker = new PadUser;
    ShownStage window(asker, {1024, 560});
    asker->flows.start(asker->prompt());
    settle();
    const Spot zero = window.spot(u"keypad-0"_s);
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
    EXPECT_EQ(texts, (QStringList{u"a"_s, u"ab"_s, {}}));
    EXPECT_FALSE(window.spot(u"search-clear"_s));
}

}  // namespace zeq

/*
 * Checks how days and ranges are chosen, from the plain rules up to the fields of a form.
 * CalendarChoice, the quick ranges and MonthGrid are tested by themselves, and KitCalendar on a
 * stage. DayAsker then carries a day field and a range field, whose calendar window is worked by
 * mouse, by keyboard and by typing. Where a result depends on today, a ManualClock is set before
 * the widgets are made. For typed days the tests follow three things together: the value, the
 * error shown and what endTyping returns.
 */
#include <gmock/gmock.h>

#include "app/kit/layout/box.h"
#include "app/kit/pickers/calendar_choice.h"
#include "app/kit/pickers/date_fields.h"
#include "app/kit/pickers/month_calendar.h"
#include "tests/kit/shown_stage.h"

namespace zeq {

static QDate march(int day) {
    return {2026, 3, day};
}

TEST(Calendar, ARangeTakesTwoTapsInAnyOrder) {
    CalendarChoice choice{.isRange = true, .start = march(1), .end = march(2)};
    // The range is complete, so this tap begins a new one. Until the second tap the caption leaves
    // the end open, while range() already gives the single day. The tap on the 5th lies before the
    // 10th and the two change places; the third tap begins anew.
    choice.tap(march(10));
    EXPECT_EQ(choice.caption(), u"2026/03/10 – …");
    EXPECT_EQ(choice.range(), (DateRange{march(10), march(10)}));
    choice.tap(march(5));
    EXPECT_EQ(choice.range(), (DateRange{march(5), march(10)}));
    choice.tap(march(7));
    EXPECT_EQ(choice.caption(), u"2026/03/07 – …");
}

TEST(Calendar, QuickChoicesStayWithinTheBounds) {
    const auto texts = [](CalendarChoice choice) {
        QStringList texts;
        for (const QuickRange& quick : quickDateRanges(march(1), choice))
            texts << quick.text;
        return texts;
    };
    EXPECT_EQ(texts({.isRange = true}), (QStringList{u"Өнөөдөр"_s, u"7 хоног"_s, u"Энэ сар"_s}));
    // Today is 1 March, so the seven days reach back into February and fall outside the first
    // bound, while the month begins exactly on it.
    EXPECT_EQ(texts({.isRange = true, .bounds = {.first = march(1)}}),
              (QStringList{u"Өнөөдөр"_s, u"Энэ сар"_s}));
    // With the last day on 28 February, yesterday still fits a single day. A range is offered
    // nothing, as each of its choices contains today.
    EXPECT_EQ(texts({.bounds = {.last = QDate(2026, 2, 28)}}), QStringList{u"Өчигдөр"_s});
    EXPECT_EQ(texts({.isRange = true, .bounds = {.last = QDate(2026, 2, 28)}}), QStringList());
}

TEST(Calendar, AMonthBeginsOnTheMondayBefore) {
    struct {
        QDate month;
        const char* first;
    } const cases[] = {{{2026, 6, 1}, "calendar-day-2026-06-01"},   // begins on a Monday
                       {{2026, 3, 1}, "calendar-day-2026-02-23"},   // on a Sunday
                       {{2024, 2, 1}, "calendar-day-2024-01-29"}};  // a leap year
    for (const auto& [month, first] : cases) {
        MonthGrid grid(MonthLook::plain);
        grid.setDays({.month = month, .today = month});
        EXPECT_EQ(grid.part(0).key, QString::fromLatin1(first));
        // Six weeks of seven days in each of these months, however they fall. 1 February 2024 is a
        // Thursday, so its grid begins three days earlier, on 29 January.
        EXPECT_EQ(grid.partCount(), 42);
    }
}

TEST(Calendar, TurnsWithinTheBoundsAndReportsDays) {
    auto* calendar = new KitCalendar;
    calendar->setToday(march(17));
    calendar->setBounds({.first = march(15)});
    calendar->setMarked({march(20)});
    QList<QDate> chosen;
    calendar->whenChosen([&](QDate day) { chosen << day; });
    ShownStage window(calendar);
    const auto month = [&] { return window.spot(u"calendar-month"_s).widget->accessibleName(); };

    EXPECT_TRUE(window.spot(u"calendar-day-2026-03-20-marked"_s));
    EXPECT_FALSE(window.spot(u"calendar-day-2026-03-21-marked"_s));
    // February ends before the first bound of 15 March, so the calendar must not turn.
    window.press(u"calendar-previous"_s);
    EXPECT_EQ(month(), u"2026 оны 3-р сар");
    // 14 March lies before the bound and is not reported. The grid of March runs from 23 February
    // to 5 April, so 2 April can be pressed without turning the month, and the next turn leads to
    // April, not May.
    window.press(u"calendar-day-2026-03-14"_s);
    window.press(u"calendar-day-2026-04-02"_s);
    EXPECT_EQ(chosen, QList<QDate>{QDate(2026, 4, 2)});
    window.press(u"calendar-next"_s);
    EXPECT_EQ(month(), u"2026 оны 4-р сар");
    window.press(u"calendar-previous"_s);
    EXPECT_EQ(month(), u"2026 оны 3-р сар");

    // An owner that leads the month may refuse to follow.
    calendar->setShownMonth(march(1));
    QDate wished;
    calendar->whenMonthChanged([&](QDate month) { wished = month; });
    // Once the owner has set the shown month, a turn is only a wish: 1 April is reported, and
    // March stays because nobody sets the month again.
    window.press(u"calendar-next"_s);
    EXPECT_EQ(wished, QDate(2026, 4, 1));
    EXPECT_EQ(month(), u"2026 оны 3-р сар");
}

// A form with one field for a day up to 17 March and one for a range of 1 to 3 March. Both
// callbacks write the reported value back into their field, where the tests read it.
struct DayAsker : QWidget {
    DayAsker() {
        column(this)
            ->add(field = new DateField(u"day"_s, u"Өдөр"_s))
            .add(range = new DateRangeField(u"range"_s, {}));
        field->setBounds({.last = march(17)});
        field->whenChanged([this](QDate day) { field->setValue(day); });
        range->setRange({march(1), march(3)});
        range->whenChanged([this](DateRange chosen) { range->setRange(chosen); });
    }
    DateField* field;
    DateRangeField* range;
};

TEST(DatePicker, AnswersOnlyWithADayThatMayBeChosen) {
    const ManualClock clock(startOfDay(march(20)) + 10h);
    auto* screen = new DayAsker;
    ShownStage window(screen);
    // It opens on today, which lies behind the last day.
    window.press(u"day"_s);
    EXPECT_TRUE(window.spot(u"calendar-window"_s));
    // Today is 20 March and the last day allowed is the 17th. Neither today nor the 18th can be
    // saved, and the window stays open until a day within the bound is chosen.
    window.press(u"calendar-save"_s);
    EXPECT_TRUE(window.spot(u"calendar-window"_s));
    window.press(u"calendar-day-2026-03-18"_s);
    window.press(u"calendar-save"_s);
    EXPECT_TRUE(window.spot(u"calendar-window"_s));
    window.press(u"calendar-day-2026-03-16"_s);
    window.press(u"calendar-save"_s);
    EXPECT_FALSE(window.spot(u"calendar-window"_s));
    EXPECT_EQ(screen->field->text(), u"2026/03/16");
}

TEST(DatePicker, CancellingLeavesEverything) {
    auto* screen = new DayAsker;
    ShownStage window(screen);
    for (const bool byKey : {true, false}) {
        window.press(u"range"_s);
        // A tap outside doesn't close it.
        QTest::mouseClick(window.stage.childAt(5, 5), Qt::LeftButton, {}, {5, 5});
        settle();
        ASSERT_TRUE(window.spot(u"calendar-window"_s));
        // Begins a new range in the window, which has to be thrown away both by Escape and by the
        // cancel button.
        window.press(u"calendar-day-2026-03-10"_s);
        byKey ? window.key(Qt::Key_Escape) : window.press(u"calendar-cancel"_s);
        EXPECT_FALSE(window.spot(u"calendar-window"_s));
    }
    EXPECT_EQ(screen->range->range(), (DateRange{march(1), march(3)}));
}

TEST(DatePicker, TheKeyboardAloneChoosesARange) {
    auto* screen = new DayAsker;
    ShownStage window(screen);
    window.press(u"range"_s);
    // From 1 March over the edge of the month, and back.
    window.key(Qt::Key_PageUp);
    // 31 January stands only in the grid of February, so seeing it proves that Page Up turned the
    // month. The range then begins on 1 February; Page Down leads to 1 March, Right to the 2nd,
    // and the second Return ends the range and closes the window.
    EXPECT_TRUE(window.spot(u"calendar-day-2026-01-31"_s));
    window.key(Qt::Key_Return);
    window.key(Qt::Key_PageDown);
    window.key(Qt::Key_Right);
    window.key(Qt::Key_Return);
    EXPECT_EQ(screen->range->range(), (DateRange{QDate(2026, 2, 1), march(2)}));
    EXPECT_FALSE(window.spot(u"calendar-window"_s));
}

TEST(DatePicker, ADayCanBeTyped) {
    auto* screen = new DayAsker;
    ShownStage window(screen);
    // Typing into a field that has just got the focus replaces the day that stands there. Tab ends
    // the typing, and what is returned is the text after the field has read it.
    const auto type = [&](const QString& text) {
        screen->field->setFocus();
        QTest::keyClicks(screen->field, text);
        window.key(Qt::Key_Tab);
        return screen->field->text();
    };
    EXPECT_EQ(type(u"2026/3/1"_s), u"2026/03/01"_s);
    EXPECT_EQ(type(u"20260305"_s), u"2026/03/05"_s);
    EXPECT_TRUE(screen->field->error().isEmpty());
    // One day after the last bound, one that doesn't exist and one that is unfinished. Each leaves
    // the earlier day in place and shows an error.
    for (const QString& wrong : {u"20260318"_s, u"20260230"_s, u"2026"_s}) {
        EXPECT_EQ(type(wrong), u"2026/03/05"_s) << wrong.toStdString();
        EXPECT_FALSE(screen->field->error().isEmpty()) << wrong.toStdString();
    }
    // Tab goes past the button that empties it.
    screen->field->addClear(u"day-clear"_s, {}, [screen] { screen->field->setValue({}); });
    EXPECT_EQ(type(u"20260306"_s), u"2026/03/06"_s);
    // Had Tab stopped at the clear button, Return would press it here and the day would be gone.
    window.key(Qt::Key_Return);
    EXPECT_EQ(screen->field->text(), u"2026/03/06"_s);
    window.key(Qt::Key_Escape);
    screen->field->setFocus();
    // In a freshly focused field one Backspace takes out the whole day, not just its last digit.
    window.key(Qt::Key_Backspace);
    EXPECT_EQ(screen->field->text(), QString());
}

TEST(DatePicker, WhatIsTypedIsTheDayThatWasMeantOrIsToldOnce) {
    // The clock must be set before past is built below, since that takes its last day from
    // today(). A day without a year is read against 23 April 2026: 12/31 stays in 2026, 1/5
    // becomes 5 January 2027, yet 4/1, only three weeks back, stays in 2026. With past as the
    // bound 12/31 is refused and not moved to the year before.
    ManualClock clock(startOfDay(QDate(2026, 4, 23)) + 10h);
    const QDate old(2026, 3, 5), none;
    struct Case {
        QString typed;
        /// Invalid: it is refused.
        QDate meant;
        DayBounds bounds = {};
    };
    const DayBounds past{.last = today()};
    const std::vector<Case> cases{
        {u"2026/04/23"_s, {2026, 4, 23}},
        {u"2026/4/2"_s, {2026, 4, 2}},
        {u"20270630"_s, {2027, 6, 30}},
        {u"2027.6-30"_s, {2027, 6, 30}},
        {u"12/31"_s, {2026, 12, 31}},
        {u"1/5"_s, {2027, 1, 5}},
        {u"4/1"_s, {2026, 4, 1}},
        {u"26/12/31"_s, {2026, 12, 31}},
        {u"2026.4.2."_s, {2026, 4, 2}},
        {u"12.31."_s, {2026, 12, 31}},
        {u"12/31"_s, none, past},
        {u"4/20"_s, {2026, 4, 20}, past},
        {u"2026/04/24"_s, none, past},
        {u"2027/06/31"_s, none},
        {u"2026/02/30"_s, none},
        {u"31/12/2026"_s, none},
        {u"31/12/26"_s, none},
        {u"27/12/26"_s, none},
        {u"2026/1"_s, none},
        {u"12"_s, none},
        {u"15/1"_s, none},
    };
    for (const Case& each : cases) {
        // Saving straight after typing and leaving by Tab first must give the same result, so each
        // case runs both ways.
        for (const bool saves : {true, false}) {
            SCOPED_TRACE((each.typed + (saves ? u", saved"_s : u", Tab"_s)).toStdString());
            auto* screen = new DayAsker;
            QList<QDate> told;
            // Replaces the bound of 17 March that DayAsker sets; most of these days lie behind it.
            screen->field->setBounds(each.bounds);
            screen->field->whenChanged([&](QDate day) {
                told << day;
                screen->field->setValue(day);
            });
            // Setting a value from code must not call back, or the old day would turn up in told.
            screen->field->setValue(old);
            ShownStage window(screen);
            screen->field->setFocus();
            QTest::keyClicks(screen->field, each.typed);
            if (!saves) window.key(Qt::Key_Tab);
            const auto unread = endTyping(*screen);
            EXPECT_EQ(unread.has_value(), !each.meant.isValid());
            EXPECT_EQ(told, each.meant.isValid() ? QList<QDate>{each.meant} : QList<QDate>());
            EXPECT_EQ(screen->field->value(), each.meant.isValid() ? each.meant : old);
            EXPECT_EQ(screen->field->error().isEmpty(), each.meant.isValid());
            if (unread) EXPECT_TRUE(screen->field->hasFocus());
            // Asked again at once, the field still holds the save back, so a double click doesn't
            // count as insisting. A second later the same call lets it through, the old value
            // stays and the error goes. The 42 runs move the clock by 42 seconds in all, so today
            // stays 23 April.
            EXPECT_EQ(endTyping(*screen).has_value(), unread.has_value()) << "a double click";
            clock.advance(1s);
            EXPECT_FALSE(endTyping(*screen)) << "saved once more it is meant so";
            EXPECT_TRUE(screen->field->error().isEmpty()) << "and nothing is wrong with what was saved";
        }
    }
}

TEST(DatePicker, EnterBehindATypedDayEndsItAndARightDayHasNoError) {
    auto* screen = new DayAsker;
    ShownStage window(screen);
    screen->field->setFocus();
    for (const QString& typed : {u"20260305"_s, u"2026/3/5"_s}) {
        QTest::keyClicks(screen->field, typed);
        // Return ends the typing here and must not open the calendar. The second spelling means
        // the same day and has to end the same way.
        window.key(Qt::Key_Return);
        EXPECT_FALSE(window.spot(u"calendar-window"_s)) << typed.toStdString();
        EXPECT_EQ(screen->field->value(), march(5));
    }
    QTest::keyClicks(screen->field, u"20260230"_s);
    // Eight digits are a whole day, so the error shows without Tab or Return. Saving a day in the
    // calendar takes it away.
    EXPECT_FALSE(screen->field->error().isEmpty());
    window.press(u"day"_s);
    window.press(u"calendar-save"_s);
    EXPECT_TRUE(screen->field->error().isEmpty());
}

TEST(DatePicker, WhoClicksTheFieldAndTypesHasTyped) {
    auto* screen = new DayAsker;
    ShownStage window(screen);
    window.press(u"day"_s);
    EXPECT_TRUE(window.spot(u"calendar-window"_s));
    for (const char key : "2026/03/05"_ba) {
        // The focus is asked for at each key, because the first key typed into the open calendar
        // may move it. Settling lets that happen before the next key.
        QTest::keyClick(QApplication::focusWidget(), key);
        settle();
    }
    window.key(Qt::Key_Return);
    EXPECT_FALSE(window.spot(u"calendar-window"_s));
    EXPECT_EQ(screen->field->value(), march(5));
}

TEST(DatePicker, ATypedDayCanBeCorrectedAtItsEnd) {
    auto* screen = new DayAsker;
    screen->field->addClear(u"day-clear"_s, {}, [screen] { screen->field->setValue({}); });
    screen->field->setValue(march(2));
    ShownStage window(screen);
    screen->field->setFocus();
    for (const QString& slip : {u"2026/02/30"_s, u"2026/03/10"_s}) {
        QTest::keyClicks(screen->field, slip);
        // Two Backspaces take only the last two digits, so 2026/02/30 becomes 2026/02/05. A day
        // that has been read or refused must stay open to correction at its end.
        window.key(Qt::Key_Backspace);
        window.key(Qt::Key_Backspace);
        QTest::keyClicks(screen->field, u"05"_s);
        EXPECT_EQ(screen->field->text(), slip.chopped(2) + u"05"_s);
        EXPECT_TRUE(screen->field->error().isEmpty());
    }
    window.press(u"day-clear"_s);
    // The field is empty already, and a further Backspace must not bring the old text back.
    window.key(Qt::Key_Backspace);
    EXPECT_EQ(screen->field->text(), QString()) << "it was taken out";
    // As many write it: with a full stop at its end.
    QTest::keyClicks(screen->field, u"2026.03.06."_s);
    EXPECT_FALSE(endTyping(*screen));
    EXPECT_EQ(screen->field->value(), march(6));
}

}  // namespace zeq

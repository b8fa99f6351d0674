/*
 * Drives the drawer page as a cashier would, with presses, typed digits, Enter, Tab and Escape,
 * and checks both what is shown and what the till has stored. The till lives in the fixture while
 * show() builds a new page over it, so a test can leave the page and come back to the same day.
 * Tests that need an open day either open it on the page or call the drawer directly. Wide and
 * tall windows are both tried, as they lead through different steps.
 */
#include "app/drawer/ui/drawer_page.h"

#include <gtest/gtest.h>

#include "app/kit/marks/label.h"
#include "tests/drawer/drawer_till.h"
#include "tests/kit/shown_stage.h"
#include "tests/support/pictures.h"

using namespace zeq;

namespace {

/// Somebody at the page of the day.
class DrawerScreens : public testing::Test {
  protected:
    // The rights are given before a page exists; WithoutTheRightOneOnlyLooks replaces them with a
    // person who has none.
    DrawerScreens() {
        till.staff.set(StaffAccess{.staffId = u"saraa"_s,
                                   .displayName = u"Сараа"_s,
                                   .permissions = {u"shifts.manage"_s, u"orders.create"_s}});
    }
    // Calling this again replaces the page but not the till, like coming back after a lock.
    void show(QSize size = {1366, 768}) {
        auto* page = new DrawerPage({till.drawer, till.host, [this] { ++signOuts; }});
        stage.emplace(page, size);
    }
    void press(const QString& key) { stage->press(key); }
    // Keys go to whatever has the focus, so a test also proves that the focus is in the right
    // place. Only Latin-1 characters can be typed this way.
    void type(const QString& text) {
        for (const QChar character : text)
            QTest::keyClick(QApplication::focusWidget(), character.toLatin1());
        settle();
    }
    bool shows(const QString& key) { return bool(stage->spot(key)); }
    QString text(const QString& key) {
        const auto* label = qobject_cast<Label*>(stage->spot(key).widget);
        // A missing label gives a text that names its key, so a comparison fails readably and
        // nothing null is followed.
        return label ? label->text() : u"no label "_s + key;
    }
    void picture(const QString& name) { keepPictures(u"drawer-"_s + name, stage->stage, stage->theme); }

    // Declared before the stage and so destroyed after it: the page refers to the drawer and host
    // in here.
    DrawerTill till;
    int signOuts = 0;
    std::optional<ShownStage> stage;
};

}  // namespace

TEST_F(DrawerScreens, FromTheOpeningToTheSignOut) {
    show();
    picture(u"1-open"_s);
    stage->spot(u"drawer-opening-field"_s).focus();
    type(u"50000"_s);
    stage->key(Qt::Key_Return);
    ASSERT_TRUE(till.isOpen());
    EXPECT_EQ(till.state().openDay->openingCash, Tugriks(50000));
    EXPECT_TRUE(shows(u"drawer-today"_s));
    picture(u"2-day"_s);

    press(u"drawer-take-out"_s);
    type(u"20000"_s);
    stage->key(Qt::Key_Return);
    EXPECT_TRUE(shows(u"drawer-move-save"_s)) << "there is no reason yet";
    for (const QString& reason : {u"deposit"_s, u"card_deposit"_s})
        EXPECT_FALSE(shows(u"drawer-move-reason-"_s + reason)) << "a booking notes it by itself";
    // This reason alone is not enough; the move is stored only after a note has been typed.
    press(u"drawer-move-reason-other"_s);
    press(u"drawer-move-save"_s);
    picture(u"3-move"_s);
    EXPECT_TRUE(till.state().moves.empty()) << "another reason needs its words";
    stage->spot(u"drawer-move-note"_s).focus();
    type(u"us"_s);
    stage->key(Qt::Key_Return);
    ASSERT_EQ(till.state().moves.size(), 1u);
    EXPECT_EQ(till.state().moves[0].note, u"us"_s);
    EXPECT_EQ(text(u"drawer-move-0-amount"_s), u"− 20 000 ₮"_s);
    press(u"drawer-put-in"_s);
    type(u"5000"_s);
    press(u"drawer-move-reason-bank"_s);
    press(u"drawer-move-save"_s);
    press(u"drawer-kick"_s);
    EXPECT_EQ(till.kicks, 0) << "there is no printer that opens it";
    // With a printer set up the same press opens the drawer. It is taken away again below, so that
    // the close finds none.
    till.printer.set(PrinterConfig{});
    settle();
    press(u"drawer-kick"_s);
    EXPECT_EQ(till.kicks, 1);
    till.printer.set({});
    picture(u"4-moves"_s);

    press(u"drawer-close-day"_s);
    EXPECT_TRUE(shows(u"drawer-close-flow"_s));
    EXPECT_FALSE(shows(u"drawer-to-tables"_s));
    // Set while the closing is already on screen; the page built by the next show() offers the
    // ways to them.
    till.unpaidTables = {5, Tugriks(543'000)};
    till.unpaidVisits = {u"Саруул"_s, u"Болд"_s, u"Номин"_s, u"Туяа"_s};
    // Makes the count one, so that the 3 typed next can be seen to replace it and not to follow it
    // as 13.
    press(u"drawer-note-10000-row-count-more"_s);
    // The first digit begins the count anew.
    stage->spot(u"drawer-note-10000-row"_s).focus();
    type(u"3"_s);
    stage->key(Qt::Key_Return);
    stage->key(Qt::Key_Escape);
    show();  // the till was locked meanwhile
    press(u"drawer-close-day"_s);
    EXPECT_TRUE(shows(u"drawer-to-tables"_s)) << "guests who still have to pay";
    press(u"drawer-to-visits"_s);
    EXPECT_EQ(till.wantedPage, u"sell"_s);
    EXPECT_EQ(*till.chosenMode, SaleMode::booking);
    EXPECT_EQ(till.tablesLeft, 1) << "its order stands in the way";
    // Three notes of 10 000 survived the new page, because the counts are kept by the drawer.
    EXPECT_EQ(text(u"drawer-count-sum"_s), u"30 000 ₮"_s);
    // 50 000 - 20 000 + 5000 leaves 35 000 expected, and 30 000 was counted.
    press(u"drawer-close-print"_s);
    EXPECT_TRUE(till.isOpen()) << "a difference needs a reason";
    press(u"drawer-reason-other"_s);
    picture(u"5-count"_s);
    press(u"drawer-reason-miscount"_s);
    press(u"drawer-keep"_s);
    // More than the 30 000 in the drawer, so the amount kept is cut down to that.
    type(u"90000"_s);
    stage->key(Qt::Key_Return);
    press(u"drawer-close-print"_s);
    EXPECT_FALSE(till.isOpen());
    EXPECT_EQ(till.state().lastKept, Tugriks(30000)) << "no more stays than was counted";
    EXPECT_TRUE(shows(u"drawer-closed"_s));
    picture(u"6-no-printer"_s);

    till.printer.set(PrinterConfig{});
    // The close itself printed nothing for want of a printer, so this is the first paper.
    press(u"drawer-print-again"_s);
    EXPECT_EQ(till.printed.size(), 1u);
    picture(u"7-printed"_s);
    press(u"drawer-done"_s);
    EXPECT_EQ(signOuts, 1);
    EXPECT_TRUE(shows(u"drawer-open-day"_s));
    picture(u"8-open-again"_s);
}

// Each digit opens the pad that it belongs to, and Tab leads on as in a form.
TEST_F(DrawerScreens, TheCloseIsTypedFromTabToTab) {
    show();
    till.drawer.openDay(Tugriks(100'000));
    settle();
    press(u"drawer-close-day"_s);
    const auto typeOn = [&](const QString& digits) {
        for (const QChar each : digits)
            type(each);
        stage->key(Qt::Key_Tab);
    };
    const auto count = [&](const std::vector<QString>& counts) {
        std::ranges::for_each(counts, typeOn);
        // Escape is pressed only while the pad is open; without a pad it would leave the count
        // itself.
        if (shows(u"number-pad"_s)) stage->key(Qt::Key_Escape);
        return text(u"drawer-count-sum"_s);
    };
    // 25 x 20 000 + 3 x 10 000 + 4 x 5000 = 550 000, each Tab moving on to the next smaller note.
    EXPECT_EQ(count({u"25"_s, u"3"_s, u"4"_s}), u"550 000 ₮"_s);
    // Over what was counted already, too.
    stage->spot(u"drawer-note-20000-row"_s).focus();
    // The two largest notes are counted anew and the four of 5000 stay: 20 000 + 20 000 + 20 000.
    EXPECT_EQ(count({u"1"_s, u"2"_s}), u"60 000 ₮"_s);
    EXPECT_EQ(till.drawer.closeForm().counts, (NoteCounts{{20000, 1}, {10000, 2}, {5000, 4}}));
    press(u"drawer-reason-miscount"_s);
    // 60 000 counted against 100 000 needs the reason chosen above. Tab from this field must reach
    // the print button, so that Enter closes the day.
    stage->spot(u"drawer-keep"_s).focus();
    typeOn(u"40000"_s);
    EXPECT_TRUE(stage->spot(u"drawer-close-print"_s).widget->hasFocus());
    stage->key(Qt::Key_Return);
    EXPECT_EQ(till.state().lastKept, Tugriks(40'000));
}

TEST_F(DrawerScreens, OpeningByBanknoteAndLargeAmounts) {
    show({600, 960});
    press(u"drawer-count-by-note"_s);
    // Two notes of 500 make 1000, the amount that the typed digits then have to replace.
    for (int i = 0; i < 2; ++i)
        press(u"drawer-open-note-500-row-count-more"_s);
    picture(u"9-open-notes"_s);
    press(u"drawer-type-amount"_s);
    // What was counted stands there; a digit begins anew.
    press(u"keypad-1"_s);
    for (int i = 0; i < 6; ++i)
        press(u"keypad-0"_s);
    press(u"drawer-open"_s);
    EXPECT_FALSE(till.isOpen()) << "a million is asked about";
    picture(u"10-large"_s);
    press(u"question-no"_s);
    // Takes the last zero off 1 000 000. The 100 000 that is left opens the day without a
    // question.
    press(u"keypad-erase"_s);
    press(u"drawer-open"_s);
    ASSERT_TRUE(till.isOpen());
    EXPECT_EQ(till.state().openDay->openingCash, Tugriks(100'000));
    EXPECT_EQ(till.wantedPage, u"sell"_s);
}

TEST_F(DrawerScreens, TallWindowsHaveKeyboardsToo) {
    show({600, 960});
    // Nothing was focused beforehand: in a tall window the page takes digits from a keyboard at
    // once.
    type(u"50000"_s);
    stage->key(Qt::Key_Return);
    ASSERT_TRUE(till.isOpen());
    EXPECT_EQ(till.state().openDay->openingCash, Tugriks(50'000));
    press(u"drawer-take-out"_s);
    type(u"2000"_s);
    press(u"drawer-move-reason-bank"_s);
    press(u"drawer-move-save"_s);
    EXPECT_FALSE(shows(u"drawer-move-save"_s));
}

// A tablet is turned while somebody types.
TEST_F(DrawerScreens, AnotherShapeLeavesTheFocusWhereItWas) {
    show();
    type(u"6"_s);
    // The widget itself is remembered, as a rebuilt field would lose the focus and perhaps the
    // digit.
    const QWidget* field = QApplication::focusWidget();
    stage->stage.resize(600, 960);
    settle();
    // Here the pad is the keyboard.
    press(u"keypad-0"_s);
    stage->stage.resize(1366, 768);
    settle();
    EXPECT_EQ(QApplication::focusWidget(), field);
    type(u"0"_s);
    // 6 from the keyboard, 0 from the pad and 0 from the keyboard again make one number across
    // both turns.
    EXPECT_EQ(text(u"drawer-opening-amount"_s), u"600 ₮"_s);
}

TEST_F(DrawerScreens, OnePadCountsNoteAfterNote) {
    till.drawer.openDay(Tugriks(100));
    show();
    press(u"drawer-close-day"_s);
    press(u"drawer-note-1000-row"_s);
    const QWidget* pad = stage->spot(u"number-pad"_s).widget;
    // Enter without a digit skips the note, so the 1 typed after two of them counts a note of 100.
    stage->key(Qt::Key_Return);
    stage->key(Qt::Key_Return);
    stage->key(Qt::Key_1);
    stage->key(Qt::Key_Return);
    EXPECT_EQ(text(u"drawer-count-sum"_s), u"100 ₮"_s) << "1 000 and 500 were skipped";
    EXPECT_EQ(stage->spot(u"number-pad"_s).widget, pad) << "no new step that swallows a quick Enter";
    stage->key(Qt::Key_Escape);
    EXPECT_FALSE(shows(u"number-pad"_s));
}

TEST_F(DrawerScreens, EachNumberGoesToTheNoteThatIsLit) {
    till.drawer.openDay({});
    show();
    press(u"drawer-close-day"_s);
    // Types one digit and Enter for each note, starting at the one that is lit, and returns the
    // counts the drawer has then.
    const auto typeEach = [&](const QString& numbers) {
        for (const QChar number : numbers) {
            type(number);
            stage->key(Qt::Key_Return);
        }
        if (shows(u"number-pad"_s)) stage->key(Qt::Key_Escape);
        return till.drawer.closeForm().counts;
    };
    EXPECT_EQ(typeEach(u"21"_s), (NoteCounts{{20000, 2}, {10000, 1}}));
    // Somebody else counts anew, from the largest.
    show();
    press(u"drawer-close-day"_s);
    // A typed 0 is stored as a count of zero, which differs from a note that was skipped.
    EXPECT_EQ(typeEach(u"1102"_s), (NoteCounts{{20000, 1}, {10000, 1}, {5000, 0}, {1000, 2}}));
    press(u"drawer-note-20000-row"_s);
    stage->key(Qt::Key_Escape);
    press(u"drawer-note-10000-row"_s);
    // 3 goes to 10 000 and 4 to 5000, since typing starts from the row pressed last; the 20 000
    // row opened before it keeps its 1.
    EXPECT_EQ(typeEach(u"34"_s)[20000], 1) << "a finger went on to another note";
    EXPECT_EQ(till.drawer.closeForm().counts[10000], 3);
}

TEST_F(DrawerScreens, EnterLeadsOnBehindWhateverWasTyped) {
    till.drawer.openDay({});
    // A sign and leading zeros are dropped, a fraction is cut off, and the largest count is 99
    // 999.
    const std::pair<QString, qint64> cases[] = {{u"3"_s, 3},  {u"3."_s, 3},           {u"3.5"_s, 3},
                                                {u"-3"_s, 3}, {u"3000000"_s, 99'999}, {u"0003"_s, 3}};
    for (const auto& [typed, count] : cases) {
        SCOPED_TRACE(typed.toStdString());
        // The form outlasts the page, so each case has to begin with an empty one.
        till.drawer.closeForm() = {};
        show();
        press(u"drawer-close-day"_s);
        for (const QChar each : typed)
            type(each);
        // Enter may be needed a second time, a second later, but is not repeated once the count is
        // there. The 2 typed afterwards must land on 10 000, which shows that no note was jumped
        // over.
        for (int tries = 0; tries < 2 && till.drawer.closeForm().counts[20000] == 0; ++tries) {
            stage->key(Qt::Key_Return);
            till.clock.advance(1s);
        }
        EXPECT_EQ(till.drawer.closeForm().counts[20000], count);
        type(u"2"_s);
        stage->key(Qt::Key_Return);
        EXPECT_EQ(till.drawer.closeForm().counts[10000], 2);
    }
}

TEST_F(DrawerScreens, TallWindowsCountInTwoSteps) {
    till.drawer.openDay(Tugriks(0));
    show({600, 960});
    press(u"drawer-close-day"_s);
    press(u"drawer-next"_s);
    EXPECT_TRUE(shows(u"drawer-close-print"_s));
    picture(u"11-summary"_s);
    // Each Escape goes back one step: from the summary to the count, and from there to the day.
    stage->key(Qt::Key_Escape);
    EXPECT_TRUE(shows(u"drawer-next"_s));
    stage->key(Qt::Key_Escape);
    EXPECT_TRUE(shows(u"drawer-today"_s));
}

TEST_F(DrawerScreens, WithoutTheRightOneOnlyLooks) {
    // A copy, needed to open the day once the page has refused to do so for the person without
    // rights.
    const auto whoMay = *till.staff;
    const StaffAccess bold{.staffId = u"bold"_s, .displayName = u"Болд"_s};
    till.staff.set(bold);
    show();
    type(u"5"_s);
    stage->key(Qt::Key_Return);
    press(u"drawer-open"_s);
    EXPECT_FALSE(till.isOpen());
    till.staff.set(whoMay);
    till.drawer.openDay(Tugriks(5));
    till.staff.set(bold);
    // One day later the open day counts as yesterday's; after another 24 hours the text speaks of
    // an earlier day.
    till.clock.advance(24h);
    settle();
    for (const QString& key : {u"drawer-put-in"_s, u"drawer-kick"_s, u"drawer-close-day"_s})
        press(key);
    EXPECT_EQ(till.kicks, 0);
    EXPECT_TRUE(shows(u"drawer-today"_s));
    EXPECT_TRUE(shows(u"drawer-old-day"_s)) << "it is the next day";
    EXPECT_EQ(text(u"drawer-day-title"_s), u"2026/03/14-ны өдөр"_s);
    EXPECT_EQ(leftOpenText(*till.state().openDay), u"Өчигдрийн өдөр хаагдаагүй");
    till.clock.advance(24h);
    EXPECT_EQ(leftOpenText(*till.state().openDay), u"Өмнөх өдөр хаагдаагүй");
    picture(u"12-old-day"_s);
}

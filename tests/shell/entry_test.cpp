/*
 * Tests the parts that somebody meets on the way into the till: the code and PIN fields, the
 * intro's timing and the grid of cards. The fields are fed character by character and compared
 * with what they keep, the intro is run on a counted clock without waiting, and the grid is shown
 * in a stage so that sizes and focus are real.
 */
#include <gmock/gmock.h>

#include "app/kit/layout/box.h"
#include "app/shell/ui/brand_intro.h"
#include "app/shell/ui/hub_grid.h"
#include "app/shell/ui/organisation_code_field.h"
#include "app/shell/ui/pin_dots_field.h"
#include "tests/kit/shown_stage.h"

namespace zeq {

TEST(CodeEntry, KeepsWhatFitsTheForm) {
    // Typed, kept and read aloud. The form is three letters, then three digits, and what doesn't
    // fit its place is dropped: in "ab1c23d4" the 1 comes before the third letter and the d after
    // it, which leaves ABC234. In the fourth case the Cyrillic letters don't count, so the digits
    // after them have no place either. The dash is in the spoken value alone, and not before a
    // digit follows.
    const std::tuple<QString, QString, QString> codes[] = {{u"ab1c23d4"_s, u"ABC234"_s, u"ABC-234"_s},
                                                           {u"abc-123"_s, u"ABC123"_s, u"ABC-123"_s},
                                                           {u"ABC1234"_s, u"ABC123"_s, u"ABC-123"_s},
                                                           {u"абв12"_s, {}, {}},
                                                           {u"abc"_s, u"ABC"_s, u"ABC"_s}};
    for (const auto& [typed, kept, spoken] : codes) {
        OrganisationCodeField field(u"tenant-id"_s);
        for (const QChar character : typed)
            field.type(character);
        EXPECT_EQ(field.text(), kept);
        EXPECT_EQ(field.accessibleValue(), spoken);
    }
}

TEST(PinDotsField, TakesFourDigitsAndReportsEnterOnce) {
    auto* field = new PinDotsField(u"person-pin"_s, u"Таны ПИН"_s);
    ShownStage window(holder(&row()->add(field)));
    int edits = 0;
    int submits = 0;
    QObject::connect(field, &CodeEntry::textEdited, [&] { ++edits; });
    QObject::connect(field, &CodeEntry::submitted, [&] { ++submits; });
    field->setFocus();
    // Six keys make four edits: the letter is no digit, and the 5 finds the field full.
    QTest::keyClicks(field, u"12a345"_s);
    EXPECT_EQ(field->text(), u"1234"_s);
    EXPECT_EQ(edits, 4);
    window.key(Qt::Key_Backspace);
    EXPECT_EQ(field->text(), u"123"_s);
    window.key(Qt::Key_Return);
    // The last argument marks this Return as an auto-repeat, as from a key held down, and it must
    // not submit a second time.
    QKeyEvent held(QEvent::KeyPress, Qt::Key_Return, Qt::NoModifier, {}, true);
    QApplication::sendEvent(field, &held);
    EXPECT_EQ(submits, 1);
}

/// Counts how often the error came.
class ShakenField : public PinDotsField {
  public:
    using PinDotsField::PinDotsField;
    int shakes = 0;

  protected:
    void errorCame() override { ++shakes; }
};

// An error is new when there was none before. The same text again, or another text in its place,
// doesn't shake the field; after clearing, even the old text does.
TEST(PinDotsField, ShakesOnlyWhenAnErrorIsNew) {
    ShakenField field(u"pin"_s, u"ПИН"_s);
    field.setError(u"ПИН буруу байна."_s);
    field.setError(u"ПИН буруу байна."_s);
    field.setError(u"Дахин оролдоно уу."_s);
    EXPECT_EQ(field.shakes, 1);
    field.setError({});
    field.setError(u"ПИН буруу байна."_s);
    EXPECT_EQ(field.shakes, 2);
}

TEST(BrandIntro, WaitsForTheTillEightSecondsAtMost) {
    // When the till is ready, and when the intro is over.
    const std::pair<double, double> cases[] = {{0, 3.1}, {0.5, 3.1}, {5, 6.9}, {100, 9.9}};
    // The intro lasts 3.1 seconds at least. A till that is ready at 5 ends it 1.9 seconds later,
    // at 6.9; one that isn't ready by then is given up at 8, which ends it at 9.9 in the same way.
    for (const auto& [ready, end] : cases) {
        IntroTimes times;
        double now = 0;
        // The limit of 20 ends the loop if the intro never does, and the comparison below then
        // fails instead of the test hanging.
        for (; !times.isOver() && now < 20; now += 0.01) {
            times.ready = now >= ready;
            times.advance(now);
        }
        EXPECT_NEAR(now, end, 0.05) << ready;
    }
}

TEST(HubGrid, KeepsCardsByTheirIds) {
    auto* grid = new HubGrid(u"catalog"_s);
    ShownStage window(grid, {1600, 900});
    int opened = 0;
    const Work open = [&] { ++opened; };
    std::vector<HubEntry> entries{{.id = u"items"_s, .title = u"Бараа"_s, .open = open},
                                  {.id = u"tags"_s, .title = u"Шошго"_s, .open = open},
                                  {.id = u"rules"_s, .title = u"Дүрэм"_s, .open = open},
                                  {.id = u"codes"_s, .title = u"Код"_s, .open = open},
                                  {.id = u"more"_s, .title = u"Бусад"_s, .open = open}};
    grid->setEntries(entries);
    settle();
    window.press(u"catalog-card-items"_s);
    EXPECT_EQ(opened, 1);
    // Three and two: the last row's cards are wider.
    EXPECT_GT(window.spot(u"catalog-card-more"_s).widget->width(),
              window.spot(u"catalog-card-items"_s).widget->width() * 5 / 4);
    QWidget* rules = window.spot(u"catalog-card-rules"_s).widget;
    rules->setFocus();
    window.key(Qt::Key_Down);
    EXPECT_TRUE(window.spot(u"catalog-card-more"_s).widget->hasFocus());
    entries.erase(entries.begin());
    grid->setEntries(entries);
    // The same widget, not just an equal one: a card whose id stays survives new entries, and with
    // it whatever points to it, as the focus steps below do.
    EXPECT_EQ(window.spot(u"catalog-card-rules"_s).widget, rules);
    // In a low window the cards scroll, and the arrows still go from one to the next.
    window.stage.resize(600, 150);
    settle();
    rules->setFocus();
    window.key(Qt::Key_Down);
    EXPECT_TRUE(window.spot(u"catalog-card-more"_s).widget->hasFocus());
}

}  // namespace zeq

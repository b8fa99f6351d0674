/*
 * Puts single controls on a stage, presses them by key or keyboard and checks what they report and
 * how they are laid out. The switch and the segmented choice only report a wish: their state
 * changes when the test sets it, as a caller would, so the tests alternate between pressing and
 * setting. The row and hero tests compare sizes and positions before and after a change.
 */
#include <gmock/gmock.h>

#include "app/kit/buttons/kit_button.h"
#include "app/kit/cards/list_hero.h"
#include "app/kit/choices/segmented_choice.h"
#include "app/kit/layout/box.h"
#include "app/kit/rows/row_tile.h"
#include "tests/kit/shown_stage.h"

namespace zeq {

// The first press wishes for true but leaves the switch off. Only after setOn(true) does the next
// press wish for false. Once blocked, a press adds no wish, and the reason can be read as the
// accessible description.
TEST(SettingSwitch, AsksOnceForTheOtherValueAndSaysWhyItCant) {
    QList<bool> wishes;
    RowTile* tile = settingSwitch(u"fullscreen"_s, u"Бүтэн дэлгэц"_s, u"Цонхны хүрээг нууна"_s,
                                  [&](bool on) { wishes << on; });
    ShownStage window(holder(&row()->add(tile)));
    window.press(u"fullscreen"_s);
    EXPECT_FALSE(tile->isChecked());
    tile->setOn(true);
    window.press(u"fullscreen"_s);
    EXPECT_EQ(wishes, (QList<bool>{true, false}));
    tile->setBlocked(u"Хоёр дахь дэлгэц алга."_s);
    window.press(u"fullscreen"_s);
    EXPECT_EQ(wishes.size(), 2);
    EXPECT_EQ(tile->accessibleDescription(), u"Хоёр дахь дэлгэц алга."_s);
}

TEST(RowTile, ShowsItsActionsOnlyWhileSelected) {
    auto* row_ = new RowTile(u"line"_s, rowStyles::saleLine, {.title = u"Сүү"_s, .value = u"9 000 ₮"_s});
    int removed = 0;
    int chosen = 0;
    auto* remove = new KitButton(u"remove"_s, u"Хасах"_s);
    remove->whenPressed([&] { ++removed; });
    row_->setBelow(remove);
    row_->whenPressed([&] { ++chosen; });
    ShownStage window(holder(&column()->add(row_).stretch()));
    EXPECT_FALSE(window.spot(u"remove"_s));
    // Taken before the selection, because the row must grow to make room for the button below.
    const int low = row_->height();
    row_->setSelected(true);
    settle();
    EXPECT_GT(row_->height(), low);
    window.press(u"remove"_s);
    EXPECT_EQ(removed, 1);
    // The press on the button inside the row must not count as a press on the row too.
    EXPECT_EQ(chosen, 0);
}

TEST(RowTile, ItsControlsGiveWayToAValueThatComesLater) {
    auto* tile = new RowTile(u"tax"_s, rowStyles::list, {.title = u"НӨАТ"_s});
    auto* button = new KitButton(u"remove"_s, u"Хасах"_s);
    tile->addTrailing(button);
    ShownStage window(holder(&column()->add(tile).stretch()));
    const int before = button->geometry().right();
    tile->setContent({.title = u"НӨАТ"_s, .value = u"12 500 ₮"_s});
    // There is no settle() before this, so setContent() itself has to have moved the button, by
    // more than 40 pixels.
    EXPECT_LT(button->geometry().right(), before - 40);
}

TEST(SegmentedChoice, ReportsAndWaits) {
    auto* choice = new KitSegmentedChoice(u"paper"_s);
    choice->setOptions({{u"paper-58"_s, u"58 мм"_s}, {u"paper-80"_s, u"80 мм"_s}});
    QList<int> wishes;
    ShownStage window(holder(&row()->add(choice).stretch()));
    // Nobody listens yet, so this press leaves no trace in the wishes.
    window.press(u"paper-80"_s);
    choice->whenChosen([&](int place) { wishes << place; });
    window.press(u"paper-80"_s);
    EXPECT_EQ(choice->selected(), -1);
    choice->setSelected(1);
    // Pressing the option that is already selected is reported again, which gives the second 1.
    window.press(u"paper-80"_s);
    choice->setFocus();
    // Left moves the keyboard from place 1 to 0 without reporting; Return then reports the 0.
    window.key(Qt::Key_Left);
    window.key(Qt::Key_Return);
    EXPECT_EQ(wishes, (QList<int>{1, 1, 0}));
    // Somebody else chose meanwhile.
    choice->clearFocus();
    // The keyboard was last at place 0. After the selection went to 0 and back to 1 without focus,
    // Return must report 1, the selected place, not the one left behind.
    choice->setSelected(0);
    choice->setSelected(1);
    choice->setFocus();
    window.key(Qt::Key_Return);
    EXPECT_EQ(wishes.last(), 1);
    // The keyboard stays at what it was led to when others come before it.
    choice->setOptions(
        {{u"paper-50"_s, u"50 мм"_s}, {u"paper-58"_s, u"58 мм"_s}, {u"paper-80"_s, u"80 мм"_s}});
    // The 80 mm option moved from place 1 to 2, so a keyboard that kept its bare number would
    // report 1, the 58 mm one.
    window.key(Qt::Key_Return);
    EXPECT_EQ(wishes.last(), 2);
}

TEST(ListHero, ChangesItsShapeAt560) {
    auto* hero = new KitListHero(u"hero"_s, u"Нийт"_s);
    hero->setFigure({.value = u"24"_s, .key = u"total"_s});
    hero->setFacts({{u"Хөнгөлөлт"_s, u"-500 ₮"_s}});
    ShownStage window(holder(&column()->add(hero).stretch()), {700, 600});
    const int narrow = window.spot(u"total"_s).widget->height();
    EXPECT_LT(narrow, 70);
    window.stage.resize(1280, 800);
    settle();
    // 52 * 1.15 * 0.8 is 47.84, rounded up to 48. The resize needs the settle() before it, or the
    // old height could still be read.
    EXPECT_EQ(window.spot(u"total"_s).widget->height(), qCeil(52 * 1.15 * 0.8));
}

}  // namespace zeq

#include "app/kit/layout/wrap.h"

#include <gmock/gmock.h>

#include "app/kit/choices/chip_list.h"
#include "app/kit/layout/box.h"
#include "tests/kit/shown_stage.h"

namespace zeq {

/// What stands below a list of chips stays where it is when a chip comes.
TEST(Wrap, AsksForTheRoomOfOneLine) {
    auto* chips = new ChipList({.chip = u"chip-"_s, .add = u"add"_s}, u"Хасах"_s, u"Нэмэх"_s);
    auto* content = new QWidget;
    auto* line = row();
    line->gap(12).add(chips).stretch();
    column(content)->add(holder(line)).stretch();
    ShownStage window(content);
    const int before = chips->height();

    chips->setChips({{u"778"_s}, {u"55"_s}});
    settle();
    EXPECT_EQ(chips->height(), before);
    EXPECT_EQ(window.spot(u"add"_s).widget->y(), 0);
}

}  // namespace zeq

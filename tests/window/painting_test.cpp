/*
 * Looks at the pixels of a real window after its contents have moved, changed or taken the focus.
 * Most checks wait for the motions to end and then expect the window's difference to be nil or
 * nearly so; the last one reads the picture itself and counts the edges around a focused button.
 * The card fixture runs once in the light and once in the dark theme.
 */
#include <gtest/gtest.h>

#include <array>

#include "app/kit/buttons/kit_button.h"
#include "app/kit/cards/empty_state.h"
#include "app/kit/layout/box.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/layout/surface.h"
#include "app/kit/motion/entrance.h"
#include "app/kit/tables/data_table_view.h"
#include "tests/window/real_window.h"

namespace zeq {

TEST(RealWindow, ShowsAListAfterItsPageHasEntered) {
    struct Item {
        QString id;
    };
    std::vector<Item> items;
    for (int i = 0; i < 30; ++i)
        items.push_back({u"Бараа %1"_s.arg(i)});
    const std::vector<ListColumn> columns{{.key = u"name"_s, .label = u"Нэр"_s, .cell = [](const Item& item) {
                                               return toneTextCell(item.id);
                                           }}};
    auto* list = new DataTableView(u"items"_s, columns, [](const Item& item) { return item.id; });
    list->setRows(RowList(items));
    auto* before = new KitEmptyState(u"before"_s, {.title = u"Өмнөх хуудас"_s});
    QWidget* page = holder(&column()->add(list, 1));
    // Hidden before the window exists, so the list is first shown together with the entrance of
    // its page.
    page->hide();
    RealWindow window(holder(&column()->add(before, 1).add(page, 1)));

    before->hide();
    page->show();
    riseIn(page);
    window.afterMotions();
    EXPECT_LT(window.difference(), 0.001);
}

/// Three cards and a button in a page, of which a shadow or a focus frame would stay where it lay.
class ShadowsBelow : public testing::TestWithParam<ThemeModeChoice> {
  protected:
    ShadowsBelow() {
        auto* all = column();
        all->insets(60).gap(30);
        // The reference to the pointer lets the loop fill the member array itself.
        for (KitCard*& card : cards) {
            card = new KitCard(KitCardSize::large, u"card"_s);
            card->setFixedHeight(90);
            all->add(card);
        }
        all->add(button, 0, Qt::AlignLeft).stretch();
        button->whenPressed([] {});
        page = holder(all);
        // The window is optional because it can only be built once the page is complete.
        window.emplace(page);
        window->theme.choose(GetParam());
        // Puts the pointer at a fixed place, so that hovering does not depend on where an earlier
        // test left it.
        OnScreen::input({u"mousemove"_s, u"5"_s, u"5"_s});
        window->afterMotions();
    }
    void expectNoneLeft(const char* after) {
        // A change may still be moving, and a picture taken halfway would say nothing about what
        // stays behind.
        window->afterMotions();
        EXPECT_EQ(window->difference(1), 0) << after;
    }

    std::array<KitCard*, 3> cards{};
    KitButton* button = new KitButton(u"more"_s, u"Цааш"_s, KitButtonTone::quiet);
    QWidget* page;
    std::optional<RealWindow> window;
};

// The steps build on one another: each starts from the layout that the one before left, so their
// order matters. The text given with each step names it when a check fails.
TEST_P(ShadowsBelow, GoAndComeWithWhatCastsThem) {
    expectNoneLeft("start");
    cards[2]->hide();
    expectNoneLeft("the last one goes");
    cards[2]->show();
    expectNoneLeft("and comes back");
    cards[0]->hide();
    expectNoneLeft("the first one goes");
    cards[0]->show();
    expectNoneLeft("and comes back");
    // From 90 down to 40, so what lies below moves up by 50 and must take its shadow along.
    cards[1]->setFixedHeight(40);
    expectNoneLeft("one gets smaller");
    cards[1]->setFixedWidth(300);
    expectNoneLeft("and narrower");
    cards[1]->setShadow(nullptr);
    expectNoneLeft("it lies flat");
    cards[1]->setShadow(&SurfaceTheme::shadowOverlay);
    expectNoneLeft("it floats");
    cards[0]->hide();
    expectNoneLeft("and moves");
    cards[1]->hide();
    expectNoneLeft("and goes");
    OnScreen::press(u"Tab"_s);
    expectNoneLeft("the focus comes");
    // The card grows from 90 to 200 and pushes the focused button down by 110, and its frame with
    // it.
    cards[2]->setFixedHeight(200);
    expectNoneLeft("what has it moves");
    button->hide();
    expectNoneLeft("and goes");
    // Deleting the widget also takes it out of its parent. The pointer dangles from here on, so
    // this has to stay the last step.
    delete cards[2];
    expectNoneLeft("the last card is deleted");
}

/// At the edge of what scrolls the frame would be cut: there it lies on the control.
TEST(RealWindow, FramesWhatHasTheFocusOnAllSides) {
    for (const KitButtonTone tone : {KitButtonTone::quiet, KitButtonTone::primary}) {
        auto* button = new KitButton(u"edge"_s, u"Хадгалах"_s, tone);
        button->whenPressed([] {});
        RealWindow window(holder(&column()->insets(60).add(new ScrollBox(button)).stretch()));
        button->setFocus();
        OnScreen::input({u"mousemove"_s, u"5"_s, u"5"_s});
        window.afterMotions();
        const QImage seen = window.pixels();
        // Mapped to the stage, because the picture is read in the stage's coordinates.
        const QRect box(button->mapTo(&window.stage, QPoint(0, 0)), button->size());
        const QPoint middle = box.center();
        // Walks across an edge from six pixels before it to six after and counts the jumps in grey
        // of more than 24 between neighbours. Greys of 250, 250, 100, 100, 250 give two jumps,
        // while a soft shadow that changes by a few shades per pixel gives none. The inset of 60
        // leaves room for the part outside.
        const auto linesOn = [&](QPoint from, QPoint step) {
            int steps = 0;
            for (int i = -6; i < 6; ++i) {
                const QPoint at = from + step * i;
                steps += std::abs(qGray(seen.pixel(at)) - qGray(seen.pixel(at + step))) > 24;
            }
            return steps;
        };
        // A frame line has two sides, so at least two jumps are due at each edge. Every walk leads
        // inwards, hence the negative steps at the right and the bottom.
        EXPECT_GE(linesOn({box.left(), middle.y()}, {1, 0}), 2) << int(tone);
        EXPECT_GE(linesOn({box.right(), middle.y()}, {-1, 0}), 2) << int(tone);
        EXPECT_GE(linesOn({middle.x(), box.top()}, {0, 1}), 2) << int(tone);
        EXPECT_GE(linesOn({middle.x(), box.bottom()}, {0, -1}), 2) << int(tone);
    }
}

INSTANTIATE_TEST_SUITE_P(, ShadowsBelow, testing::Values(ThemeModeChoice::light, ThemeModeChoice::dark));

}  // namespace zeq

/*
 * Checks where the focus frame lies: around the focused control, cut to what a scrolled view still
 * shows, at a gap that differs by the kind of control, and right above an open dialog. Each test
 * builds a small window in FramedStage, moves the focus or the layout, and compares the frame with
 * the control's rectangle in stage coordinates. place() settles the window before it reads the
 * frame, so an expectation may directly follow the change it is about.
 */
#include "app/kit/input/focus_frame.h"

#include <QScrollBar>

#include "app/kit/buttons/icon_button.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/fields/keypad.h"
#include "app/kit/fields/number_pad.h"
#include "app/kit/layout/box.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/motion/motion_effect.h"
#include "app/kit/overlays/layer.h"
#include "tests/kit/shown_stage.h"

namespace zeq {
namespace {

KitButton* pressable(const QString& key) {
    auto* button = new KitButton(key, key);
    button->whenPressed([] {});
    return button;
}

struct FramedStage : ShownStage {
    using ShownStage::ShownStage;
    // The base is built first, so the stage exists here. Its frame must exist by then, too, for
    // this reference isn't bound again.
    FocusFrame& frame = *stage.findChild<FocusFrame*>();
    /// Invalid: it doesn't show.
    QRect place() {
        settle();
        return frame.isVisible() ? frame.geometry() : QRect();
    }
    QRect placeOf(const QWidget* widget) { return {widget->mapTo(&stage, QPoint(0, 0)), widget->size()}; }
    /// The frame's distance from the widget at its four sides, in units.
    void expectAround(const QWidget* widget, double gap) {
        // place() has to come first: it settles the window, and only then is the widget's own
        // rectangle final.
        const QRect frame = place(), inside = placeOf(widget);
        // Rounded up to whole pixels: a gap of 4 at a scale of 1.1 is 4.4 and counts as 5.
        const int distance = qCeil(gap * stage.look().scale);
        EXPECT_EQ(frame, inside.adjusted(-distance, -distance, distance, distance));
    }
};

}  // namespace

TEST(FocusFrame, FollowsItsControl) {
    auto* first = pressable(u"first"_s);
    auto* second = pressable(u"second"_s);
    FramedStage window(holder(&column()->insets(40).add(first).add(second).stretch()));
    // Whoever opens a window sees where its keyboard begins.
    window.expectAround(first, 4);
    second->setFocus();
    window.expectAround(second, 4);
    window.stage.resize(700, 500);
    window.expectAround(second, 4);
    window.stage.setTextScale(1.5);
    window.expectAround(second, 4);
    motionOf(second->parentWidget()).set({.shift = {0, 50}});
    // Read with the shift already set, and yet the frame is expected px(50) lower: the shift
    // doesn't show in the widget's geometry, so the frame has to add it.
    const QRect still = window.placeOf(second);
    EXPECT_EQ(window.place().center().y(), still.center().y() + window.stage.look().px(50));
    motionOf(second->parentWidget()).set({});
    window.expectAround(second, 4);
    // A press goes through it.
    EXPECT_EQ(window.stage.childAt(window.place().topLeft() + QPoint(8, 8)), second);
    delete second;
    // Qt may hand the focus on or drop it, so this only asks that the frame has left the old
    // place. An invalid rectangle intersects nothing and passes.
    EXPECT_FALSE(window.place().intersects(still));
    first->setFocus();
    first->hide();
    EXPECT_FALSE(window.place().isValid());
}

TEST(FocusFrame, ClosesAroundWhatHasNotScrolledAway) {
    auto* rows = column();
    std::vector<KitButton*> buttons;
    for (int i = 0; i < 30; ++i) {
        buttons.push_back(pressable(QString::number(i)));
        rows->add(buttons.back());
    }
    auto* scroll = new ScrollBox(holder(rows));
    FramedStage window(holder(&column()->insets(40).add(scroll)));
    buttons.front()->setFocus();
    window.expectAround(buttons.front(), 4);
    const int height = buttons.front()->height();
    scroll->verticalScrollBar()->setValue(height / 2);
    // Half of the button is above the view's edge, so the frame must start from the visible rest,
    // not from the button's own top.
    const QRect shown = window.placeOf(scroll) & window.placeOf(buttons.front());
    EXPECT_LT(shown.height(), height);
    EXPECT_EQ(window.place().top(), shown.top() - qCeil(4 * window.stage.look().scale));
    scroll->verticalScrollBar()->setValue(3 * height);
    EXPECT_FALSE(window.place().isValid());
}

TEST(FocusFrame, SurroundsTheFieldOfAnInputAndThePartThatIsCurrent) {
    auto* field = new KitTextField(u"amount"_s, {.label = u"Дүн"_s});
    auto* keys = iconOnlyButton(u"scan"_s, KitIconName::scan, u"Уншуулах"_s);
    keys->whenPressed([] {});
    field->addTrailing(keys);
    keys->show();
    auto* pad = new Keypad;
    FramedStage window(holder(&column()->insets(40).add(field).add(pad, 1)));
    field->setFocus();
    window.expectAround(field, 0);
    keys->setFocus();
    window.expectAround(keys, 2);
    const Spot nine = window.spot(u"keypad-9"_s);
    nine.focus();
    const QRect key = nine.box().translated(window.placeOf(pad).topLeft());
    // Each rectangle, grown by one pixel, contains the other, so all four edges agree to within a
    // pixel.
    EXPECT_TRUE(key.adjusted(-1, -1, 1, 1).contains(window.place()));
    EXPECT_TRUE(window.place().adjusted(-1, -1, 1, 1).contains(key));
}

TEST(FocusFrame, LiesOnTheDialogThatHasTheFocus) {
    auto* below = pressable(u"below"_s);
    auto* inside = pressable(u"inside"_s);
    FramedStage window(holder(&column()->insets(40).add(below).stretch()));
    below->setFocus();
    window.expectAround(below, 4);
    const Overlay dialog = window.stage.layer().open(holder(&column()->insets(40).add(inside)), {});
    inside->setFocus();
    window.expectAround(inside, 4);
    // Only siblings have a stacking order, so this climbs from the button to the ancestor that is
    // a direct child of the stage.
    QWidget* overlay = inside;
    while (overlay->parentWidget() != &window.stage)
        overlay = overlay->parentWidget();
    const QObjectList& all = window.stage.children();
    // Qt keeps child widgets in stacking order, the topmost last. One place further means directly
    // above this overlay, with nothing in between.
    EXPECT_EQ(all.indexOf(&window.frame), all.indexOf(overlay) + 1);
    dialog.close();
    window.expectAround(below, 4);
}

}  // namespace zeq

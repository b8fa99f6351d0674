/*
 * Sends real key presses to a window and checks where they land once the focused control has
 * vanished or been disabled. In both tests the handler of the focused button takes that button out
 * of use, and further keys follow at once. Counters on the neighbouring buttons show whether one
 * of them was pressed by mistake.
 */
#include <gtest/gtest.h>

#include "app/kit/buttons/kit_button.h"
#include "app/kit/fields/kit_text_field.h"
#include "app/kit/layout/box.h"
#include "tests/window/real_window.h"

namespace zeq {

/// A menu, and beside it a page that shows one step after the other.
TEST(RealWindow, WhoTakesThePlaceTakesTheFocus) {
    int folds = 0;
    auto* menu = new KitButton(u"menu"_s, u"Цэс хураах"_s);
    menu->whenPressed([&] { ++folds; });
    auto* open = new KitButton(u"open"_s, u"Өдөр нээх"_s);
    auto* next = new KitTextField(u"next"_s, {.label = u"Тэмдэглэл"_s});
    QWidget* first = holder(&column()->add(open).stretch());
    QWidget* second = holder(&column()->add(next).stretch());
    open->whenPressed([&] {
        // The focused button is hidden before its successor is shown, so for a moment the page has
        // nothing to focus.
        setShown(first, false);
        setShown(second, true);
    });
    second->hide();
    RealWindow window(holder(&row()->add(menu).add(first, 1).add(second, 1)));
    open->setFocus();
    RealWindow::press(u"Return"_s);
    // This second Return would fold the menu if the focus had fallen back to it.
    RealWindow::press(u"Return"_s);
    EXPECT_EQ(folds, 0);
    RealWindow::press(u"Tab"_s);
    RealWindow::type(u"ok"_s);
    until([&] { return next->text() == u"ok"; });
}

/// The last step switches its own button off: one press more belongs to nobody.
TEST(RealWindow, WhatSwitchesItselfOffHandsItsKeysToNobody) {
    int others = 0, steps = 0;
    auto* close = new KitButton(u"close"_s, u"Хаах"_s);
    auto* up = new KitButton(u"up"_s, u"Дээш"_s);
    auto* down = new KitButton(u"down"_s, u"Доош"_s);
    for (KitButton* other : {close, down})
        other->whenPressed([&] { ++others; });
    up->whenPressed([&] {
        ++steps;
        up->setEnabled(false);
    });
    RealWindow window(holder(&column()->add(close).add(holder(&row()->add(up).add(down))).stretch()));
    up->setFocus();
    // The first press disables the button; the other two must change neither counter.
    for (int press = 0; press < 3; ++press)
        RealWindow::press(u"space"_s);
    EXPECT_EQ(steps, 1);
    EXPECT_EQ(others, 0);
    RealWindow::press(u"Tab"_s);
    // Tab goes on from the disabled button to its neighbour, not back to the first in the column.
    EXPECT_TRUE(down->hasFocus()) << "the way goes on from there";
}

}  // namespace zeq

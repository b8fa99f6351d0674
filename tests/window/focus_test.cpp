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
        setShown(first, false);
        setShown(second, true);
    });
    second->hide();
    RealWindow window(holder(&row()->add(menu).add(first, 1).add(second, 1)));
    open->setFocus();
    RealWindow::press(u"Return"_s);
    RealWindow::press(u"Return"_s);
    EXPECT_EQ(folds, 0);
    RealWindow::press(u"Tab"_s);
    RealWindow::type(u"ok"_s);
    until([&] { return next->text() == u"ok"; });
}

}  // namespace zeq

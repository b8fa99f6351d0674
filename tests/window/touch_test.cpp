#include <gtest/gtest.h>

#include <QScrollBar>
#include <QScroller>

#include "app/kit/buttons/kit_button.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/layout/box.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/tables/data_table_view.h"
#include "tests/window/real_window.h"

namespace zeq {

/// Settings that are longer than the window: buttons and switches under every place that a finger touches.
TEST(RealWindow, AFingerThatScrollsPressesNothing) {
    int presses = 0;
    auto* lines = column();
    for (int i = 0; i < 40; ++i) {
        auto* button = new KitButton(u"button-%1"_s.arg(i), u"Бараа"_s);
        button->whenPressed([&] { ++presses; });
        lines->add(button).add(
            settingSwitch(u"switch-%1"_s.arg(i), u"Идэвхтэй"_s, {}, [&](bool) { ++presses; }));
    }
    auto* page = new ScrollBox(holder(lines));
    RealWindow window(page);
    for (const QString& key : {u"button-4"_s, u"switch-6"_s}) {
        const int before = page->verticalScrollBar()->value();
        window.touch(key, {0, -200});
        EXPECT_GT(page->verticalScrollBar()->value(), before + 100) << key.toStdString();
        EXPECT_EQ(presses, 0) << key.toStdString();
    }
    EXPECT_EQ(presses, 0);
    QTest::qWait(500);
    window.touch(u"button-8"_s);
    EXPECT_EQ(presses, 1);
    // What lies under the finger that stops a rolling list isn't meant. It rolls as after a flick, for so
    // long that no machine is too busy to stop it on its way.
    const QScrollBar* bar = page->verticalScrollBar();
    const int before = bar->value();
    QScroller::scroller(page->viewport())->scrollTo({0, double(bar->maximum())}, 8'000);
    until([&] { return bar->value() > before + 200; });
    window.touch(u"button-14"_s);
    EXPECT_LT(bar->value(), bar->maximum());
    EXPECT_EQ(presses, 1);
}

}  // namespace zeq

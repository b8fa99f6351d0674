#include <gtest/gtest.h>

#include <QScrollBar>
#include <QScroller>
#include <numeric>

#include "app/kit/buttons/kit_button.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/fields/amount_field.h"
#include "app/kit/fields/number_pad.h"
#include "app/kit/layout/box.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/tables/data_table_view.h"
#include "tests/window/real_window.h"

namespace zeq {

// Who sees the till for the first time taps the number.
TEST(RealWindow, AFingerOnANumberOpensItsPad) {
    auto* amount = new AmountField(u"amount"_s, {.label = u"Дүн"_s});
    addNumberPad(amount, {.title = u"Дүн"_s, .isMoney = true});
    auto* lines = column();
    lines->add(amount);
    for (int i = 0; i < 40; ++i)
        lines->add(new KitButton(u"button-%1"_s.arg(i), u"Бараа"_s));
    RealWindow window(new ScrollBox(holder(lines)));
    window.click(u"amount"_s);
    window.afterMotions();
    EXPECT_FALSE(window.spot(u"number-pad"_s));
    window.touch(u"amount"_s);
    until([&] { return bool(window.spot(u"number-pad"_s)); });
    for (const QString& key : {u"keypad-5"_s, u"keypad-0"_s, u"number-pad-done"_s}) {
        window.afterMotions();
        window.touch(key);
    }
    EXPECT_EQ(amount->amount(), Tugriks(50));
    window.touch(u"amount"_s, {0, -60});
    EXPECT_FALSE(window.spot(u"number-pad"_s)) << "it has scrolled";
}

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

// Where it goes sideways, or not far, it ends on the row that it began on.
TEST(RealWindow, AFingerThatScrollsATablePressesNoRow) {
    std::vector<ListColumn> columns;
    for (int i = 0; i < 20; ++i) {
        columns.push_back({.key = u"column-%1"_s.arg(i), .label = u"Үлдэгдэл"_s, .cell = [](const int& row) {
                               return toneTextCell(QString::number(row));
                           }});
    }
    auto* table = new DataTableView(u"items"_s, columns, [](const int& row) { return QString::number(row); });
    std::vector<int> rows(50);
    std::iota(rows.begin(), rows.end(), 0);
    table->setRows(RowList(rows));
    table->setNarrow(false);
    int presses = 0;
    table->whenRowPressed([&](const int&) { ++presses; });
    RealWindow window(table);
    for (const QPoint way : {QPoint(-200, 0), QPoint(0, -40)}) {
        window.touch(u"items-row-4"_s, way);
        EXPECT_EQ(presses, 0) << way.x() << ' ' << way.y();
        QTest::qWait(500);
    }
    EXPECT_GT(table->findChild<QScrollBar*>(u"items-sideways"_s)->value(), 100);
    presses = 0;
    window.touch(u"items-row-4"_s);
    EXPECT_EQ(presses, 1);
}

}  // namespace zeq

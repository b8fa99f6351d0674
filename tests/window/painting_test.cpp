#include <gtest/gtest.h>

#include "app/kit/cards/empty_state.h"
#include "app/kit/layout/box.h"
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
    page->hide();
    RealWindow window(holder(&column()->add(before, 1).add(page, 1)));

    before->hide();
    page->show();
    riseIn(page);
    window.afterMotions();
    EXPECT_LT(window.difference(), 0.001);
}

}  // namespace zeq

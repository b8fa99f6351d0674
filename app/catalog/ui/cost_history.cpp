/*
 * Lists what a product cost at each receipt, with day and supplier, in a window that changes
 * nothing. The costs are asked for once before it opens, so a later receipt shows only when it is
 * opened again.
 */
#include "app/catalog/ui/cost_history.h"

#include "app/core/date_range.h"
#include "app/core/text.h"
#include "app/inventory/goods_receipt.h"
#include "app/kit/marks/label.h"
#include "app/kit/overlays/panel_window.h"
#include "app/kit/rows/row_tile.h"

namespace zeq {

static QWidget* costRows(const CatalogDesk& desk, const std::vector<ReceivedCost>& costs) {
    auto* rows = column();
    rows->gap(4);
    for (const ReceivedCost& cost : costs) {
        QString title = formatSlashDate(businessDay(cost.receivedAt));
        // A cost whose supplier isn't in the list, or that has none, keeps the date alone as its
        // title.
        for (const Supplier& supplier : *desk.suppliers()) {
            if (supplier.id == cost.supplierId) title += u" · "_s + supplier.name;
        }
        rows->add(new RowTile({}, rowStyles::side, {.title = title, .value = formatMoney(cost.cost)}));
    }
    if (costs.empty()) rows->add(new Label(u"Орлого алга"_s, {.colour = &SurfaceTheme::inkMuted}));
    QWidget* all = holder(rows);
    all->setObjectName(u"item-cost-history"_s);
    return all;
}

Task<> showCostHistory(const QWidget* from, CatalogDesk desk, QString productId) {
    const ReceivedCostsRequest request{{}, productId};
    const auto costs = desk.host.answer(request);
    PanelWindow window{.key = u"item-cost-history-window"_s,
                       .head = {.title = u"Өртгийн түүх"_s, .icon = KitIconName::history},
                       .width = 560};
    // The references stay good because this coroutine holds `desk` and `costs` until the window
    // closes.
    const auto build = [&](const Answer<Done>&) {
        return KitPanelWindow::Content{.body = costRows(desk, costs)};
    };
    co_await showPanelWindow<Done>(from, std::move(window), build);
}

}  // namespace zeq

/*
 * Turns a goods receipt into something people can read. receiptRowOf() looks up the names behind
 * its ids, and the title, the details and the window are built from that row. Products are looked
 * up again for each line of the details, so a line whose product isn't found still shows its
 * quantity and cost.
 */
#include "app/inventory/ui/receipt_view.h"

#include "app/core/date_range.h"
#include "app/core/text.h"
#include "app/core/usual_texts.h"
#include "app/kit/cards/list_hero.h"
#include "app/kit/overlays/panel_window.h"
#include "app/kit/rows/fact_list.h"
#include "app/kit/rows/side_list.h"

namespace zeq {

namespace {

// No cost on the line gives no amount, and so no figure is made up for it.
std::optional<Tugriks> amountOf(const StockQuantityLine& line) {
    return line.unitCost ? priceOf(*line.unitCost, line.quantity) : std::nullopt;
}

QString moneyOrDash(const std::optional<Tugriks>& amount) {
    return amount ? formatMoney(*amount) : u"—"_s;
}

/// "3 бараа · 3 ш": whole pieces only.
QString lineSummary(const StockDesk& desk, const std::vector<StockQuantityLine>& lines) {
    qint64 pieces = 0;
    for (const StockQuantityLine& line : lines) {
        const Product* product = desk.products()->find(line.productId);
        // Quantities are in thousandths and each line is cut to whole pieces before adding: 2500
        // counts as 2, and two lines of 1500 give 2, not 3. Goods in other units count as lines
        // but not as pieces.
        if (product && product->unit == ItemUnit::piece) pieces += line.quantity.value / 1000;
    }
    const QString count = groupedDigits(qint64(lines.size())) + u" бараа"_s;
    return pieces == 0 ? count : count + u" · "_s + groupedDigits(pieces) + u" ш"_s;
}

}  // namespace

const QString notTaken = u"Сервер хүлээж аваагүй"_s;

ReceiptRow receiptRowOf(const StockDesk& desk, const GoodsReceipt& receipt) {
    ReceiptRow row{
        .receipt = receipt, .receivedBy = receipt.actorLabel, .total = sumOfAmounts(receipt.lines, amountOf)};
    if (const Supplier* supplier = desk.supplier(receipt.supplierId)) row.supplier = supplier->name;
    // The branch is reached through the storage, so an unknown storage leaves both names empty.
    if (const Storage* storage = desk.storage(receipt.storageId)) {
        row.storage = storage->name;
        row.branch = desk.branchName(storage->branchId);
    }
    // The name written on the receipt comes first; the staff list is asked only when there is
    // none.
    if (row.receivedBy.isEmpty()) row.receivedBy = desk.inventory.staffName(receipt.finalizedBy);
    for (const StockQuantityLine& line : receipt.lines) {
        if (const Product* product = desk.products()->find(line.productId))
            row.goods += QStringList{product->name, product->sku} + product->barcodes;
    }
    return row;
}

QString receiptTitle(const StockDesk& desk, const ReceiptRow& row) {
    // Without a supplier's name there is nothing to number by, so a general title is used.
    // Otherwise the number is filled up to four digits: 12 becomes 0012, while 12345 stays whole.
    if (row.supplier.isEmpty()) return u"Хүлээн авалт"_s;
    const int number = desk.inventory.receipts().numberWithSupplier(row.receipt);
    return row.supplier + u' ' + QString::number(number).rightJustified(4, u'0');
}

std::vector<QWidget*> receiptDetails(const StockDesk& desk, const ReceiptRow& row, const QString& title) {
    const GoodsReceipt& receipt = row.receipt;
    const QString day = formatSlashDate(businessDay(receipt.receivedAt)),
                  time = clockText(receipt.receivedAt);
    RowContent content{.title = title.isEmpty() ? day : title,
                       .subtitle = title.isEmpty() ? time : day + u' ' + time,
                       .mark = {.icon = KitIconName::receiving}};
    if (!row.branch.isEmpty()) {
        content.value = row.branch;
        content.tone = Tone::news;
    }
    // Comes after the branch, because both use the same place in the row and a refusal has to win
    // over it.
    if (receipt.isRefused) {
        content.value = notTaken;
        content.tone = Tone::problem;
    }
    auto* facts = new FactList(u"receiving"_s);
    facts->setFacts({{u"Падаан"_s, orDash(receipt.paperNumber), KitIconName::receipt},
                     {u"Агуулах"_s, orDash(row.storage), KitIconName::storage},
                     {u"Хүлээн авсан"_s, orDash(row.receivedBy), KitIconName::person}});
    std::vector<SideListItem> items;
    for (const StockQuantityLine& line : receipt.lines) {
        const Product* product = desk.products()->find(line.productId);
        const QString quantity =
            product ? quantityText(line.quantity, product->unit) : formatThousandths(line.quantity);
        items.push_back({.id = line.productId,
                         .name = product ? product->name : u"—"_s,
                         .subtitle = quantity + u" × "_s + moneyOrDash(line.unitCost),
                         .value = moneyOrDash(amountOf(line))});
    }
    auto* lines = new KitSideList(u"receiving-lines"_s, u"Ирсэн бараа"_s);
    lines->setItems(items, lineSummary(desk, receipt.lines));
    // The three widgets are made without a parent here. The caller has to place them, as
    // showReceipt() does by adding each to its column.
    return {new RowTile(u"receiving-side-head"_s, rowStyles::list, std::move(content)), facts, lines};
}

Task<> showReceipt(const QWidget* from, const StockDesk& desk, const ReceiptRow& row) {
    const PanelWindow window{.key = u"receiving-inspector"_s,
                             .head = {.title = receiptTitle(desk, row),
                                      .icon = KitIconName::receiving,
                                      .closeKey = u"receiving-close"_s},
                             .width = 500};
    const auto build = [&](const Answer<Done>&) {
        auto* all = column();
        all->gap(16);
        // An empty title lets the date take its place, as the head of the window already carries
        // the title of the receipt.
        for (QWidget* part : receiptDetails(desk, row, {}))
            all->add(part);
        auto* total = new KitListHero(u"receiving-detail-total"_s, u"Нийт дүн"_s);
        total->setFigure({.value = moneyOrDash(row.total)});
        return KitPanelWindow::Content{.body = holder(all), .footer = total};
    };
    co_await showPanelWindow<Done>(from, window, build);
}

}  // namespace zeq

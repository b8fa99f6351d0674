/*
 * Lists goods receipts page by page and starts the booking of new ones. The constructor hands a
 * RecordList full of callbacks to the list page, which pulls rows, row count, details and hero
 * text through them from the inventory's receipts. Two Refresh members keep the page current: one
 * has the list read again when receipts or the records behind its rows change, the other decides
 * anew whether a new receipt may be started when the signed-in person changes.
 */
#include "app/inventory/ui/receiving_page.h"

#include "app/core/dots.h"
#include "app/core/text.h"
#include "app/inventory/ui/receipt_view.h"
#include "app/inventory/ui/receiving_editor.h"
#include "app/kit/cards/list_hero.h"

namespace zeq {

namespace {

// The option callbacks hold their own copy of the desk, which is just two references, so they
// don't depend on the parameter after this returns. They read the live lists on each call, so a
// supplier added later is offered too. An option's value is the name, the same text that `.values`
// gives for a row.
std::vector<ListColumn> columns(const StockDesk& desk) {
    using Row = const ReceiptRow&;
    return {
        {.key = u"supplier"_s,
         .label = u"Нийлүүлэгч"_s,
         .cell =
             [](Row row) {
                 return row.receipt.isRefused ? TextCell{withDots({row.supplier, notTaken}), Tone::problem}
                                              : toneTextCell(row.supplier);
             },
         .filter = FilterKind::list,
         .currentOptions = [desk] { return optionsOf(*desk.suppliers(), &Supplier::name); },
         .values = [](Row row) { return QStringList{row.supplier}; }},
        ListColumn::date([](Row row) { return std::optional(row.receipt.receivedAt); }),
        {.key = u"paper"_s,
         .label = u"Падаан"_s,
         .cell = [](Row row) { return toneTextCell(row.receipt.paperNumber); },
         .giveWay = 4},
        {.key = u"branch"_s,
         .label = u"Салбар"_s,
         .cell = [](Row row) { return toneTextCell(row.branch); },
         .filter = FilterKind::list,
         .currentOptions = [desk] { return optionsOf(*desk.branches(), &Branch::name); },
         .giveWay = 6},
        {.key = u"by"_s,
         .label = u"Авсан"_s,
         .cell = [](Row row) { return toneTextCell(row.receivedBy); },
         .giveWay = 2},
        ListColumn::money({.key = u"total"_s, .label = u"Нийт дүн"_s}, [](Row row) { return row.total; })};
}

}  // namespace

// makeList() reads desk_, so desk_ must stay declared before list_; the two refresh callbacks in
// turn use list_.
ReceivingPage::ReceivingPage(const StockDesk& desk, QWidget* parent)
    : QWidget(parent),
      desk_(desk),
      list_(new RecordListPage(makeList())),
      rows_(this, [this] { list_->readAgain(); }),
      rights_(this, [this] { list_->setNewBlocked(desk_.refusal(Permission::purchasingWrite)); }) {
    column(this)->add(list_, 1);
    rows_.watch(desk.inventory.receiptChanges());
    for (const Watchable* state : std::initializer_list<const Watchable*>{&desk.products(), &desk.suppliers(),
                                                                          &desk.storages(), &desk.branches()})
        rows_.watch(*state);
    rights_.watch(desk.whoIsSignedIn());
    rights_.ask();
    rows_.ask();
}

RecordList ReceivingPage::makeList() {
    RecordList list{.name = u"receiving"_s,
                    .columns = columns(desk_),
                    .rowKey = [](const ReceiptRow& row) { return row.receipt.id; },
                    .searchTexts =
                        [](const ReceiptRow& row) {
                            return QStringList{row.supplier, row.receipt.paperNumber} + row.goods;
                        }};
    list.newLabel = u"Орлого авах"_s;
    list.emptyText = u"Орлого алга"_s;
    list.emptyIcon = KitIconName::receiving;
    list.searchHint = u"Нийлүүлэгч, бараа, падаанаар хайх"_s;
    // `last` is the row after which the next page begins, or null when there is none yet. The
    // receipt inside it serves as the place to go on from, so no offset is kept here.
    list.rows = [this](const ReceiptRow* last, const RowsWanted& wanted) {
        std::vector<ReceiptRow> rows;
        for (const GoodsReceipt& receipt :
             desk_.inventory.receipts().page(last ? &last->receipt : nullptr, wanted.length))
            rows.push_back(receiptRowOf(desk_, receipt));
        return rows;
    };
    list.rowCount = [this] { return desk_.inventory.receipts().count(); };
    list.details = [this](const ReceiptRow& row) {
        return receiptDetails(desk_, row, receiptTitle(desk_, row));
    };
    // A null row stands for a new receipt, so one callback serves both opening and booking.
    list.open = [this](const ReceiptRow* row) {
        return row ? showReceipt(this, desk_, *row) : receiveDelivery(this, desk_);
    };
    list.summary = [this](KitListHero& hero, const RowList& shown, int selected) {
        // A negative index means that no row is selected. The figure is then the count of all
        // receipts, not just of the rows in `shown`; with a selection it is that receipt's total,
        // or a dash where it has none.
        if (selected < 0) {
            hero.setTitle(u"Хүлээн авалт"_s);
            return hero.setFigure({.value = groupedDigits(desk_.inventory.receipts().count())});
        }
        const auto total = shown.at<ReceiptRow>(selected).total;
        hero.setTitle(u"Нийт дүн"_s);
        hero.setFigure({.value = total ? formatMoney(*total) : u"—"_s});
    };
    return list;
}

}  // namespace zeq

/*
 * Shows stock as one searchable table and opens a view of the picked row. Rows come in batches:
 * the list hands its last row to stockRowsBehind, which goes on behind it. Two refreshes are kept
 * apart: a change of stock, products, storages, suppliers or categories makes the list read again,
 * while a change of the signed-in person only decides whether the receiving button is blocked. The
 * category and supplier filters work in two places, in the column values here and in ProductSieve,
 * which looks them up by the same column keys.
 */
#include "app/inventory/ui/stock_page.h"

#include "app/catalog/ui/category_options.h"
#include "app/core/text.h"
#include "app/inventory/ui/stock_texts.h"
#include "app/kit/cards/list_hero.h"

namespace zeq {

namespace {

// Only a quantity below zero is marked, with the problem tone and a badge. Zero looks like any
// other number.
TextCell quantityCell(const StockRow& row) {
    const bool isBelow = row.quantity < Thousandths();
    return {.text = quantityText(row.quantity, row.product->unit),
            .tone = isBelow ? Tone::problem : Tone::none,
            .badge = isBelow};
}

// Apart from the storage's label these are the texts that ProductSieve searches before stock is
// read. A text added here alone finds nothing in products that the sieve has already dropped, so
// both must change together.
QStringList searchedTexts(const StockRow& row) {
    QStringList texts{row.product->name, row.product->sku, row.storage->label};
    if (row.category) texts << row.category->name;
    if (row.supplier) texts << row.supplier->name;
    return texts + row.product->barcodes;
}

}  // namespace

// The order of the members matters: makeList() reads desk_ through columns(), so desk_ has to be
// set before list_.
StockPage::StockPage(const StockDesk& desk, QWidget* parent)
    : QWidget(parent),
      desk_(desk),
      list_(new RecordListPage(makeList())),
      receive_(receiveAction(desk)),
      rows_(this, [this] { list_->readAgain(); }),
      rights_(this, [this] { receive_->setBlocked(receivingRefusal(desk_)); }) {
    column(this)->add(list_, 1);
    list_->hero()->setAction(receive_);
    // These are the sources that rows and filter options are made of. A new source for a column
    // belongs here too, or the table keeps old values when it changes.
    for (const Watchable* state : std::initializer_list<const Watchable*>{
             &desk.host.answer(StockChangesQuery{}), &desk.products(), &desk.storages(), &desk.suppliers(),
             &desk.host.answer(CatalogCategoriesQuery{})})
        rows_.watch(*state);
    rights_.watch(desk.whoIsSignedIn());
    rows_.ask();
}

// The callbacks that need the desk take a copy of it, so the columns hold no pointer to the page.
std::vector<ListColumn> StockPage::columns() const {
    const StockDesk desk = desk_;
    // Options are made when they are asked for, from the categories of that moment, so a category
    // added later can still be chosen.
    const auto categories = [desk] {
        return withNone(u"Ангилалгүй"_s, categoryOptions(*desk.host.answer(CatalogCategoriesQuery{})));
    };
    // Quantities are added up as doubles in whole units: 2500 thousandths count as 2.5. A sum of
    // 3.75 becomes 3750 thousandths again, and qRound64 removes the small error that adding
    // doubles leaves. The total names no unit, as the rows may have different ones.
    return {{.key = u"name"_s,
             .label = u"Бүтээгдэхүүн"_s,
             .cell = [](const StockRow& row) { return TextCell{row.product->name}; },
             .filter = FilterKind::none},
            {.key = u"category"_s,
             .label = u"Ангилал"_s,
             .cell =
                 [](const StockRow& row) {
                     // A product may have no category, so the pointer is tested before its name is
                     // read.
                     return toneTextCell(row.category ? std::optional(row.category->name) : std::nullopt);
                 },
             .filter = FilterKind::list,
             .currentOptions = categories,
             .values = [](const StockRow& row) { return row.categoryPath(); },
             .giveWay = 2},
            {.key = u"supplier"_s,
             .label = u"Нийлүүлэгч"_s,
             .cell =
                 [](const StockRow& row) {
                     return toneTextCell(row.supplier ? std::optional(row.supplier->name) : std::nullopt);
                 },
             .filter = FilterKind::list,
             .currentOptions =
                 [desk] { return withNone(u"Нийлүүлэгчгүй"_s, optionsOf(*desk.suppliers(), &Supplier::id)); },
             .values = [](const StockRow& row) { return QStringList{row.supplierId()}; },
             .giveWay = 3},
            {.key = u"storage"_s,
             .label = u"Агуулах"_s,
             .cell = [](const StockRow& row) { return TextCell{row.storage->label}; },
             .filter = FilterKind::list,
             .currentOptions = [desk] { return storageOptions(desk); },
             .values = [](const StockRow& row) { return QStringList{row.storage->id}; }},
            {.key = u"moved"_s,
             .label = u"Хөдөлсөн"_s,
             .cell =
                 [](const StockRow& row) {
                     // The clock is read whenever the cell is made, so the text counts from that
                     // moment and not from when the row was read.
                     return toneTextCell(row.movedAt ? std::optional(relativeDayText(*row.movedAt, now()))
                                                     : std::nullopt);
                 },
             .filter = FilterKind::list,
             .options = {{u"today"_s, u"Өнөөдөр"_s},
                         {u"week"_s, u"Сүүлийн 7 хоног"_s},
                         {u"month"_s, u"Сүүлийн 30 хоног"_s},
                         {u"idle30"_s, u"30+ хоног хөдлөөгүй"_s},
                         {u"never"_s, u"Хэзээ ч хөдлөөгүй"_s}},
             .values = [](const StockRow& row) { return idleValues(row.movedAt, now()); },
             .giveWay = 1},
            {.key = u"quantity"_s,
             .label = u"Үлдэгдэл"_s,
             .cell = quantityCell,
             .number = [](const StockRow& row) { return std::optional(double(row.quantity.value) / 1000); },
             .totalText = [](double sum) { return formatThousandths(Thousandths(qRound64(sum * 1000))); }}};
}

// Runs while the constructor is still setting members, so its own steps may use nothing but desk_.
// The callbacks that capture `this` need the page to be alive when they run.
RecordList StockPage::makeList() {
    RecordList list{.name = u"stock"_s,
                    .columns = columns(),
                    .rowKey = [](const StockRow& row) { return row.key(); },
                    .searchTexts = searchedTexts};
    list.emptyText = u"Үлдэгдэл хөтөлдөг бараа алга."_s;
    list.emptyIcon = KitIconName::stock;
    list.searchHint = u"Нэр эсвэл баркодоор хайх"_s;
    list.scanLabel = list.searchHint;
    // Without a last row a new snapshot is taken. With one, reading goes on in the snapshot which
    // that row holds, so batches of one pass fit together.
    list.rows = [this](const StockRow* last, const RowsWanted& wanted) {
        return stockRowsBehind(desk_, last, wanted);
    };
    // The setter keeps a bare pointer to the view made beside it, so it may be called only while
    // that view exists.
    list.view = [this](ScreenLayout layout) {
        auto* view = new StockItemView(desk_, layout);
        return RecordView{view, [view](const StockRow& row) { view->setRow(row); }};
    };
    list.viewScrollsItself = true;
    list.viewIsNarrow = true;
    // The key is the same for whichever row is shown; only the title follows the product.
    list.viewWindow = [](const StockRow& row) {
        return PanelWindow{.key = u"stock-item-page"_s, .head = {.title = row.product->name}};
    };
    list.summary = [](KitListHero& hero, const RowList& shown, int selected) {
        hero.setTitle(u"Үлдэгдэл"_s);
        // A negative index means that no row is picked. The figure is emptied and the row lookup
        // below is skipped, as it needs a valid index.
        if (selected < 0) return hero.setFigure({});
        const auto& row = shown.at<StockRow>(selected);
        hero.setFigure({.value = quantityText(row.quantity, row.product->unit)});
    };
    return list;
}

}  // namespace zeq

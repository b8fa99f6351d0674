/*
 * Shows the suppliers as a searchable table with a side panel for the chosen one. A refresh joins
 * the desk's suppliers and products into rows and hands them to the list page, whose callbacks,
 * set up in makeList(), work from those rows. It follows the suppliers, the products and who is
 * signed in, since the last decides whether a new supplier may be made. suppliedProducts() stands
 * apart from the page and needs just a desk, an id and a key.
 */
#include "app/inventory/ui/suppliers_page.h"

#include "app/core/text.h"
#include "app/core/usual_texts.h"
#include "app/inventory/ui/supplier_editor.h"
#include "app/kit/cards/list_hero.h"
#include "app/kit/rows/fact_list.h"
#include "app/kit/rows/side_list.h"

namespace zeq {

namespace {

/// A supplier with the products that name it.
struct SupplierRow {
    Supplier supplier;
    int products = 0;
    /// Their names and barcodes.
    QStringList goods;
};

std::vector<ListColumn> columns() {
    using Row = const SupplierRow&;
    return {{.key = u"name"_s,
             .label = u"Нэр"_s,
             .cell = [](Row row) { return TextCell{.text = row.supplier.name, .strong = true}; }},
            {.key = u"phone"_s,
             .label = u"Утас"_s,
             .cell = [](Row row) { return toneTextCell(row.supplier.phone); }},
            {.key = u"email"_s,
             .label = u"Имэйл"_s,
             .cell = [](Row row) { return toneTextCell(row.supplier.email); },
             .giveWay = 1},
            {.key = u"items"_s,
             .label = u"Бараа"_s,
             .cell = [](Row row) { return TextCell{groupedDigits(row.products)}; },
             .number = [](Row row) { return std::optional(double(row.products)); }},
            ListColumn::active([](Row row) { return row.supplier.active; })};
}

// Goes once through the suppliers and once through the products, with a hash from id to row
// between them, so the products needn't be searched anew for each supplier.
std::vector<SupplierRow> rowsOf(const StockDesk& desk) {
    std::vector<SupplierRow> rows;
    QHash<QString, size_t> places;
    for (const Supplier& supplier : *desk.suppliers()) {
        // Must come before the push_back: the size is then the index that the new row gets, 0 for
        // the first supplier. Indexes stay right when the vector grows, pointers to rows would
        // not.
        places.insert(supplier.id, rows.size());
        rows.push_back({supplier});
    }
    for (const Product& product : *desk.products()) {
        // A product without a supplier, or with one that isn't listed, counts nowhere.
        const auto place = places.constFind(product.supplierId.value_or(QString()));
        if (place == places.cend()) continue;
        ++rows[*place].products;
        rows[*place].goods += QStringList{product.name} + product.barcodes;
    }
    return rows;
}

}  // namespace

// Lists the first 60 products of the supplier, yet counts them all: with 75, the list shows 60
// items and the figure says 75.
KitSideList* suppliedProducts(const StockDesk& desk, const QString& supplierId, const QString& key) {
    constexpr size_t mostShown = 60;
    std::vector<SideListItem> items;
    qint64 count = 0;
    for (const Product& product : *desk.products()) {
        // The order of the two tests matters: the count goes up just for this supplier's products,
        // and goes on doing so after the list is full.
        if (product.supplierId != supplierId || ++count > qint64(mostShown)) continue;
        items.push_back(
            {.id = product.id, .name = product.name, .subtitle = product.barcodes.value(0, product.sku)});
    }
    auto* list = new KitSideList(key, u"Нийлүүлдэг бараа"_s, u"Одоогоор бүтээгдэхүүн холбогдоогүй."_s);
    list->setItems(items, groupedDigits(count));
    return list;
}

// makeList() runs while list_ has no value yet, so it may use list_ inside its callbacks but not
// directly.
SuppliersPage::SuppliersPage(const StockDesk& desk, QWidget* parent)
    : QWidget(parent), desk_(desk), list_(new RecordListPage(makeList())), refresh_(this, [this] {
          list_->setRows(RowList(rowsOf(desk_)), desk_.suppliers().error());
          list_->setNewBlocked(desk_.refusal(Permission::catalogWrite));
      }) {
    column(this)->add(list_, 1);
    refresh_.watch(desk.suppliers());
    refresh_.watch(desk.products());
    refresh_.watch(desk.whoIsSignedIn());
    refresh_.ask();
}

RecordList SuppliersPage::makeList() {
    RecordList list{
        .name = u"suppliers"_s,
        .columns = columns(),
        .rowKey = [](const SupplierRow& row) { return row.supplier.id; },
        .searchTexts =
            [](const SupplierRow& row) {
                // The goods are searched too, so a product's name or barcode finds who supplies
                // it.
                return QStringList{row.supplier.name, row.supplier.phone, row.supplier.email} + row.goods;
            }};
    list.newLabel = u"Шинэ нийлүүлэгч"_s;
    list.emptyText = u"Нийлүүлэгч алга"_s;
    list.emptyIcon = KitIconName::supplier;
    list.searchHint = u"Нэр, утас, бараагаар хайх"_s;
    list.showsEdit = true;
    list.details = [this](const SupplierRow& row) -> std::vector<QWidget*> {
        const Supplier& supplier = row.supplier;
        const TextCell state = activeCell(supplier.active);
        auto* head = new RowTile(u"suppliers-side-head"_s, rowStyles::list,
                                 {.title = supplier.name,
                                  .mark = {.name = supplier.name},
                                  .value = state.text,
                                  .tone = supplier.active ? Tone::good : Tone::plain});
        auto* facts = new FactList(u"suppliers"_s);
        facts->setFacts({{u"Утас"_s, orDash(supplier.phone), KitIconName::phone},
                         {u"Имэйл"_s, orDash(supplier.email), KitIconName::note}});
        return {head, facts, suppliedProducts(desk_, supplier.id, u"suppliers-side-items"_s)};
    };
    // A null row asks for a new supplier: it has no id, and its name starts as what was searched
    // for without a find.
    list.open = [this](const SupplierRow* row) {
        return editSupplier(this, desk_, row ? row->supplier : Supplier{.name = list_->soughtInVain()});
    };
    // With nothing selected, a negative index, the figure counts the rows shown; otherwise it
    // counts the selected supplier's products.
    list.summary = [](KitListHero& hero, const RowList& shown, int selected) {
        const auto* row = selected < 0 ? nullptr : &shown.at<SupplierRow>(selected);
        hero.setTitle(row ? u"Нийлүүлдэг бараа"_s : u"Нийлүүлэгч"_s);
        hero.setFigure({.value = groupedDigits(row ? row->products : shown.size())});
    };
    return list;
}

}  // namespace zeq

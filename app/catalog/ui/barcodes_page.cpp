/*
 * Lists the goods with their barcodes, shows the chosen one's first code beside the list, and
 * gives internal codes to goods that have none. `refresh` runs at the start and whenever the
 * products, the categories or the signed-in user change: it counts the goods without a code, fills
 * the list and sets the button. `generate` asks first and then hands the new codes to the
 * catalogue. A change of the label printer's answer renews only the details.
 */
#include "app/catalog/ui/barcodes_page.h"

#include "app/catalog/ui/barcode_card.h"
#include "app/catalog/ui/internal_barcodes.h"
#include "app/catalog/ui/item_form.h"
#include "app/catalog/ui/item_rows.h"
#include "app/catalog/ui/product_side_list.h"
#include "app/core/literals.h"
#include "app/kit/cards/list_hero.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/kit/rows/row_tile.h"
#include "app/kit/tables/record_list_page.h"
#include "app/printing/printing.h"

namespace zeq {

namespace {

// Shows the first code only. The column's search text joins all of them, so a product is found by
// its other codes too.
TextCell codeCell(const ItemRow& row) {
    const QStringList& codes = row.product->barcodes;
    if (codes.isEmpty()) return badgeCell(u"Баркодгүй"_s, Tone::care);
    return {codes.front()};
}

std::vector<ListColumn> columns() {
    return {
        {.key = u"name"_s,
         .label = u"Бараа"_s,
         .cell = [](const ItemRow& row) { return TextCell{row.product->name}; },
         .aggregate = ColumnAggregate::count},
        {.key = u"sku"_s,
         .label = u"Код"_s,
         .cell = [](const ItemRow& row) { return toneTextCell(row.product->sku, Tone::plain); },
         .giveWay = 1},
        {.key = u"category"_s,
         .label = u"Ангилал"_s,
         .cell = [](const ItemRow& row) { return toneTextCell(row.category); },
         .giveWay = 2},
        {.key = u"barcode"_s, .label = u"Баркод"_s, .cell = codeCell, .searchText = [](const ItemRow& row) {
             return std::optional(row.product->barcodes.join(u' '));
         }}};
}

// The mark's colour key is the category, so goods of one category share it; without a category the
// name stands in.
std::vector<QWidget*> detailsOf(const CatalogDesk& desk, const ItemRow& row, LabelWish& labels) {
    const Product& product = *row.product;
    RowContent content{.title = product.name,
                       .subtitle = product.sku,
                       .mark = {.name = product.name, .colourKey = product.categoryId.value_or(product.name)},
                       .value = row.category};
    if (!row.category.isEmpty()) content.tone = Tone::news;
    auto* code = new BarcodeCard(u"barcodes-side-code"_s, u"Үндсэн баркод"_s, u"Баркод алга."_s);
    // `value(0)` gives an empty text when there are no codes, which the card takes as none;
    // `front()` would not be allowed on an empty list.
    code->setCode(product.barcodes.value(0));
    return {new RowTile(u"barcodes-side-head"_s, rowStyles::list, std::move(content)), code,
            new LabelCard(desk, product, labels)};
}

// The desk is taken by value: a coroutine keeps its parameters while it waits, but a reference
// could outlive what it refers to.
Task<> editCodes(const QWidget* from, CatalogDesk desk, const ItemRow* row) {
    const ItemFormStart start{.focus = ItemFormFocus::barcode};
    co_await editItem(from, desk, row->product, start);
}

}  // namespace

BarcodesPage::BarcodesPage(const CatalogDesk& desk, QWidget* parent)
    : QWidget(parent),
      desk_(desk),
      labels_(this, [this] { list_->refreshDetails(); }),
      generate_(new PanelPrimaryAction(u"barcodes-generate-all"_s, u"Баркод үүсгэх"_s, KitIconName::barcode)),
      list_(new RecordListPage(makeList())),
      refresh_(this, [this] { refresh(); }),
      details_(this, [this] { list_->refreshDetails(); }) {
    list_->hero()->setAction(generate_);
    column(this)->add(list_, 1);
    refresh_.watch(desk.states().products);
    refresh_.watch(desk.states().categories);
    refresh_.watch(desk.whoIsSignedIn());
    // The printer matters only to the details, so the list isn't filled again for it.
    details_.watch(desk.host.answer(LabelPrinterQuery{}));
    refresh();
}

// The callbacks hold the page and read its members when they run, so the summary shows the count
// of the latest `refresh`.
RecordList BarcodesPage::makeList() {
    RecordList list{.name = u"barcodes"_s, .columns = columns(), .rowKey = [](const ItemRow& row) {
                        return row.product->id;
                    }};
    list.searchTexts = [](const ItemRow& row) {
        return QStringList{row.product->name, row.product->sku} + row.product->barcodes;
    };
    list.open = [this](const ItemRow* row) { return editCodes(this, desk_, row); };
    list.emptyText = u"Бүтээгдэхүүн бүртгэгдээгүй байна."_s;
    list.searchHint = u"Бараа эсвэл баркод хайх"_s;
    list.scanLabel = u"Уншуулах"_s;
    list.details = [this](const ItemRow& row) { return detailsOf(desk_, row, labels_); };
    // The figure counts all goods without a code, not just the rows that are listed, so a search
    // doesn't change it.
    list.summary = [this](KitListHero& hero, const RowList&, int) {
        hero.setTitle(u"Баркодгүй"_s);
        hero.setFigure({.value = itemCountText(codeless_)});
    };
    return list;
}

// Services need no barcode. Bundles do, and are counted with the goods.
static bool isCodeless(const Product& product) {
    return product.kind != ItemKind::service && product.barcodes.isEmpty();
}

QStringList BarcodesPage::codeless() const {
    QStringList ids;
    for (const Product& product : *desk_.states().products) {
        if (isCodeless(product)) ids << product.id;
    }
    return ids;
}

void BarcodesPage::refresh() {
    // Counted before the list is filled, because the list's summary shows this number.
    codeless_ = int(std::ranges::count_if(*desk_.states().products, isCodeless));
    showGoodsByCode(*list_, desk_);
    // Having nothing to do is named before the desk's own refusal, so with both the user reads
    // that all goods have codes.
    const QString reason = codeless_ == 0 ? u"Бүх бүтээгдэхүүн баркодтой."_s : desk_.refusal();
    generate_->whenPressed([this] { return generate(); });
    generate_->setBlocked(reason);
}

Task<> BarcodesPage::generate() {
    // Names the count of the last `refresh`. It can be out of date by the time the user answers.
    Question question{.title = u"Баркод үүсгэх үү?"_s,
                      .confirm = u"Үүсгэх"_s,
                      .message = QString::number(codeless_) + u" бараанд дотоод баркод өгнө."_s};
    if (!co_await ask(this, std::move(question))) co_return;
    // Another till may have given some their codes meanwhile.
    const QStringList ids = codeless();
    // Made after the answer, from the products as they are by then.
    InternalBarcodes codes(desk_.catalog.ownBarcodes(), *desk_.states().products);
    std::vector<std::pair<QString, QString>> given;
    for (const QString& id : ids)
        given.emplace_back(id, codes.next());
    // All pairs go to the catalogue in one call, not product by product.
    desk_.catalog.addBarcodes(given);
    // Tells how many were really given: if the question said 5 and 2 got codes elsewhere
    // meanwhile, this says 3.
    showNotice(this, QString::number(ids.size()) + u" бүтээгдэхүүнд баркод үүслээ."_s);
}

}  // namespace zeq

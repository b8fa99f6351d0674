/*
 * Shows the shop's items in a searchable list and leads from there to the form for one item or the
 * editor for several. Three refreshers keep it current: one for the rows, one for what the
 * signed-in person may do, one for the details beside the list. Ticked items are held by id, and
 * while there are any, the batch card takes the place of the usual controls. A code scanned
 * elsewhere arrives through the catalog, waits until the page is visible, and then opens a new
 * item that begins with it.
 */
#include "app/catalog/ui/items_page.h"

#include <algorithm>

#include "app/admin/sale_modes.h"
#include "app/catalog/ui/batch_editor.h"
#include "app/catalog/ui/item_columns.h"
#include "app/catalog/ui/item_form.h"
#include "app/catalog/ui/item_side.h"
#include "app/core/open_page.h"
#include "app/core/text.h"
#include "app/fiscal/filing_checks.h"
#include "app/inventory/stock.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/cards/list_hero.h"
#include "app/kit/cards/message_banner.h"

namespace zeq {

// makeList() reads desk_, emptyNew_ and refusalPlace_, so these have to stay declared before list_
// in the class: members are initialised in the order of declaration.
ItemsPage::ItemsPage(const CatalogDesk& desk, QWidget* parent)
    : QWidget(parent),
      desk_(desk),
      refusal_(new KitMessageBanner(u"items-new-reason"_s)),
      refusalPlace_(holder(&column()->insets(0, 0, 0, 12).add(refusal_))),
      emptyNew_(new KitButton(u"items-empty-new"_s, u"Шинэ бараа"_s)),
      list_(new RecordListPage(makeList())),
      batch_(new BatchCard(this)),
      rows_(this, [this] { refreshRows(); }),
      rights_(this, [this] { refreshRights(); }),
      details_(this, [this] { list_->refreshDetails(); }) {
    setObjectName(u"items-page"_s);
    list_->hero()->setObjectName(u"items-total"_s);
    emptyNew_->setIcon(KitIconName::plus);
    emptyNew_->whenPressed([this] { list_->openNew(); });
    batch_->whenPressed([this] { return editTicked(); },
                        [this] {
                            // Adds the rows shown now to what is ticked already. Ticks on rows
                            // that a search has hidden stay as they are.
                            for (const void* row : list_->table()->shownRows())
                                ticked_.insert(static_cast<const ItemRow*>(row)->product->id);
                            refreshSelection();
                        },
                        [this] {
                            ticked_.clear();
                            refreshSelection();
                        });
    connect(list_->table(), &DataTableView::shownRowsChanged, this, [this] { refreshSelection(); });
    column(this)->add(list_, 1);

    const CatalogStates& states = desk.states();
    // Whatever a row shows or is searched by has to be watched here, or the list keeps old names,
    // tags or prices until something else changes.
    for (const Watchable* state : std::initializer_list<const Watchable*>{
             &states.products, &states.categories, &states.tags, &desk.suppliers(), &states.taxCategories,
             &states.taxPriceMode, &desk.whoIsSignedIn()})
        rows_.watch(*state);
    rights_.watch(desk.whoIsSignedIn());
    rights_.watch(desk.catalog.newItemCode());
    // A change of stock refreshes the details alone; the rows aren't built again for it.
    details_.watch(desk.host.answer(StockChangesQuery{}));
    refreshRows();
    refreshRights();
}

RecordList ItemsPage::makeList() {
    RecordList list{.name = u"items"_s, .columns = itemColumns(desk_), .rowKey = [](const ItemRow& row) {
                        return row.product->id;
                    }};
    // Category, tags and supplier can be searched too, so typing a category finds its items even
    // where no name contains it.
    list.searchTexts = [](const ItemRow& row) {
        const Product& product = *row.product;
        return QStringList{product.name, product.sku, row.category, row.tags, row.supplier} +
               product.barcodes;
    };
    // Who types a product's name doesn't mean the first one of a category that sounds alike.
    list.ownTexts = [](const ItemRow& row) {
        return QStringList{row.product->name, row.product->sku} + row.product->barcodes;
    };
    list.open = [this](const ItemRow* row) { return open(row); };
    list.newLabel = u"Шинэ бараа"_s;
    list.emptyText = u"Бүтээгдэхүүн бүртгэгдээгүй байна."_s;
    list.emptyAction = emptyNew_;
    list.searchHint = u"Нэр, код, баркодоор хайх"_s;
    list.scanLabel = u"Баркод уншуулах"_s;
    list.notice = refusalPlace_;
    list.details = [this](const ItemRow& row) { return itemDetails(desk_, row); };
    list.showsEdit = true;
    list.summary = [this](KitListHero& hero, const RowList&, int) {
        const qint64 count = qint64(desk_.states().products->size());
        hero.setTitle(u"Нийт бараа"_s);
        hero.setFigure({.value = groupedDigits(count), .key = u"items-total-count"_s});
    };
    return list;
}

void ItemsPage::refreshRows() {
    showItems(*list_, desk_);
}

// mayWrite_ is set first, because the ticks and the edit button are decided by it further down.
// Who loses the right to write loses the ticks too, and the batch card goes with them. The scanned
// code comes last, when the list already knows whether new items are allowed.
void ItemsPage::refreshRights() {
    const QString refusal = desk_.refusal();
    mayWrite_ = refusal.isEmpty();
    refusal_->setText(refusal, Tone::care);
    setShown(refusalPlace_, !mayWrite_);
    setShown(emptyNew_, mayWrite_);
    list_->setNewEnabled(mayWrite_);
    if (!mayWrite_) ticked_.clear();
    refreshSelection();
    takeNewItemCode();
}

// Given anew, they are painted anew.
void ItemsPage::showTicks() {
    const auto box = [this](const ItemRow& row) -> std::optional<CellAction> {
        // No box at all for who may not write, rather than one that can't be ticked.
        if (!mayWrite_) return {};
        const QString& id = row.product->id;
        return CellAction{
            .key = u"items-check-"_s + id, .label = row.product->name, .checked = ticked_.contains(id)};
    };
    list_->table()->setTicks(box, [this](const ItemRow& row) { tick(row.product->id); });
}

void ItemsPage::tick(const QString& id) {
    // remove() tells whether the id was there, so one call both unticks and finds out that there
    // was nothing to untick.
    if (!ticked_.remove(id)) ticked_.insert(id);
    refreshSelection();
}

// Has to follow each change of ticked_, as the card's count, the edit button and the boxes are all
// drawn from it.
void ItemsPage::refreshSelection() {
    const RowList& shown = list_->table()->shownRows();
    const bool hasMore = std::any_of(shown.begin(), shown.end(), [this](const void* row) {
        return !ticked_.contains(static_cast<const ItemRow*>(row)->product->id);
    });
    // The first number counts all that is ticked, also what a search hides; the second is how many
    // rows could be ticked at once. With 5 rows shown and 3 of them ticked it is 5; with all 5
    // ticked it is 0, as nothing is left to add.
    batch_->show(int(ticked_.size()), hasMore ? shown.size() : 0);
    list_->showInstead(ticked_.isEmpty() ? nullptr : batch_);
    list_->setEditShown(mayWrite_ && ticked_.isEmpty());
    showTicks();
}

// Where all is sold by appointment, what is new takes time, and only a service is asked how much. So it is
// while a salon has nothing but services, unless it begins with a barcode.
bool ItemsPage::makesServices(const QString& code) const {
    const SaleModeSetup& setup = *desk_.host.answer(SaleModeSetupQuery{});
    // Booking as the one mode decides it before the code is looked at, so even a barcode begins a
    // service there.
    if (setup.modes == std::vector{SaleMode::booking}) return true;
    const bool isBarcode =
        !code.isEmpty() && std::ranges::all_of(code, [](QChar each) { return each.isDigit(); });
    if (!setup.has(SaleMode::booking) || isBarcode) return false;
    bool hasServices = false;
    for (const Product& each : *desk_.host.answer(CatalogProductsQuery{})) {
        // One active item that isn't a service settles it. Inactive ones count neither way, so a
        // catalogue without active items gives false.
        if (each.active && each.kind != ItemKind::service) return false;
        hasServices |= each.active;
    }
    return hasServices;
}

// Opens the form for the row's product, or for a new item when the row is null.
Task<> ItemsPage::open(const ItemRow* row) {
    // Beside the list everything shows already.
    if (row && !mayWrite_ && screenLayoutOf(this) != ScreenLayout::tall) co_return;
    // Taking the code out of newCode_ keeps the next new item from beginning with it again.
    ItemFormStart start{.code = std::exchange(newCode_, {})};
    // Its customer waits at the counter, where it can't be sold without.
    const bool isAwaited = !start.code.isEmpty();
    start.needsTaxCode = isAwaited && tillFilesReceipts(desk_.host);
    // Comes after isAwaited, which is true for scanned codes alone: a search that found nothing
    // may fill in the code, but nobody is sent to the till for it.
    if (!row && start.code.isEmpty()) start.code = list_->soughtInVain();
    if (makesServices(start.code)) start.kind = ItemKind::service;
    const QString id = co_await editItem(this, desk_, row ? row->product : nullptr, start);
    // An empty id means that nothing was saved, and then the person stays on this page.
    if (isAwaited && !id.isEmpty()) desk_.host.write(OpenMenuChange{{}, u"sell"_s});
}

Task<> ItemsPage::editTicked() {
    const bool isSaved = co_await editBatch(this, desk_, ticked_);
    // After a cancelled edit the ticks stay, so that the same items can be tried again.
    if (isSaved) ticked_.clear();
    refreshSelection();
}

void ItemsPage::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    // A code that came while the page was hidden was left where it was. Asking for the rights
    // again reaches takeNewItemCode(), which can take it now.
    rights_.ask();
}

void ItemsPage::takeNewItemCode() {
    Observable<QString>& code = desk_.catalog.newItemCode();
    if (!isVisible() || code->isEmpty()) return;
    // Kept before the form opens, since open() reads it from there. Clearing the shared code wakes
    // rights_ once more, which then finds it empty and stops.
    newCode_ = *code;
    code.set({});
    list_->openNew();
}

}  // namespace zeq

/*
 * Lists the storages with the number of goods in each and opens the editor for them. Data goes one
 * way: a change of stock makes levels_ read again, the finished read asks refresh_, and refresh()
 * joins the levels with the storages into rows. Changes of storages, branches, products, rights or
 * the current branch go straight to refresh_ and use the levels already read. The same levels feed
 * the details beside the list and the editor.
 */
#include "app/inventory/ui/storages_page.h"

#include "app/core/open_page.h"
#include "app/core/text.h"
#include "app/core/usual_texts.h"
#include "app/inventory/ui/storage_editor.h"
#include "app/kit/cards/list_hero.h"
#include "app/kit/rows/side_list.h"

namespace zeq {

namespace {

/// A storage with what lies there.
struct StorageRow {
    Storage storage;
    QString branch;
    // Counts different goods, not pieces: those whose quantity here isn't zero.
    int goods = 0;
    Thousandths quantity;
};

// Starts with a row for each storage, so an empty one is listed too, then adds the levels in one
// pass.
std::vector<StorageRow> rowsOf(const StockDesk& desk, const std::vector<StockLevel>& levels) {
    std::vector<StorageRow> rows;
    QHash<QString, size_t> places;
    for (const Storage& storage : *desk.storages()) {
        // The index is taken before the push, when the size is still the place of the row to come.
        places.insert(storage.id, rows.size());
        rows.push_back({storage, desk.branchName(storage.branchId)});
    }
    for (const StockLevel& level : levels) {
        const auto place = places.constFind(level.storageId);
        // Levels of a storage that isn't listed are left out, and so are zeros. Negative ones
        // count: 5, 0 and -2 make 2 goods and a quantity of 3.
        if (place == places.cend() || level.quantity.isZero()) continue;
        ++rows[*place].goods;
        rows[*place].quantity += level.quantity;
    }
    return rows;
}

std::vector<ListColumn> columns() {
    using Row = const StorageRow&;
    return {{.key = u"name"_s,
             .label = u"Нэр"_s,
             .cell = [](Row row) { return TextCell{.text = row.storage.name, .strong = true}; }},
            {.key = u"branch"_s,
             .label = u"Салбар"_s,
             .cell = [](Row row) { return toneTextCell(row.branch); },
             .filter = FilterKind::list},
            {.key = u"code"_s,
             .label = u"Товч нэр"_s,
             .cell = [](Row row) { return toneTextCell(row.storage.code); },
             .giveWay = 1},
            {.key = u"items"_s,
             .label = u"Бараа"_s,
             .cell = [](Row row) { return TextCell{groupedDigits(row.goods)}; },
             .number = [](Row row) { return std::optional(double(row.goods)); }},
            {.key = u"default"_s, .label = u"Төлөв"_s, .cell = [](Row row) {
                 return row.storage.isDefault ? badgeCell(u"Үндсэн"_s, Tone::good) : TextCell();
             }}};
}

}  // namespace

// The callbacks of stock_ and refresh_ reach levels_, which is declared last, so they must not run
// before the constructor's body.
StoragesPage::StoragesPage(const StockDesk& desk, QWidget* parent)
    : QWidget(parent),
      desk_(desk),
      list_(new RecordListPage(makeList())),
      refresh_(this, [this] { refresh(); }),
      stock_(this, [this] { levels_.ask(); }),
      levels_([this] { return desk_.host.carryOut(ReadStockLevelsCommand{}); }, [this] { refresh_.ask(); }) {
    column(this)->add(list_, 1);
    // The count button appears only where the host has that page, as pressing it does nothing but
    // open the page.
    if (desk.host.page(u"stock.count"_s)) {
        auto* count = new PanelPrimaryAction(u"storages-count"_s, u"Тоолох"_s, KitIconName::check);
        count->whenPressed([this] { desk_.host.write(OpenMenuChange{{}, u"stock.count"_s}); });
        list_->hero()->setAction(count);
    }
    for (const Watchable* state : std::initializer_list<const Watchable*>{
             &desk.storages(), &desk.branches(), &desk.products(), &desk.whoIsSignedIn(),
             &desk.host.answer(CurrentBranchQuery{})})
        refresh_.watch(*state);
    // A change of stock needs a new read, unlike the sources above. The rows follow when the read
    // is done.
    stock_.watch(desk.host.answer(StockChangesQuery{}));
    // Who may add one doesn't wait for the stock to be read.
    refresh();
    levels_.ask();
}

QString StoragesPage::branchId() const {
    return desk_.host.answer(CurrentBranchQuery{})->id;
}

// Before the first levels arrive the rows are left alone, so the table doesn't claim that storages
// are empty. The button for a new storage is set either way.
void StoragesPage::refresh() {
    if (levels_.isThere()) {
        const QString& error = desk_.storages().error();
        // An error of the storages is shown before one of the levels.
        list_->setRows(RowList(rowsOf(desk_, *levels_)), error.isEmpty() ? levels_.error() : error);
    }
    QString refusal = desk_.refusal(Permission::locationsWrite);
    // A missing permission is told first. Without a branch a new storage would belong nowhere, so
    // adding waits until one has come.
    if (refusal.isEmpty() && branchId().isEmpty())
        refusal = u"Кассын салбар хараахан ирээгүй тул агуулах нэмэх боломжгүй."_s;
    list_->setNewBlocked(refusal);
}

RecordList StoragesPage::makeList() {
    RecordList list{.name = u"storages"_s,
                    .columns = columns(),
                    .rowKey = [](const StorageRow& row) { return row.storage.id; },
                    .searchTexts =
                        [](const StorageRow& row) {
                            return QStringList{row.storage.name, row.storage.code, row.branch};
                        }};
    list.newLabel = u"Шинэ агуулах"_s;
    list.emptyText = u"Агуулах бүртгэгдээгүй байна."_s;
    list.emptyIcon = KitIconName::storage;
    list.searchHint = u"Агуулах хайх"_s;
    list.showsEdit = true;
    // A row exists only after refresh() found the levels there, which is why details() may read
    // them without a test.
    list.details = [this](const StorageRow& row) { return details(row.storage, row.goods); };
    list.open = [this](const StorageRow* row) {
        // A new storage gets this till's branch, and the very first one starts as the default.
        const Storage fresh{.branchId = branchId(), .isDefault = desk_.storages()->empty()};
        return row ? editStorage(this, desk_, row->storage, row->goods, levels_.value())
                   : editStorage(this, desk_, fresh, 0);
    };
    list.summary = [](KitListHero& hero, const RowList& shown, int selected) {
        // With a row picked the figure is its number of goods, otherwise the number of storages
        // shown.
        const auto* row = selected < 0 ? nullptr : &shown.at<StorageRow>(selected);
        // Pieces and kilograms make no sum.
        hero.setTitle(row ? u"Үлдэгдэлтэй бараа"_s : u"Агуулах"_s);
        hero.setFigure({.value = groupedDigits(row ? row->goods : shown.size())});
    };
    return list;
}

std::vector<QWidget*> StoragesPage::details(const Storage& storage, int goods) const {
    auto* head = new RowTile(u"storages-picked"_s, rowStyles::list,
                             {.title = storage.name,
                              .subtitle = orDash(desk_.branchName(storage.branchId)),
                              .mark = {.icon = KitIconName::storage, .size = 40}});
    auto* items = new RowTile(
        u"storages-picked-items"_s, rowStyles::list,
        {.title = u"Бараа"_s, .mark = {.icon = KitIconName::tag, .size = 40}, .value = groupedDigits(goods)});
    return {head, items, shortGoods(desk_, *levels_, storage.id)};
}

// Used both beside the list and in the editor. The order of the levels decides which goods are
// shown when there are too many.
KitSideList* shortGoods(const StockDesk& desk, const std::vector<StockLevel>& levels,
                        const QString& storageId) {
    constexpr size_t mostShown = 60;
    std::vector<SideListItem> care;
    qint64 count = 0;
    for (const StockLevel& level : levels) {
        // The order of the tests matters: the count goes up only for a level of this storage that
        // is below zero, and it goes on after the list is full. With 75 such goods 60 are listed
        // and the figure says 75.
        if (level.storageId != storageId || level.quantity >= Thousandths() || ++count > qint64(mostShown))
            continue;
        // A level can name a product that isn't in the list; it then stands with a dash, so that
        // the shortage still shows.
        const Product* product = desk.products()->find(level.itemId);
        care.push_back({.id = level.itemId,
                        .name = product ? product->name : u"—"_s,
                        .value = formatThousandths(level.quantity)});
    }
    auto* list = new KitSideList(u"storages-care"_s, u"Анхаарах бараа"_s, u"Хасах үлдэгдэлтэй бараа алга"_s);
    list->setItems(care, groupedDigits(count));
    return list;
}

}  // namespace zeq

#include "app/inventory/ui/stock_rows.h"

#include "app/core/literals.h"

namespace zeq {

namespace {

struct Content {
    ProductList products;
    std::vector<Storage> storages;
    std::vector<ProductCategory> categories;
    std::vector<Supplier> suppliers;
    std::vector<StockRow> rows;
};

template <class Record>
QHash<QString, const Record*> byId(const std::vector<Record>& records) {
    QHash<QString, const Record*> found;
    for (const Record& record : records)
        found.insert(record.id, &record);
    return found;
}

}  // namespace

RowList stockRows(const StockDesk& desk) {
    const auto& levels = *desk.host.answer(StockLevelsQuery{});
    auto all = std::make_shared<Content>();
    all->products = *desk.products();
    all->storages = *desk.storages();
    all->categories = *desk.host.answer(CatalogCategoriesQuery{});
    all->suppliers = *desk.suppliers();
    const auto categories = byId(all->categories);
    const auto suppliers = byId(all->suppliers);
    if (all->storages.empty()) return {};

    QHash<QStringView, int> places;
    for (const Storage& storage : all->storages)
        places.insert(storage.id, int(places.size()));
    QHash<QStringView, int> shelfOf;
    shelfOf.reserve(qsizetype(levels.size()));
    std::vector<const StockLevel*> shelves;
    for (const StockLevel& level : levels) {
        const int place = places.value(level.storageId, -1);
        if (place < 0) continue;
        const auto known = shelfOf.constFind(level.itemId);
        int shelf = known == shelfOf.cend() ? -1 : *known;
        if (shelf < 0) {
            shelf = int(shelves.size());
            shelfOf.insert(level.itemId, shelf);
            shelves.resize(shelves.size() + all->storages.size());
        }
        if (!shelves[size_t(shelf + place)]) shelves[size_t(shelf + place)] = &level;
    }

    const std::vector<const StockLevel*> none(all->storages.size());
    for (const Product& product : all->products) {
        if (!product.trackStock) continue;
        const int shelf = shelfOf.value(product.id, -1);
        const auto* level = shelf < 0 ? none.data() : &shelves[size_t(shelf)];
        StockRow row{.product = &product};
        if (product.categoryId) row.category = categories.value(*product.categoryId);
        if (product.supplierId) row.supplier = suppliers.value(*product.supplierId);
        const size_t first = all->rows.size();
        for (size_t place = 0; place < all->storages.size(); ++place) {
            if (!level[place]) continue;
            row.total += level[place]->quantity;
            if (level[place]->quantity.isZero() && !level[place]->movedAt) continue;
            row.storage = &all->storages[place];
            row.quantity = level[place]->quantity;
            row.movedAt = level[place]->movedAt;
            all->rows.push_back(row);
        }
        if (all->rows.size() == first) {
            row.storage = &all->storages.front();
            row.quantity = {};
            row.movedAt.reset();
            all->rows.push_back(row);
        }
        for (size_t place = first; place < all->rows.size(); ++place)
            all->rows[place].total = row.total;
    }
    return std::shared_ptr<const std::vector<StockRow>>(all, &all->rows);
}

QStringList idleValues(const std::optional<Instant>& movedAt, Instant now) {
    if (!movedAt) return {u"never"_s};
    QStringList values;
    if (businessDay(*movedAt) == businessDay(now)) values << u"today"_s;
    if (*movedAt >= now - 7 * 24h) values << u"week"_s;
    values << (*movedAt >= now - 30 * 24h ? u"month"_s : u"idle30"_s);
    return values;
}

}  // namespace zeq

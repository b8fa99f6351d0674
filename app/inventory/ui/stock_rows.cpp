/*
 * Turns products and stock levels into table rows, one batch at a time. The first batch takes a
 * snapshot of products, storages, categories and suppliers; later ones reuse it through the last
 * row and start at the iterator kept there. Products are sieved first, so that levels are read
 * only for those that pass, and then each is spread over the storages. Rows hold bare pointers
 * into the snapshot, which their shared pointer keeps alive.
 */
#include "app/inventory/ui/stock_rows.h"

#include "app/core/literals.h"
#include "app/core/search_words.h"
#include "app/database/unread_lists.h"

namespace zeq {

/// What rows of stock are made of, as it stood when somebody began to look.
struct StockShelves {
    // Iterators into this list are kept in the rows as the place to go on from.
    ProductList products;
    std::vector<Storage> storages;
    QHash<QString, ProductCategory> categories;
    QHash<QString, Supplier> suppliers;
};

namespace {

// Of records with the same id the last one stays.
template <class Record>
QHash<QString, Record> byId(const std::vector<Record>& records) {
    QHash<QString, Record> found;
    for (const Record& record : records)
        found.insert(record.id, record);
    return found;
}

// Gives null both for a missing id and for one that isn't in the hash. The pointer leads into the
// hash itself, so it holds only while the hash lives unchanged.
template <class Record>
const Record* findIn(const QHash<QString, Record>& records, const std::optional<QString>& id) {
    const auto found = id ? records.constFind(*id) : records.cend();
    return found == records.cend() ? nullptr : &*found;
}

// The snapshot is const because rows point into its containers: a change to them could leave those
// pointers dangling.
std::shared_ptr<const StockShelves> shelvesOf(const StockDesk& desk) {
    return std::make_shared<const StockShelves>(
        StockShelves{valueForRule(desk.products()), valueForRule(desk.storages()),
                     byId(*desk.host.answer(CatalogCategoriesQuery{})), byId(*desk.suppliers())});
}

/// Tells what can be told of a product before its stock is read.
class ProductSieve {
  public:
    // When the search fits the label of any storage, the text search lets every product through,
    // since it isn't known yet which storages hold it. The check uses search_, so that member must
    // stay declared before passesAll_.
    ProductSieve(const StockShelves& shelves, const RowsWanted& wanted)
        : search_(wanted.search),
          category_(wanted.filters.selectedValue(u"category"_s)),
          supplier_(wanted.filters.selectedValue(u"supplier"_s)),
          passesAll_(wanted.search.isEmpty() || std::ranges::any_of(shelves.storages, [&](auto& storage) {
                         return search_.fit(storage.label);
                     })) {}

    // An unset filter lets everything pass. A product without a supplier is compared as an empty
    // string.
    bool passes(const StockRow& row) const {
        return (!category_ || row.categoryPath().contains(*category_)) &&
               (!supplier_ || row.supplierId() == *supplier_) && (passesAll_ || isFound(row));
    }

  private:
    bool isFound(const StockRow& row) const {
        return search_.fit(row.product->name) || search_.fit(row.product->sku) ||
               search_.fitAny(row.product->barcodes) || (row.category && search_.fit(row.category->name)) ||
               (row.supplier && search_.fit(row.supplier->name));
    }

    SearchWords search_;
    std::optional<QString> category_, supplier_;
    bool passesAll_;
};

/// The next products that pass, a row for each.
std::vector<StockRow> nextProducts(const std::shared_ptr<const StockShelves>& shelves,
                                   ProductList::Iterator from, const RowsWanted& wanted) {
    const ProductSieve sieve(*shelves, wanted);
    // One product can become a row for each storage, so the wanted length is shared out: 100 rows
    // with 3 storages make 33 products, at most 99 rows. At least one product is taken, or a
    // length below the number of storages would never get on. The caller has ruled out zero
    // storages, by which this would divide.
    const size_t most = std::max<size_t>(1, size_t(wanted.length) / shelves->storages.size());
    std::vector<StockRow> found;
    while (from != shelves->products.end() && found.size() < most) {
        // The iterator moves on before the row is made, so the row's `next` already stands behind
        // its own product.
        const Product& product = *from++;
        if (!product.trackStock) continue;
        // The first storage only holds the place: stockRowsBehind puts in the real one, or leaves
        // it for a product that has no stock record worth showing.
        StockRow row{.shelves = shelves,
                     .next = from,
                     .product = &product,
                     .storage = &shelves->storages.front(),
                     .category = findIn(shelves->categories, product.categoryId),
                     .supplier = findIn(shelves->suppliers, product.supplierId)};
        if (sieve.passes(row)) found.push_back(std::move(row));
    }
    return found;
}

}  // namespace

// Goes from the product's category up through its parents. An id already in the path ends the
// walk, so categories that are each other's parent can't loop: A under B under A gives A, B. An
// unknown id is still listed, but nothing above it. No category gives one empty string, so that
// the filter has a value to compare.
QStringList StockRow::categoryPath() const {
    QStringList path;
    std::optional<QString> next = product->categoryId;
    while (next && !path.contains(*next)) {
        path << *next;
        const ProductCategory* found = findIn(shelves->categories, next);
        next = found ? found->parentId : std::nullopt;
    }
    return path.isEmpty() ? QStringList{QString()} : path;
}

std::vector<StockRow> stockRowsBehind(const StockDesk& desk, const StockRow* last, const RowsWanted& wanted) {
    const auto shelves = last ? last->shelves : shelvesOf(desk);
    if (shelves->storages.empty()) return {};
    const std::vector<StockRow> products =
        nextProducts(shelves, last ? last->next : shelves->products.begin(), wanted);
    QStringList ids;
    for (const StockRow& row : products)
        ids << row.product->id;
    // Levels are read once for the whole batch and found by product and storage, instead of one
    // read for each pair.
    QHash<std::pair<QString, QString>, StockLevel> levels;
    for (StockLevel& level : desk.inventory.levelsOf(ids))
        levels.insert({level.itemId, level.storageId}, std::move(level));

    std::vector<StockRow> rows;
    for (const StockRow& product : products) {
        const size_t first = rows.size();
        Thousandths total;
        for (const Storage& storage : shelves->storages) {
            const StockLevel level = levels.value({product.product->id, storage.id});
            total += level.quantity;
            // An empty storage is shown only if something has moved there. A sold-out product
            // therefore keeps its row.
            if (level.quantity.isZero() && !level.movedAt) continue;
            rows.push_back(product);
            rows.back().storage = &storage;
            rows.back().quantity = level.quantity;
            rows.back().movedAt = level.movedAt;
        }
        // A product with no row so far gets one in the first storage, with its default quantity,
        // so it can still be found and picked.
        if (rows.size() == first) rows.push_back(product);
        // The total is known only after the last storage, so it is written back into the product's
        // rows: with 5 in one and -2 in another, both show 3.
        for (size_t place = first; place < rows.size(); ++place)
            rows[place].total = total;
    }
    return rows;
}

// One row can belong to several choices: moved an hour ago within the same business day gives
// today, week and month; 10 days ago gives month; 40 days ago gives idle30 alone. "today" compares
// business days, the others count hours back from now.
QStringList idleValues(const std::optional<Instant>& movedAt, Instant now) {
    if (!movedAt) return {u"never"_s};
    QStringList values;
    if (businessDay(*movedAt) == businessDay(now)) values << u"today"_s;
    if (*movedAt >= now - 7 * 24h) values << u"week"_s;
    values << (*movedAt >= now - 30 * 24h ? u"month"_s : u"idle30"_s);
    return values;
}

}  // namespace zeq

/*
 * Turns the catalogue's products into list rows, with names looked up by id and prices worked out.
 * A helper first copies what it needs from the desk, then builds the rows without touching the
 * desk again, so a long list can be handed over as a function to run later. Names, category paths
 * and taxes are kept in tables, as many products share them. The finished list owns the products
 * that its rows point to. A helper gives its rows away and can make just one list.
 */
#include "app/catalog/ui/item_rows.h"

#include "app/catalog/goods_index.h"
#include "app/core/literals.h"
#include "app/core/workers.h"

namespace zeq {

namespace {

/// What the rows are made of, apart from the window. Tens of thousands of products name the same few
/// categories, suppliers, tags and taxes.
class ItemRows {
  public:
    explicit ItemRows(const CatalogDesk& desk)
        : products_(*desk.states().products),
          categories_(*desk.states().categories),
          suppliers_(*desk.suppliers()),
          tags_(*desk.states().tags),
          taxCategories_(*desk.states().taxCategories),
          taxMode_(*desk.states().taxPriceMode),
          showsCosts_(desk.refusal().isEmpty()) {}

    // The pointers go into the products that are handed out with the rows, not into this object's
    // own list, which goes away with it.
    RowList all() {
        begin();
        for (const Product& product : rows_->products)
            fill(rows_->rows.emplace_back(ItemRow{.product = &product}));
        return take();
    }

    // Goods without a barcode are added at once, the others wait for a second pass, and services
    // are skipped. With A coded, B and D without a code and C a service, the order is B, D, A.
    // Only the category is filled in; prices and costs stay unset.
    RowList byCode() {
        begin();
        std::vector<const Product*> withCode;
        const auto add = [this](const Product& product) {
            fillCategory(rows_->rows.emplace_back(ItemRow{.product = &product}));
        };
        for (const Product& product : rows_->products) {
            if (product.kind == ItemKind::service) continue;
            product.barcodes.isEmpty() ? add(product) : withCode.push_back(&product);
        }
        for (const Product* product : withCode)
            add(*product);
        return take();
    }

  private:
    // Kept together, because the rows point into the products.
    struct Owned {
        ProductList products;
        std::vector<ItemRow> rows;
    };

    void begin() {
        // The pointers stay good because categories_ is a const member and never changes.
        for (const ProductCategory& category : categories_)
            byId_.insert(category.id, &category);
        for (const Supplier& supplier : suppliers_)
            supplierNames_.insert(supplier.id, supplier.name);
        rows_->products = products_;
        rows_->rows.reserve(products_.size());
    }

    RowList take() {
        // Has to be read before rows_ is moved away.
        const bool areMany = rows_->rows.size() >= manyProducts;
        const std::shared_ptr<Owned> all = areMany ? freedOnWorker(std::move(rows_)) : std::move(rows_);
        // Points to the rows but shares ownership of the whole, so whoever holds the list keeps
        // the products alive too.
        return std::shared_ptr<const std::vector<ItemRow>>(all, &all->rows);
    }

    void fillCategory(ItemRow& row) const {
        const ProductCategory* category = byId_.value(row.product->categoryId.value_or(QString()));
        if (category) row.category = category->name;
    }

    void fill(ItemRow& row) {
        const Product& product = *row.product;
        fillCategory(row);
        if (product.categoryId) row.categoryPath = pathOf(*product.categoryId);
        if (product.supplierId) row.supplier = supplierNames_.value(*product.supplierId);
        if (!product.tagIds.isEmpty()) row.tags = tagsOf(product.tagIds);
        row.price = taxesOf(product.taxCategoryIds).tillPrice(product.price);
        if (showsCosts_) row.cost = presentCost(product, products_);
        // Needs price and cost, so it comes last. Whoever may not see costs has none here, and the
        // markup is worked out from that.
        row.markup = markupOf(row.price, row.cost);
    }

    // Lists the category's id and then its parents' ids, upwards. A finished path holds at least
    // the id itself, so an empty one hasn't been worked out yet. The check for repeats ends a
    // loop: A under B under A gives A, B.
    const QStringList& pathOf(const QString& id) {
        QStringList& path = paths_[id];
        if (!path.isEmpty()) return path;
        std::optional<QString> next = id;
        while (next && !path.contains(*next)) {
            path << *next;
            const ProductCategory* category = byId_.value(*next);
            next = category ? category->parentId : std::nullopt;
        }
        return path;
    }

    // The names come in the order of the tag list, not of the product; ids without a tag are left
    // out.
    QString tagsOf(const QStringList& ids) const {
        QStringList names;
        for (const Tag& tag : tags_) {
            if (ids.contains(tag.id)) names << tag.name;
        }
        return names.join(u", "_s);
    }

    // A plain search will do for a few combinations. The order of ids counts, so the same two
    // taxes swapped make a second entry. The reference holds until the next entry is added, so use
    // it at once.
    const ItemTaxes& taxesOf(const QStringList& ids) {
        for (const auto& [known, taxes] : taxes_) {
            if (known == ids) return taxes;
        }
        return taxes_.emplace_back(ids, ItemTaxes(ids, taxCategories_, taxMode_)).second;
    }

    const ProductList products_;
    const std::vector<ProductCategory> categories_;
    const std::vector<Supplier> suppliers_;
    const std::vector<Tag> tags_;
    const std::vector<TaxCategory> taxCategories_;
    const TaxPriceMode taxMode_;
    const bool showsCosts_;
    QHash<QString, const ProductCategory*> byId_;
    QHash<QString, QString> supplierNames_;
    QHash<QString, QStringList> paths_;
    std::vector<std::pair<QStringList, ItemTaxes>> taxes_;
    std::unique_ptr<Owned> rows_ = std::make_unique<Owned>();
};

void show(RecordListPage& list, const CatalogDesk& desk, RowList (ItemRows::*make)()) {
    // Shared, so that the function given to the list keeps the helper alive after this call
    // returns.
    const auto rows = std::make_shared<ItemRows>(desk);
    const QString& error = desk.states().products.error();
    if (desk.states().products->size() < manyProducts) return list.setRows((rows.get()->*make)(), error);
    list.setRows([rows, make] { return (rows.get()->*make)(); }, error);
}

}  // namespace

void showItems(RecordListPage& list, const CatalogDesk& desk) {
    show(list, desk, &ItemRows::all);
}

void showGoodsByCode(RecordListPage& list, const CatalogDesk& desk) {
    show(list, desk, &ItemRows::byCode);
}

}  // namespace zeq

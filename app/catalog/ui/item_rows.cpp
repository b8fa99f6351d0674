#include "app/catalog/ui/item_rows.h"

#include "app/core/literals.h"

namespace zeq {

namespace {

/// Tens of thousands of products name the same few categories, suppliers, tags and taxes.
class Names {
  public:
    explicit Names(const CatalogDesk& desk) : desk_(desk), showsCosts_(desk.refusal().isEmpty()) {
        for (const ProductCategory& category : *desk.states().categories)
            categories_.insert(category.id, &category);
        for (const Supplier& supplier : *desk.suppliers())
            suppliers_.insert(supplier.id, supplier.name);
    }

    void fillCategory(ItemRow& row) const {
        const ProductCategory* category = categories_.value(row.product->categoryId.value_or(QString()));
        if (category) row.category = category->name;
    }

    void fill(ItemRow& row) {
        const Product& product = *row.product;
        fillCategory(row);
        if (product.categoryId) row.categoryPath = pathOf(*product.categoryId);
        if (product.supplierId) row.supplier = suppliers_.value(*product.supplierId);
        if (!product.tagIds.isEmpty()) row.tags = tagsOf(product.tagIds);
        row.price = taxesOf(product.taxCategoryIds).tillPrice(product.price);
        if (showsCosts_) row.cost = presentCost(product, *desk_.states().products);
        row.markup = markupOf(row.price, row.cost);
    }

  private:
    const QStringList& pathOf(const QString& id) {
        QStringList& path = paths_[id];
        if (!path.isEmpty()) return path;
        std::optional<QString> next = id;
        while (next && !path.contains(*next)) {
            path << *next;
            const ProductCategory* category = categories_.value(*next);
            next = category ? category->parentId : std::nullopt;
        }
        return path;
    }

    QString tagsOf(const QStringList& ids) const {
        QStringList names;
        for (const Tag& tag : *desk_.states().tags) {
            if (ids.contains(tag.id)) names << tag.name;
        }
        return names.join(u", "_s);
    }

    const ItemTaxes& taxesOf(const QStringList& ids) {
        for (const auto& [known, taxes] : taxes_) {
            if (known == ids) return taxes;
        }
        return taxes_.emplace_back(ids, desk_.taxesOf(ids)).second;
    }

    const CatalogDesk& desk_;
    bool showsCosts_;
    QHash<QString, const ProductCategory*> categories_;
    QHash<QString, QString> suppliers_;
    QHash<QString, QStringList> paths_;
    std::vector<std::pair<QStringList, ItemTaxes>> taxes_;
};

struct OwnedRows {
    ProductList products;
    std::vector<ItemRow> rows;
};

}  // namespace

static std::shared_ptr<OwnedRows> rowsFor(const CatalogDesk& desk) {
    const auto all = std::make_shared<OwnedRows>();
    all->products = *desk.states().products;
    all->rows.reserve(all->products.size());
    return all;
}

RowList itemRows(const CatalogDesk& desk) {
    const auto all = rowsFor(desk);
    Names names(desk);
    for (const Product& product : all->products)
        names.fill(all->rows.emplace_back(ItemRow{.product = &product}));
    return std::shared_ptr<const std::vector<ItemRow>>(all, &all->rows);
}

RowList goodsByCode(const CatalogDesk& desk) {
    const auto all = rowsFor(desk);
    const Names names(desk);
    for (const bool hasCode : {false, true}) {
        for (const Product& product : all->products) {
            if (product.kind != ItemKind::service && product.barcodes.isEmpty() != hasCode)
                names.fillCategory(all->rows.emplace_back(ItemRow{.product = &product}));
        }
    }
    return std::shared_ptr<const std::vector<ItemRow>>(all, &all->rows);
}

}  // namespace zeq

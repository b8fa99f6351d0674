#pragma once

#include "app/catalog/goods_index.h"

namespace zeq {

/// What is sold, by the categories at the top of their tree, for screens that offer it as tiles.
class ItemShelves {
  public:
    ItemShelves() = default;
    /// `charge`: the service by which tables are charged for being served; empty: none. Nobody orders it.
    ItemShelves(ProductList products, const std::vector<ProductCategory>& categories, QString charge = {});

    /// By their place.
    const std::vector<ProductCategory>& categories() const { return categories_; }
    /// Those that have something to sell; behind them "Ангилалгүй", for what belongs to none that shows.
    std::vector<ProductCategory> filled() const;
    /// Empty id: everything. The products live as long as these shelves or a copy of them.
    std::vector<const Product*> in(const QString& categoryId) const;
    /// The category at the top above the product's own; empty: it has none.
    QString shelfOf(const Product& product) const;

    const ProductList& products() const { return products_; }
    bool operator==(const ItemShelves&) const = default;

  private:
    bool isOffered(const Product& product) const { return product.active && product.id != charge_; }

    ProductList products_;
    std::vector<ProductCategory> categories_;
    QHash<QString, QString> tops_;
    QString charge_;
};

/// Those of this till.
ItemShelves shelvesOf(const Host& host);
/// Refreshes when they change.
void watchShelves(Refresh& refresh, const Host& host);

}  // namespace zeq

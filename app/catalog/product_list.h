#pragma once

#include <QHash>
#include <QString>
#include <memory>
#include <vector>

#include "app/catalog/product.h"
#include "app/core/search_text.h"

namespace zeq {

/// The goods and services by name, with a way to each by its id and its codes. Copies share what they hold.
class ProductList {
  public:
    ProductList() : ProductList(std::vector<Product>()) {}
    explicit ProductList(std::vector<Product> products);

    const std::vector<Product>& all() const { return content_->products; }
    auto begin() const { return all().begin(); }
    auto end() const { return all().end(); }
    bool isEmpty() const { return all().empty(); }

    /// Null: no such product.
    const Product* find(const QString& id) const;
    /// Those whose product code or a barcode is this, whatever its letter case and the blanks around it.
    std::vector<const Product*> withCode(const QString& code) const;

    bool operator==(const ProductList& other) const { return all() == other.all(); }

  private:
    using Places = std::vector<quint32>;
    struct Content {
        std::vector<Product> products;
        /// By views of the products' own ids.
        QHash<QStringView, quint32> byId;
        QHash<QString, Places> byCode;
    };
    std::shared_ptr<const Content> content_;
};

/// What a code that finds nothing is answered with.
QString unknownBarcodeText(const QString& code);

}  // namespace zeq

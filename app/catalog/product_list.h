#pragma once

#include <QHash>
#include <QString>
#include <iterator>
#include <memory>
#include <vector>

#include "app/catalog/product.h"
#include "app/core/search_text.h"

namespace zeq {

/// The goods and services by name, with a way to each by its id and its codes. Copies share what they hold.
class ProductList {
    using Order = std::vector<const Product*>;

  public:
    class Iterator {
      public:
        using iterator_category = std::forward_iterator_tag;
        using value_type = Product;
        using difference_type = std::ptrdiff_t;
        using pointer = const Product*;
        using reference = const Product&;

        Iterator() = default;
        explicit Iterator(Order::const_iterator place) : place_(place) {}
        const Product& operator*() const { return **place_; }
        const Product* operator->() const { return *place_; }
        Iterator& operator++() {
            ++place_;
            return *this;
        }
        Iterator operator++(int) { return Iterator(place_++); }
        bool operator==(const Iterator&) const = default;

      private:
        Order::const_iterator place_;
    };

    ProductList() : ProductList(std::vector<Product>()) {}
    /// By name.
    explicit ProductList(std::vector<Product> products);

    Iterator begin() const { return Iterator(content_->byName.begin()); }
    Iterator end() const { return Iterator(content_->byName.end()); }
    size_t size() const { return content_->byName.size(); }
    bool isEmpty() const { return size() == 0; }

    /// Null: no such product.
    const Product* find(const QString& id) const;
    /// Those whose product code or a barcode is this, whatever its letter case and the blanks around it.
    std::vector<const Product*> withCode(const QString& code) const;

    /// By id; none: the product is gone.
    using Changes = QHash<QString, std::optional<Product>>;
    /// The list after these changes. It costs next to nothing while few products differ from the first list.
    ProductList changed(const Changes& changes) const;
    qsizetype changeCount() const { return content_->changes.size(); }

    bool operator==(const ProductList& other) const;

  private:
    using Places = std::vector<quint32>;
    /// What was known of all products at one time.
    struct Index {
        std::vector<Product> products;
        /// By views of the products' own ids.
        QHash<QStringView, quint32> byId;
        QHash<QString, Places> byCode;
    };
    struct Content {
        std::shared_ptr<const Index> index;
        /// What has replaced products of the index since. Null: gone.
        QHash<QString, std::shared_ptr<const Product>> changes;
        Order byName;
    };
    std::shared_ptr<const Content> content_;
};

/// What a code that finds nothing is answered with.
QString unknownBarcodeText(const QString& code);

}  // namespace zeq

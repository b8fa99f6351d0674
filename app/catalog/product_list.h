#pragma once

#include <QStringList>
#include <iterator>
#include <memory>
#include <vector>

#include "app/catalog/product.h"
#include "app/catalog/sorted_parts.h"
#include "app/core/search_text.h"

namespace zeq {

/// The goods and services by name, with a way to each by its id and its codes. Copies share what they hold.
class ProductList {
    using Shared = std::shared_ptr<const Product>;
    struct ByName {
        bool operator()(const Product* one, const Product* other) const;
        bool operator()(const Shared& one, const Shared& other) const {
            return (*this)(one.get(), other.get());
        }
    };
    using Names = SortedParts<Shared, ByName>;

  public:
    class Iterator {
      public:
        using iterator_category = std::forward_iterator_tag;
        using value_type = Product;
        using difference_type = std::ptrdiff_t;
        using pointer = const Product*;
        using reference = const Product&;

        Iterator() = default;
        explicit Iterator(Names::Iterator place) : place_(place) {}
        const Product& operator*() const { return **place_; }
        const Product* operator->() const { return place_->get(); }
        Iterator& operator++() {
            ++place_;
            return *this;
        }
        Iterator operator++(int) { return Iterator(place_++); }
        bool operator==(const Iterator&) const = default;

      private:
        Names::Iterator place_;
    };

    ProductList() : ProductList(std::vector<Product>()) {}
    /// By name, and by id where they share one.
    explicit ProductList(std::vector<Product> products);

    Iterator begin() const { return Iterator(content_->byName.begin()); }
    Iterator end() const { return Iterator(content_->byName.end()); }
    size_t size() const { return content_->byName.size(); }
    bool isEmpty() const { return size() == 0; }

    /// Null: no such product.
    const Product* find(const QString& id) const;
    /// Those whose product code or a barcode is this, whatever its letter case and the blanks around it.
    std::vector<const Product*> withCode(const QString& code) const;

    /// The list after what stood under these ids has become these products. What didn't change is shared.
    ProductList changed(const QStringList& ids, std::vector<Product> products) const;

    bool operator==(const ProductList& other) const;

  private:
    /// The hash of a text, and a product that may be meant by it.
    using Place = std::pair<size_t, const Product*>;
    struct Entries {
        std::vector<Shared> byName;
        std::vector<Place> byId, byCode;

        void add(Shared product);
    };
    struct Content {
        Names byName;
        SortedParts<Place> byId, byCode;
    };
    std::shared_ptr<const Content> content_;
};

/// What a code that finds nothing is answered with.
QString unknownBarcodeText(const QString& code);

}  // namespace zeq

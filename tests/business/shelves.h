#pragma once

#include <map>

#include "app/core/values.h"
#include "tests/shop/book.h"

namespace zeq {

/// What lies in the business's storages, kept by somebody who sees it: what the books must say, and what has
/// gone unseen and is missing until somebody counts.
class Shelves {
  public:
    /// As the books have them now.
    explicit Shelves(const shop::Book& book);

    /// Goods that nobody counts don't matter.
    void move(const QString& storage, const QString& product, Thousandths change);
    /// Nobody writes that down.
    void lose(const QString& storage, const QString& product, Thousandths quantity);

    /// What somebody finds there; never below 0, however many the books have sold.
    Thousandths count(const QString& storage, const QString& product);
    bool isCounted(const QString& product) const { return found_.contains(product); }
    /// The books say from now on what was found; after a full count there is nothing else.
    void finishCount(const QString& storage, bool isFull);

    /// What the books must say.
    Thousandths booked(const QString& storage, const QString& product) const {
        return shelves_.at({storage, product}).booked;
    }
    void check(const shop::Book& book) const;

  private:
    struct Shelf {
        Thousandths booked, missing;
    };
    /// By storage and product.
    std::map<std::pair<QString, QString>, Shelf> shelves_;
    /// By product, how much the books had too much.
    std::map<QString, Thousandths> found_;
};

}  // namespace zeq

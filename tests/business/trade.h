#pragma once

#include "app/core/clock.h"
#include "tests/shop/book.h"

namespace zeq {

/// What was sold and cooked by the server's books.
class Trade {
  public:
    struct Sums {
        /// In thousandths, by product.
        std::map<QString, qint64> sold, cooked;
        /// What customers of the counter brought back, and what of it the kitchen was told not to make.
        std::map<QString, qint64> returned, calledOff;
        int sales = 0;
    };

    explicit Trade(shop::Book& book) : book_(book) {}

    Sums sums() const;
    /// Puts away what hasn't changed since then, and keeps its sums: a year of it would fill the memory.
    void archive(Instant before);

  private:
    shop::Book& book_;
    Sums archived_;
};

}  // namespace zeq

#pragma once

#include "app/catalog/product_list.h"
#include "app/database/database.h"

namespace zeq {

/// Reads the products: all of them at first, later only those that were written since, whoever wrote them.
class ProductChanges {
  public:
    ProductList read(Database& database);
    /// All of them without the window, for whoever will ask soon.
    Task<> readAhead(Database& database);

  private:
    /// None: too much is new.
    std::optional<ProductList> readChanges(Database& database) const;

    /// None: nothing was read to its end yet.
    std::optional<ProductList> known_;
    /// What the whole reading looked at.
    TableSet tables_;
};

}  // namespace zeq

#pragma once

#include <optional>
#include <vector>

#include "app/catalog/catalog_writer.h"

namespace zeq {

/// Keeps the tree of categories in order while people change it.
class CategoryEdits {
  public:
    CategoryEdits(Database& database, CatalogWriter& writer) : database_(database), writer_(writer) {}

    /// One that is new among its siblings goes last. None: it is saved.
    /// `created` gets the id of a new one.
    std::optional<Refusal> save(ProductCategory category, QString* created = nullptr);
    /// Its products keep it.
    std::optional<Refusal> archive(const QString& id);
    /// One place up (-1) or down (1) among its siblings, which are numbered anew.
    void move(const QString& id, int step);

  private:
    Database& database_;
    CatalogWriter& writer_;
};

/// What the tree doesn't allow; none: it does.
std::optional<Refusal> categoryRefusal(const std::vector<ProductCategory>& all,
                                       const ProductCategory& wanted);

}  // namespace zeq

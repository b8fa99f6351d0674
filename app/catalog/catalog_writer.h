#pragma once

#include <QString>

#include "app/catalog/discount.h"
#include "app/catalog/product.h"
#include "app/database/rows/catalog.h"
#include "app/server/server_records.h"

namespace zeq {

/// Changes categories, tags and discount rules: at once in the mirrors, and on the server with the operation
/// queued in the same commit. What is saved without an id is new, and comes back with one.
class CatalogWriter {
  public:
    CatalogWriter(Database& database, const ModuleApiClient& api);

    ProductCategory save(ProductCategory category);
    /// Its products keep it.
    void deactivateCategory(const QString& id);
    void setCategoryClassification(const QString& id, const QString& code);

    Tag save(Tag tag);
    /// Takes it off the products, too.
    void deleteTag(const QString& id);

    DiscountRule save(DiscountRule rule);
    void deleteDiscountRule(const QString& id);

  private:
    Database& database_;
    ModuleApiClient api_;
    ServerRecords<MirrorProductCategoryRow> categories_;
    ServerRecords<MirrorTagRow> tags_;
    ServerRecords<MirrorDiscountRuleRow> discountRules_;
};

}  // namespace zeq

#pragma once

#include "app/catalog/product.h"
#include "app/catalog/tax.h"
#include "app/database/database.h"
#include "app/sale/taxes.h"

namespace zeq {

/// Which goods bear VAT. On receipts those that don't need a tax product code beside their own.
class GoodsVat {
  public:
    explicit GoodsVat(Database& database);

    bool isBorneBy(const Product& product) { return typeOf(product) == u"VAT_ABLE"; }
    bool isFree(const Product& product) { return isFreeOfVat(typeOf(product)); }

  private:
    const QString& typeOf(const Product& product);

    std::vector<TaxCategory> taxes_;
    /// Thousands of products share a few sets of taxes.
    std::vector<std::pair<QStringList, QString>> types_;
};

}  // namespace zeq

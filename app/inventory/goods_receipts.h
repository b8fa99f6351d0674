#pragma once

#include <functional>
#include <variant>

#include "app/inventory/goods_receipt.h"
#include "app/inventory/stock.h"
#include "app/server/module_api.h"

namespace zeq {

/// Who acts, for records of stock.
struct StockActor {
    QString label;
    /// Empty: nobody is signed in.
    QString staffId;
};

/// Records goods that came in: the receipt, its operations and one movement for each line, all or nothing.
class GoodsReceipts {
  public:
    GoodsReceipts(Database& database, ModuleApiClient api) : database_(database), api_(std::move(api)) {}

    /// Gives the receipt with its id and reference. A time still to come becomes the present one.
    std::variant<GoodsReceipt, GoodsReceiptProblem> post(GoodsReceipt receipt, const StockActor& actor);

  private:
    void saveLocal(GoodsReceipt& receipt);
    void savePurchase(GoodsReceipt& receipt);

    Database& database_;
    ModuleApiClient api_;
};

/// The number after the highest of its kind: "RC-0010" after "RC-0009".
QString nextDocumentNumber(const QString& prefix, const QStringList& references);

}  // namespace zeq

#pragma once

#include <variant>

#include "app/catalog/catalog.h"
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

/// Goods that came in: what has been recorded, and what records more. A receipt, its operations and one
/// movement for each line stand together or not at all.
class GoodsReceipts {
  public:
    GoodsReceipts(Database& database, ModuleApiClient api) : database_(database), api_(std::move(api)) {}

    /// This till's and the server's, newest first; `behind`: the last one that was read, null: from the
    /// beginning.
    std::vector<GoodsReceipt> page(const GoodsReceipt* behind, int length) const;
    int count() const;
    /// How many of the supplier's receipts came before this one, and itself.
    int numberWithSupplier(const GoodsReceipt& receipt) const;

    /// Gives the receipt with its id and reference. A time still to come becomes the present one. `products`
    /// tell whose stock is kept.
    std::variant<GoodsReceipt, Refusal> post(GoodsReceipt receipt, const StockActor& actor,
                                             const ProductList& products);

  private:
    /// Deliveries that the server has refused: nobody has decided yet, or they have been sent again and no
    /// pull has brought them.
    std::vector<GoodsReceipt> unknownToServer() const;
    void saveLocal(GoodsReceipt& receipt);
    void savePurchase(GoodsReceipt& receipt);

    Database& database_;
    ModuleApiClient api_;
};

}  // namespace zeq

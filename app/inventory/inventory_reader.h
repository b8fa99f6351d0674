#pragma once

#include <optional>
#include <vector>

#include "app/database/database.h"
#include "app/inventory/goods_receipt.h"
#include "app/inventory/storage.h"
#include "app/inventory/supplier.h"

namespace zeq {

/// Those in use: of the branch first (empty: of none), of each group the default ones first, then by name.
std::vector<Storage> readStorages(Database& database, const QString& branchId);
/// By name, each with its products out of `products`.
std::vector<Supplier> readSuppliers(Database& database, const std::vector<SupplierProduct>& products);

/// Newest first.
std::vector<ReceivedCost> readReceivedCosts(Database& database, const QString& productId);

/// Whether a transfer between storages names one of them. None: not asked for.
struct StockReference {
    std::optional<QString> productId;
    std::optional<QString> storageId;
};
bool transfersReference(Database& database, const StockReference& reference);

}  // namespace zeq

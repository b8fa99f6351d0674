#pragma once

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

/// The newest ones first, as many as somebody may want to compare.
std::vector<ReceivedCost> readReceivedCosts(Database& database, const QString& productId);

/// Whether a transfer that hasn't ended names the product.
bool isInOpenTransfer(Database& database, const QString& productId);
/// Whether a transfer ever led from or to the storage.
bool hasTransfers(Database& database, const QString& storageId);

}  // namespace zeq

#pragma once

#include <QStringList>
#include <optional>
#include <vector>

#include "app/catalog/product.h"
#include "app/database/database.h"
#include "app/database/rows/catalog.h"

namespace zeq {

/// None: not priced in whole tugriks, or a bundle of which nobody knows what it is made of.
std::optional<Product> productFromRow(const MirrorProductRow& row, QStringList barcodes,
                                      std::vector<ProductComponent> components = {});

/// The primary ones first, then the oldest.
std::vector<MirrorBarcodeRow> barcodeRows(Database& database, const QString& productId);

/// By name, and by id where they share one. `ids`: a query that gives those wanted; empty: all.
std::vector<Product> readProducts(Database& database, const QByteArray& ids = {});
std::optional<Product> readProduct(Database& database, const QString& id);

}  // namespace zeq

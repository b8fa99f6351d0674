#pragma once

#include "app/catalog/classification.h"
#include "app/catalog/product_list.h"
#include "app/database/table_changes.h"

namespace zeq {

enum class ClassificationRowKind { category, item };
/// Where the code that applies comes from.
enum class ClassificationSource { own, barcodeTable, category, none };

/// A category or a product with the code that its receipt lines bear.
struct ClassificationRow {
    ClassificationRowKind kind = ClassificationRowKind::category;
    QString id;
    QString name;
    /// Set on the row itself; empty: none.
    QString ownCode;
    /// The one that applies; empty: none.
    QString code;
    ClassificationSource source = ClassificationSource::none;
    // Of products only:
    std::optional<QString> categoryId;
    QStringList barcodes;
    QString taxProductCode;
    /// It bears no VAT, and receipts have to say why.
    bool lacksTaxProductCode = false;
    bool exciseStampRequired = false;
    bool operator==(const ClassificationRow&) const = default;
};

/// Categories, then products, as the catalogue has them. `barcodeCodes`: what the tax authority calls goods
/// with these barcodes.
std::vector<ClassificationRow> classificationRows(const CatalogSnapshot& catalog,
                                                  const QHash<QString, QString>& barcodeCodes);

/// A product with its code, as it is stored but for what an editor has of it: another category, other
/// barcodes. Without an id it is a new one.
struct ItemClassificationQuery : HostQuery<ClassificationRow> {
    QString productId;
    std::optional<QString> categoryId;
    QStringList barcodes;
};
ClassificationRow readItemClassification(Database& database, const ItemClassificationQuery& query);

using ClassificationRows = std::shared_ptr<const std::vector<ClassificationRow>>;
/// The same of what is stored, each by name. A large shop's are read without the window.
struct ReadClassificationRowsCommand : HostCommand<ClassificationRows> {};
ClassificationRows readClassificationRows(Database& database, const ProductList& products);
/// Tells when they may have become others.
struct ClassificationChangesQuery : HostQuery<const TableChanges&> {};

}  // namespace zeq

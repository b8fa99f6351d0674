#pragma once

#include <QHash>
#include <QSet>
#include <QString>
#include <optional>
#include <variant>
#include <vector>

#include "app/catalog/discount.h"
#include "app/catalog/product_list.h"
#include "app/catalog/tax.h"
#include "app/core/host.h"
#include "app/database/live.h"

namespace zeq {

/// All goods and services by name, archived ones too; also the way from a code or an id to its product.
struct CatalogProductsQuery : HostQuery<const Live<ProductList>&> {};
/// All categories by their place, archived ones too.
struct CatalogCategoriesQuery : HostQuery<const Live<std::vector<ProductCategory>>&> {};
/// Follows the rules, the categories and the day.
struct ActiveDiscountsQuery : HostQuery<const Live<ActiveDiscounts>&> {};
/// By name; taxes without a rate in force are left out.
struct TaxCategoriesQuery : HostQuery<const Live<std::vector<TaxCategory>>&> {};
struct TaxPriceModeQuery : HostQuery<const Live<TaxPriceMode>&> {};
/// What a branch doesn't sell just now: a dish that has run out.
struct PausedItemsQuery : HostQuery<const Live<QSet<QString>>&> {
    QString branchId;
};
struct PauseItemChange : HostChange<> {
    QString branchId;
    QString productId;
    /// False: it is sold again.
    bool paused = true;
    /// Who pauses it.
    std::optional<QString> staffId;
};

/// A code that the catalogue lacks, for which its page of items offers a new one as soon as it shows. Hand
/// the code over, then open "catalog.items". Empty: none.
struct NewItemCodeState : HostQuery<Observable<QString>&> {};

struct SupplierProduct {
    QString name;
    QString sku;
    QString supplierId;
    bool operator==(const SupplierProduct&) const = default;
};
/// Every product that has a supplier, by name.
struct SupplierProductsRequest : HostQuery<std::vector<SupplierProduct>> {};

enum class QuickAddError { notSaved, requiredName, invalidPrice, invalidCost, duplicateBarcode };
/// Makes a new good in one step, for a code that the catalogue lacks.
struct QuickAddProductCommand : HostCommand<std::variant<Product, QuickAddError>> {
    QString name;
    QString barcode;
    /// As typed.
    QString cost;
    QString price;
    ItemUnit unit = ItemUnit::piece;
    std::optional<QString> categoryId;
    std::optional<QString> supplierId;
    /// Counts without a category id: found by its name or made.
    QString newCategoryName;
    std::optional<QString> taxCategoryId;
};
struct LibraryProduct;
/// Makes it of what many shops sell: without a price.
QuickAddProductCommand newItemFrom(const LibraryProduct& product);
/// What goods cost by their last receipt, by product. Gives how many products keep their old cost because
/// they couldn't be changed.
struct UpdateProductCostsChange : HostChange<int> {
    QHash<QString, Tugriks> costs;
};

}  // namespace zeq

#pragma once

#include "app/admin/branch.h"
#include "app/catalog/catalog.h"
#include "app/inventory/inventory_module.h"
#include "app/kit/pickers/option_tree.h"
#include "app/server/staff_access.h"

namespace zeq {

/// What the screens of stock work with.
struct StockDesk {
    InventoryModule& inventory;
    const Host& host;

    const Live<ProductList>& products() const { return host.answer(CatalogProductsQuery{}); }
    const Live<std::vector<Storage>>& storages() const { return host.answer(StoragesQuery{}); }
    const Live<std::vector<Supplier>>& suppliers() const { return host.answer(SuppliersQuery{}); }
    const Live<std::vector<Branch>>& branches() const { return host.answer(BranchListQuery{}); }

    /// Null: it isn't in use any more.
    const Storage* storage(const QString& id) const;
    /// Empty: no such storage or branch.
    QString storageName(const QString& id) const;
    QString branchName(const QString& branchId) const;
    /// Null: none, or not known.
    const Supplier* supplier(const QString& id) const;
    QString supplierName(const QString& id) const;
    /// The product; with its id alone when it has left the catalogue.
    Product productOrId(const QString& id) const;

    /// Why the signed-in person may not do it; empty: they may.
    QString refusal(Permission permission) const;
    /// The same for purchase orders and consignments, which not every till has.
    QString ordersRefusal() const {
        const QString missing = inventory.ordersRefusal();
        return missing.isEmpty() ? refusal(Permission::purchasingWrite) : missing;
    }
    /// Tells when that may have changed.
    const Watchable& whoIsSignedIn() const;
};

/// What the shop buys and sells.
bool isGood(const Product& product);
/// Goods whose stock is kept.
bool isStocked(const Product& product);

/// For the filter of a list that grows, which can't collect them from its rows. `value`: what its rows name.
template <class Record>
std::vector<PickerOption> optionsOf(const std::vector<Record>& records, QString Record::*value) {
    std::vector<PickerOption> options;
    for (const Record& record : records)
        options.push_back({.value = record.*value, .label = record.name});
    return options;
}

std::vector<PickerOption> storageOptions(const StockDesk& desk);

}  // namespace zeq

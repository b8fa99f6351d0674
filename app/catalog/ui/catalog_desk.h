#pragma once

#include "app/catalog/catalog_module.h"
#include "app/catalog/ui/item_taxes.h"
#include "app/inventory/storage.h"
#include "app/inventory/supplier.h"

namespace zeq {

/// What the catalogue's screens work with.
struct CatalogDesk {
    CatalogModule& catalog;
    const Host& host;

    const CatalogStates& states() const { return catalog.states(); }
    const Live<std::vector<Supplier>>& suppliers() const { return host.answer(SuppliersQuery{}); }
    const Live<std::vector<Storage>>& storages() const { return host.answer(StoragesQuery{}); }

    ItemTaxes taxesOf(const QStringList& taxCategoryIds) const {
        return {taxCategoryIds, *states().taxCategories, *states().taxPriceMode};
    }
    /// What a buyer pays for one of it.
    Tugriks tillPriceOf(const Product& product) const {
        return taxesOf(product.taxCategoryIds).tillPrice(product.price);
    }

    /// Why the signed-in person may not change the catalogue; empty: they may.
    QString refusal() const;
    /// Tells when that may have changed.
    const Watchable& whoIsSignedIn() const;
};

/// Sends a change and fetches what the server makes of it; nobody waits for it.
void syncBeside(const Host& host, const QString& attempt);

}  // namespace zeq

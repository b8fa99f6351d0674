#pragma once

#include "app/catalog/ui/catalog_desk.h"
#include "app/kit/tables/record_list_page.h"

namespace zeq {

/// A product as lists of items show it: with the names that it only knows by their ids, and its figures.
struct ItemRow {
    /// In a list that the row keeps alive.
    const Product* product = nullptr;
    QString category;
    /// Its category and those above.
    QStringList categoryPath;
    QString supplier;
    QString tags;
    /// At the till.
    Tugriks price;
    /// None for whoever may not change the catalogue: what goods cost the shop isn't everybody's business.
    std::optional<Tugriks> cost;
    std::optional<BasisPoints> markup;
};

/// All products in the catalogue's order.
void showItems(RecordListPage& list, const CatalogDesk& desk);
/// The goods with their categories' names; those without a code first.
void showGoodsByCode(RecordListPage& list, const CatalogDesk& desk);

}  // namespace zeq

#pragma once

#include "app/inventory/ui/stock_desk.h"
#include "app/kit/tables/row_list.h"

namespace zeq {

/// A product in a storage. What it points to is kept alive by the list that it stands in.
struct StockRow {
    const Product* product = nullptr;
    const Storage* storage = nullptr;
    /// Null: none.
    const ProductCategory* category = nullptr;
    const Supplier* supplier = nullptr;
    Thousandths quantity;
    std::optional<Instant> movedAt;
    /// In all storages.
    Thousandths total;

    QString key() const { return product->id + u'-' + storage->id; }
};

/// All goods whose stock is kept, in the catalogue's order: a row for each storage that has or had them, or
/// for the first one.
RowList stockRows(const StockDesk& desk);

/// The filter "Хөдөлсөн": what the row's last movement belongs to.
QStringList idleValues(const std::optional<Instant>& movedAt, Instant now);

}  // namespace zeq

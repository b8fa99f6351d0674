#pragma once

#include "app/inventory/ui/stock_desk.h"
#include "app/kit/tables/growing_rows.h"

namespace zeq {

struct StockShelves;

/// A product in a storage.
struct StockRow {
    /// Keeps alive what the row points to.
    std::shared_ptr<const StockShelves> shelves;
    /// The products behind this one.
    ProductList::Iterator next;
    const Product* product = nullptr;
    const Storage* storage = nullptr;
    /// Null: none.
    const ProductCategory* category = nullptr;
    const Supplier* supplier = nullptr;
    Thousandths quantity = {};
    std::optional<Instant> movedAt = {};
    /// In all storages.
    Thousandths total = {};

    QString key() const { return product->id + u'-' + storage->id; }
    /// Its category and those above.
    QStringList categoryPath() const;
    QString supplierId() const { return product->supplierId.value_or(QString()); }
};

/// All goods whose stock is kept, by name: a row for each storage that has or had them, or for the first one.
/// `last`: null: from the beginning.
std::vector<StockRow> stockRowsBehind(const StockDesk& desk, const StockRow* last, const RowsWanted& wanted);

/// The filter "Хөдөлсөн": what the row's last movement belongs to.
QStringList idleValues(const std::optional<Instant>& movedAt, Instant now);

}  // namespace zeq

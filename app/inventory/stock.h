#pragma once

#include <QHash>
#include <QString>
#include <QStringList>
#include <vector>

#include "app/core/clock.h"
#include "app/core/date_range.h"
#include "app/core/host.h"
#include "app/core/names.h"
#include "app/core/values.h"
#include "app/database/live.h"
#include "app/database/table_changes.h"

namespace zeq {

/// What moves stock.
enum class MovementSource { order, transfer, receipt, adjustment, recount, consignment };
template <>
std::span<const Name<MovementSource>> namesOf<MovementSource>();

/// A change of what a storage holds of an item.
struct StockMovement {
    /// Empty: not stored yet.
    QString id;
    QString itemId;
    QString storageId;
    /// Below 0: goods leave.
    Thousandths delta;
    /// For people.
    QString reason;
    MovementSource source = MovementSource::adjustment;
    /// The number of the sale, return or receipt; empty: none.
    QString sourceRef;
    Instant occurredAt;
    Instant recordedAt;
    QString actorLabel;
    bool operator==(const StockMovement&) const = default;
};

struct StockLevel {
    QString itemId;
    QString storageId;
    Thousandths quantity;
    /// As far as this till knows. None: nothing has moved.
    std::optional<Instant> movedAt = {};
    bool operator==(const StockLevel&) const = default;
};

/// A portion of this till's movements, newest first.
struct StockMovementsQuery : HostQuery<std::vector<StockMovement>> {
    /// Empty: of all items.
    QString itemId;
    int length = 40;
    /// Empty: in all storages.
    QString storageId = {};
    /// Null: from the beginning.
    const StockMovement* behind = nullptr;
    /// None: of all days, and for whatever reason.
    std::optional<DateRange> days = {};
    std::optional<MovementSource> source = {};
};
/// What moved a product in a storage from this day on, at any till, newest first: without this till's source
/// and papers. None: the server can't be asked, or has too much to tell.
struct ReportedMovementsCommand : HostCommand<std::optional<std::vector<StockMovement>>> {
    QString itemId;
    QString storageId;
    QDate firstDay;
};
/// Whether other tills move the same stock. This till's movements alone don't explain it then.
struct IsStockSharedQuery : HostQuery<bool> {};
/// Tells that stock may have moved, here or elsewhere.
struct StockChangesQuery : HostQuery<const TableChanges&> {};
/// Every item and storage that anything is known of: the server's figures and this till's movements since.
/// A large shop has some hundred thousand; they are read without the window.
using StockLevelList = std::shared_ptr<const std::vector<StockLevel>>;
struct ReadStockLevelsCommand : HostCommand<StockLevelList> {};
/// The same of one item.
struct StockOfItemQuery : HostQuery<std::vector<StockLevel>> {
    QString itemId;
};
/// What a storage holds of these items; 0 where nothing is known.
struct StockOfItemsQuery : HostQuery<QHash<QString, Thousandths>> {
    QString storageId;
    QStringList itemIds;
};

/// Goods that a sale takes from its storage: only such as are counted, each once.
struct RecordSaleStockChange : HostChange<> {
    struct Entry {
        QString itemId;
        Thousandths quantity;
    };
    QString saleId;
    QString saleNumber;
    QString storageId;
    Instant completedAt;
    std::vector<Entry> entries;
};
/// Returned goods that go back into the storage that sold them, once for each return.
struct RestockReturnChange : HostChange<> {
    QString returnId;
    QString returnNumber;
    /// The return's own order at the server.
    QString orderId;
    QString storageId;
    std::vector<RecordSaleStockChange::Entry> entries;
};

}  // namespace zeq

#pragma once

#include <optional>

#include "app/database/database.h"
#include "app/inventory/stock.h"

namespace zeq {

// Each writes the till's own movements and the one operation that tells the server of them, together.

/// Who answers for movements, and the order at the server that they belong to; empty: none.
struct MovementOrigin {
    QString staffId = {};
    QString orderId = {};
};

/// Gives the movement as stored. `staffId`: who answers for it; none while nobody is signed in.
StockMovement writeStockMovement(Database& database, StockMovement movement,
                                 const std::optional<QString>& staffId);
/// Several at once, with one operation. There is one at least.
void writeStockMovements(Database& database, std::vector<StockMovement>& movements,
                         const MovementOrigin& origin, std::optional<QString> group = {});
/// Movements that the server makes itself when it carries out another operation. They count here until it has
/// answered.
void noteStockMovements(Database& database, std::vector<StockMovement>& movements,
                        const QString& operationId);
void recordSaleStock(Database& database, const RecordSaleStockChange& sale);
/// For a till that may have ended before it entered what it sold last.
void oweSoldGoods(Database& database);
/// Nothing when the goods of this return are back already.
void recordReturnStock(Database& database, const RestockReturnChange& goods, const QString& actorLabel,
                       const QString& staffId);

/// A movement, and what the storage held after it.
struct StockHistoryEntry {
    StockMovement movement;
    Thousandths after;
    bool operator==(const StockHistoryEntry&) const = default;
};
struct StockHistoryWanted {
    QString itemId;
    QString storageId;
    /// What it holds now.
    Thousandths current;
    QDate firstDay;
    QDate lastDay;
};
/// Newest first. The balances go back from what the storage holds now.
std::vector<StockHistoryEntry> readStockHistory(Database& database, const StockHistoryWanted& wanted);

/// This business's movements.
std::vector<StockMovement> readStockMovements(Database& database, const StockMovementsQuery& portion);

}  // namespace zeq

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

/// With one operation. There is one at least; they get their ids.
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

/// What moved a product in a storage, as a person reads it.
struct StockHistoryWanted {
    QString itemId;
    QString storageId;
    /// Left out: since there are any.
    QDate firstDay = QDate(1970, 1, 2);
    QDate lastDay = {};
};
struct StockHistoryEntry {
    StockMovement movement;
    /// What the storage held then.
    Thousandths after;
    bool operator==(const StockHistoryEntry&) const = default;
};
struct StockHistory {
    std::vector<StockHistoryEntry> entries;
    /// False: the server couldn't tell what other tills moved, and the balances say nothing.
    bool isWhole = true;
};
/// `movements`: all since the first day, newest first. The balances go back from what the storage holds now.
std::vector<StockHistoryEntry> historyOf(std::vector<StockMovement> movements,
                                         const StockHistoryWanted& wanted, Thousandths current);
/// Of this till, newest first, since the first day; without what the server has refused.
std::vector<StockMovement> readOwnMovements(Database& database, const StockHistoryWanted& wanted);
/// The same of one operation alone.
std::vector<StockMovement> readMovementsOf(Database& database, const QString& operationId,
                                           const StockHistoryWanted& wanted);

/// This business's movements.
std::vector<StockMovement> readStockMovements(Database& database, const StockMovementsQuery& portion);

}  // namespace zeq

#pragma once

#include <optional>

#include "app/database/database.h"
#include "app/inventory/stock.h"

namespace zeq {

// Each writes the till's own movements and the one operation that tells the server of them, together.

/// Gives the movement as stored. `staffId`: who answers for it; none while nobody is signed in.
StockMovement writeStockMovement(Database& database, StockMovement movement,
                                 const std::optional<QString>& staffId);
void recordSaleStock(Database& database, const RecordSaleStockChange& sale);
/// Nothing when the goods of this return are back already.
void recordReturnStock(Database& database, const RestockReturnChange& goods, const QString& actorLabel,
                       const QString& staffId);

/// This business's movements.
std::vector<StockMovement> readStockMovements(Database& database, const StockMovementsQuery& portion);

}  // namespace zeq

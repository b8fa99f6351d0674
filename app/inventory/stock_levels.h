#pragma once

#include <functional>
#include <vector>

#include "app/database/journal.h"
#include "app/inventory/stock_journal.h"

namespace zeq {

/// What the storages hold: the newer of the server's figures and its answers to this till, and what this till
/// has moved since.
class StockLevels {
  public:
    explicit StockLevels(Database& database);

    /// What this till has moved and the server hasn't confirmed.
    std::vector<PendingOperation> pendingOperations() { return journal_.pendingOperations(); }
    /// Only reads: also with a connection that can't write, to which the operations are told.
    std::vector<StockLevel> all(const std::vector<PendingOperation>& pending) { return read({}, pending); }
    /// In all storages that anything is known of.
    std::vector<StockLevel> ofItems(const QStringList& itemIds) {
        return itemIds.isEmpty() ? std::vector<StockLevel>() : read(itemIds, pendingOperations());
    }
    QHash<QString, Thousandths> ofItems(const QString& storageId, const QStringList& itemIds);
    /// Movements that the server hasn't taken yet, newest first.
    std::vector<StockMovement> pendingMovements(const StockHistoryWanted& wanted);
    /// Some movement has been offered to the server, which may have taken it: the answer isn't here.
    bool awaitsAnswer();

  private:
    struct Tally;
    /// Empty: of all items.
    std::vector<StockLevel> read(const QStringList& items, const std::vector<PendingOperation>& pending);
    /// `tallyOf` may answer null for what isn't asked for.
    void addMovements(const std::vector<PendingOperation>& pending,
                      const std::function<Tally*(const QString& itemId, const QString& storageId)>& tallyOf);

    Database& database_;
    Journal journal_;
};

}  // namespace zeq

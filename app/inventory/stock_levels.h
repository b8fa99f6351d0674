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

    Task<> readAhead() { return journal_.readAhead(); }
    std::vector<StockLevel> all() { return read({}); }
    /// The same with a connection of its own that only reads, as after one commit.
    static std::vector<StockLevel> allBeside(Database& beside);
    /// In all storages that anything is known of.
    std::vector<StockLevel> ofItems(const QStringList& itemIds) {
        return itemIds.isEmpty() ? std::vector<StockLevel>() : read(itemIds);
    }
    QHash<QString, Thousandths> ofItems(const QString& storageId, const QStringList& itemIds);
    /// Movements that the server hasn't taken yet, newest first.
    std::vector<StockMovement> pendingMovements(const StockHistoryWanted& wanted);
    /// Some movement has been offered to the server, which may have taken it: the answer isn't here.
    bool awaitsAnswer();

  private:
    struct Tally;
    /// Empty: of all items.
    std::vector<StockLevel> read(const QStringList& items);
    /// `tallyOf` may answer null for what isn't asked for.
    void addMovements(const std::function<Tally*(const QString& itemId, const QString& storageId)>& tallyOf);

    Database& database_;
    Journal journal_;
};

}  // namespace zeq

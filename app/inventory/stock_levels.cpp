#include "app/inventory/stock_levels.h"

#include <utility>

#include "app/database/outbox.h"
#include "app/database/rows/stock.h"

namespace zeq {

/// All that is known of one item in one storage.
struct StockLevels::Tally {
    std::optional<MirrorStockLevelRow> server = {};
    std::optional<StockLevelAnswerRow> answer = {};
    Millionths moved = {};
    /// One of the movements has been offered to the server: an answer is the newer figure then.
    bool attempted = false;

    Thousandths quantity() const {
        const bool answerIsNewer = answer && (!server || attempted || answer->version >= server->version);
        Millionths base;
        if (answerIsNewer) {
            base = answer->quantityMicro;
        } else if (server) {
            base = server->quantityMicro;
        }
        return toThousandths(base + moved);
    }
};

StockLevels::StockLevels(Database& database)
    : database_(database), journal_(database, "local_stock_movements", "operation_id") {}

void StockLevels::addMovements(const std::function<Tally*(const QString&, const QString&)>& tallyOf) {
    const QString registration = readRegistrationId(database_);
    for (const PendingOperation& operation : journal_.pendingOperations()) {
        Rows rows = database_.query(
            "SELECT item_id, storage_id, delta FROM local_stock_movements WHERE operation_id = ? AND "
            "registration = ?",
            operation.operationId, registration);
        while (rows.next()) {
            Tally* tally = tallyOf(rows.get<QString>(0), rows.get<QString>(1));
            if (!tally) continue;
            tally->moved += toMillionths(rows.get<Thousandths>(2)).value_or(Millionths());
            tally->attempted |= operation.attempts > 0;
        }
    }
}

std::vector<StockLevel> StockLevels::read(const QString& item) {
    std::vector<StockLevel> levels;
    std::vector<Tally> tallies;
    QHash<std::pair<QString, QString>, size_t> places;
    const auto tallyOf = [&](const QString& itemId, const QString& storageId) {
        const auto known = places.constFind({itemId, storageId});
        if (known != places.cend()) return &tallies[*known];
        places.insert({itemId, storageId}, tallies.size());
        levels.push_back({itemId, storageId, {}});
        return &tallies.emplace_back();
    };
    const QString registration = readRegistrationId(database_);
    const auto server = item.isEmpty() ? database_.all<MirrorStockLevelRow>()
                                       : database_.all<MirrorStockLevelRow>("WHERE product_id = ?", item);
    for (const MirrorStockLevelRow& row : server)
        tallyOf(row.productId, row.storageId)->server = row;
    const auto answers = item.isEmpty()
                             ? database_.all<StockLevelAnswerRow>("WHERE registration = ?", registration)
                             : database_.all<StockLevelAnswerRow>("WHERE registration = ? AND product_id = ?",
                                                                  registration, item);
    for (const StockLevelAnswerRow& row : answers)
        tallyOf(row.productId, row.storageId)->answer = row;
    addMovements([&](const QString& itemId, const QString& storageId) {
        return item.isEmpty() || itemId == item ? tallyOf(itemId, storageId) : nullptr;
    });
    for (size_t i = 0; i < levels.size(); ++i)
        levels[i].quantity = tallies[i].quantity();
    return levels;
}

QHash<QString, Thousandths> StockLevels::ofItems(const QString& storageId, const QStringList& itemIds) {
    const QString registration = readRegistrationId(database_);
    QHash<QString, Tally> tallies;
    for (const QString& itemId : itemIds) {
        tallies[itemId] = {database_.first<MirrorStockLevelRow>("WHERE product_id = ? AND storage_id = ?",
                                                                itemId, storageId),
                           database_.find<StockLevelAnswerRow>(registration, itemId, storageId)};
    }
    addMovements([&](const QString& itemId, const QString& storage) {
        const auto tally = storage == storageId ? tallies.find(itemId) : tallies.end();
        return tally == tallies.end() ? nullptr : &*tally;
    });
    QHash<QString, Thousandths> quantities;
    for (auto tally = tallies.cbegin(); tally != tallies.cend(); ++tally)
        quantities.insert(tally.key(), tally->quantity());
    return quantities;
}

}  // namespace zeq

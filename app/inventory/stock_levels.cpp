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
    std::optional<Instant> movedAt = {};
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
    std::optional<Instant> lastMovedAt() const {
        std::optional<Instant> last = movedAt;
        if (server) last = std::max(last, std::optional(server->serverUpdatedAt));
        if (answer) last = std::max(last, std::optional(answer->answeredAt));
        return last;
    }
    void add(Thousandths delta, Instant at) {
        moved += toMillionths(delta).value_or(Millionths());
        movedAt = std::max(movedAt, std::optional(at));
    }
};

StockLevels::StockLevels(Database& database)
    : database_(database), journal_(database, "local_stock_movements", "operation_id") {}

void StockLevels::addMovements(const std::function<Tally*(const QString&, const QString&)>& tallyOf) {
    const QString registration = readRegistrationId(database_);
    const auto add = [&](Rows& rows, bool isAttempted) {
        Tally* tally = tallyOf(rows.get<QString>(0), rows.get<QString>(1));
        if (!tally) return;
        tally->add(rows.get<Thousandths>(2), rows.get<Instant>(3));
        tally->attempted |= isAttempted;
    };
    for (const PendingOperation& operation : journal_.pendingOperations()) {
        Rows rows = database_.query(
            "SELECT item_id, storage_id, delta, occurred_at FROM local_stock_movements WHERE operation_id = ? "
            "AND registration = ?",
            operation.operationId, registration);
        while (rows.next())
            add(rows, operation.attempts > 0);
    }
    // The server tells no levels when it takes a transfer: its goods go on counting until a pull has brought
    // them, or the answer to a later movement.
    Rows rows = database_.query(
        "SELECT m.item_id, m.storage_id, m.delta, m.occurred_at FROM outbox_records o "
        "JOIN local_stock_movements m ON m.operation_id = o.operation_id WHERE o.resolved_at >= "
        "COALESCE((SELECT caught_up_at FROM sync_pull_states WHERE id = 1), 0) AND +o.registration = ?1 "
        "AND +o.operation_type = 'api.call' AND +o.state IN ('accepted', 'duplicate') AND NOT EXISTS "
        "(SELECT 1 FROM outbox_records p JOIN local_stock_movements n ON n.operation_id = p.operation_id "
        "WHERE p.resolved_at >= o.resolved_at AND p.seq > o.seq AND +p.operation_type = 'stock.movement' "
        "AND +p.state IN ('accepted', 'duplicate') AND +n.item_id = m.item_id AND n.storage_id = m.storage_id)",
        registration);
    while (rows.next())
        add(rows, false);
}

std::vector<StockLevel> StockLevels::all() {
    std::vector<StockLevel> levels;
    std::vector<Tally> tallies;
    QHash<std::pair<QString, QString>, size_t> places;
    const auto tallyOf = [&](const QString& itemId, const QString& storageId) {
        const auto known = places.constFind({itemId, storageId});
        if (known != places.cend()) return &tallies[*known];
        places.insert({itemId, storageId}, tallies.size());
        levels.push_back({itemId, storageId});
        return &tallies.emplace_back();
    };
    for (const auto& row : database_.all<MirrorStockLevelRow>())
        tallyOf(row.productId, row.storageId)->server = row;
    for (const auto& row :
         database_.all<StockLevelAnswerRow>("WHERE registration = ?", readRegistrationId(database_)))
        tallyOf(row.productId, row.storageId)->answer = row;
    addMovements(tallyOf);
    for (size_t i = 0; i < levels.size(); ++i)
        levels[i] = {levels[i].itemId, levels[i].storageId, tallies[i].quantity(), tallies[i].lastMovedAt()};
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

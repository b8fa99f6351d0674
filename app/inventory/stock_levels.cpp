/*
 * Works out what each storage holds by laying this till's own movements over a base figure. `read`
 * gathers one `Tally` for each pair of item and storage: first the mirrored server figures and the
 * stored answers, then, through `addMovements`, what the journal has pending or taken. Which
 * figure is the base is decided only in `quantity()`, once everything is in, because a pending
 * movement can change that choice. The public methods filter or sort what this path and the
 * journal give.
 */
#include "app/inventory/stock_levels.h"

#include <QSet>
#include <algorithm>
#include <utility>

#include "app/database/outbox.h"
#include "app/database/rows/stock.h"

namespace zeq {

/// All that is known of one item in one storage.
struct StockLevels::Tally {
    struct Figure {
        Millionths quantity;
        qint64 version = 0;
        Instant at;
    };
    // Either may be missing. With neither, the base is zero and the movements alone make the
    // level.
    std::optional<Figure> server = {};
    std::optional<Figure> answer = {};
    /// By this till, and not in the figures above.
    Millionths moved = {};
    // Taken by the server, but after the last answer that told a level. Kept apart from `moved`,
    // so that `settle` can drop it without touching what is pending.
    Millionths settled = {};
    std::optional<Instant> movedAt = {};
    /// The server may have counted one of the movements already. Its last answer certainly has none of them.
    bool mayHaveMoved = false;

    Thousandths quantity() const {
        // On equal versions the answer wins. It also wins with an older version if the server's
        // figure may hold a pending movement, which would then count twice. Answer 10 at version
        // 4, server 8 at version 5, -2 pending and perhaps counted: 10 - 2 = 8, while the server's
        // figure would lead to 6.
        const bool answerIsNewer = answer && (!server || mayHaveMoved || answer->version >= server->version);
        Millionths base;
        if (answerIsNewer) {
            base = answer->quantity;
        } else if (server) {
            base = server->quantity;
        }
        return toThousandths(base + moved + settled);
    }
    std::optional<Instant> lastMovedAt() const {
        // An empty optional compares less than any time, so a missing one never wins.
        std::optional<Instant> last = movedAt;
        if (server) last = std::max(last, std::optional(server->at));
        if (answer) last = std::max(last, std::optional(answer->at));
        return last;
    }
    /// `isUntold`: the server's answer told no level. An answer that does has all that went before.
    void settle(Thousandths delta, Instant at, bool isUntold) {
        // The order of calls matters. Untold -3 and then untold -2 leave -5; a told answer after
        // them sets it to zero, but one before them takes nothing away. A delta that can't be had
        // in millionths counts as zero, though its time still counts.
        settled = isUntold ? settled + toMillionths(delta).value_or(Millionths()) : Millionths();
        movedAt = std::max(movedAt, std::optional(at));
    }
    void add(Thousandths delta, Instant at) {
        moved += toMillionths(delta).value_or(Millionths());
        movedAt = std::max(movedAt, std::optional(at));
    }
};

StockLevels::StockLevels(Database& database)
    : database_(database), journal_(database, "local_stock_movements", "operation_id") {}

// Pending operations go into `moved` and taken ones into `settled`. Figures aren't touched here.
void StockLevels::addMovements(const std::function<Tally*(const QString&, const QString&)>& tallyOf) {
    const QString registration = readRegistrationId(database_);
    for (const PendingOperation& operation : journal_.pendingOperations()) {
        // In SQLite the plus sign keeps the registration from choosing the index, so that the
        // search can go by operation.
        Rows rows = database_.query(
            "SELECT item_id, storage_id, delta, occurred_at, id FROM local_stock_movements "
            "WHERE operation_id = ? AND +registration = ?",
            operation.operationId, registration);
        while (rows.next()) {
            Tally* tally = tallyOf(rows.get<QString>(0), rows.get<QString>(1));
            if (!tally) continue;
            tally->add(rows.get<Thousandths>(2), rows.get<Instant>(3));
            // What was never sent can't be in the server's figure. One doubtful movement is enough
            // to mark the whole pair.
            if (operation.attempts > 0)
                tally->mayHaveMoved |=
                    ToldEntries::mayHave(database_, operation.operationId, rows.get<QString>(4));
        }
    }
    // The server tells no levels when it takes a transfer: its goods go on counting until a pull has brought
    // them, or the answer to a later movement.
    Rows rows =
        journal_.takenRows("t.item_id, t.storage_id, t.delta, t.occurred_at, o.operation_type = 'api.call'");
    while (rows.next()) {
        Tally* tally = tallyOf(rows.get<QString>(0), rows.get<QString>(1));
        // The last column is true for an `api.call`, and `settle` takes it as `isUntold`.
        if (tally) tally->settle(rows.get<Thousandths>(2), rows.get<Instant>(3), rows.get<bool>(4));
    }
}

std::vector<StockLevel> StockLevels::read(const QStringList& items) {
    std::vector<StockLevel> levels;
    std::vector<Tally> tallies;
    QHash<std::pair<QString, QString>, size_t> places;
    // `levels` and `tallies` grow together, and `places` holds the index they share. The pointer
    // lasts only until the next call, since a new tally may move the others in memory.
    const auto tallyOf = [&](const QString& itemId, const QString& storageId) {
        const auto known = places.constFind({itemId, storageId});
        if (known != places.cend()) return &tallies[*known];
        places.insert({itemId, storageId}, tallies.size());
        levels.push_back({itemId, storageId});
        return &tallies.emplace_back();
    };
    const QString registration = readRegistrationId(database_);
    // A large shop has some hundred thousand of them: only what counts is read.
    const auto read = [&](std::optional<Tally::Figure> Tally::*figure, Rows rows) {
        while (rows.next()) {
            tallyOf(rows.get<QString>(0), rows.get<QString>(1))->*figure = {
                rows.get<Millionths>(2), rows.get<qint64>(3), rows.get<Instant>(4)};
        }
    };
    const auto readAll = [&](const QByteArray& ofItem, const QString& item) {
        read(&Tally::server, database_.query("SELECT product_id, storage_id, quantity_micro, version, "
                                             "server_updated_at FROM mirror_stock_levels WHERE " +
                                                 ofItem,
                                             item));
        read(&Tally::answer, database_.query("SELECT product_id, storage_id, quantity_micro, version, "
                                             "answered_at FROM stock_level_answers WHERE registration = ? "
                                             "AND " +
                                                 ofItem,
                                             registration, item));
    };
    if (items.isEmpty()) {
        // Room for the mirrored rows at once; pairs known only from answers or movements come on
        // top.
        const size_t known = *database_.value<qint64>("SELECT COUNT(*) FROM mirror_stock_levels");
        levels.reserve(known);
        tallies.reserve(known);
        places.reserve(qsizetype(known));
        readAll("? = ''", {});
    }
    // An item named twice reads the same rows into the same tally again, which changes nothing.
    for (const QString& item : items)
        readAll("product_id = ?", item);
    const QSet<QString> wanted(items.begin(), items.end());
    // A movement in a storage without any figure still makes a level, if its item is wanted. Null
    // makes `addMovements` pass over the rest.
    addMovements([&](const QString& itemId, const QString& storageId) {
        return wanted.isEmpty() || wanted.contains(itemId) ? tallyOf(itemId, storageId) : nullptr;
    });
    // Only now, as `quantity()` needs both figures and the final `mayHaveMoved`.
    for (size_t i = 0; i < levels.size(); ++i)
        levels[i] = {levels[i].itemId, levels[i].storageId, tallies[i].quantity(), tallies[i].lastMovedAt()};
    return levels;
}

std::vector<StockLevel> StockLevels::allBeside(Database& beside) {
    StockLevels levels(beside);
    levels.journal_.keepNoMark();
    // What is answered meanwhile would be missing, or count twice.
    beside.run("SAVEPOINT levels");
    // A savepoint outside a transaction begins one, so the queries within see one state. The
    // levels are complete before it is released.
    auto all = levels.all();
    beside.run("RELEASE levels");
    return all;
}

QHash<QString, Thousandths> StockLevels::ofItems(const QString& storageId, const QStringList& itemIds) {
    QHash<QString, Thousandths> quantities;
    // Zeros first: an item that this storage knows nothing of still gets an entry.
    for (const QString& itemId : itemIds)
        quantities.insert(itemId, Thousandths());
    for (const StockLevel& level : ofItems(itemIds)) {
        if (level.storageId == storageId) quantities.insert(level.itemId, level.quantity);
    }
    return quantities;
}

bool StockLevels::awaitsAnswer() {
    return std::ranges::any_of(journal_.pendingOperations(),
                               [](const PendingOperation& operation) { return operation.attempts > 0; });
}

std::vector<StockMovement> StockLevels::pendingMovements(const StockHistoryWanted& wanted) {
    std::vector<StockMovement> movements;
    for (const PendingOperation& operation : journal_.pendingOperations())
        std::ranges::move(readMovementsOf(database_, operation.operationId, wanted),
                          std::back_inserter(movements));
    // Each operation gives its own run, so the whole is sorted again. Movements of the same moment
    // keep the order they were gathered in.
    std::ranges::stable_sort(movements, std::greater(), &StockMovement::occurredAt);
    return movements;
}

}  // namespace zeq

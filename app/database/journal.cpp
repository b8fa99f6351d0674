#include "app/database/journal.h"

#include "app/core/literals.h"
#include "app/database/outbox.h"
#include "app/database/rows/sync.h"

namespace zeq {

const QByteArray answeredSincePull =
    "resolved_at > COALESCE((SELECT caught_up_at FROM sync_pull_states WHERE id = 1), 0)";

Journal::Journal(Database& database, QByteArray table, QByteArray operationColumn)
    : database_(database), table_(std::move(table)), column_(std::move(operationColumn)) {}

void Journal::scanNewRows(const QString& registration) {
    const QString mark = u"journal:"_s + QString::fromLatin1(table_) + u':' + registration;
    if (registration != registration_ || scannedTo_ == 0) {
        registration_ = registration;
        const auto kept = database_.find<LocalSequenceRow>(mark);
        scannedTo_ = markedTo_ = kept ? kept->value : 0;
        neverQueued_.clear();
    }
    const qint64 last = *database_.value<qint64>("SELECT COALESCE(MAX(rowid), 0) FROM " + table_);
    if (last <= scannedTo_) return;
    Rows rows =
        database_.query("SELECT DISTINCT t." + column_ + " FROM " + table_ +
                            " t WHERE +t.registration = ?1 AND t.rowid > ?2 AND t.rowid <= ?3 AND NOT EXISTS "
                            "(SELECT 1 FROM outbox_records o WHERE o.operation_id = t." +
                            column_ + " AND o.registration = ?1)",
                        registration, scannedTo_, last);
    while (rows.next())
        neverQueued_.push_back(rows.get<QString>(0));
    scannedTo_ = last;
    constexpr qint64 worthAWrite = 1000;
    if (keepsMark_ && neverQueued_.empty() && last - markedTo_ >= worthAWrite) {
        markedTo_ = last;
        database_.put(LocalSequenceRow{mark, last});
    }
}

std::vector<PendingOperation> Journal::pendingOperations() {
    const QString registration = readRegistrationId(database_);
    scanNewRows(registration);
    Rows rows = database_.query(
        "SELECT o.attempts, o.operation_id FROM outbox_records o WHERE o.registration = ?1 "
        "AND o.state = 'pending' AND EXISTS (SELECT 1 FROM " +
            table_ + " t WHERE t." + column_ + " = o.operation_id AND +t.registration = ?1) ORDER BY o.seq",
        registration);
    std::vector<PendingOperation> result;
    while (rows.next())
        result.push_back({rows.get<qint64>(0), rows.get<QString>(1)});
    for (const QString& id : neverQueued_)
        result.push_back({0, id});
    return result;
}

Rows Journal::takenRows(const QByteArray& columns) {
    // The plus signs make SQLite go by the time of the answer.
    return database_.query("SELECT " + columns + " FROM outbox_records o JOIN " + table_ + " t ON t." +
                               column_ + " = o.operation_id WHERE o." + answeredSincePull +
                               " AND +o.registration = ? AND +o.state IN ('accepted', 'duplicate') "
                               "AND NOT EXISTS (SELECT 1 FROM told_entries WHERE id = t.id) ORDER BY +o.seq",
                           readRegistrationId(database_));
}

Rows Journal::offeredRows(const QByteArray& columns) {
    return database_.query("SELECT " + columns + " FROM outbox_records o JOIN " + table_ + " t ON t." +
                               column_ +
                               " = o.operation_id WHERE o.registration = ? AND o.state = 'pending' AND "
                               "o.attempts > 0 ORDER BY o.seq",
                           readRegistrationId(database_));
}

static constexpr const char* journals[][2]{{"local_stock_movements", "operation_id"},
                                           {"local_loan_entries", "id"}};
/// Before the id of an entry that was offered and not answered.
static const QString inDoubt = u"?"_s;

void ToldEntries::readEntries() {
    entries_.emplace();
    constexpr const char* figures[]{"t.item_id, t.storage_id", "t.customer_id, ''"};
    for (size_t i = 0; i < std::size(journals); ++i) {
        Journal journal(database_, journals[i][0], journals[i][1]);
        // Movements, sales on credit and repayments are answered with the new figure.
        Rows taken = journal.takenRows(QByteArray("t.id, o.operation_type = 'api.call', ") + figures[i]);
        while (taken.next()) {
            if (taken.get<bool>(1))
                (*entries_)[{taken.get<QString>(2), taken.get<QString>(3)}] << taken.get<QString>(0);
        }
        Rows offered = journal.offeredRows(QByteArray("t.id, ") + figures[i]);
        while (offered.next())
            (*entries_)[{offered.get<QString>(1), offered.get<QString>(2)}]
                << inDoubt + offered.get<QString>(0);
    }
}

void ToldEntries::came(const std::pair<QString, QString>& figure) {
    if (!entries_) readEntries();
    for (const QString& id : entries_->take(figure))
        database_.put(ToldEntryRow{id});
}

void ToldEntries::forget(Database& database) {
    // A doubt lasts until the server has answered.
    std::vector<ToldEntryRow> doubts;
    for (const auto& [table, column] : journals) {
        Rows offered = Journal(database, table, column).offeredRows("t.id");
        while (offered.next()) {
            if (mayHave(database, offered.get<QString>(0)))
                doubts.push_back({inDoubt + offered.get<QString>(0)});
        }
    }
    database.run("DELETE FROM told_entries");
    for (const ToldEntryRow& doubt : doubts)
        database.put(doubt);
}

void ToldEntries::endDoubt(Database& database, const QString& operationId, bool areTold) {
    for (const auto& [table, column] : journals) {
        Rows doubts =
            database.query("SELECT t.id FROM " + QByteArray(table) +
                               " t JOIN told_entries d ON d.id = ? || t.id WHERE t." + column + " = ?",
                           inDoubt, operationId);
        QStringList entries;
        while (doubts.next())
            entries << doubts.get<QString>(0);
        for (const QString& id : entries) {
            database.remove<ToldEntryRow>(inDoubt + id);
            if (areTold) database.put(ToldEntryRow{id});
        }
    }
}

bool ToldEntries::mayHave(Database& database, const QString& entryId) {
    return database.find<ToldEntryRow>(inDoubt + entryId).has_value();
}

}  // namespace zeq

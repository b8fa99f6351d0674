/*
 * Works out which journal rows the server's figures still lack, and keeps track of those that a
 * running pull has already brought. Journal goes through new rows by rowid, remembers in
 * LocalSequenceRow how far it came, and joins what it found with the outbox. ToldEntries reads the
 * taken and offered rows once, at the first figure, and files them as told or doubted; takenRows
 * leaves out the told ones from then on.
 */
#include "app/database/journal.h"

#include "app/core/literals.h"
#include "app/database/outbox.h"
#include "app/database/read_beside.h"
#include "app/database/rows/sync.h"

namespace zeq {

// Begins with a bare column name because takenRows writes "o." in front of it. Without a finished
// pull the bound is 0, so any operation with a positive resolved_at counts.
const QByteArray answeredSincePull =
    "resolved_at > COALESCE((SELECT caught_up_at FROM sync_pull_states WHERE id = 1), 0)";

Journal::Journal(Database& database, QByteArray table, QByteArray operationColumn)
    : database_(database), table_(std::move(table)), column_(std::move(operationColumn)) {}

QString Journal::markOf(const QString& registration) const {
    return u"journal:"_s + QString::fromLatin1(table_) + u':' + registration;
}

Journal::Scan Journal::markedScan(const QString& registration) const {
    const QString mark = markOf(registration);
    const auto kept = database_.find<LocalSequenceRow>(mark);
    Scan scan{registration, kept ? kept->value : 0, {}};
    // The semicolon follows the colon in ASCII, so this range holds exactly the names that begin
    // with the mark and a colon. The mark's own row, which has no colon behind it, stays out.
    for (const auto& row : database_.all<LocalSequenceRow>("WHERE name > ? AND name < ? ORDER BY value",
                                                           mark + u':', mark + u';'))
        scan.neverQueued.push_back(row.name.mid(mark.size() + 1));
    return scan;
}

// Saves progress only for a new id or after 1000 rows: with the mark at 5000, a scan to 5999 isn't
// written, one to 6000 is. Until then marked_ stays behind, so small steps add up, and a restart
// merely looks at those rows again. The index stored as value keeps the ids in order.
void Journal::keepMark() {
    constexpr qint64 worthAWrite = 1000;
    const size_t known = marked_.neverQueued.size();
    const bool isWorth = scan_.neverQueued.size() > known || scan_.to - marked_.to >= worthAWrite;
    if (!keepsMark_ || !isWorth) return;
    const QString mark = markOf(scan_.registration);
    database_.transaction([&] {
        database_.put(LocalSequenceRow{mark, scan_.to});
        for (size_t i = known; i < scan_.neverQueued.size(); ++i)
            database_.put(LocalSequenceRow{mark + u':' + scan_.neverQueued[i], qint64(i)});
    });
    marked_ = scan_;
}

void Journal::scanNewRows(const QString& registration) {
    if (registration != scan_.registration || scan_.to == 0) scan_ = marked_ = markedScan(registration);
    const qint64 last = *database_.value<qint64>("SELECT COALESCE(MAX(rowid), 0) FROM " + table_);
    if (last <= scan_.to) return;
    // An operation may carry several rows, hence DISTINCT. The plus before t.registration keeps
    // SQLite from choosing an index on it, so that the rowid range leads and old rows aren't
    // visited.
    Rows rows =
        database_.query("SELECT DISTINCT t." + column_ + " FROM " + table_ +
                            " t WHERE +t.registration = ?1 AND t.rowid > ?2 AND t.rowid <= ?3 AND NOT EXISTS "
                            "(SELECT 1 FROM outbox_records o WHERE o.operation_id = t." +
                            column_ + " AND o.registration = ?1)",
                        registration, scan_.to, last);
    while (rows.next())
        scan_.neverQueued.push_back(rows.get<QString>(0));
    scan_.to = last;
    keepMark();
}

Task<> Journal::readAhead() {
    const auto read = [table = table_, column = column_](Database& beside) {
        Journal journal(beside, table, column);
        journal.keepNoMark();
        journal.scanNewRows(readRegistrationId(beside));
        return journal.scan_;
    };
    Scan scan = co_await readBeside(database_, read);
    // Somebody couldn't wait, or the till has joined another business.
    if (scan.registration != readRegistrationId(database_) || scan.to <= scan_.to) co_return;
    // Read anew from this connection, so that keepMark compares with what is really stored and
    // adds just the ids that are missing there.
    marked_ = markedScan(scan.registration);
    scan_ = std::move(scan);
    keepMark();
}

// Outbox operations come first, in queue order and once each, even if several journal rows share
// one. Those that were never queued follow with 0 attempts.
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
    for (const QString& id : scan_.neverQueued)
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

void ToldEntries::readEntries() {
    entries_.emplace();
    // The third text adds the two columns that form the key of entries_. Loan entries have '' as
    // the second, which equals the null QString that debtCame passes.
    constexpr const char* journals[][3]{
        {"local_stock_movements", "operation_id", ", t.item_id, t.storage_id"},
        {"local_loan_entries", "id", ", t.customer_id, ''"}};
    for (const auto& [table, column, figure] : journals) {
        Journal journal(database_, table, column);
        const auto add = [&](Rows& rows, bool areAnswered) {
            (*entries_)[{rows.get<QString>(2), rows.get<QString>(3)}].push_back(
                {rows.get<QString>(0), rows.get<QString>(1), areAnswered});
        };
        // Movements, sales on credit and repayments are answered with the new figure.
        Rows taken = journal.takenRows(QByteArray("o.operation_id, t.id") + figure +
                                       ", o.operation_type = 'api.call'");
        while (taken.next()) {
            if (taken.get<bool>(4)) add(taken, true);
        }
        Rows offered = journal.offeredRows(QByteArray("o.operation_id, t.id") + figure);
        while (offered.next())
            add(offered, false);
    }
}

// Taking the entries out of the map means that a figure which comes twice in one pull files them
// once. A figure without entries does nothing.
void ToldEntries::came(const std::pair<QString, QString>& figure) {
    if (!entries_) readEntries();
    for (const Entry& entry : entries_->take(figure)) {
        if (entry.isAnswered)
            database_.put(ToldEntryRow{entry.id});
        else
            database_.put(DoubtedEntryRow{entry.operationId, entry.id});
    }
}

void ToldEntries::forget(Database& database) {
    database.run("DELETE FROM told_entries");
    // A doubt lasts until the server has answered.
    database.run(
        "DELETE FROM doubted_entries WHERE NOT EXISTS (SELECT 1 FROM outbox_records o "
        "WHERE o.operation_id = doubted_entries.operation_id AND o.registration = ? "
        "AND o.state = 'pending' AND o.attempts > 0)",
        readRegistrationId(database));
}

// The copy has to run before the deletion, as it reads the same rows. An entry that is already
// told is left as it is.
void ToldEntries::endDoubt(Database& database, const QString& operationId, bool areTold) {
    if (areTold)
        database.run(
            "INSERT OR IGNORE INTO told_entries SELECT id FROM doubted_entries WHERE operation_id = ?",
            operationId);
    database.run("DELETE FROM doubted_entries WHERE operation_id = ?", operationId);
}

bool ToldEntries::mayHave(Database& database, const QString& operationId, const QString& entryId) {
    return database.find<DoubtedEntryRow>(operationId, entryId).has_value();
}

}  // namespace zeq

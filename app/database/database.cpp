#include "app/database/database.h"

#include <sqlite3.h>

#include <QDir>
#include <QFileInfo>
#include <QScopeGuard>

#include "app/core/data_folder.h"
#include "app/core/error.h"
#include "app/core/literals.h"
#include "app/core/search_text.h"
#include "app/core/workers.h"
#include "app/database/checkpoints.h"
#include "app/database/completion.h"
#include "app/database/migrations.h"
#include "app/database/noted_tables.h"
#include "app/database/way_back.h"
#include "platform/disk.h"

namespace zeq {

namespace {

// Only for what a query orders: an index or a column with it couldn't be read by other programs.
int compareStoredNames(void*, int firstSize, const void* first, int secondSize, const void* second) {
    const std::string_view texts[] = {{static_cast<const char*>(first), size_t(firstSize)},
                                      {static_cast<const char*>(second), size_t(secondSize)}};
    const auto order = compareNames(texts[0], texts[1]);
    return order < 0 ? -1 : order > 0;
}

/// What a statement or an inner transaction could take back would be kept in a file of its own beyond 64 kB:
/// one for each sale. With any other limit than none SQLite writes it there in one piece, which on Linux it
/// takes for a full disk.
void keepSavepointsInMemory() {
    static const int result = sqlite3_config(SQLITE_CONFIG_STMTJRNL_SPILL, -1);
    Q_UNUSED(result);
}

/// SQLite's own way to say that a connection only reads.
bool isOnlyRead(const QString& path) {
    return path.startsWith(u"file:");
}

void speakAsWeDo(sqlite3* connection) {
    // Otherwise a misspelt column in double quotes would read as a text.
    sqlite3_db_config(connection, SQLITE_DBCONFIG_DQS_DML, 0, nullptr);
    sqlite3_db_config(connection, SQLITE_DBCONFIG_DQS_DDL, 0, nullptr);
    sqlite3_create_collation_v2(connection, "NAMES", SQLITE_UTF8, nullptr, compareStoredNames, nullptr);
    // Another program may hold the file for a moment: a virus scanner, a backup.
    sqlite3_busy_timeout(connection, 2000);
}

}  // namespace

Database::Database(QString path) : path_(isInMemory(path) ? memoryFolder() : std::move(path)) {}

Database::~Database() {
    close();
}

void Database::open() {
    if (connection_) return;
    const bool isOnlyRead = zeq::isOnlyRead(path_);
    if (!isInMemory(path_) && !isOnlyRead) QDir().mkpath(QFileInfo(path_).path());
    keepSavepointsInMemory();
    sqlite3* connection = nullptr;
    // One thread uses it: SQLite's own locks would only cost.
    const int flags = SQLITE_OPEN_NOMUTEX | (isOnlyRead ? SQLITE_OPEN_READONLY | SQLITE_OPEN_URI
                                                        : SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE);
    const int result = sqlite3_open_v2(path_.toUtf8().constData(), &connection, flags, nullptr);
    try {
        if (result != SQLITE_OK) {
            throw Failure(FailureKind::database, u"open "_s + path_,
                          QString::fromUtf8(sqlite3_errmsg(connection)));
        }
        speakAsWeDo(connection);
        if (isOnlyRead) {
            // SQLite's own hook would be taken for ours when it closes.
            sqlite3_wal_hook(connection, nullptr, nullptr);
            connection_ = connection;
            return;
        }
        execute(connection, "PRAGMA journal_mode = WAL");
        execute(connection, "PRAGMA synchronous = FULL");
        // In kB: a sale's indexes and a market's products needn't come from the disk each time.
        execute(connection, "PRAGMA cache_size = -16000");
        // Large sorts would spill to the disk.
        if (isInMemory(path_)) execute(connection, "PRAGMA temp_store = MEMORY");
        if (readNumber(connection, "user_version") > schemaVersion && goBack(connection)) return open();
        bringToSchemaVersion(connection);
        execute(connection, "PRAGMA foreign_keys = ON");
        completeFile(connection);
        noteTables(connection);
    } catch (...) {
        sqlite3_close_v2(connection);
        throw;
    }
    connection_ = connection;
    keepCheckpointsBeside(connection_);
}

void Database::close() {
    statements_.clear();
    if (!connection_) return;
    endCheckpoints(connection_);
    sqlite3_close_v2(std::exchange(connection_, nullptr));
}

void Database::setWaitsForDisk(bool waits) noexcept {
    const char* statement = waits ? "PRAGMA synchronous = FULL" : "PRAGMA synchronous = NORMAL";
    if (connection_) sqlite3_exec(connection_, statement, nullptr, nullptr, nullptr);
}

Task<> Database::reachDisk() const {
    if (isInMemory(path_)) co_return;
    auto work = [path = path_ + u"-wal"_s] {
        QFile log(path);
        if (!log.open(QIODevice::ReadWrite) || !flushToDisk(log))
            throw Failure(FailureKind::database, u"write to the disk"_s, log.errorString());
    };
    co_await onWorker(std::move(work));
}

Prepared& Database::prepared(const QByteArray& sql) {
    open();
    auto& same = statements_[sql];
    // One text may run inside its own loop: each gets a statement of its own.
    auto free =
        std::find_if(same.begin(), same.end(), [](const auto& statement) { return !statement->busy; });
    if (free == same.end()) free = same.insert(same.end(), std::make_shared<Prepared>(connection_, sql));
    Prepared& statement = **free;
    pay(statement.reads | statement.writes);
    read_ |= statement.reads;
    return statement;
}

void Database::owe(const TableSet& tables, void (*write)(Database&)) {
    std::erase_if(debts_, [&](const Debt& debt) { return debt.write == write; });
    debts_.push_back({tables, write});
    noteWrite(tables);
}

void Database::pay(const TableSet& tables) {
    const auto debt = std::ranges::find_if(
        debts_, [&](const Debt& debt) { return !isPaying_ && (debt.tables & tables).any(); });
    if (debt == debts_.end()) return;
    // Whoever asked for the tables has nothing to do with what the rows are made of.
    const TableSet read = read_;
    isPaying_ = true;
    const auto end = qScopeGuard([&] {
        isPaying_ = false;
        read_ = read;
    });
    transaction([&] { debt->write(*this); });
    if (depth_ > 0) paid_.push_back(*debt);
    debts_.erase(debt);
}

Database::Written Database::finish(Rows& rows, const TableSet& writes) {
    while (rows.next()) {
    }
    // Taken before anybody hears of the change: a listener may write rows of its own.
    const Written written{writes.any() ? sqlite3_changes(connection_) : 0,
                          sqlite3_last_insert_rowid(connection_)};
    if (written.rows > 0 && !isPaying_) noteWrite(writes);
    if (depth_ == 0) tellCommitted();
    return written;
}

qint64 Database::write(const QByteArray& sql, const Table& table, const void* row) {
    Prepared& statement = prepared(sql);
    Rows rows(statement);
    rows.bindRow(table, row);
    return finish(rows, statement.writes).lastNumber;
}

void Database::put(const Table& table, const std::function<void(sqlite3_stmt*)>& bind) {
    Prepared& statement = prepared(table.putStatement());
    Rows rows(statement);
    bind(rows.handle());
    finish(rows, statement.writes);
}

Database::Transaction::Transaction(Database& database)
    : database_(database), changedBefore_(database.changed_) {
    database.open();
    Rows(database.prepared(database.depth_ == 0 ? "BEGIN IMMEDIATE" : "SAVEPOINT inner_transaction")).next();
    ++database.depth_;
}

void Database::Transaction::commit() {
    Rows(database_.prepared(database_.depth_ == 1 ? "COMMIT" : "RELEASE inner_transaction")).next();
    over_ = true;
    if (--database_.depth_ > 0) return;
    database_.paid_.clear();
    database_.tellCommitted();
}

Database::Transaction::~Transaction() {
    if (over_) return;
    // SQLite has rolled back by itself after some errors; then there is nothing left to undo.
    const char* undo =
        database_.depth_ == 1 ? "ROLLBACK" : "ROLLBACK TO inner_transaction; RELEASE inner_transaction";
    if (!sqlite3_get_autocommit(database_.connection_)) {
        sqlite3_exec(database_.connection_, undo, nullptr, nullptr, nullptr);
    }
    --database_.depth_;
    for (const Debt& debt : std::exchange(database_.paid_, {}))
        database_.owe(debt.tables, debt.write);
    database_.noteWrite(database_.changed_);
    database_.changed_ = changedBefore_ | database_.readOpen_;
    if (database_.depth_ == 0) database_.tellCommitted();
}

void Database::noteWrite(const TableSet& tables) {
    changed_ |= tables;
    ++allWrites_;
    for (size_t i = 0; i < tables.size(); ++i)
        writes_[i] += tables[i];
}

quint64 Database::writesTo(const TableSet& tables) const {
    quint64 sum = 0;
    for (size_t i = 0; i < tables.size(); ++i)
        sum += tables[i] ? writes_[i] : 0;
    return sum;
}

Watch Database::watchCommits(std::function<void(TableSet)> call) {
    const auto entry = std::make_shared<std::function<void(TableSet)>>(std::move(call));
    commitWatchers_.push_back(entry);
    return Watch([this, entry] {
        *entry = nullptr;
        std::erase(commitWatchers_, entry);
    });
}

void Database::tellCommitted() {
    readOpen_.reset();
    const TableSet changed = std::exchange(changed_, {});
    if (changed.none()) return;
    const auto watchers = commitWatchers_;
    for (const auto& watcher : watchers) {
        // The rows stand: whoever wrote them must not take a listener's error for a failed commit.
        try {
            if (const auto alive = *watcher) alive(changed);
        } catch (...) {
            reportFailure(std::current_exception(), u"hear of a commit"_s);
        }
    }
}

TableSet Database::tablesReadBy(const std::function<void()>& work) {
    const TableSet before = std::exchange(read_, {});
    work();
    return std::exchange(read_, before | read_);
}

}  // namespace zeq

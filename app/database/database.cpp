#include "app/database/database.h"

#include <sqlite3.h>

#include <QDir>
#include <QFileInfo>

#include "app/core/error.h"
#include "app/core/literals.h"
#include "app/database/migrations.h"
#include "app/database/table.h"

namespace zeq {

namespace {

void execute(sqlite3* connection, const char* sql) {
    if (sqlite3_exec(connection, sql, nullptr, nullptr, nullptr) == SQLITE_OK) return;
    throw Failure(FailureKind::database, QString::fromUtf8(sql),
                  QString::fromUtf8(sqlite3_errmsg(connection)));
}

// Each drops nothing and costs nothing when the index is there, so that every file has them.
constexpr const char* indexes[] = {
    "CREATE INDEX IF NOT EXISTS outbox_records_drain_idx ON outbox_records (registration, state, seq)",
    "CREATE INDEX IF NOT EXISTS outbox_records_resolved_idx ON outbox_records (resolved_at)",
    "CREATE INDEX IF NOT EXISTS mirror_stock_levels_product_idx ON mirror_stock_levels (product_id)",
    "CREATE INDEX IF NOT EXISTS mirror_barcodes_code_idx ON mirror_barcodes (code)",
    "CREATE INDEX IF NOT EXISTS mirror_barcodes_product_idx ON mirror_barcodes (product_id)",
    "CREATE INDEX IF NOT EXISTS local_sales_registration_idx ON local_sales (registration, completed_at)",
    "CREATE INDEX IF NOT EXISTS local_stock_movements_operation_idx ON local_stock_movements (operation_id)",
    "CREATE INDEX IF NOT EXISTS payment_requests_reference_idx ON local_payment_requests (reference)",
    "CREATE INDEX IF NOT EXISTS local_sale_returns_sale_idx ON local_sale_returns (sale_id)",
    "CREATE INDEX IF NOT EXISTS local_sale_returns_time_idx ON local_sale_returns (completed_at)",
};

/// Made where they are missing, as indexes are: an older release still opens the file.
constexpr const char* lateTables[] = {"local_payment_requests"};

}  // namespace

Database::Database(QString path) : path_(std::move(path)) {}

Database::~Database() {
    close();
}

void Database::open() {
    if (connection_) return;
    if (path_ != u":memory:") QDir().mkpath(QFileInfo(path_).path());
    sqlite3* connection = nullptr;
    // One thread uses it: SQLite's own locks would only cost.
    const int flags = SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE | SQLITE_OPEN_NOMUTEX;
    const int result = sqlite3_open_v2(path_.toUtf8().constData(), &connection, flags, nullptr);
    try {
        if (result != SQLITE_OK) {
            throw Failure(FailureKind::database, u"open "_s + path_,
                          QString::fromUtf8(sqlite3_errmsg(connection)));
        }
        // Otherwise a misspelt column in double quotes would read as a text.
        sqlite3_db_config(connection, SQLITE_DBCONFIG_DQS_DML, 0, nullptr);
        sqlite3_db_config(connection, SQLITE_DBCONFIG_DQS_DDL, 0, nullptr);
        execute(connection, "PRAGMA journal_mode = WAL");
        execute(connection, "PRAGMA synchronous = FULL");
        bringToSchemaVersion(connection);
        execute(connection, "PRAGMA foreign_keys = ON");
        for (const char* table : lateTables)
            execute(connection, tableNamed(table)->createStatement());
        for (const char* index : indexes)
            execute(connection, index);
    } catch (...) {
        sqlite3_close_v2(connection);
        throw;
    }
    connection_ = connection;
}

void Database::close() {
    statements_.clear();
    if (connection_) sqlite3_close_v2(std::exchange(connection_, nullptr));
}

Prepared& Database::prepared(const QByteArray& sql) {
    open();
    auto& same = statements_[sql];
    // One text may run inside its own loop: each gets a statement of its own.
    auto free =
        std::find_if(same.begin(), same.end(), [](const auto& statement) { return !statement->busy; });
    if (free == same.end()) free = same.insert(same.end(), std::make_shared<Prepared>(connection_, sql));
    read_ |= (*free)->reads;
    return **free;
}

Database::Written Database::finish(Rows& rows, TableSet writes) {
    while (rows.next()) {
    }
    // Taken before anybody hears of the change: a listener may write rows of its own.
    const Written written{writes ? sqlite3_changes(connection_) : 0, sqlite3_last_insert_rowid(connection_)};
    if (written.rows > 0) changed_ |= writes;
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
    execute(database.connection_, database.depth_ == 0 ? "BEGIN IMMEDIATE" : "SAVEPOINT inner_transaction");
    ++database.depth_;
}

void Database::Transaction::commit() {
    execute(database_.connection_, database_.depth_ == 1 ? "COMMIT" : "RELEASE inner_transaction");
    over_ = true;
    if (--database_.depth_ == 0) database_.tellCommitted();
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
    database_.changed_ = changedBefore_;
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
    const TableSet changed = std::exchange(changed_, 0);
    if (!changed) return;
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
    const TableSet before = std::exchange(read_, 0);
    work();
    return std::exchange(read_, before | read_);
}

}  // namespace zeq

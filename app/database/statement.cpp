/*
 * Compiles SQL into statements that know which tables they touch, then runs them and moves values
 * in and out. noteTables must have been called on a connection before a Prepared is built on it,
 * or the table sets stay empty. Rows borrows its Prepared, which must outlive it, and keeps it
 * marked busy until it goes.
 */
#include "app/database/statement.h"

#include <sqlite3.h>

#include "app/core/literals.h"
#include "app/database/damaged_data.h"
#include "app/database/noted_tables.h"
#include "app/database/preview_tables.h"

namespace zeq {

namespace {

[[noreturn]] void refuse(sqlite3* connection, const QString& attempt) {
    const QString text = QString::fromUtf8(sqlite3_errmsg(connection));
    const int code = sqlite3_errcode(connection);
    if (code == SQLITE_CORRUPT || code == SQLITE_NOTADB) throw DamagedData(attempt, text);
    throw Failure(FailureKind::database, attempt, text);
}

/// Whose tables are noted.
thread_local Prepared* prepared = nullptr;

// Every action is allowed; the callback only collects names. Outside the constructor of Prepared
// the pointer is null, so a statement that SQLite compiles again while stepping keeps its first
// sets.
int noteTable(void*, int action, const char* name, const char*, const char*, const char*) {
    if (!prepared) return SQLITE_OK;
    if (action == SQLITE_READ) prepared->reads |= tableSet(name);
    if (action == SQLITE_INSERT || action == SQLITE_UPDATE || action == SQLITE_DELETE) {
        prepared->writes |= tableSet(name);
    }
    return SQLITE_OK;
}

}  // namespace

// A table's bit is the count of names placed before it, so names must differ across both lists.
TableSet tableSet(const QByteArray& name) {
    static const QHash<QByteArray, TableSet> places = [] {
        QHash<QByteArray, TableSet> places;
        if (allTables().size() + previewTables().size() > TableSet().size())
            throw Failure(FailureKind::state, u"number the tables"_s, u"there are too many"_s);
        for (const auto& tables : {allTables(), previewTables()})
            for (const Table* table : tables)
                places.insert(table->name(), TableSet().set(size_t(places.size())));
        return places;
    }();
    return places.value(name);
}

void noteTables(sqlite3* connection) {
    sqlite3_set_authorizer(connection, noteTable, nullptr);
}

Prepared::Prepared(sqlite3* connection, const QByteArray& sql) {
    prepared = this;
    const int result = sqlite3_prepare_v3(connection, sql.constData(), int(sql.size()),
                                          SQLITE_PREPARE_PERSISTENT, &handle, nullptr);
    prepared = nullptr;
    // SQLite leaves the handle null after an error, so nothing is lost though the destructor does
    // not run.
    if (result != SQLITE_OK) refuse(connection, u"prepare "_s + QString::fromUtf8(sql));
}

Prepared::~Prepared() {
    sqlite3_finalize(handle);
}

Rows::Rows(Prepared& prepared) : prepared_(&prepared) {
    prepared.busy = true;
}

Rows::~Rows() {
    if (!prepared_) return;
    sqlite3_reset(prepared_->handle);
    // Bindings outlast a reset. Once cleared, a parameter that the next user skips is NULL and not
    // an old value.
    sqlite3_clear_bindings(prepared_->handle);
    prepared_->busy = false;
}

bool Rows::next() {
    const int result = sqlite3_step(handle());
    if (result == SQLITE_ROW) return true;
    if (result != SQLITE_DONE) {
        refuse(sqlite3_db_handle(handle()), QString::fromUtf8(sqlite3_sql(handle())));
    }
    return false;
}

void Rows::bindRow(const Table& table, const void* row) {
    int at = 0;
    for (const Column& column : table.columns()) {
        // Counted before the skip, so that later columns keep their places. Parameters start at 1,
        // the result columns in readRow at 0.
        ++at;
        const auto* field = static_cast<const char*>(row) + column.offset;
        // A number not yet given stays NULL: the database gives it.
        if (column.role == ColumnRole::numbered && *reinterpret_cast<const qint64*>(field) == 0) continue;
        column.type->bind(field, handle(), at);
    }
}

void Rows::readRow(const Table& table, void* row) const {
    int at = 0;
    for (const Column& column : table.columns()) {
        column.type->read(static_cast<char*>(row) + column.offset, handle(), at++);
    }
}

}  // namespace zeq

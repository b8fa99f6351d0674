/*
 * Copies a row between a table and JSON column by column, with no row type between, so that values
 * stay as SQLite holds them: a bool is the number 1 or 0, a time its whole seconds.
 */
#include "app/database/stored_row.h"

#include <sqlite3.h>

namespace zeq {

namespace {

Json storedValue(sqlite3_stmt* statement, int at) {
    switch (sqlite3_column_type(statement, at)) {
        case SQLITE_INTEGER:
            return qint64(sqlite3_column_int64(statement, at));
        case SQLITE_FLOAT:
            return sqlite3_column_double(statement, at);
        case SQLITE_TEXT:
            return std::string(reinterpret_cast<const char*>(sqlite3_column_text(statement, at)),
                               size_t(sqlite3_column_bytes(statement, at)));
        // NULL ends here, and so would a blob, whose bytes are not kept.
        default:
            return nullptr;
    }
}

// A null value binds nothing, and SQLite takes an unbound parameter as NULL.
void bindStored(sqlite3_stmt* statement, int at, const Json& value) {
    if (value.is_string()) {
        const auto& text = value.get_ref<const std::string&>();
        sqlite3_bind_text(statement, at, text.data(), int(text.size()), SQLITE_TRANSIENT);
    } else if (value.is_number_float()) {
        sqlite3_bind_double(statement, at, value.get<double>());
    } else if (value.is_number() || value.is_boolean()) {
        sqlite3_bind_int64(statement, at, value.is_boolean() ? value.get<bool>() : value.get<qint64>());
    }
}

}  // namespace

std::optional<Json> storedRow(Database& database, const Table& table, const QString& id) {
    // The table needs an id column. Its columns come in the order of the description, which is
    // what pairs names with positions below.
    Rows rows = database.query(table.selectStatement() + " WHERE id = ?", id);
    if (!rows.next()) return {};
    Json row = Json::object();
    int at = 0;
    for (const Column& column : table.columns())
        row[column.name] = storedValue(rows.handle(), at++);
    return row;
}

void restoreStoredRow(Database& database, const Table& table, const Json& row) {
    const auto& members = row.get_ref<const Json::object_t&>();
    database.put(table, [&](sqlite3_stmt* statement) {
        int at = 0;
        auto next = members.begin();
        for (const Column& column : table.columns()) {
            ++at;
            // Mostly they stand in the table's order: then there is nothing to search.
            const auto isColumn = [&](const auto& member) { return member.first == column.name; };
            auto member = std::find_if(next, members.end(), isColumn);
            // Goes back to the members before the last match. With columns a, b, c and members a,
            // c, b, the search for c starts at the end and finds it only here.
            if (member == members.end()) member = std::find_if(members.begin(), next, isColumn);
            // A failed second search returns next, which may be a member of another name, hence
            // the second test.
            if (member == members.end() || !isColumn(*member)) continue;
            bindStored(statement, at, member->second);
            next = member + 1;
        }
    });
}

}  // namespace zeq

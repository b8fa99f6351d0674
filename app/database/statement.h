#pragma once

#include <QString>
#include <bitset>
#include <optional>
#include <tuple>

#include "app/database/table.h"

struct sqlite3;
struct sqlite3_stmt;

namespace zeq {

/// Tables of a database as a set; `allTables` gives each its place.
using TableSet = std::bitset<128>;
/// Empty: no such table.
TableSet tableSet(const QByteArray& name);

/// A prepared statement and the tables that it reads and writes.
struct Prepared {
    sqlite3_stmt* handle = nullptr;
    TableSet reads;
    TableSet writes;
    bool busy = false;

    Prepared(sqlite3* connection, const QByteArray& sql);
    ~Prepared();
    Prepared(const Prepared&) = delete;
};

/// A running statement: `while (rows.next()) rows.get<QString>(0)`. It frees its statement when it goes.
class Rows {
  public:
    explicit Rows(Prepared& prepared);
    Rows(Rows&& other) noexcept : prepared_(std::exchange(other.prepared_, nullptr)) {}
    ~Rows();

    template <class... Values>
    void bind(const Values&... values) {
        int at = 0;
        (bindOne(values, ++at), ...);
    }
    bool next();

    template <class T>
    T get(int column) const {
        T value{};
        fieldType<T>().read(&value, prepared_->handle, column);
        return value;
    }
    template <class Row>
    Row row() const {
        Row row;
        readRow(tableOf<Row>(), &row);
        return row;
    }
    void bindRow(const Table& table, const void* row);
    void readRow(const Table& table, void* row) const;
    sqlite3_stmt* handle() const { return prepared_->handle; }

  private:
    template <class T>
    void bindOne(const T& value, int at) {
        if constexpr (std::is_convertible_v<const T&, QString>) {
            const QString text = value;
            fieldType<QString>().bind(&text, handle(), at);
        } else if constexpr (std::is_integral_v<T> && !std::is_same_v<T, bool>) {
            const qint64 number = value;
            fieldType<qint64>().bind(&number, handle(), at);
        } else {
            fieldType<T>().bind(&value, handle(), at);
        }
    }

    Prepared* prepared_;
};

}  // namespace zeq

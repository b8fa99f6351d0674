#pragma once

#include <QString>
#include <cstddef>
#include <vector>

#include "app/core/clock.h"
#include "app/core/values.h"

struct sqlite3_stmt;

namespace zeq {

/// How a member of a row goes into a statement and comes out of a result.
struct FieldType {
    const char* sqlType;
    bool nullable;
    bool flag;
    void (*bind)(const void* field, sqlite3_stmt* statement, int at);
    void (*read)(void* field, sqlite3_stmt* statement, int at);
};

/// Defined for QString, bool, integers, the figures of values.h, Instant, and for optional ones of all these.
template <class T>
const FieldType& fieldType();

enum class ColumnRole {
    plain,
    /// Numbered by the database: left out of an insert.
    numbered,
    unique,
    /// The key of a table that holds one row, whose id is 1.
    onlyRow,
};

struct Column {
    const char* name;
    const FieldType* type;
    size_t offset;
    const char* defaultValue;
    ColumnRole role;

    template <class Row, class T>
    Column(const char* name, T Row::*member, const char* defaultValue = nullptr,
           ColumnRole role = ColumnRole::plain)
        : name(name),
          type(&fieldType<T>()),
          offset(offsetOf(member)),
          defaultValue(defaultValue),
          role(role) {}
    template <class Row, class T>
    Column(const char* name, T Row::*member, ColumnRole role) : Column(name, member, nullptr, role) {}

    /// As CREATE TABLE and ALTER TABLE ADD COLUMN write it.
    QByteArray definition() const;

  private:
    template <class Row, class T>
    static size_t offsetOf(T Row::*member) {
        static const Row sample{};
        return size_t(reinterpret_cast<const char*>(&(sample.*member)) -
                      reinterpret_cast<const char*>(&sample));
    }
};

/// One table's description, and the statements that follow from it.
class Table {
  public:
    using Names = std::vector<QByteArray>;
    Table(const char* name, Names key, std::vector<Column> columns, Names uniqueKey = {});

    const QByteArray& name() const { return name_; }
    const std::vector<Column>& columns() const { return columns_; }
    const Column* column(const QByteArray& name) const;
    const Names& key() const { return key_; }

    QByteArray createStatement() const;
    QByteArray addColumnStatement(const Column& column) const;
    /// "SELECT" and the columns "FROM" the table, in the order of the description.
    const QByteArray& selectStatement() const { return select_; }
    const QByteArray& insertStatement() const { return insert_; }
    /// Writes every column; a row with the same key is changed in place.
    const QByteArray& putStatement() const { return put_; }
    QByteArray keyCondition() const;

  private:
    QByteArray name_;
    Names key_;
    std::vector<Column> columns_;
    Names uniqueKey_;
    QByteArray select_, insert_, put_;
};

/// The description of a row's table. Specialised beside the column lists in tables/.
template <class Row>
const Table& tableOf();

/// All tables, in the order in which a new file gets them.
const std::vector<const Table*>& allTables();
/// None: no such table.
const Table* tableNamed(const QByteArray& name);

}  // namespace zeq

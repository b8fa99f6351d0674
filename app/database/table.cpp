/*
 * Turns descriptions of columns into SQL text, and carries values between the members of a row and
 * SQLite. A Column keeps the offset of its member and a FieldType, whose two functions take an
 * untyped pointer and hand it to the bindValue or readValue of the real type. A Table builds its
 * select, insert and put texts once, all from the same column list, so that positions in a
 * statement agree with that list.
 */
#include "app/database/table.h"

#include <sqlite3.h>

#include "app/core/error.h"
#include "app/core/literals.h"
#include "app/core/utf8.h"

namespace zeq {

namespace {

// Quoting lets a name be an SQL keyword. The name itself must hold no double quote, as none is
// doubled here.
QByteArray quoted(const QByteArray& name) {
    return '"' + name + '"';
}

QByteArray quotedList(const Table::Names& names) {
    QByteArray text;
    for (const auto& name : names)
        text += (text.isEmpty() ? "" : ", ") + quoted(name);
    return text;
}

void bindValue(const QString& text, sqlite3_stmt* statement, int at) {
    const std::string_view bytes = utf8View(text);
    // SQLITE_TRANSIENT makes SQLite copy the bytes at once, so the text need not live until the
    // statement runs.
    sqlite3_bind_text(statement, at, bytes.data(), int(bytes.size()), SQLITE_TRANSIENT);
}
void bindValue(const QByteArray& text, sqlite3_stmt* statement, int at) {
    sqlite3_bind_text(statement, at, text.constData(), int(text.size()), SQLITE_TRANSIENT);
}
void bindValue(bool flag, sqlite3_stmt* statement, int at) {
    sqlite3_bind_int(statement, at, flag ? 1 : 0);
}
void bindValue(qint64 number, sqlite3_stmt* statement, int at) {
    sqlite3_bind_int64(statement, at, number);
}
template <class Unit>
void bindValue(Figure<Unit> figure, sqlite3_stmt* statement, int at) {
    sqlite3_bind_int64(statement, at, figure.value);
}

// Times are stored in whole seconds. Beyond the year 9999 they are a fault, not a time.
constexpr qint64 lastSecond = 253'402'300'799;

void bindValue(Instant moment, sqlite3_stmt* statement, int at) {
    // Floor goes towards the past on both sides of 1970: 1.9 seconds become 1, and -0.5 become -1,
    // not 0. A time with a fraction therefore does not come back equal to what was written.
    const auto seconds = std::chrono::floor<std::chrono::seconds>(moment).time_since_epoch().count();
    if (seconds > lastSecond || seconds < -lastSecond) {
        throw Failure(FailureKind::database, u"write a time"_s, u"out of range"_s);
    }
    sqlite3_bind_int64(statement, at, seconds);
}

void readValue(QString& text, sqlite3_stmt* statement, int at) {
    // The text is asked for before its length, because sqlite3_column_bytes counts the bytes of
    // the form last converted to.
    const auto* bytes = reinterpret_cast<const char*>(sqlite3_column_text(statement, at));
    text = QString::fromUtf8(bytes, sqlite3_column_bytes(statement, at));
}
/// The text as it is stored, for whoever only compares or parses it.
void readValue(QByteArray& text, sqlite3_stmt* statement, int at) {
    const auto* bytes = reinterpret_cast<const char*>(sqlite3_column_text(statement, at));
    text = QByteArray(bytes, sqlite3_column_bytes(statement, at));
}
void readValue(bool& flag, sqlite3_stmt* statement, int at) {
    flag = sqlite3_column_int64(statement, at) != 0;
}
void readValue(qint64& number, sqlite3_stmt* statement, int at) {
    number = sqlite3_column_int64(statement, at);
}
template <class Unit>
void readValue(Figure<Unit>& figure, sqlite3_stmt* statement, int at) {
    figure.value = sqlite3_column_int64(statement, at);
}
void readValue(Instant& moment, sqlite3_stmt* statement, int at) {
    const qint64 seconds = sqlite3_column_int64(statement, at);
    // Catches numbers in another unit as well: 1'700'000'000'000, a present time in milliseconds,
    // is far beyond the limit.
    if (seconds > lastSecond || seconds < -lastSecond) {
        throw Failure(FailureKind::database, u"read a time"_s, u"out of range"_s);
    }
    moment = Instant(std::chrono::seconds(seconds));
}

// Gives the functions behind a FieldType. The pointer must lead to a real T, since nothing can
// check it here. NULL in a member that is not optional throws with the column's name, where SQLite
// alone would hand out 0 or no text.
template <class T>
struct Access {
    static void bind(const void* field, sqlite3_stmt* statement, int at) {
        bindValue(*static_cast<const T*>(field), statement, at);
    }
    static void read(void* field, sqlite3_stmt* statement, int at) {
        if (sqlite3_column_type(statement, at) == SQLITE_NULL) {
            throw Failure(FailureKind::database, u"read a row"_s,
                          u"no value in "_s + QString::fromUtf8(sqlite3_column_name(statement, at)));
        }
        readValue(*static_cast<T*>(field), statement, at);
    }
};

template <class T>
struct Access<std::optional<T>> {
    static void bind(const void* field, sqlite3_stmt* statement, int at) {
        const auto& value = *static_cast<const std::optional<T>*>(field);
        value ? bindValue(*value, statement, at) : void(sqlite3_bind_null(statement, at));
    }
    static void read(void* field, sqlite3_stmt* statement, int at) {
        auto& value = *static_cast<std::optional<T>*>(field);
        // Emptied first, so that a reused row does not keep an earlier value when the column is
        // NULL.
        value.reset();
        if (sqlite3_column_type(statement, at) != SQLITE_NULL) readValue(value.emplace(), statement, at);
    }
};

}  // namespace

// Makes the plain and the optional description of a type together; they differ in nullability and
// in how they treat NULL. Each is a static, so the pointer that a Column keeps stays good.
#define FIELD_TYPE(T, sqlType, flag)                                                                      \
    template <>                                                                                           \
    const FieldType& fieldType<T>() {                                                                     \
        static const FieldType type{sqlType, false, flag, Access<T>::bind, Access<T>::read};              \
        return type;                                                                                      \
    }                                                                                                     \
    template <>                                                                                           \
    const FieldType& fieldType<std::optional<T>>() {                                                      \
        using Optional = std::optional<T>;                                                                \
        static const FieldType type{sqlType, true, flag, Access<Optional>::bind, Access<Optional>::read}; \
        return type;                                                                                      \
    }

// Only bool is a flag, which adds the check for 0 and 1. A Figure is stored as its bare number
// without its unit, so giving a member another unit changes what the numbers already stored mean.
FIELD_TYPE(QString, "TEXT", false)
FIELD_TYPE(QByteArray, "TEXT", false)
FIELD_TYPE(bool, "INTEGER", true)
FIELD_TYPE(qint64, "INTEGER", false)
FIELD_TYPE(Instant, "INTEGER", false)
FIELD_TYPE(Tugriks, "INTEGER", false)
FIELD_TYPE(Hundredths, "INTEGER", false)
FIELD_TYPE(Thousandths, "INTEGER", false)
FIELD_TYPE(Millionths, "INTEGER", false)
FIELD_TYPE(BasisPoints, "INTEGER", false)

#undef FIELD_TYPE

QByteArray Column::definition() const {
    // A plain bool column named active becomes "active" INTEGER NOT NULL CHECK ("active" IN (0,
    // 1)). A default is pasted in as SQL, so a text must bring its own single quotes.
    QByteArray text = quoted(name) + ' ' + type->sqlType + (type->nullable ? " NULL" : " NOT NULL");
    if (defaultValue) text += QByteArray(" DEFAULT ") + defaultValue;
    if (role == ColumnRole::onlyRow) text += " CHECK(" + quoted(name) + " = 1)";
    // SQLite takes AUTOINCREMENT only on an INTEGER primary key, and Rows::bindRow reads such a
    // member as a qint64, so it must be exactly that.
    if (role == ColumnRole::numbered) text += " PRIMARY KEY AUTOINCREMENT";
    if (role == ColumnRole::unique) text += " UNIQUE";
    if (type->flag) text += " CHECK (" + quoted(name) + " IN (0, 1))";
    return text;
}

// Builds the three texts in one pass. For awaited_costs, put_ is the insert with three marks, then
// ON CONFLICT ("product_id") DO UPDATE SET "cost" = excluded."cost", "before" = excluded."before".
// Key columns are not set again, as they are equal in a conflict; if there are no others, it does
// NOTHING. A clash on uniqueKey alone is not covered and still fails.
Table::Table(const char* name, Names key, std::vector<Column> columns, Names uniqueKey)
    : name_(name), key_(std::move(key)), columns_(std::move(columns)), uniqueKey_(std::move(uniqueKey)) {
    Names all, changed;
    QByteArray marks;
    for (const Column& column : columns_) {
        all.push_back(column.name);
        marks += marks.isEmpty() ? "?" : ", ?";
        if (std::find(key_.begin(), key_.end(), column.name) == key_.end()) {
            changed.push_back(quoted(column.name) + " = excluded." + quoted(column.name));
        }
    }
    select_ = "SELECT " + quotedList(all) + " FROM " + quoted(name_);
    insert_ = "INSERT INTO " + quoted(name_) + " (" + quotedList(all) + ") VALUES (" + marks + ")";
    put_ = insert_ + " ON CONFLICT (" + quotedList(key_) + ") DO " +
           (changed.empty() ? "NOTHING" : "UPDATE SET ");
    for (size_t i = 0; i < changed.size(); ++i)
        put_ += (i ? ", " : "") + changed[i];
}

const Column* Table::column(const QByteArray& name) const {
    for (const Column& column : columns_) {
        if (name == column.name) return &column;
    }
    return nullptr;
}

QByteArray Table::createStatement() const {
    QByteArray text = "CREATE TABLE IF NOT EXISTS " + quoted(name_) + " (";
    bool numbered = false;
    for (const Column& column : columns_) {
        text += (&column == columns_.data() ? "" : ", ") + column.definition();
        numbered |= column.role == ColumnRole::numbered;
    }
    // A numbered column has already declared itself the primary key, and SQLite refuses a second
    // one.
    if (!numbered) text += ", PRIMARY KEY (" + quotedList(key_) + ")";
    if (!uniqueKey_.empty()) text += ", UNIQUE (" + quotedList(uniqueKey_) + ")";
    return text + ");";
}

// SQLite refuses to add a UNIQUE or PRIMARY KEY column this way, and a NOT NULL one without a
// default if the table holds rows. A new member should be optional or have a default.
QByteArray Table::addColumnStatement(const Column& column) const {
    return "ALTER TABLE " + quoted(name_) + " ADD COLUMN " + column.definition() + ";";
}

// Begins with a space, to be appended to a statement. The values are bound in the order of the
// key. An empty key gives no condition, and so every row.
QByteArray Table::keyCondition() const {
    QByteArray text;
    for (const auto& name : key_)
        text += (text.isEmpty() ? " WHERE " : " AND ") + quoted(name) + " = ?";
    return text;
}

}  // namespace zeq

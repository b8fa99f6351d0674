#pragma once

#include <QHash>
#include <QString>
#include <array>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "app/core/observable.h"
#include "app/core/task.h"
#include "app/database/statement.h"

namespace zeq {

/// The till's one database file, used from the UI thread. It opens with its first statement. Where a function
/// takes `rest`, that is the SQL behind "FROM table": "WHERE active = ? ORDER BY name", with its values
/// behind it. People's lists are in order with "ORDER BY name COLLATE NAMES".
class Database {
  public:
    /// The path of the file, or ":memory:".
    explicit Database(QString path);
    ~Database();
    Database(const Database&) = delete;

    /// Brings the file to the present version. Throws when it can't; the next statement tries again.
    void open();
    void close();

    /// Everything that `work` writes stands after it, or nothing when it throws. An inner transaction joins
    /// the outer one and is undone alone when its error is caught there.
    template <class Work>
    auto transaction(Work work) {
        Transaction scope(*this);
        if constexpr (std::is_void_v<decltype(work())>) {
            work();
            scope.commit();
        } else {
            auto result = work();
            scope.commit();
            return result;
        }
    }

    /// While this is false, no commit waits for the disk: a power cut may cost what was written since. SQLite
    /// changes nothing within a transaction.
    void setWaitsForDisk(bool waits) noexcept;
    /// Until what has been committed outlives a power cut. The window goes on meanwhile.
    Task<> reachDisk() const;

    template <class... Values>
    Rows query(const QByteArray& sql, const Values&... values) {
        Rows rows(prepared(sql));
        rows.bind(values...);
        return rows;
    }
    /// Gives the number of rows changed.
    template <class... Values>
    int run(const QByteArray& sql, const Values&... values) {
        Prepared& statement = prepared(sql);
        Rows rows(statement);
        rows.bind(values...);
        return finish(rows, statement.writes).rows;
    }
    /// The first column of the first row; none when there is no row or NULL stands in it.
    template <class T, class... Values>
    std::optional<T> value(const QByteArray& sql, const Values&... values) {
        Rows rows = query(sql, values...);
        return rows.next() ? rows.get<std::optional<T>>(0) : std::nullopt;
    }

    template <class Row, class... Values>
    std::vector<Row> all(const QByteArray& rest = {}, const Values&... values) {
        Rows rows = query(tableOf<Row>().selectStatement() + ' ' + rest, values...);
        std::vector<Row> result;
        while (rows.next())
            result.push_back(rows.template row<Row>());
        return result;
    }
    template <class Row, class... Values>
    std::optional<Row> first(const QByteArray& rest, const Values&... values) {
        Rows rows = query(tableOf<Row>().selectStatement() + ' ' + rest, values...);
        return rows.next() ? std::optional(rows.template row<Row>()) : std::nullopt;
    }
    template <class Row, class... Key>
    std::optional<Row> find(const Key&... key) {
        return first<Row>(tableOf<Row>().keyCondition(), key...);
    }

    /// Writes the whole row, in place of one with the same key.
    template <class Row>
    void put(const Row& row) {
        write(tableOf<Row>().putStatement(), tableOf<Row>(), &row);
    }
    /// Writes a new row and gives its number. A row with the same key is an error.
    template <class Row>
    qint64 insert(const Row& row) {
        return write(tableOf<Row>().insertStatement(), tableOf<Row>(), &row);
    }
    /// The same for a table known only by its description.
    void put(const Table& table, const std::function<void(sqlite3_stmt*)>& bind);
    template <class Row, class... Key>
    int remove(const Key&... key) {
        return run("DELETE FROM " + tableOf<Row>().name() + tableOf<Row>().keyCondition(), key...);
    }

    /// Rows that follow from others and that nobody waits for: `write` makes those that are missing before
    /// anybody reads or writes their tables. Whoever watches these hears of them as if they stood already.
    /// What a till still owed when it ended is owed anew by whoever knows how to write it.
    void owe(const TableSet& tables, void (*write)(Database&));
    void payDebts() { pay(TableSet().set()); }

    /// Called after each commit with the tables that it changed, and after a rollback with those that
    /// somebody has read meanwhile.
    [[nodiscard]] Watch watchCommits(std::function<void(TableSet)> call);
    /// The tables that `work` reads.
    TableSet tablesReadBy(const std::function<void()>& work);
    /// For what was read earlier and is used again.
    void noteRead(const TableSet& tables) {
        read_ |= tables;
        readOpen_ |= changed_ & tables;
    }
    /// Grow with each write, committed or not, and when one is taken back.
    quint64 writes() const { return allWrites_; }
    quint64 writesTo(const TableSet& tables) const;
    bool isInTransaction() const { return depth_ > 0; }

  private:
    class Transaction {
      public:
        explicit Transaction(Database& database);
        ~Transaction();
        void commit();

      private:
        Database& database_;
        TableSet changedBefore_;
        bool over_ = false;
    };

    struct Written {
        int rows;
        qint64 lastNumber;
    };

    struct Debt {
        TableSet tables;
        void (*write)(Database&);
    };

    void pay(const TableSet& tables);
    Prepared& prepared(const QByteArray& sql);
    Written finish(Rows& rows, const TableSet& writes);
    qint64 write(const QByteArray& sql, const Table& table, const void* row);
    void noteWrite(const TableSet& tables);
    void tellCommitted();

    QString path_;
    sqlite3* connection_ = nullptr;
    QHash<QByteArray, std::vector<std::shared_ptr<Prepared>>> statements_;
    int depth_ = 0;
    TableSet changed_;
    TableSet read_;
    /// Changed by the open transaction and read since.
    TableSet readOpen_;
    /// None twice; those paid in the open transaction are owed again when it is undone.
    std::vector<Debt> debts_, paid_;
    bool isPaying_ = false;
    quint64 allWrites_ = 0;
    std::array<quint64, TableSet().size()> writes_{};
    std::vector<std::shared_ptr<std::function<void(TableSet)>>> commitWatchers_;
};

}  // namespace zeq

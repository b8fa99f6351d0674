#pragma once

#include <optional>

#include "app/core/task.h"
#include "app/kit/tables/list_filter.h"

namespace zeq {

/// What somebody looks for in a list that grows with the shop's days.
struct RowsWanted {
    /// In small letters; empty: nothing is searched.
    QString search;
    const ListFilterState& filters;
    /// The most rows to give.
    int length;
};

/// Gives the rows behind `last`, the last one that was given; null: from the beginning. None: that was all.
/// It may leave out what search and filters don't want, where an index tells; the list sieves what it gets.
/// `[this](const Receipt* last, const RowsWanted& wanted) { return receiptsBehind(last, wanted); }`, or a
/// `Task` of them where they come from the server.
class RowsQuery {
  public:
    RowsQuery() = default;
    template <class Function>
    requires requires { &Function::operator(); }
    RowsQuery(Function function) : RowsQuery(std::move(function), &Function::operator()) {}
    explicit operator bool() const { return static_cast<bool>(call_); }
    Task<RowList> operator()(const void* last, const RowsWanted& wanted) const { return call_(last, wanted); }

  private:
    template <class Function, class Row>
    RowsQuery(Function function,
              std::vector<Row> (Function::*)(const Row* last, const RowsWanted& wanted) const)
        : call_([function = std::move(function)](const void* last, const RowsWanted& wanted) {
              return given(RowList(function(static_cast<const Row*>(last), wanted)));
          }) {}
    template <class Function, class Row>
    RowsQuery(Function function,
              Task<std::vector<Row>> (Function::*)(const Row* last, const RowsWanted& wanted) const)
        : call_([function = std::move(function)](const void* last, const RowsWanted& wanted) {
              return awaited(function(static_cast<const Row*>(last), wanted));
          }) {}

    static Task<RowList> given(RowList rows) { co_return rows; }
    template <class Row>
    static Task<RowList> awaited(Task<std::vector<Row>> rows) {
        co_return RowList(co_await std::move(rows));
    }

    std::function<Task<RowList>(const void*, const RowsWanted&)> call_;
};

/// Reads a growing list in portions, as far as somebody looks, and keeps the rows that pass.
class GrowingRows {
  public:
    using Sieve = std::function<RowList(const RowList& portion)>;
    /// `count`: how many there are, whatever is searched; none: nobody counts them. `changed` is called after
    /// each portion that brought something, and at the end.
    GrowingRows(RowsQuery query, std::function<int()> count, Sieve sieve, std::function<void()> changed)
        : query_(std::move(query)),
          count_(std::move(count)),
          sieve_(std::move(sieve)),
          changed_(std::move(changed)) {}

    /// From the beginning, until there are so many rows.
    void readAgain(const QString& search, const ListFilterState& filters, int rows);
    /// Goes on until there are so many rows.
    void reachTo(int rows);
    const RowList& rows() const { return rows_; }
    std::optional<int> total() const { return total_; }
    bool isComplete() const { return isComplete_; }
    /// Why it ended too early; empty: it didn't.
    const QString& error() const { return error_; }

  private:
    Task<> readOn();
    Task<> readPortion();

    RowsQuery query_;
    std::function<int()> count_;
    Sieve sieve_;
    std::function<void()> changed_;
    QString search_;
    const ListFilterState* filters_ = nullptr;
    RowList rows_;
    /// The last portion as it came: the next one begins behind it.
    RowList last_;
    int wanted_ = 0;
    std::optional<int> total_;
    bool isComplete_ = false;
    QString error_;
    Flows flows_;
};

}  // namespace zeq

#pragma once

#include <algorithm>
#include <functional>
#include <memory>
#include <typeindex>
#include <vector>

namespace zeq {

/// What a column or list asks of a row: a lambda that takes the screen's own record type,
/// `[](const Product& product) { return product.name; }`.
template <class Result>
class RowFunction {
  public:
    RowFunction() = default;
    RowFunction(std::nullptr_t) {}
    template <class Function>
    requires requires { &Function::operator(); }
    RowFunction(Function function) : RowFunction(std::move(function), &Function::operator()) {}

    template <class Given, class Row>
    RowFunction(Given (*function)(const Row&))
        : RowFunction([function](const Row& row) { return function(row); }) {}

    explicit operator bool() const { return static_cast<bool>(call_); }
    Result operator()(const void* row) const { return call_(row); }
    std::type_index rowType() const { return type_; }

    /// What `function` makes of the result.
    template <class Other, class Function>
    RowFunction<Other> mapped(Function function) const {
        RowFunction<Other> result;
        result.call_ = [call = call_, function](const void* row) -> Other { return function(call(row)); };
        result.type_ = type_;
        return result;
    }

  private:
    template <class>
    friend class RowFunction;
    template <class Function, class Given, class Row>
    RowFunction(Function function, Given (Function::*)(const Row&) const)
        : call_([function = std::move(function)](const void* row) -> Result {
              return function(*static_cast<const Row*>(row));
          }),
          type_(typeid(Row)) {}

    std::function<Result(const void*)> call_;
    std::type_index type_ = typeid(void);
};

/// Records of one type in the order in which they show. Lists made from one another share the records, so
/// that a copy and a filtered list of thousands cost little.
class RowList {
  public:
    RowList() = default;
    template <class Row>
    RowList(std::vector<Row> rows) : RowList(std::make_shared<const std::vector<Row>>(std::move(rows))) {}
    template <class Row>
    RowList(std::shared_ptr<const std::vector<Row>> rows) : type_(typeid(Row)) {
        std::vector<const void*> places;
        places.reserve(rows->size());
        for (const Row& row : *rows)
            places.push_back(&row);
        all_ = rows_ = std::make_shared<const std::vector<const void*>>(std::move(places));
        records_ = std::move(rows);
    }

    /// Records of their own: those that a newer list shares with this one needn't be measured again.
    template <class Row>
    RowList(std::vector<std::shared_ptr<const Row>> rows) : type_(typeid(Row)) {
        std::vector<const void*> places;
        places.reserve(rows.size());
        for (const auto& row : rows)
            places.push_back(row.get());
        all_ = rows_ = std::make_shared<const std::vector<const void*>>(std::move(places));
        records_ = std::make_shared<const std::vector<std::shared_ptr<const Row>>>(std::move(rows));
    }

    int size() const { return rows_ ? static_cast<int>(rows_->size()) : 0; }
    bool isEmpty() const { return size() == 0; }
    const void* operator[](int place) const { return (*rows_)[static_cast<size_t>(place)]; }
    template <class Row>
    const Row& at(int place) const {
        return *static_cast<const Row*>((*this)[place]);
    }
    const void* const* begin() const { return rows_ ? rows_->data() : nullptr; }
    const void* const* end() const { return begin() + size(); }
    std::type_index rowType() const { return type_; }

    /// Those that pass, in their order.
    template <class Passes>
    RowList kept(const Passes& passes) const {
        RowList result = *this;
        std::vector<const void*> rows;
        for (const void* row : *this) {
            if (passes(row)) rows.push_back(row);
        }
        result.rows_ = std::make_shared<const std::vector<const void*>>(std::move(rows));
        return result;
    }
    /// The same records in another order.
    RowList replaced(std::vector<const void*> rows) const {
        RowList result = *this;
        result.rows_ = std::make_shared<const std::vector<const void*>>(std::move(rows));
        return result;
    }
    /// Those that don't pass first, then the others; the order within both stays.
    template <class Passes>
    RowList ordered(const Passes& passes) const {
        RowList result = *this;
        std::vector<const void*> rows(begin(), end());
        std::stable_partition(rows.begin(), rows.end(), [&](const void* row) { return !passes(row); });
        result.all_ = result.rows_ = std::make_shared<const std::vector<const void*>>(std::move(rows));
        return result;
    }
    /// With the rows of another list of the same type behind them.
    RowList joined(const RowList& more) const {
        if (isEmpty()) return more;
        RowList result = *this;
        std::vector<const void*> rows(begin(), end());
        rows.insert(rows.end(), more.begin(), more.end());
        result.all_ = result.rows_ = std::make_shared<const std::vector<const void*>>(std::move(rows));
        result.records_ =
            std::make_shared<std::pair<std::shared_ptr<const void>, std::shared_ptr<const void>>>(
                records_, more.records_);
        return result;
    }
    /// The list that this one was made from, by however many steps.
    RowList unfiltered() const {
        RowList result = *this;
        result.rows_ = all_;
        return result;
    }

  private:
    std::shared_ptr<const void> records_;
    std::shared_ptr<const std::vector<const void*>> all_;
    std::shared_ptr<const std::vector<const void*>> rows_;
    std::type_index type_ = typeid(void);
};

}  // namespace zeq

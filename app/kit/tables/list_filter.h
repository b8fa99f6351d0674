#pragma once

#include <QMap>

#include "app/core/date_range.h"
#include "app/core/observable.h"
#include "app/kit/tables/list_column.h"

namespace zeq {

enum class NumberOperator { equal, less, more, between };
struct NumberOperatorName {
    NumberOperator value;
    const char* key;
    QString symbol;
    QString name;
};
const std::array<NumberOperatorName, 4>& numberOperators();
QString symbolOf(NumberOperator value);

/// The filter of a number column. Its values are what was typed; it counts when the first is a number.
struct NumberRule {
    NumberOperator comparison = NumberOperator::equal;
    QString first = {};
    QString second = {};

    bool counts() const;
    bool operator==(const NumberRule&) const = default;
};

/// Takes "1 500 ₮", "12,5" and "15%"; a comma is a decimal point.
std::optional<double> parseFilterNumber(const QString& text);

/// What a person filters a list by, column by column. Everything that shows it watches it.
class ListFilterState : public Watchable {
  public:
    QString textFilter(const QString& column) const { return texts_.value(column); }
    std::optional<QString> selectedValue(const QString& column) const;
    NumberRule columnFilter(const QString& column) const { return numbers_.value(column); }
    std::optional<DateRange> selectionFor(const QString& column) const;
    bool isActive() const;
    bool columnHasFilter(const QString& column) const;

    void setTextFilter(const QString& column, const QString& text);
    /// None: every value.
    void setSelectedValue(const QString& column, const std::optional<QString>& value);
    void setNumberRule(const QString& column, const NumberRule& rule);
    void setDateRange(const QString& column, const std::optional<DateRange>& range);
    void clearColumnFilter(const ListColumn& column);
    void clearAllFilters();

  private:
    QMap<QString, QString> texts_;
    QMap<QString, QString> values_;
    QMap<QString, NumberRule> numbers_;
    QMap<QString, DateRange> dates_;
};

/// The rows that pass the filters of all columns, but for the one with the key `except`.
RowList applyListFilters(const ListFilterState& state, const std::vector<ListColumn>& columns,
                         const RowList& rows, const QString& except = {});

/// By the column's numbers, times or texts. Rows without any stand last.
RowList orderedRows(const RowList& rows, const ListColumn& column, bool isDescending);

/// The value of "Бүгд": it takes the filter away.
QString everyValue();
/// What a `list` column offers; first "Бүгд".
std::vector<PickerOption> choiceOptions(const ListColumn& column, const RowList& rows,
                                        const QString& keyPrefix);
/// The same, each with the number of rows that it would leave: "Бүгд (24)".
std::vector<PickerOption> choiceOptionsWithCounts(const ListFilterState& state,
                                                  const std::vector<ListColumn>& columns,
                                                  const ListColumn& column, const RowList& rows,
                                                  const QString& keyPrefix);

/// The column's filter in a few words, for its chip.
QString filterChipLabel(const ListFilterState& state, const ListColumn& column);

}  // namespace zeq

#pragma once

#include <variant>

#include "app/kit/tables/data_table_view.h"

namespace zeq {

/// A figure of a report: its text, and the number that totals are made of.
struct ReportCell {
    QString text;
    /// None where the text is "—".
    std::optional<double> value = {};
    /// Given: the text stands on a ground of this tone.
    std::optional<TextTone> tone = {};
    std::function<QString(double)> totalText = {};
};
using ReportValue = std::variant<QString, ReportCell>;

struct ReportColumn {
    QString title;
    ColumnAggregate aggregate = ColumnAggregate::empty;
    bool isNumeric = false;
};

/// A table as reports describe theirs: titles, and rows of one value for each. A row's key is its place in
/// `rows`, whatever is filtered.
struct ReportTable {
    /// The report's key and "-table".
    QString name;
    std::vector<ReportColumn> columns;
    std::vector<std::vector<ReportValue>> rows;
    QString emptyText = {};
    bool hasFilters = true;
    std::function<void(int row)> pressed = {};
    std::function<bool(int row)> isMarked = {};
};

DataTableView* reportTable(ReportTable table);

}  // namespace zeq

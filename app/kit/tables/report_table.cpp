/*
 * Turns a report's description into a table view. Each row becomes a record that carries its place
 * in the description, and each title becomes a column whose functions read the record's value at
 * that column's index. Row lengths are checked first, because the steps after that index the
 * values without a check.
 */
#include "app/kit/tables/report_table.h"

#include "app/core/literals.h"

namespace zeq {

namespace {

struct ReportRow {
    int place;
    std::vector<ReportValue> values;
};

// Only a figure with a tone becomes a badge. A dash without one gets the default of toneTextCell,
// whether it came as a string or as a figure.
TextCell reportValueCell(const ReportValue& value) {
    const auto* figure = std::get_if<ReportCell>(&value);
    const QString text = figure ? figure->text : std::get<QString>(value);
    if (figure && figure->tone) return {.text = text, .tone = *figure->tone, .badge = true};
    return text == u"—"_s ? toneTextCell({}) : TextCell{.text = text};
}

// None for a string, and for a dash even if its figure holds a value.
std::optional<double> numberOf(const ReportValue& value) {
    const auto* figure = std::get_if<ReportCell>(&value);
    return figure && figure->text != u"—"_s ? figure->value : std::nullopt;
}

// The first figure in the column decides for the whole column; with strings alone the result is
// empty.
std::function<QString(double)> totalTextOf(const ReportTable& table, size_t column) {
    for (const auto& row : table.rows) {
        if (const auto* figure = std::get_if<ReportCell>(&row[column])) return figure->totalText;
    }
    return {};
}

std::vector<ListColumn> columnsOf(const ReportTable& table) {
    std::vector<ListColumn> columns;
    for (size_t i = 0; i < table.columns.size(); ++i) {
        const ReportColumn& described = table.columns[i];
        ListColumn column{.key = QString::number(i),
                          .label = described.title,
                          .cell = [i](const ReportRow& row) { return reportValueCell(row.values[i]); },
                          .aggregate = described.aggregate};
        if (described.isNumeric) {
            column.number = [i](const ReportRow& row) { return numberOf(row.values[i]); };
            column.totalText = totalTextOf(table, i);
        }
        columns.push_back(std::move(column));
    }
    return columns;
}

}  // namespace

DataTableView* reportTable(ReportTable table) {
    for (const auto& row : table.rows) {
        if (row.size() != table.columns.size())
            throw Failure(FailureKind::argument, u"show "_s + table.name,
                          u"a row has not one value a column"_s);
    }
    // columnsOf looks through the rows for their total texts, so it must run before the loop below
    // moves the values out.
    auto* view = new DataTableView(table.name, columnsOf(table),
                                   [](const ReportRow& row) { return QString::number(row.place); });
    std::vector<ReportRow> rows;
    // The size is read before the row is added, so places run 0, 1, 2 and match the description.
    for (auto& values : table.rows)
        rows.push_back({static_cast<int>(rows.size()), std::move(values)});
    view->setRows(RowList(std::move(rows)));
    view->setEmptyText(table.emptyText);
    if (table.hasFilters) view->setFilters(std::make_shared<ListFilterState>());
    if (table.pressed)
        view->whenRowPressed([press = table.pressed](const ReportRow& row) { press(row.place); });
    if (table.isMarked)
        view->markRows([test = table.isMarked](const ReportRow& row) { return test(row.place); });
    return view;
}

}  // namespace zeq

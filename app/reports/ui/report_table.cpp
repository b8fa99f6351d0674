#include "app/reports/ui/report_table.h"

#include "app/core/literals.h"

namespace zeq {

namespace {

TextCell textCellOf(const ReportCell& cell) {
    if (cell.tone != Tone::none) return badgeCell(cell.text, cell.tone);
    return cell.text == u"—"_s ? toneTextCell({}) : TextCell{.text = cell.text};
}

std::vector<ListColumn> columnsOf(const ReportTable& table) {
    std::vector<ListColumn> columns;
    for (size_t i = 0; i < table.columns.size(); ++i) {
        const ReportColumn& described = table.columns[i];
        ListColumn column{.key = QString::number(i),
                          .label = described.title,
                          .cell = [i](const ReportTableRow& row) { return textCellOf(row.cells[i]); },
                          .totalText = described.totalText,
                          .aggregate = described.aggregate,
                          .giveWay = described.giveWay,
                          .growth = i == 0                ? 4
                                    : described.isNumeric ? 2
                                                          : 3,
                          .endsNarrowRows = described.endsNarrowRows,
                          .isNamed = described.isNamed};
        if (described.isNumeric)
            column.number = [i](const ReportTableRow& row) { return row.cells[i].value; };
        columns.push_back(std::move(column));
    }
    return columns;
}

}  // namespace

DataTableView* reportTable(const ReportTable& table, std::function<void(const QString& key)> pressed) {
    auto* view =
        new DataTableView(table.name, columnsOf(table), [](const ReportTableRow& row) { return row.key; });
    if (table.hasFilters) view->setFilters(std::make_shared<ListFilterState>());
    if (pressed)
        view->whenRowPressed([pressed = std::move(pressed)](const ReportTableRow& row) { pressed(row.key); });
    fillReportTable(view, table);
    return view;
}

void fillReportTable(DataTableView* view, const ReportTable& table) {
    const auto isWrong = [&](const ReportTableRow& row) { return row.cells.size() != table.columns.size(); };
    if (std::ranges::any_of(table.rows, isWrong))
        throw Failure(FailureKind::argument, u"show "_s + table.name, u"a row has not one value a column"_s);
    view->setRows(RowList(table.rows.shared()));
    view->setEmptyText(table.emptyText);
    if (!table.keys.empty())
        view->markRows([chosen = table.chosen](const ReportTableRow& row) { return row.key == chosen; });
}

}  // namespace zeq

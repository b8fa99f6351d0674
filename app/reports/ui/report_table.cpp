/*
 * Builds a DataTableView once, with its columns, filters and press, and fills it through
 * fillReportTable(), so that later rows can be put into the same view.
 */
#include "app/reports/ui/report_table.h"

namespace zeq {

DataTableView* reportTable(const ReportTable& table, std::function<void(const QString& key)> pressed) {
    auto* view =
        new DataTableView(table.name, table.columns, [](const ReportTableRow& row) { return row.key; });
    if (table.hasFilters) view->setFilters(std::make_shared<ListFilterState>());
    if (pressed)
        view->whenRowPressed([pressed = std::move(pressed)](const ReportTableRow& row) { pressed(row.key); });
    fillReportTable(view, table);
    return view;
}

void fillReportTable(DataTableView* view, const ReportTable& table) {
    view->setRows(RowList(table.rows.shared()));
    view->setEmptyText(table.emptyText);
    // The chosen key is copied into the test, so it doesn't depend on the table afterwards.
    if (!table.keys.empty())
        view->markRows([chosen = table.chosen](const ReportTableRow& row) { return row.key == chosen; });
}

}  // namespace zeq

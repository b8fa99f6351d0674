#pragma once

#include "app/kit/tables/data_table_view.h"
#include "app/reports/report_values.h"

namespace zeq {

/// The view of a report's table. A press gives the key of the row; without a call rows can't be pressed.
DataTableView* reportTable(const ReportTable& table, std::function<void(const QString& key)> pressed = {});
/// Shows other rows below the same columns.
void fillReportTable(DataTableView* view, const ReportTable& table);

}  // namespace zeq

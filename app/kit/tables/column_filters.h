#pragma once

#include "app/kit/tables/table_model.h"

namespace zeq {

/// Where filter controls stand: low ones in the head of a wide table, ordinary ones in the filter sheet.
enum class FilterPlace { head, sheet };

/// The control that edits one column's filter. It follows the filter when that changes elsewhere. `model`
/// outlives it.
QWidget* buildColumnFilterControl(const TableModel& model, const ListColumn& column, FilterPlace place);

}  // namespace zeq

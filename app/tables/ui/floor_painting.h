#pragma once

#include "app/kit/look/canvas.h"
#include "app/tables/floor_facts.h"
#include "app/tables/ui/plan_painters.h"

namespace zeq {

/// The colours of a table in this state.
DashedOutlineStyle floorStatusStyle(const AppTheme& theme, TableStatus status);

/// What stands on a table of the plan.
struct TableFace {
    QString name;
    bool isRound = false;
    QStringList lines = {};
    QString total = {};
    QString waiter = {};
    /// How large the plan is drawn. On small tables only number and sum can be read.
    double scale = 1;
};
/// The table with its texts, in the plan's units.
void paintTable(Canvas& canvas, QRectF place, const TableFace& face, const DashedOutlineStyle& style);

}  // namespace zeq

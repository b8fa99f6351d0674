/*
 * Maps drawer days and the cash moves within them to two tables. A move names its day through
 * day_id, and both rows carry the registration as well, so a move has to be written with the same
 * registration as its day for filters on either to agree.
 */
#include "app/database/rows/drawer.h"

#include "app/database/table.h"

namespace zeq {

// The defaults mix two kinds of SQL literal: opening_cash gets the number 0, while branch_id and
// opened_by get '' with its own quotes, an empty string. closed_at and close have no default.
template <>
const Table& tableOf<LocalDrawerDayRow>() {
    using Row = LocalDrawerDayRow;
    static const Table table("local_drawer_days", {"id"},
                             {
                                 {"id", &Row::id},
                                 {"registration", &Row::registration},
                                 {"branch_id", &Row::branchId, "''"},
                                 {"business_date", &Row::businessDate},
                                 {"opened_at", &Row::openedAt},
                                 {"opening_cash", &Row::openingCash, "0"},
                                 {"opened_by", &Row::openedBy, "''"},
                                 {"closed_at", &Row::closedAt},
                                 {"close", &Row::close},
                             });
    return table;
}

template <>
const Table& tableOf<LocalDrawerMoveRow>() {
    using Row = LocalDrawerMoveRow;
    static const Table table("local_drawer_moves", {"id"},
                             {
                                 {"id", &Row::id},
                                 {"registration", &Row::registration},
                                 {"day_id", &Row::dayId},
                                 {"at", &Row::at},
                                 {"amount", &Row::amount},
                                 {"reason", &Row::reason},
                                 {"moved_by", &Row::movedBy, "''"},
                             });
    return table;
}

}  // namespace zeq

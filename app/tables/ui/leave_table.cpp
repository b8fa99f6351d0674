/*
 * Writes LeaveTableChange to the host only after the question about unsent kitchen lines gives a
 * yes.
 */
#include "app/tables/ui/leave_table.h"

#include "app/kitchen/ui/unsent_lines.h"
#include "app/tables/tables.h"

namespace zeq {

Task<> leaveCurrentTable(const QWidget* from, const Host& host) {
    const bool mayLeave = co_await confirmUnsentKitchenLines(from, host);
    if (mayLeave) host.write(LeaveTableChange());
}

}  // namespace zeq

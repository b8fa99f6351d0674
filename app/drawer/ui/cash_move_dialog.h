#pragma once

#include "app/core/task.h"
#include "app/drawer/drawer_day.h"

class QWidget;

namespace zeq {

struct CashMoveResult {
    /// Below 0: taken out.
    Tugriks amount;
    DrawerMoveReason reason;
    QString note;
};

/// Asks what is put into the drawer or taken out of it. None: nothing.
Task<std::optional<CashMoveResult>> askCashMove(const QWidget* from, bool takesOut);

}  // namespace zeq

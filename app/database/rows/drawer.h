#pragma once

#include <QString>
#include <optional>

#include "app/core/clock.h"
#include "app/core/values.h"

namespace zeq {

/// A business day of the cash drawer.
struct LocalDrawerDayRow {
    QString id;
    QString registration;
    QString branchId;
    QString businessDate;
    std::optional<Instant> openedAt;
    Tugriks openingCash;
    QString openedBy;
    std::optional<Instant> closedAt;
    std::optional<QString> close;
    bool operator==(const LocalDrawerDayRow&) const = default;
};

/// Cash put in or taken out during a day.
struct LocalDrawerMoveRow {
    QString id;
    QString registration;
    QString dayId;
    Instant at;
    Tugriks amount;
    QString reason;
    QString movedBy;
    bool operator==(const LocalDrawerMoveRow&) const = default;
};

}  // namespace zeq

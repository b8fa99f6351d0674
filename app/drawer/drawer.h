#pragma once

#include "app/core/date_range.h"
#include "app/core/error.h"
#include "app/core/host.h"
#include "app/core/observable.h"
#include "app/core/values.h"
#include "app/database/table_changes.h"
#include "app/sale/business_day.h"
#include "app/server/staff_access.h"
#include "platform/raw_printers.h"

namespace zeq {

/// Who may open and close the day.
bool mayCloseDrawerDay(const StaffAccess& person);

/// Cash of a deposit that comes into the drawer, or leaves it (below 0), whoever takes it. 0 only notes what
/// became of a deposit. Cash is refused while no day is open.
struct MoveDepositCashChange : HostChange<std::optional<Refusal>> {
    /// Of the move.
    QString id;
    Tugriks amount;
    /// Whose deposit it is.
    QString note;
    /// The card terminal took it: the drawer only notes it.
    bool byCard = false;
};
/// The cash of this move never came in after all.
struct ForgetDepositCashChange : HostChange<> {
    QString id;
};

/// A closed day as reports list it.
struct ClosedDaySummary {
    /// "Карт", and what came in that way.
    struct Tender {
        QString label;
        Tugriks amount;
        bool operator==(const Tender&) const = default;
    };

    QString id;
    QDate businessDate;
    std::optional<Instant> openedAt;
    Instant closedAt;
    QString closedBy;
    Tugriks openingCash;
    /// Of sales and repaid debts, less what refunds gave back.
    Tugriks netCash;
    Tugriks cashIn, cashOut;
    Tugriks expected, counted;
    Tugriks totalSales, refunds;
    std::vector<Tender> tenders;
    bool operator==(const ClosedDaySummary&) const = default;
};
/// Those of these days that are closed, the latest first.
struct ClosedDaysQuery : HostQuery<std::vector<ClosedDaySummary>> {
    DateRange days;
};
/// Tells when there may be another one.
struct ClosedDayChangesQuery : HostQuery<const TableChanges&> {};

/// Prints a closed day's paper again.
struct PrintDrawerDayCommand : HostCommand<std::optional<PrintProblem>> {
    QString dayId;
};

}  // namespace zeq

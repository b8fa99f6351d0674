#pragma once

#include "app/checkout/payment.h"
#include "app/checkout/sale_return.h"
#include "app/drawer/drawer_store.h"
#include "app/members/loan_entry.h"

namespace zeq {

/// Since when sales count where no close has left its mark: from the last one, or the first midnight of the
/// day.
Instant drawerTotalsStart(const DrawerState& state, Instant now);

/// What a day's figures are made of.
struct DrawerBooks {
    /// How each sale was paid.
    std::vector<std::vector<PaymentTender>> sales;
    std::vector<SaleReturnRecord> returns;
    std::vector<LoanEntry> credit;
    std::vector<DrawerCashMove> moves;
    std::vector<PaymentMethod> methods;
    std::vector<UnreadEntry> unread = {};
};
DrawerDayTotals drawerDayTotals(const DrawerBooks& books);

/// All that has been kept by now.
DrawerMark readDrawerMark(Database& database);
/// What the day begins behind.
DrawerMark beginningMark(Database& database, const DrawerState& state);
/// The figures of what was kept since the last close.
DrawerDayTotals readDrawerDayTotals(Database& database, const DrawerState& state);

}  // namespace zeq

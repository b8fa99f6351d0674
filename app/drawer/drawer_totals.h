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
/// `earlier`: what other books of the day came to.
DrawerDayTotals drawerDayTotals(const DrawerBooks& books, DrawerDayTotals earlier = {});

void countMove(DrawerDayTotals& totals, const DrawerCashMove& move);

/// All that has been kept by now.
DrawerMark readDrawerMark(Database& database);
/// What the day begins behind.
DrawerMark beginningMark(Database& database, const DrawerState& state);

/// The figures of what was kept since the last close. Each sale is read once, however long the day is.
class DrawerCount {
  public:
    DrawerDayTotals read(Database& database, const DrawerState& state);

  private:
    DrawerDayTotals readSales(Database& database, const QString& markedSale);

    /// The business and the sale behind which it was counted, the last sale that was, and what they came to.
    QStringList beginning_;
    QString lastSale_;
    DrawerDayTotals sold_;
};

}  // namespace zeq

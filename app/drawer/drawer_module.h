#pragma once

#include "app/drawer/day_close_form.h"
#include "app/drawer/day_close_paper.h"
#include "app/drawer/drawer.h"
#include "app/drawer/drawer_totals.h"
#include "app/printing/printing.h"

namespace zeq {

/// This till's cash drawer: opens its day, notes cash that is moved, closes the day and prints its paper.
class DrawerModule {
  public:
    /// `shopName`: how this PC calls the shop; empty: as its branch.
    DrawerModule(Database& database, Host& host, const Observable<QString>& shopName);

    TillModule module();
    const Live<DrawerState>& state() const { return state_; }
    /// What came in since the last close.
    const Live<DrawerDayTotals>& totals() const { return totals_; }

    /// Whether whoever is signed in may open and close the day, and move its cash.
    bool mayCloseDay() const;
    // In that person's name.
    /// Nothing happens while one is open.
    void openDay(Tugriks openingCash);
    /// Below 0: taken out. Nothing happens without an open day.
    void moveCash(Tugriks amount, DrawerMoveReason reason, const QString& note);
    /// What was counted so far; the till may lock meanwhile. Closing the day empties it.
    DayCloseForm& closeForm() { return closeForm_; }
    /// The day as it stands, with what was counted.
    DrawerDayClose closeOf(const DayCloseForm& form) const;
    /// Why it isn't closed; none: it is.
    std::optional<Refusal> closeDay(const DrawerDayClose& close);

    /// The ways to pay that stand with the day's figures: one that is switched off only where something came
    /// by it.
    std::vector<SalesPart> waysOf(const DrawerDayTotals& totals) const;
    DayClosePrint printOf(const DrawerDayClose& close) const;
    Task<PrintAnswer> print(DrawerDayClose close);

  private:
    void requireDayRight() const;
    std::optional<Refusal> moveDeposit(const MoveDepositCashChange& change);
    void forgetDeposit(const QString& id);
    const Observable<bool>& dayOpen();
    std::vector<ClosedDaySummary> closedDays(const DateRange& days) const;
    Task<PrintAnswer> printDay(PrintDrawerDayCommand command);
    QString personName() const;

    Database& database_;
    Host& host_;
    const Observable<QString>& shopName_;
    DayCloseForm closeForm_;
    Live<DrawerState> state_;
    DrawerCount count_;
    Live<DrawerDayTotals> totals_;
    TableChanges dayChanges_;
    // Made when somebody asks: watching reads the database.
    std::optional<Derived<bool>> dayOpen_;
};

}  // namespace zeq

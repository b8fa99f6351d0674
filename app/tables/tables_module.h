#pragma once

#include "app/printing/printing.h"
#include "app/tables/bill_paper.h"
#include "app/tables/dining_table_store.h"
#include "app/tables/plan_view.h"
#include "app/tables/reservation_book.h"

namespace zeq {

/// Somebody who may serve a table.
struct Waiter {
    QString id;
    QString name;
    bool operator==(const Waiter&) const = default;
};

/// The tables of the till's branch, for screens and for all other features. It belongs to the feature "sell".
class TablesModule {
  public:
    /// `api`: the way of the feature "sell".
    TablesModule(Database& database, const Host& host, const ModuleApiClient& api);

    TillModule module();

    OpenTables& open() { return open_; }
    const OpenTables& open() const { return open_; }
    ReservationBook& reservations() { return reservations_; }
    DiningTableStore& store() { return store_; }
    /// On the receipt printer, to its end whoever has gone meanwhile. The table has asked for its bill then.
    Task<PrintAnswer> printBill(QString tableId, BillPaperData bill);
    /// How floor plans were left, while the program runs.
    std::map<QString, PlanView>& planViews() { return planViews_; }
    /// Those of this till's branch, by place.
    std::vector<DiningTable> branchTables() const;
    /// Its guests are none of this till's. Who had booked a table that is gone comes all the same.
    bool isOfAnotherBranch(const QString& tableId) const;
    /// With those whose guests ordered here, whatever the office did to their table meanwhile: they pay here.
    std::vector<DiningTable> floorTables() const;
    /// The names of all staff, by id.
    const Live<std::map<QString, QString>>& staffNames() const { return staffNames_; }
    const Live<std::vector<Waiter>>& waiters() const { return waiters_; }
    /// Empty: nobody knows the name.
    QString staffName(const QString& staffId) const;
    /// Of today's waiter, else of who opened the table; empty: there is none.
    QString waiterOf(const QString& tableId) const;

  private:
    Task<> tidyUp();
    Task<PrintAnswer> printAndMark(QString tableId, BillPaperData bill);

    Database& database_;
    const Host& host_;
    OpenTables open_;
    ReservationBook reservations_;
    DiningTableStore store_;
    std::map<QString, PlanView> planViews_;
    Live<std::map<QString, QString>> staffNames_;
    Live<std::vector<Waiter>> waiters_;
    Flows flows_;
};

}  // namespace zeq

#pragma once

#include "app/core/host.h"
#include "app/database/live.h"
#include "app/sale/sale.h"
#include "app/tables/dining_table.h"
#include "app/tables/table_error.h"
#include "app/tables/table_operations.h"
#include "app/tables/table_orders.h"
#include "app/tables/tables.h"

namespace zeq {

/// None: it is done.
using TableResult = std::optional<TableError>;

/// The table that this till works on, and all that a waiter does with tables. The current table is the one
/// that the current order names: once that order is paid or reset, there is none.
class OpenTables {
  public:
    OpenTables(Database& database, const Host& host);

    const Live<TablesState>& state() const { return state_; }
    /// Of all branches, by place.
    const Live<std::vector<DiningTable>>& tables() const { return tables_; }
    const Observable<std::optional<CurrentTable>>& current() const { return current_; }
    void showBill(bool shown);

    TableResult open(QString tableId, std::optional<int> guests = {});
    /// Without a line the till doesn't hear that another one's guests have left: the waiter sees it. The
    /// server hears of it once it says the same.
    TableResult openAsSeen(QString tableId);
    /// The other till is dead, and its guests still sit there: they pay here for what they had. All tills
    /// hear of it, that one too once it is back.
    TableResult takeOver(QString tableId);
    /// What the server refused of that goes again.
    void tellTakeoversAgain();
    /// What another till has done with the guests of an order that is kept here: they may have paid already.
    /// None: nothing that this till has heard of.
    std::optional<Takeover> endedElsewhere(const QString& tableId) const;
    /// Since when this till can't have heard of that; none: it would have.
    std::optional<Instant> deafSince(const QString& tableId) const;
    Task<std::optional<PaidTwiceDoubt>> doubtPaidTwice();
    /// What another till took from the current table's guests, what they owe here, and what it can't have
    /// known of.
    QString billsOfCurrent() const;
    /// Why no table can be opened just now. An order of the counter waits there meanwhile, unless somebody
    /// has given money for it.
    TableResult refusal() const;
    /// For guests who reserved the table: `seat` holds it in place of a claim.
    TableResult openSeated(const QString& tableId, const std::function<void()>& seat);
    /// Puts the order back under its table. Without an order a table is given free, unless its guests were
    /// counted: they sit there.
    void leave();
    /// The guests of a table without an order have gone.
    void free(const QString& tableId);
    void park();
    /// The whole order goes to a free table, and stays where the guests sit whatever the server says.
    TableResult moveTo(const QString& tableId);
    /// The other table's order comes to the current one.
    TableResult merge(const QString& tableId);
    TableResult moveLine(const QString& productId, Thousandths quantity, const QString& tableId);

    // The server takes these two from the till that holds the table; elsewhere nothing happens.
    void setGuests(const QString& tableId, int guests);
    void setBillRequested(const QString& tableId, bool requested);

    void markCleaned(const QString& tableId);
    void assignStaff(const QString& tableId, const std::optional<QString>& staffId);

    /// In the transaction that keeps the sale.
    void releasePaid(const QString& tableId, Tugriks paid);
    /// Gives free what is held here for nobody: a claim that the server took after its guests had left, or
    /// that a power cut left behind. Guests who were counted sit there without an order, too.
    void releaseForgotten();
    /// Whoever ordered here sits there, also when another till was faster with the table: once its guests
    /// have gone, it is taken for those who stayed.
    void claimUnheld();
    /// Guests sit where they were taken, also when a colleague had moved their booking to another table.
    void followSeated();
    /// Two hosts may send their guests to one table at the same moment.
    void noticeLost();
    /// The table that another till was faster with, though guests were counted or are served here.
    const Observable<QString>& lost() const { return lost_; }
    void markKitchenSent(const MarkKitchenSentChange& change);

  private:
    SaleOrderController& order() const { return host_.answer(CurrentOrderState{}); }
    const DiningTable* activeTable(const QString& tableId) const;
    TableResult openFree(const QString& tableId, std::optional<int> guests);
    /// Whatever this till sells just now goes to its place.
    void clearOrder();
    /// `known`: whom the guests know already. Else it is the table's waiter, or who is signed in.
    std::optional<QString> staffFor(const QString& tableId, const std::optional<QString>& known = {}) const;
    void makeCurrent(const QString& tableId, TableOrderEntry entry);
    void leaveCurrent();
    void giveFree(const QString& tableId, ReleaseReason reason);
    void endTakeovers(const QString& tableId, ReleaseReason reason);
    /// Guests who had more than their own till had told, or less.
    void correctPaid(const std::vector<Takeover>& taken, Tugriks paid);
    /// Whoever was taken from another till pays where he sits then.
    void moveTakeovers(const QString& from, const QString& tableId);
    void beginTakeover(const QString& tableId, bool haveLeft);
    void followOrder();
    void claim(Instant at, const QString& tableId, std::optional<int> guests,
               const std::optional<QString>& staffId = {});
    /// `reservationId`: whose guests they are; empty: they hadn't reserved.
    void seatAgain(Instant at, const QString& tableId, std::optional<int> guests,
                   const QString& reservationId);
    void tellLost(const QString& tableId);
    Task<> push();
    /// Should this till break, another one reads the guests' order.
    void tellSoon();

    Database& database_;
    const Host& host_;
    Live<std::vector<DiningTable>> tables_;
    /// Without the orders, which change with each dish.
    Live<TablesState> floor_;
    Live<TablesState> state_;
    TableOrders orders_;
    Observable<std::optional<CurrentTable>> current_;
    Instant openedAt_;
    /// Begun with the second: the database keeps no parts of it, and compares with this.
    const Instant startedAt_ = std::chrono::floor<std::chrono::seconds>(now());
    Observable<QString> lost_;
    Instant lostUntil_ = now();
    /// The refusals that somebody has been told of, or that needed nobody.
    std::set<qint64> noticed_;
    Watch orderWatch_;
    Alarm telling_;
    Flows flows_;
};

}  // namespace zeq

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
    /// Another till's guests order or pay here, whether it works or not. All tills hear of it.
    TableResult takeOver(QString tableId);
    /// What the server refused of that goes again.
    void tellTakeoversAgain();
    /// What another till has done with the guests of an order that is kept here: they may have paid already.
    /// None: nothing that this till has heard of.
    std::optional<Takeover> endedElsewhere(const QString& tableId) const;
    /// What is still to be paid at the table, whichever till serves it; none: nobody ordered anything.
    std::optional<Tugriks> owed(const QString& tableId) const;
    /// The order of a table that another till holds, with what was done to it elsewhere. None: it has none.
    std::optional<SaleOrder> orderElsewhere(const QString& tableId) const;
    /// Since when this till can't have heard of that; none: it would have.
    std::optional<Instant> deafSince(const QString& tableId) const;
    /// `isPaid`: the money is there, and the order stays as it is.
    Task<std::optional<PaidTwiceDoubt>> doubtPaidTwice(bool isPaid = false);
    /// What another till took from the current table's guests, what they owe here, and what it can't have
    /// known of.
    QString billsOfCurrent() const;
    /// Another till took dishes of an order along that is kept here, and neither kitchen has them as far as
    /// this one knows.
    bool mayBeSentElsewhere(const QString& tableId) const;
    /// What another till did a moment ago, if it serves the current table as well.
    Task<> hearOfCurrent();
    /// Why no table can be opened just now. An order of the counter waits there meanwhile, unless somebody
    /// has given money for it.
    TableResult refusal() const;
    /// For guests who reserved the table: `seat` holds it in place of a claim.
    TableResult openSeated(const QString& tableId, const std::function<void()>& seat);
    /// Puts the order back under its table. Without an order a table is given free, unless its guests were
    /// counted: they sit there.
    void leave();
    /// The guests of a table without an order have gone. `isSettled`: they had one, and nobody owes it any
    /// more.
    void free(const QString& tableId, bool isSettled = false);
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
    /// One order for one table, at whichever till its guests order and pay.
    void shareOrders();
    /// False: the line was known to be away a moment ago.
    void noticeLine(bool isThere) { hasLine_ = isThere; }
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
    /// Whoever was taken from another till pays where he sits then, and who was taken from this one has paid
    /// there, too.
    void moveTakeovers(const QString& from, const QString& tableId);
    void beginTakeover(const QString& tableId, bool haveLeft);
    /// What was paid at other tills of an order that is kept here, and what is left of it.
    struct PaidElsewhere {
        SaleOrder rest;
        std::vector<OrderChange> changes;
        /// Taken from a till whose guests had paid there.
        std::vector<TakenOrder> over;
    };
    std::optional<PaidElsewhere> paidElsewhere(const QString& tableId) const;
    /// As the others told it.
    std::optional<PaidElsewhere> paidDishes(const QString& tableId) const;
    /// Tills of earlier releases tell what they took, and of no dish.
    bool isSumPaid(const QString& tableId) const;
    /// Whether the others can't have known the whole order when it was paid.
    bool wasSilent(const QString& tableId, const std::vector<OrderChange>& changes) const;
    /// `paid`: the payments that count already.
    std::optional<SaleOrder> toldOrder(const QString& tableId, const QStringList& paid) const;
    bool isCurrent(const QString& tableId) const;
    /// Nothing may change under a payment but what it is told before it begins.
    bool isBeingPaid(const QString& tableId) const;
    void shareOrder(const QString& tableId, bool isPaying);
    void takeChanges(const QString& tableId);
    void followTaken(const TakenOrder& taken);
    void settlePaid(const QString& tableId, bool isPaying);
    /// What was settled is over for all tills, and the rest belongs to another opening of the table.
    void openAnew(const QString& tableId, ReleaseReason reason);
    void giveUpLeft(const TakenOrder& taken);
    /// What was done here to another till's order. `isLeft`: whatever the kitchen has of it.
    void tellChanges(const QString& tableId, bool isLeft);
    void tellPaid(const QString& tableId);
    /// They are in the order already, whoever serves it now.
    void forgetTold(const QString& stateId);
    /// What was told to a till whose guests had just paid is owed here.
    void seatLeftovers();
    void changeOrder(const QString& tableId, TableOrderEntry entry);
    void followOrder();
    void claim(Instant at, const QString& tableId, std::optional<int> guests,
               const std::optional<QString>& staffId = {});
    /// `reservationId`: whose guests they are; empty: they hadn't reserved.
    void seatAgain(Instant at, const QString& tableId, std::optional<int> guests,
                   const QString& reservationId);
    void tellLost(const QString& tableId);
    Task<> push();
    /// Should this till break, another one reads the guests' order.
    void tellSoon(milliseconds delay = 1s);
    /// Of an order that is kept here: what the kitchen has.
    Tugriks servedDue(const QString& tableId) const;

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
    bool hasLine_ = true;
    /// The refusals that somebody has been told of, or that needed nobody.
    std::set<qint64> noticed_;
    Watch orderWatch_;
    Alarm telling_;
    Flows flows_;
};

}  // namespace zeq

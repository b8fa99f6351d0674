#pragma once

#include <QDate>
#include <map>

#include "app/database/database.h"
#include "app/database/rows/dining_tables.h"
#include "app/sale/parked_orders.h"
#include "app/tables/order_changes.h"
#include "app/tables/takeovers.h"

namespace zeq {

/// Who holds a table, from its opening to its release.
struct TableOccupancy {
    /// The till.
    QString deviceId;
    QString deviceName;
    std::optional<QString> staffId;
    Instant openedAt;
    std::optional<QString> reservationId;
    std::optional<int> guests;
    std::optional<Instant> billRequestedAt;
    /// The server hasn't heard of it yet.
    bool pending = false;
    /// The server's name for this opening; empty: it hasn't told it yet.
    QString stateId = {};
    bool operator==(const TableOccupancy&) const = default;
};

/// A table's order as the till that serves it last told the server.
struct RemoteTableOrder {
    QString deviceId;
    QString deviceName;
    /// As the server has them: few of them are ever looked at.
    QString text;
    Tugriks total;
    bool operator==(const RemoteTableOrder&) const = default;

    std::vector<OrderLine> lines() const;
};

/// An order that this till keeps for a table.
struct TableOrderEntry {
    Instant openedAt;
    SaleOrder order;
    bool operator==(const TableOrderEntry&) const = default;
};

/// By table id. An order that didn't change is the same one in the next state.
using TableOrderEntries = std::map<QString, std::shared_ptr<const TableOrderEntry>>;

/// What the server isn't told of guests who came to a table: since when they sit, who seated them.
struct SeatedGuests {
    Instant since;
    std::optional<QString> staffId;
    bool operator==(const SeatedGuests&) const = default;
};

/// What this till took of another one's table, as all tills know it. The order here has it, and what was done
/// to it here since.
struct TakenOrder {
    /// The opening of the table that it was taken from.
    QString stateId;
    QString tableId;
    /// The table where its guests sit by now.
    QString seatedAt;
    SaleOrder order;
    /// Payments at other tills that it knows of, by the ids of their changes, or of the openings that ended
    /// with them.
    QStringList paid;
    bool operator==(const TakenOrder&) const = default;
};

/// All that this till knows of its tables just now; by table id.
struct TablesState {
    /// This till's id.
    QString deviceId;
    std::map<QString, TableOccupancy> occupancies;
    TableOrderEntries orders;
    /// Who had booked, or changed the table before they ordered.
    std::map<QString, SeatedGuests> seated;
    std::map<QString, RemoteTableOrder> remoteOrders;
    /// Since when.
    std::map<QString, Instant> toClean;
    /// Today's waiters, by their ids.
    std::map<QString, QString> waiters;
    std::vector<Takeover> takeovers;
    /// Oldest first.
    std::vector<OrderChange> changes;
    std::vector<TakenOrder> taken;
    /// Where part of the guests have paid or moved, the others' opening is another one. By the id of the one
    /// before.
    std::map<QString, QString> renewed;
    bool operator==(const TablesState&) const = default;

    /// Null: nobody holds the table.
    const TableOccupancy* occupancyOf(const QString& tableId) const;
    /// Null: this till has no order for it.
    const TableOrderEntry* orderOf(const QString& tableId) const;
    bool isInUse(const QString& tableId) const { return orderOf(tableId) || occupancyOf(tableId); }
    bool isHeldHere(const QString& tableId) const;
    bool isHeldElsewhere(const QString& tableId) const;
    std::optional<Instant> openedAt(const QString& tableId) const;
    /// Of all tables; none: nobody sits anywhere.
    std::optional<Instant> oldestOpening() const;
    /// Today's waiter, else who opened it or seated its guests.
    std::optional<QString> staffIdOf(const QString& tableId) const;
    /// The order of the other till that holds the table. Null: it is held here, or hasn't sent any.
    const RemoteTableOrder* orderElsewhere(const QString& tableId) const;
    /// The latest of the table's present opening, here or at any other till. Null: nobody told of any.
    const Takeover* takeoverOf(const QString& tableId) const;
    /// What this table's order has of orders that this till took from another one, and that aren't paid yet.
    std::vector<Takeover> takenHere(const QString& tableId) const;
    /// What was done elsewhere to the table's present order and isn't in it yet.
    std::vector<OrderChange> changesOf(const QString& tableId) const;
    /// "Касс 2"
    QString holderName(const QString& tableId) const;
    /// "Касс 2 барьж байна"
    QString heldByText(const QString& tableId) const;
};

/// The server's word with this till's own operations over it; the orders are left out. What another till
/// holds stays so, whatever was done here.
TablesState readTablesState(Database& database, const QString& deviceId, QDate day);

}  // namespace zeq

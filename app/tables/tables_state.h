#pragma once

#include <QDate>
#include <map>
#include <set>

#include "app/database/database.h"
#include "app/database/rows/dining_tables.h"
#include "app/sale/parked_orders.h"

namespace zeq {

/// A till that told nothing of its tables for so long may have broken.
constexpr auto longTableSilence = 10min;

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
    /// Long after its opening: another till took the guests' order and told so by this. In the first minutes
    /// somebody without a line may have cleaned up after the guests before.
    std::optional<Instant> cleanedAt = {};
    /// The server hasn't heard of it yet.
    bool pending = false;
    bool isTaken() const { return cleanedAt && *cleanedAt - openedAt >= longTableSilence; }
    bool operator==(const TableOccupancy&) const = default;
};

/// A table's order as the till that serves it last told the server.
struct RemoteTableOrder {
    QString deviceId;
    QString deviceName;
    std::vector<OrderLine> lines;
    Tugriks total;
    bool operator==(const RemoteTableOrder&) const = default;
};

/// An order that this till keeps for a table.
struct TableOrderEntry {
    Instant openedAt;
    SaleOrder order;
    bool operator==(const TableOrderEntry&) const = default;
};

/// What the server isn't told of guests who came to a table: since when they sit, who seated them.
struct SeatedGuests {
    Instant since;
    std::optional<QString> staffId;
    bool operator==(const SeatedGuests&) const = default;
};

/// How another till held the table whose order was taken from it.
struct TakenOrder {
    QString tableId;
    QString deviceId;
    Instant openedAt;
    bool operator==(const TakenOrder&) const = default;
};

/// Whether the guests of an order that stands open here pay at another till, or have paid there.
enum class PaidElsewhere { soon, already };

/// All that this till knows of its tables just now; by table id.
struct TablesState {
    /// This till's id.
    QString deviceId;
    std::map<QString, TableOccupancy> occupancies;
    std::map<QString, TableOrderEntry> orders;
    /// Who had booked, or changed the table before they ordered.
    std::map<QString, SeatedGuests> seated;
    std::map<QString, TakenOrder> taken;
    std::map<QString, PaidElsewhere> paidElsewhere;
    std::map<QString, RemoteTableOrder> remoteOrders;
    /// When each till last told of any table, by its id.
    std::map<QString, Instant> told;
    std::set<QString> toClean;
    /// Today's waiters, by their ids.
    std::map<QString, QString> waiters;
    std::vector<LocalTableSendRow> sends;
    bool operator==(const TablesState&) const = default;

    /// Null: nobody holds the table.
    const TableOccupancy* occupancyOf(const QString& tableId) const;
    /// Null: this till has no order for it.
    const TableOrderEntry* orderOf(const QString& tableId) const;
    bool isInUse(const QString& tableId) const { return orderOf(tableId) || occupancyOf(tableId); }
    bool isHeldHere(const QString& tableId) const;
    bool isHeldElsewhere(const QString& tableId) const;
    std::optional<Instant> openedAt(const QString& tableId) const;
    /// Today's waiter, else who opened it or seated its guests.
    std::optional<QString> staffIdOf(const QString& tableId) const;
    /// The order of the other till that holds the table. Null: it is held here, hasn't sent any, or a third
    /// till took it.
    const RemoteTableOrder* orderElsewhere(const QString& tableId) const;
    /// Since when the other till that holds the table has told of none; none: a moment ago, or nobody else
    /// holds it.
    std::optional<Instant> silentSince(const QString& tableId, Instant now) const;
    /// "Касс 2 барьж байна"
    QString heldByText(const QString& tableId) const;
};

/// The server's word with this till's own operations over it; the orders are left out. What another till
/// holds stays so, whatever was done here.
TablesState readTablesState(Database& database, const QString& deviceId, QDate day);
/// Of the state's own orders.
std::map<QString, PaidElsewhere> ordersPaidElsewhere(Database& database, const TablesState& state);

}  // namespace zeq

#pragma once

#include "app/database/database.h"
#include "app/printing/kitchen_paper.h"
#include "app/sale/order.h"

namespace zeq {

KitchenTicketLine ticketLineOf(const OrderLine& line, Thousandths quantity);

/// Each station's begin again each day, so that a cook sees when one is missing. The counter's tickets have
/// their orders' numbers.
qint64 nextKitchenTicketNumber(Database& database, const QString& station, Instant at);

/// Before a table's ticket is printed. One that may have come out before keeps its number, and says so.
void numberTableTicket(Database& database, const QString& tableId, KitchenTicket& ticket);
/// Its lines are marked as sent.
void forgetTriedTicket(Database& database, const QString& tableId, const QString& station);
/// It certainly hasn't come out: the next one gets its number.
void takeTicketBack(Database& database, const QString& tableId, const KitchenTicket& ticket);
/// False: nothing is known of one, or it was cancelled.
bool isTicketTried(Database& database, const QString& tableId, const QString& station);
/// With everything that its pages may say.
struct TriedTicket {
    QString station;
    qint64 number = 0;
    std::vector<KitchenTicketLine> lines;
    /// Further pages with them: "№7, №9".
    QString others;
};
std::vector<TriedTicket> readTriedTickets(Database& database, const QString& tableId);

/// What the server hears of a ticket, printed or not.
struct KitchenTicketRecord {
    KitchenTicket ticket;
    bool printed = false;
    QString branchId;
    /// The table's id, or "counter".
    QString source;
    QString staffId;
};
/// Queues it. A ticket without lines or without a station is none.
void recordKitchenTicket(Database& database, const KitchenTicketRecord& record);
/// Whether the station has had its ticket of that name since then.
bool isTicketPrinted(Database& database, const QString& station, const QString& label, Instant since);
/// The table on the page that the station got at that time; empty: this till doesn't know.
QString tableOfTicket(Database& database, const QString& station, Instant at);

/// A ticket that its station hasn't printed, and that no order would send again: it takes something back, or
/// the order is paid. It outlives the program: else a dish is cooked for nobody, or never.
struct OwedTicket {
    QString id;
    /// The table's id, or "counter".
    QString source;
    KitchenTicket ticket;
    bool operator==(const OwedTicket&) const = default;
};
void keepOwedTicket(Database& database, const OwedTicket& owed);
/// Unless it was forgotten meanwhile.
void renewOwedTicket(Database& database, const OwedTicket& owed);
void forgetOwedTicket(Database& database, const QString& id);
/// Of the last twelve hours. The clock may have been wrong, and set since.
std::vector<OwedTicket> readOwedTickets(Database& database);
/// Nobody waits longer than an hour: what is older is cooked only when a person says so.
inline bool isStillAwaited(Instant since) {
    return now() - since < 1h;
}
inline constexpr auto longestOwed = 12h;

/// What one station has still to make, as lines and quantities.
struct StationLines {
    QString station;
    std::vector<std::pair<const OrderLine*, Thousandths>> lines;
};
struct UnsentLines {
    /// In the order of their first lines.
    std::vector<StationLines> stations;
    /// What no kitchen makes.
    StationLines unrouted;
};
struct KitchenStations;
/// Points into `lines`.
UnsentLines groupUnsentLines(const std::vector<OrderLine>& lines, const KitchenStations& stations);

}  // namespace zeq

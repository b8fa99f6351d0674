/*
 * Takes dishes back from the kitchen: works out how much of a line was sent, builds a cancel
 * ticket for the station that has it, and changes the current order. The tickets are made from the
 * lines as they stand before the change, and the change itself goes to sendVoids as a callback
 * along with them. What was taken back is also published as an audit event, even when no ticket is
 * made. cancelRemovedTickets does the same for tickets that may have been printed and that nothing
 * unsent would replace.
 */
#include "app/kitchen/kitchen_voids.h"

#include <algorithm>

#include "app/admin/audit_event.h"
#include "app/core/literals.h"
#include "app/kitchen/order_number_rules.h"
#include "app/sale/order_edits.h"
#include "app/sale/order_line.h"
#include "app/sale/remarks.h"
#include "app/sale/sale.h"
#include "app/tables/tables.h"

namespace zeq {

namespace {

void replaceLine(SaleOrder& order, const OrderLine& line) {
    if (line.quantity <= Thousandths()) {
        removeProductFromOrder(order, line.product.id);
        return;
    }
    for (OrderLine& old : order.lines) {
        if (old.product.id == line.product.id) old = line;
    }
    // The selection goes once nothing of the line is left to send: with 2 ordered and 2 sent it is
    // cleared, with 3 ordered and 2 sent it stays.
    if (order.selectedProductId == line.product.id && line.sentQuantity >= line.quantity)
        order.selectedProductId.reset();
}

void changeQuantity(SaleOrder& order, const QString& productId, Thousandths quantity) {
    if (quantity <= Thousandths()) {
        removeProductFromOrder(order, productId);
    } else {
        setOrderLineQuantity(order, productId, quantity);
    }
}

/// Where the dish is made, also if the office has given it to another station since.
QString stationThatHas(const OrderLine& line, const KitchenStations& stations) {
    // Searches from the latest send backwards and passes over sends without a station. The present
    // routes count only if none is found.
    const auto sent = std::ranges::find_if(line.sends.rbegin(), line.sends.rend(),
                                           [](const KitchenSend& send) { return !send.station.isEmpty(); });
    return sent == line.sends.rend() ? stations.of(line.product) : sent->station;
}

KitchenTicket voidTicket(const KitchenDispatch& dispatch, const QString& tableId, const QString& station,
                         Instant at, const QString& reason) {
    KitchenTicket ticket = dispatch.ticketOf(tableId, station, at);
    ticket.isVoid = true;
    ticket.reason = reason.trimmed();
    return ticket;
}

/// With what the kitchen was told of it, not with what is ordered since.
KitchenTicketLine voidedLineOf(const OrderLine& line, Thousandths voided, std::optional<Instant> at = {},
                               const QString& remark = {}) {
    // The line's own note is replaced by the remark and the note of what was sent. Empty ones are
    // removed first, so that no stray comma is printed.
    KitchenTicketLine told = ticketLineOf(line, voided);
    QStringList notes{remark, sentNote(line, voided, at)};
    notes.removeAll(QString());
    told.note = notes.join(u", "_s);
    return told;
}

/// Guests who have moved stand on their pages with the table of before: there the cook looks for them.
void nameEarlierTables(Database& database, KitchenTicket& ticket, const OrderLine& line, Thousandths voided,
                       std::optional<Instant> at = {}) {
    // The last ones are taken back first.
    for (auto send = line.sends.rbegin(); send != line.sends.rend() && voided > Thousandths(); ++send) {
        // When a time is given, only the sends of that moment are looked at.
        if (at && send->at != *at) continue;
        // Goes back until the quantity is used up. With sends of 2 and then 1, taking back 2 uses
        // the 1 and reaches into the 2, so the tables of both are looked up.
        voided -= send->quantity;
        const QString table = tableOfTicket(database, ticket.station, send->at);
        // Left out are tables that this till doesn't know, the ticket's present table, and those
        // already named.
        if (!table.isEmpty() && table != ticket.tableLabel && !ticket.orderedAt.contains(table))
            ticket.orderedAt << table;
    }
}

/// "Бууз": "2 ш"
std::pair<QString, QString> auditLineOf(const OrderLine& line, Thousandths voided) {
    return {line.product.name, quantityText(voided, line.product.unit)};
}

/// What the kitchen may have cooked already, whether or not a paper tells it.
void noteVoid(Host& host, const QString& tableId, std::vector<std::pair<QString, QString>> lines,
              const QString& reason) {
    // Checked before the reason is added, otherwise an event with nothing but a reason would be
    // published.
    if (lines.empty()) return;
    lines.emplace_back(u"Шалтгаан"_s, reason.trimmed().isEmpty() ? u"—"_s : reason.trimmed());
    const QString table = host.answer(TableNameQuery{{}, tableId}).value_or(QString());
    host.publish(AuditEvent{{}, u"kitchen.voided"_s, table, std::move(lines)});
}

}  // namespace

void voidSentLine(Database& database, Host& host, KitchenDispatch& dispatch, const QString& tableId,
                  VoidSentLineCommand wish) {
    auto& order = host.answer(CurrentOrderState{});
    const OrderLine* found = lineOf(*order, wish.productId);
    if (!found) return;
    // A copy, because the edit below may change or remove the line in the order, and the audit
    // entry still needs it afterwards.
    const OrderLine line = *found;
    // No more can be taken back than was sent: of 3 sent, a wish for 5 gives 3, and a negative
    // wish gives 0 and ends here. The upper bound is kept from going below zero because std::clamp
    // needs its bounds in order.
    const Thousandths voided =
        std::clamp(wish.quantity, Thousandths(), std::max(line.sentQuantity, Thousandths()));
    if (voided.isZero()) return;
    // The station may still be empty after this. Then no ticket is made, but the order is changed
    // and the audit event published all the same.
    if (wish.station.isEmpty()) wish.station = stationThatHas(line, *host.answer(KitchenStationsQuery{}));

    std::vector<KitchenTicket> tickets;
    if (!wish.station.isEmpty()) {
        tickets.push_back(voidTicket(dispatch, tableId, wish.station, now(), wish.reason));
        tickets.back().lines = {voidedLineOf(line, voided, wish.sentAt, wish.remark)};
        nameEarlierTables(database, tickets.back(), line, voided, wish.sentAt);
    }
    // The callback refers to local variables, so it has to run before this function returns.
    dispatch.sendVoids(tableId, std::move(tickets), [&] {
        editOrder(order, replaceLine, voidFromLine(line, voided, wish.sentAt, wish.remark));
        host.write(ParkTableOrderChange());
    });
    noteVoid(host, tableId, {auditLineOf(line, voided)}, wish.reason);
}

void voidTableLines(Database& database, Host& host, KitchenDispatch& dispatch, const QString& tableId,
                    const VoidTableLinesCommand& wish) {
    auto& order = host.answer(CurrentOrderState{});
    const KitchenStations& stations = *host.answer(KitchenStationsQuery{});
    const Instant at = now();
    std::vector<KitchenTicket> tickets;
    std::vector<std::pair<QString, QString>> noted;
    for (const auto& [productId, quantity] : wish.newQuantities) {
        const OrderLine* line = lineOf(*order, productId);
        if (!line) continue;
        // The wish names the quantity that shall remain, not the one to take off. With 3 sent and
        // 1 to remain, 2 are taken back; with 1 sent and 2 to remain, the result is negative and
        // the kitchen hears nothing.
        const Thousandths voided = line->sentQuantity - std::max(quantity, Thousandths());
        const QString station = stationThatHas(*line, stations);
        if (voided > Thousandths()) noted.push_back(auditLineOf(*line, voided));
        // Dishes already served need no cancel ticket, yet they are noted for the audit above.
        if (voided > Thousandths() && !station.isEmpty() && !wish.isServed) {
            auto ticket = std::ranges::find(tickets, station, &KitchenTicket::station);
            // Lines of the same station share one ticket, and all tickets of this call have the
            // same time.
            if (ticket == tickets.end())
                ticket = tickets.insert(ticket, voidTicket(dispatch, tableId, station, at, wish.reason));
            ticket->lines.push_back(voidedLineOf(*line, voided));
            nameEarlierTables(database, *ticket, *line, voided);
        }
    }
    dispatch.sendVoids(tableId, std::move(tickets), [&] {
        for (const auto& [productId, quantity] : wish.newQuantities) {
            // Looked up anew, since an earlier edit may have removed the line. Lines of which
            // nothing was sent get their new quantity here, too.
            if (lineOf(*order, productId)) editOrder(order, changeQuantity, productId, quantity);
        }
        host.write(ParkTableOrderChange());
    });
    noteVoid(host, tableId, std::move(noted), wish.reason);
}

void cancelRemovedTickets(Database& database, Host& host, KitchenDispatch& dispatch, const QString& tableId) {
    std::vector<TriedTicket> removed = readTriedTickets(database, tableId);
    if (removed.empty()) return;
    const UnsentLines unsent =
        groupUnsentLines(host.answer(CurrentOrderState{})->lines, *host.answer(KitchenStationsQuery{}));
    // The next ticket of a station takes the place of what may have come out.
    std::erase_if(removed, [&](const TriedTicket& tried) {
        // Keeps the tickets whose station has nothing unsent. Where something is still to be sent,
        // numberTableTicket will find the row and reuse its number.
        return std::ranges::find(unsent.stations, tried.station, &StationLines::station) !=
               unsent.stations.end();
    });
    std::vector<KitchenTicket> tickets;
    for (const TriedTicket& tried : removed) {
        // Without lines there is nothing to cancel, but the row is still forgotten below.
        if (tried.lines.empty()) continue;
        QString pages =
            u"№%1"_s.arg(tried.number) + (tried.others.isEmpty() ? u""_s : u", "_s + tried.others);
        // Puts the prefix behind each "№", the further pages included: with the prefix "A", "№7,
        // №9" becomes "№A7, №A9".
        pages.replace(u"№"_s, u"№"_s + readCounterNumbering(database).prefix);
        const QString reason = pages + u" хуудас гарсан бол хүчингүй"_s;
        tickets.push_back(voidTicket(dispatch, tableId, tried.station, now(), reason));
        tickets.back().lines = tried.lines;
        std::vector<std::pair<QString, QString>> noted;
        for (const KitchenTicketLine& line : tried.lines)
            noted.emplace_back(line.name, quantityText(line.quantity, line.unit));
        noteVoid(host, tableId, std::move(noted), reason);
    }
    // The rows are forgotten in the callback that goes with the cancel tickets. Were they left,
    // the next change of the order would cancel the same pages again.
    dispatch.sendVoids(tableId, std::move(tickets), [&] {
        for (const TriedTicket& tried : removed)
            forgetTriedTicket(database, tableId, tried.station);
    });
}

}  // namespace zeq

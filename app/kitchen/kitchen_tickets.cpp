/*
 * Numbers kitchen tickets and keeps what must be known of them until their fate is clear. A
 * table's ticket passes numberTableTicket before printing, which stores a row for its table and
 * station; forgetTriedTicket drops that row, and takeTicketBack also returns the number. Owed
 * tickets wait as snapshots among the parked orders, and recordKitchenTicket queues the server's
 * copy in the outbox, which isTicketPrinted and tableOfTicket search later. groupUnsentLines works
 * out what each station has still to get.
 */
#include "app/kitchen/kitchen_tickets.h"

#include <algorithm>

#include "app/core/text.h"
#include "app/database/outbox.h"
#include "app/database/rows/dining_tables.h"
#include "app/database/rows/kitchen.h"
#include "app/database/rows/sales.h"
#include "app/kitchen/kitchen.h"

namespace zeq {

namespace {

// Lines beyond this number are left out of the server's record; the snapshots kept here hold them
// all.
constexpr size_t mostLines = 200;

Json lineToJson(const KitchenTicketLine& line) {
    Json json;
    // An id that is no UUID becomes null, while the line itself is still reported by its name.
    json["product_id"] = isUuid(line.productId) ? Json(line.productId) : Json();
    json["name"] = line.name.trimmed().isEmpty() ? u"—"_s : firstCharacters(line.name, 200);
    json["quantity"] = formatThousandths(line.quantity);
    json["note"] = line.note.isEmpty() ? Json() : Json(firstCharacters(line.note, 500));
    return json;
}

Json ticketToJson(const QString& id, const KitchenTicketRecord& record) {
    const KitchenTicket& ticket = record.ticket;
    Json json{{"id", id}};
    if (isUuid(record.branchId)) json["branch_id"] = record.branchId;
    // A source such as "counter" is no UUID, so the record then has no table_id at all rather than
    // a null one.
    if (isUuid(record.source)) json["table_id"] = record.source;
    json["table_name"] = firstCharacters(ticket.tableLabel, 100);
    json["station"] = firstCharacters(ticket.station.trimmed(), 40);
    json["kind"] = ticket.isVoid ? "void" : "order";
    json["number"] = std::max<qint64>(ticket.number, 0);
    if (isUuid(record.staffId)) json["staff_id"] = record.staffId;
    json["sent_at"] = isoText(ticket.sentAt);
    json["printed"] = record.printed;
    json["lines"] = Json::array();
    for (size_t i = 0; i < std::min(ticket.lines.size(), mostLines); ++i)
        json["lines"].push_back(lineToJson(ticket.lines[i]));
    return json;
}

// They stand among the parked orders. At first there were cancel tickets only.
const QString owedKind = u"void"_s;

// Unlike lineToJson, this cuts nothing and stores the quantity's raw integer, so that lineFrom
// gets back what was put in. The keys of the two must stay the same.
Json storedLines(const std::vector<KitchenTicketLine>& lines) {
    Json stored = Json::array();
    for (const KitchenTicketLine& line : lines) {
        stored.push_back({{"product_id", line.productId},
                          {"name", line.name},
                          {"note", line.note},
                          {"quantity", line.quantity.value},
                          {"unit", wireText(line.unit)}});
    }
    return stored;
}

// A unit that isn't recognised is read as piece, so that the line isn't lost.
KitchenTicketLine lineFrom(const Fields& line) {
    return {line.text("product_id"), line.text("name"), line.text("note"),
            Thousandths(line.integer("quantity")),
            fromWire<ItemUnit>(line.text("unit")).value_or(ItemUnit::piece)};
}

// The counterpart of ticketFrom: a key renamed here must be renamed there, and snapshots already
// stored still have the old one. The earlier tables are joined by line breaks into one text.
Json snapshotOf(const KitchenTicket& ticket) {
    return {{"station", ticket.station},
            {"table", ticket.tableLabel},
            {"staff", ticket.staffName},
            {"sent_at", isoText(ticket.sentAt)},
            {"reason", ticket.reason},
            {"ordered_at", ticket.orderedAt.join(u'\n')},
            {"guests", ticket.guests ? Json(*ticket.guests) : Json()},
            {"lines", storedLines(ticket.lines)},
            {"number", ticket.number},
            {"repeated", ticket.isRepeated},
            {"void", ticket.isVoid},
            {"dining", ticket.diningNote ? Json(*ticket.diningNote) : Json()}};
}

// Fields that a snapshot may lack get defaults: no number is 0, no repeated flag is false, and no
// void flag means a cancel ticket. Empty parts are skipped when ordered_at is split, otherwise an
// empty text would come back as one nameless table.
KitchenTicket ticketFrom(const Fields& fields) {
    KitchenTicket ticket{
        .station = fields.text("station"),
        .tableLabel = fields.text("table"),
        .staffName = fields.text("staff"),
        .sentAt = fields.time("sent_at"),
        .number = fields.optionalInteger("number").value_or(0),
        .isVoid = fields.optionalFlag("void").value_or(true),
        .guests = fields.optionalInteger("guests"),
        .reason = fields.text("reason"),
        .orderedAt = fields.optionalText("ordered_at").value_or(QString()).split(u'\n', Qt::SkipEmptyParts),
        .diningNote = fields.optionalText("dining"),
        .isRepeated = fields.optionalFlag("repeated").value_or(false)};
    for (const Fields& line : fields.objects("lines"))
        ticket.lines.push_back(lineFrom(line));
    return ticket;
}

/// Of the station's counter on that day.
QString counterKey(const QString& station, Instant at) {
    // The day comes from the given time, not from the clock, so a ticket finds its own counter
    // again by its sentAt even after the day has changed. Trimming makes "Bar " and "Bar" count
    // together.
    return dayText(businessDay(at)) + u' ' + station.trimmed();
}

// Gives one line for each product: stored quantities 1 and 2 of the same product become 3, with
// the name and note of the first. Stored text that is no array gives no lines.
std::vector<KitchenTicketLine> linesOf(const LocalTriedTicketRow& tried) {
    std::vector<KitchenTicketLine> lines;
    const Json stored = storedJson(tried.lines);
    if (!stored.is_array()) return lines;
    for (const Json& each : stored) {
        const KitchenTicketLine line = lineFrom(Fields(each, tried.station));
        const auto same = std::ranges::find(lines, line.productId, &KitchenTicketLine::productId);
        // Pages of two tables that came together.
        if (same == lines.end())
            lines.push_back(line);
        else
            same->quantity += line.quantity;
    }
    return lines;
}

}  // namespace

// The row's id is built from the ticket's, so keeping the same ticket again replaces its row. The
// registration is stored with it because readOwedTickets drops tickets of any other.
void keepOwedTicket(Database& database, const OwedTicket& owed) {
    database.put(LocalParkedOrderRow{.id = owedKind + u':' + owed.id,
                                     .kind = owedKind,
                                     .slot = owed.source,
                                     .parkedAt = owed.ticket.sentAt,
                                     .snapshot = jsonText(snapshotOf(owed.ticket)),
                                     .registration = readRegistrationId(database)});
}

void renewOwedTicket(Database& database, const OwedTicket& owed) {
    if (database.find<LocalParkedOrderRow>(owedKind + u':' + owed.id)) keepOwedTicket(database, owed);
}

void forgetOwedTicket(Database& database, const QString& id) {
    database.remove<LocalParkedOrderRow>(owedKind + u':' + id);
}

// Reading also tidies up: rows of another registration, or too old, are deleted on the way. The
// rest come oldest first.
std::vector<OwedTicket> readOwedTickets(Database& database) {
    std::vector<OwedTicket> tickets;
    const QString registration = readRegistrationId(database);
    for (const auto& row :
         database.all<LocalParkedOrderRow>("WHERE kind = ? ORDER BY parked_at, rowid", owedKind)) {
        // Cuts off the kind and its colon: "void:abc" gives "abc".
        const QString id = row.id.mid(owedKind.size() + 1);
        // Each row has its own try, so that one unreadable snapshot is reported and the others are
        // still returned. That row stays stored.
        try {
            // A parkedAt ahead of the clock gives a negative age, which counts as recent.
            if (row.registration == registration && now() - row.parkedAt < longestOwed)
                tickets.push_back({id, row.slot, ticketFrom(Fields(storedJson(row.snapshot), row.id))});
            else
                forgetOwedTicket(database, id);
        } catch (...) {
            reportFailure(std::current_exception(), u"read an owed ticket"_s);
        }
    }
    return tickets;
}

// The quantity comes from the caller, since a ticket often tells of a part of the line: what is
// unsent, or what is taken back.
KitchenTicketLine ticketLineOf(const OrderLine& line, Thousandths quantity) {
    return {line.product.id, line.product.name, line.note, quantity, line.product.unit};
}

qint64 nextKitchenTicketNumber(Database& database, const QString& station, Instant at) {
    // Reading, raising and storing form one transaction, so that two tickets can't get the same
    // number. With 6 stored, 7 is stored and returned.
    return database.transaction([&] {
        LocalKitchenTicketCounterRow row{.day = counterKey(station, at)};
        if (const auto today = database.find<LocalKitchenTicketCounterRow>(row.day)) row = *today;
        ++row.last;
        database.put(row);
        return row.last;
    });
}

void numberTableTicket(Database& database, const QString& tableId, KitchenTicket& ticket) {
    database.transaction([&] {
        const auto tried = database.find<LocalTriedTicketRow>(tableId, ticket.station);
        ticket.isRepeated = tried.has_value();
        ticket.others = tried ? tried->others : QString();
        // Only a first try draws a new number. A repeated one keeps the earlier number, since the
        // cook may already hold that page; nextKitchenTicketNumber then isn't called and the
        // counter stays.
        ticket.number =
            tried ? tried->number : nextKitchenTicketNumber(database, ticket.station, ticket.sentAt);
        // A copy: the ticket prints its own lines, while the row remembers everything that any of
        // its pages may say. If the earlier page said 2 of A and 1 of B, and this one says 3 of A,
        // the row gets 3 of A and 1 of B. The larger quantity is taken, not the sum, because the
        // pages tell of the same dishes.
        std::vector<KitchenTicketLine> told = ticket.lines;
        // The earlier page may be the only one that came out.
        for (const KitchenTicketLine& line : tried ? linesOf(*tried) : std::vector<KitchenTicketLine>()) {
            const auto same = std::ranges::find(told, line.productId, &KitchenTicketLine::productId);
            if (same == told.end())
                told.push_back(line);
            else
                same->quantity = std::max(same->quantity, line.quantity);
        }
        database.put(LocalTriedTicketRow{tableId, ticket.station, ticket.number, jsonText(storedLines(told)),
                                         ticket.others});
    });
}

std::vector<TriedTicket> readTriedTickets(Database& database, const QString& tableId) {
    std::vector<TriedTicket> tickets;
    for (const auto& row : database.all<LocalTriedTicketRow>("WHERE table_id = ?", tableId))
        tickets.push_back({row.station, row.number, linesOf(row), row.others});
    return tickets;
}

bool isTicketTried(Database& database, const QString& tableId, const QString& station) {
    return database.find<LocalTriedTicketRow>(tableId, station).has_value();
}

// Without this row, the next ticket of the table for this station gets a new number and isn't
// marked as repeated.
void forgetTriedTicket(Database& database, const QString& tableId, const QString& station) {
    database.remove<LocalTriedTicketRow>(tableId, station);
}

void takeTicketBack(Database& database, const QString& tableId, const KitchenTicket& ticket) {
    database.transaction([&] {
        forgetTriedTicket(database, tableId, ticket.station);
        auto row = database.find<LocalKitchenTicketCounterRow>(counterKey(ticket.station, ticket.sentAt));
        // A number can be returned only while it is the last one given. With the counter at 7,
        // ticket 7 sets it to 6 and the next ticket is 7 again; if 8 is out already, the counter
        // stays. The tried row is gone in both cases.
        if (!row || row->last != ticket.number) return;
        --row->last;
        database.put(*row);
    });
}

void recordKitchenTicket(Database& database, const KitchenTicketRecord& record) {
    const KitchenTicket& ticket = record.ticket;
    if (ticket.lines.empty() || ticket.station.trimmed().isEmpty()) return;
    // The same id serves as the ticket's id in the payload and as that of the outbox operation.
    const QString id = newUuidV7(ticket.sentAt);
    enqueueOutboxOperation(database, {.type = u"kitchen.ticket"_s,
                                      .occurredAt = ticket.sentAt,
                                      .payload = ticketToJson(id, record),
                                      .operationId = id});
}

// The label must come without a space after "№", as only the stored name is brought to that form.
// The station is trimmed because ticketToJson stores it so. json_valid is there because SQLite's
// ->> fails on malformed JSON, and the plus before occurred_at keeps an index on that column from
// being used.
bool isTicketPrinted(Database& database, const QString& station, const QString& label, Instant since) {
    // By the time of the answer: a later one than that of the ticket, or none. Earlier releases wrote "№ 12".
    return database
        .value<qint64>("SELECT 1 FROM outbox_records WHERE " +
                           replayed("= 'kitchen.ticket'", "resolved_at >= ?1") +
                           " AND +occurred_at >= ?1 "
                           "AND json_valid(payload) AND payload ->> '$.station' = ?2 "
                           "AND replace(payload ->> '$.table_name', '№ ', '№') = ?3 "
                           "AND payload ->> '$.printed' LIMIT 1",
                       since, station.trimmed(), label)
        .has_value();
}

// Matches the time exactly, which works because recordKitchenTicket queues a ticket with its
// sentAt as occurredAt. Cancel tickets of the same moment are passed over by their kind.
QString tableOfTicket(Database& database, const QString& station, Instant at) {
    return database
        .value<QString>("SELECT payload ->> '$.table_name' FROM outbox_records WHERE " +
                            replayed("= 'kitchen.ticket'", "resolved_at >= ?1") +
                            " AND +occurred_at = ?1 AND json_valid(payload) AND payload ->> '$.station' = ?2 "
                            "AND payload ->> '$.kind' = 'order' LIMIT 1",
                        at, station.trimmed())
        .value_or(QString());
}

UnsentLines groupUnsentLines(const std::vector<OrderLine>& lines, const KitchenStations& stations) {
    UnsentLines unsent;
    for (const OrderLine& line : lines) {
        // Of 5 ordered and 3 sent, 2 are left. Nothing left, or more sent than ordered, leaves the
        // line out.
        const Thousandths rest = line.quantity - line.sentQuantity;
        if (rest <= Thousandths()) continue;
        const QString station = stations.of(line.product);
        if (station.isEmpty()) {
            unsent.unrouted.lines.push_back({&line, rest});
            continue;
        }
        auto group = std::ranges::find(unsent.stations, station, &StationLines::station);
        // Inserting may move the vector's storage, so the group is taken from what insert returns.
        if (group == unsent.stations.end()) group = unsent.stations.insert(group, {station, {}});
        group->lines.push_back({&line, rest});
    }
    return unsent;
}

}  // namespace zeq

/*
 * Derives what the floor plan shows for each table from the orders, occupancies and reservations
 * at one fixed moment. The constructor works out the kitchen waits once and sorts them; the other
 * methods read them along with the state and reservations, which are held by reference and must
 * outlive the object. statusOf() is the centre: linesOf() and flagOf() choose their texts by it
 * and rely on its answer when they dereference a wait or a reservation. For a later moment, build
 * a new object.
 */
#include "app/tables/floor_facts.h"

#include <algorithm>

#include "app/core/text.h"

namespace zeq {

template <>
std::span<const Name<TableStatus>> namesOf<TableStatus>() {
    using enum TableStatus;
    static constexpr Name<TableStatus> names[] = {{free, u"free", u"Сул"},
                                                  {seated, u"seated", u"Суусан"},
                                                  {waiting, u"waiting", u"Хоол хүлээж буй"},
                                                  {bill, u"bill", u"Тооцоо хүссэн"},
                                                  {reserved, u"reserved", u"Захиалгатай"},
                                                  {cleaning, u"cleaning", u"Цэвэрлэх"}};
    return names;
}

namespace {

// In minutes. A wait is dropped once it reaches 60, a table is flagged from 720, and from 1440 the
// open time is given in days.
constexpr int longestWait = 60, longOpen = 720, dayOfMinutes = 1440;
/// Nobody leaves a table dirty overnight: it was cleaned, and nobody said so.
constexpr auto longestDirty = 6h;

/// What a station got last of an order, and still has to make.
struct Batch {
    Instant at;
    qint64 lines = 0;
};

/// By station.
std::map<QString, Batch> latestBatches(const std::vector<OrderLine>& lines) {
    // Only the newest sending of each station counts. Sends at 12:00, 12:00 and 12:10 leave one
    // line at 12:10, whatever order they are read in.
    std::map<QString, Batch> batches;
    for (const OrderLine& line : lines) {
        for (const KitchenSend& send : line.sends) {
            // Without a station nobody is making it, and a quantity of zero or less leaves nothing
            // to make.
            if (send.station.isEmpty() || send.quantity <= Thousandths()) continue;
            Batch& batch = batches[send.station];
            // A newer time starts the count again; the line below then adds one for a send of
            // exactly that time and nothing for an older one. A fresh Batch has the default time,
            // so the first send replaces it.
            if (send.at > batch.at) batch = {send.at, 0};
            batch.lines += send.at == batch.at;
        }
    }
    return batches;
}

}  // namespace

// Rounds down to whole minutes: 125 seconds give 2. A start later than the end gives 0, so clocks
// that disagree never show a negative time.
int minutesBetween(Instant from, Instant to) {
    return int(std::max<qint64>(std::chrono::duration_cast<std::chrono::minutes>(to - from).count(), 0));
}

QString openDurationText(Instant openedAt, Instant now) {
    const int minutes = minutesBetween(openedAt, now);
    if (minutes >= dayOfMinutes) return u"%1 хоног"_s.arg(minutes / dayOfMinutes);
    // Minutes are padded to two digits: 125 becomes "2:05", and 1439 is the last value shown this
    // way, as "23:59".
    return u"%1:%2"_s.arg(minutes / 60).arg(minutes % 60, 2, 10, QChar(u'0'));
}

QString guestsLabel(int guests) {
    return u"%1 зочин"_s.arg(guests);
}

FloorFacts::FloorFacts(const TablesState& state, const std::vector<Reservation>& reservations, Instant now)
    : state_(state), reservations_(reservations), now_(now) {
    for (const auto& [tableId, entry] : state.orders) {
        for (const auto& [station, batch] : latestBatches(entry.order.lines)) {
            const int minutes = minutesBetween(batch.at, now);
            if (minutes < longestWait) waits_.push_back({batch.lines, minutes, station, tableId});
        }
    }
    // waitOf() depends on this order. Equal waits keep the order they were added in.
    std::ranges::stable_sort(waits_, std::ranges::greater(), &KitchenWait::minutes);
}

// The first match is the table's longest wait, because the list is sorted. So a table with
// stations at 25 and 5 minutes shows the 25.
const KitchenWait* FloorFacts::waitOf(const QString& tableId) const {
    const auto wait = std::ranges::find(waits_, tableId, &KitchenWait::tableId);
    return wait == waits_.end() ? nullptr : &*wait;
}

const Reservation* FloorFacts::upcoming(const QString& tableId) const {
    const Instant tomorrow = startOfDay(businessDay(now_).addDays(1));
    // Whoever is open at midnight keeps the tables of those who come soon after it, too.
    const Instant latest = std::max(tomorrow, now_ + reservationHold);
    const Reservation* next = nullptr;
    for (const Reservation& reservation : reservations_) {
        // Late guests stay in the search as long as their reservation is still kept, so the result
        // may start before now.
        if (reservation.tableId != tableId || !reservation.isStillKept(now_)) continue;
        // The end is exclusive, and of two that start together the first in the list wins.
        if (reservation.startsAt < latest && (!next || reservation.startsAt < next->startsAt))
            next = &reservation;
    }
    return next;
}

// Checking the earliest is enough: if it starts too late for the hold, so do the others of this
// table.
const Reservation* FloorFacts::reservedSoon(const QString& tableId) const {
    const Reservation* next = upcoming(tableId);
    return next && next->startsAt < now_ + reservationHold ? next : nullptr;
}

std::vector<Reservation> FloorFacts::arrivals() const {
    std::vector<Reservation> arrivals;
    for (const Reservation& reservation : reservations_) {
        if (reservation.isStillKept(now_) && reservation.startsAt < now_ + reservationHold)
            arrivals.push_back(reservation);
    }
    std::ranges::stable_sort(arrivals, {}, &Reservation::startsAt);
    return arrivals;
}

// Use goes before cleaning, and cleaning before a reservation. Within use, a requested bill hides
// a kitchen wait. The occupancy is tested for null since a table can be in use without one.
// Whether the table is archived isn't looked at: callers that care check that first.
TableStatus FloorFacts::statusOf(const DiningTable& table) const {
    if (state_.isInUse(table.id)) {
        const TableOccupancy* occupancy = state_.occupancyOf(table.id);
        if (occupancy && occupancy->billRequestedAt) return TableStatus::bill;
        return waitOf(table.id) ? TableStatus::waiting : TableStatus::seated;
    }
    const auto left = state_.toClean.find(table.id);
    // A table left at 20:00 shows as dirty until just before 02:00, then as reserved or free.
    if (left != state_.toClean.end() && now_ < left->second + longestDirty) return TableStatus::cleaning;
    return reservedSoon(table.id) ? TableStatus::reserved : TableStatus::free;
}

QString FloorFacts::statusLabel(const DiningTable& table) const {
    return table.active ? labelOf(statusOf(table)) : u"Идэвхгүй"_s;
}

// A round table gets the bare number of guests, without the word. Unknown parts are left out, so
// the line is empty when neither guests nor opening time are known.
QString FloorFacts::seatedLine(const DiningTable& table) const {
    QStringList parts;
    const TableOccupancy* occupancy = state_.occupancyOf(table.id);
    if (occupancy && occupancy->guests) {
        const int guests = *occupancy->guests;
        parts << (table.shape == TableShape::round ? QString::number(guests) : guestsLabel(guests));
    }
    if (const auto opened = state_.openedAt(table.id)) parts << openDurationText(*opened, now_);
    return parts.join(u" · "_s);
}

// Who holds a table comes first: with large texts a tile has room for one line.
QStringList FloorFacts::linesOf(const DiningTable& table) const {
    if (!table.active) return {u"Идэвхгүй"_s};
    const TableStatus status = statusOf(table);
    QStringList lines;
    if (state_.isHeldElsewhere(table.id)) lines << state_.heldByText(table.id);
    switch (status) {
        case TableStatus::free:
            // These returns build their own list and leave out the holder's line; only the states
            // of use add to it.
            if (table.shape == TableShape::round) return {u"Сул"_s};
            return {u"Сул · %1 суудал"_s.arg(table.seats)};
        case TableStatus::seated:
        case TableStatus::waiting:
            lines << seatedLine(table);
            break;
        case TableStatus::bill:
            lines << labelOf(status);
            break;
        case TableStatus::cleaning:
            return {labelOf(status)};
        case TableStatus::reserved: {
            // Not null here: statusOf() answers reserved only when the same search, with the same
            // moment and list, found one.
            const Reservation& next = *reservedSoon(table.id);
            return {u"%1 · %2 · %3"_s.arg(clockText(next.startsAt), next.guestName,
                                          QString::number(next.partySize)),
                    labelOf(status)};
        }
    }
    return lines;
}

// One flag at most, by urgency: unsent dishes, then the kitchen wait, then a table open too long.
// A table that asked for the bill has no wait flag, but can still get the last one.
std::optional<TableFlag> FloorFacts::flagOf(const DiningTable& table, int forgotten) const {
    if (forgotten > 0) return TableFlag{true, u"Илгээгээгүй %1"_s.arg(forgotten)};
    if (statusOf(table) == TableStatus::waiting) {
        // statusOf() answers waiting only when waitOf() finds an entry, so this can be
        // dereferenced. The flag is an alert from 21 minutes; at 20 it is only information.
        const KitchenWait& wait = *waitOf(table.id);
        return TableFlag{wait.isLong(), u"%1 %2'"_s.arg(wait.station).arg(wait.minutes)};
    }
    const auto opened = state_.openedAt(table.id);
    // Without an opening time there is nothing to measure. 719 minutes give no flag, 720 do.
    if (!opened || minutesBetween(*opened, now_) < longOpen) return {};
    return TableFlag{true, u"Удаан нээлттэй"_s};
}

}  // namespace zeq

/*
 * Works out who sits at which table, who serves it and what has to be cleaned, from the rows
 * mirrored from the server and this till's own operations. readTablesState() lets Replay read the
 * rows as a base, plays the operations over it in their order and then adds the orders told by
 * other tills. It does not fill orders, seated, takeovers or changes, so the methods that use
 * these depend on whoever completes the state. The methods of TablesState only look things up, and
 * several match by stateId, which ties an occupancy to its row on the server.
 */
#include "app/tables/tables_state.h"

#include <algorithm>

#include "app/core/text.h"
#include "app/database/overlay.h"
#include "app/tables/reservation.h"
#include "app/tables/table_order_json.h"

namespace zeq {

namespace {

// Null for a table without an entry. The pointer is into the map itself and ends with its entry;
// for a const map it is const.
template <class Map>
auto* entryOf(Map& map, const QString& tableId) {
    const auto found = map.find(tableId);
    return found == map.end() ? nullptr : &found->second;
}

// An unknown number stays unknown and does not become 0 guests.
std::optional<int> smallNumber(const std::optional<qint64>& number) {
    return number ? std::optional(int(*number)) : std::nullopt;
}

TableOccupancy occupancyFromRow(const MirrorTableStateRow& row) {
    return {.deviceId = row.deviceId,
            .deviceName = row.deviceName.value_or(QString()),
            .staffId = row.staffId,
            .openedAt = row.openedAt,
            .reservationId = row.reservationId,
            .guests = smallNumber(row.guests),
            .billRequestedAt = row.billRequestedAt,
            .stateId = row.id};
}

/// What stands at each table, and how its last guests left it: all who ever came are kept.
constexpr const char* presentStates =
    "WHERE id IN (SELECT id FROM mirror_table_states WHERE released_at IS NULL UNION ALL "
    "SELECT (SELECT id FROM mirror_table_states WHERE table_id = t.id ORDER BY opened_at DESC LIMIT 1) "
    "FROM mirror_dining_tables t) ORDER BY opened_at";

/// Lays what this till did over what the server last told.
class Replay {
  public:
    // The rows have to be read before the first play(): they fill openedAt_ and assignedAt_, by
    // which older operations are told apart.
    Replay(Database& database, TablesState& state, QDate day)
        : database_(database), state_(state), day_(dayText(day)) {
        readStates();
        readWaiters();
    }

    /// `next`: what was done after it; null: nothing.
    void play(const ReplayedOperation& operation, const ReplayedOperation* next) {
        const Fields fields(operation.payload, operation.type, Fields::lenient);
        // An assignment names its tables in a list and has no table_id of its own, so it must
        // leave before the check for an empty id.
        if (operation.type == u"table.assign"_s) return assign(operation, fields);
        QString tableId = fields.optionalText("table_id").value_or(QString());
        if (operation.type == u"reservation.seat"_s) tableId = seatedTable(operation, fields, next);
        if (tableId.isEmpty()) return;
        // For table.cleaned this is the whole effect, as no branch below takes it up.
        followCleaning(operation, fields, tableId);
        if (operation.type == u"table.claim"_s || operation.type == u"reservation.seat"_s) {
            hold(operation, fields, tableId);
        } else if (operation.type == u"table.update"_s) {
            update(operation, fields, tableId);
        } else if (operation.type == u"table.release"_s && state_.isHeldHere(tableId)) {
            // Reached only if this till holds the table, so its old release does not remove guests
            // whom another till has seated since.
            state_.occupancies.erase(tableId);
        }
    }

  private:
    void readStates() {
        for (const auto& row : database_.all<MirrorTableStateRow>(presentStates)) {
            if (!row.releasedAt) {
                // Rows come with the oldest opening first, so of two unreleased rows for one table
                // the later one stays.
                state_.occupancies[row.tableId] = occupancyFromRow(row);
                readRenewed(row);
            }
            const auto latest = openedAt_.find(row.tableId);
            // Cleaning goes by the table's last opening alone. Opened at 18:00, paid and released
            // at 19:00 and not yet cleaned, it is to be cleaned since 19:00.
            if (latest != openedAt_.end() && row.openedAt <= latest->second) continue;
            openedAt_[row.tableId] = row.openedAt;
            state_.toClean.erase(row.tableId);
            const bool leftDirty = row.releasedAt && row.releaseReason == u"paid"_s && !row.cleanedAt;
            if (leftDirty) state_.toClean[row.tableId] = *row.releasedAt;
        }
    }

    /// A till does so within a second, and nobody else is that quick.
    void readRenewed(const MirrorTableStateRow& present) {
        // Walks back through states of the same till that ended in the very moment the next began,
        // and leads each to the present one. With A from 18:00 to 19:00, B from 19:00 to 20:00 and
        // C from 20:00, both A and B lead to C. A gap or another till ends the walk.
        for (MirrorTableStateRow row = present;;) {
            auto before = database_.first<MirrorTableStateRow>(
                "WHERE table_id = ? AND opened_at < ? ORDER BY opened_at DESC LIMIT 1", row.tableId,
                row.openedAt);
            if (!before || before->releasedAt != row.openedAt || before->deviceId != row.deviceId) return;
            state_.renewed[before->id] = present.id;
            row = std::move(*before);
        }
    }

    void readWaiters() {
        for (const auto& row :
             database_.all<MirrorTableAssignmentRow>("WHERE business_date = ? ORDER BY assigned_at", day_)) {
            // Noted even where the row takes the waiter away; otherwise an older accepted
            // operation could bring that waiter back.
            assignedAt_[row.tableId] = row.assignedAt;
            setWaiter(row.tableId, row.staffId);
        }
    }

    void setWaiter(const QString& tableId, const std::optional<QString>& staffId) {
        if (staffId)
            state_.waiters[tableId] = *staffId;
        else
            state_.waiters.erase(tableId);
    }

    void assign(const ReplayedOperation& operation, const Fields& fields) {
        // An operation without a business date is left out as well, since no date is not equal to
        // the day.
        if (fields.optionalText("business_date") != day_) return;
        for (const Fields& entry : fields.optionalObjects("assignments")) {
            const auto tableId = entry.optionalText("table_id");
            if (!tableId) continue;
            const auto known = assignedAt_.find(*tableId);
            // What the server has not accepted yet counts whatever its time. Against a row of
            // 10:00, an accepted assignment of 09:50 is dropped, while one of 10:00 still counts.
            const bool counts =
                !operation.accepted || known == assignedAt_.end() || operation.occurredAt >= known->second;
            if (counts) setWaiter(*tableId, entry.optionalText("staff_id"));
        }
    }

    /// Where they were counted in the same moment, also if a colleague has moved the booking since. The till
    /// may have booked it itself a moment ago.
    QString seatedTable(const ReplayedOperation& operation, const Fields& fields,
                        const ReplayedOperation* next) {
        // If the next operation is the count of the same moment, its table is final: should it
        // name none, the result is empty and play() skips the seating, without a look at the
        // booking.
        if (next && next->type == u"table.update" && next->occurredAt == operation.occurredAt)
            return Fields(next->payload, next->type, Fields::lenient)
                .optionalText("table_id")
                .value_or(QString());
        const auto id = fields.optionalText("reservation_id");
        const auto reservations = readReservations(database_);
        const auto found = std::ranges::find(reservations, id, &Reservation::id);
        return found == reservations.end() ? QString() : found->tableId;
    }

    void hold(const ReplayedOperation& operation, const Fields& fields, const QString& tableId) {
        // A table that another till holds by now is not taken back by an own claim.
        if (state_.isHeldElsewhere(tableId)) return;
        // Must be read before the entry is written: operator[] would create one, and the old
        // stateId has to be carried over so that takeoverOf() and changesOf() still find what
        // belongs to the table. The rest of the old entry, such as its guests and bill request, is
        // not carried over.
        const TableOccupancy* before = state_.occupancyOf(tableId);
        state_.occupancies[tableId] = {.deviceId = state_.deviceId,
                                       .staffId = fields.optionalText("staff_id"),
                                       .openedAt = operation.occurredAt,
                                       .reservationId = fields.optionalText("reservation_id"),
                                       .guests = smallNumber(fields.optionalInteger("guests")),
                                       .pending = !operation.accepted,
                                       .stateId = before ? before->stateId : QString()};
    }

    /// One from before the table's opening belongs to other guests.
    void update(const ReplayedOperation& operation, const Fields& fields, const QString& tableId) {
        auto* occupancy = entryOf(state_.occupancies, tableId);
        // The same moment has to pass: a booking seated at 19:00 opens the table at 19:00, and the
        // count that goes with it bears that time too.
        if (!occupancy || operation.occurredAt < occupancy->openedAt) return;
        // A field that the operation lacks leaves the old value. For the bill that differs from
        // false, which withdraws the request.
        if (const auto guests = fields.optionalInteger("guests")) occupancy->guests = int(*guests);
        if (const auto asked = fields.optionalFlag("bill_requested"))
            occupancy->billRequestedAt = *asked ? std::optional(operation.occurredAt) : std::nullopt;
    }

    void followCleaning(const ReplayedOperation& operation, const Fields& fields, const QString& tableId) {
        // New guest numbers or a bill request say nothing about a dirty table.
        if (operation.type == u"table.update"_s) return;
        const auto opened = openedAt_.find(tableId);
        if (opened != openedAt_.end() && operation.occurredAt < opened->second) return;
        // Claiming, seating, cleaning and releasing all clear the mark first; only a release after
        // payment sets it anew. A table paid at 20:00 is to be cleaned since 20:00, until a
        // table.cleaned of 20:10 removes it.
        state_.toClean.erase(tableId);
        const bool isPaid =
            operation.type == u"table.release"_s && fields.optionalText("reason") == u"paid"_s;
        if (isPaid) state_.toClean[tableId] = operation.occurredAt;
    }

    Database& database_;
    TablesState& state_;
    QString day_;
    // The last opening by table as the server's rows have it. Replayed claims do not move it, so
    // later operations are still measured against the rows.
    std::map<QString, Instant> openedAt_;
    std::map<QString, Instant> assignedAt_;
};

}  // namespace

std::vector<OrderLine> RemoteTableOrder::lines() const {
    return tableOrderLinesFromJson(text);
}

const TableOccupancy* TablesState::occupancyOf(const QString& tableId) const {
    return entryOf(occupancies, tableId);
}

const TableOrderEntry* TablesState::orderOf(const QString& tableId) const {
    const auto* entry = entryOf(orders, tableId);
    return entry ? entry->get() : nullptr;
}

// A free table is held neither here nor elsewhere, so the one is not the opposite of the other.
bool TablesState::isHeldHere(const QString& tableId) const {
    const TableOccupancy* occupancy = occupancyOf(tableId);
    return occupancy && occupancy->deviceId == deviceId;
}

bool TablesState::isHeldElsewhere(const QString& tableId) const {
    const TableOccupancy* occupancy = occupancyOf(tableId);
    return occupancy && occupancy->deviceId != deviceId;
}

std::optional<Instant> TablesState::openedAt(const QString& tableId) const {
    // Guests who change the table have sat since they came.
    if (const TableOrderEntry* entry = orderOf(tableId)) return entry->openedAt;
    const SeatedGuests* guests = entryOf(seated, tableId);
    // What was noted of seated guests counts only while this till holds the table; under another
    // till others may be sitting there.
    if (guests && isHeldHere(tableId)) return guests->since;
    const TableOccupancy* occupancy = occupancyOf(tableId);
    return occupancy ? std::optional(occupancy->openedAt) : std::nullopt;
}

std::optional<Instant> TablesState::oldestOpening() const {
    std::optional<Instant> oldest;
    for (const auto& [id, occupancy] : occupancies)
        oldest = std::min(oldest.value_or(occupancy.openedAt), occupancy.openedAt);
    // Reads through every entry unchecked, so orders must not hold an empty pointer. An occupancy
    // since 18:00 and an order since 17:40 give 17:40; with neither, the result is none.
    for (const auto& [id, entry] : orders)
        oldest = std::min(oldest.value_or(entry->openedAt), entry->openedAt);
    return oldest;
}

// Goes from the assigned waiter to who opened the table and last to who seated the guests here. An
// assigned waiter is named even for a free table.
std::optional<QString> TablesState::staffIdOf(const QString& tableId) const {
    if (const QString* waiter = entryOf(waiters, tableId)) return *waiter;
    const TableOccupancy* occupancy = occupancyOf(tableId);
    if (!occupancy || occupancy->staffId) return occupancy ? occupancy->staffId : std::nullopt;
    const SeatedGuests* guests = isHeldHere(tableId) ? entryOf(seated, tableId) : nullptr;
    return guests ? guests->staffId : std::nullopt;
}

const RemoteTableOrder* TablesState::orderElsewhere(const QString& tableId) const {
    const RemoteTableOrder* order = entryOf(remoteOrders, tableId);
    if (!order || !isHeldElsewhere(tableId)) return nullptr;
    // An order told by till A no longer counts once till B holds the table.
    return order->deviceId == occupancyOf(tableId)->deviceId ? order : nullptr;
}

const Takeover* TablesState::takeoverOf(const QString& tableId) const {
    const TableOccupancy* occupancy = occupancyOf(tableId);
    if (!occupancy || occupancy->stateId.isEmpty()) return nullptr;
    // Searched from the end, so the last one added for this state wins; takeovers must stay in the
    // order they happened. The pointer is into that list and does not survive a change to it.
    const auto latest =
        std::ranges::find(takeovers.rbegin(), takeovers.rend(), occupancy->stateId, &Takeover::stateId);
    return latest == takeovers.rend() ? nullptr : &*latest;
}

std::vector<Takeover> TablesState::takenHere(const QString& tableId) const {
    std::vector<Takeover> taken;
    // Guests who came later owe nothing to the other till.
    const TableOrderEntry* entry = orderOf(tableId);
    // For an order opened at 19:00, a takeover of 18:30 is left out and one of 19:05 is taken
    // unless it is settled. Without an order here, none is.
    std::ranges::copy_if(takeovers, std::back_inserter(taken), [&](const Takeover& each) {
        return entry && each.tableId == tableId && each.deviceId == deviceId && !each.isSettled() &&
               each.at >= entry->openedAt;
    });
    return taken;
}

std::vector<OrderChange> TablesState::changesOf(const QString& tableId) const {
    const TableOccupancy* occupancy = occupancyOf(tableId);
    std::vector<OrderChange> own;
    // Without a stateId the server's row is not known, and changes that lack one too must not be
    // matched to it.
    if (!occupancy || occupancy->stateId.isEmpty()) return own;
    std::ranges::copy_if(changes, std::back_inserter(own),
                         [&](const OrderChange& change) { return change.stateId == occupancy->stateId; });
    return own;
}

// Does not check that anybody holds the table: a free one gets the general name too, so ask
// isHeldElsewhere() first.
QString TablesState::heldByText(const QString& tableId) const {
    return holderName(tableId) + u" барьж байна"_s;
}

QString TablesState::holderName(const QString& tableId) const {
    const TableOccupancy* occupancy = occupancyOf(tableId);
    QString name = occupancy ? occupancy->deviceName.trimmed() : QString();
    // The order's own device name helps out where the occupancy has none, but only if the same
    // till sent it.
    if (const RemoteTableOrder* order = orderElsewhere(tableId); order && name.isEmpty())
        name = order->deviceName.trimmed();
    return name.isEmpty() ? u"Өөр касс"_s : name;
}

TablesState readTablesState(Database& database, const QString& deviceId, QDate day) {
    static const QStringList types{u"table.claim"_s,   u"table.release"_s, u"table.update"_s,
                                   u"table.cleaned"_s, u"table.assign"_s,  u"reservation.seat"_s};
    TablesState state{.deviceId = deviceId};
    Replay replay(database, state, day);
    const auto operations = operationsToReplay(database, types);
    // The following operation goes along because a seating may have its table from there; the last
    // one gets null.
    for (size_t i = 0; i < operations.size(); ++i)
        replay.play(operations[i], i + 1 < operations.size() ? &operations[i + 1] : nullptr);
    // Read in the order of seq, so with several rows for one table the highest stays. The dishes
    // are kept as text and parsed when lines() is called.
    for (const auto& row : database.all<MirrorOpenTableOrderRow>("ORDER BY seq")) {
        state.remoteOrders[row.tableId] = {row.deviceId, row.deviceName.value_or(QString()), row.lines,
                                           Tugriks(row.totalAmount)};
    }
    return state;
}

}  // namespace zeq

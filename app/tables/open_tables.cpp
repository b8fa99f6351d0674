/*
 * Carries a till's work at the tables: it opens, leaves, frees and settles them, and keeps the
 * order being served in step with the one kept for its table. `floor_` holds what the database
 * says, and `state_` lays this till's kept orders and the other tills' changes over it. Opening
 * runs in a fixed order: refuse, put the running order away, claim the table, make it current.
 * From then on a watch brings changes of the order to `orders_`, and an alarm tells the other
 * tills shortly after. Leaving an empty table, freeing one and payment all meet in `giveFree`.
 */
#include "app/tables/open_tables.h"

#include <algorithm>

#include "app/catalog/catalog.h"
#include "app/core/literals.h"
#include "app/database/outbox.h"
#include "app/database/unread_lists.h"
#include "app/sale/business_day.h"
#include "app/sale/leave_counter.h"
#include "app/server/staff_access.h"
#include "app/server/terminal_device.h"
#include "app/sync/sync_messages.h"
#include "app/tables/order_moves.h"
#include "app/tables/table_operations.h"

namespace zeq {

template <>
std::span<const Name<TableError>> namesOf<TableError>() {
    using enum TableError;
    static constexpr Name<TableError> names[] = {
        {dayClosed, u"dayClosed", u"Өдөр нээгээгүй. Эхлээд өдрөө нээнэ."},
        {registerBusy, u"registerBusy",
         u"Касс дээр ширээнд хамааралгүй захиалга байна. Эхлээд түүнийг дуусгана уу, эсвэл «Хүлээлгэх» "
         "дарна уу."},
        {unknownTable, u"unknownTable", u"Энэ ширээ идэвхгүй."},
        {tableTaken, u"tableTaken", u"Энэ ширээнд захиалга байна."},
        {noOpenTable, u"noOpenTable", u"Нээлттэй ширээ алга."},
        {tableFree, u"tableFree", u"Сул ширээг нэгтгэхгүй."},
        {heldElsewhere, u"heldElsewhere", u"Өөр касс барьж байна."},
        {noLine, u"noLine", u"Мөр олдсонгүй."},
    };
    return names;
}

OpenTables::OpenTables(Database& database, const Host& host)
    : database_(database),
      host_(host),
      tables_(database, readDiningTables),
      floor_(
          database,
          [this](Database& database) {
              return readTablesState(database, host_.answer(ThisTerminalQuery{})->deviceId, today());
          },
          endOfDay),
      state_(
          database,
          [this](Database& database) {
              // `orders_` is declared after `state_` and so constructed later: this rule mustn't
              // run before the constructor is through.
              TablesState state = valueForRule(floor_);
              state.orders = orders_.read();
              state.seated = orders_.seated();
              // They matter as long as their table stands open: a till may be dead for days.
              const QDate since = businessDay(state.oldestOpening().value_or(now()));
              for (const TableNumber& number : readTableNumbers(database, since, state.deviceId)) {
                  if (auto takeover = takeoverFrom(number)) state.takeovers.push_back(std::move(*takeover));
                  auto change = orderChangeFrom(number);
                  if (!change) continue;
                  // A change may name a state id that has been replaced since. It is moved on to
                  // the new id, so that whoever looks for changes by id finds it.
                  const auto renewed = state.renewed.find(change->stateId);
                  if (renewed != state.renewed.end()) change->stateId = renewed->second;
                  state.changes.push_back(std::move(*change));
              }
              state.taken = orders_.taken();
              return state;
          },
          endOfDay),
      orders_(database, host, [this](const QString& tableId) { return state_->isHeldHere(tableId); }) {}

const DiningTable* OpenTables::activeTable(const QString& tableId) const {
    const DiningTable* table = tableWithId(*tables_, tableId);
    return table && table->active ? table : nullptr;
}

std::optional<QString> OpenTables::staffFor(const QString& tableId,
                                            const std::optional<QString>& known) const {
    const auto waiter = state_->waiters.find(tableId);
    // A known person goes before the table's waiter. If that one no longer works here, the table's
    // waiter isn't tried: with A known but gone and B assigned, the answer is whoever is signed
    // in, or none.
    const auto wanted = known || waiter == state_->waiters.end() ? known : std::optional(waiter->second);
    // The server holds no table for somebody who has left the business.
    const bool worksHere =
        wanted &&
        database_.value<qint64>("SELECT 1 FROM mirror_staff WHERE id = ? AND status = 'active'", *wanted)
            .has_value();
    if (worksHere) return wanted;
    const auto& staff = *host_.answer(SignedInStaffQuery{});
    return staff ? std::optional(staff->staffId) : std::nullopt;
}

TableResult OpenTables::refusal() const {
    if (!*host_.answer(DayOpenQuery{})) return TableError::dayClosed;
    // What somebody has paid for stays where its sale finds it, and a visit has its own place.
    const bool stays = host_.answer(OrderMoneyQuery{}) != OrderMoney::none || !order()->given.empty() ||
                       order()->source.mode == SaleMode::booking;
    // Only an order without a table, with lines and a reason to stay, blocks the opening. Two
    // dishes at the counter that nobody has paid for don't: `clearOrder` puts them away.
    const bool isBusy = !current_.value() && !order()->lines.empty() && stays;
    return isBusy ? TableResult(TableError::registerBusy) : std::nullopt;
}

void OpenTables::clearOrder() {
    if (current_.value()) return leave();
    host_.write(LeaveCounterChange());
}

void OpenTables::showBill(bool shown) {
    auto current = *current_;
    if (!current) return;
    current->showsBill = shown;
    current_.set(std::move(current));
}

// Whoever watches the order hears of it when the table is the current one already.
void OpenTables::makeCurrent(const QString& tableId, TableOrderEntry entry) {
    const DiningTable* table = tableWithId(*tables_, tableId);
    // The watch is off while the order is exchanged. Otherwise `followOrder` would take the loaded
    // order for a change, keep it again and have it told.
    orderWatch_ = {};
    openedAt_ = entry.openedAt;
    current_.set(CurrentTable{tableId, table ? table->name : goneTableName});
    entry.order.source = {SaleMode::table, tableId};
    order().set(std::move(entry.order));
    orderWatch_ = order().watch([this] { followOrder(); });
}

void OpenTables::leaveCurrent() {
    orderWatch_ = {};
    order().set({});
    current_.set({});
}

void OpenTables::followOrder() {
    const SaleOrder& order = *this->order();
    if (!current_.value()) return;
    if (order.source == OrderSource{SaleMode::table, current_->value().id}) {
        orders_.keep(current_->value().id, {openedAt_, order});
        // Its guests may pay at another till in a moment.
        tellSoon();
    } else {
        // The order names another source now, so it mustn't be kept under this table's id. Only
        // the current table is dropped.
        current_.set({});
    }
}

// Ids come by value: a caller's may stand in the state, which is another one once the last table was left.
TableResult OpenTables::open(QString tableId, std::optional<int> guests) {
    // Opening it again would first leave it, and leaving gives a table free when it has neither
    // lines nor counted guests.
    if (current_.value() && current_->value().id == tableId) return {};
    // An order that is kept here can be paid here only, whoever holds its table, archived or not.
    if (!valueForRule(state_).orderOf(tableId)) {
        if (!activeTable(tableId)) return TableError::unknownTable;
        if (state_->isHeldElsewhere(tableId)) return TableError::tableTaken;
    }
    return openFree(tableId, guests);
}

TableResult OpenTables::openFree(const QString& tableId, std::optional<int> guests) {
    if (const auto refused = refusal()) return refused;
    clearOrder();
    // Read after `clearOrder`, since leaving the former table may change what is kept and held.
    const TablesState& state = *state_;
    const TableOrderEntry* kept = state.orderOf(tableId);
    // A kept order brings its own opening time. Without one, a table that is held here goes on
    // from when it was opened, say 12:10, and another till's begins now.
    const auto since = state.isHeldElsewhere(tableId) ? std::nullopt : state.openedAt(tableId);
    TableOrderEntry entry = kept ? *kept : TableOrderEntry{since.value_or(now()), {}};
    // An occupied table isn't claimed again, also when another till holds it and only the order
    // kept here is opened.
    if (!state.occupancyOf(tableId)) claim(entry.openedAt, tableId, guests);
    makeCurrent(tableId, std::move(entry));
    return {};
}

// Another till may have been faster: that has to be known before much is ordered.
void OpenTables::claim(Instant at, const QString& tableId, std::optional<int> guests,
                       const std::optional<QString>& staffId) {
    orders_.begin(tableId);
    claimTable(database_, at, {.tableId = tableId, .staffId = staffFor(tableId, staffId), .guests = guests});
    flows_.start(push(), u"claim a table"_s);
}

Task<> OpenTables::push() {
    co_await host_.carryOut(PushNowCommand());
}

void OpenTables::tellSoon(milliseconds delay) {
    telling_.set(delay, [this] {
        // The kept orders are written before the push starts, so that it carries the latest
        // dishes.
        orders_.flushAll();
        // A copy, because `tellChanges` may change the list that the loop walks.
        for (const TakenOrder& taken : std::vector(state_->taken))
            tellChanges(taken.seatedAt, false);
        flows_.start(push(), u"tell a table's order"_s);
    });
}

TableResult OpenTables::openSeated(const QString& tableId, const std::function<void()>& seat) {
    if (!activeTable(tableId)) return TableError::unknownTable;
    if (const auto refused = refusal()) return refused;
    clearOrder();
    const std::optional<QString> waiter = staffFor(tableId);
    orders_.begin(tableId);
    seat();
    // The server isn't told who seated them.
    orders_.keepSeated(tableId, {now(), waiter});
    flows_.start(push(), u"claim a table"_s);
    makeCurrent(tableId, {now(), {}});
    return {};
}

void OpenTables::leave() {
    if (!current_.value()) return;
    // A copy, because `leaveCurrent` empties the current table before the last step needs its id.
    const QString id = current_->value().id;
    const SaleOrder order = *this->order();
    const TableOccupancy* occupancy = state_->occupancyOf(id);
    const bool hasGuests = occupancy && occupancy->guests && !state_->isHeldElsewhere(id);
    database_.transaction([&] {
        // Told first, because `giveFree` forgets the orders that were taken from other tills.
        tellChanges(id, true);
        // Four counted guests without a dish keep their table; without a count it is released as
        // empty. With lines the order is kept and written at once.
        if (order.lines.empty() && hasGuests) {
            orders_.flush(id);
        } else if (order.lines.empty()) {
            giveFree(id, ReleaseReason::empty);
        } else {
            orders_.keep(id, {openedAt_, order});
            orders_.flush(id);
            tellSoon();
        }
    });
    leaveCurrent();
    settlePaid(id, false);
}

void OpenTables::free(const QString& tableId, bool isSettled) {
    const bool isCurrent = current_.value() && current_->value().id == tableId;
    // The current table's lines are read from the live order, another table's from what is kept.
    // If there is an order, nothing is freed.
    if (isCurrent ? !order()->lines.empty() : state_->orderOf(tableId) != nullptr) return;
    // Asked before `giveFree`, which releases the hold. A settled table that is held here is
    // released as paid, any other as empty.
    const bool isDirty = isSettled && state_->isHeldHere(tableId);
    database_.transaction([&] {
        if (isSettled) tellPaid(tableId);
        giveFree(tableId, isDirty ? ReleaseReason::paid : ReleaseReason::empty);
    });
    if (isCurrent) leaveCurrent();
    tellSoon();
}

void OpenTables::park() {
    if (!current_.value()) return;
    const QString id = current_->value().id;
    orders_.keep(id, {openedAt_, *order()});
    orders_.flush(id);
}

void OpenTables::setGuests(const QString& tableId, int guests) {
    if (!state_->isHeldHere(tableId)) return;
    // Counts outside 1 to 99 are pulled to the nearest end: 0 becomes 1, and 120 becomes 99.
    updateTable(database_, now(), tableId, {.guests = std::clamp(guests, 1, 99)});
}

void OpenTables::setBillRequested(const QString& tableId, bool requested) {
    if (!state_->isHeldHere(tableId)) return;
    updateTable(database_, now(), tableId, {.billRequested = requested});
}

void OpenTables::markCleaned(const QString& tableId) {
    markTableCleaned(database_, now(), tableId);
}

void OpenTables::assignStaff(const QString& tableId, const std::optional<QString>& staffId) {
    if (const DiningTable* table = tableWithId(*tables_, tableId))
        assignTables(database_, now(), table->branchId, today(), {{tableId, staffId}});
}

void OpenTables::releasePaid(const QString& tableId, Tugriks paid) {
    // Copied before `giveFree` ends the takeovers, because `correctPaid` needs them afterwards.
    const std::vector<Takeover> taken = state_->takenHere(tableId);
    tellPaid(tableId);
    giveFree(tableId, ReleaseReason::paid);
    correctPaid(taken, paid);
    tellSoon();
}

// The server refuses a release by a till that doesn't hold the table.
void OpenTables::giveFree(const QString& tableId, ReleaseReason reason) {
    if (state_->isHeldHere(tableId)) releaseTable(database_, now(), tableId, reason);
    // From here on it doesn't matter who holds the table: these steps clear what this till has
    // noted about it.
    endTakeovers(tableId, reason);
    clearTriedTickets(database_, tableId);
    for (const TakenOrder& taken : std::vector(state_->taken))
        if (taken.seatedAt == tableId) orders_.forgetTaken(taken.stateId);
    orders_.forget(tableId);
}

void OpenTables::markKitchenSent(const MarkKitchenSentChange& change) {
    // Whoever orders once more doesn't want to pay yet.
    const TableOccupancy* occupancy = state_->occupancyOf(change.tableId);
    if (occupancy && occupancy->billRequestedAt) setBillRequested(change.tableId, false);
    // The current order is set as a whole, and the watch passes it on to `orders_`. Another
    // table's kept order is changed there directly and retains its opening time.
    if (current_.value() && current_->value().id == change.tableId) {
        order().set(withKitchenSends(*order(), change.sends));
    } else if (const TableOrderEntry* entry = state_->orderOf(change.tableId)) {
        orders_.keep(change.tableId, {entry->openedAt, withKitchenSends(entry->order, change.sends)});
    }
    // Another waiter may be about to send the same.
    tellSoon(0ms);
}

}  // namespace zeq

/*
 * Serves the tables of the till's branch to the screens and, through the handlers in module(), to
 * other features. The handlers read the state that open_ holds and pass changes on to open_, so
 * the queries here keep no copy of their own. Staff names and waiters come from live reads of the
 * mirrored staff table. When a pull has ended, the line's state is noted first and tidyUp() then
 * brings tables and reservations into step. Printing a bill also marks the table, but not until
 * the printer has answered.
 */
#include "app/tables/tables_module.h"

#include "app/checkout/checkout.h"
#include "app/checkout/sale_history.h"
#include "app/core/dots.h"
#include "app/core/text.h"
#include "app/database/rows/staff.h"
#include "app/printing/printing.h"
#include "app/sale/sale.h"
#include "app/server/device_policy.h"
#include "app/server/staff_access.h"
#include "app/sync/sync_messages.h"

namespace zeq {

namespace {

// No filter on status or branch, unlike readWaiters: a table can still carry the id of somebody
// who is no longer active or belongs elsewhere, and that name has to be found too.
std::map<QString, QString> readStaffNames(Database& database) {
    std::map<QString, QString> names;
    for (const auto& row : database.all<MirrorStaffRow>())
        names[row.id] = row.displayName;
    return names;
}

// Staff without a branch may serve in this one as well, so a null branch_id passes the filter.
std::vector<Waiter> readWaiters(Database& database) {
    std::vector<Waiter> waiters;
    for (const auto& row :
         database.all<MirrorStaffRow>("WHERE status = 'active' AND (branch_id IS NULL OR branch_id = ?) "
                                      "ORDER BY display_name COLLATE NAMES",
                                      readTillBranch(database).id))
        waiters.push_back({row.id, row.displayName});
    return waiters;
}

std::optional<QString> textOrNothing(const QString& text) {
    return text.isEmpty() ? std::nullopt : std::optional(text);
}

}  // namespace

// Members are built in the order of their declaration in the class, so open_ has to stay declared
// ahead of reservations_, which is handed it here.
TablesModule::TablesModule(Database& database, const Host& host, const ModuleApiClient& api)
    : database_(database),
      host_(host),
      open_(database, host),
      reservations_(database, host, open_),
      store_(database, host, api),
      staffNames_(database, readStaffNames),
      waiters_(database, readWaiters) {
    // The lambda holds the database by reference and not the module, so the database has to
    // outlive it.
    api.bodies().tell(u"reservation.book/*"_s,
                      [&database](const QString& id) { return storedReservation(database, id); });
}

std::vector<DiningTable> TablesModule::branchTables() const {
    return tablesOfBranch(*open_.tables(), host_.answer(CurrentBranchQuery{})->id);
}

bool TablesModule::isOfAnotherBranch(const QString& tableId) const {
    const DiningTable* table = tableWithId(*open_.tables(), tableId);
    return table && table->branchId != host_.answer(CurrentBranchQuery{})->id;
}

std::vector<DiningTable> TablesModule::floorTables() const {
    std::vector<DiningTable> tables = branchTables();
    const QString hall = tables.empty() ? QString() : tables.front().zone;
    for (const auto& [id, entry] : open_.state()->orders) {
        if (tableWithId(tables, id)) continue;
        const DiningTable* known = tableWithId(*open_.tables(), id);
        tables.push_back(
            {.id = id, .name = known ? known->name : goneTableName, .zone = hall, .active = false});
    }
    return tables;
}

// The signed-in person's own name goes first, so it is found even where the mirrored staff table
// does not have that id.
QString TablesModule::staffName(const QString& staffId) const {
    const auto& signedIn = *host_.answer(SignedInStaffQuery{});
    if (signedIn && signedIn->staffId == staffId) return signedIn->displayName;
    const auto name = staffNames_->find(staffId);
    return name == staffNames_->end() ? QString() : name->second;
}

QString TablesModule::waiterOf(const QString& tableId) const {
    const auto staffId = open_.state()->staffIdOf(tableId);
    return staffId ? staffName(*staffId) : QString();
}

// flows_ is the last member and so the first to be destroyed, while open_, which the running print
// still uses, is there. Keep it last.
Task<PrintAnswer> TablesModule::printBill(QString tableId, BillPaperData bill) {
    return runFor(flows_, printAndMark(std::move(tableId), std::move(bill)));
}

Task<PrintAnswer> TablesModule::printAndMark(QString tableId, BillPaperData bill) {
    PrintCommand command{
        {}, u"ТООЦОО"_s, [bill = std::move(bill)](const PaperRoll& roll) { return billPaper(bill, roll); }};
    const PrintAnswer problem = co_await host_.carryOut(std::move(command));
    // Looked up only after the printer has answered: the state may have changed during the wait,
    // and a pointer taken before it could point to nothing.
    const TableOccupancy* occupancy = open_.state()->occupancyOf(tableId);
    // A bill asked for at 19:00 and printed at 19:10 keeps 19:00, because a request that stands is
    // not set again. A failed print marks nothing.
    if (!problem && occupancy && !occupancy->billRequestedAt) open_.setBillRequested(tableId, true);
    co_return problem;
}

// The handlers capture this, so the module must stay where it is for as long as they can be
// called.
TillModule TablesModule::module() {
    return {.id = u"sell"_s,
            .roots = {{u"/v1/tables"_s}},
            .handlers = {
                answers<CurrentTableQuery>([this](auto&) -> auto& { return open_.current(); }),
                answers<UnpaidTablesQuery>([this](auto&) {
                    // Orders that owe nothing, or whose debt is not known, add neither to the
                    // count nor to the sum: debts of 12000, 0 and 8000 give a count of 2 and 20000
                    // due.
                    UnpaidTables unpaid;
                    for (const auto& [id, entry] : open_.state()->orders) {
                        const Tugriks due = open_.owed(id).value_or(Tugriks());
                        unpaid.count += !due.isZero();
                        unpaid.due += due;
                    }
                    return unpaid;
                }),
                answers<TableNameQuery>([this](const TableNameQuery& query) {
                    const DiningTable* table = tableWithId(*open_.tables(), query.tableId);
                    if (table) return textOrNothing(table->name);
                    // A table that is gone is still named while an order stands under its id;
                    // without one there is no name.
                    const bool hasGuests = open_.state()->orderOf(query.tableId);
                    return hasGuests ? std::optional(goneTableName) : std::nullopt;
                }),
                answers<TableStaffNameQuery>([this](const TableStaffNameQuery& query) {
                    // Only an assigned waiter counts here. Who opened the table is not used in
                    // their place, as waiterOf() does through staffIdOf().
                    const auto& waiters = open_.state()->waiters;
                    const auto waiter = waiters.find(query.tableId);
                    return waiter == waiters.end() ? std::nullopt : textOrNothing(staffName(waiter->second));
                }),
                answers<TableGuestsQuery>([this](const TableGuestsQuery& query) {
                    const TableOccupancy* occupancy = open_.state()->occupancyOf(query.tableId);
                    return occupancy ? occupancy->guests : std::nullopt;
                }),
                answers<GuestsElsewhereQuery>([this](const GuestsElsewhereQuery& query) {
                    const auto ended = open_.endedElsewhere(query.tableId);
                    if (!ended) return std::optional<GuestsElsewhere>();
                    const QString text = ended->text(open_.state()->deviceId);
                    const bool mayHaveSent = open_.mayBeSentElsewhere(query.tableId);
                    return std::optional(GuestsElsewhere{withDots({text, clockText(ended->at)}),
                                                         ended->isPaid(), mayHaveSent});
                }),
                carriesOut<HearOfTableCommand>([this](auto) { return open_.hearOfCurrent(); }),
                carriesOut<DoubtPaidTwiceCommand>(
                    [this](DoubtPaidTwiceCommand command) { return open_.doubtPaidTwice(command.isPaid); }),
                writes<ParkTableOrderChange>([this](auto&) { open_.park(); }),
                writes<LeaveTableChange>([this](auto&) { open_.leave(); }),
                writes<ShowTableBillChange>(
                    [this](const ShowTableBillChange& change) { open_.showBill(change.shown); }),
                hears<PullEnded>([this](PullEnded pull) {
                    // Whatever else came of the pull, any outcome but offline counts as a working
                    // line. tidyUp() runs after an offline pull too.
                    open_.noticeLine(pull.result.outcome != SyncPullOutcome::offline);
                    return tidyUp();
                }),
                writes<ReleasePaidTableChange>([this](const ReleasePaidTableChange& change) {
                    open_.releasePaid(change.tableId, change.paid);
                }),
                writes<MarkKitchenSentChange>(
                    [this](const MarkKitchenSentChange& change) { open_.markKitchenSent(change); }),
            }};
}

// Nothing in here waits, so the steps run through in one go, and the state cannot change in a
// pause between them. A step that waits would end that.
Task<> TablesModule::tidyUp() {
    open_.shareOrders();
    open_.releaseForgotten();
    open_.followSeated();
    open_.claimUnheld();
    open_.noticeLost();
    open_.tellTakeoversAgain();
    reservations_.forgetOvertaken();
    co_return;
}

}  // namespace zeq

/*
 * Carries the drawer through its day: opening, cash moves, counting, closing and the paper. The
 * live state comes from the database, and the live totals are counted from that state, so methods
 * write rows and don't change the figures by hand. Closing takes two steps: closeOf puts together
 * a full close without storing anything, and closeDay checks it against the present state before
 * it is stored. Other parts of the till come in through the handlers of module(), which call the
 * same private methods. Printing takes a finished close, either one just made or one read back
 * from the database.
 */
#include "app/drawer/drawer_module.h"

#include <algorithm>

#include "app/admin/branch.h"
#include "app/checkout/checkout.h"
#include "app/core/text.h"
#include "app/database/outbox.h"
#include "app/database/rows/drawer.h"
#include "app/database/unread_lists.h"
#include "app/drawer/closed_day_summary.h"
#include "app/drawer/drawer_totals.h"
#include "app/members/member.h"
#include "app/printing/printing.h"
#include "app/sale/sale.h"
#include "app/server/terminal_device.h"

namespace zeq {

/// What was given for orders that aren't sold, as it comes into a day's figures, or leaves them.
static std::vector<DrawerCashMove> unsoldMoves(const QString& dayId, Instant at, Tugriks cash, Tugriks card) {
    // The moves carry no id. openDay gives them one because they become rows; closeOf leaves them
    // without, since they are kept only within the close.
    std::vector<DrawerCashMove> moves;
    if (!cash.isZero())
        moves.push_back({.dayId = dayId, .at = at, .amount = cash, .reason = DrawerMoveReason::unsold});
    if (!card.isZero())
        moves.push_back({.dayId = dayId,
                         .note = formatMoney(card),
                         .at = at,
                         .amount = card,
                         .reason = DrawerMoveReason::cardUnsold});
    return moves;
}

// Either right is enough.
bool mayCloseDrawerDay(const StaffAccess& person) {
    return person.hasPermission(Permission::settingsWrite) || person.hasPermission(Permission::shiftsManage);
}

// Members are made in the order in which the class declares them, so state_ and count_ exist
// before totals_, whose reader uses both. The reader holds `this`, so the module must stay where
// it was made. count_ keeps what it has read from one call to the next.
DrawerModule::DrawerModule(Database& database, Host& host, const Observable<QString>& shopName)
    : database_(database),
      host_(host),
      shopName_(shopName),
      state_(database, readDrawerState),
      totals_(database, [this](Database& from) { return count_.read(from, *state_); }),
      dayChanges_(database, tableSet("local_drawer_days")) {}

// The handlers hold `this` and must not be called once the module is gone. Those marked `-> auto&`
// hand out the module's own observables; without it they would try to return copies.
TillModule DrawerModule::module() {
    return {.id = u"drawer"_s,
            .handlers = {
                answers<DayOpenQuery>([this](auto&) -> auto& { return dayOpen(); }),
                answers<ClosedDaysQuery>([this](auto& query) { return closedDays(query.days); }),
                answers<ClosedDayChangesQuery>([this](auto&) -> auto& { return dayChanges_; }),
                writes<MoveDepositCashChange>([this](auto& change) { return moveDeposit(change); }),
                writes<ForgetDepositCashChange>([this](auto& change) { forgetDeposit(change.id); }),
                carriesOut<PrintDrawerDayCommand>(
                    [this](PrintDrawerDayCommand command) { return printDay(std::move(command)); }),
            }};
}

const Observable<bool>& DrawerModule::dayOpen() {
    // Made once and never replaced, so a reference given out earlier stays good as long as the
    // module.
    if (!dayOpen_) dayOpen_.emplace([this] { return state_->openDay.has_value(); }, state_);
    // Whoever asks in the same turn as the change isn't told the old answer.
    dayOpen_->set(state_->openDay.has_value());
    return *dayOpen_;
}

QString DrawerModule::personName() const {
    const auto& person = *host_.answer(SignedInStaffQuery{});
    return person ? person->displayName : QString();
}

bool DrawerModule::mayCloseDay() const {
    const auto& person = *host_.answer(SignedInStaffQuery{});
    return person && mayCloseDrawerDay(*person);
}

// requirePermission is reached only by somebody who has neither right, and then asks for
// shiftsManage. Asking for it straight away would stop a person who has only settingsWrite.
void DrawerModule::requireDayRight() const {
    if (!mayCloseDay()) requirePermission(host_, Permission::shiftsManage);
}

void DrawerModule::openDay(Tugriks openingCash) {
    requireDayRight();
    if (valueForRule(state_).openDay) return;
    // One moment serves for the id, the business day, the opening and the moves, so they can't
    // fall on two sides of midnight.
    const Instant time = now();
    // A till that was given none yet works for the first, and for its own as soon as it hears of it.
    const CurrentBranch& branch = *host_.answer(CurrentBranchQuery{});
    // Without an assigned branch the id stays empty here, and closeOf fills it in when the day is
    // closed.
    const DrawerDay day{.id = newUuidV7(time),
                        .businessDate = businessDay(time),
                        .branchId = branch.assigned ? branch.id : QString(),
                        .openedBy = personName(),
                        .openedAt = time,
                        .openingCash = openingCash};
    // The day and the moves that correct its figures are stored together or not at all: a day
    // without them would count money for unsold orders a second time once the sale is made.
    database_.transaction([&] {
        storeOpenedDay(database_, day, beginningMark(database_, *state_));
        // It was counted when it came in; now the sale may count it, or somebody gives it back.
        // What went back overnight is missing in the opening cash, but still to come on the card terminal's
        // paper.
        const Tugriks cash = host_.answer(GivenForUnsoldQuery{{}, PaymentKind::cash});
        // Both amounts go in below zero. With 30 000 in cash held for an unsold order, a move of
        // -30 000 puts 30 000 into cashOut; when the order is sold, its payment of 30 000 comes in
        // with the sales and the two cancel out. The card amount is what the last close counted,
        // not what is held now.
        for (DrawerCashMove& move : unsoldMoves(day.id, time, -cash, -state_->lastCardUnsold)) {
            move.id = newUuidV7(time);
            storeDrawerMove(database_, move);
        }
    });
}

void DrawerModule::moveCash(Tugriks amount, DrawerMoveReason reason, const QString& note) {
    requireDayRight();
    // An amount of zero leaves no row either.
    if (!valueForRule(state_).openDay || amount.isZero()) return;
    const Instant time = now();
    storeDrawerMove(database_, {.id = newUuidV7(time),
                                .dayId = state_->openDay->id,
                                .by = personName(),
                                .note = note,
                                .at = time,
                                .amount = amount,
                                .reason = reason});
}

std::optional<Refusal> DrawerModule::moveDeposit(const MoveDepositCashChange& change) {
    // What moves no cash needs no drawer; without a day it stands on the next one's paper.
    const bool isOpen = valueForRule(state_).openDay.has_value();
    // Only cash with an amount above or below zero is refused. A card deposit of 20 000 taken
    // before opening is stored with an empty day id, and storeOpenedDay gives it to the next day.
    if (!isOpen && !change.byCard && !change.amount.isZero())
        return Refusal{u"Өдөр нээгээгүй тул бэлэн урьдчилгаа авах, буцаах боломжгүй."_s, {}};
    // The row takes the id of the change, by which forgetDeposit finds it again.
    storeDrawerMove(database_,
                    {.id = change.id,
                     .dayId = isOpen ? state_->openDay->id : QString(),
                     .by = personName(),
                     .note = change.note,
                     .at = now(),
                     .amount = change.amount,
                     .reason = change.byCard ? DrawerMoveReason::cardDeposit : DrawerMoveReason::deposit});
    return {};
}

void DrawerModule::forgetDeposit(const QString& id) {
    // What a closed day has counted stays.
    const auto move = database_.find<LocalDrawerMoveRow>(id);
    const auto& day = state_->openDay;
    // With no day open, only a move that belongs to no day yet may go. An id that isn't found
    // changes nothing.
    if (move && (move->dayId.isEmpty() || (day && move->dayId == day->id)))
        database_.remove<LocalDrawerMoveRow>(id);
}

// Nothing is stored here, so it can be called again and again while the drawer is counted. Each
// call takes the time, the totals and the mark anew.
DrawerDayClose DrawerModule::closeOf(const DayCloseForm& form) const {
    const Instant time = now();
    const auto& person = *host_.answer(SignedInStaffQuery{});
    const auto& terminal = *host_.answer(ThisTerminalQuery{});
    DrawerDayClose close{.day = state_->openDay.value_or(DrawerDay()),
                         .closedBy = personName(),
                         .tillName = terminal.deviceId.isEmpty() ? QString() : terminal.displayName,
                         .totals = *totals_,
                         .moves = state_->moves,
                         .mark = readDrawerMark(database_)};
    if (person) close.staffId = person->staffId;
    // Without an open day the close still gets an id and a date of its own, but closeDay refuses
    // it.
    if (close.day.id.isEmpty()) {
        close.day.id = newUuidV7(time);
        close.day.businessDate = businessDay(time);
    }
    // These moves aren't rows, so totals_ doesn't know them: each is counted by hand and added to
    // the list. Counting comes first, as the move is emptied when it is pushed. With 30 000 held
    // in cash, cashIn grows by 30 000, which the next opening takes out again.
    for (DrawerCashMove& move :
         unsoldMoves(close.day.id, time, host_.answer(GivenForUnsoldQuery{{}, PaymentKind::cash}),
                     host_.answer(GivenForUnsoldQuery{{}, PaymentKind::card}))) {
        countMove(close.totals, move);
        close.moves.push_back(std::move(move));
    }
    if (close.day.branchId.isEmpty()) close.day.branchId = host_.answer(CurrentBranchQuery{})->id;
    // Has to be set before storing: storeClosedDay reads it without asking whether it is there.
    close.day.closedAt = time;
    // Comes last, so that the form is set against figures that already hold the unsold money.
    fillDayClose(close, form, state_->lastKept);
    return close;
}

std::optional<Refusal> DrawerModule::closeDay(const DrawerDayClose& close) {
    requireDayRight();
    // The ids are compared because the close was made earlier: one made for a day that has since
    // been closed must not close the day opened after it.
    if (!valueForRule(state_).openDay || state_->openDay->id != close.day.id)
        return Refusal{u"Өдөр хаагдсан байна."_s};
    // A sale that is on its way has its cash in this count and its time in this day: it would stand in
    // neither.
    if (host_.answer(LastSaleState{})->isBeingPaid())
        return Refusal{u"Борлуулалт бүртгэгдэж байна. Түр хүлээнэ үү."_s};
    // What can't be read is left out only where the close says so.
    if (!totals_.error().isEmpty() || totals_->unread != close.totals.unread)
        return Refusal{u"Өдрийн борлуулалтыг уншиж чадсангүй. Өдөр хаагдсангүй."_s};
    // The form is emptied and the event published only after storing. If storing throws, what was
    // counted is still there for another try.
    storeClosedDay(database_, close);
    closeForm_ = {};
    host_.publish(DayClosedEvent());
    return {};
}

std::vector<SalesPart> DrawerModule::waysOf(const DrawerDayTotals& totals) const {
    const auto& methods = *host_.answer(PaymentMethodsQuery{});
    std::vector<SalesPart> ways;
    for (const SalesPart& part : salesParts()) {
        const auto takes = [&part](const PaymentMethod& method) {
            return method.enabled && method.kind == part.kind;
        };
        // Cash always stands. Another kind needs an enabled method of that kind. The part without
        // a kind stands when at least one member may buy on credit.
        const bool isOn =
            part.kind ? part.kind == PaymentKind::cash || std::ranges::any_of(methods, takes)
                      : std::ranges::any_of(*host_.answer(MembersQuery{}), &MemberProfile::loanEnabled);
        // A sum keeps its line. If card was switched off at noon after taking 45 000, it is still
        // listed; with a sum of zero it is left out.
        if (isOn || !(totals.*part.sum).isZero()) ways.push_back(part);
    }
    return ways;
}

DayClosePrint DrawerModule::printOf(const DrawerDayClose& close) const {
    // With its day the till may have gone to another branch.
    const auto& branches = *host_.answer(BranchListQuery{});
    // Looked up by the branch kept in the close, not the present one. If the list no longer has
    // it, the name stays empty, and so does the shop's name if none was set.
    const auto branch = std::ranges::find(branches, close.day.branchId, &Branch::id);
    const QString branchName = branch == branches.end() ? QString() : branch->name;
    return {shopName_->isEmpty() ? branchName : *shopName_, branchName, close, waysOf(close.totals)};
}

Task<PrintAnswer> DrawerModule::print(DrawerDayClose close) {
    // What is printed is put together now and moved into the command, so the paper doesn't change
    // if the day or the branch does before the printer gets to it.
    PrintCommand command{{}, u"ӨДРИЙН ХААЛТ"_s, [day = printOf(close)](const PaperRoll& roll) {
                             return dayClosePaper(day, roll);
                         }};
    return host_.carryOut(std::move(command));
}

std::vector<ClosedDaySummary> DrawerModule::closedDays(const DateRange& days) const {
    std::vector<ClosedDaySummary> summaries;
    for (const DrawerDayClose& close : readClosedDays(database_, days))
        summaries.push_back(closedDaySummaryOf(close));
    return summaries;
}

// The command is taken by value because a coroutine may go on after its caller's variables are
// gone.
Task<PrintAnswer> DrawerModule::printDay(PrintDrawerDayCommand command) {
    const auto found = readClosedDay(database_, command.dayId);
    // An open day, an unknown id and a day of another business get this answer too.
    if (!found) co_return PrintProblem::unreadable;
    co_return co_await print(*found);
}

}  // namespace zeq

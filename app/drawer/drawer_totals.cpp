/*
 * Works out a day's figures from the sales, returns, credit entries and moves kept since the last
 * close. A mark names the last sale, return and credit entry that were already counted, and what
 * was kept behind them belongs to the day. DrawerCount::read finds that mark, takes the sales from
 * its running sum and adds the rest with drawerDayTotals. The mark that readDrawerMark takes for a
 * close is where the next day's count begins.
 */
#include "app/drawer/drawer_totals.h"

#include <algorithm>
#include <set>

#include "app/checkout/sale_history.h"
#include "app/checkout/sale_returns.h"
#include "app/database/outbox.h"

namespace zeq {

namespace {

// The count and the full amount go up whatever became of the money; the cash and card sums follow
// each payment's status. A return of 50 000, with 30 000 handed over in cash and 20 000 waiting on
// a card, adds 50 000, 30 000 and 20 000. Were the cash still waiting, cashRefunds would stay as
// it was, since that money is still in the drawer.
void addReturn(DrawerDayTotals& totals, const SaleReturnRecord& record) {
    ++totals.refundCount;
    totals.refunds += record.amount();
    for (const RefundPayment& refund : record.refunds) {
        const bool isPaid =
            refund.status == RefundPaymentStatus::handed || refund.status == RefundPaymentStatus::confirmed;
        if (refund.kind == PaymentKind::cash && isPaid) totals.cashRefunds += refund.amount;
        // Of a deposit somebody still has to say that it went back; its customer is here with his card.
        const bool isWaiting = refund.status == RefundPaymentStatus::waiting;
        if (refund.kind == PaymentKind::card && (isPaid || isWaiting)) totals.cardRefunds += refund.amount;
    }
}

// None if there is no id or no such method; the repayment then counts neither as cash nor as card.
std::optional<PaymentKind> kindOf(const std::vector<PaymentMethod>& methods,
                                  const std::optional<QString>& id) {
    const auto method = std::ranges::find(methods, id, &PaymentMethod::id);
    return method == methods.end() ? std::nullopt : std::optional(method->kind);
}

/// The last ones that were kept before the first of a moment or later: what came behind that one counts,
/// whatever time it bears.
DrawerMark markBefore(Database& database, Instant moment) {
    // Finds the first row at or after the moment and takes the last one stored before it. With
    // rows 1 to 3 at 09:00, 10:00 and 09:30 and the moment 10:00, the first is row 2, so row 1 is
    // the mark and row 3 still counts. If no row is that late, the largest 64-bit number stands in
    // and the table's last row is the mark. Without one the id is empty.
    const auto last = [&](const QByteArray& table, const QByteArray& time, const QByteArray& more = {}) {
        // In SQLite a plus before a column keeps an index on it from being used for that test,
        // which leaves the search to go by rowid.
        return database
            .value<QString>("SELECT id FROM " + table + " WHERE +registration = ?1 AND rowid < COALESCE((" +
                                "SELECT MIN(rowid) FROM " + table + " WHERE registration = ?1 AND " + time +
                                " >= ?2), 9223372036854775807)" + more + " ORDER BY rowid DESC LIMIT 1",
                            readRegistrationId(database), moment)
            .value_or(QString());
    };
    // Unfinished returns may be forgotten again: they mark nothing.
    return {.saleId = last("local_sales", "completed_at"),
            .returnId = last("local_sale_returns", "completed_at", " AND +stage = 'done'"),
            .creditEntryId = last("local_loan_entries", "occurred_at")};
}

}  // namespace

Instant drawerTotalsStart(const DrawerState& state, Instant now) {
    if (state.lastClosedAt) return *state.lastClosedAt;
    // Counts from the start of the business day, not from the opening, so sales made before the
    // drawer was opened are included. Without an open day, today's start is taken.
    const auto openedAt = state.openDay ? state.openDay->openedAt : std::nullopt;
    return startOfDay(businessDay(openedAt.value_or(now)));
}

// Adds to the totals it is given, so a day can be summed in parts: the sales first, then
// everything else on top.
DrawerDayTotals drawerDayTotals(const DrawerBooks& books, DrawerDayTotals totals) {
    totals.saleCount += qint64(books.sales.size());
    std::ranges::copy(books.unread, std::back_inserter(totals.unread));
    for (const auto& payments : books.sales) {
        // A sale of 80 000 with 30 000 from a deposit and 50 000 in cash adds only the 50 000.
        for (const PaymentTender& payment : payments) {
            // A deposit came in on the day when the appointment was made.
            if (!payment.deposit) totals.*salesPartOf(payment.kind).sum += payment.amount;
        }
    }
    for (const SaleReturnRecord& record : books.returns)
        addReturn(totals, record);
    // What was typed wrongly and taken back never came in. Refused by the server, it may be taken back again.
    std::set<QString> takenBack;
    // Gives the repayment that an entry makes or takes back. A reversal is matched only within
    // these books: if its repayment was counted in an earlier day, nothing is found and this day's
    // figures stay as they are. takenBack lets only the first reversal of a repayment count.
    const auto repaymentOf = [&](const LoanEntry& entry) -> const LoanEntry* {
        if (entry.type == LoanEntryType::repayment) return &entry;
        if (entry.type != LoanEntryType::reversal) return nullptr;
        const auto reversed =
            std::ranges::find(books.credit, entry.reversedEntryId.value_or(QString()), &LoanEntry::id);
        const bool isRepayment = reversed != books.credit.end() && reversed->type == LoanEntryType::repayment;
        return isRepayment && takenBack.insert(reversed->id).second ? &*reversed : nullptr;
    };
    for (const LoanEntry& entry : books.credit) {
        if (entry.type == LoanEntryType::sale) totals.creditSales += entry.amount;
        const LoanEntry* paid = repaymentOf(entry);
        // A reversal goes by the method of the repayment it takes back. An entry of -10 000 in
        // cash raises cashRepaid by 10 000, its reversal of 10 000 brings it back to 0, and a
        // second reversal changes nothing.
        const auto kind = paid ? kindOf(books.methods, paid->methodId) : std::nullopt;
        if (kind == PaymentKind::cash) totals.cashRepaid -= entry.amount;
        if (kind == PaymentKind::card) totals.cardRepaid -= entry.amount;
    }
    for (const DrawerCashMove& move : books.moves)
        countMove(totals, move);
    return totals;
}

// Cash is split by its sign, so both sums grow upwards: -5 000 adds 5 000 to cashOut. Card sums
// keep the sign: -20 000 at the opening and 35 000 at the close leave cardUnsold at 15 000.
void countMove(DrawerDayTotals& totals, const DrawerCashMove& move) {
    (move.cash() < Tugriks() ? totals.cashOut -= move.cash() : totals.cashIn += move.cash());
    if (move.isByCard())
        (move.reason == DrawerMoveReason::cardUnsold ? totals.cardUnsold : totals.cardDeposits) +=
            move.amount;
}

DrawerMark readDrawerMark(Database& database) {
    // No row is expected to be this late, so each table's last one becomes the mark.
    DrawerMark mark = markBefore(database, startOfDay(QDate(9999, 1, 1)));
    // Unfinished returns are named one by one, because they may be stored before the marked one
    // and yet be finished on a later day.
    for (const UnfinishedReturn& begun : SaleReturns(database).unfinished())
        mark.openReturns << begun.record.id;
    return mark;
}

DrawerMark beginningMark(Database& database, const DrawerState& state) {
    return state.mark ? *state.mark : markBefore(database, drawerTotalsStart(state, now()));
}

DrawerDayTotals DrawerCount::readSales(Database& database, const QString& markedSale) {
    // The sum holds for one business and one beginning. After a close the marked sale is another,
    // and counting starts afresh.
    const QStringList beginning{readRegistrationId(database), markedSale};
    // The last one may have been read in a transaction that was taken back.
    if (beginning != beginning_ ||
        !database.value<qint64>("SELECT 1 FROM local_sales WHERE id = ?", lastSale_)) {
        beginning_ = beginning;
        lastSale_ = markedSale;
        sold_ = {};
    }
    const auto last = database.value<QString>("SELECT id FROM local_sales ORDER BY rowid DESC LIMIT 1");
    auto sales = SaleHistory(database).paymentsBehind(lastSale_);
    const bool isWhole = sales.unread.empty();
    // Adds only the new sales to the sum so far: with 120 000 from three sales, a fourth of 15 000
    // gives 135 000 and a count of 4.
    DrawerDayTotals sold =
        drawerDayTotals({.sales = std::move(sales.entries), .unread = std::move(sales.unread)}, sold_);
    // With an unreadable sale among them nothing is remembered, so the same sales are read again
    // next time and none is added twice.
    if (isWhole && last) {
        lastSale_ = *last;
        sold_ = sold;
    }
    return sold;
}

DrawerDayTotals DrawerCount::read(Database& database, const DrawerState& state) {
    const DrawerMark mark = beginningMark(database, state);
    auto returns = SaleReturns(database).finishedBehind(mark.returnId, mark.openReturns);
    // All but the sales is read whole each time: a reversal, for one, must find its repayment in
    // the same list.
    return drawerDayTotals({.returns = std::move(returns.entries),
                            .credit = readLoanEntriesBehind(database, mark.creditEntryId),
                            .moves = state.moves,
                            .methods = readPaymentMethods(database),
                            .unread = std::move(returns.unread)},
                           readSales(database, mark.saleId));
}

}  // namespace zeq

#pragma once

#include <QStringList>
#include <optional>
#include <vector>

#include "app/admin/payment_method.h"
#include "app/checkout/books_read.h"
#include "app/core/clock.h"
#include "app/core/names.h"
#include "app/core/values.h"

namespace zeq {

enum class KitIconName;

/// One business day of this till's drawer.
struct DrawerDay {
    QString id;
    QDate businessDate;
    /// Empty: none.
    QString branchId;
    QString openedBy;
    std::optional<Instant> openedAt;
    Tugriks openingCash;
    /// None: the day is open.
    std::optional<Instant> closedAt;
    bool operator==(const DrawerDay&) const = default;
};

/// That a day before today is still open; empty: it isn't.
QString leftOpenText(const DrawerDay& day);

/// "08:05"; of another day "03/13 08:05".
QString clockSeenFrom(QDate day, Instant moment);

/// The till notes some by itself. `deposit`: of an appointment. `unsold`: what was given for orders that
/// aren't sold, so that it counts on the day when it came in. `card…`: it went through the terminal.
enum class DrawerMoveReason { supplier, bank, change, other, deposit, cardDeposit, unsold, cardUnsold };
template <>
std::span<const Name<DrawerMoveReason>> namesOf<DrawerMoveReason>();

/// Cash put into the drawer or taken out of it, outside sales.
struct DrawerCashMove {
    /// Empty: read back from a closed day.
    QString id;
    QString dayId;
    QString by;
    QString note;
    Instant at;
    /// Below 0: taken out.
    Tugriks amount;
    DrawerMoveReason reason = DrawerMoveReason::other;

    /// What it changed in the drawer.
    Tugriks cash() const { return isByCard() ? Tugriks() : amount; }
    bool isByCard() const {
        return reason == DrawerMoveReason::cardDeposit || reason == DrawerMoveReason::cardUnsold;
    }
    bool operator==(const DrawerCashMove&) const = default;
};

/// "Банк · Хаан": why cash was moved, with the note.
QString moveText(const DrawerCashMove& move);
/// "08:05"; with its date, where it was noted before this day was opened, on another one.
QString moveTime(const DrawerDay& day, const DrawerCashMove& move);

/// So many banknotes of one face value.
struct CashNoteCount {
    qint64 note = 0;
    qint64 count = 0;
    bool operator==(const CashNoteCount&) const = default;
};
/// Face values, in the order in which they are counted and printed.
const std::vector<qint64>& banknotes();
Tugriks cashOf(const std::vector<CashNoteCount>& notes);

/// What a day brought, of all kinds of payment.
struct DrawerDayTotals {
    Tugriks cashSales, cashRefunds;
    /// Repaid debts of members.
    Tugriks cashRepaid;
    Tugriks cashIn, cashOut;
    Tugriks cardSales, transferSales, qpaySales, storepaySales, creditSales;
    /// What the card terminal took beside the sales: debts of members, deposits for appointments, money for
    /// orders that aren't sold; and what it gave back for goods.
    Tugriks cardRepaid, cardDeposits, cardUnsold, cardRefunds;
    Tugriks refunds;
    qint64 refundCount = 0;
    qint64 saleCount = 0;
    /// Sales and returns that stand in none of the figures, because they can't be read any more.
    std::vector<UnreadEntry> unread = {};

    Tugriks sales() const;
    Tugriks netSales() const { return sales() - refunds; }
    bool operator==(const DrawerDayTotals&) const = default;
};

/// One way in which sales are paid. The sum, the screen, the paper and what is stored go through all of them.
struct SalesPart {
    const char16_t* key;
    const char16_t* label;
    KitIconName icon;
    Tugriks DrawerDayTotals::*sum;
    /// None: on credit.
    std::optional<PaymentKind> kind = {};
};
std::span<const SalesPart> salesParts();
const SalesPart& salesPartOf(PaymentKind kind);

/// "№A-17 6 900 ₮, №A-19 1 200 ₮".
QString unreadText(const std::vector<UnreadEntry>& entries);

Tugriks expectedDrawerCash(Tugriks openingCash, const DrawerDayTotals& totals);

/// What a close has counted, by the order in which it was kept: the clock may have been wrong. Each is the
/// last of its kind; empty: there was none.
struct DrawerMark {
    QString saleId;
    QString returnId;
    QString creditEntryId;
    /// Returns that had begun by then and weren't finished: the day that finishes them counts them.
    QStringList openReturns;
    bool operator==(const DrawerMark&) const = default;
};

/// How a day ended: its figures, the counted cash, and what became of it.
struct DrawerDayClose {
    DrawerDay day;
    std::optional<QString> staffId;
    QString closedBy;
    QString tillName;
    DrawerDayTotals totals;
    std::vector<CashNoteCount> notes;
    /// Why the counted cash isn't the expected; empty: nobody said.
    QString reason;
    /// Stays in the drawer for the next day.
    Tugriks keep;
    std::vector<DrawerCashMove> moves;
    /// None: closed before this was stored.
    std::optional<DrawerMark> mark;

    Tugriks expected() const { return expectedDrawerCash(day.openingCash, totals); }
    Tugriks counted() const { return cashOf(notes); }
    Tugriks collected() const { return counted() - keep; }
    /// Why the counted cash isn't the expected, and what the figures leave out.
    QString explanation() const;
    bool operator==(const DrawerDayClose&) const = default;
};

}  // namespace zeq

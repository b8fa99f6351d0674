/*
 * Holds the rules of a drawer day that the screen, the paper and the stored form share: which ways
 * to pay there are, which banknotes, how moves and moments are worded, and how much cash should be
 * in the drawer. The table in salesParts() ties each way to pay to its figure in DrawerDayTotals,
 * and sums and lists run over that table instead of naming the figures. The expected cash comes
 * from the day's totals, the counted cash from the banknotes, and explanation() compares the two.
 */
#include "app/drawer/drawer_day.h"

#include "app/core/dots.h"
#include "app/core/text.h"
#include "app/kit/look/kit_icon_name.h"

namespace zeq {

QString leftOpenText(const DrawerDay& day) {
    if (day.businessDate == today()) return {};
    return day.businessDate == today().addDays(-1) ? u"Өчигдрийн өдөр хаагдаагүй"_s
                                                   : u"Өмнөх өдөр хаагдаагүй"_s;
}

QString clockSeenFrom(QDate day, Instant moment) {
    // Compares business days, not calendar dates, and the date it prints is that of the business
    // day too.
    const QDate own = businessDay(moment);
    return (own == day ? QString() : own.toString(u"MM/dd "_s)) + clockText(moment);
}

template <>
std::span<const Name<DrawerMoveReason>> namesOf<DrawerMoveReason>() {
    static constexpr Name<DrawerMoveReason> names[] = {
        {DrawerMoveReason::supplier, u"supplier", u"Нийлүүлэгч"},
        {DrawerMoveReason::bank, u"bank", u"Банк"},
        {DrawerMoveReason::change, u"change", u"Задгай"},
        {DrawerMoveReason::other, u"other", u"Бусад"},
        {DrawerMoveReason::deposit, u"deposit", u"Урьдчилгаа"},
        {DrawerMoveReason::cardDeposit, u"card_deposit", u"Урьдчилгаа, картаар"},
        {DrawerMoveReason::unsold, u"unsold", u"Бүртгэгдээгүй борлуулалт"},
        {DrawerMoveReason::cardUnsold, u"card_unsold", u"Бүртгэгдээгүй борлуулалт, картаар"},
    };
    return names;
}

QString moveText(const DrawerCashMove& move) {
    return withDots({labelOf(move.reason), move.note});
}

QString moveTime(const DrawerDay& day, const DrawerCashMove& move) {
    // Only a move noted before the opening can need a date. Without an opening time there is
    // nothing to compare with, and the clock time stands alone.
    return day.openedAt && move.at < *day.openedAt ? clockSeenFrom(businessDay(*day.openedAt), move.at)
                                                   : clockText(move.at);
}

const std::vector<qint64>& banknotes() {
    // Largest first. The last one must stay the smallest, because needsReason() takes it as the
    // least gap that needs a reason.
    static const std::vector<qint64> faces{20000, 10000, 5000, 1000, 500, 100, 50, 20, 10};
    return faces;
}

Tugriks cashOf(const std::vector<CashNoteCount>& notes) {
    Tugriks total;
    for (const CashNoteCount& each : notes)
        total += Tugriks(each.note * each.count);
    return total;
}

std::span<const SalesPart> salesParts() {
    using enum PaymentKind;
    // The order is the one in which the paper lists the ways by default. A new way needs a figure
    // in DrawerDayTotals and an entry here; sales() then counts it.
    static constexpr SalesPart parts[] = {
        {u"cash", u"Бэлэн", KitIconName::cash, &DrawerDayTotals::cashSales, cash},
        {u"card", u"Карт", KitIconName::payment, &DrawerDayTotals::cardSales, card},
        {u"transfer", u"Шилжүүлэг", KitIconName::transfer, &DrawerDayTotals::transferSales, transfer},
        {u"qpay", u"QPay", KitIconName::qr, &DrawerDayTotals::qpaySales, qpay},
        {u"storepay", u"StorePay", KitIconName::smartphone, &DrawerDayTotals::storepaySales, storepay},
        {u"credit", u"Зээлээр", KitIconName::person, &DrawerDayTotals::creditSales},
    };
    return parts;
}

const SalesPart& salesPartOf(PaymentKind kind) {
    // The result is dereferenced without a check, so any kind passed in must have an entry in the
    // table. Credit can't be found this way, as it has none.
    return *std::ranges::find(salesParts(), std::optional(kind), &SalesPart::kind);
}

Tugriks DrawerDayTotals::sales() const {
    Tugriks all;
    for (const SalesPart& part : salesParts())
        all += this->*part.sum;
    return all;
}

QString unreadText(const std::vector<UnreadEntry>& entries) {
    QStringList texts;
    for (const auto& [number, amount] : entries)
        texts << u'№' + number + u' ' + formatMoney(amount);
    return texts.join(u", "_s);
}

QString DrawerDayClose::explanation() const {
    // A reason may still be stored from a count that was corrected later; it is told only while
    // the counted cash differs from the expected.
    return withDots({counted() == expected() ? QString() : reason,
                     totals.unread.empty() ? QString() : u"Уншигдаагүй: "_s + unreadText(totals.unread)});
}

Tugriks expectedDrawerCash(Tugriks openingCash, const DrawerDayTotals& totals) {
    // Refunds and cash taken out are positive figures, hence the minus: 50 000 + 120 000 + 10 000
    // + 5 000 - 3 000 - 20 000 makes 162 000. Card and other cashless figures stay out, as they
    // never reach the drawer.
    return openingCash + totals.cashSales + totals.cashRepaid + totals.cashIn - totals.cashRefunds -
           totals.cashOut;
}

}  // namespace zeq

/*
 * Lays out the paper of a closed business day: head, sales by means of payment, cash moved in and
 * out, the drawer's reckoning, the counted notes and a line to sign. dayClosePaper() hands the day
 * to a DayCloseWriter, whose write methods append blocks to one list in printing order. Sums are
 * worked out while printing from the fields of DayClosePrint, so the paper adds up only if the
 * caller has filled these consistently.
 */
#include "app/printing/day_close_paper.h"

#include "app/core/text.h"

namespace zeq {

// The count of notes is the one source of counted cash: 3 notes of 20000 and 2 of 5000 give 70000.
// Without notes it is 0, and the drawer section then shows the whole expected sum as missing.
Tugriks DayClosePrint::countedCash() const {
    Tugriks total;
    for (const Notes& note : notes)
        total += Tugriks(note.value * note.count);
    return total;
}

namespace {

// Monday comes first, as QDate::dayOfWeek() counts from 1 for Monday to 7 for Sunday; the index is
// that number less 1.
constexpr const char16_t* weekdays[] = {u"Даваа",  u"Мягмар", u"Лхагва", u"Пүрэв",
                                        u"Баасан", u"Бямба",  u"Ням"};

// Carries no currency sign: the paper's last line names the currency once for all amounts.
QString money(Tugriks amount) {
    return groupedDigits(amount.value);
}

// Serves for one paper: write() moves the blocks out at its end. Sizes are given as parts of the
// roll's base size, so the layout scales with the paper.
class DayCloseWriter {
  public:
    DayCloseWriter(const DayClosePrint& day, double base) : day_(day), base_(base) {}

    std::vector<PaperBlock> write() {
        writeHead();
        writeSales();
        writeMoves();
        writeDrawer();
        writeNotes();
        rule();
        gap(1);
        text(u"Гарын үсэг: ______________"_s, 1, TextWeight::regular, Qt::AlignLeft);
        gap(0.5);
        text(u"Мөнгөн дүн ₮"_s, 0.85, TextWeight::regular);
        // A member isn't moved on return by itself; without std::move the whole list would be
        // copied.
        return std::move(blocks_);
    }

  private:
    void text(const QString& words, double part, TextWeight weight, Qt::Alignment align = Qt::AlignHCenter) {
        blocks_.push_back(paperText(
            {.text = words, .size = part * base_, .weight = weight, .align = align, .lineHeight = 1.25}));
    }
    void gap(double part) { blocks_.push_back(paperGap(part * base_)); }
    void rule() { blocks_.push_back(paperRule(2, 0.6 * base_)); }
    void section(const QString& heading) {
        rule();
        text(heading, 1, TextWeight::bold, Qt::AlignLeft);
        gap(0.2);
    }
    // The value is held to one line, so that an amount isn't broken up; a long label, such as a
    // move with its note, has no such limit.
    void row(const QString& label, const QString& value, TextWeight weight = TextWeight::regular) {
        blocks_.push_back(paperRow(
            {.text = label, .size = base_, .weight = weight, .lineHeight = 1.25},
            {.text = value, .size = base_, .weight = weight, .lines = 1, .lineHeight = 1.25, .figures = true},
            {}, 0.5 * base_));
    }
    void boldRow(const QString& label, const QString& value) { row(label, value, TextWeight::bold); }

    void writeHead() {
        if (!day_.shopName.isEmpty()) text(day_.shopName, 1.2, TextWeight::bold);
        // A shop whose branch bears the same name prints it once.
        if (!day_.branchName.isEmpty() && day_.branchName != day_.shopName)
            text(day_.branchName, 0.95, TextWeight::regular);
        text(joinedWithDots({u"ZEQ POS"_s, day_.tillName}), 0.95, TextWeight::regular);
        gap(0.5);
        text(u"ӨДРИЙН ХААЛТ"_s, 1.4, TextWeight::heavy);
        const QDate date = businessDay(day_.closedAt);
        text(date.toString(u"yyyy/MM/dd"_s) + u" · "_s + QString::fromUtf16(weekdays[date.dayOfWeek() - 1]),
             1, TextWeight::regular);
        rule();
        if (day_.openedAt) row(u"Нээсэн"_s, joinedWithDots({clockText(*day_.openedAt), day_.openedBy}));
        row(u"Хаасан"_s, joinedWithDots({clockText(day_.closedAt), day_.closedBy}));
    }

    // Refunds are stored as a positive sum, so they are negated for their row and subtracted in
    // the total: 50000 in cash and 30000 by card with 5000 refunded make 75000.
    void writeSales() {
        section(u"БОРЛУУЛАЛТ"_s);
        row(u"Бэлэн"_s, money(day_.cashSales));
        row(u"Карт"_s, money(day_.cardSales));
        row(u"Шилжүүлэг"_s, money(day_.transferSales));
        row(u"QPay"_s, money(day_.qpaySales));
        row(u"StorePay"_s, money(day_.storepaySales));
        row(u"Зээлээр"_s, money(day_.creditSales));
        row(u"Буцаалт (%1)"_s.arg(day_.refundCount), money(-day_.refunds));
        boldRow(u"Нийт"_s, money(day_.cashSales + day_.cardSales + day_.transferSales + day_.qpaySales +
                                 day_.storepaySales + day_.creditSales - day_.refunds));
    }

    // The amounts carry their own sign, so money taken out prints below 0 without further help.
    void writeMoves() {
        if (day_.moves.empty()) return;
        section(u"ОРУУЛСАН, ГАРГАСАН"_s);
        for (const DayClosePrint::Move& move : day_.moves)
            row(joinedWithDots({clockText(move.at), move.reason, move.note, move.by}), money(move.amount));
    }

    // The rows down to the expected cash are the terms of DayClosePrint::expectedCash(); a term
    // added there needs a row here, or the paper no longer adds up. 100000 at opening, 250000
    // sold, 20000 repaid, 10000 refunded and 50000 taken out make 310000.
    void writeDrawer() {
        section(u"КАСС"_s);
        row(u"Эхний бэлэн"_s, money(day_.openingCash));
        row(u"Бэлэн борлуулалт"_s, u'+' + money(day_.cashSales));
        row(u"Бэлэн буцаалт"_s, u'-' + money(day_.cashRefunds));
        row(u"Кредит төлөлт"_s, u'+' + money(day_.cashRepaid));
        // cashIn and cashOut are fields of their own, not sums of the moves listed above. Leaving
        // out a zero row doesn't change the sum.
        if (!day_.cashIn.isZero()) row(u"Оруулсан бэлэн"_s, u'+' + money(day_.cashIn));
        if (!day_.cashOut.isZero()) row(u"Гаргасан бэлэн"_s, u'-' + money(day_.cashOut));
        boldRow(u"Байх ёстой"_s, money(day_.expectedCash()));
        boldRow(u"Тоолсон"_s, money(day_.countedCash()));
        const Tugriks difference = day_.countedCash() - day_.expectedCash();
        // Only a surplus needs its sign added. With 308000 counted against 310000 expected the
        // value itself is -2000.
        boldRow(u"Зөрүү"_s, (difference.value > 0 ? u"+"_s : QString()) + money(difference));
        if (!difference.isZero() && !day_.reason.isEmpty())
            text(u"Шалтгаан: "_s + day_.reason, 1, TextWeight::regular, Qt::AlignLeft);
        gap(0.5);
        boldRow(u"Кассанд үлдээх"_s, money(day_.keep));
        // What is taken away is the rest of the counted cash, not of the expected: 308000 counted
        // with 100000 kept gives 208000.
        boldRow(u"Хураасан"_s, money(day_.countedCash() - day_.keep));
    }

    void writeNotes() {
        if (day_.notes.empty()) return;
        section(u"ДЭВСГЭРТ"_s);
        for (const DayClosePrint::Notes& note : day_.notes)
            row(groupedDigits(note.value) + u" x %1"_s.arg(note.count),
                groupedDigits(note.value * note.count));
        // The same sum as the counted cash in the drawer section, since both come from
        // countedCash().
        boldRow(u"Нийт"_s, money(day_.countedCash()));
    }

    // Held by reference, so the day must outlive the writer.
    const DayClosePrint& day_;
    double base_;
    std::vector<PaperBlock> blocks_;
};

}  // namespace

Paper dayClosePaper(const DayClosePrint& day, const PaperRoll& roll) {
    const double base = roll.base();
    return {.key = u"drawer-paper"_s,
            .width = roll.units(),
            .dotsPerUnit = roll.dotsPerUnit(),
            .margins = {base, base, base, 2 * base},
            .blocks = DayCloseWriter(day, base).write()};
}

}  // namespace zeq

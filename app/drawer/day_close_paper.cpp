/*
 * Lays out the paper of a closed business day as a list of blocks: head, sales, cash moves,
 * drawer, banknotes and a line to sign. dayClosePaper takes the measures from the roll and lets a
 * short-lived writer append the blocks from top to bottom, so the order of the calls in write() is
 * the order on the paper. Text sizes and gaps are multiples of the roll's base size. The sums come
 * from the close itself; only differences and signs are worked out here.
 */
#include "app/drawer/day_close_paper.h"

#include "app/core/day_text.h"
#include "app/core/dots.h"
#include "app/core/text.h"

namespace zeq {

namespace {

QString money(Tugriks amount) {
    return groupedDigits(amount.value);
}

// Puts a plus before what came in, so that it stands apart from what went out. Zero gets no sign.
QString change(Tugriks amount) {
    return (amount.value > 0 ? u"+"_s : QString()) + money(amount);
}

// Keeps references to the print and its close, so both must outlive it. It serves one paper:
// write() moves the blocks out.
class DayCloseWriter {
  public:
    DayCloseWriter(const DayClosePrint& print, double base)
        : print_(print), close_(print.close), totals_(print.close.totals), base_(base) {}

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
        // A member isn't moved on return by itself; without std::move all blocks would be copied.
        return std::move(blocks_);
    }

  private:
    // `part` is a multiple of the base size: 1.2 is a fifth larger than the usual text.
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
    // The value is held to one line and marked as figures, while the label may take more lines.
    void row(const QString& label, const QString& value, TextWeight weight = TextWeight::regular) {
        blocks_.push_back(paperRow(
            {.text = label, .size = base_, .weight = weight, .lineHeight = 1.25},
            {.text = value, .size = base_, .weight = weight, .lines = 1, .lineHeight = 1.25, .figures = true},
            {}, 0.5 * base_));
    }
    // Names wrap: only figures shrink.
    void personRow(const QString& label, const QString& who) {
        blocks_.push_back(paperRow({.text = label, .size = base_, .lineHeight = 1.25},
                                   {.text = who, .size = base_, .lineHeight = 1.25}, {}, 0.5 * base_));
    }
    void boldRow(const QString& label, const QString& value) { row(label, value, TextWeight::bold); }

    void writeHead() {
        if (!print_.shopName.isEmpty()) text(print_.shopName, 1.2, TextWeight::bold);
        // A shop whose only branch bears its name would otherwise print the same words twice.
        if (!print_.branchName.isEmpty() && print_.branchName != print_.shopName)
            text(print_.branchName, 0.95, TextWeight::regular);
        text(withDots({u"ZEQ POS"_s, close_.tillName}), 0.95, TextWeight::regular);
        gap(0.5);
        text(u"ӨДРИЙН ХААЛТ"_s, 1.4, TextWeight::heavy);
        const Instant closedAt = close_.day.closedAt.value_or(Instant());
        text(dayWithWeekday(close_.day.businessDate), 1, TextWeight::regular);
        rule();
        // Without an opening time the whole row is left out, the name of who opened it included.
        if (const auto openedAt = close_.day.openedAt) {
            personRow(u"Нээсэн"_s,
                      withDots({clockSeenFrom(close_.day.businessDate, *openedAt), close_.day.openedBy}));
        }
        // A day closed after its own business day shows the date before the time, so that a late
        // close can be seen on the paper.
        personRow(u"Хаасан"_s, withDots({clockSeenFrom(close_.day.businessDate, closedAt), close_.closedBy}));
    }

    void writeSales() {
        section(u"БОРЛУУЛАЛТ"_s);
        // The rows follow the ways that the print names, but the total below sums all of
        // salesParts(): a way that isn't named still counts in it.
        for (const SalesPart& part : print_.ways)
            row(QString::fromUtf16(part.label), money(totals_.*part.sum));
        // Refunds are kept as positive sums and turned negative only for the paper. With sales of
        // 300 000 and refunds of 20 000 the row shows -20 000 and the total 280 000.
        row(u"Буцаалт (%1)"_s.arg(totals_.refundCount), money(-totals_.refunds));
        boldRow(u"Нийт"_s, money(totals_.netSales()));
        // With "Карт" they are what the terminal's own paper comes to.
        if (!totals_.cardRepaid.isZero()) row(u"Кредит төлөлт, картаар"_s, money(totals_.cardRepaid));
        // These card rows stand below the total because they aren't part of it. Each appears only
        // when it has an amount.
        if (!totals_.cardDeposits.isZero()) row(u"Урьдчилгаа, картаар"_s, money(totals_.cardDeposits));
        if (!totals_.cardUnsold.isZero())
            row(labelOf(DrawerMoveReason::cardUnsold), money(totals_.cardUnsold));
        if (!totals_.cardRefunds.isZero()) row(u"Буцаалт, картаар"_s, money(-totals_.cardRefunds));
    }

    void writeMoves() {
        if (close_.moves.empty()) return;
        section(u"ОРУУЛСАН, ГАРГАСАН"_s);
        for (const DrawerCashMove& move : close_.moves) {
            // What the terminal took, or what only was noted, says so itself.
            const QString amount = move.cash().isZero() ? QString() : money(move.cash());
            // A move from before the opening shows its date too, if that was on another business
            // day.
            row(withDots({moveTime(close_.day, move), moveText(move), move.by}), amount);
        }
    }

    void writeDrawer() {
        section(u"КАСС"_s);
        // From here down to the expected cash the rows add up: 50 000 at the opening, 120 000 of
        // sales, -10 000 of refunds and 5 000 of repaid debts make 165 000. If 164 000 was
        // counted, the difference reads -1 000.
        row(u"Эхний бэлэн"_s, money(close_.day.openingCash));
        row(u"Бэлэн борлуулалт"_s, change(totals_.cashSales));
        row(u"Бэлэн буцаалт"_s, change(-totals_.cashRefunds));
        row(u"Кредит төлөлт"_s, change(totals_.cashRepaid));
        if (!totals_.cashIn.isZero()) row(u"Оруулсан бэлэн"_s, change(totals_.cashIn));
        if (!totals_.cashOut.isZero()) row(u"Гаргасан бэлэн"_s, change(-totals_.cashOut));
        boldRow(u"Байх ёстой"_s, money(close_.expected()));
        boldRow(u"Тоолсон"_s, money(close_.counted()));
        boldRow(u"Зөрүү"_s, change(close_.counted() - close_.expected()));
        // Also names the entries that couldn't be read, so the line can appear even when the cash
        // is right.
        if (const QString why = close_.explanation(); !why.isEmpty())
            text(u"Шалтгаан: "_s + why, 1, TextWeight::regular, Qt::AlignLeft);
        gap(0.5);
        boldRow(u"Кассанд үлдээх"_s, money(close_.keep));
        // What is kept and what is collected together make the counted cash.
        boldRow(u"Хураасан"_s, money(close_.collected()));
    }

    void writeNotes() {
        if (close_.notes.empty()) return;
        section(u"ДЭВСГЭРТ"_s);
        // Three notes of 20 000 give a row with 60 000. A face value stored with a count of 0 gets
        // its row as well.
        for (const CashNoteCount& each : close_.notes)
            row(groupedDigits(each.note) + u" x %1"_s.arg(each.count), groupedDigits(each.note * each.count));
        boldRow(u"Нийт"_s, money(close_.counted()));
    }

    const DayClosePrint& print_;
    const DrawerDayClose& close_;
    const DrawerDayTotals& totals_;
    double base_;
    std::vector<PaperBlock> blocks_;
};

}  // namespace

Paper dayClosePaper(const DayClosePrint& print, const PaperRoll& roll) {
    // One base size sets the text, the gaps and the margins, so the whole layout scales with the
    // roll.
    const double base = roll.base();
    return {.key = u"drawer-paper"_s,
            .width = roll.units(),
            .dotsPerUnit = roll.dotsPerUnit(),
            .margins = {base, base, base, 2 * base},
            .blocks = DayCloseWriter(print, base).write()};
}

}  // namespace zeq

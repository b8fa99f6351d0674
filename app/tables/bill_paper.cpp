/*
 * Lays a bill out as a list of paper blocks, for the printer's roll and for a preview on the
 * screen. Both ways go through `paperOf`, which sets the margins and lets `BillWriter` add the
 * blocks from top to bottom. They differ only in width, density and letter size, so the preview
 * shows the same content as the print. The order of the calls in `write` is the order on the
 * paper.
 */
#include "app/tables/bill_paper.h"

#include "app/core/text.h"

namespace zeq {

namespace {

// Serves for one bill: `write` moves the collected blocks out at its end, so a second call would
// not start from a known list.
class BillWriter {
  public:
    // Measures are given as for letters of size 13 and scale with the real size: with a base of 26
    // the unit is 2, and a gap of 8 becomes 16.
    BillWriter(const BillPaperData& data, double base) : data_(data), base_(base), unit_(base / 13) {}

    std::vector<PaperBlock> write() {
        writeHead();
        // The number in the key keeps the rows apart even when two lines have the same label.
        for (size_t i = 0; i < data_.lines.size(); ++i)
            row(data_.lines[i].label, groupedDigits(data_.lines[i].amount.value),
                u"prebill-line-%1"_s.arg(i));
        rule();
        row(u"Дүн"_s, groupedDigits(data_.itemsTotal.value), u"prebill-subtotal"_s);
        // The amount is held as a positive number and gets its minus only here, so that the column
        // adds up for the reader.
        if (data_.discount)
            row(data_.discount->label, groupedDigits(-data_.discount->amount.value), u"prebill-discount"_s);
        if (data_.serviceCharge)
            row(data_.serviceCharge->label, groupedDigits(data_.serviceCharge->amount.value),
                u"prebill-service"_s);
        // A tax of zero has no row; the discount and the service charge are instead left out when
        // they are absent.
        if (data_.tax.value > 0) row(u"Татвар"_s, groupedDigits(data_.tax.value), u"prebill-tax"_s);
        writeDue();
        rule();
        centred(u"QR ба И-баримт төлсний дараа."_s, 12 * unit_, TextWeight::regular, "prebill-after");
        return std::move(blocks_);
    }

  private:
    // The base style of all the letters; the callers change a copy where a line has to differ.
    PaperText text(const QString& words) const {
        return {.text = words, .size = base_, .lineHeight = 1.45, .figures = true};
    }
    void centred(const QString& words, double size, TextWeight weight, const char* key) {
        // An empty text adds no block, so a branch without an address leaves no blank line.
        if (words.isEmpty()) return;
        PaperText line = text(words);
        line.size = size;
        line.weight = weight;
        line.align = Qt::AlignHCenter;
        blocks_.push_back(paperText(line, QLatin1String(key)));
    }
    void row(const QString& label, const QString& value, const QString& key) {
        blocks_.push_back(paperRow(text(label), text(value), key, 8 * unit_));
    }
    // The line is never thinner than 1, which matters as soon as the base falls below 13.
    void rule() { blocks_.push_back(paperRule(std::max(1.0, unit_), 8 * unit_)); }

    void writeHead() {
        centred(data_.branchName, base_, TextWeight::bold, "prebill-shop");
        centred(data_.branchAddress, 12 * unit_, TextWeight::regular, "prebill-address");
        rule();
        writeStamp();
        centred(u"Төлбөрийн баримт биш"_s, 12 * unit_, TextWeight::regular, "prebill-not-receipt");
        rule();
        // Zero guests counts as unknown, and only the table's name is printed. The check also
        // makes it certain that `guests` has a value where it is read.
        const bool counted = data_.guests.value_or(0) >= 1;
        row(u"Ширээ: "_s + data_.tableName + (counted ? u" · %1 зочин"_s.arg(*data_.guests) : QString()),
            data_.printTime, u"prebill-table"_s);
        const QString waiter = data_.waiter.value_or(QString());
        if (!waiter.isEmpty())
            blocks_.push_back(paperText(text(u"Ажилтан: "_s + waiter), u"prebill-waiter"_s));
        rule();
    }

    // The framed word tells the guest that this is a reckoning, and the line which follows it says
    // that it is no receipt. The letter spacing and the frame grow with the base size.
    void writeStamp() {
        PaperText words = text(u"ТООЦОО"_s);
        words.weight = TextWeight::heavy;
        words.lineHeight = 1.2;
        words.letterSpacing = 0.08 * base_;
        words.align = Qt::AlignHCenter;
        blocks_.push_back({.kind = PaperBlock::frame,
                           .key = u"prebill-stamp"_s,
                           .line = 2 * unit_,
                           .inner = {paperText(words)},
                           .inset = {8 * unit_, 2 * unit_, 8 * unit_, 2 * unit_},
                           .hugs = true});
    }

    void writeDue() {
        PaperText label = text(u"Төлөх"_s), value = text(groupedDigits(data_.due.value) + u'₮');
        label.weight = TextWeight::bold;
        value.size = 2 * base_;
        value.weight = TextWeight::heavy;
        value.lineHeight = 1.2;
        // The sum is kept to one line: at twice the base size a long amount could otherwise break
        // in two.
        value.lines = 1;
        label.align = value.align = Qt::AlignVCenter;
        blocks_.push_back(paperRow(label, value, u"prebill-due"_s));
    }

    // Only a reference: the data has to outlive the writer, as it does in `paperOf`, where the
    // writer lives for one expression.
    const BillPaperData& data_;
    double base_;
    /// A thirteenth of the letters' size, in which every measure is given.
    double unit_;
    std::vector<PaperBlock> blocks_;
};

// The margins follow the letters as well: 18 at the top and sides and 22 at the bottom for a base
// of 13, and twice that for 26.
Paper paperOf(const BillPaperData& data, double width, double dotsPerUnit, double base) {
    const double side = 18 * base / 13;
    return {.key = u"prebill-paper"_s,
            .width = width,
            .dotsPerUnit = dotsPerUnit,
            .margins = {side, side, side, 22 * base / 13},
            .blocks = BillWriter(data, base).write()};
}

}  // namespace

// The roll decides on all three measures, so another paper width needs no change in the layout.
Paper billPaper(const BillPaperData& data, const PaperRoll& roll) {
    return paperOf(data, roll.units(), roll.dotsPerUnit(), roll.base());
}

// A base of 13 makes the unit exactly 1, so the measures in `BillWriter` apply here as they are
// written.
Paper billPreview(const BillPaperData& data) {
    return paperOf(data, 380, 2, 13);
}

}  // namespace zeq

/*
 * Checks kitchen tickets and price labels in two ways: by the text of their blocks, and by the
 * dots that come out when they are drawn. Text is compared through linesOf, which needs no
 * drawing; strokes, bar heights and the scanner's reading come from the finished bitmap. Label
 * tests run through the sizes that namesOf gives, so a new size is tested without a change here.
 * Pictures are kept along the way for a person to look at and decide nothing.
 */
#include <gmock/gmock.h>

#include "app/printing/kitchen_paper.h"
#include "app/printing/label_paper.h"
#include "app/printing/paper_painter.h"
#include "tests/printing/papers.h"

using namespace zeq;

namespace {

// Noon is meant in local time: 04:05 UTC is printed as 12:05, eight hours ahead.
const Instant noon = *parseIso(u"2026-03-14T04:05:00Z"_s);

// One dish is counted and has a note, the other is weighed: 2000 thousandths print as "2 ×", 1500
// with kilograms as "1.5 кг ×". Tests change their own copy and call this again to start afresh.
KitchenTicket tableTicket() {
    return {.station = u"Гал тогоо"_s,
            .tableLabel = u"Ширээ 7"_s,
            .staffName = u"Сараа"_s,
            .sentAt = noon,
            .number = 15,
            .lines = {{u"a"_s, u"Хуушуур"_s, u"Сонгиногүй"_s, Thousandths(2000)},
                      {u"b"_s, u"Шөл"_s, {}, Thousandths(1500), ItemUnit::kilogram}},
            .guests = 4};
}

/// The longest upright line, in dots: a guard bar.
int barHeightOf(const MonoBitmap& bitmap) {
    int longest = 0;
    for (int x = 0; x < bitmap.width; ++x) {
        int run = 0;
        // A white dot sets the run back to 0, so only dots that touch from top to bottom add up.
        // Letters are far shorter than the bars.
        for (int y = 0; y < bitmap.height; ++y)
            longest = std::max(longest, run = bitmap.isBlack(x, y) ? run + 1 : 0);
    }
    return longest;
}

/// Lines that are longer than any letter, and shorter than the paper's own.
int strokesIn(const MonoBitmap& bitmap) {
    int strokes = 0;
    bool wasStroke = false;
    for (int y = 0; y < bitmap.height; ++y) {
        int run = 0, longest = 0;
        for (int x = 0; x < bitmap.width; ++x)
            longest = std::max(longest, run = bitmap.isBlack(x, y) ? run + 1 : 0);
        // At 576 dots of width a run of 101 to 431 counts. Rows that follow each other make one
        // stroke, so its thickness doesn't matter: only the step from a row without to a row with
        // one is added.
        const bool isStroke = longest > 100 && longest < bitmap.width * 3 / 4;
        strokes += isStroke && !wasStroke;
        wasStroke = isStroke;
    }
    return strokes;
}

}  // namespace

TEST(KitchenPaper, HasAHeadForTablesCountersAndVoids) {
    const QStringList dishes{u"2 × Хуушуур"_s, u"– Сонгиногүй"_s, u"1.5 кг × Шөл"_s};
    KitchenTicket ticket = tableTicket();
    EXPECT_EQ(linesOf(kitchenPaper(ticket, {})),
              (QStringList{u"Гал тогоо | №15"_s, u"Ширээ 7"_s, u"Сараа · 4 зочин | 12:05"_s} + dishes));
    keepPicture(u"kitchen-80"_s, kitchenPaper(ticket, {}));
    keepPicture(u"kitchen-58"_s, kitchenPaper(ticket, {PaperWidth::mm58}));
    ticket.letter = u"Б"_s;
    EXPECT_EQ(linesOf(kitchenPaper(ticket, {}))[0], u"Гал тогоо | №Б15"_s);

    // A bare number gets the word for table before it, so that nobody takes it for the number of a
    // counter order.
    ticket.tableLabel = u"7"_s;
    EXPECT_EQ(linesOf(kitchenPaper(ticket, {}))[1], u"Ширээ 7"_s) << "it isn't the counter's order";
    keepPicture(u"kitchen-lone-number-58"_s, kitchenPaper(ticket, {PaperWidth::mm58}));

    // With a dining note and a label of its own the ticket has the counter's head: the order
    // number takes the middle, and the ticket's №Б15 and the guests are left out.
    ticket.diningNote = u"Авч явах"_s;
    ticket.tableLabel = u"№ 31"_s;
    EXPECT_EQ(linesOf(kitchenPaper(ticket, {})),
              (QStringList{u"Гал тогоо | 12:05"_s, u"№ 31"_s, u"Авч явах · Сараа"_s} + dishes));
    keepPicture(u"kitchen-counter-80"_s, kitchenPaper(ticket, {}));

    // Starts afresh, since the letter, the note and the counter's label would otherwise carry over
    // into the void ticket.
    ticket = tableTicket();
    ticket.isVoid = true;
    ticket.reason = u"Буруу захиалсан"_s;
    EXPECT_EQ(linesOf(kitchenPaper(ticket, {})),
              (QStringList{u"ЦУЦЛАВ"_s, u"Ширээ 7"_s, u"Гал тогоо · Сараа | №15 · 12:05"_s} + dishes +
               QStringList{u"Шалтгаан: Буруу захиалсан"_s}));
    keepPicture(u"kitchen-void-80"_s, kitchenPaper(ticket, {}));
    keepPicture(u"kitchen-void-58"_s, kitchenPaper(ticket, {PaperWidth::mm58, 120}));
    // Where the guests sat when they ordered takes a line of its own, third from the top, while
    // the head keeps the present table.
    ticket.orderedAt = {u"1"_s, u"Терасс"_s};
    EXPECT_EQ(linesOf(kitchenPaper(ticket, {}))[2], u"Ширээ 1, Терасс дээр захиалсан"_s);
    keepPicture(u"kitchen-void-moved-58"_s, kitchenPaper(ticket, {PaperWidth::mm58}));
    // Two strokes for two dishes. The note below the first dish adds none, and neither does a
    // ruled line across the paper, which strokesIn leaves out as too wide.
    EXPECT_EQ(strokesIn(printedPaper(kitchenPaper(ticket, {}))), 2) << "a cook would make them";
    EXPECT_EQ(strokesIn(printedPaper(kitchenPaper(tableTicket(), {}))), 0);
}

TEST(LabelPaper, ScannersReadEverySize) {
    for (const auto& size : namesOf<LabelSize>()) {
        const PriceLabel label{u"Монгол улсад үйлдвэрлэсэн тараг 500 г"_s, u"487000000001"_s, Tugriks(4500),
                               noon};
        const MonoBitmap bitmap = printedPaper(labelPaper(label, size.value));
        // Eight dots to the millimetre: a label of 50 by 30 mm has to be 400 by 240 dots.
        EXPECT_EQ(bitmap.width, widthOf(size.value) * 8);
        EXPECT_EQ(bitmap.height, heightOf(size.value) * 8);
        // The last line of text on the label is the code in digits, so the bars are held against
        // what a person reads below them.
        EXPECT_EQ(scannedFrom(bitmap), *linesOf(labelPaper(label, size.value)).rbegin())
            << wireText(size.value).toStdString();
        keepPicture(u"label-"_s + wireText(size.value), labelPaper(label, size.value));
    }
}

TEST(LabelPaper, NoNameIsCutAndNoCodeTooLow) {
    const QStringList names{u"Цөцгийн тостой талх 250 г"_s, u"Монголын үндэсний тараг"_s, u"Тос"_s,
                            u"Ариутгасан сүү, тослог 3.2%, хайрцаг 1 литр"_s};
    for (const auto& size : namesOf<LabelSize>()) {
        for (const QString& name : names) {
            const Paper paper =
                labelPaper({name, u"487000000001"_s, Tugriks(1234500), noon, ItemUnit::kilogram}, size.value);
            // The name is the first cell of the first block. A copy without its line limit is laid
            // out at the same width; if it needs more height than the allowed lines have, the real
            // one would lose words.
            PaperText endless = paper.blocks[0].content[0].text;
            const int most = endless.lines;
            endless.lines = 0;
            // Takes the left margin twice, so it holds as long as the right one is as wide.
            const double width = std::floor((paper.width - 2 * paper.margins.left()) * paper.dotsPerUnit);
            const double height = PaperPainter(paper.dotsPerUnit).draw(paperText(endless), {}, width);
            // Allows a tenth of the letter size between lines, and one dot for rounding.
            EXPECT_LE(height, most * endless.size * 1.1 * paper.dotsPerUnit + 1)
                << name.toStdString() << wireText(size.value).toStdString();
            // 38 dots are 4.75 mm at eight dots to the millimetre. A long name must not push the
            // bars below that.
            EXPECT_GE(barHeightOf(printedPaper(paper)), 38)
                << name.toStdString() << wireText(size.value).toStdString();
            keepPicture(u"label-%1-%2"_s.arg(wireText(size.value)).arg(names.indexOf(name)), paper);
        }
    }
}

TEST(LabelPaper, NeverPrintsAWrongCode) {
    // The first code has 13 digits but a wrong last one: by the EAN-13 sum, 11 + 3 × 9 = 38, it
    // would have to be 2 to reach 40. The others have letters, too few digits or nothing. Each
    // gets the same sentence in place of bars.
    for (const QString& code : {u"4870000000010"_s, u"ABC"_s, u"123"_s, QString()}) {
        const QStringList lines =
            linesOf(labelPaper({u"Тараг"_s, code, Tugriks(4500), noon}, LabelSize::mm50x30));
        EXPECT_EQ(lines,
                  (QStringList{u"Тараг"_s, u"2026-03-14 | 4 500 ₮"_s, u"Зураасан код хэвлэх боломжгүй"_s}));
    }
    keepPicture(u"label-no-code"_s, labelPaper({u"Тараг"_s, {}, Tugriks(4500), noon}, LabelSize::mm40x20));
}

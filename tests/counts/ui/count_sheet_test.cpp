/*
 * Fills count sheets with made-up goods and checks what their printed form says, as lines of text
 * and as a PDF. sheetOf makes the sheet, a test sets counts and costs in it where it needs them,
 * and bodyOf joins the blocks of the sheet's parts into one list. Index 0 of that list is the
 * heading row of the table, so the goods start at index 1.
 */
#include "app/counts/count_sheet.h"

#include <gmock/gmock.h>

#include "app/counts/count_sheet_table.h"
#include "tests/printing/papers.h"

using namespace zeq;
using testing::Contains;

namespace {

CountSheet sheetOf(CountSheet::Kind kind, int lines) {
    CountSheet sheet{.kind = kind,
                     .name = u"Хагас жилийн тооллого"_s,
                     .storage = u"Төв агуулах"_s,
                     .periodStart = *parseIso(u"2026-01-01T00:00:00Z"_s),
                     .full = true,
                     .printedAt = *parseIso(u"2026-03-14T04:05:00Z"_s)};
    for (int i = 0; i < lines; ++i) {
        // Goods 0, 3, 6 and so on have no barcode, so their code cell holds the SKU alone; the
        // others show the barcode above the SKU.
        sheet.lines.push_back({.name = u"Монгол улсад үйлдвэрлэсэн бараа %1"_s.arg(i + 1),
                               .sku = u"SKU-%1"_s.arg(i + 1),
                               .barcode = i % 3 ? u"4870000000013"_s : QString(),
                               .unit = i % 2 ? u"kg"_s : u"pcs"_s,
                               .opening = Thousandths(12000),
                               .closing = Thousandths(10000)});
    }
    return sheet;
}

QStringList bodyOf(const CountSheet& sheet) {
    QStringList lines;
    for (const SheetPart& part : countSheetBody(sheet))
        lines << linesOf(part.blocks);
    return lines;
}

void keepPdf(const QString& name, const QByteArray& pdf) {
    const QString folder = qEnvironmentVariable("ZEQ_PICTURES");
    if (!folder.isEmpty()) DeviceFile(folder + u'/' + name + u".pdf"_s).write(pdf);
}

}  // namespace

TEST(CountSheet, TellsNoStockFiguresToWhoeverCounts) {
    const QStringList lines = bodyOf(sheetOf(CountSheet::Kind::toCount, 2));
    EXPECT_EQ(lines, (QStringList{u"№ | Бараа | Код | Нэгж | Тоолсон | Тайлбар"_s,
                                  u"1 | Монгол улсад үйлдвэрлэсэн бараа 1 | SKU-1 | ш"_s,
                                  u"2 | Монгол улсад үйлдвэрлэсэн бараа 2 | 4870000000013\nSKU-2 | кг"_s,
                                  u"Тоолсон | Хянасан"_s, u"Гарын үсэг / нэр | Гарын үсэг / нэр"_s}));
}

TEST(CountSheet, ResultsShowDifferencesAndTheirWorth) {
    CountSheet sheet = sheetOf(CountSheet::Kind::result, 4);
    // Keeps counted in step with difference. The lines close at 10, so -1250 thousandths gives
    // 8.75 counted, and at a cost of 2 000 a worth of -2 500.
    const auto count = [&](int line, qint64 difference, qint64 cost) {
        sheet.lines[size_t(line)].counted = Thousandths(10000 + difference);
        sheet.lines[size_t(line)].difference = Thousandths(difference);
        sheet.lines[size_t(line)].costAmount = Tugriks(cost);
    };
    count(0, 2000, 1500);
    count(1, -1250, 2000);
    count(2, 500, 0);
    // Gone altogether.
    sheet.lines[3].difference = Thousandths(-10000);
    // counted stays unset here and prints as a dash, not as 0. Ten missing at 100 each are worth
    // -1 000.
    sheet.lines[3].costAmount = Tugriks(100);
    sheet.unknownCodes = {{u"999"_s, Thousandths(3000)}};
    const QStringList lines = bodyOf(sheet);
    EXPECT_TRUE(lines[1].endsWith(u"12 | 0 | 0 | 10 | 12 | +2 | 1 500 ₮ | 3 000 ₮"_s));
    EXPECT_TRUE(lines[2].endsWith(u"8.75 | -1.25 | 2 000 ₮ | -2 500 ₮"_s));
    EXPECT_TRUE(lines[3].endsWith(u"10.5 | 0.5 | 0 ₮"_s));
    EXPECT_TRUE(lines[4].endsWith(u"10 | — | -10 | 100 ₮ | -1 000 ₮"_s));
    // The missing goods, -2 500 and -1 000, are summed apart from the surplus of 3 000, so neither
    // hides the other.
    EXPECT_THAT(lines, Contains(u"Нийт: 4 бараа, 4 зөрүүтэй бараа | Дутсан | -3 500 ₮"_s));
    EXPECT_THAT(lines, Contains(u"Илүүдсэн | 3 000 ₮"_s));
    EXPECT_THAT(lines, Contains(u"999 | 3"_s));
    keepPdf(u"count-result"_s, countSheetPdf(sheet));
}

TEST(CountSheet, FlowsOverPages) {
    const QByteArray pdf = countSheetPdf(sheetOf(CountSheet::Kind::toCount, 60));
    EXPECT_TRUE(pdf.startsWith("%PDF-"));
    // The page tree of a PDF tells the number of its pages.
    EXPECT_TRUE(pdf.contains("/Count 3"));
    keepPdf(u"count-sheet"_s, pdf);
}

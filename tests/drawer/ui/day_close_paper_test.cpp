/*
 * Checks the text of the paper printed when a day is closed. One day whose sums balance is laid
 * out and its lines are searched for the expected ones; the same data is then changed to a day
 * that ran past midnight and to a count that falls short. The changes build on one another, so
 * their order matters.
 */
#include "app/drawer/day_close_paper.h"

#include <gmock/gmock.h>

#include "tests/printing/papers.h"

using namespace zeq;
using testing::Contains;

TEST(DayClosePaper, TellsTheDrawersDay) {
    // 04:05 UTC is 12:05 in Ulaanbaatar, so a day opened four hours earlier shows 08:05.
    const Instant noon = *parseIso(u"2026-03-14T04:05:00Z"_s);
    // The figures fit together. Cash should be 50 000 + 150 000 - 5000 - 20 000 = 175 000, and the
    // notes come to 160 000 + 10 000 + 5000, the same. With 50 000 kept, 125 000 is collected.
    // Takings are 150 000 + 75 000 - 5000 = 220 000. The 8000 repaid by card enters neither sum
    // and has a line of its own.
    DayClosePrint day{.shopName = u"Номин"_s,
                      .branchName = u"Төв салбар"_s,
                      .close = {.day = {.businessDate = QDate(2026, 3, 14),
                                        .openedBy = u"Болд"_s,
                                        .openedAt = noon - 4h,
                                        .openingCash = Tugriks(50000),
                                        .closedAt = noon},
                                .closedBy = u"Сараа"_s,
                                .tillName = u"Касс 1"_s,
                                .totals = {.cashSales = Tugriks(150000),
                                           .cashRefunds = Tugriks(5000),
                                           .cashOut = Tugriks(20000),
                                           .cardSales = Tugriks(75000),
                                           .cardRepaid = Tugriks(8000),
                                           .refunds = Tugriks(5000),
                                           .refundCount = 2},
                                .notes = {{20000, 8}, {10000, 1}, {5000, 1}, {1000, 0}},
                                .reason = u"Хариулт андуурсан"_s,
                                .keep = Tugriks(50000),
                                .moves = {{.by = u"Болд"_s,
                                           .note = u"Хаан"_s,
                                           .at = noon - 1h,
                                           .amount = Tugriks(-20000),
                                           .reason = DrawerMoveReason::bank}}}};
    const QStringList lines = linesOf(dayClosePaper(day, {}));
    const QStringList expected{
        u"ZEQ POS · Касс 1"_s,         u"2026/03/14 · Бямба"_s, u"Нээсэн | 08:05 · Болд"_s,
        u"Буцаалт (2) | -5 000"_s,     u"Нийт | 220 000"_s,     u"11:05 · Банк · Хаан · Болд | -20 000"_s,
        u"Гаргасан бэлэн | -20 000"_s, u"Кредит төлөлт | 0"_s,  u"Байх ёстой | 175 000"_s,
        u"Тоолсон | 175 000"_s,        u"Зөрүү | 0"_s,          u"Хураасан | 125 000"_s,
        u"20 000 x 8 | 160 000"_s,     u"1 000 x 0 | 0"_s};
    EXPECT_THAT(lines, Contains(u"Кредит төлөлт, картаар | 8 000"_s));
    // Deposits were not part of this day, so no line speaks of them, whereas a note counted zero
    // times is still printed.
    EXPECT_TRUE(lines.filter(u"Урьдчилгаа"_s).isEmpty());
    for (const QString& line : expected)
        EXPECT_THAT(lines, Contains(line));
    // The one move took money out, so the line for cash put in is left away.
    EXPECT_TRUE(lines.filter(u"Оруулсан бэлэн"_s).isEmpty());
    EXPECT_TRUE(lines.filter(u"Шалтгаан"_s).isEmpty()) << "there is no difference to explain";
    keepPicture(u"day-80"_s, dayClosePaper(day, {}));
    keepPicture(u"day-58"_s, dayClosePaper(day, {PaperWidth::mm58, 140}));

    // A bar's Friday ends on Saturday.
    day.close.day.businessDate = QDate(2026, 3, 13);
    // 28 hours before noon is 08:05 on the 13th. The closing time now falls on another date than
    // the business day, so its line carries the date as well.
    day.close.day.openedAt = noon - 28h;
    for (const QString& line :
         {u"2026/03/13 · Баасан"_s, u"Нээсэн | 08:05 · Болд"_s, u"Хаасан | 03/14 12:05 · Сараа"_s})
        EXPECT_THAT(linesOf(dayClosePaper(day, {})), Contains(line));
    // Only 160 000 is counted now against 175 000 expected. The difference of -15 000 also brings
    // out the reason, which was set all along.
    day.close.notes = {{20000, 8}};
    EXPECT_THAT(linesOf(dayClosePaper(day, {})), Contains(u"Зөрүү | -15 000"_s));
    EXPECT_THAT(linesOf(dayClosePaper(day, {})), Contains(u"Шалтгаан: Хариулт андуурсан"_s));
}

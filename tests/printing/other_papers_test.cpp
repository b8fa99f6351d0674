#include <gmock/gmock.h>

#include "app/printing/bill_paper.h"
#include "app/printing/day_close_paper.h"
#include "app/printing/kitchen_paper.h"
#include "app/printing/label_paper.h"
#include "tests/printing/papers.h"

using namespace zeq;
using testing::Contains;

namespace {

const Instant noon = *parseIso(u"2026-03-14T04:05:00Z"_s);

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

}  // namespace

TEST(KitchenPaper, HasAHeadForTablesCountersAndVoids) {
    const QStringList dishes{u"2 × Хуушуур"_s, u"– Сонгиногүй"_s, u"1.5 кг × Шөл"_s};
    KitchenTicket ticket = tableTicket();
    EXPECT_EQ(linesOf(kitchenPaper(ticket, {})),
              (QStringList{u"Гал тогоо | № 15"_s, u"Ширээ 7"_s, u"Сараа · 4 зочин | 12:05"_s} + dishes));
    keepPicture(u"kitchen-80"_s, kitchenPaper(ticket, {}));
    keepPicture(u"kitchen-58"_s, kitchenPaper(ticket, {PaperWidth::mm58}));

    ticket.diningNote = u"Авч явах"_s;
    ticket.tableLabel = u"№ 31"_s;
    EXPECT_EQ(linesOf(kitchenPaper(ticket, {})),
              (QStringList{u"Гал тогоо | 12:05"_s, u"№ 31"_s, u"Авч явах · Сараа"_s} + dishes));
    keepPicture(u"kitchen-counter-80"_s, kitchenPaper(ticket, {}));

    ticket = tableTicket();
    ticket.isVoid = true;
    ticket.reason = u"Буруу захиалсан"_s;
    EXPECT_EQ(linesOf(kitchenPaper(ticket, {})),
              (QStringList{u"ЦУЦЛАВ"_s, u"Ширээ 7"_s, u"Гал тогоо · Сараа | 12:05"_s} + dishes +
               QStringList{u"Шалтгаан: Буруу захиалсан"_s}));
    keepPicture(u"kitchen-void-80"_s, kitchenPaper(ticket, {}));
    keepPicture(u"kitchen-void-58"_s, kitchenPaper(ticket, {PaperWidth::mm58, 120}));
}

TEST(BillPaper, LeavesOutWhatThereIsNot) {
    BillPaperData bill{.branchName = u"Төв салбар"_s,
                       .branchAddress = u"Сөүлийн гудамж 3"_s,
                       .tableName = u"Ширээ 7"_s,
                       .printTime = u"12:05"_s,
                       .billNumber = u"0007"_s,
                       .guests = 4,
                       .waiter = u"Сараа"_s,
                       .lines = {{u"2 × Хуушуур"_s, Tugriks(9000)}, {u"Шөл"_s, Tugriks(12500)}},
                       .itemsTotal = Tugriks(21500),
                       .discount = BillPaperData::Amount{u"Хөнгөлөлт 10%"_s, Tugriks(2150)},
                       .serviceCharge = BillPaperData::Amount{u"Үйлчилгээ 5%"_s, Tugriks(968)},
                       .due = Tugriks(20318)};
    EXPECT_EQ(
        linesOf(billPaper(bill, {})),
        (QStringList{u"Төв салбар"_s, u"Сөүлийн гудамж 3"_s, u"ТООЦОО"_s, u"Төлбөрийн баримт биш"_s,
                     u"Ширээ 7 · 4 зочин | 12:05"_s, u"Ажилтан: Сараа | № 0007"_s, u"2 × Хуушуур | 9 000"_s,
                     u"Шөл | 12 500"_s, u"Дүн | 21 500"_s, u"Хөнгөлөлт 10% | -2 150"_s,
                     u"Үйлчилгээ 5% | 968"_s, u"Төлөх | 20 318₮"_s, u"QR ба И-баримт төлсний дараа."_s}));
    keepPicture(u"bill-80"_s, billPaper(bill, {}));
    keepPicture(u"bill-58"_s, billPaper(bill, {PaperWidth::mm58}));

    bill.guests = 0;
    bill.waiter.reset();
    bill.discount.reset();
    const QStringList lines = linesOf(billPaper(bill, {}));
    EXPECT_THAT(lines, Contains(u"Ширээ 7 | 12:05"_s));
    EXPECT_THAT(lines, Contains(u"№ 0007"_s));
    EXPECT_TRUE(lines.filter(u"Хөнгөлөлт"_s).isEmpty());
}

TEST(DayClosePaper, TellsTheDrawersDay) {
    DayClosePrint day{.shopName = u"Номин"_s,
                      .branchName = u"Төв салбар"_s,
                      .tillName = u"Касс 1"_s,
                      .openedAt = noon - 4h,
                      .openedBy = u"Болд"_s,
                      .closedAt = noon,
                      .closedBy = u"Сараа"_s,
                      .cashSales = Tugriks(150000),
                      .cardSales = Tugriks(75000),
                      .refunds = Tugriks(5000),
                      .refundCount = 2,
                      .openingCash = Tugriks(50000),
                      .cashRefunds = Tugriks(5000),
                      .cashOut = Tugriks(20000),
                      .moves = {{noon - 1h, Tugriks(-20000), u"Банк"_s, u"Хаан"_s, u"Болд"_s}},
                      .notes = {{20000, 8}, {10000, 1}, {5000, 1}, {1000, 0}},
                      .reason = u"Хариулт андуурсан"_s,
                      .keep = Tugriks(50000)};
    const QStringList lines = linesOf(dayClosePaper(day, {}));
    const QStringList expected{
        u"ZEQ POS · Касс 1"_s,         u"2026/03/14 · Бямба"_s, u"Нээсэн | 08:05 · Болд"_s,
        u"Буцаалт (2) | -5 000"_s,     u"Нийт | 220 000"_s,     u"11:05 · Банк · Хаан · Болд | -20 000"_s,
        u"Гаргасан бэлэн | -20 000"_s, u"Кредит төлөлт | +0"_s, u"Байх ёстой | 175 000"_s,
        u"Тоолсон | 175 000"_s,        u"Зөрүү | 0"_s,          u"Хураасан | 125 000"_s,
        u"20 000 x 8 | 160 000"_s,     u"1 000 x 0 | 0"_s};
    for (const QString& line : expected)
        EXPECT_THAT(lines, Contains(line));
    EXPECT_TRUE(lines.filter(u"Оруулсан бэлэн"_s).isEmpty());
    EXPECT_TRUE(lines.filter(u"Шалтгаан"_s).isEmpty()) << "there is no difference to explain";
    keepPicture(u"day-80"_s, dayClosePaper(day, {}));
    keepPicture(u"day-58"_s, dayClosePaper(day, {PaperWidth::mm58}));

    day.notes = {{20000, 8}};
    EXPECT_THAT(linesOf(dayClosePaper(day, {})), Contains(u"Зөрүү | -15 000"_s));
    EXPECT_THAT(linesOf(dayClosePaper(day, {})), Contains(u"Шалтгаан: Хариулт андуурсан"_s));
}

TEST(LabelPaper, ScannersReadEverySize) {
    for (const auto& size : namesOf<LabelSize>()) {
        const PriceLabel label{u"Монгол улсад үйлдвэрлэсэн тараг 500 г"_s, u"487000000001"_s, Tugriks(4500),
                               noon};
        const MonoBitmap bitmap = printedPaper(labelPaper(label, size.value));
        EXPECT_EQ(bitmap.width, widthOf(size.value) * 8);
        EXPECT_EQ(bitmap.height, heightOf(size.value) * 8);
        EXPECT_EQ(scannedFrom(bitmap), *linesOf(labelPaper(label, size.value)).rbegin())
            << wireText(size.value).toStdString();
        keepPicture(u"label-"_s + wireText(size.value), labelPaper(label, size.value));
    }
}

TEST(LabelPaper, NeverPrintsAWrongCode) {
    for (const QString& code : {u"4870000000010"_s, u"ABC"_s, u"123"_s, QString()}) {
        const QStringList lines =
            linesOf(labelPaper({u"Тараг"_s, code, Tugriks(4500), noon}, LabelSize::mm50x30));
        EXPECT_EQ(lines,
                  (QStringList{u"Тараг | 4 500 ₮"_s, u"2026-03-14"_s, u"Зураасан код хэвлэх боломжгүй"_s}));
    }
    keepPicture(u"label-no-code"_s, labelPaper({u"Тараг"_s, {}, Tugriks(4500), noon}, LabelSize::mm40x20));
}

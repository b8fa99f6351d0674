/*
 * Checks the printed receipt line by line. A ReceiptSheet holds the sale, and optionally a fresh
 * filing or the record of an earlier one; receiptPrintData works out from it what is to be said,
 * receiptPaper lays that out for a roll, and linesOf gives it back as text with " | " between
 * columns. Most tests change one part of a sheet and look for the lines that must appear or
 * vanish. A few go on to the drawn bitmap, to scan its code or compare heights.
 */
#include "app/printing/receipt_paper.h"

#include <gmock/gmock.h>

#include "app/checkout/receipt_summary.h"
#include "app/core/text.h"
#include "app/printing/sample_papers.h"
#include "tests/printing/papers.h"

using namespace zeq;
using testing::Contains;
using testing::IsSupersetOf;
using testing::Not;

namespace {

// Lays the sheet out at both widths for keepPicture, then returns the lines for a default roll.
// The pictures are named after the running test, so this can be called only inside one, and
// several calls in a test use the same names.
QStringList printed(const ReceiptSheet& sheet) {
    const ReceiptPrintData data = receiptPrintData(sheet);
    const QString test = QLatin1StringView(testing::UnitTest::GetInstance()->current_test_info()->name());
    for (const PaperWidth width : {PaperWidth::mm58, PaperWidth::mm80})
        keepPicture(u"receipt-"_s + test + u'-' + wireText(width), receiptPaper(data, {width}));
    return linesOf(receiptPaper(data, {}));
}

// Quantities are in thousandths: 2,500 × 3 is 7,500, 500 × 2 is 1,000 and 18,900 × 0.25 is 4,725,
// which makes 13,225. The false on the bag keeps it out of a filing, so the filed part is 12,225.
ReceiptSheet mixedSale() {
    return soldSheet({soldLine(u"tea"_s, u"Сүүтэй цай"_s, 2500, 3000),
                      soldLine(u"bag"_s, u"Уут"_s, 500, 2000, false),
                      soldLine(u"meat"_s, u"Үхрийн мах"_s, 18900, 250)});
}

}  // namespace

TEST(ReceiptPaper, ShowsAWholeSaleWithoutAnEReceipt) {
    ReceiptSheet sheet = mixedSale();
    // With this unit a quantity of 250 is printed as "0.25 кг" and not as a bare number.
    sheet.receipt.totals.lines[2].line.product.unit = ItemUnit::kilogram;
    sheet.receipt.totals.lines[0].line.note = u"халуун"_s;
    // The whole list is compared, so the order counts too. Change is 20,000 received less 13,225
    // due, which is 6,775.
    const QStringList expected{u"Номин"_s,
                               u"Төв салбар"_s,
                               u"Энхтайваны өргөн чөлөө 5, Сүхбаатар дүүрэг"_s,
                               u"Утас: 7700-1234"_s,
                               u"#0042"_s,
                               u"Огноо: 2026/03/14 12:05:06"_s,
                               u"ТТД: 12345678901"_s,
                               u"Бараа | Үнэ | Тоо | Нийт"_s,
                               u"Сүүтэй цай"_s,
                               u"– халуун"_s,
                               u"2,500 | 3 | 7,500"_s,
                               u"Уут"_s,
                               u"500 | 2 | 1,000"_s,
                               u"Үхрийн мах"_s,
                               u"18,900 | 0.25 кг | 4,725"_s,
                               u"Нийт дүн | 13,225.00"_s,
                               u"Төлөх дүн | 13,225.00"_s,
                               u"Төлсөн дүн"_s,
                               u"Бэлэн мөнгө | 13,225.00"_s,
                               u"Авсан мөнгө | 20,000.00"_s,
                               u"Хариулт | 6,775.00"_s,
                               u"Татварын баримт биш"_s,
                               u"Баярлалаа, Номин"_s};
    EXPECT_EQ(printed(sheet), expected);
}

TEST(ReceiptPaper, TwoKindsOfCashAreOneSum) {
    ReceiptSheet sheet = soldSheet({soldLine(u"tea"_s, u"Цай"_s, 7000)});
    const auto cash = [](const QString& name, qint64 amount, qint64 received) {
        return PaymentTender{.methodName = name,
                             .kind = PaymentKind::cash,
                             .amount = Tugriks(amount),
                             .received = Tugriks(received)};
    };
    // Received are 5,000 and 10,000 for a sum of 7,000, so the paper shows 15,000 and a change of
    // 8,000. The summary on the receipt must come to the same figures.
    sheet.receipt.payments = {cash(u"Бэлэн"_s, 5000, 5000), cash(u"Доллар"_s, 2000, 10'000)};
    EXPECT_THAT(printed(sheet), IsSupersetOf({u"Авсан мөнгө | 15,000.00"_s, u"Хариулт | 8,000.00"_s}));
    EXPECT_THAT(receiptPaymentSummary(sheet.receipt),
                IsSupersetOf({PaymentFact{u"Авсан мөнгө"_s, formatMoney(Tugriks(15'000))},
                              PaymentFact{u"Хариулт"_s, formatMoney(Tugriks(8'000))}}));
}

TEST(ReceiptPaper, TaxesOnTopStandBetweenTheTwoSums) {
    ReceiptSheet sheet = soldSheet({soldLine(u"tea"_s, u"Цай"_s, 7000)});
    // The lines still add up to 7,000; the tax printed is the difference to what is due, 700. In
    // the check below, mid(10, 3) skips eight lines of heading and two for the one product.
    sheet.receipt.totals.due = Tugriks(7700);
    EXPECT_THAT(
        linesOf(receiptPaper(receiptPrintData(sheet), {})).mid(10, 3),
        testing::ElementsAre(u"Нийт дүн | 7,000.00"_s, u"Татвар | 700.00"_s, u"Төлөх дүн | 7,700.00"_s));
}

TEST(ReceiptPaper, AFreshFilingPrintsTheTaxedPartWithItsCode) {
    ReceiptSheet sheet = mixedSale();
    sheet.filing = filingOf(sheet);
    const QStringList lines = printed(sheet);
    EXPECT_THAT(lines, Not(Contains(u"Уут"_s)));
    // The sale's own price is 2,500, so 1,333.33 shows that prices are taken from the filing once
    // there is one.
    EXPECT_THAT(lines, Contains(u"1,333.33 | 3 | 7,500"_s));
    // 13,225 less the 1,000 for the bag, which was not filed.
    EXPECT_THAT(lines, Contains(u"Нийт дүн | 12,225.00"_s));
    EXPECT_THAT(lines, Contains(u"Төлөх дүн | 12,225.00"_s));
    EXPECT_THAT(lines, Contains(u"Бэлэн мөнгө | 12,225.00"_s)) << "payments are cut to what was filed";
    // Change belongs to the whole sale; next to payments cut to 12,225 it would not add up.
    EXPECT_THAT(lines, Not(Contains(u"Хариулт | 6,775.00"_s)));
    EXPECT_THAT(lines, Contains(u"Сугалааны дугаар: | AB 12345678"_s));
    EXPECT_THAT(lines, Contains(u"code "_s + sheet.filing->qrData));
}

TEST(ReceiptPaper, ACopyHasTheRecordsNumberButNoLotteryAndNoCode) {
    ReceiptSheet sheet = mixedSale();
    sheet.filing = filingOf(sheet);
    sheet.copy = true;
    // The record gets a number and a time of its own, to show that a copy quotes the record even
    // while the sheet still holds a filing.
    sheet.record = fiscalReceiptFor(sheet.receipt, FiscalReceiptState::accepted);
    sheet.record->receiptId = u"000099"_s;
    sheet.record->filedAt = u"2026-03-14 12:05:09"_s;
    const QStringList lines = printed(sheet);
    for (const QString& line : {u"ХУУЛБАР"_s, u"000099"_s, u"Огноо: 2026-03-14 12:05:09"_s})
        EXPECT_THAT(lines, Contains(line));
    EXPECT_TRUE(lines.filter(u"Сугалаа"_s).isEmpty());
    EXPECT_TRUE(lines.filter(u"code "_s).isEmpty());
}

TEST(ReceiptPaper, TellsWhereTheEReceiptStands) {
    ReceiptSheet sheet = mixedSale();
    sheet.record = fiscalReceiptFor(sheet.receipt, FiscalReceiptState::pending);
    EXPECT_THAT(printed(sheet), Contains(u"И-баримт | Хүлээгдэж буй"_s));
    // Without a filed receipt the paper has to say that it is no tax receipt, and it must not
    // mention VAT either.
    sheet.record->state = FiscalReceiptState::notFiled;
    EXPECT_THAT(printed(sheet), Contains(u"Татварын баримт биш"_s));
    EXPECT_TRUE(printed(sheet).filter(u"НӨАТ"_s).isEmpty());
}

TEST(ReceiptPaper, EachDiscountIsPrintedOnce) {
    ReceiptSheet sheet = soldSheet({soldLine(u"tea"_s, u"Цай"_s, 5000)});
    sheet.receipt.totals.rules = {{u"rule"_s, u"Баярын хямдрал"_s, Tugriks(500)}};
    sheet.receipt.totals.ruleDiscountTotal = Tugriks(500);
    // The 1,000 is all that was taken off and the rule accounts for 500 of it. The discount line
    // gives the full sum and the rule stands under its own name, so the filter finds one line.
    sheet.receipt.totals.discountTotal = Tugriks(1000);
    const QStringList lines = printed(sheet);
    EXPECT_EQ(lines.filter(u"Хөнгөлөлт"_s), QStringList{u"Хөнгөлөлт | -1,000.00"_s});
    EXPECT_THAT(lines, Contains(u"Баярын хямдрал | -500.00"_s));
}

TEST(ReceiptPaper, AFiledDiscountIsSeenAtTheUsualPrice) {
    ReceiptSheet sheet = soldSheet({soldLine(u"tea"_s, u"Цай"_s, 5000)});
    SaleTotals& totals = sheet.receipt.totals;
    // 5,000 less 1,000 is 4,000, which is also what gets filed. Because the two agree, the paper
    // can start from the usual price and show the discount.
    totals.lines[0].discount = totals.discountTotal = Tugriks(1000);
    totals.lines[0].payable = totals.due = Tugriks(4000);
    sheet.filing = filingOf(sheet);
    QStringList lines = printed(sheet);
    for (const QString& line : {u"5,000 | 1 | 5,000"_s, u"Нийт дүн | 5,000.00"_s, u"Хөнгөлөлт | -1,000.00"_s,
                                u"Төлөх дүн | 4,000.00"_s})
        EXPECT_THAT(lines, Contains(line));
    // Filed for less than that, as after a return.
    sheet.filing->receipt.receipts[0].total = Tugriks(3000);
    // 3,000 is no longer 5,000 less 1,000, so the usual price and the discount would not lead to
    // the filed sum. The paper falls back to the filed sum alone.
    lines = printed(sheet);
    EXPECT_THAT(lines, Contains(u"Нийт дүн | 3,000.00"_s));
    EXPECT_TRUE(lines.filter(u"Хөнгөлөлт"_s).isEmpty());
}

TEST(ReceiptPaper, AFiledDiscountIsSeenWhereTaxesComeOnTop) {
    ReceiptSheet sheet = soldSheet({soldLine(u"tea"_s, u"Цай"_s, 5000)});
    SaleTotals& totals = sheet.receipt.totals;
    totals.lines[0].discount = totals.discountTotal = Tugriks(1000);
    // 5,000 less 1,000 is 4,000, and the 400 above that is tax. The discount must still be
    // recognised although the filed sum isn't price less discount.
    totals.lines[0].payable = totals.due = Tugriks(4400);
    sheet.filing = filingOf(sheet);
    const QStringList lines = printed(sheet);
    for (const QString& line : {u"5,000 | 1 | 5,000"_s, u"Нийт дүн | 5,000.00"_s, u"Хөнгөлөлт | -1,000.00"_s,
                                u"Татвар | 400.00"_s, u"Төлөх дүн | 4,400.00"_s})
        EXPECT_THAT(lines, Contains(line));
}

TEST(ReceiptPaper, WhoBuysOnCreditSignsForIt) {
    ReceiptSheet sheet = mixedSale();
    sheet.debtor = u"Бат"_s;
    EXPECT_TRUE(printed(sheet).filter(u"Гарын үсэг"_s).isEmpty());
    // It is the sum on credit that calls for a signature; the name of a debtor alone, as above,
    // prints none.
    sheet.receipt.credit = Tugriks(5000);
    EXPECT_THAT(printed(sheet), Contains(u"Кредитээр авсан: Бат"_s));
    EXPECT_EQ(printed(sheet).filter(u"Гарын үсэг"_s).size(), 1);
}

TEST(ReceiptPaper, OrganisationsGetTheirNameAndNoLottery) {
    ReceiptSheet sheet = mixedSale();
    sheet.filing = filingOf(sheet);
    // A filing with a customer's number is for an organisation, and then the lottery line is left
    // out even though filingOf supplies a number for it.
    sheet.filing->receipt.customerTin = u"987"_s;
    sheet.filing->buyer = ReceiptBuyer{.taxpayerNumber = u"987"_s, .name = u"Гоо ХХК"_s};
    const QStringList lines = printed(sheet);
    EXPECT_THAT(lines, Contains(u"Худалдан авагч: Гоо ХХК (нэр шалгагдаагүй)"_s));
    EXPECT_THAT(lines, Contains(u"Худалдан авагчийн ТТД: 987"_s));
    EXPECT_TRUE(lines.filter(u"Сугалаа"_s).isEmpty());
}

TEST(ReceiptPaper, MoneyHasCommasAndTwoDecimals) {
    // The cases are in hundredths. -50 is the one that loses its sign if whole and fraction are
    // formatted apart, since its whole part is 0.
    struct {
        qint64 hundredths;
        QString text;
    } const cases[] = {{1250000, u"12,500.00"_s},
                       {-50, u"-0.50"_s},
                       {-150001, u"-1,500.01"_s},
                       {0, u"0.00"_s},
                       {5, u"0.05"_s}};
    for (const auto& one : cases)
        EXPECT_EQ(receiptMoney(Hundredths(one.hundredths)), one.text);
    EXPECT_EQ(commaGroupedDecimal(u"1333.33"_s), u"1,333.33"_s);
    // A fraction of zeros is dropped here, unlike in receiptMoney, which keeps two decimals.
    EXPECT_EQ(commaGroupedDecimal(u"1500.00"_s), u"1,500"_s);
    EXPECT_EQ(commaGroupedDecimal(u"1500"_s), u"1,500"_s);
}

TEST(ReceiptPaper, ScannersReadTheCodeOfBothPapers) {
    ReceiptSheet sheet = soldSheet({soldLine(u"tea"_s, u"Цай"_s, 5000)});
    sheet.filing = filingOf(sheet);
    for (const PaperWidth width : {PaperWidth::mm58, PaperWidth::mm80}) {
        const MonoBitmap bitmap = printedPaper(receiptPaper(receiptPrintData(sheet), {width}));
        // The width in dots that each roll is drawn at; the code has to stay readable at the
        // narrower one too.
        EXPECT_EQ(bitmap.width, width == PaperWidth::mm80 ? 576 : 384);
        EXPECT_EQ(scannedFrom(bitmap), sheet.filing->qrData);
    }
}

TEST(ReceiptPaper, LongNamesWrapAndFiguresStayWhole) {
    const auto sheet = soldSheet({soldLine(u"long"_s,
                                           u"Монголын үндэсний хувцас, эмэгтэй, торгон, цэнхэр, гар оёдол, "
                                           "иж бүрдэл, хэмжээ 52"_s,
                                           123'456'789, 12345),
                                  soldLine(u"tea"_s, u"Сүүтэй цай"_s, 2500)});
    // The same sheet on the same narrow roll, once at 140 and once at 100 percent: larger text has
    // to grow downwards by wrapping, since the width is fixed.
    const Paper narrow = receiptPaper(receiptPrintData(sheet), {PaperWidth::mm58, 140});
    const Paper plain = receiptPaper(receiptPrintData(sheet), {PaperWidth::mm58, 100});
    EXPECT_GT(printedPaper(narrow).height, printedPaper(plain).height);
    keepPicture(u"receipt-long-58-140"_s, narrow);
}

TEST(ReceiptPaper, SamplesSayWhatTheyAre) {
    const auto time = *parseIso(u"2026-03-14T04:05:06Z"_s);
    const SampleShop shop{.name = u"Номин"_s, .table = u"3"_s, .merchantName = u"Номин ХХК"_s, .files = true};
    const auto sample = sampleReceipt(shop, time);
    // In hundredths, so 563.64.
    EXPECT_EQ(sample.vat, Hundredths(56364));
    EXPECT_EQ(sample.sellerTin, u"00000000000"_s);
    for (const PrinterRole role : {PrinterRole::receipt, PrinterRole::kitchen, PrinterRole::label}) {
        for (const PaperWidth width : {PaperWidth::mm58, PaperWidth::mm80}) {
            const PrinterConfig printer{.name = u"Гал тогоо"_s, .role = role, .roll = {width}};
            const Paper paper = samplePaper(printer, shop, time);
            // Looks for a byte with all eight bits set, which a blank bitmap doesn't have.
            EXPECT_GT(printedPaper(paper).bytes.count('\xff'), 0);
            keepPicture(u"sample-"_s + wireText(role) + u'-' + wireText(width), paper);
        }
    }
    // The first line has to mark the sample as an example, so that nobody takes it for a receipt.
    const PrinterConfig receiptPrinter;
    EXPECT_EQ(linesOf(samplePaper(receiptPrinter, shop, time)).first(), u"ЖИШЭЭ · Татварын баримт биш"_s);
}

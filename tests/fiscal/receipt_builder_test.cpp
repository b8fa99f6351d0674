/*
 * Tests the receipt builder from three sides: the exact text of one document, the problem reported
 * for each kind of bad input, and 150 random sales filed with a simulated service. The builder
 * returns either a finished receipt or a problem, never both, and the tests tell them apart by the
 * alternative held. Inputs come from shared helpers that give a valid sale, which each test then
 * alters.
 */
#include "app/fiscal/receipt_builder.h"

#include <gtest/gtest.h>

#include <QRandomGenerator>

#include "app/fiscal/pos_api_client.h"
#include "app/server/http.h"
#include "tests/fiscal/receipt_inputs.h"
#include "tests/shop/pos_api.h"
#include "tests/support/flow.h"

namespace zeq {
namespace {

// Reduces the result to one comparable value: the problem's issue, or -1 for a receipt that was
// built.
FiscalIssue issueOf(const ReceiptBuildInput& input) {
    const auto built = buildPosApiReceipt(input, {});
    return std::holds_alternative<FiscalProblem>(built) ? std::get<FiscalProblem>(built).issue
                                                        : FiscalIssue(-1);
}

// Written by hand: the service reads it to the letter.
TEST(ReceiptBuilder, ThreePiecesGiveThisDocument) {
    const auto built = buildPosApiReceipt(
        input({line(u"coffee"_s, 3000, 1000)}, {tender(PaymentKind::cash, 1000)}), u"000001"_s);
    ASSERT_TRUE(std::holds_alternative<PosApiReceipt>(built));
    // Compared as text, so field order and number format count as well: whole amounts have no
    // decimals, taxes have two. The amount includes VAT, so 1000 × 10 / 110 gives 90.91. The unit
    // price is 1000 / 3 = 333.33, but the line total stays 1000 and is not recomputed as 999.99.
    // The raw strings are cut mid-word and join without line breaks.
    EXPECT_EQ(
        std::get<PosApiReceipt>(built).toJsonText(),
        R"json({"branchNo":"001","totalAmount":1000,"totalVAT":90.91,"totalCityTax":0.00,"districtC)json"
        R"json(ode":"2501","merchantTin":"37900846788","posNo":"10009999","type":"B2C_RECEIPT","bil)json"
        R"json(lIdSuffix":"000001","receipts":[{"totalAmount":1000,"totalVAT":90.91,"totalCityTax":)json"
        R"json(0.00,"taxType":"VAT_ABLE","merchantTin":"37900846788","data":{"location":[{"location)json"
        R"json(Type":"GPS","latitude":"47.918873","longitude":"106.917017","accuracy":"25","ipAddre)json"
        R"json(ss":"192.168.1.7","macAddress":"AA:BB:CC:DD:EE:FF"}]},"items":[{"name":"Сүүтэй \"том)json"
        R"json(\" кофе","barCode":"4860123456780","barCodeType":"GS1","classificationCode":"6331000)json"
        R"json(","measureUnit":"ш","qty":3,"unitPrice":333.33,"totalAmount":1000,"totalVAT":90.91,")json"
        R"json(totalCityTax":0.00}]}],"payments":[{"code":"CASH","status":"PAID","paidAmount":1000})json"
        R"json(]})json");
}

TEST(ReceiptBuilder, RefusesWhatTheServiceWouldRefuseFirstThingsFirst) {
    const auto good = input({line(u"a"_s, 1000, 11'000)}, {tender(PaymentKind::cash, 11'000)});
    // The unchanged input must pass, or the refusals below would not show that each change is the
    // cause.
    EXPECT_EQ(issueOf(good), FiscalIssue(-1));
    using Change = void (*)(ReceiptBuildInput&);
    // Each case changes a valid sale. Where a change breaks several rules, the expected issue is
    // the one reported first. A payment of 10,000 against 11,000 appears twice: it is a short
    // payment on a new receipt, but a mismatch once replacedReceiptId is set. A line without tax
    // categories is left off, which makes the receipt empty, whereas one with just the city tax
    // has no tax type.
    const std::pair<FiscalIssue, Change> cases[] = {
        {FiscalIssue::consumerNoShape,
         [](auto& i) {
             // Two faults at once: with no lines the receipt would be empty too, but the buyer is
             // reported first.
             i.buyer = ReceiptBuyer{{}, {}, u"1234567"_s}, i.lines.clear();
         }},
        {FiscalIssue::backfillNotAllowed, [](auto& i) { i.reportMonth = u"2026-03-01"_s; }},
        {FiscalIssue::noLocation, [](auto& i) { i.merchant.location.reset(); }},
        {FiscalIssue::locationOutsideMongolia,
         [](auto& i) { i.merchant.location->latitude = u"47.91880001"_s; }},
        {FiscalIssue::empty, [](auto& i) { i.lines[0].line.product.taxCategoryIds.clear(); }},
        {FiscalIssue::placeholderBuyer, [](auto& i) { i.buyer = ReceiptBuyer{u"00000000000"_s}; }},
        {FiscalIssue::noTaxType, [](auto& i) { i.lines[0].line.product.taxCategoryIds = {u"city"_s}; }},
        {FiscalIssue::notVatPayer, [](auto& i) { i.merchant.vatPayer = false; }},
        {FiscalIssue::vatRateNotTen, [](auto& i) { i.taxes[0].rate = BasisPoints(500); }},
        {FiscalIssue::noClassificationCode, [](auto& i) { i.codes.classification[u"a"_s] = u"633100"_s; }},
        {FiscalIssue::noTaxProductCode,
         [](auto& i) { i.lines[0].line.product.taxCategoryIds = {u"free"_s}; }},
        {FiscalIssue::noExciseStamp, [](auto& i) { i.codes.exciseStamps.insert(u"a"_s); }},
        {FiscalIssue::noExciseStamp,
         [](auto& i) {
             const QString stamp(32, u'a');
             i.codes.exciseStamps.insert(u"a"_s);
             i.lines[0].line.quantity = Thousandths(3000);
             // Three pieces and three scanned texts, yet still too few stamps: the second differs
             // from the first only in letter case, and the third is the product's own barcode.
             i.stamps[u"a"_s] = {stamp, stamp.toUpper(), u"4860123456780"_s};
         }},
        {FiscalIssue::barcodeTooLong,
         [](auto& i) { i.lines[0].line.product.barcodes = {QString(49, u'1')}; }},
        {FiscalIssue::paymentsShort, [](auto& i) { i.tenders[0].amount = Tugriks(10'000); }},
        {FiscalIssue::amendmentPaymentsMismatch,
         [](auto& i) { i.tenders[0].amount = Tugriks(10'000), i.replacedReceiptId = u"1"_s; }},
        // Gifts: the service takes no receipt that nobody paid.
        {FiscalIssue::empty, [](auto& i) { i.lines[0].amount = {}, i.tenders.clear(); }},
    };
    for (const auto& [issue, change] : cases) {
        // A fresh copy for each case, so that one change cannot leak into the next.
        ReceiptBuildInput spoilt = good;
        change(spoilt);
        EXPECT_EQ(issueOf(spoilt), issue) << int(issue);
    }
}

TEST(ReceiptBuilder, TheServiceAcceptsWhateverItMakes) {
    shop::PosApi service;
    const auto merchant = service.merchants.at(0);
    service.start();
    HttpClient http;
    PosApiClient client(http, service.url());
    // The fixed seed makes every run produce the same sales, so a failure can be repeated.
    QRandomGenerator random(3);
    for (int round = 0; round < 150; ++round) {
        std::vector<FiledLine> lines;
        qint64 total = 0;
        // The upper bound is exclusive, so a sale has 1 to 11 lines. Quantities are in
        // thousandths, from 0.001 to 8.999, which forces unit prices that do not divide evenly.
        for (int i = random.bounded(1, 12); i-- > 0;) {
            const qint64 amount = random.bounded(1, 900'000);
            const QStringList taxes[] = {{u"vat"_s}, {u"vat"_s, u"city"_s}, {u"free"_s}};
            lines.push_back(
                line(QString::number(i), random.bounded(1, 9000), amount, taxes[random.bounded(3)]));
            total += amount;
        }
        // The added 1 lets cash reach the full total. At either end one of the two tenders is
        // zero, and the pair always sums to the total.
        const qint64 cash = random.bounded(int(total) + 1);
        ReceiptBuildInput sale =
            input(lines, {tender(PaymentKind::cash, cash), tender(PaymentKind::card, total - cash)});
        // The service knows its own merchants, so the helper's number gives way to one of theirs.
        sale.merchant.merchantTin = merchant.tin;
        // Any line may have drawn the VAT-free category, and without a tax product code the
        // builder would refuse it.
        for (const FiledLine& filed : sale.lines)
            sale.codes.taxProduct.insert(filed.line.product.id, u"305"_s);
        if (random.bounded(3) == 0) sale.buyer = ReceiptBuyer{u"61200001234"_s, u"ХХК"_s};
        // Padded to six digits and different in each round, as in 000001 and 000150.
        const auto built = buildPosApiReceipt(sale, QString::number(round + 1).rightJustified(6, u'0'));
        ASSERT_TRUE(std::holds_alternative<PosApiReceipt>(built));
        EXPECT_NO_THROW(waitFor(client.file(std::get<PosApiReceipt>(built).toJsonText(), {})))
            << std::get<PosApiReceipt>(built).toJsonText().toStdString();
    }
    // Each filing must have been kept as a receipt of its own, beyond merely raising no error.
    EXPECT_EQ(service.receipts().size(), 150u);
}

}  // namespace
}  // namespace zeq

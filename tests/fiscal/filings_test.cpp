/*
 * Pins down the fiscal rules around a filed receipt, using in-memory databases and hand-built
 * values in place of the real service. The filing tests go through begin, then refuse or accept,
 * and read the result back through a second object on the same database. The others call plain
 * functions: which filing stands for a sale, how a refund is split and what remains of the sold
 * lines, when the service's state calls for a warning, where a classification code comes from, and
 * how location text is parsed.
 */
#include "app/fiscal/filings.h"

#include <gtest/gtest.h>

#include "app/fiscal/classification_rows.h"
#include "app/fiscal/merchant.h"
#include "app/fiscal/sale_remainder.h"
#include "app/fiscal/service_health.h"
#include "tests/fiscal/receipt_inputs.h"

namespace zeq {
namespace {

// A fixed moment keeps the results independent of the clock; the tests reach other times by adding
// to it or subtracting from it.
const Instant noon{std::chrono::hours(490'000)};

TEST(Filings, CountTheirBillsWithinTheDayAndRefuseASecondOneWhileTheFirstIsOpen) {
    Database database(u":memory:"_s);
    Filings filings(database);
    const PosApiReceipt receipt;
    EXPECT_EQ(filings.begin({.key = u"a"_s, .receipt = receipt}, noon), u"000001"_s);
    // The filing for this key has no answer yet, so a second one could file the sale twice. Once
    // refuse has closed it, the same key may begin again.
    EXPECT_THROW(filings.begin({.key = u"a"_s, .receipt = receipt}, noon), Failure);
    filings.refuse(u"a"_s, u"no"_s, noon);
    // The refused attempt used up 000001, so the retry gets the next number of the day. A day
    // later the count starts over, which is why the next call returns 000001 again.
    EXPECT_EQ(filings.begin({.key = u"a"_s, .receipt = receipt}, noon), u"000002"_s);
    EXPECT_EQ(filings.begin({.key = u"b"_s, .receipt = receipt}, noon + 24h), u"000001"_s);
    filings.accept(u"b"_s, u"33"_s, u"2026-03-02 04:30:05"_s, noon);
    // The next run of the program knows nothing of the first one's answer.
    const Filings seen(database);
    // The key was begun twice but one filing is found: the retry took the place of the refused
    // attempt.
    ASSERT_EQ(seen.ofSale(u"a"_s).size(), 1u);
    // The retry was never answered. An object that did not begin it cannot be waiting for the
    // answer, so it reports the state as unknown, while the object that did begin it lists nothing
    // as unanswered.
    EXPECT_EQ(seen.ofSale(u"a"_s)[0].state, FilingState::unknown);
    EXPECT_EQ(seen.ofSale(u"b"_s)[0].state, FilingState::accepted);
    EXPECT_EQ(seen.unanswered(), seen.ofSale(u"a"_s));
    EXPECT_TRUE(filings.unanswered().empty()) << "its answer may still come";
}

TEST(Filings, GoodsSoldForTheFirstTimeCostNoCommitOfTheirOwn) {
    Database database(u":memory:"_s);
    Filings filings(database);
    const PosApiReceipt receipt;
    CatalogFiscalCodes codes;
    for (const QString& id : {u"a"_s, u"b"_s, u"c"_s})
        codes.classification.insert(id, u"2111"_s);
    codes.taxProduct.insert(u"c"_s, u"301"_s);
    int commits = 0;
    // Counts commits, to show that begin stores the receipt and the new codes in a single one. The
    // codes' table must also stay out of the reported changes.
    Watch watch = database.watchCommits([&](TableSet changed) {
        ++commits;
        EXPECT_TRUE((changed & tableSet("fiscal_barcode_codes")).none())
            << "that is read anew after a change";
    });
    filings.begin({.key = u"s"_s, .receipt = receipt, .codes = codes}, noon);
    EXPECT_EQ(commits, 1);
    // Ends the watch before the direct writes below, which touch the codes' table and would
    // otherwise run the callback and its check.
    watch = {};

    // They have left the catalogue since; the last one was sold by an earlier release.
    database.put(FiscalBarcodeCodeRow{u"d"_s, u"2112"_s});
    // One table holds both kinds of code: the plain id keeps the classification code, and the id
    // with "~tax" appended keeps the tax product code.
    database.put(FiscalBarcodeCodeRow{u"d~tax"_s, u"302"_s});
    // Codes for a and b were handed to begin too, but the result holds just the ids that are asked
    // for here, c and d.
    const CatalogFiscalCodes kept = readCatalogFiscalCodes(database, {{}, {{u"c"_s, {}}, {u"d"_s, {}}}});
    EXPECT_EQ(kept.classification, (QHash<QString, QString>{{u"c"_s, u"2111"_s}, {u"d"_s, u"2112"_s}}));
    EXPECT_EQ(kept.taxProduct, (QHash<QString, QString>{{u"c"_s, u"301"_s}, {u"d"_s, u"302"_s}}));
}

TEST(Filings, TheNewestAcceptedCorrectionCounts) {
    using enum FilingKind;
    using enum FilingState;
    // A sale's own filing leaves originSaleId empty; amendments and deletions point back to sale
    // "s".
    const auto filing = [](const char* key, FilingKind kind, FilingState state, const char* receipt,
                           int hour) {
        FiscalFiling filing;
        filing.key = QString::fromLatin1(key);
        filing.originSaleId = kind == sale ? QString() : u"s"_s;
        filing.kind = kind;
        filing.state = state;
        filing.receiptId = QString::fromLatin1(receipt);
        filing.createdAt = noon + std::chrono::hours(hour);
        return filing;
    };
    // The list runs from newest to oldest, hours 2, 1, 0, and later filings are inserted at the
    // front to keep that order.
    std::vector<FiscalFiling> filings{filing("s~2", amendment, accepted, "B", 2),
                                      filing("s~1", amendment, accepted, "A", 1),
                                      filing("s", sale, accepted, "O", 0)};
    SaleReceipt receipt = saleReceiptOf(filings);
    EXPECT_EQ(receipt.standing, SaleReceipt::inForce);
    EXPECT_EQ(receipt.filing->key, u"s~2"_s);
    EXPECT_FALSE(receipt.unanswered);

    // Its replacement stood at the service, and somebody annulled that.
    filings.insert(filings.begin(), filing("s~3", amendment, checked, "", 3));
    // The checked amendment s~3 changes the standing to annulled but does not become the filing in
    // question: that stays s~2, the newest accepted one.
    receipt = saleReceiptOf(filings);
    EXPECT_EQ(receipt.standing, SaleReceipt::annulled);
    EXPECT_EQ(receipt.filing->key, u"s~2"_s) << "what the next one replaces";

    filings.insert(filings.begin(), filing("s~4", deletion, accepted, "B", 4));
    filings.insert(filings.begin(), filing("s~5", amendment, unknown, "", 5));
    // The accepted deletion s~4 settles the standing. The newer s~5 has no known outcome, so it
    // leaves the standing alone and is handed back separately as unanswered.
    receipt = saleReceiptOf(filings);
    EXPECT_EQ(receipt.standing, SaleReceipt::deleted);
    EXPECT_EQ(receipt.unanswered->key, u"s~5"_s);
}

TEST(Refund, IsSharedOutOverThePaymentsBackToFront) {
    const std::vector<PaymentTender> payments{{.methodId = u"cash"_s, .amount = Tugriks(6000)},
                                              {.methodId = u"card"_s, .amount = Tugriks(4000)}};
    // Each payment gives at most what is left of it, the first in the list before the next. With
    // 3000 of the 6000 cash already refunded, a total of 5000 takes 3000 from cash and 2000 from
    // card. A total of 12,000 stops at the 10,000 paid, and a negative one gives zeros.
    const struct {
        qint64 refunded, total, cash, card;
    } cases[] = {{0, 7000, 6000, 1000}, {3000, 5000, 3000, 2000}, {0, 12'000, 6000, 4000}, {0, -5, 0, 0}};
    for (const auto& [refunded, total, cash, card] : cases) {
        const auto shares =
            splitRefundOverPayments(payments, {{u"cash"_s, Tugriks(refunded)}}, Tugriks(total));
        EXPECT_EQ(shares[0].amount, Tugriks(cash)) << total;
        EXPECT_EQ(shares[1].amount, Tugriks(card)) << total;
    }
}

TEST(Refund, LeavesWhatTheCustomerKept) {
    LocalReceipt sold;
    // The third line has no tax category. Nothing of it is returned below, yet it does not appear
    // among the remaining lines either.
    for (const FiledLine& each :
         {line(u"a"_s, 3000, 9000), line(u"b"_s, 1000, 500), line(u"c"_s, 1000, 700, {})})
        sold.totals.lines.push_back({.line = each.line, .payable = each.amount});
    SaleReturnRecord back;
    const auto returned = [&](int index, qint64 quantity, qint64 amount) {
        ReturnedLine part;
        part.lineIndex = index;
        part.quantity = Thousandths(quantity);
        part.amount = Tugriks(amount);
        back.lines.push_back(part);
    };
    // Two of the three pieces go back for 6000 of 9000, leaving one piece at 3000. The second line
    // is returned whole and so drops out.
    returned(0, 2000, 6000);
    returned(1, 1000, 500);
    // Only three lines were sold, so index 7 matches none of them and must change nothing.
    returned(7, 1000, 500);
    const auto kept = remainingReturnableLines(sold, {back});
    ASSERT_EQ(kept.size(), 1u);
    EXPECT_EQ(kept[0].line.quantity, Thousandths(1000));
    EXPECT_EQ(kept[0].amount, Tugriks(3000));
    EXPECT_EQ(newRefundReceipt(sold, kept, {}).totals.due, Tugriks(3000));
}

TEST(ServiceHealth, WarnsFromTheLimitsOn) {
    using enum FiscalWarning;
    EXPECT_TRUE(PosApiInfo::fromJson(Json::object()).merchants.empty());
    PosApiInfo info;
    info.merchants = {{.tin = u"1"_s}};
    // Writes into the shared info, so the values of the last call are still there for the check
    // that ends the test.
    const auto warnings = [&](milliseconds silent, qint64 lotteries) {
        info.lastSentAt = noon - silent;
        info.lotteriesLeft = lotteries;
        return evaluateFiscalHealth(info, u"1"_s, noon, {}).warnings;
    };
    // The limits are inclusive: one millisecond short of 24 hours is quiet, 24 hours warns. A
    // graver warning replaces the milder one, as at 48 and 72 hours, and the lottery warnings
    // follow the same pattern at 99 and 0.
    EXPECT_EQ(warnings(24h - 1ms, 100), std::vector<FiscalWarning>());
    EXPECT_EQ(warnings(24h, 99), (std::vector{notSentForADay, lotteriesLow}));
    EXPECT_EQ(warnings(48h, 0), (std::vector{sendDeadlineNear, lotteriesExhausted}));
    EXPECT_EQ(warnings(72h, 100), std::vector{sendDeadlinePassed});
    EXPECT_EQ(evaluateFiscalHealth(info, u"2"_s, noon, {}).block, FiscalServiceBlock::merchantNotRegistered);
}

TEST(Classification, IsTheProductsOwnElseItsBarcodesElseItsCategorys) {
    using enum ClassificationSource;
    CatalogSnapshot catalog;
    catalog.categories = {{u"food"_s, u"Хүнс"_s, u"1111111"_s}};
    // The first barcode has no entry in the table passed below, so the search has to go on to the
    // second one to find 2222222.
    catalog.barcodes = {{u"b"_s, {u"unknown"_s, u"4860"_s}}};
    for (const char* id : {"a", "b", "c", "d"}) {
        const QString name = QString::fromLatin1(id);
        catalog.items.push_back({name, name, name == u"d" ? std::nullopt : std::optional(u"food"_s)});
    }
    catalog.items.front().classificationCode = u"3333333"_s;
    std::vector<std::pair<ClassificationSource, QString>> found;
    for (const auto& row : classificationRows(catalog, {{u"4860"_s, u"2222222"_s}}))
        found.emplace_back(row.source, row.code);
    // The first row is the category itself with its own code; the products a to d follow, one for
    // each source in order of precedence.
    const std::vector<std::pair<ClassificationSource, QString>> expected{{own, u"1111111"_s},
                                                                         {own, u"3333333"_s},
                                                                         {barcodeTable, u"2222222"_s},
                                                                         {category, u"1111111"_s},
                                                                         {none, QString()}};
    EXPECT_EQ(found, expected);
}

TEST(Location, IsReadFromTheFirstLine) {
    // The leading blank line is skipped, text after the first filled line is ignored, and 35.5
    // becomes the whole number 36.
    EXPECT_EQ(parseLocationLookupOutput(u"\r\n47.918873;106.917017;35.5\r\nmore"_s),
              (MerchantLocation{u"47.918873"_s, u"106.917017"_s, 36}));
    EXPECT_EQ(parseLocationLookupOutput(u"47.9;106.9;-3"_s).accuracyM, 0);
    // Refused are a word, a missing accuracy, a latitude with seven decimals where six pass above,
    // and empty output.
    for (const QString& output : {u"unknown"_s, u"47.9;106.9"_s, u"47.9188731;106.9;1"_s, QString()})
        EXPECT_THROW(parseLocationLookupOutput(output), LocationLookupFailure) << output.toStdString();
    // EXPECT_THROW checks just the type, so the exception is caught by hand to look at its reason.
    // FAIL reports the case where nothing is thrown.
    try {
        parseLocationLookupOutput(u"denied"_s);
        FAIL();
    } catch (const LocationLookupFailure& failure) {
        EXPECT_EQ(failure.reason, LocationLookupFailure::denied);
    }
}

}  // namespace
}  // namespace zeq

/*
 * Sells through a whole till on a database file and reads the sales back with SaleHistory over the
 * same database. The tests cover the order and paging of the list, receipts in an older form, and
 * the part of a sale that goes on a fiscal receipt.
 */
#include "app/checkout/sale_history.h"

#include <gmock/gmock.h>

#include <QTemporaryDir>

#include "app/checkout/fiscal_receipt.h"
#include "tests/checkout/selling_till.h"
#include "tests/support/flow.h"

namespace zeq {
namespace {

using testing::ElementsAre;

class SaleHistoryTest : public testing::Test {
  protected:
    ManualClock clock{*parseIso(u"2026-05-01T12:00:00+08:00"_s)};
    // The till's file lies in this folder, so the folder is declared first: members go in reverse
    // order, and the database is gone before the folder is removed.
    QTemporaryDir folder;
    SellingTill till{folder.filePath(u"till.sqlite"_s)};
    SaleHistory history{till.database};

    void SetUp() override { till.fill(); }
    LocalReceipt sell(const QString& productId) {
        till.add(productId);
        // std::get throws when the outcome is anything but a receipt, so a refused sale fails the
        // test at once.
        return std::get<LocalReceipt>(
            waitFor(till.host.carryOut(till.settled({.tenders = {SellingTill::cash(till.price().due)}}))));
    }
    static QStringList numbersOf(const std::vector<LocalReceipt>& receipts) {
        QStringList numbers;
        for (const LocalReceipt& receipt : receipts)
            numbers.push_back(receipt.number);
        return numbers;
    }
};

TEST_F(SaleHistoryTest, ReadsWhatAListShowsNewestFirst) {
    sell(u"tea"_s), sell(u"tea"_s);
    clock.advance(1h);
    sell(u"tea"_s);
    clock.advance(-2h);  // somebody set the PC's clock back
    sell(u"tea"_s);
    EXPECT_EQ(history.count(), 4);
    // 0001 and 0002 share a time, so the later number comes first; 0004 was sold an hour before
    // them by the clock and comes last.
    EXPECT_THAT(numbersOf(history.page({.length = 10})),
                ElementsAre(u"0003"_s, u"0002"_s, u"0001"_s, u"0004"_s));
    // now() is an hour before the first sales, so now() + 1h is the time of 0002, and the page
    // starts right behind it.
    EXPECT_THAT(numbersOf(history.page({.length = 2, .behind = SaleInList{now() + 1h, u"0002"_s}})),
                ElementsAre(u"0001"_s, u"0004"_s));
    // One damaged sale doesn't hide the others.
    till.database.run(
        "UPDATE local_sales SET snapshot = replace(snapshot, 'loan_reason', 'x') WHERE number = '0002'");
    EXPECT_THAT(numbersOf(history.page({.length = 10})), ElementsAre(u"0003"_s, u"0001"_s, u"0004"_s));
    // Sales belong to the tenant they were made under; another tenant sees none of them.
    till.database.run("UPDATE device_registrations SET tenant_id = 'other'");
    EXPECT_EQ(history.count(), 0);
    EXPECT_THAT(history.page({.length = 10}), ElementsAre());
}

TEST_F(SaleHistoryTest, OldSalesKeepTaxesInWholeTugriks) {
    Json json = receiptToJson(sell(u"wine"_s));
    Json& tax = json["totals"]["taxes"][0];
    tax.erase("amount_minor");
    // The old key holds whole tugriks, the new field hundredths: 150 becomes 15 000.
    tax["amount"] = 150;
    EXPECT_EQ(receiptFromJson(Fields(json, {})).totals.taxes[0].amount.value, 15'000);
    json["payments"][0]["kind"] = "barter";
    EXPECT_THROW(receiptFromJson(Fields(json, {})), FeedFormatException);
}

TEST_F(SaleHistoryTest, AnEReceiptCoversTaxedLinesOnly) {
    till.add(u"haircut"_s);
    const FiscalReceipt mixed = fiscalReceiptFor(sell(u"wine"_s), FiscalReceiptState::notFiled);
    EXPECT_EQ(mixed.amount.value, 45'000);
    // 45 000 holds 10 % VAT and 1 % city tax, so the net price is 45 000 / 1.11 = 40 540.54, which
    // gives 4054.05 and 405.41 in hundredths.
    EXPECT_EQ(mixed.vat.value, 405'405);
    EXPECT_EQ(mixed.cityTax.value, 40'541);
    const LocalReceipt untaxed = sell(u"haircut"_s);
    // With no taxed line at all, the amount is the whole sale.
    EXPECT_EQ(fiscalReceiptFor(untaxed, FiscalReceiptState::notFiled).amount.value, 30'000);
    EXPECT_FALSE(hasTaxedLines(untaxed.totals));
}

}  // namespace
}  // namespace zeq

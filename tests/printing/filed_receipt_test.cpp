/*
 * Prints a receipt from a sheet and its filing, keeps the filing in a database and prints again
 * from the kept one. The filing groups items by tax type, so their order differs from the sheet's,
 * and two goods share a name; each line must still find its own item.
 */
#include "app/fiscal/filed_receipt.h"

#include <gtest/gtest.h>

#include "app/printing/receipt_paper.h"
#include "tests/printing/papers.h"

using namespace zeq;

TEST(FiledReceipt, GivesEachLineItsItemAlsoWhenItWasKept) {
    // Two goods of one name, and the items in the order of their tax types.
    ReceiptSheet sheet =
        soldSheet({soldLine(u"a"_s, u"Цай"_s, 100), soldLine(u"b"_s, u"Ном"_s, 200),
                   soldLine(u"c"_s, u"Цай"_s, 300), soldLine(u"d"_s, u"Уут"_s, 5, 1000, false)});
    const auto item = [](const QString& name, qint64 total) {
        // Numbers come with their count of decimals: 1000 with 3 is one piece, and 10000 with 2 is
        // a price of 100.
        return PosApiReceiptItem{
            .name = name, .quantity = {1000, 3}, .unitPrice = {total * 100, 2}, .total = Tugriks(total)};
    };
    FiledReceipt filed{.key = u"sale"_s, .receiptId = u"0001"_s, .qrData = u"code"_s, .lottery = u"AB 1"_s};
    filed.buyer = ReceiptBuyer{u"987"_s, u"Гоо ХХК"_s};
    filed.receipt.receipts = {
        {.taxType = PosApiTaxType::vatFree, .total = Tugriks(200), .items = {item(u"Ном"_s, 200)}},
        {.total = Tugriks(400),
         .vat = Hundredths(3636),
         .items = {item(u"Цай"_s, 100), item(u"Цай"_s, 300)}}};
    sheet.filing = filed;
    const ReceiptPrintData fresh = receiptPrintData(sheet);
    QStringList lines;
    for (const ReceiptPrintLine& line : fresh.lines)
        lines << line.key + u' ' + line.unitPrice + u' ' + line.quantity;
    // The sheet's order is kept although the filing has b first. Line d has no item in the filing
    // and is not printed.
    EXPECT_EQ(lines, (QStringList{u"a 100 1"_s, u"b 200 1"_s, u"c 300 1"_s}));

    Database database{u":memory:"_s};
    keepFiledReceipt(database, filed);
    sheet.filing = keptFiledReceipt(database, u"sale"_s);
    ASSERT_TRUE(sheet.filing);
    // Compares the whole paper, so the buyer, the lottery and the code may not be lost in keeping
    // either.
    EXPECT_EQ(linesOf(receiptPaper(receiptPrintData(sheet), {})), linesOf(receiptPaper(fresh, {})));
    // With the present moment as the limit, even the receipt kept just now is forgotten.
    forgetFiledReceipts(database, now());
    EXPECT_FALSE(keptFiledReceipt(database, u"sale"_s));
}

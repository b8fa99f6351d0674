#include "app/printing/filed_receipt.h"

#include <gtest/gtest.h>

#include "tests/printing/papers.h"

using namespace zeq;

TEST(PrintedFiling, GivesEachLineItsItem) {
    // Two goods of one name, and the items in the order of their tax types.
    const ReceiptSheet sheet =
        soldSheet({soldLine(u"a"_s, u"Цай"_s, 100), soldLine(u"b"_s, u"Ном"_s, 200),
                   soldLine(u"c"_s, u"Цай"_s, 300), soldLine(u"d"_s, u"Уут"_s, 5, 1000, false)});
    const auto item = [](const QString& name, qint64 total) {
        return PosApiReceiptItem{
            .name = name, .quantity = {1000, 3}, .unitPrice = {total * 100, 2}, .total = Tugriks(total)};
    };
    FiledReceipt filed{.receiptId = u"0001"_s};
    filed.receipt.receipts = {
        {.taxType = PosApiTaxType::vatFree, .total = Tugriks(200), .items = {item(u"Ном"_s, 200)}},
        {.total = Tugriks(400),
         .vat = Hundredths(3636),
         .items = {item(u"Цай"_s, 100), item(u"Цай"_s, 300)}}};

    const PrintedFiling printed = printedFiling(filed, sheet.receipt);
    QStringList items;
    for (const auto& one : printed.items)
        items << one.productId + u' ' + one.unitPrice + u' ' + one.quantity;
    EXPECT_EQ(items, (QStringList{u"b 200 1"_s, u"a 100 1"_s, u"c 300 1"_s}));
    EXPECT_EQ(printed.total, Tugriks(600));
    EXPECT_EQ(printed.vat, Hundredths(3636));
    EXPECT_FALSE(printed.corporate);
}

/*
 * Checks the texts for an order's summary, prices and contents against exact strings, on small
 * orders built by line and orderOf.
 */
#include "app/sale/sale_texts.h"

#include <gtest/gtest.h>

#include "app/core/literals.h"

namespace zeq {
namespace {

// The quantity is in thousandths: 2000 is two pieces, 350 is 0.35 kg. The name serves as the id
// too.
OrderLine line(const QString& name, ItemUnit unit, qint64 quantity) {
    return {.product = {.id = name, .name = name, .unit = unit, .price = Tugriks(1000)},
            .quantity = Thousandths(quantity)};
}

SaleOrder orderOf(std::vector<OrderLine> lines) {
    SaleOrder order;
    order.lines = std::move(lines);
    return order;
}

// Two pieces of the first line and one for each of the two weighed lines make 4.
TEST(SaleTexts, ASummaryCountsPiecesAndEachWeighedLineOnce) {
    const SaleOrder order =
        orderOf({line(u"Сүү"_s, ItemUnit::piece, 2000), line(u"Алим"_s, ItemUnit::kilogram, 350),
                 line(u"Төмс"_s, ItemUnit::kilogram, 350)});
    EXPECT_EQ(orderSummaryText(priceOrder(order, {})), u"4 бараа"_s);
}

// The tax is contained in the price: 1000 × 10 / 110 is 90.9, shown as 91. The second tax has no
// rate and isn't named.
TEST(SaleTexts, ASummaryNamesTaxesWithARate) {
    SaleOrder order = orderOf({line(u"Сүү"_s, ItemUnit::piece, 1000)});
    order.lines.front().product.taxCategoryIds = {u"vat"_s, u"none"_s};
    const PriceRules rules{
        .taxes = {{.id = u"vat"_s, .code = u"VAT"_s, .name = u"НӨАТ"_s, .rate = BasisPoints(1000)},
                  {.id = u"none"_s, .code = u"CITY"_s, .name = u"НХАТ"_s}}};
    EXPECT_EQ(orderSummaryText(priceOrder(order, rules)), u"1 бараа · НӨАТ 91 ₮"_s);
}

TEST(SaleTexts, PricesNameTheUnitOfWhatIsWeighed) {
    EXPECT_EQ(priceLabel(line({}, ItemUnit::piece, 0).product, {}), u"1 000 ₮"_s);
    EXPECT_EQ(priceLabel(line({}, ItemUnit::kilogram, 0).product, {}), u"1 000 ₮ / кг"_s);
    EXPECT_EQ(priceLabel(line({}, ItemUnit::litre, 0).product, {}), u"1 000 ₮ / л"_s);
}

TEST(SaleTexts, ContentsNameTwoItemsAndCountTheRest) {
    std::vector<OrderLine> lines;
    const char16_t* const expected[] = {u"", u"а", u"а, б", u"а, б +1", u"а, б +2"};
    // Each round compares before it adds a line, so the first one checks empty contents.
    for (int count = 0; count < 5; ++count) {
        EXPECT_EQ(contentsText(lines), QString::fromUtf16(expected[count]));
        lines.push_back(line(u"абвгд"_s.mid(count, 1), ItemUnit::piece, 1000));
    }
}

}  // namespace
}  // namespace zeq

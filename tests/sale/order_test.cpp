/*
 * Takes an order through its life at the till: adding and weighing goods, typed quantities and
 * discounts, what the kitchen was sent, the stock it uses and what is left after a payment. Edits
 * change the order they are given and return a problem if they refuse, whereas functions on a
 * single line return a changed copy. Quantities are thousandths, so one piece is 1000 and a
 * kilogram is counted in grams.
 */
#include <gmock/gmock.h>

#include "app/core/literals.h"
#include "app/sale/order_edits.h"
#include "app/sale/order_line.h"
#include "app/sale/pricing.h"
#include "app/sale/scale_weight.h"

namespace zeq {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

const Instant ten = *parseIso(u"2026-05-01T10:00:00+08:00"_s);
const Product tea{.id = u"tea"_s, .price = Tugriks(2500), .trackStock = true};
const Product cheese{
    .id = u"cheese"_s, .unit = ItemUnit::kilogram, .price = Tugriks(19'900), .trackStock = true};

// Makes sends comparable at a glance, as minutes after `ten` and thousandths.
std::vector<std::pair<int, qint64>> batches(const std::vector<KitchenSend>& sends) {
    std::vector<std::pair<int, qint64>> result;
    for (const KitchenSend& send : sends)
        result.emplace_back(int((send.at - ten) / 1min), send.quantity.value);
    return result;
}

// `sent` may be more than the batches add up to; the difference was sent without a known time.
OrderLine sentLine(qint64 quantity, qint64 sent, std::vector<std::pair<int, qint64>> batches) {
    OrderLine line{.product = tea, .quantity = Thousandths(quantity), .sentQuantity = Thousandths(sent)};
    for (const auto& [minute, part] : batches)
        line.sends.push_back({ten + minute * 1min, Thousandths(part), u"bar"_s});
    return line;
}

TEST(Order, AddingCountsPiecesAndWeighsAgain) {
    SaleOrder order;
    addProductToOrder(order, tea);
    addProductToOrder(order, cheese);
    // What comes next takes no mark away: the cheese waits on.
    addProductToOrder(order, tea);
    ASSERT_TRUE(lineToWeigh(order));
    // The first weight replaces the placeholder quantity, and the next one is added to it: 350 +
    // 800 = 1150. Giving up the third weighing leaves that sum as it is.
    weighOrderLine(order, u"cheese"_s, Thousandths(350));
    EXPECT_FALSE(lineToWeigh(order));
    addProductToOrder(order, cheese);
    weighOrderLine(order, u"cheese"_s, Thousandths(800));
    addProductToOrder(order, cheese);
    giveUpWeight(order, u"cheese"_s);
    EXPECT_FALSE(lineToWeigh(order));
    ASSERT_EQ(order.lines.size(), 2u);
    EXPECT_EQ(order.lines[0].quantity.value, 2000);
    EXPECT_EQ(order.lines[1].quantity.value, 1150);
    order.selectedProductId = u"tea"_s;
    // A quantity of zero is accepted without a problem but changes nothing; taking a line away is
    // left to removeProductFromOrder().
    EXPECT_EQ(setOrderLineQuantity(order, u"tea"_s, Thousandths()), EditResult());
    EXPECT_EQ(order.lines[0].quantity.value, 2000);
    setOrderStampCodes(order, u"tea"_s, {u"AA"_s});
    order.discount = BasisPoints(500);
    // The id comes from the order's own selection, which this removal clears along with the
    // stamps. The discount stays as long as another line is there, and goes with the last one.
    removeProductFromOrder(order, *order.selectedProductId);
    EXPECT_THAT(order.stamps, IsEmpty());
    EXPECT_FALSE(order.selectedProductId);
    EXPECT_EQ(order.lines.size(), 1u);
    EXPECT_EQ(order.discount, BasisPoints(500));
    removeProductFromOrder(order, u"cheese"_s);
    EXPECT_EQ(order.discount, BasisPoints()) << "the next customer's goods cost what they cost";
}

TEST(Order, ACountHoldsForAllThatIsntWeighed) {
    SaleOrder order;
    const Product milk{.id = u"milk"_s, .unit = ItemUnit::litre, .price = Tugriks(3000)};
    for (const Product& product : {tea, milk, cheese})
        addProductsToOrder(order, product, 3);
    EXPECT_EQ(order.lines[0].quantity, Thousandths(3000));
    EXPECT_EQ(order.lines[1].quantity, Thousandths(3000));
    // A count of three says nothing about a weight, so the cheese waits for its first weighing
    // instead.
    EXPECT_EQ(order.lines[2].weighing, Weighing::first);
}

TEST(Order, ACorrectedPriceHoldsForWhatNobodyWasServedYet) {
    SaleOrder order;
    addProductToOrder(order, tea);
    Product cheaper = tea;
    cheaper.price = Tugriks(2000);
    addProductToOrder(order, cheaper);
    // The new price holds for the whole line, 2 × 2000, not just for the piece added last. Once
    // both pieces are marked as sent, adding tea at 2500 leaves the line at 2000.
    EXPECT_EQ(priceOrder(order, {}).due, Tugriks(4000));
    order.lines[0].sentQuantity = Thousandths(2000);
    addProductToOrder(order, tea);
    EXPECT_EQ(order.lines[0].product.price, Tugriks(2000));
}

TEST(Order, ABottleThatGoesBackTakesNobodysStampAlong) {
    SaleOrder order;
    addProductsToOrder(order, tea, 2);
    setOrderStampCodes(order, u"tea"_s, {u"AA"_s, u"AB"_s});
    addProductToOrder(order, tea);
    // Three pieces with two stamps are fine. Two fewer leave one piece for two stamps, and since
    // nothing tells which bottle went back, both codes are dropped.
    EXPECT_EQ(order.stamps[u"tea"_s].size(), 2);
    adjustOrderLineQuantity(order, u"tea"_s, -2);
    EXPECT_THAT(order.stamps, IsEmpty());
}

TEST(Order, WhatCameAfterThePaymentIsTheNextOrder) {
    SaleOrder order{.discount = BasisPoints(500), .customerId = u"bat"_s};
    addProductsToOrder(order, tea, 2);
    addProductToOrder(order, cheese);
    weighOrderLine(order, u"cheese"_s, Thousandths(350));
    // The totals serve as the record of what was paid. With nothing added since, the rest is an
    // empty order, without the discount and the customer too.
    const SaleTotals paid = priceOrder(order, {});
    EXPECT_EQ(restOfOrder(order, paid), SaleOrder());
    addProductToOrder(order, tea);
    addProductToOrder(order, cheese);
    SaleOrder next;
    addProductToOrder(next, tea);
    addProductToOrder(next, cheese);
    // Adding goods selects them, but the rest of an order comes without a selection. It holds the
    // third tea and the cheese, which waits for a weight as if newly added.
    next.selectedProductId.reset();
    EXPECT_EQ(restOfOrder(order, paid), next);
}

TEST(Order, TypedQuantitiesAndDiscountsAreReadWhole) {
    struct Case {
        const char16_t* text;
        ItemUnit unit;
        std::optional<qint64> value;
    };
    // Comma and point both mark decimals, and a space may group digits, so "2.000" is two pieces
    // and "1 000" a thousand. Part of a piece, a fourth decimal and a number of ten digits give no
    // value. A minus is read, and it is up to the caller to refuse it.
    const Case quantities[] = {
        {u" 1,5 ", ItemUnit::kilogram, 1500}, {u"2.000", ItemUnit::piece, 2000},
        {u"2.5", ItemUnit::piece, {}},        {u"1 000", ItemUnit::piece, 1'000'000},
        {u"0.0005", ItemUnit::kilogram, {}},  {u"-2", ItemUnit::piece, -2000},
        {u"2\n", ItemUnit::piece, 2000},      {u"", ItemUnit::piece, {}},
        {u"1234567890", ItemUnit::piece, {}},
    };
    for (const Case& c : quantities) {
        const auto read = parseQuantityThousandths(QString::fromUtf16(c.text), c.unit);
        EXPECT_EQ(read ? std::optional(read->value) : std::nullopt, c.value)
            << QString::fromUtf16(c.text).toStdString();
    }
    // Values are hundredths of a percent, so "12,5%" is 1250 and a third decimal gives nothing.
    // Unlike in a quantity, a space before the sign isn't accepted.
    const std::pair<const char16_t*, std::optional<qint64>> percentages[] = {
        {u"12,5%", 1250}, {u"7", 700},      {u"0.5", 50},   {u"10 %", {}},
        {u"%", {}},       {u"1234567", {}}, {u"1.005", {}}, {u"-5", -500}};
    for (const auto& [text, value] : percentages) {
        const auto read = parsePercentHundredths(QString::fromUtf16(text));
        EXPECT_EQ(read ? std::optional(read->value) : std::nullopt, value)
            << QString::fromUtf16(text).toStdString();
    }
    SaleOrder order;
    // The last argument is the highest discount allowed, itself included: 10 passes and 10.01
    // doesn't. A refused text leaves the earlier discount in place, while a blank one takes it
    // away.
    EXPECT_EQ(setDiscountFromText(order, u"10"_s, BasisPoints(1000)), EditResult());
    EXPECT_EQ(setDiscountFromText(order, u"10.01"_s, BasisPoints(1000)), OrderEditProblem::discountTooHigh);
    EXPECT_EQ(setDiscountFromText(order, u"-1"_s, BasisPoints(1000)), OrderEditProblem::invalidDiscount);
    EXPECT_EQ(order.discount.value, 1000);
    setDiscountFromText(order, u" "_s, BasisPoints(1000));
    EXPECT_EQ(order.discount.value, 0);
}

TEST(Order, MoneyBeyond64BitsIsAnInvalidQuantity) {
    SaleOrder order;
    const Product gold{.id = u"gold"_s, .price = Tugriks(90'000'000'000)};
    addProductToOrder(order, gold);
    // 90 billion × 999,999,999 is about 9 × 10^19, while a signed 64-bit number ends near 9.22 ×
    // 10^18. The refused edit leaves the one piece as it was.
    EXPECT_EQ(setOrderLineQuantityForProduct(order, u"gold"_s, u"999999999"_s),
              OrderEditProblem::invalidQuantity);
    EXPECT_EQ(order.lines[0].quantity.value, 1000);
    EXPECT_EQ(setOrderLineQuantityForProduct(order, u"gold"_s, u"100000"_s), EditResult());
    Product more = gold;
    more.id = u"more"_s;
    more.price = Tugriks(9'000'000'000'000'000);
    // Price times thousandths is 9 × 10^18 for either line, which just fits; both together don't.
    // So a line that is fine alone can be refused for the sum of the order.
    EXPECT_EQ(addProductToOrder(order, more), OrderEditProblem::invalidQuantity);
    EXPECT_EQ(order.lines.size(), 1u);
}

TEST(Order, WhatTheKitchenHasGoesDownNewestFirst) {
    const OrderLine line = sentLine(3000, 3000, {{0, 2000}, {5, 1000}});
    // Of 3000 sent, 1500 have to go: the 1000 of minute 5 first, then 500 of minute 0. Raising the
    // quantity adds no send.
    const OrderLine lowered = withQuantity(line, Thousandths(1500));
    EXPECT_EQ(lowered.sentQuantity.value, 1500);
    EXPECT_THAT(batches(lowered.sends), ElementsAre(std::pair(0, 1500)));
    EXPECT_EQ(withQuantity(line, Thousandths(5000)).sends, line.sends);

    // With a time given, the batch of that time is lowered first, and the newer one keeps its
    // 1000.
    EXPECT_THAT(batches(deductSentQuantity(line.sends, Thousandths(1500), ten)),
                ElementsAre(std::pair(0, 500), std::pair(5, 1000)));
    EXPECT_THAT(deductSentQuantity(line.sends, Thousandths(9000)), IsEmpty());

    // Only 1000 of the 3000 sent have a batch. Voiding 2500 uses up the 2000 without one first,
    // then takes 500 from the batch. The line itself falls from 4000 to 1500.
    const OrderLine older = sentLine(4000, 3000, {{0, 1000}});
    const OrderLine voided = voidFromLine(older, Thousandths(2500));
    EXPECT_EQ(voided.quantity.value, 1500);
    EXPECT_EQ(voided.sentQuantity.value, 500);
    EXPECT_THAT(batches(voided.sends), ElementsAre(std::pair(0, 500)));
    EXPECT_THAT(voidFromLine(older, Thousandths(500), ten).sends.at(0).quantity.value, 500);
    // A negative amount changes nothing, and one beyond what was sent stops at zero.
    EXPECT_EQ(voidFromLine(older, Thousandths(-5)), older);
    EXPECT_EQ(voidFromLine(older, Thousandths(9000)).sentQuantity.value, 0);
}

TEST(Order, ASteadyWeightCountsOnce) {
    SaleOrder order;
    ScaleWeight scale;
    const auto read = [&](qint64 grams, bool steady = true) {
        scale.read(order, Thousandths(grams), steady);
        return order.lines.empty() ? 0 : order.lines[0].quantity.value;
    };
    // Here the scale is loaded before anything waits for a weight, and that reading must not end
    // up in the order.
    read(500);
    addProductToOrder(order, cheese);
    // The line keeps its first 1000 until a reading is accepted. 4 grams are too few, 30,001 too
    // many, and an unsteady 350 has to settle first.
    EXPECT_EQ(read(4), 1000);
    EXPECT_EQ(read(30'001), 1000);
    EXPECT_EQ(read(350, false), 1000);
    EXPECT_EQ(read(350), 350);
    addProductToOrder(order, cheese);
    // The goods of the last weighing may still lie there, so 360 isn't taken. The scale has to be
    // seen empty once, for which an unsteady zero is enough; then 30,000, the highest weight
    // accepted, is added to the 350.
    EXPECT_EQ(read(360), 350);
    EXPECT_EQ(read(0, false), 350);
    EXPECT_EQ(read(30'000), 30'350);
    addProductToOrder(order, cheese);
    // The line that waited is gone, so the next steady weight has nowhere to go and must not make
    // one.
    order.lines.clear();
    read(0, false);
    read(350);
    EXPECT_FALSE(lineToWeigh(order));
}

TEST(Order, StockIsTakenOncePerProductAndByComponent) {
    const Product flour{.id = u"flour"_s, .trackStock = true};
    const ProductList products({flour});
    const Product cake{.id = u"cake"_s,
                       .kind = ItemKind::composite,
                       .trackStock = true,
                       .components = {{u"flour"_s, Thousandths(333)}, {u"gone"_s, Thousandths(1000)}}};
    const Product haircut{.id = u"haircut"_s, .kind = ItemKind::service};
    const auto line = [](const Product& product, qint64 quantity) {
        return OrderLine{.product = product, .quantity = Thousandths(quantity)};
    };
    // The two lines of tea become one entry of 1500. The cake stands for its components, 2 × 333
    // of flour, and isn't listed itself; a component missing from the products is skipped, and a
    // service uses no stock.
    const auto sums = sumQuantitiesByProduct(
        {line(tea, 1000), line(cake, 2000), line(haircut, 1000), line(tea, 500)}, products);
    EXPECT_THAT(
        sums, ElementsAre(ProductQuantity{tea, Thousandths(1500)}, ProductQuantity{flour, Thousandths(666)}));
}

TEST(Order, NotesAreCutByCharacters) {
    // This character takes two UTF-16 units, so 500 of them have a length of 1000 in a QString.
    // Counting units would cut the note in half. Spaces at the ends are removed before the count.
    const QString long500 = QString(u"😀"_s).repeated(500);
    EXPECT_EQ(limitTo500Chars(u' ' + long500 + u"x "_s), long500);
    EXPECT_EQ(limitTo500Chars(u"  "_s), u"");
}

}  // namespace
}  // namespace zeq

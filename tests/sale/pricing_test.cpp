/*
 * Follows an order to its totals: a line's amount is rounded, discount rules come off it, and the
 * cashier's percentage is taken from what remains. A service charge for a table joins as a further
 * line, and taxes are summed over the lines before they are rounded. Prices are whole tugriks,
 * taxes hundredths of one, and rates hundredths of a percent.
 */
#include "app/sale/pricing.h"

#include <gmock/gmock.h>

#include "app/core/error.h"
#include "app/core/literals.h"
#include "app/sale/order_edits.h"
#include "app/sale/order_json.h"
#include "app/sale/taxes.h"
#include "tests/support/flow.h"

namespace zeq {
namespace {

using testing::ElementsAre;
using testing::FieldsAre;

// The codes differ in case on purpose. Tests also pick entries by position, so new ones belong at
// the end.
const std::vector<TaxCategory> taxes{
    {.id = u"vat"_s, .code = u"vat"_s, .rate = BasisPoints(1000)},
    {.id = u"city"_s, .code = u"CITY"_s, .rate = BasisPoints(100)},
    {.id = u"free"_s, .code = u"VAT_FREE"_s},
    {.id = u"other"_s, .code = u"SUGAR"_s, .rate = BasisPoints(500)},
};

Product product(const QString& id, qint64 price, QStringList taxIds = {}, QString category = {}) {
    Product product{.id = id, .name = id, .taxCategoryIds = taxIds, .price = Tugriks(price)};
    // Without a category the member stays unset, which isn't the same as an empty id.
    if (!category.isEmpty()) product.categoryId = category;
    return product;
}

OrderLine line(const Product& product, qint64 quantity) {
    return {.product = product, .quantity = Thousandths(quantity)};
}

DiscountRule percent(const QString& id, qint64 value) {
    return {.id = id, .name = id, .value = value};
}

TEST(Pricing, RulesComeBeforeTheCashiersDiscount) {
    struct Case {
        const char* name;
        OrderLine line;
        std::vector<DiscountRule> rules;
        qint64 manual, amount, rule, discount, payable;
    };
    DiscountRule perUnit = percent(u"unit"_s, 500);
    perUnit.kind = DiscountKind::amount;
    // It gives nothing itself, but still keeps the other rules from applying.
    DiscountRule exclusive = percent(u"only"_s, 0);
    exclusive.exclusive = true;
    DiscountRule drinks = percent(u"drinks"_s, 1000);
    drinks.target = DiscountTarget::categories;
    drinks.targetIds = {u"drinks"_s};
    DiscountRule loop = drinks;
    loop.targetIds = {u"nowhere"_s};
    DiscountRule item = drinks;
    item.target = DiscountTarget::items;
    item.targetIds = {u"tea"_s};
    const Product coffee = product(u"coffee"_s, 1999, {}, u"espresso"_s);
    // In "percent", 1.5 × 1999 = 2998.5 becomes 2999. The rule takes 299.9, rounded to 300, and
    // the cashier's 10% of the remaining 2699 is 270, which leaves 2429. An amount counts by
    // quantity, 2.5 × 500 = 1250, and is cut to the line's 250 where that is less.
    const Case cases[] = {
        {"rounded half up", line(coffee, 1500), {}, 0, 2999, 0, 0, 2999},
        {"percent", line(coffee, 1500), {percent(u"a"_s, 1000)}, 1000, 2999, 300, 270, 2429},
        {"an amount for each unit", line(coffee, 2500), {perUnit}, 0, 4998, 1250, 0, 3748},
        {"never more than the line",
         line(product(u"x"_s, 100), 2500),
         {perUnit, percent(u"a"_s, 1000)},
         500,
         250,
         250,
         0,
         0},
        {"an exclusive rule of nothing",
         line(coffee, 1000),
         {exclusive, percent(u"a"_s, 1000)},
         0,
         1999,
         0,
         0,
         1999},
        {"the category's grandparent", line(coffee, 1000), {drinks}, 0, 1999, 200, 0, 1799},
        {"categories in a loop", line(product(u"x"_s, 100, {}, u"a"_s), 1000), {loop}, 0, 100, 0, 0, 100},
        {"another item", line(coffee, 1000), {item}, 0, 1999, 0, 0, 1999},
        {"more than all", line(coffee, 1000), {percent(u"a"_s, 20000)}, 20000, 1999, 1999, 0, 0},
    };
    // From child to parent. Espresso reaches drinks over hot, while a and b lead to each other, so
    // a search for a category outside the loop has to notice that it goes round.
    const QHash<QString, QString> parents{
        {u"espresso"_s, u"hot"_s}, {u"hot"_s, u"drinks"_s}, {u"a"_s, u"b"_s}, {u"b"_s, u"a"_s}};
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        const SaleOrder order{.lines = {c.line}, .discount = BasisPoints(c.manual)};
        const SaleTotals totals = priceOrder(order, {.discounts = {c.rules, parents}});
        ASSERT_EQ(totals.lines.size(), 1u);
        EXPECT_EQ(totals.lines[0].amount.value, c.amount);
        EXPECT_EQ(totals.lines[0].ruleDiscount.value, c.rule);
        EXPECT_EQ(totals.lines[0].discount.value, c.discount);
        EXPECT_EQ(totals.due.value, c.payable);
    }
}

TEST(Pricing, WhatWasOrderedBeforeMidnightKeepsThatDaysDiscounts) {
    // Has to exist before today() is asked, since the dates of both rules are built from it.
    ManualClock clock(*parseIso(u"2026-05-01T23:55:00+08:00"_s));
    DiscountRule friday = percent(u"friday"_s, 1000), saturday = percent(u"saturday"_s, 5000);
    friday.endsOn = today();
    saturday.startsOn = today().addDays(1);
    const auto due = [&](const SaleOrder& order) {
        return priceOrder(order, {.discounts = {{friday, saturday}}}).due.value;
    };
    SaleOrder order{.source = {SaleMode::table, u"t1"_s}};
    addProductToOrder(order, product(u"beer"_s, 1000));
    EXPECT_EQ(due(order), 900);
    clock.advance(10min);
    // It is 00:05 by now, but the beer was added at 23:55 and keeps its 10%. The time goes through
    // the JSON as well, or a parked order would change its price overnight.
    EXPECT_EQ(due(order), 900);
    const Json kept = orderToJson(order);
    EXPECT_EQ(due(orderFromJson(Fields(kept, u"order"_s), {})), 900);
    addProductToOrder(order, product(u"soup"_s, 1000));
    // 900 for the beer and 500 for the soup, which came after midnight and gets 50% off.
    EXPECT_EQ(due(order), 1400);
}

TEST(Pricing, TaxesAreSummedExactlyAndRoundedOnce) {
    const auto amounts = [](const SaleTotals& totals) {
        std::vector<std::pair<QString, qint64>> result;
        for (const auto& tax : totals.taxes)
            result.emplace_back(tax.tax.id, tax.amount.value);
        return result;
    };
    // The price contains 10% and 1%, so 1110 ÷ 1.11 = 1000 is the part without tax, with 100 and
    // 10 on top. An unknown tax id is skipped.
    const Product sweet = product(u"sweet"_s, 1110, {u"vat"_s, u"gone"_s, u"city"_s});
    EXPECT_THAT(amounts(priceOrder({.lines = {line(sweet, 1000)}}, {.taxes = taxes})),
                ElementsAre(FieldsAre(u"vat"_s, 10000), FieldsAre(u"city"_s, 1000)));

    const Product bare = product(u"bare"_s, 1000, {u"vat"_s, u"city"_s});
    const SaleTotals added =
        priceOrder({.lines = {line(bare, 1000)}}, {.taxMode = TaxPriceMode::added, .taxes = taxes});
    EXPECT_EQ(added.due.value, 1110);
    EXPECT_FALSE(added.taxes[0].included);
    EXPECT_THAT(amounts(added), ElementsAre(FieldsAre(u"vat"_s, 10000), FieldsAre(u"city"_s, 1000)));

    // Each line has 45 hundredths, all three have 136.36.
    SaleOrder small;
    // Rounding line by line would give 3 × 45 = 135.
    for (const char16_t* id : {u"a", u"b", u"c"})
        small.lines.push_back(line(product(QString::fromUtf16(id), 5, {u"vat"_s}), 1000));
    EXPECT_THAT(amounts(priceOrder(small, {.taxes = taxes})), ElementsAre(FieldsAre(u"vat"_s, 136)));

    // Unlike divisors: 5 × 1000 ÷ 11 and 7 × 1000 ÷ 11.1 are 454.55 and 630.63 thousandths.
    small.lines = {line(product(u"a"_s, 5, {u"vat"_s}), 1000),
                   line(product(u"b"_s, 7, {u"vat"_s, u"city"_s}), 1000)};
    // In hundredths, the first tax is 45.45 + 63.06 = 108.52, rounded to 109; rounded per line it
    // would be 108. The second is 6.31.
    EXPECT_THAT(amounts(priceOrder(small, {.taxes = taxes})),
                ElementsAre(FieldsAre(u"vat"_s, 109), FieldsAre(u"city"_s, 6)));
}

TEST(Pricing, ServiceChargeIsALineOfItsOwn) {
    // The service's own price of 77 plays no part, but its tax category does: the soup has none,
    // so the tax found below comes from the charge.
    const ServiceCharge charge{BasisPoints(1000), product(u"service"_s, 77, {u"vat"_s})};
    SaleOrder order{.source = {SaleMode::table, u"t1"_s},
                    .lines = {line(product(u"soup"_s, 10000), 1000)},
                    .discount = BasisPoints(1000)};
    const SaleTotals totals = priceOrder(order, {.taxes = taxes, .serviceCharge = charge});
    ASSERT_TRUE(totals.serviceChargeLine());
    // The charge is 10% of the 9000 left after the discount and isn't discounted again. So the
    // items come to 10,000 + 900, and 9900 is due.
    EXPECT_EQ(totals.serviceChargeLine()->payable.value, 900);
    EXPECT_EQ(totals.serviceChargeLine()->line.quantity.value, 1000);
    EXPECT_EQ(totals.itemsTotal.value, 10900);
    EXPECT_EQ(totals.discountTotal.value, 1000);
    EXPECT_EQ(totals.due.value, 9900);
    EXPECT_EQ(totals.taxes.at(0).tax.id, u"vat");
    order.serviceChargeWaived = true;
    EXPECT_FALSE(priceOrder(order, {.serviceCharge = charge}).serviceChargeLine());
    // A table without lines owes no charge.
    EXPECT_EQ(priceOrder({.source = {SaleMode::table}}, {.serviceCharge = charge}), SaleTotals());
}

TEST(Pricing, RefusesMoneyBeyond64Bits) {
    // A million pieces at ten billion come to 10^16, which would fit, but price times thousandths
    // is 10^19 and doesn't. The failure is thrown rather than a wrapped sum returned.
    const SaleOrder order{.lines = {line(product(u"gold"_s, 10'000'000'000), 1'000'000'000)}};
    EXPECT_THROW(priceOrder(order, {}), Failure);
}

TEST(Taxes, TypeFollowsTheCodes) {
    const TaxCategory vat = taxes[0], free = taxes[2];
    const TaxCategory zero{.id = u"z"_s, .code = u"vat_zero"_s}, none{.id = u"n"_s, .code = u"NO_VAT"_s},
        city = taxes[1];
    const TaxCategory noRate{.id = u"v"_s, .code = u"VAT"_s};
    // The kind of tax decides, not the place in the list. A VAT category without a rate doesn't
    // count as taxable, and the zero rate goes before exemption.
    EXPECT_EQ(taxTypeOf({&free, &vat}), u"VAT_ABLE");
    EXPECT_EQ(taxTypeOf({&noRate, &free, &zero}), u"VAT_ZERO");
    EXPECT_EQ(taxTypeOf({&noRate, &free}), u"VAT_FREE");
    EXPECT_EQ(taxTypeOf({&none}), u"NOT_VAT");
    EXPECT_EQ(taxTypeOf({&city}), u"");
    // A known code forms the key by itself; another one falls back to the category's id.
    EXPECT_EQ(taxGroupKey(city, u"NOT_VAT"_s), u"CITY|NOT_VAT");
    EXPECT_EQ(taxGroupKey(taxes[3], u"VAT_ABLE"_s), u"id:other|VAT_ABLE");
    // For goods that come back: −1000 × 10 ÷ 110 is −90.909, rounded to −9091 hundredths.
    EXPECT_THAT(taxesContainedIn(Tugriks(-1000), {BasisPoints(1000)}), ElementsAre(Hundredths(-9091)));
}

}  // namespace
}  // namespace zeq

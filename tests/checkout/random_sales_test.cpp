/*
 * Prices up to 5000 made-up orders under made-up rules and checks that no tugrik appears or
 * vanishes on the way. Chance draws order, rules, returned parts and payments from one seeded
 * generator, so every draw depends on the draws before it. Each round prices an order, compares
 * the totals with the sums of their lines, returns each line piece by piece until it is used up,
 * and then pays the same due amount in several ways. The first round with a failure is the last
 * one to run.
 */
#include <gtest/gtest.h>

#include <QRandomGenerator>

#include "app/checkout/payment_model.h"
#include "app/checkout/returned_amount.h"
#include "app/core/literals.h"
#include "app/sale/order_edits.h"

namespace zeq {
namespace {

/// Makes orders such as no shop would dare, always the same ones.
class Chance {
  public:
    // Both ends count: upTo(2) gives 0, 1 or 2. bounded() leaves out its upper end, hence the + 1,
    // and `highest` must not be negative.
    qint64 upTo(qint64 highest) { return random_.bounded(highest + 1); }
    // True for 1 and 2 but not for 0, so two times in three.
    bool often() { return upTo(2) > 0; }
    // Ids come from a small pool on purpose: id("cat", 4) gives cat0 to cat3, so products, rules
    // and targets often meet.
    QString id(const char* kind, int count) {
        return QString::fromUtf8(kind) + QString::number(upTo(count - 1));
    }

    PriceRules rules() {
        PriceRules rules{.taxMode = often() ? TaxPriceMode::included : TaxPriceMode::added};
        const char16_t* codes[] = {u"VAT", u"CITY", u"VAT_FREE", u"SUGAR"};
        for (int n = 0; n < 4; ++n) {
            // Tax number 2, VAT_FREE, has rate 0; the others go up to 2000 basis points, which is
            // 20 %. Products also draw tax4, which no rule here describes.
            rules.taxes.push_back({.id = u"tax"_s + QString::number(n),
                                   .code = QString::fromUtf16(codes[n]),
                                   .rate = BasisPoints(n == 2 ? 0 : upTo(2000))});
        }
        // With five rules and only four rule ids to draw from, at least two rules share an id.
        for (qint64 n = upTo(5); n > 0; --n)
            rules.discounts.rules.push_back(discount());
        // The parents form a ring, cat0 to cat1 to cat2 and back, so a search up the categories
        // has to end by itself. cat3 has no parent.
        rules.discounts.categoryParents = {
            {u"cat0"_s, u"cat1"_s}, {u"cat1"_s, u"cat2"_s}, {u"cat2"_s, u"cat0"_s}};
        // The service product comes from the same eight ids as the goods, so it may also be sold
        // as an ordinary line.
        rules.serviceCharge = ServiceCharge{BasisPoints(upTo(1500)), product()};
        return rules;
    }
    SaleOrder order() {
        SaleOrder order{.source = {often() ? SaleMode::table : SaleMode::registerSale}};
        // 1 to 13 rounds over eight product ids, so the same product often comes again, perhaps at
        // another price.
        for (qint64 n = 1 + upTo(12); n > 0; --n) {
            const Product sold = product();
            addProductToOrder(order, sold);
            // At least one thousandth, so a quantity is never zero; the usual top is 5001, just
            // over five pieces.
            setOrderLineQuantity(order, sold.id, Thousandths(1 + upTo(often() ? 5000 : 5'000'000)));
        }
        if (often()) order.discount = BasisPoints(upTo(10'000));
        return order;
    }
    /// Some of it in each way, until nothing is missing.
    CheckoutPayment payment(Tugriks total) {
        PaymentTerms terms{.total = total};
        for (int n = 0; n < 4; ++n) {
            terms.methods.push_back(
                {.id = QString::number(n), .kind = n < 2 ? PaymentKind::cash : PaymentKind::card});
        }
        PaymentModel model(std::move(terms), {});
        // Each method takes a random share of what the ones before it left open, so the shares
        // can't exceed the total. With nothing missing, upTo(0) gives 0.
        for (const PaymentMethod& method : model.terms().methods)
            model.setAmount(method.id, Tugriks(upTo(model.summary()->missing.value)));
        if (model.summary()->missing > Tugriks()) {
            model.payRest(u"0"_s);
            // Cash on top of the full sum, up to 20 000, so that there is change to give.
            model.setAmount(u"0"_s, model.amountOf(u"0"_s) + Tugriks(upTo(20'000)));
        }
        return model.buildCheckoutPayment().value();
    }

  private:
    Product product() {
        // Prices of 0 to 100 are the usual case, because rounding weighs most on small sums.
        Product product{.id = id("product", 8),
                        .categoryId = id("cat", 4),
                        .price = Tugriks(upTo(often() ? 100 : 5'000'000))};
        for (qint64 n = upTo(3); n > 0; --n)
            product.taxCategoryIds.push_back(id("tax", 5));
        return product;
    }
    DiscountRule discount() {
        DiscountRule rule{.id = id("rule", 4),
                          .kind = often() ? DiscountKind::percent : DiscountKind::amount,
                          .value = upTo(12'000),
                          .exclusive = !often()};
        // The number is cast straight to the enum, and the ids mix categories with products
        // whatever the target is, so some of them fit nothing.
        rule.target = DiscountTarget(upTo(2));
        rule.targetIds = {id("cat", 4), id("product", 8), id("product", 8)};
        return rule;
    }

    // One more or one less draw anywhere changes all orders after it.
    QRandomGenerator random_{20260501};
};

template <class Entries, class Member>
Tugriks sumOf(const Entries& entries, Member member) {
    Tugriks sum;
    for (const auto& entry : entries)
        sum += entry.*member;
    return sum;
}

void expectTotalsAddUp(const SaleTotals& totals) {
    Tugriks discounts, ruleDiscounts;
    for (const SaleLineTotals& line : totals.lines) {
        EXPECT_GE(line.payable, Tugriks());
        EXPECT_GE(line.discount, Tugriks());
        // Rules can offer more than a line costs, up to 12 000 as an amount; both discounts
        // together still have to stay within the line.
        EXPECT_LE(line.discount + line.ruleDiscount, line.amount);
        EXPECT_EQ(sumOf(line.rules, &AppliedDiscount::amount), line.ruleDiscount);
        discounts += line.discount;
        ruleDiscounts += line.ruleDiscount;
    }
    EXPECT_EQ(sumOf(totals.lines, &SaleLineTotals::payable), totals.due);
    EXPECT_EQ(sumOf(totals.lines, &SaleLineTotals::amount), totals.itemsTotal);
    EXPECT_EQ(sumOf(totals.rules, &AppliedDiscount::amount), totals.ruleDiscountTotal);
    EXPECT_EQ(discounts, totals.discountTotal);
    EXPECT_EQ(ruleDiscounts, totals.ruleDiscountTotal);
    // What the customer pays beyond the discounted prices, that is, taxes added on top. It is zero
    // when prices include their taxes.
    Tugriks onTop = totals.due - (totals.itemsTotal - totals.discountTotal - totals.ruleDiscountTotal);
    EXPECT_GE(onTop, Tugriks());
    Hundredths taxes;
    for (const SaleTaxTotal& tax : totals.taxes) {
        EXPECT_GE(tax.amount, Hundredths());
        taxes += tax.amount;
    }
    EXPECT_LE(taxes.value, totals.due.value * 100);
    // Rounding to whole tugriks moves a line by at most 50 hundredths, so four lines may differ by
    // 201 with the spare one.
    if (!onTop.isZero()) {
        // Each line's part is a whole tugrik.
        EXPECT_NEAR(double(taxes.value), double(onTop.value) * 100, 50.0 * double(totals.lines.size()) + 1);
    }
}

void expectReturnsGiveAllBack(const SaleTotals& totals, Chance& chance) {
    Tugriks back;
    for (const SaleLineTotals& line : totals.lines) {
        ReturnedPart returned;
        while (returned.quantity < line.line.quantity) {
            const qint64 left = (line.line.quantity - returned.quantity).value;
            // A part is at least 1 and at most `left`, so the loop ends. With left = 1 both
            // branches give 1.
            const Thousandths part(chance.often() ? left : 1 + chance.upTo(left - 1));
            const Tugriks amount = returnLineAmount(line, returned, part);
            EXPECT_GE(amount, Tugriks());
            returned = {returned.quantity + part, returned.amount + amount};
        }
        EXPECT_EQ(returned.amount, line.payable);
        // Once the whole quantity is back, one more thousandth is worth nothing.
        EXPECT_EQ(returnLineAmount(line, returned, Thousandths(1)), Tugriks());
        back += returned.amount;
    }
    EXPECT_EQ(back, totals.due);
}

TEST(RandomSales, MoneyIsNeitherMadeNorLost) {
    Chance chance;
    for (int round = 0; round < 5000 && !testing::Test::HasFailure(); ++round) {
        SCOPED_TRACE(round);
        const SaleTotals totals = priceOrder(chance.order(), chance.rules());
        expectTotalsAddUp(totals);
        expectReturnsGiveAllBack(totals, chance);
        const CheckoutPayment payment = chance.payment(totals.due);
        // Tenders count what was kept, not what was handed over, so change must not show up in
        // this sum.
        EXPECT_EQ(sumOf(payment.tenders, &PaymentTender::amount), totals.due);
        for (const PaymentTender& tender : payment.tenders) {
            EXPECT_GT(tender.amount, Tugriks());
            EXPECT_GE(tender.received.value_or(tender.amount), tender.amount);
        }
    }
}

}  // namespace
}  // namespace zeq

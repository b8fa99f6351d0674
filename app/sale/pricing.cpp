/*
 * Works out what an order costs, with discount rules, the order's own discount, service charge and
 * taxes. priceOrder checks the lines, feeds them to Pricing one by one, adds the service charge
 * and calls finish. That order matters: the charge is a share of the sums so far, and finish gives
 * the totals away. Order lines pass through applyRules and then addTaxed, which collects amounts
 * in taxed_ for the tax sums at the end. tillPriceOf prices loose products the same way, without
 * discounts.
 */
#include "app/sale/pricing.h"

#include <algorithm>

#include "app/core/error.h"
#include "app/core/literals.h"
#include "app/sale/order_edits.h"
#include "app/sale/taxes.h"

namespace zeq {

namespace {

/// What a rule takes of a line, of which `remaining` is left.
Tugriks discountOf(const DiscountRule& rule, const OrderLine& line, Tugriks remaining) {
    // An amount is taken for each unit: 500 off 2 pieces makes 1000. A percentage is taken of what
    // is left: 1000 basis points of 9000 are 900.
    const auto amount = rule.kind == DiscountKind::amount ? priceOf(Tugriks(rule.value), line.quantity)
                                                          : shareOf(remaining, BasisPoints(rule.value));
    // An amount beyond all numbers takes everything.
    return std::clamp(amount.value_or(remaining), Tugriks(), remaining);
}

/// The product's category and those above it.
QStringList categoriesOf(const Product& product, const QHash<QString, QString>& parents) {
    QStringList categories;
    QString category = product.categoryId.value_or(QString());
    // Stops at a category already seen, as parents that form a ring would otherwise never end.
    while (!category.isEmpty() && !categories.contains(category)) {
        categories.push_back(category);
        category = parents.value(category);
    }
    return categories;
}

bool appliesTo(const DiscountRule& rule, const Product& product, const QStringList& categories) {
    const auto isTarget = [&](const QString& id) { return rule.targetIds.contains(id); };
    switch (rule.target) {
        case DiscountTarget::all:
            return true;
        case DiscountTarget::items:
            return isTarget(product.id);
        case DiscountTarget::categories:
            break;
    }
    return std::ranges::any_of(categories, isTarget);
}

/// Prices the lines one by one and adds them up.
class Pricing {
  public:
    explicit Pricing(const PriceRules& rules) : rules_(rules) {}

    void addLine(const OrderLine& line, BasisPoints discount) {
        // priceOf has a value here because priceOrder has asked canBePriced before.
        SaleLineTotals priced{.line = line, .amount = *priceOf(line.product.price, line.quantity)};
        applyRules(priced);
        const Tugriks left = priced.amount - priced.ruleDiscount;
        // The order's discount is taken of what the rules left: 10000 less a rule's 1000 is 9000,
        // 10 % of that is 900, and 8100 remain.
        priced.discount = std::clamp(shareOf(left, discount).value_or(left), Tugriks(), left);
        totals_.ruleDiscountTotal += priced.ruleDiscount;
        totals_.discountTotal += priced.discount;
        addTaxed(std::move(priced));
    }

    void addServiceCharge(const ServiceCharge& charge) {
        // Worked out before addTaxed raises itemsTotal by the charge itself. Taxes that come on
        // top of the prices aren't in it. A base of 20000 at 10 % gives a charge of 2000.
        const Tugriks base = totals_.itemsTotal - totals_.ruleDiscountTotal - totals_.discountTotal;
        const Tugriks amount = shareOf(base, charge.rate).value_or(Tugriks());
        if (amount <= Tugriks()) return;
        // Goes past addLine, so that no discount is taken off the charge, but it is taxed like the
        // other lines.
        addTaxed({.line = serviceChargeLineOf(charge, amount), .amount = amount});
    }

    SaleTotals finish() {
        const auto amounts = taxTotalsForLines(taxed_);
        for (const auto& [id, amount] : amounts) {
            // Searched from the back: if two taxes share an id, the later one counts.
            const auto tax = std::find_if(rules_.taxes.rbegin(), rules_.taxes.rend(),
                                          [&id = id](const TaxCategory& tax) { return tax.id == id; });
            totals_.taxes.push_back({*tax, amount, included()});
        }
        return std::move(totals_);
    }

  private:
    bool included() const { return rules_.taxMode == TaxPriceMode::included; }

    void applyRules(SaleLineTotals& priced) {
        const Product& product = priced.line.product;
        const QStringList categories = categoriesOf(product, rules_.discounts.categoryParents);
        // The day the line was ordered decides, if it has one: a rule that has ended since can
        // still apply to it.
        const QDate day = priced.line.orderedOn.value_or(rules_.day);
        for (const DiscountRule& rule : rules_.discounts.rules) {
            // Each rule works on what the ones before it left: 10 % and then 20 % of 10000 take
            // 1000 and 1800.
            const Tugriks remaining = priced.amount - priced.ruleDiscount;
            if (remaining <= Tugriks()) return;
            if (!rule.isActiveOn(day) || !appliesTo(rule, product, categories)) continue;
            const AppliedDiscount applied{rule.id, rule.name, discountOf(rule, priced.line, remaining)};
            if (applied.amount > Tugriks()) {
                priced.ruleDiscount += applied.amount;
                priced.rules.push_back(applied);
                addToSale(applied);
            }
            // Ends the search even if this rule took nothing; what earlier rules took stays.
            if (rule.exclusive) return;
        }
    }

    void addToSale(const AppliedDiscount& applied) {
        const auto known = std::find_if(totals_.rules.begin(), totals_.rules.end(),
                                        [&](const auto& sum) { return sum.ruleId == applied.ruleId; });
        if (known == totals_.rules.end()) {
            totals_.rules.push_back(applied);
        } else {
            known->amount += applied.amount;
        }
    }

    void addTaxed(SaleLineTotals priced) {
        const Tugriks net = priced.amount - priced.ruleDiscount - priced.discount;
        LineTaxes taxes = taxesOf(priced.line.product, rules_.taxes);
        std::vector<BasisPoints> rates;
        for (const TaxCategory* tax : taxes)
            rates.push_back(tax->rate);
        // If prices include tax, the net amount is payable as it is; otherwise it is the total
        // worked out from the rates.
        priced.payable = included() ? net : taxBreakdownOf(rates, {}, net).total;
        taxed_.push_back({std::move(taxes), priced.payable});
        totals_.itemsTotal += priced.amount;
        totals_.due += priced.payable;
        totals_.lines.push_back(std::move(priced));
    }

    const PriceRules& rules_;
    SaleTotals totals_;
    std::vector<TaxedAmount> taxed_;
};

}  // namespace

const SaleLineTotals* SaleTotals::serviceChargeLine() const {
    const auto line = std::find_if(lines.begin(), lines.end(), [](const SaleLineTotals& priced) {
        // The rate that serviceChargeLineOf sets is what marks the line. The pointer leads into
        // lines and is good only while they stay unchanged.
        return priced.line.serviceCharge > BasisPoints();
    });
    return line == lines.end() ? nullptr : &*line;
}

SaleTotals priceOrder(const SaleOrder& order, const PriceRules& rules) {
    if (!canBePriced(order.lines)) {
        throw Failure(FailureKind::argument, u"price an order"_s, u"its money doesn't fit 64 bits"_s);
    }
    Pricing pricing(rules);
    for (const OrderLine& line : order.lines)
        pricing.addLine(line, order.discount);
    if (rules.serviceCharge && order.source.mode == SaleMode::table && !order.serviceChargeWaived) {
        pricing.addServiceCharge(*rules.serviceCharge);
    }
    return pricing.finish();
}

Tugriks tillPriceOf(const std::vector<Product>& products, const PriceRules& rules) {
    SaleOrder order;
    for (const Product& product : products)
        order.lines.push_back({.product = product});
    return priceOrder(order, {.taxMode = rules.taxMode, .taxes = rules.taxes}).due;
}

OrderLine serviceChargeLineOf(const ServiceCharge& charge, Tugriks price) {
    // Changes a copy of the charge's product, so the rules keep theirs as it was for the next
    // order.
    OrderLine line{.product = charge.product, .serviceCharge = charge.rate};
    line.product.description.clear();
    line.product.unit = ItemUnit::piece;
    line.product.price = price;
    line.product.trackStock = false;
    return line;
}

}  // namespace zeq

#pragma once

#include "app/catalog/discount.h"
#include "app/catalog/tax.h"
#include "app/sale/order.h"

namespace zeq {

struct AppliedDiscount {
    QString ruleId;
    QString name;
    Tugriks amount;
    bool operator==(const AppliedDiscount&) const = default;
};

struct SaleLineTotals {
    OrderLine line;
    /// Before all discounts.
    Tugriks amount;
    /// The cashier's own discount, taken from what the rules left.
    Tugriks discount;
    /// What the buyer pays for the line, its taxes included.
    Tugriks payable;
    Tugriks ruleDiscount;
    std::vector<AppliedDiscount> rules;
    bool operator==(const SaleLineTotals&) const = default;
};

struct SaleTaxTotal {
    TaxCategory tax;
    Hundredths amount;
    /// Part of the prices, or on top of them.
    bool included = true;
    bool operator==(const SaleTaxTotal&) const = default;
};

/// A priced sale. `due` is the sum of its lines.
struct SaleTotals {
    /// The order's lines, then the service charge's.
    std::vector<SaleLineTotals> lines;
    Tugriks itemsTotal;
    Tugriks discountTotal;
    Tugriks ruleDiscountTotal;
    Tugriks due;
    std::vector<SaleTaxTotal> taxes;
    std::vector<AppliedDiscount> rules;

    /// Null: there is none.
    const SaleLineTotals* serviceChargeLine() const;
    bool operator==(const SaleTotals&) const = default;
};

/// What a branch adds to the bills of its tables, under the name and the taxes of a product.
struct ServiceCharge {
    BasisPoints rate;
    Product product;
    bool operator==(const ServiceCharge&) const = default;
};

/// What prices follow besides the order itself.
struct PriceRules {
    TaxPriceMode taxMode = TaxPriceMode::included;
    std::vector<TaxCategory> taxes;
    ActiveDiscounts discounts;
    std::optional<ServiceCharge> serviceCharge;
    /// For lines that don't know their own.
    QDate day = today();
};

/// Every price that the till shows or charges comes from here. The service charge counts for orders of tables
/// that don't waive it. Throws for an order whose money doesn't fit 64 bits.
SaleTotals priceOrder(const SaleOrder& order, const PriceRules& rules);
/// What one of each costs at the till: with its taxes, without any discount.
Tugriks tillPriceOf(const std::vector<Product>& products, const PriceRules& rules);

/// One unit of the charge's product, at this price.
OrderLine serviceChargeLineOf(const ServiceCharge& charge, Tugriks price);

}  // namespace zeq

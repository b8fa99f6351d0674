/*
 * Works out the taxes contained in amounts that buyers pay, and the kind of VAT that a line falls
 * under. Rates are in basis points, amounts in whole tugriks and taxes in hundredths of a tugrik.
 * A line's taxes are looked up first; their codes give its type, and code and type together give
 * the key under which lines are grouped. Each group is summed as exact fractions and rounded once,
 * and both functions for totals start from these groups.
 */
#include "app/sale/taxes.h"

#include <algorithm>
#include <cstdlib>

#include "app/core/fraction_sum.h"
#include "app/core/literals.h"

namespace zeq {

namespace {

// The whole, 100%, in basis points.
constexpr qint64 wholeRate = 10'000;

qint64 sumOf(const std::vector<BasisPoints>& rates) {
    qint64 sum = 0;
    for (const BasisPoints rate : rates)
        sum += rate.value;
    return sum;
}

qint64 rateOf(const LineTaxes& taxes) {
    qint64 sum = 0;
    for (const TaxCategory* tax : taxes)
        sum += tax->rate.value;
    return sum;
}

/// The value of a key that keeps the place of its first use.
template <class Value>
Value& entryOf(std::vector<std::pair<QString, Value>>& entries, const QString& key) {
    // A plain search, which keeps the entries in the order of first use. The reference that is
    // returned holds until the next entry is added to the same vector.
    for (auto& [name, value] : entries) {
        if (name == key) return value;
    }
    return entries.emplace_back(key, Value()).second;
}

struct TaxGroup {
    FractionSum exact;
    /// What the lines' own rounded taxes add up to, by the tax's id.
    std::vector<std::pair<QString, Hundredths>> shares;
};

std::vector<std::pair<QString, TaxGroup>> groupsOf(const std::vector<TaxedAmount>& lines) {
    std::vector<std::pair<QString, TaxGroup>> groups;
    for (const auto& [taxes, amount] : lines) {
        const QString type = taxTypeOf(taxes);
        // The amount already contains its taxes, so a rate is a part of 10000 plus all the line's
        // rates. At 10%, 11000 holds 11000 * 1000 * 100 / 11000 = 100000 hundredths, or 1000
        // tugriks.
        const qint64 divisor = wholeRate + rateOf(taxes);
        for (const TaxCategory* tax : taxes) {
            TaxGroup& group = entryOf(groups, taxGroupKey(*tax, type));
            group.exact.add(amount.value, tax->rate.value * 100, divisor);
            // The share is rounded for each line, while the exact sum isn't; taxTotalsForLines
            // settles the difference. Adding here can't move the group, since shares is a vector
            // of its own.
            entryOf(group.shares, tax->id) +=
                Hundredths(multiplyDivide(amount.value, tax->rate.value * 100, divisor).value_or(0));
        }
    }
    return groups;
}

}  // namespace

LineTaxes taxesOf(const Product& product, const std::vector<TaxCategory>& all) {
    LineTaxes taxes;
    for (const QString& id : product.taxCategoryIds) {
        // Searched from the end: where an id stands twice in the list, the later entry counts. The
        // result points into the list, which must outlive it and stay unchanged.
        const auto found =
            std::find_if(all.rbegin(), all.rend(), [&](const auto& tax) { return tax.id == id; });
        if (found != all.rend()) taxes.push_back(&*found);
    }
    return taxes;
}

QString taxTypeOf(const LineTaxes& taxes) {
    qint64 vat = 0;
    for (const TaxCategory* tax : taxes) {
        if (tax->code.toUpper() == u"VAT") vat += tax->rate.value;
    }
    // Any VAT above zero decides the type, whatever other codes the line has. A VAT of 0% falls
    // through to the codes below.
    if (vat > 0) return u"VAT_ABLE"_s;
    // The order of this list decides, not the order of the line's taxes: with both VAT_FREE and
    // VAT_ZERO the type is VAT_ZERO.
    for (const auto& [code, type] : {std::pair(u"VAT_ZERO"_s, u"VAT_ZERO"_s),
                                     {u"VAT_FREE"_s, u"VAT_FREE"_s},
                                     {u"NOT_VAT"_s, u"NOT_VAT"_s},
                                     {u"NO_VAT"_s, u"NOT_VAT"_s}}) {
        for (const TaxCategory* tax : taxes) {
            if (tax->code.toUpper() == code) return type;
        }
    }
    return {};
}

bool isFreeOfVat(const QString& taxType) {
    return !taxType.isEmpty() && taxType != u"VAT_ABLE";
}

QString taxGroupKey(const TaxCategory& tax, const QString& taxType) {
    const QString code = tax.code.toUpper();
    // VAT and CITY are grouped by code, even over several ids; other taxes stay apart by id. The
    // type in the key separates lines that are treated differently.
    return (code == u"VAT" || code == u"CITY" ? code : u"id:"_s + tax.id) + u'|' + taxType;
}

std::vector<Hundredths> taxesContainedIn(Tugriks total, const std::vector<BasisPoints>& rates) {
    const qint64 divisor = wholeRate + sumOf(rates);
    std::vector<Hundredths> taxes;
    for (const BasisPoints rate : rates)
        taxes.emplace_back(multiplyDivide(total.value, rate.value * 100, divisor).value_or(0));
    return taxes;
}

TaxBreakdown taxBreakdownOf(const std::vector<BasisPoints>& addedRates,
                            const std::vector<BasisPoints>& includedRates, Tugriks amount) {
    TaxBreakdown result;
    // Added taxes are reckoned on the amount without its included ones. With 11000, 10% included
    // and 2% added: 11000 * 200 / 11000 = 200, so the total is 11200.
    const auto onTop = multiplyDivide(amount.value, sumOf(addedRates), wholeRate + sumOf(includedRates));
    result.total = amount + Tugriks(onTop.value_or(0));
    std::vector<BasisPoints> rates = includedRates;
    rates.insert(rates.end(), addedRates.begin(), addedRates.end());
    // Reckoned anew from the final total, with all rates in the divisor. The included rates stand
    // first, so the result can be cut at their count.
    const auto taxes = taxesContainedIn(result.total, rates);
    const auto firstAdded = taxes.begin() + qsizetype(includedRates.size());
    result.included.assign(taxes.begin(), firstAdded);
    result.added.assign(firstAdded, taxes.end());
    return result;
}

std::vector<std::pair<QString, Hundredths>> taxTotalsByCategory(const std::vector<TaxedAmount>& lines) {
    std::vector<std::pair<QString, Hundredths>> totals;
    for (const auto& [key, group] : groupsOf(lines))
        totals.emplace_back(key, group.exact.rounded());
    return totals;
}

std::vector<std::pair<QString, Hundredths>> taxTotalsForLines(const std::vector<TaxedAmount>& lines) {
    std::vector<std::pair<QString, Hundredths>> totals;
    for (const auto& [taxes, amount] : lines) {
        // Makes the entries at zero first, so that the totals stand in the order of the lines'
        // taxes and not in that of the groups.
        for (const TaxCategory* tax : taxes)
            entryOf(totals, tax->id);
    }
    for (auto& [key, group] : groupsOf(lines)) {
        // What rounding line by line lost or gained. Three lines of 5 tugriks at 10% hold 45.45
        // hundredths each and have shares of 45, together 135; the exact 136.36 rounds to 136, so
        // 1 is missing.
        Hundredths missing(group.exact.rounded());
        for (const auto& [id, share] : group.shares) {
            entryOf(totals, id) += share;
            missing -= share;
        }
        // The tax with the largest share takes the difference, where it weighs least. Sizes are
        // compared without sign, so negative amounts work too. A group has at least one share,
        // because groupsOf adds one whenever it makes a group.
        const auto largest = std::max_element(
            group.shares.begin(), group.shares.end(),
            [](const auto& a, const auto& b) { return std::abs(a.second.value) < std::abs(b.second.value); });
        entryOf(totals, largest->first) += missing;
    }
    return totals;
}

}  // namespace zeq

/*
 * Reads taxes from the mirror tables and settles which rule counts at a given moment. The list of
 * taxes and the price mode both go through `activeTaxRulesByCategory`, so they follow the same
 * choice of rule.
 */
#include "app/catalog/tax_reader.h"

#include <algorithm>

#include "app/core/literals.h"

namespace zeq {

QHash<QString, MirrorTaxRuleRow> activeTaxRulesByCategory(Database& database, Instant moment) {
    QHash<QString, MirrorTaxRuleRow> rules;
    for (const auto& rule : database.all<MirrorTaxRuleRow>()) {
        // The end is exclusive and the beginning inclusive: when one rule ends at noon and another
        // begins then, only the second holds at noon.
        const bool ended = rule.effectiveTo && *rule.effectiveTo <= moment;
        // A denominator below 1 is turned away here, so the rates can be divided without a check.
        if (rule.effectiveFrom > moment || ended || rule.rateDenominator < 1) continue;
        const auto kept = rules.constFind(rule.taxCategoryId);
        // Of two rules that began at the same moment, the one read first stays.
        if (kept == rules.cend() || rule.effectiveFrom > kept->effectiveFrom)
            rules.insert(rule.taxCategoryId, rule);
    }
    return rules;
}

std::optional<Instant> nextTaxChange(Database& database, Instant moment) {
    return database.value<Instant>(
        "SELECT MIN(at) FROM (SELECT effective_from AS at FROM mirror_tax_rules "
        "UNION ALL SELECT effective_to FROM mirror_tax_rules) WHERE at > ?",
        moment);
}

std::vector<TaxCategory> readTaxCategories(Database& database) {
    const auto rules = activeTaxRulesByCategory(database);
    std::vector<TaxCategory> taxes;
    for (const auto& row : database.all<MirrorTaxCategoryRow>("ORDER BY name COLLATE NAMES")) {
        const auto rule = rules.constFind(row.id);
        if (rule == rules.cend()) continue;
        // In basis points: 1/10 becomes 1 * 10000 / 10 = 1000. A tax whose rate can't be worked
        // out is left out.
        const auto rate = multiplyDivide(rule->rateNumerator, 10'000, rule->rateDenominator);
        if (!rate) continue;
        taxes.push_back({row.id, row.code, row.name, row.description.value_or(QString()), BasisPoints(*rate),
                         row.active});
    }
    return taxes;
}

TaxPriceMode readTaxPriceMode(Database& database) {
    const auto rules = activeTaxRulesByCategory(database);
    // Also true when no rule is in force. A single rule that isn't inclusive turns the mode to
    // added for all.
    const bool included =
        std::all_of(rules.begin(), rules.end(), [](const MirrorTaxRuleRow& rule) { return rule.inclusive; });
    return included ? TaxPriceMode::included : TaxPriceMode::added;
}

QHash<QString, QString> readTaxCodes(Database& database, const QStringList& ids) {
    QHash<QString, QString> codes;
    for (const QString& id : ids) {
        // Capitals let callers compare with codes such as "CITY" directly.
        if (const auto row = database.find<MirrorTaxCategoryRow>(id)) codes.insert(id, row->code.toUpper());
    }
    return codes;
}

}  // namespace zeq

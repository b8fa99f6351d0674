/*
 * Describes the tables for tax categories and tax rules, each built on the first call of its
 * tableOf and then shared. A rule points to its category through tax_category_id, which is not
 * part of its key, so one category can have several rules with different effective dates.
 */
#include "app/database/rows/taxes.h"

#include "app/database/table.h"

namespace zeq {

template <>
const Table& tableOf<MirrorTaxCategoryRow>() {
    using Row = MirrorTaxCategoryRow;
    static const Table table("mirror_tax_categories", {"id"},
                             {
                                 {"id", &Row::id},
                                 {"code", &Row::code},
                                 {"name", &Row::name},
                                 {"description", &Row::description},
                                 {"active", &Row::active},
                                 {"version", &Row::version},
                                 {"server_updated_at", &Row::serverUpdatedAt},
                                 {"generation", &Row::generation},
                             });
    return table;
}

template <>
const Table& tableOf<MirrorTaxRuleRow>() {
    using Row = MirrorTaxRuleRow;
    // The rate is split into a numerator and a denominator, so 1/3 can be given exactly as 1 and
    // 3, where a decimal would be rounded. The two columns belong together: changing one without
    // the other gives a different rate.
    static const Table table("mirror_tax_rules", {"id"},
                             {
                                 {"id", &Row::id},
                                 {"tax_category_id", &Row::taxCategoryId},
                                 {"rate_numerator", &Row::rateNumerator},
                                 {"rate_denominator", &Row::rateDenominator},
                                 {"inclusive", &Row::inclusive},
                                 {"effective_from", &Row::effectiveFrom},
                                 {"effective_to", &Row::effectiveTo},
                                 {"version", &Row::version},
                                 {"server_updated_at", &Row::serverUpdatedAt},
                                 {"generation", &Row::generation},
                             });
    return table;
}

}  // namespace zeq

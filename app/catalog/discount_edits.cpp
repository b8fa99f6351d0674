/*
 * Brings a discount rule into its stored form and stops at the first fault. The rule is changed in
 * place, even where a refusal follows.
 */
#include "app/catalog/discount_edits.h"

#include "app/core/literals.h"
#include "app/core/usual_texts.h"

namespace zeq {

std::optional<Refusal> tidyDiscountRule(DiscountRule& rule) {
    rule.name = rule.name.trimmed();
    if (rule.name.isEmpty()) return Refusal{fillInText, u"rule-name"_s};
    const bool isTooMuch = rule.kind == DiscountKind::percent && rule.value > 100 * 100;
    if (rule.value < 1 || isTooMuch)
        return Refusal{u"Хувь 0-ээс их, 100-аас бага; дүн 0-ээс их байна."_s, u"rule-value"_s};
    // Ids left from an earlier choice of target go first, so a rule for all goods never keeps
    // them.
    if (rule.target == DiscountTarget::all) rule.targetIds.clear();
    rule.targetIds.removeDuplicates();
    if (rule.target != DiscountTarget::all && rule.targetIds.isEmpty())
        return Refusal{u"Дор хаяж нэг ангилал эсвэл бүтээгдэхүүн сонгоно уу."_s, u"rule-targets-required"_s};
    // The same day twice passes.
    if (rule.startsOn && rule.endsOn && *rule.endsOn < *rule.startsOn)
        return Refusal{u"Дуусах өдөр эхлэх өдрөөс өмнө байж болохгүй."_s, u"rule-ends"_s};
    return {};
}

}  // namespace zeq

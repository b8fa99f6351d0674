#include "app/catalog/discount_edits.h"

namespace zeq {

std::optional<DiscountProblem> tidyDiscountRule(DiscountRule& rule) {
    rule.name = rule.name.trimmed();
    if (rule.name.isEmpty()) return DiscountProblem::requiredName;
    const bool isTooMuch = rule.kind == DiscountKind::percent && rule.value > 100 * 100;
    if (rule.value < 1 || isTooMuch) return DiscountProblem::invalidValue;
    if (rule.target == DiscountTarget::all) rule.targetIds.clear();
    rule.targetIds.removeDuplicates();
    if (rule.target != DiscountTarget::all && rule.targetIds.isEmpty())
        return DiscountProblem::requiredTargets;
    if (rule.startsOn && rule.endsOn && *rule.endsOn < *rule.startsOn) return DiscountProblem::invalidPeriod;
    return {};
}

}  // namespace zeq

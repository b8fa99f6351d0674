/*
 * Turns a discount rule into the short texts and the coloured state of the discounts list. One
 * table holds the states, and both the badge of a rule and the filter's options are read from it,
 * so their labels stay the same.
 */
#include "app/catalog/ui/discount_texts.h"

#include "app/core/date_range.h"
#include "app/core/text.h"

namespace zeq {

namespace {

// stateOf() picks by place, so the order counts: applies on the day, switched on but not applying
// that day, switched off.
const DiscountState states[] = {
    {u"Идэвхтэй"_s, Tone::good}, {u"Хугацаа биш"_s, Tone::care}, {u"Идэвхгүй"_s, Tone::plain}};

}  // namespace

// The reference is to the static table, so a caller may keep its address.
const DiscountState& stateOf(const DiscountRule& rule, QDate day) {
    return states[rule.isActiveOn(day) ? 0 : rule.active ? 1 : 2];
}

std::vector<PickerOption> discountStateOptions() {
    std::vector<PickerOption> options;
    for (const DiscountState& state : states)
        options.push_back({.value = state.label, .label = state.label});
    return options;
}

QString valueText(const DiscountRule& rule) {
    if (rule.kind == DiscountKind::amount) return formatMoney(Tugriks(rule.value)) + u" / нэгж"_s;
    return formatPercent(BasisPoints(rule.value)) + u'%';
}

QString targetText(const DiscountRule& rule, const std::vector<ProductCategory>& categories) {
    const QString count = QString::number(rule.targetIds.size());
    switch (rule.target) {
        case DiscountTarget::all:
            return u"Бүх бараа"_s;
        case DiscountTarget::items:
            return count + u" бараа"_s;
        case DiscountTarget::categories:
            // Exactly one category leaves the switch, which is why front() below has something to
            // read.
            if (rule.targetIds.size() != 1) return count + u" ангилал"_s;
    }
    const auto category = std::ranges::find(categories, rule.targetIds.front(), &ProductCategory::id);
    return category == categories.end() ? u"—"_s : category->name;
}

QString periodText(const DiscountRule& rule) {
    // One open end becomes "…", so a rule with only a last day reads "… – 2026/12/31".
    if (!rule.startsOn && !rule.endsOn) return u"Хугацаагүй"_s;
    const auto day = [](const std::optional<QDate>& date) { return date ? formatSlashDate(*date) : u"…"_s; };
    return day(rule.startsOn) + u" – "_s + day(rule.endsOn);
}

}  // namespace zeq

/*
 * Gives the kinds and targets of discounts their texts and tells by date whether a rule counts. A
 * missing first or last day leaves that side open.
 */
#include "app/catalog/discount.h"

namespace zeq {

template <>
std::span<const Name<DiscountKind>> namesOf<DiscountKind>() {
    static constexpr Name<DiscountKind> names[] = {
        {DiscountKind::percent, u"percent"},
        {DiscountKind::amount, u"amount"},
    };
    return names;
}

template <>
std::span<const Name<DiscountTarget>> namesOf<DiscountTarget>() {
    // The texts differ from the enumerators: `items` goes by "product".
    static constexpr Name<DiscountTarget> names[] = {
        {DiscountTarget::all, u"all"},
        {DiscountTarget::categories, u"category"},
        {DiscountTarget::items, u"product"},
    };
    return names;
}

bool DiscountRule::isActiveOn(QDate day) const {
    return hasBegunBy(day) && (!endsOn || day <= *endsOn);
}

// A rule for 1 to 10 May has begun by 12 May but isn't active then.
bool DiscountRule::hasBegunBy(QDate day) const {
    return active && (!startsOn || day >= *startsOn);
}

}  // namespace zeq

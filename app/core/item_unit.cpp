#include "app/core/item_unit.h"

namespace zeq {

template <>
std::span<const Name<ItemUnit>> namesOf<ItemUnit>() {
    static constexpr Name<ItemUnit> names[] = {
        {ItemUnit::piece, u"pcs", u"ш"},
        {ItemUnit::kilogram, u"kg", u"кг"},
        {ItemUnit::litre, u"l", u"л"},
    };
    return names;
}

}  // namespace zeq

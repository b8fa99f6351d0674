#include "app/admin/branch.h"

namespace zeq {

template <>
std::span<const Name<SaleMode>> namesOf<SaleMode>() {
    static constexpr Name<SaleMode> names[] = {
        {SaleMode::registerSale, u"register"},
        {SaleMode::table, u"table"},
        {SaleMode::counter, u"counter"},
        {SaleMode::booking, u"booking"},
    };
    return names;
}

template <>
std::span<const Name<StockPolicy>> namesOf<StockPolicy>() {
    static constexpr Name<StockPolicy> names[] = {
        {StockPolicy::block, u"block"},
        {StockPolicy::allowNegative, u"allow_negative"},
    };
    return names;
}

std::vector<SaleMode> saleModesNamed(const QStringList& names) {
    std::vector<SaleMode> modes;
    for (const auto& mode : namesOf<SaleMode>()) {
        if (names.contains(QStringView(mode.wire))) modes.push_back(mode.value);
    }
    return modes;
}

}  // namespace zeq

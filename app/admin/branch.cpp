/*
 * Pairs sale modes and stock policies with the words that stand for them in files and messages,
 * and turns a list of such words back into modes.
 */
#include "app/admin/branch.h"

namespace zeq {

template <>
std::span<const Name<SaleMode>> namesOf<SaleMode>() {
    static constexpr Name<SaleMode> names[] = {
        {SaleMode::registerSale, u"register", u"Шууд борлуулалт"},
        {SaleMode::table, u"table", u"Дараа төлөх"},
        {SaleMode::counter, u"counter", u"Дугаар дуудах"},
        {SaleMode::booking, u"booking", u"Цаг захиалга"},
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
    // Walking the table and not `names` drops unknown words and repeats: "table", "register",
    // "table" gives registerSale, then table.
    for (const auto& mode : namesOf<SaleMode>()) {
        if (names.contains(QStringView(mode.wire))) modes.push_back(mode.value);
    }
    return modes;
}

}  // namespace zeq

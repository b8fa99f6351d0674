#pragma once

#include "app/catalog/discount.h"
#include "app/catalog/ui/catalog_desk.h"
#include "app/kit/marks/pill.h"
#include "app/kit/tables/list_column.h"

namespace zeq {

struct DiscountState {
    QString label;
    Tone tone;
};
/// Whether it applies today, and why not.
const DiscountState& stateOf(const DiscountRule& rule, QDate day);
/// All of them, for filters.
std::vector<PickerOption> discountStateOptions();

/// "12.5%" or "500 ₮ / нэгж"
QString valueText(const DiscountRule& rule);
/// "Бүх бараа", a category's name, or how many there are.
QString targetText(const DiscountRule& rule, const std::vector<ProductCategory>& categories);
/// "2026/12/01 – …"
QString periodText(const DiscountRule& rule);

}  // namespace zeq

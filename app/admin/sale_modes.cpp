/*
 * Puts a branch's sale modes into one fixed order and turns such a list into a comma-separated
 * label.
 */
#include "app/admin/sale_modes.h"

#include <algorithm>

#include "app/core/literals.h"

namespace zeq {

bool SaleModeSetup::has(SaleMode mode) const {
    return std::find(modes.begin(), modes.end(), mode) != modes.end();
}

SaleModeSetup saleModeSetupOf(const std::vector<SaleMode>& channels) {
    const SaleModeSetup given{channels};
    SaleModeSetup setup;
    // Walking the known names instead of the input sets the order and drops duplicates: two
    // counters in channels give one.
    for (const auto& mode : namesOf<SaleMode>()) {
        if (given.has(mode.value)) setup.modes.push_back(mode.value);
    }
    if (setup.modes.empty()) setup.modes = {SaleMode::registerSale};
    return setup;
}

QString saleModesLabel(const std::vector<SaleMode>& modes) {
    QStringList labels;
    for (const SaleMode mode : modes)
        labels += labelOf(mode);
    return labels.join(u", "_s);
}

}  // namespace zeq

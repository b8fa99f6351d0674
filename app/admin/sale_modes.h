#pragma once

#include "app/admin/branch.h"

namespace zeq {

/// How a branch sells, in the order in which the modes are offered. Without a branch it is empty.
struct SaleModeSetup {
    std::vector<SaleMode> modes;
    /// The branch has given its counter up, and somebody who paid there still waits.
    bool isCounterCalling = false;
    bool operator==(const SaleModeSetup&) const = default;

    bool has(SaleMode mode) const;
    /// Whether it takes orders, too.
    bool sells(SaleMode mode) const { return has(mode) && !(mode == SaleMode::counter && isCounterCalling); }
    /// At tables, or to guests who are called: a kitchen may cook for them.
    bool servesDishes() const { return has(SaleMode::table) || has(SaleMode::counter); }
};

/// A branch without any channel sells at the register.
SaleModeSetup saleModeSetupOf(const std::vector<SaleMode>& channels);

/// "Шууд борлуулалт, Цаг захиалга"
QString saleModesLabel(const std::vector<SaleMode>& modes);

/// Of this till's branch.
struct SaleModeSetupQuery : HostQuery<const Live<SaleModeSetup>&> {};

}  // namespace zeq

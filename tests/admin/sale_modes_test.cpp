/*
 * Checks that a branch's list of sale modes comes out in one fixed order, falls back to
 * registerSale when it is empty, and turns into a label joined with commas.
 */
#include "app/admin/sale_modes.h"

#include <gtest/gtest.h>

#include "app/core/literals.h"

namespace zeq {
namespace {

TEST(SaleModes, StandInOneOrderWhateverTheBranchLists) {
    using enum SaleMode;
    EXPECT_EQ(saleModeSetupOf({}).modes, std::vector{registerSale});
    // Booking comes first and twice here, yet it is held once and after table.
    const SaleModeSetup setup = saleModeSetupOf({booking, table, booking});
    EXPECT_EQ(setup.modes, (std::vector{table, booking}));
    EXPECT_TRUE(setup.has(booking));
    EXPECT_FALSE(setup.has(registerSale));
    EXPECT_EQ(saleModesLabel({registerSale, booking}), u"Шууд борлуулалт, Цаг захиалга"_s);
    EXPECT_EQ(saleModesLabel({}), QString());
}

}  // namespace
}  // namespace zeq

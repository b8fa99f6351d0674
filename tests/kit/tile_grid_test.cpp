/*
 * Pins how tileRowSizes spreads tiles over rows of limited width: evenly, longer rows first, so 7
 * tiles at most 5 wide become 4 and 3, not 5 and 2.
 */
#include "app/kit/layout/tile_grid.h"

#include <gmock/gmock.h>

namespace zeq {

using testing::ElementsAre;

TEST(TileGrid, BalancesItsRows) {
    EXPECT_THAT(tileRowSizes(7, 5), ElementsAre(4, 3));
    EXPECT_THAT(tileRowSizes(5, 3), ElementsAre(3, 2));
    EXPECT_THAT(tileRowSizes(11, 4), ElementsAre(4, 4, 3));
    EXPECT_THAT(tileRowSizes(1, 5), ElementsAre(1));
    EXPECT_THAT(tileRowSizes(0, 5), ElementsAre());
}

}  // namespace zeq

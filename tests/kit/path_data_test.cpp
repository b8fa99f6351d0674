/*
 * Checks the reading of SVG path data by comparing each path's bounding box with a known one.
 */
#include "app/kit/look/path_data.h"

#include <gmock/gmock.h>

namespace zeq {

TEST(PathData, ReadsRelativeCommandsAndArcs) {
    // In the first case h4 and v3 lead from 1,1 to 5,4 and H1 returns to x = 1: a box of 4 by 3.
    const std::tuple<const char*, QRectF> cases[] = {
        {"M1 1h4v3H1z", {1, 1, 4, 3}},
        {"m2,2l1-1 1 1z", {2, 1, 2, 1}},
        // A circle in two halves; flags may stand without blanks.
        {"M8 3a5 5 0 1010 0 5 5 0 10-10 0z", {8, -2, 10, 10}},
        {"M0 0c0 2 2 4 4 4s4-2 4-4", {0, 0, 8, 4}},
        {"M.5.5 1.5.5 1.5 2", {0.5, 0.5, 1, 1.5}}};
    for (const auto& [data, box] : cases) {
        const QRectF read = pathFromData(data).boundingRect();
        EXPECT_NEAR(read.x(), box.x(), 0.01) << data;
        EXPECT_NEAR(read.y(), box.y(), 0.01) << data;
        EXPECT_NEAR(read.width(), box.width(), 0.01) << data;
        EXPECT_NEAR(read.height(), box.height(), 0.01) << data;
    }
}

}  // namespace zeq

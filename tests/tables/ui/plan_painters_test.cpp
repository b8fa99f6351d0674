/*
 * Paints the floor's grid and a table's outline into small images and reads single pixels back.
 * The grid is checked by the positions of its lines under a moved and scaled plan, the outline by
 * the set of colours found across its middle.
 */
#include <gtest/gtest.h>

#include <QImage>
#include <QPainter>

#include "app/tables/ui/plan_painters.h"

namespace zeq {

namespace {

// Starts from white, so whatever is painted in another colour can be told from the background, and
// hands the painter the whole image as its box.
template <class Paint>
QImage painted(QSize size, Paint paint) {
    QImage image(size, QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::white);
    QPainter painter(&image);
    paint(painter, QRectF({0, 0}, size));
    return image;
}

/// The places of lines in the picture's first row.
QList<int> linesOf(const FloorGridPainter& grid, const QTransform& plan, QColor colour = {}) {
    // Three pixels high and read at the middle row. The tests must keep horizontal lines off that
    // row, or each pixel of it would count as a line.
    const QImage image =
        painted({100, 3}, [&](QPainter& painter, QRectF box) { grid.paint(painter, box, plan); });
    QList<int> lines;
    for (int x = 0; x < image.width(); ++x) {
        const QColor found = image.pixelColor(x, 1);
        // Without a valid colour anything that isn't white counts; with one the pixel has to match
        // exactly.
        if (colour.isValid() ? found.rgb() == colour.rgb() : found != Qt::white) lines << x;
    }
    return lines;
}

}  // namespace

TEST(FloorGrid, FollowsThePlan) {
    const FloorGridPainter grid{Qt::white, Qt::black, 20, 0.4, 2};
    // Lines stand 20 apart in the plan and are moved 10 to the left, so 20 lands on 10 and 40 on
    // 30. At double scale 20 lands on 2 × 20 - 10 = 30 and 40 on 70. Moving the plan down by 50
    // puts its horizontal lines at 10, 30 and so on, outside the picture's three rows.
    EXPECT_EQ(linesOf(grid, QTransform::fromTranslate(-10, 50)), (QList<int>{10, 30, 50, 70, 90}));
    EXPECT_EQ(linesOf(grid, QTransform::fromTranslate(-10, 50).scale(2, 2)), (QList<int>{30, 70}));
    const QColor major = QColor(31, 31, 31);
    // Every second line is darker: 40 and 80 in the plan, which are 30 and 70 here.
    EXPECT_EQ(linesOf(grid, QTransform::fromTranslate(-10, 50), major), (QList<int>{30, 70}));
    // Too close to tell apart.
    EXPECT_TRUE(linesOf(grid, QTransform::fromScale(0.19, 0.19)).isEmpty());
    // 20 × 0.19 is 3.8 pixels between lines and 20 × 0.2 is 4, so the grid disappears somewhere
    // below 4 pixels.
    EXPECT_FALSE(linesOf(grid, QTransform::fromScale(0.2, 0.2)).isEmpty());
}

TEST(DashedOutline, KeepsStripesInsideARoundTable) {
    DashedOutlinePainter table{.style = {.fill = Qt::yellow, .border = Qt::blue, .stripe = Qt::red},
                               .round = true};
    const auto colours = [&] {
        const QImage image =
            painted({80, 80}, [&](QPainter& painter, QRectF box) { table.paint(painter, box); });
        QSet<QRgb> found;
        // Stays ten pixels away from both edges, so that the blue border can't be among the
        // colours found.
        for (int x = 10; x < 70; ++x)
            found << image.pixel(x, 40);
        // The corners of the box lie outside the circle and must stay unpainted, with stripes as
        // well as without.
        EXPECT_EQ(image.pixelColor(2, 2), Qt::white);
        EXPECT_EQ(image.pixelColor(78, 78), Qt::white);
        EXPECT_EQ(image.pixelColor(1, 40), Qt::blue);
        return found;
    };
    const QSet<QRgb> striped = colours();
    EXPECT_TRUE(striped.contains(QColor(Qt::red).rgb()));
    EXPECT_TRUE(striped.contains(QColor(Qt::yellow).rgb()));
    // Without stripes the fill is the one colour left between the borders.
    table.style.stripe.reset();
    EXPECT_EQ(colours(), QSet<QRgb>{QColor(Qt::yellow).rgb()});
}

}  // namespace zeq

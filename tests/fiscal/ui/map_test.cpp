/*
 * Checks the map in two layers. The projection functions must turn coordinates into places and
 * back, and the picker must turn clicks and drags into the right point. The picker test is one
 * long sequence on a single widget, so each step relies on the zoom and pin position left by the
 * one before.
 */
#include <gtest/gtest.h>

#include <QTest>

#include "app/core/literals.h"
#include "app/fiscal/ui/map_point_picker.h"
#include "tests/kit/shown_stage.h"
#include "tests/support/pictures.h"

using namespace zeq;

namespace {

const GeoPoint square{47.9184, 106.9177};

// The world is 256 units wide at zoom 0, so at zoom 16 one unit is about 0.00002 degrees of
// longitude. The tolerance thus allows for nearly five units of mouse rounding.
bool isNear(const GeoPoint& one, const GeoPoint& other) {
    return std::abs(one.latitude - other.latitude) < 1e-4 && std::abs(one.longitude - other.longitude) < 1e-4;
}

}  // namespace

TEST(Map, PlacesAndPointsBelongTogether) {
    // Latitude and longitude zero lie at the centre of the 256-unit world.
    EXPECT_EQ(worldPlace({0, 0}, 0), QPointF(128, 128));
    EXPECT_TRUE(isNear(geoPointAt(worldPlace(square, 16), 16), square));
    EXPECT_NEAR(unitsPerMetre(0, 0) * 40'075'016.686, 256, 1e-6);
    // The limits are inclusive: 150 still gives zoom 16, 151 gives 14. An accuracy that is not a
    // number is treated like a poor one.
    const std::pair<double, int> cases[] = {{0, 16}, {150, 16}, {151, 14}, {1500, 14}, {1501, 12}, {NAN, 12}};
    for (const auto& [accuracy, zoom] : cases)
        EXPECT_EQ(zoomFor(accuracy), zoom) << accuracy;
}

TEST(MapPointPicker, ReportsWhereThePinBelongs) {
    auto* map = new MapPointPicker(u"map"_s, square, {});
    ShownStage shown(map, {1366, 768});
    std::optional<GeoPoint> picked;
    map->whenPicked([&](GeoPoint point) { picked = point; });
    // Places are in unscaled units while mouse events need widget pixels, hence the scale.
    const auto pixels = [&](QPointF place) { return (place * map->look().scale).toPoint(); };
    const QPointF middle = map->box().center();

    QTest::mouseClick(map, Qt::LeftButton, {}, pixels(middle));
    ASSERT_TRUE(picked) << "a PC that doesn't know its place leaves it to the person";
    EXPECT_TRUE(isNear(*picked, square));
    map->setPoint(square, 40);
    EXPECT_EQ(map->zoom(), 16);

    const QPointF aside = middle + QPointF(100, 60);
    QTest::mouseClick(map, Qt::LeftButton, {}, pixels(aside));
    ASSERT_TRUE(picked);
    EXPECT_TRUE(isNear(*picked, map->pointAt(aside)));
    // A click reports the point but does not recentre the map; the owner does that by calling
    // setPoint.
    EXPECT_EQ(map->placeOf(square), middle) << "the pin waits for its screen";

    // A double click comes nearer, and the pin goes back to where it was.
    QTest::mouseDClick(map, Qt::LeftButton, {}, pixels(aside));
    EXPECT_TRUE(isNear(*picked, square));
    EXPECT_EQ(map->zoom(), 17);
    map->setPoint(std::nullopt, 40);
    // Undoes the double click's step from 17 to 16 while no point is set, before the pin returns
    // for the drag.
    map->zoomBy(-1);
    map->setPoint(square, 40);

    // The pin is taken by its head, and its tip moves as far.
    const QPointF head = middle - QPointF(0, 30);
    QTest::mousePress(map, Qt::LeftButton, {}, pixels(head));
    QTest::mouseMove(map, pixels(head + QPointF(-80, 0)));
    QTest::mouseRelease(map, Qt::LeftButton, {}, pixels(head + QPointF(-80, 0)));
    // The head is held 30 units above the tip. Moving it 80 to the left must move the tip by the
    // same amount, not make it jump to the pointer.
    EXPECT_TRUE(isNear(*picked, map->pointAt(middle - QPointF(80, 0))));

    // Dragging the ground moves the map alone.
    picked.reset();
    const QPointF ground = middle + QPointF(0, 60);
    QTest::mousePress(map, Qt::LeftButton, {}, pixels(ground));
    QTest::mouseMove(map, pixels(ground + QPointF(50, 0)));
    QTest::mouseRelease(map, Qt::LeftButton, {}, pixels(ground + QPointF(50, 0)));
    EXPECT_FALSE(picked);
    EXPECT_NEAR(map->placeOf(square).x(), middle.x() + 50, 2);
    // Far more steps than exist, so the zoom stops at 19 and the button for coming nearer is
    // disabled.
    map->zoomBy(40);
    EXPECT_EQ(map->zoom(), 19);
    const auto* closer = map->findChild<QWidget*>(u"zeq-map-zoom-in"_s);
    EXPECT_FALSE(closer->isEnabled());
    map->setPoint(GeoPoint{49, 104}, 40);
    EXPECT_TRUE(closer->isEnabled()) << "another place is shown from farther away";
    keepPictures(u"map"_s, shown.stage, shown.theme);
}

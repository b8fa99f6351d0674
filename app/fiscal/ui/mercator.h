#pragma once

#include <QPointF>

namespace zeq {

/// A place on the earth, in degrees.
struct GeoPoint {
    double latitude = 0;
    double longitude = 0;
    bool operator==(const GeoPoint&) const = default;
};

/// The side of a map's square pictures, in units.
constexpr double tileSide = 256;

// A street map is one square picture of the world, twice as wide with each zoom.

QPointF worldPlace(const GeoPoint& point, int zoom);
GeoPoint geoPointAt(QPointF place, int zoom);
double unitsPerMetre(double latitude, int zoom);

}  // namespace zeq

/*
 * Converts between degrees and units on a square Web Mercator picture of the world, whose origin
 * is the top left corner.
 */
#include "app/fiscal/ui/mercator.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace zeq {

namespace {

constexpr double pi = std::numbers::pi;
constexpr double equatorMetres = 40'075'016.686;
/// Where the square ends.
constexpr double mostLatitude = 85.0511;

double worldSide(int zoom) {
    return tileSide * std::exp2(zoom);
}

}  // namespace

// Latitude 0, longitude 0 lies at (128, 128) at zoom 0 and at (256, 256) at zoom 1. The clamp
// keeps the poles from running off to infinity.
QPointF worldPlace(const GeoPoint& point, int zoom) {
    const double latitude = std::clamp(point.latitude, -mostLatitude, mostLatitude) * pi / 180;
    const double x = (point.longitude + 180) / 360;
    const double y = (1 - std::asinh(std::tan(latitude)) / pi) / 2;
    return QPointF(x, y) * worldSide(zoom);
}

GeoPoint geoPointAt(QPointF place, int zoom) {
    const QPointF share = place / worldSide(zoom);
    return {std::atan(std::sinh(pi * (1 - 2 * share.y()))) * 180 / pi, share.x() * 360 - 180};
}

// Grows away from the equator, where the map stretches: at 60 degrees a metre takes twice the
// units.
double unitsPerMetre(double latitude, int zoom) {
    return worldSide(zoom) / (equatorMetres * std::cos(latitude * pi / 180));
}

}  // namespace zeq

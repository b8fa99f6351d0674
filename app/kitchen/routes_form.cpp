/*
 * Looks up and changes kitchen routes held as plain values, where a route gives a category or a
 * product its station. Lookups and putRoute find a route by its pair of ids, so they agree on
 * which one is meant. Station names are matched separately by placeOf, which stationChoices also
 * uses to keep its list free of doubles.
 */
#include "app/kitchen/routes_form.h"

#include <algorithm>

namespace zeq {

namespace {

// Both ids must match: the lookups below leave the other id empty, so a category's route is never
// taken for a product's.
bool isSameTarget(const KitchenRoute& a, const KitchenRoute& b) {
    return a.categoryId == b.categoryId && a.productId == b.productId;
}

QString stationFor(const std::vector<KitchenRoute>& routes, const KitchenRoute& target) {
    const auto route =
        std::ranges::find_if(routes, [&](const KitchenRoute& route) { return isSameTarget(route, target); });
    return route == routes.end() ? QString() : route->station.trimmed();
}

}  // namespace

// Only the name looked for is trimmed here, since stationChoices stores its names trimmed already.
int placeOf(const std::vector<StationChoice>& stations, const QString& name) {
    const auto isCalledSo = [&](const StationChoice& station) {
        return station.name.compare(name.trimmed(), Qt::CaseInsensitive) == 0;
    };
    const auto found = std::ranges::find_if(stations, isCalledSo);
    return found == stations.end() ? -1 : int(found - stations.begin());
}

std::vector<StationChoice> stationChoices(const std::vector<PrinterConfig>& printers,
                                          const std::vector<KitchenRoute>& routes) {
    std::vector<StationChoice> stations;
    const auto add = [&](const QString& name, bool hasPrinter) {
        if (!name.trimmed().isEmpty() && placeOf(stations, name) < 0)
            stations.push_back({name.trimmed(), hasPrinter});
    };
    // Printers go first because a later double is dropped: a printer "Bar" and a route to " bar"
    // leave one choice, "Bar", with hasPrinter true.
    for (const PrinterConfig& printer : printers) {
        if (printer.role == PrinterRole::kitchen) add(printer.name, true);
    }
    for (const KitchenRoute& route : routes)
        add(route.station, false);
    return stations;
}

QString stationOfCategory(const std::vector<KitchenRoute>& routes, const QString& id) {
    return stationFor(routes, {.categoryId = id});
}

QString stationOfProduct(const std::vector<KitchenRoute>& routes, const QString& id) {
    return stationFor(routes, {.productId = id});
}

void putRoute(std::vector<KitchenRoute>& routes, const KitchenRoute& route) {
    const auto old =
        std::ranges::find_if(routes, [&](const KitchenRoute& other) { return isSameTarget(other, route); });
    if (route.station.isEmpty()) {
        if (old != routes.end()) routes.erase(old);
    } else if (old != routes.end()) {
        *old = route;
    } else {
        routes.push_back(route);
    }
}

bool sameRoutes(const std::vector<KitchenRoute>& a, const std::vector<KitchenRoute>& b) {
    // Doubles count: a list that holds a route twice differs from one that holds it once.
    return std::ranges::is_permutation(a, b);
}

}  // namespace zeq

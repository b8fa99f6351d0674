#pragma once

#include "app/kitchen/kitchen_routes.h"
#include "app/printing/printer_settings.h"

namespace zeq {

/// A station that a dish may go to.
struct StationChoice {
    QString name;
    /// Whether this till has its printer.
    bool hasPrinter = true;
    bool operator==(const StationChoice&) const = default;
};
/// Those of this till's printers first, then the others that a route names.
std::vector<StationChoice> stationChoices(const std::vector<PrinterConfig>& printers,
                                          const std::vector<KitchenRoute>& routes);
/// -1: none is called so. Letter case doesn't matter.
int placeOf(const std::vector<StationChoice>& stations, const QString& name);

/// The station of the category's own route, or the product's; empty: it has none.
QString stationOfCategory(const std::vector<KitchenRoute>& routes, const QString& id);
QString stationOfProduct(const std::vector<KitchenRoute>& routes, const QString& id);
/// In place of the route for the same category or product; without a station that one goes.
void putRoute(std::vector<KitchenRoute>& routes, const KitchenRoute& route);
/// Whatever their order.
bool sameRoutes(const std::vector<KitchenRoute>& a, const std::vector<KitchenRoute>& b);

}  // namespace zeq

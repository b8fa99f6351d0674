#pragma once

#include "app/kitchen/kitchen.h"
#include "app/server/module_api.h"

namespace zeq {

/// The station that makes one category's dishes, or one product. Either id is set.
struct KitchenRoute {
    std::optional<QString> categoryId;
    std::optional<QString> productId;
    QString station;
    bool operator==(const KitchenRoute&) const = default;
};

std::vector<KitchenRoute> readKitchenRoutes(Database& database, const QString& branchId);
/// How the routes become the body of their write.
void tellKitchenRoutes(Database& database, const ModuleApiClient& api);
/// In place of all routes of the branch. Throws `PersonRequired` when nobody is signed in.
void saveKitchenRoutes(Database& database, const ModuleApiClient& api, const QString& branchId,
                       const std::vector<KitchenRoute>& routes);

inline const QString noStationText = QStringLiteral("Хэвлэхгүй");
/// What a line says of who makes it: the station, or that nothing is printed for it. Empty where this till
/// prints for no kitchen at all.
QString stationText(const Host& host, const QString& station);
/// For lines that don't name their station; empty: it has one, or none has.
QString unprintedText(const Host& host, const Product& product);
/// At the register, which sends nothing to any kitchen: what an order with dishes says where they are served
/// otherwise.
QString uncookedText(const Host& host, const SaleOrder& order);

KitchenStations kitchenStations(const std::vector<KitchenRoute>& routes,
                                const std::vector<ProductCategory>& categories);

}  // namespace zeq

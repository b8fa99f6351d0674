/*
 * Keeps a branch's kitchen routes as local rows and sends a change to the server as one PUT with
 * the whole list. Saving matches new routes to present rows by key, so a route that stays keeps
 * its row id, and rows that no route claims are removed. Reading gives the routes back, and
 * kitchenStations turns them and the category tree into lookup maps. The text functions ask the
 * host for such maps, which look for a product's own station first, then for that of its category
 * or the nearest one above.
 */
#include "app/kitchen/kitchen_routes.h"

#include <algorithm>

#include "app/admin/sale_modes.h"
#include "app/core/literals.h"
#include "app/database/outbox.h"
#include "app/database/rows/kitchen.h"
#include "app/printing/printing.h"

namespace zeq {

namespace {

using Row = MirrorKitchenRouteRow;

std::vector<Row> rowsOf(Database& database, const QString& branchId) {
    return database.all<Row>("WHERE branch_id = ? ORDER BY rowid", branchId);
}

template <class Route>
QString keyOf(const Route& route) {
    // The prefix keeps a category and a product with the same id apart. Rows and routes both go
    // through here, so the two sides of a comparison are built alike.
    return route.categoryId ? u"c:"_s + *route.categoryId : u"p:"_s + route.productId.value_or(QString());
}

/// A route whose station stays keeps its version, too.
Row rowFor(const KitchenRoute& route, const QString& branchId, const std::vector<Row>& present, Instant at) {
    const auto known =
        std::ranges::find_if(present, [&](const Row& row) { return keyOf(row) == keyOf(route); });
    Row row = known == present.end() ? Row{.id = newUuidV7(at), .serverUpdatedAt = at} : *known;
    // A known row at version 3 goes to 4 when its station changes and stays at 3 otherwise. A new
    // row is raised once from its default.
    if (known == present.end() || row.station != route.station) ++row.version;
    row.branchId = branchId;
    row.categoryId = route.categoryId;
    row.productId = route.productId;
    row.station = route.station;
    return row;
}

Json routeToJson(const KitchenRoute& route) {
    Json json;
    json["category_id"] = route.categoryId;
    json["product_id"] = route.productId;
    json["station"] = route.station;
    return json;
}

Json bodyOf(const std::vector<KitchenRoute>& routes) {
    Json list = Json::array();
    for (const KitchenRoute& route : routes)
        list.push_back(routeToJson(route));
    return {{"routes", std::move(list)}};
}

}  // namespace

void tellKitchenRoutes(Database& database, const ModuleApiClient& api) {
    // The body is built from the stored rows when it is asked for. The callback holds the database
    // by reference, so the database must outlive it.
    api.bodies().tell(u"/kitchen/routes/*"_s, [&database](const QString& branchId) {
        return std::optional(RecordBody{bodyOf(readKitchenRoutes(database, branchId))});
    });
}

std::vector<KitchenRoute> readKitchenRoutes(Database& database, const QString& branchId) {
    std::vector<KitchenRoute> routes;
    for (Row& row : rowsOf(database, branchId)) {
        // Equal means that both ids are set or neither is: such a row names no single target and
        // is left out.
        if (row.categoryId.has_value() == row.productId.has_value()) continue;
        routes.push_back({std::move(row.categoryId), std::move(row.productId), std::move(row.station)});
    }
    return routes;
}

void saveKitchenRoutes(Database& database, const ModuleApiClient& api, const QString& branchId,
                       const std::vector<KitchenRoute>& routes) {
    const std::vector<Row> present = rowsOf(database, branchId);
    const Instant at = now();
    ServerWrite write{.method = u"PUT"_s,
                      .path = u"/kitchen/routes/"_s + pathSegment(branchId),
                      .group = u"kitchen_route:"_s + branchId};
    std::vector<Row> rows;
    for (const KitchenRoute& route : routes) {
        rows.push_back(rowFor(route, branchId, present, at));
        write.touched.push_back({u"kitchen_route"_s, rows.back().id});
    }
    QStringList dropped;
    for (const Row& row : present) {
        // With rows A, B and C present and routes for A and D, A keeps its row, D gets a new one,
        // and B and C are dropped. All four ids end up in touched.
        if (std::ranges::count(rows, row.id, &Row::id) > 0) continue;
        write.touched.push_back({u"kitchen_route"_s, row.id});
        dropped.push_back(row.id);
    }
    write.body = bodyOf(routes);
    api.write(write, [&] {
        for (const QString& id : dropped)
            database.remove<Row>(id);
        for (const Row& row : rows)
            database.put(row);
    });
}

KitchenStations kitchenStations(const std::vector<KitchenRoute>& routes,
                                const std::vector<ProductCategory>& categories) {
    KitchenStations stations;
    for (const KitchenRoute& route : routes) {
        const QString station = route.station.trimmed();
        // A blank station sets nothing, so a product with such a route still falls back to its
        // category.
        if (station.isEmpty()) continue;
        if (route.productId) stations.ofProducts[*route.productId] = station;
        if (route.categoryId) stations.ofCategories[*route.categoryId] = station;
    }
    for (const ProductCategory& category : categories) {
        if (category.parentId) stations.parents[category.id] = *category.parentId;
    }
    return stations;
}

QString stationText(const Host& host, const QString& station) {
    if (!station.isEmpty()) return station;
    const KitchenStations& stations = *host.answer(KitchenStationsQuery{});
    // One routed product or category, or one kitchen printer, is enough for this till to say that
    // a dish is not printed.
    const bool prints =
        !stations.ofProducts.isEmpty() || !stations.ofCategories.isEmpty() ||
        std::ranges::count(*host.answer(PrintersQuery{}), PrinterRole::kitchen, &PrinterConfig::role) > 0;
    return prints ? noStationText : QString();
}

QString unprintedText(const Host& host, const Product& product) {
    const QString station = host.answer(KitchenStationsQuery{})->of(product);
    return station.isEmpty() ? stationText(host, station) : QString();
}

QString uncookedText(const Host& host, const SaleOrder& order) {
    if (!host.answer(SaleModeSetupQuery{})->servesDishes()) return {};
    const KitchenStations& stations = *host.answer(KitchenStationsQuery{});
    const auto isDish = [&](const OrderLine& line) { return !stations.of(line.product).isEmpty(); };
    return std::ranges::any_of(order.lines, isDish) ? u"Гал тогоонд хэвлэхгүй"_s : QString();
}

QString KitchenStations::of(const Product& product) const {
    const auto own = ofProducts.constFind(product.id);
    return own == ofProducts.cend() ? ofCategory(product.categoryId) : *own;
}

// The nearest category with a station wins. With A under B under C, parents has two entries and
// the walk may look three times, which reaches C. If A and B are above each other, it also ends
// after three looks, with an empty answer.
QString KitchenStations::ofCategory(std::optional<QString> categoryId) const {
    // Categories may have been set above themselves: a walk longer than their number goes in circles.
    for (qsizetype steps = 0; categoryId && steps <= parents.size(); ++steps) {
        const auto station = ofCategories.constFind(*categoryId);
        if (station != ofCategories.cend()) return *station;
        const auto parent = parents.constFind(*categoryId);
        categoryId = parent == parents.cend() ? std::nullopt : std::optional(*parent);
    }
    return {};
}

}  // namespace zeq

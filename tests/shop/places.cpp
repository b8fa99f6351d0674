/*
 * Handles the requests that read or save branches, storages, operational policies, kitchen routes,
 * booking hours, booking resources and tables. The endpoints table binds a method and a path to a
 * handler and to the kind of record it works on, and placeEndpoints hands that table out. Plain
 * cases go straight to createRecord and changeRecord; the handlers here add what ties records
 * together, such as a branch's default storage or a set of hours replaced as a whole. What they
 * save goes into the book of the Ask.
 */
#include "tests/shop/endpoints.h"
#include "tests/shop/records.h"

namespace zeq::shop {

namespace {

Json listBranches(Ask& ask, const char* kind) {
    return {{"branches", listRecords(ask, kind)}};
}

// Takes default_storage_id out of the body first, as createRecord would otherwise keep it as a
// field of the branch. The storage is written second because it needs the branch's id, which
// createRecord may have made up.
Json createBranch(Ask& ask, const char* kind) {
    QString storage = ask.text("default_storage_id");
    ask.body.erase("default_storage_id");
    Json answer = createRecord(ask, kind);
    if (!storage.isEmpty())
        ask.book().put(u"storage"_s, storage,
                       {{"branch_id", answer["id"]},
                        {"name", "Үндсэн агуулах"},
                        {"is_default", true},
                        {"active", true}});
    return answer;
}

/// Each branch has one default storage.
Json saveStorage(Ask& ask, const char* kind) {
    // The path for POST has no "*", so ask.parts is empty and a record is created; PUT changes the
    // one that the path names.
    Json answer = ask.parts.isEmpty() ? createRecord(ask, kind) : changeRecord(ask, kind);
    Json saved = *ask.book().find(u"storage"_s, textOf(answer, "id"));
    if (!saved.value("is_default", false)) return answer;
    // Loops over a Book::Rows of its own, since amend writes to the same table during the loop.
    for (const auto& [id, storage] : Book::Rows(ask.book().rows(u"storage"_s))) {
        if (id == textOf(answer, "id") || storage["branch_id"] != saved["branch_id"]) continue;
        if (!storage.value("is_default", false)) continue;
        Json other = storage;
        other["is_default"] = false;
        ask.book().amend(u"storage"_s, id, other);
    }
    return answer;
}

/// The version seen is "branch-3", or "business-1" while the branch has no rules of its own.
Json savePolicy(Ask& ask, const char* kind) {
    QString branch = ask.parts[0];
    needed(ask, "branch", branch);
    Json business;
    QString id = derivedId(u"policy:"_s + branch);
    // A policy stored for the branch keeps its id; the derived one serves for the first save. The
    // row without a branch_id is the business's own.
    for (const auto& [key, policy] : ask.book().rows(u"operational_policy"_s)) {
        if (textOf(policy, "branch_id") == branch) id = key;
        if (policy.value("branch_id", Json()).is_null()) business = policy;
    }
    const Json* own = ask.book().find(u"operational_policy"_s, id);
    QString expected = own ? u"\"branch-%1\""_s.arg(own->at("version").get<int>())
                           : u"\"business-%1\""_s.arg(integerOf(business, "version"));
    // The quotes belong to the expected text, so the header must carry them, unlike in seenRecord,
    // which strips them.
    if (ask.ifMatch != expected) throw Refused{412, u"operational_policy.version_conflict"_s, expected};
    // Members that the body leaves out stay as they were. A first save holds just what the body
    // has, with nothing copied from the business's policy. branch_id is set last so that the path
    // wins over the body.
    Json policy = own ? *own : Json::object();
    policy.update(ask.body);
    policy["branch_id"] = branch;
    return keepRecord(ask, kind, id, policy);
}

/// Replaces what the branch has of this kind by `wanted`, each under an id made of its natural key.
Json replaceSet(Ask& ask, const char* kind, const char* list, QString (*keyOf)(const Json&)) {
    QString branch = ask.parts[0];
    needed(ask, "branch", branch);
    std::map<QString, Json> wanted;
    // A body without the list counts as an empty list, which removes whatever the branch had.
    for (Json entry : ask.body.value(list, Json::array())) {
        entry["branch_id"] = branch;
        // Entries with the same natural key fall on one id, and the last of them wins.
        wanted[derivedId(QLatin1StringView(kind) + branch + keyOf(entry))] = entry;
    }
    auto keyIn = [&](const Json& record) {
        return derivedId(QLatin1StringView(kind) + branch + keyOf(record));
    };
    for (const auto& [id, record] : Book::Rows(ask.book().rows(QLatin1StringView(kind)))) {
        if (textOf(record, "branch_id") != branch) continue;
        // Matches by natural key and not by the row's id, so a record stored under another id is
        // changed in place.
        auto entry = wanted.find(keyIn(record));
        if (entry == wanted.end()) {
            ask.book().remove(QLatin1StringView(kind), id);
            continue;
        }
        Json changed = record;
        changed.update(entry->second);
        if (changed != record) ask.book().put(QLatin1StringView(kind), id, changed);
        // A matched entry leaves `wanted`, so what remains after the loop is new. A second stored
        // row with the same key then finds nothing and is removed.
        wanted.erase(entry);
    }
    for (const auto& [id, record] : wanted)
        ask.book().put(QLatin1StringView(kind), id, record);
    return Json::object();
}

Json saveRoutes(Ask& ask, const char* kind) {
    // The prefixes keep a product and a category with equal ids apart: product "7" gives "p:7",
    // category "7" gives "c:7". The product decides when both are set.
    return replaceSet(ask, kind, "routes", [](const Json& route) {
        QString product = textOf(route, "product_id");
        return product.isEmpty() ? u"c:"_s + textOf(route, "category_id") : u"p:"_s + product;
    });
}

Json saveHours(Ask& ask, const char* kind) {
    return replaceSet(ask, kind, "days",
                      [](const Json& day) { return QString::number(integerOf(day, "weekday")); });
}

// A "*" in a path is what handlers read as ask.parts[0]. The fiscal path changes the branch record
// itself, so it shares that record's version with the plain PUT.
constexpr Endpoint endpoints[] = {
    {"GET", "/locations/branches", "", listBranches, "branch"},
    {"POST", "/locations/branches", "locations.write", createBranch, "branch"},
    {"PUT", "/locations/branches/*", "locations.write", changeRecord, "branch"},
    {"PUT", "/locations/branches/*/fiscal", "owner", changeRecord, "branch"},
    {"POST", "/locations/storages", "locations.write", saveStorage, "storage"},
    {"PUT", "/locations/storages/*", "locations.write", saveStorage, "storage"},
    {"PUT", "/policies/operational/branches/*", "settings.write", savePolicy, "operational_policy"},
    {"PUT", "/kitchen/routes/*", "locations.write", saveRoutes, "kitchen_route"},
    {"PUT", "/booking/hours/*", "locations.write", saveHours, "branch_hours"},
    {"POST", "/booking/resources", "locations.write", createRecord, "booking_resource"},
    {"PATCH", "/booking/resources/*", "locations.write", changeRecord, "booking_resource"},
    {"POST", "/tables", "locations.write", createRecord, "dining_table"},
    {"PATCH", "/tables/*", "locations.write", changeRecord, "dining_table"},
};

}  // namespace

std::span<const Endpoint> placeEndpoints() {
    return endpoints;
}

}  // namespace zeq::shop

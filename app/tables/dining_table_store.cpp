/*
 * Checks changes to dining tables and writes them to the local database together with the request
 * for the server. archive() and place() load the table, change a copy and hand it to save(), which
 * trims, refuses or clamps before write() builds the row and the request body. The steps in save()
 * depend on each other: refusalOf() compares trimmed names, and write() needs both sizes set.
 * storedBody() gives the API client the current state of a table in the same field names that
 * write() sends.
 */
#include "app/tables/dining_table_store.h"

#include <algorithm>

#include "app/core/barred.h"
#include "app/core/literals.h"
#include "app/core/usual_texts.h"
#include "app/database/outbox.h"
#include "app/server/staff_access.h"

namespace zeq {

namespace {

constexpr int farthest = 4000, smallest = 40, largest = 800, mostSeats = 50;

// None stays none, so a table that nobody placed isn't pinned to 0 by clamping.
std::optional<int> within(std::optional<int> value, int from, int to) {
    return value ? std::optional(std::clamp(*value, from, to)) : std::nullopt;
}

// Shared by write() and storedBody(), so both name these fields alike. The place is left to them:
// write() mentions it only in some cases.
Json bodyOf(const MirrorDiningTableRow& row) {
    Json body{{"name", row.name},
              {"zone", row.zone},
              {"seats", row.seats},
              {"position", row.position},
              {"active", row.active}};
    body["width"] = row.width;
    body["height"] = row.height;
    body["shape"] = row.shape;
    return body;
}

DiningTable placed(DiningTable table, const QRect& place) {
    table.x = place.x();
    table.y = place.y();
    table.width = place.width();
    table.height = place.height();
    return table;
}

/// The version stands in the body.
std::optional<RecordBody> storedBody(Database& database, const QString& id) {
    const auto row = database.find<MirrorDiningTableRow>(id);
    if (!row) return {};
    Json body{{"version", row->version}};
    body.update(bodyOf(*row));
    body.update({{"x", row->x}, {"y", row->y}});
    return RecordBody{std::move(body)};
}

}  // namespace

DiningTableStore::DiningTableStore(Database& database, const Host& host, ModuleApiClient api)
    : database_(database), host_(host), api_(std::move(api)) {
    // Uses the member, as the parameter has been moved from. The callback holds the database and
    // not this store, so the database must outlive whatever keeps the callback.
    api_.bodies().tell(u"/tables/*"_s, [&database](const QString& id) { return storedBody(database, id); });
}

// The first failed check wins, and the second value names the field it concerns. The name is
// compared last, since that reads all tables.
DiningTableStore::Result DiningTableStore::refusalOf(const DiningTable& table) const {
    if (const auto refusal = permissionRefusal(host_, Permission::locationsWrite))
        return Refusal{*refusal, {}};
    if (table.name.isEmpty()) return Refusal{fillInText, u"table-name"_s};
    if (table.zone.isEmpty()) return Refusal{fillInText, u"table-zone"_s};
    if (table.seats < 1 || table.seats > mostSeats)
        return Refusal{u"Суудал 1-ээс 50 хооронд байна."_s, u"table-seats"_s};
    if (isNameTaken(table)) return Refusal{u"Ийм нэртэй ширээ бүртгэлтэй байна."_s, u"table-name"_s};
    return {};
}

// The name must already be trimmed. Archived tables of the branch still hold their names, and case
// makes no difference.
bool DiningTableStore::isNameTaken(const DiningTable& table) const {
    const auto tables = readDiningTables(database_);
    const auto isSame = [&](const DiningTable& other) {
        return other.name.trimmed().compare(table.name, Qt::CaseInsensitive) == 0;
    };
    // Two tills may have given the same name within one minute: each table can still be changed.
    const DiningTable* stored = tableWithId(tables, table.id);
    // The name is checked for a new table, a changed name or a return from the archive. If two
    // stored tables are both called "A1", changing the seats of one passes, while renaming a third
    // to "a1" is refused.
    const bool isGivenNow = !stored || !isSame(*stored) || (table.active && !stored->active);
    return isGivenNow && std::ranges::any_of(tables, [&](const DiningTable& other) {
               return other.id != table.id && other.branchId == table.branchId && isSame(other);
           });
}

DiningTableStore::Result DiningTableStore::save(DiningTable table) {
    table.name = table.name.trimmed();
    table.zone = table.zone.trimmed();
    if (auto refusal = refusalOf(table)) return refusal;
    table.x = within(table.x, 0, farthest);
    table.y = within(table.y, 0, farthest);
    // size() fills in the shape's own measure, so both values are set from here on and write() may
    // dereference them. A round table without sizes is stored as 120 by 120; a width of 10 becomes
    // 40.
    table.width = within(table.size().width(), smallest, largest);
    table.height = within(table.size().height(), smallest, largest);
    write(table);
    return {};
}

void DiningTableStore::write(const DiningTable& table) {
    const auto stored = table.id.isEmpty() ? std::nullopt : database_.find<MirrorDiningTableRow>(table.id);
    // An id whose row is gone must not turn into a new table under a fresh id.
    if (!stored && !table.id.isEmpty()) throw Barred(u"table "_s + table.id, recordGoneText);
    // Starting from the stored row keeps what isn't edited here, such as its branch: another
    // branchId in the given table has no effect on an existing one.
    MirrorDiningTableRow row = stored.value_or(
        MirrorDiningTableRow{.id = newUuidV7(), .branchId = table.branchId, .serverUpdatedAt = now()});
    row.name = table.name;
    row.zone = table.zone;
    row.seats = table.seats;
    row.position = table.position;
    row.active = table.active;
    row.width = *table.width;
    row.height = *table.height;
    row.shape = wireText(table.shape);
    // A change carries the version it was based on, before the increment below: with 3 stored, 3
    // is sent and 4 is kept. A new table sends its id and branch instead.
    Json body =
        stored ? Json{{"version", stored->version}} : Json{{"id", row.id}, {"branch_id", row.branchId}};
    body.update(bodyOf(row));
    // Null takes a place away; one that never was isn't named.
    if (table.x || row.x) body["x"] = table.x;
    if (table.y || row.y) body["y"] = table.y;
    // Only after the two tests above, which need the stored place to tell a removed one from one
    // that never was.
    row.x = table.x;
    row.y = table.y;
    ++row.version;
    const QString path = u"/tables"_s;
    // The row is put by the callback, so that storing it is left to the client's write and goes
    // with the queued request.
    api_.write({.method = stored ? u"PATCH"_s : u"POST"_s,
                .path = stored ? path + u'/' + pathSegment(row.id) : path,
                .body = std::move(body),
                .touched = {{u"dining_table"_s, row.id}}},
               [&] { database_.put(row); });
}

// The checks of save() apply here too, except that a shared name can't stop it: the name is
// unchanged and the table isn't becoming active.
DiningTableStore::Result DiningTableStore::archive(const QString& id) {
    const auto tables = readDiningTables(database_);
    const DiningTable* found = tableWithId(tables, id);
    if (!found) return Refusal{recordGoneText, {}};
    DiningTable table = *found;
    table.active = false;
    return save(std::move(table));
}

DiningTableStore::Result DiningTableStore::place(const QString& id, const QRect& place) {
    const auto tables = readDiningTables(database_);
    const DiningTable* found = tableWithId(tables, id);
    if (!found) return Refusal{recordGoneText, {}};
    std::vector<DiningTable> hall;
    std::ranges::copy_if(tables, std::back_inserter(hall), [&](const DiningTable& table) {
        return table.branchId == found->branchId && table.zone == found->zone;
    });
    // Taken before anything is saved, as rows of unplaced tables hang below the lowest placed one.
    // If that is a square at y 100, they start at 100 + 110 + 24 = 234; moving it to 500 would
    // push them to 634.
    const auto places = layoutFloorTables(hall);
    // One transaction around the moved table and its neighbours. A refusal of the first save
    // returns before any neighbour is written.
    return database_.transaction([&]() -> Result {
        if (auto refusal = save(placed(*found, place))) return refusal;
        // What the plan had placed would move with it.
        for (const DiningTable& table : hall) {
            // Neighbours with a place of their own are left alone, which also spares a request for
            // each. The others get the place they were shown at, in whole units.
            if (table.id != id && !(table.x && table.y))
                save(placed(table, places.at(table.id).toAlignedRect()));
        }
        return {};
    });
}

}  // namespace zeq

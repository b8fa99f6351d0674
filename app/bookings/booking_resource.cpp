/*
 * Reads the people and rooms of a branch from the local mirror and saves changes to them both
 * there and to the server. A save checks its input first, then edits a row through ServerRecords
 * and hands api.write the request together with the callback that stores the row.
 * tellBookingResources goes through the same recordsOf as a save, so both use one way of building
 * bodies. The remaining functions find a person's column and suggest a colour and position.
 */
#include "app/bookings/booking_resource.h"

#include <algorithm>
#include <set>

#include "app/core/text.h"
#include "app/core/usual_texts.h"
#include "app/database/rows/staff.h"
#include "app/server/server_records.h"

namespace zeq {

namespace {

const QString collection = u"/booking/resources"_s;

// A kind that isn't known here is read as staff instead of failing the whole list.
BookingResource resourceFromRow(const MirrorBookingResourceRow& row) {
    return {.id = row.id,
            .branchId = row.branchId,
            .name = row.name,
            .color = row.color,
            .kind = fromWire<ResourceKind>(row.kind).value_or(ResourceKind::staff),
            .staffId = row.staffId,
            .sort = row.sort,
            .active = row.active,
            .serviceIds = decodeIdList(row.serviceIds)};
}

Refusal notSaved() {
    return {notSavedText, {}};
}

/// The version stands in the body.
Json bodyOf(const MirrorBookingResourceRow& row) {
    // Holds just what may change after creation. The id, branch, kind and person are added by
    // saveBookingResource when the record is new.
    return {{"version", row.version}, {"name", row.name},     {"color", row.color},
            {"sort", row.sort},       {"active", row.active}, {"service_ids", decodeIdList(row.serviceIds)}};
}

ServerRecords<MirrorBookingResourceRow> recordsOf(Database& database, const ModuleApiClient& api) {
    return {database, api, u"booking_resource"_s, collection, bodyOf};
}

}  // namespace

template <>
std::span<const Name<ResourceKind>> namesOf<ResourceKind>() {
    static constexpr Name<ResourceKind> names[] = {{ResourceKind::staff, u"staff", u"Ажилтан"},
                                                   {ResourceKind::room, u"room", u"Өрөө"}};
    return names;
}

std::vector<BookingResource> readBookingResources(Database& database, const QString& branchId) {
    std::set<QString> left;
    // Left means terminated or assigned to another branch. Staff without a branch are not counted
    // as gone.
    for (const auto& staff : database.all<MirrorStaffRow>(
             "WHERE status = 'terminated' OR (branch_id IS NOT NULL AND branch_id <> ?)", branchId))
        left.insert(staff.id);
    std::vector<BookingResource> resources;
    for (const auto& row : database.all<MirrorBookingResourceRow>(
             "WHERE branch_id = ? ORDER BY sort, name COLLATE NAMES", branchId)) {
        // The flag is changed in the returned copy; reading writes nothing back to the row.
        BookingResource& resource = resources.emplace_back(resourceFromRow(row));
        // Nobody is booked with who doesn't work here any more.
        if (resource.staffId && left.contains(*resource.staffId)) resource.active = false;
    }
    return resources;
}

const BookingResource* columnOf(const std::vector<BookingResource>& resources, const QString& staffId) {
    const BookingResource* column = nullptr;
    for (const BookingResource& each : resources) {
        // The first match stands unless it is switched off and a later one is active: of an
        // inactive, an active and another active column the second is returned. Rooms without a
        // staffId never match. The pointer leads into the caller's vector and is good only as long
        // as that stays unchanged.
        if (each.staffId == staffId && (!column || (each.active && !column->active))) column = &each;
    }
    return column;
}

const QStringList& resourceColors() {
    static const QStringList colors{u"#7361E6"_s, u"#1B7A52"_s, u"#B42318"_s, u"#7A4F0E"_s,
                                    u"#2563EB"_s, u"#C026D3"_s, u"#0E7490"_s, u"#5F5D6E"_s};
    return colors;
}

QString freeResourceColor(const std::vector<BookingResource>& resources) {
    for (const QString& color : resourceColors()) {
        // The palette is in capitals, so stored colours are raised to match. Inactive resources
        // keep their colour in use as well.
        const bool isUsed = std::ranges::any_of(
            resources, [&](const BookingResource& each) { return each.color.toUpper() == color; });
        if (!isUsed) return color;
    }
    // Once every colour is taken they repeat, starting from the first.
    return resourceColors().first();
}

qint64 nextResourceSort(const std::vector<BookingResource>& resources) {
    const auto last = std::ranges::max_element(resources, {}, &BookingResource::sort);
    // Sorts of 0, 1 and 5 give 6: gaps aren't filled. The first resource gets 0.
    return last == resources.end() ? 0 : last->sort + 1;
}

bool isHexColor(const QString& text) {
    static const QRegularExpression form(u"#[0-9A-Fa-f]{6}"_s);
    return matchesWhole(form, text);
}

void tellBookingResources(Database& database, const ModuleApiClient& api) {
    // Creating the records object is the whole effect; it isn't kept.
    recordsOf(database, api);
}

std::optional<Refusal> saveBookingResource(Database& database, const ModuleApiClient& api,
                                           BookingResource resource) {
    resource.name = resource.name.trimmed();
    if (resource.branchId.isEmpty() || !isHexColor(resource.color)) return notSaved();
    // Counts code points rather than UTF-16 units, so a character outside the basic plane uses one
    // of the 64 places, not two.
    if (resource.name.isEmpty() || resource.name.toUcs4().size() > longestResourceName)
        return Refusal{fillInText, u"resource-name"_s};
    const bool isStaff = resource.kind == ResourceKind::staff;
    if (resource.id.isEmpty() && isStaff) {
        if (!resource.staffId || resource.staffId->isEmpty()) return Refusal{u"Ажилтан сонгоно уу"_s, {}};
        const auto others = readBookingResources(database, resource.branchId);
        // The list includes columns that are switched off, so a person who already has one can't
        // be added a second time.
        if (std::ranges::count(others, resource.staffId, &BookingResource::staffId) > 0)
            return Refusal{u"Энэ ажилтан нэмэгдсэн"_s, {}};
    }
    resource.serviceIds.removeDuplicates();

    const auto records = recordsOf(database, api);
    auto edit = records.edit(resource.id);
    MirrorBookingResourceRow& row = edit.row;
    // Branch, kind and person are fixed at creation; for an existing record other values in the
    // argument are ignored.
    if (edit.isNew()) {
        row.branchId = resource.branchId;
        row.kind = wireText(resource.kind);
        if (isStaff) row.staffId = resource.staffId;
    }
    row.name = resource.name;
    row.color = resource.color.toUpper();
    row.sort = std::max<qint64>(resource.sort, 0);
    row.active = resource.active;
    row.serviceIds = jsonText(resource.serviceIds);

    Json body = bodyOf(row);
    // A new record has no version to name, while an edit sends the stored one in place of what
    // bodyOf took from the row.
    if (edit.isNew()) {
        body.erase("version");
        body.update({{"id", row.id}, {"branch_id", row.branchId}, {"kind", row.kind}});
        if (row.staffId) body["staff_id"] = *row.staffId;
    } else {
        body["version"] = *edit.storedVersion;
    }
    // The row is stored inside the callback and not before it, so that the local change and the
    // queued request can't come apart. The body is moved from here and mustn't be used afterwards.
    api.write({.method = edit.isNew() ? u"POST"_s : u"PATCH"_s,
               .path = edit.isNew() ? collection : collection + u'/' + pathSegment(row.id),
               .body = std::move(body),
               .touched = {records.record(edit)}},
              [&] { database.put(row); });
    return {};
}

}  // namespace zeq

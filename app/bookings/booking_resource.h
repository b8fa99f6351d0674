#pragma once

#include <QStringList>
#include <vector>

#include "app/core/error.h"
#include "app/core/names.h"
#include "app/database/rows/bookings.h"
#include "app/server/module_api.h"

namespace zeq {

enum class ResourceKind { staff, room };
template <>
std::span<const Name<ResourceKind>> namesOf<ResourceKind>();

/// Of a name, in characters.
inline constexpr int longestResourceName = 64;

/// A person or a room that takes appointments: a column of the day.
struct BookingResource {
    /// Empty: not saved yet.
    QString id;
    QString branchId;
    QString name;
    /// "#7361E6"
    QString color;
    ResourceKind kind = ResourceKind::staff;
    std::optional<QString> staffId;
    qint64 sort = 0;
    bool active = true;
    /// Empty: every service.
    QStringList serviceIds;
    bool operator==(const BookingResource&) const = default;

    bool doesService(const QString& productId) const {
        return serviceIds.isEmpty() || serviceIds.contains(productId);
    }
};

/// In the order of the columns.
std::vector<BookingResource> readBookingResources(Database& database, const QString& branchId);

/// The person's column, which may be switched off; null: none. Of several one that shows.
const BookingResource* columnOf(const std::vector<BookingResource>& resources, const QString& staffId);

/// The colours that people and rooms can have.
const QStringList& resourceColors();
/// The first that none of them has.
QString freeResourceColor(const std::vector<BookingResource>& resources);
/// Behind all of them.
qint64 nextResourceSort(const std::vector<BookingResource>& resources);
bool isHexColor(const QString& text);

/// How people and rooms become the bodies of their writes.
void tellBookingResources(Database& database, const ModuleApiClient& api);
/// Changes who or what takes appointments: at once on this till, and on the server with the operation queued
/// in the same commit. The refusal's field: "resource-name" or none. Nothing has changed after it.
std::optional<Refusal> saveBookingResource(Database& database, const ModuleApiClient& api,
                                           BookingResource resource);

}  // namespace zeq

/*
 * Joins the branch's appointments, columns and opening hours to the rest of the till. Other
 * features reach them through the handlers that module() lists, while screens use the accessors
 * and the two save methods. Both saves ask for the permission first and write under the current
 * branch. A change of who is bookable goes through setBookable, which ends in the same
 * saveResource.
 */
#include "app/bookings/bookings_module.h"

#include <algorithm>

#include "app/admin/branch.h"
#include "app/admin/staff_office.h"
#include "app/checkout/checkout.h"
#include "app/core/text.h"
#include "app/sale/sale.h"
#include "app/server/staff_access.h"

namespace zeq {

namespace {

// Compares just what setBookable may change. The colour's case and the order or repetition of
// services don't count: "#ff0000" with services a, b equals "#FF0000" with b, a, a.
bool isSameColumn(const BookingResource& a, const BookingResource& b) {
    const auto sorted = [](QStringList ids) {
        ids.removeDuplicates();
        ids.sort();
        return ids;
    };
    return a.name == b.name && a.color.toUpper() == b.color.toUpper() && a.active == b.active &&
           sorted(a.serviceIds) == sorted(b.serviceIds);
}

}  // namespace

BookingsModule::BookingsModule(Database& database, const Host& host, ModuleApiClient api)
    : database_(database),
      host_(host),
      api_(std::move(api)),
      book_(database, host),
      resources_(database, [this](Database& from) { return readBookingResources(from, branchId()); }),
      hours_(database, [this](Database& from) { return readBookingHours(from, branchId()); }) {
    tellBookingResources(database, api_);
    tellBookingHours(database, api_);
}

TillModule BookingsModule::module() {
    return {.id = u"booking"_s,
            .handlers = {
                answers<BookingResourcesQuery>([this](auto&) -> auto& { return resources_; }),
                answers<VisitPaidQuery>([this](auto& query) {
                    // A visit that the book doesn't find counts as unpaid, and below as one
                    // without a deposit.
                    const auto visit = book_.find(query.appointmentId);
                    return visit && visit->orderId;
                }),
                answers<VisitDepositQuery>([this](auto& query) {
                    const auto visit = book_.find(query.appointmentId);
                    return visit ? visit->deposit : Tugriks();
                }),
                answers<UnpaidVisitsQuery>([this](auto& query) {
                    QStringList names;
                    for (const Appointment& visit : book_.between(query.since, today()))
                        if (visit.canBePaid()) names << visit.customerName;
                    return names;
                }),
                answers<DepositRestQuery>([this](auto& query) { return book_.deposits().rest(query.sale); }),
                writes<SetStaffBookableChange>([this](auto& change) { return setBookable(change); }),
                writes<FinishPaidVisitChange>([this](auto& change) { book_.finishPaid(change.receipt); }),
            }};
}

QString BookingsModule::branchId() const {
    return host_.answer(CurrentBranchQuery{})->id;
}

std::optional<Refusal> BookingsModule::saveResource(BookingResource resource) {
    if (const auto refusal = permissionRefusal(host_, Permission::locationsWrite))
        return Refusal{*refusal, {}};
    // Whatever branch the caller filled in is replaced, so a column can't be saved into another
    // one. The new column that setBookable makes relies on this, as it sets none.
    resource.branchId = branchId();
    return saveBookingResource(database_, api_, std::move(resource));
}

std::optional<Refusal> BookingsModule::saveHours(const WeeklyHours& hours) {
    if (const auto refusal = permissionRefusal(host_, Permission::locationsWrite))
        return Refusal{*refusal, {}};
    return saveBookingHours(database_, api_, branchId(), hours);
}

std::optional<Refusal> BookingsModule::setBookable(const SetStaffBookableChange& change) {
    // A copy, because `known` points into it and has to stay valid while the saves below change
    // the stored columns.
    const std::vector<BookingResource> resources = *resources_;
    const BookingResource* known = columnOf(resources, change.staffId);
    // Two tills may have added them at once: one column stays, or none.
    for (BookingResource each : resources) {
        // With active columns A and B for one person and A as the known one, B is switched off and
        // A stays. When the person is no longer bookable, nothing stays and both are switched off.
        const bool stays = change.bookable && known && each.id == known->id;
        if (each.staffId != change.staffId || !each.active || stays) continue;
        each.active = false;
        if (auto refusal = saveResource(std::move(each))) return refusal;
    }
    if (!change.bookable) return {};
    BookingResource resource =
        known ? *known : BookingResource{.staffId = change.staffId, .sort = nextResourceSort(resources)};
    resource.active = true;
    resource.color = change.color;
    resource.serviceIds = change.serviceIds;
    // A column follows the person's name only while it is empty or still equals the former one.
    // One that was renamed to something else keeps its name.
    const bool isNamedByHand = !resource.name.isEmpty() && resource.name != change.formerName;
    if (!isNamedByHand) resource.name = firstCharacters(change.name.trimmed(), longestResourceName);
    // An unchanged column isn't saved again, so this step then asks for no permission and writes
    // nothing.
    return known && isSameColumn(resource, *known) ? std::nullopt : saveResource(std::move(resource));
}

}  // namespace zeq

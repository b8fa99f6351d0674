/*
 * Answers a front desk's search for members by phone, and its question about one member's visits,
 * from the till's own modules and database. lookUpGuests() picks the question by the shape of the
 * path, loads the recent appointments into a Visits and filters them by member and state. Both
 * answers rest on the same window of days, so their counts agree.
 */
#include "app/preview/preview_guests.h"

#include "app/bookings/appointment_list.h"
#include "app/bookings/bookings.h"
#include "app/core/text.h"
#include "app/members/member_lookup.h"
#include "app/server/device_policy.h"

namespace zeq {

namespace {

// Visits before this window are not counted, neither as done nor as missed.
constexpr int lookBackDays = 60;

class Visits {
  public:
    // Both queries are dereferenced unchecked, here and in lookUpGuests(), so the host needs
    // modules that answer them.
    Visits(const Host& host, Database& database)
        : resources_(*host.answer(BookingResourcesQuery{})),
          appointments_(readAppointments(database, readTillBranch(database).id,
                                         today().addDays(-lookBackDays), today())) {
        // membersWith() takes the front entry as the last visit, which relies on this order.
        std::ranges::reverse(appointments_);
    }

    /// The newest first.
    Json of(const QString& memberId, AppointmentState state) const {
        Json visits = Json::array();
        for (const Appointment& each : appointments_)
            if (each.customerId == memberId && each.state == state) visits.push_back(jsonOf(each));
        return visits;
    }

  private:
    Json jsonOf(const Appointment& appointment) const {
        Json services = Json::array();
        Tugriks amount;
        for (const AppointmentService& service : appointment.services) {
            services.push_back(service.name);
            amount += service.price;
        }
        // A resource that is no longer listed leaves the name empty; the visit still counts.
        const auto resource = std::ranges::find(resources_, appointment.resourceId, &BookingResource::id);
        return {{"appointment_id", appointment.id},
                {"starts_at", isoText(appointment.startsAt)},
                {"state", wireText(appointment.state)},
                {"services", services},
                {"resource_name", resource == resources_.end() ? QString() : resource->name},
                {"amount", moneyJson(amount)}};
    }

    std::vector<BookingResource> resources_;
    std::vector<Appointment> appointments_;
};

Json membersWith(const Members& members, const Visits& visits, const QString& phone) {
    Json found = Json::array();
    for (const MemberProfile& member : members) {
        if (!endsWithDigits(member.phone, phone)) continue;
        const Json done = visits.of(member.id, AppointmentState::done);
        Json entry{{"id", member.id},
                   {"name", member.name},
                   {"phone", member.phone},
                   {"visits", done.size()},
                   {"no_show_count", visits.of(member.id, AppointmentState::noShow).size()}};
        // Without a finished visit the key is left out altogether.
        if (!done.empty()) entry["last_visit"] = done.front();
        found.push_back(std::move(entry));
    }
    return found;
}

}  // namespace

std::optional<Json> lookUpGuests(const Host& host, Database& database, const QString& path,
                                 const QUrlQuery& query) {
    const QStringList parts = path.split(u'/', Qt::SkipEmptyParts);
    // Checked before Visits is built, so other paths cost no reading of appointments.
    if (parts.empty() || parts[0] != u"customer-terminal") return {};
    const Visits visits(host, database);
    if (parts.size() == 1)
        return Json{{"customers", membersWith(*host.answer(MembersQuery{}), visits,
                                              query.queryItemValue(u"phone"_s, QUrl::FullyDecoded))}};
    // "/customer-terminal/42/visits" splits into three parts, with the member's id at 1. An
    // unknown id gets an empty list and a count of 0.
    if (parts.size() != 3 || parts[2] != u"visits") return {};
    const Json done = visits.of(parts[1], AppointmentState::done);
    return Json{{"customer_id", parts[1]}, {"visits", done}, {"visit_count", done.size()}};
}

}  // namespace zeq

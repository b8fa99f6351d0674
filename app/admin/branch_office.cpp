/*
 * Checks each change to a branch, hands it to the writer and then publishes an audit event, so a
 * write that throws leaves no event behind. A missing permission comes back as a refusal from
 * save() and archive(), while setSaleModes() and savePolicies() demand it outright. What a change
 * is judged against is read anew from the mirror each time.
 */
#include "app/admin/branch_office.h"

#include <QTimeZone>
#include <algorithm>

#include "app/admin/audit_event.h"
#include "app/admin/branch_reader.h"
#include "app/admin/sale_modes.h"
#include "app/core/literals.h"
#include "app/core/usual_texts.h"
#include "app/server/staff_access.h"

namespace zeq {

static const Refusal lastOpen{u"Сүүлчийн нээлттэй салбарыг архивлах боломжгүй."_s, {}};

std::optional<Branch> BranchOffice::find(const QString& id) const {
    const auto row = database_.find<MirrorBranchRow>(id);
    return row ? std::optional(branchFromRow(*row)) : std::nullopt;
}

// Asks whether any other branch is active; whether this one is open itself plays no part.
bool BranchOffice::isLastOpen(const QString& id) const {
    const auto isOpen = [&](const Branch& branch) { return branch.active && branch.id != id; };
    return std::ranges::none_of(readBranches(database_), isOpen);
}

std::optional<Refusal> BranchOffice::save(Branch branch) {
    if (const auto refusal = permissionRefusal(host_, Permission::locationsWrite))
        return Refusal{*refusal, {}};
    for (QString* text : {&branch.name, &branch.code, &branch.timezone, &branch.address, &branch.phone})
        *text = text->trimmed();
    if (branch.name.isEmpty()) return Refusal{fillInText, u"branch-name"_s};
    // A known branch whose time zone is unchanged passes even if Qt on this machine doesn't list
    // that zone.
    const auto known = find(branch.id);
    // The server groups the branch's sales by it.
    if ((!known || known->timezone != branch.timezone) &&
        !QTimeZone::isTimeZoneIdAvailable(branch.timezone.toUtf8()))
        return Refusal{u"Ийм цагийн бүс алга. Жишээ нь Asia/Ulaanbaatar."_s, u"branch-timezone"_s};
    // Saving a branch as inactive archives it too, so the rule of archive() holds here as well.
    if (known && !branch.active && isLastOpen(branch.id)) return lastOpen;
    // Whatever modes the caller passed for a known branch are dropped; setSaleModes() changes
    // those.
    if (known) branch.saleModes = known->saleModes;
    writer_.save(branch);
    host_.publish(AuditEvent{{}, known ? u"branch.updated"_s : u"branch.created"_s, branch.name, {}});
    return {};
}

std::optional<Refusal> BranchOffice::archive(const QString& id) {
    if (const auto refusal = permissionRefusal(host_, Permission::locationsWrite))
        return Refusal{*refusal, {}};
    if (isLastOpen(id)) return lastOpen;
    writer_.archive(id);
    // Archiving only clears the active flag, so the row is still there to give its name.
    host_.publish(AuditEvent{{}, u"branch.updated"_s, find(id)->name, {}});
    return {};
}

BranchPeople BranchOffice::peopleOf(const QString& id) const {
    // `rows` is a table with its conditions. The id fills the first placeholder, `more` the rest
    // in order. COUNT(*) gives a row even for no matches, so the value is there to dereference.
    const auto count = [&](const QByteArray& rows, auto... more) {
        return int(*database_.value<qint64>("SELECT COUNT(*) FROM " + rows, id, more...));
    };
    return {.staff = count("mirror_staff WHERE branch_id = ? AND status = 'active'"),
            .expected = count(
                "mirror_appointments WHERE branch_id = ? AND starts_at >= ? AND state = 'booked'", now())};
}

void BranchOffice::setSaleModes(const QString& id, std::vector<SaleMode> modes) {
    requirePermission(host_, Permission::locationsWrite);
    Branch branch = find(id).value();
    // In the order of the enum, which is also how saleModesNamed() reads them back.
    std::ranges::sort(modes);
    branch.saleModes = std::move(modes);
    writer_.save(branch);
    host_.publish(AuditEvent{{},
                             u"branch.sales_channel_set"_s,
                             branch.name,
                             {{u"Бизнесийн төрөл"_s, saleModesLabel(branch.saleModes)}}});
}

void BranchOffice::savePolicies(const BranchPolicies& policies,
                                std::vector<std::pair<QString, QString>> details) {
    requirePermission(host_, Permission::settingsWrite);
    writer_.savePolicies(policies);
    const auto branch = find(policies.branchId);
    host_.publish(AuditEvent{
        {}, u"branch.policies_updated"_s, branch ? branch->name : policies.branchId, std::move(details)});
}

}  // namespace zeq

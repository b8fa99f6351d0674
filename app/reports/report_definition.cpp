/*
 * Puts the reports into one list and works out how far the signed-in person may look beyond this
 * till's branch. Both filtersOf and reportedStorages ask seesEveryBranch, so one permission
 * decides whether other branches can be chosen and whether their storages are listed.
 */
#include "app/reports/report_definition.h"

#include "app/admin/branch.h"
#include "app/core/literals.h"
#include "app/reports/reports_module.h"
#include "app/server/staff_access.h"

namespace zeq {

const std::vector<ReportDefinition>& reportDefinitions() {
    // Built on the first call and then kept, so the returned reference stays valid.
    static const std::vector<ReportDefinition> all{financeReport(), moneyReport(),   taxReport(),
                                                   goodsReport(),   membersReport(), suppliersReport(),
                                                   staffReport(),   branchesReport()};
    return all;
}

QString reportKey(const char16_t* report, const char16_t* slug) {
    return u"report-%1-%2"_s.arg(QStringView(report), QStringView(slug));
}

bool seesEveryBranch(const Host& host) {
    return !permissionRefusal(host, Permission::ordersReadAll);
}

std::vector<Storage> reportedStorages(const Host& host) {
    std::vector<Storage> storages = *host.answer(StoragesQuery{});
    const QString own = host.answer(CurrentBranchQuery{})->id;
    if (!seesEveryBranch(host))
        std::erase_if(storages, [&](const Storage& storage) { return storage.branchId != own; });
    return storages;
}

std::vector<ReportFilter> filtersOf(const ReportsModule& reports, const ReportTabDefinition& tab) {
    const Host& host = reports.host();
    std::vector<ReportFilter> filters;
    const auto& branches = *host.answer(BranchListQuery{});
    // The days don't matter here: the requests are made only to see whether they all cover all
    // branches. Without requests all_of is true, so such a tab gets no branch filter.
    const auto requests =
        tab.requests ? tab.requests({.days = {today(), today()}}) : std::vector<ReportRequest>();
    if (branches.size() > 1 && !reports.isPreview() && seesEveryBranch(host) &&
        !std::ranges::all_of(requests, &ReportRequest::allBranches)) {
        ReportFilter branch{u"branch"_s, u"Салбар"_s, {}, {}, true};
        for (const Branch& each : branches)
            branch.options.push_back({.value = each.id, .label = each.name});
        // In the office nothing is sold.
        const auto& person = *host.answer(SignedInStaffQuery{});
        // An owner's list begins with the entry for all branches; for others it comes second,
        // behind the first branch. Place 1 exists, as there are at least two branches here.
        const int place = person && person->isOwner() ? 0 : 1;
        branch.options.insert(branch.options.begin() + place,
                              {.value = everyBranch, .label = u"Бүх салбар"_s});
        filters.push_back(std::move(branch));
    }
    if (tab.filters) std::ranges::move(tab.filters(host), std::back_inserter(filters));
    return filters;
}

}  // namespace zeq

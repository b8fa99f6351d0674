#include "app/reports/report_definition.h"

#include "app/core/literals.h"

namespace zeq {

const std::vector<ReportDefinition>& reportDefinitions() {
    static const std::vector<ReportDefinition> all{financeReport(), moneyReport(),   taxReport(),
                                                   goodsReport(),   membersReport(), suppliersReport(),
                                                   staffReport(),   branchesReport()};
    return all;
}

QString reportKey(const char16_t* report, const char16_t* slug) {
    return u"report-%1-%2"_s.arg(QStringView(report), QStringView(slug));
}

}  // namespace zeq

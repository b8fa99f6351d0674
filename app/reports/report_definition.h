#pragma once

#include "app/inventory/storage.h"
#include "app/kit/pickers/option_tree.h"
#include "app/reports/report_content.h"

namespace zeq {

class ReportsModule;

/// A choice that narrows a tab down.
struct ReportFilter {
    QString key;
    QString label;
    /// "Бүх салбар"; empty: one of the options is always chosen.
    QString allLabel;
    std::vector<PickerOption> options;
    /// What is chosen holds in all reports.
    bool isShared = false;
};

/// A tab of a report: what it asks for, and what it makes of the answers. All of it is worked out by plain
/// functions.
struct ReportTabDefinition {
    /// Unique within the report.
    QString slug;
    QString title;
    std::vector<ReportRequest> (*requests)(const ReportTab& tab) = nullptr;
    /// The sums of this till that take the place of the answers.
    std::vector<SumTopic> topics = {};
    /// Beside them, what the storages hold.
    bool showsStock = false;
    /// What its rows are made of, where there may be thousands. Given: they are made beside the window, and
    /// of nothing else; there is no host to ask.
    ReportLists (*lists)(const Host& host) = nullptr;
    ReportContent (*content)(const ReportInputs& inputs) = nullptr;
    /// The first answer is enough: what the others would tell stays unknown without them.
    bool needsOnlyFirst = false;
    std::vector<ReportFilter> (*filters)(const Host& host) = nullptr;
    /// Empty: there is no search.
    QString searchHint = {};
    /// Given: the tab is another feature's page, and has nothing of the above.
    QString pageId = {};
};

struct ReportDefinition {
    /// Also the name of its page: "reports.sales".
    QString pageId;
    /// The beginning of all keys: "finance".
    QString id;
    std::vector<ReportTabDefinition> tabs;
};

const std::vector<ReportDefinition>& reportDefinitions();
/// Whether the signed-in person may see what other branches take.
bool seesEveryBranch(const Host& host);
/// Those whose stock the signed-in person may follow: without that right, this till's branch's.
std::vector<Storage> reportedStorages(const Host& host);
/// The value of the filter "branch" for all of them together.
inline const QString everyBranch = QStringLiteral("all");
/// The tab's own, behind the branch where the server answers for one of several: until somebody chooses, this
/// till's, and for an owner all of them.
std::vector<ReportFilter> filtersOf(const ReportsModule& reports, const ReportTabDefinition& tab);

// Each in the file of its name.
ReportDefinition financeReport();
ReportDefinition moneyReport();
ReportDefinition taxReport();
ReportDefinition goodsReport();
ReportDefinition membersReport();
ReportDefinition suppliersReport();
ReportDefinition staffReport();
ReportDefinition branchesReport();

/// "report-finance-overview"
QString reportKey(const char16_t* report, const char16_t* slug);

}  // namespace zeq

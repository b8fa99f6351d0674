/*
 * Defines the report on branches with two tabs: sales compared across branches, and how far each
 * till has sent its records. For each tab one function makes the request and another turns the
 * answer into sections, while the tables come from lists of columns that each compute a cell from
 * a row. The comparison rests wholly on the server's answer and shows a note without it. The tab
 * on tills begins with this till's own state, which is known locally, and adds the table once
 * there is an answer.
 */
#include "app/admin/branch.h"
#include "app/core/day_text.h"
#include "app/core/literals.h"
#include "app/reports/report_definition.h"
#include "app/reports/report_parts.h"
#include "app/sync/sync_messages.h"

namespace zeq {

namespace {

// The branches side by side. Only the server knows them all.

std::vector<ReportRequest> comparisonRequests(const ReportTab& tab) {
    return {{.path = u"consolidation"_s, .days = tab.days, .allBranches = true}};
}

// What one line of the comparison needs, whether for a branch or for the sum of them, so both go
// through the same columns.
struct BranchSales {
    QString name;
    std::optional<qint64> receipts;
    std::optional<Tugriks> sales, returns;
    std::optional<Hundredths> tax;
};

// The name is passed in because the line of totals has no branch to take it from. A tax that the
// server leaves out becomes zero, not an empty value.
BranchSales salesOf(const ReportRow& row, const QString& name) {
    return {name, countOrZero(row, u"orders.completed_count"_s), moneyOrZero(row, u"sales.grand_total"_s),
            moneyOrZero(row, u"sales.returns"_s),
            row.measure(u"sales.tax"_s) ? row.hundredths(u"sales.tax"_s) : Hundredths()};
}

using BranchColumn = CellColumn<BranchSales>;

// The average is worked out from the line's own sales and receipts, also in the line of totals.
// Branches with 100 000 from 1 receipt and 100 000 from 4 give 200 000 over 5, so 40 000, and not
// the mean of their two averages.
const std::vector<BranchColumn> branchColumns{
    {u"Салбар"_s, BranchColumn::text, [](const BranchSales& row) -> ReportCell { return row.name; }},
    {u"Баримт"_s, BranchColumn::number, [](const BranchSales& row) { return countCell(row.receipts); }},
    {u"Борлуулалт"_s, BranchColumn::result, [](const BranchSales& row) { return moneyCell(row.sales); }},
    {u"Дундаж баримт"_s, BranchColumn::money,
     [](const BranchSales& row) { return moneyCell(averageOf(row.sales, row.receipts)); }},
    {u"Буцаалт"_s, BranchColumn::money, [](const BranchSales& row) { return moneyCell(row.returns); }},
    {u"Татвар"_s, BranchColumn::money, [](const BranchSales& row) { return moneyCell(row.tax); }},
};

ReportContent comparison(const ReportInputs& inputs) {
    const ReportAnswer* answer = inputs.answer();
    if (!answer) {
        using enum ReportReading::State;
        // One request is made for this tab, so the first reading tells why there is no answer; no
        // reading at all counts as failed. Only the two states about signing in ask for an owner,
        // and the others point to the connection.
        const auto state = inputs.readings.empty() ? failed : inputs.readings.front().state;
        const bool isAboutSignIn = state == signInNeeded || state == signInEnded;
        return {.sections = {ReportNote{
                    isAboutSignIn ? u"Салбаруудыг харьцуулахад эзэмшигч нэвтэрсэн байх ёстой."_s
                                  : u"Салбаруудыг харьцуулахад сервертэй холбогдсон байх ёстой."_s}}};
    }
    ReportChart chart{
        .key = u"branches-overview-bars"_s, .title = u"Салбар бүрийн борлуулалт"_s, .format = wholeMoneyText};
    std::vector<BranchSales> branches;
    // Every row gets a line in the table, but a bar only if it has a sales figure, so that a
    // missing one isn't drawn as a sale of nothing.
    for (const ReportRow& row : answer->rows) {
        branches.push_back(salesOf(row, scopeNameOf(row)));
        if (const auto sales = row.value(u"sales.grand_total"_s))
            chart.values.push_back({branches.back().name, *sales});
    }
    // The sum is added after the loop and therefore has no bar, which would dwarf those of the
    // branches. It has to be the last line, since endsWithSum tells the table to treat that one as
    // the sum.
    const bool hasSum = !answer->totals.measures.isEmpty();
    if (hasSum) branches.push_back(salesOf(answer->totals, u"Нийт"_s));
    return {.sections = {chart, tableOf({.name = reportKey(u"branches", u"overview") + u"-table"_s,
                                         .emptyText = u"Салбарын мэдээлэл алга."_s,
                                         .endsWithSum = hasSum},
                                        branchColumns, branches)}};
}

// Whether the figures are complete: what each till has sent.

std::vector<ReportFilter> branchFilter(const Host& host) {
    ReportFilter filter{u"branch"_s, u"Салбар"_s, u"Бүх салбар"_s, {}};
    // The options come from the branches known to this till, so the choice can be offered before
    // the server has answered. The id is what goes into the request, the name is only shown.
    for (const Branch& branch : *host.answer(BranchListQuery{}))
        filter.options.push_back({.value = branch.id, .label = branch.name});
    return {filter};
}

std::vector<ReportRequest> tillRequests(const ReportTab& tab) {
    // The request covers all branches even when one is chosen; the choice narrows it through
    // branch_id.
    return {{.path = u"coverage"_s,
             .days = tab.days,
             .query = {{u"branch_id"_s, tab.choices.value(u"branch"_s)}},
             .allBranches = true}};
}

// Read from the till's own sync state, without a request. With 3 records waiting it says that 3
// are pending, with 0 that everything was sent; the time of the last success is added only if
// there has been one.
ReportMetric thisTill(const Host& host) {
    const auto& status = host.answer(SyncSummaryQuery{});
    ReportMetric metric{.id = u"this-till"_s,
                        .label = u"Энэ касс"_s,
                        .value = status->pending
                                     ? QString::number(status->pending) + u" бичлэг хүлээгдэж байна"_s
                                     : u"Бүгд илгээгдсэн"_s,
                        .explanation = u"Илгээгээгүй бичлэг"_s};
    if (status->lastSuccessAt)
        metric.detail = u"Сүүлд илгээсэн: "_s + formatSlashDateTime(*status->lastSuccessAt);
    return metric;
}

using TillColumn = CellColumn<ReportRow>;

// The attribute's name is captured by value, because the column outlives this call in the list
// below. A time that is absent or can't be read gives the fixed text in place of a date.
TillColumn timeColumn(const QString& title, const QString& attribute) {
    return {title, TillColumn::named, [attribute](const ReportRow& row) -> ReportCell {
                const auto time = parseIso(row.attribute(attribute));
                return time ? formatSlashDateTime(*time) : u"Илгээж байгаагүй"_s;
            }};
}

// Only "revoked" marks a till as removed; any other status, an absent one included, shows as
// active.
const std::vector<TillColumn> tillColumns{
    {u"Касс"_s, TillColumn::text,
     [](const ReportRow& row) -> ReportCell { return row.attribute(u"display_name"_s); }},
    timeColumn(u"Сүүлд илгээсэн"_s, u"last_push_at"_s),
    timeColumn(u"Бүгдийг илгээсэн"_s, u"drained_at"_s),
    timeColumn(u"Сүүлд холбогдсон"_s, u"last_seen_at"_s),
    {u"Төлөв"_s, TillColumn::text,
     [](const ReportRow& row) -> ReportCell {
         return row.attribute(u"status"_s) == u"revoked" ? u"Хасагдсан"_s : u"Идэвхтэй"_s;
     }},
};

// Without an answer the content is just this till's figure, with no note about the server, so the
// tab is of use offline too.
ReportContent tills(const ReportInputs& inputs) {
    ReportContent content{.sections = {ReportMetrics{{thisTill(inputs.host)}}}};
    if (const ReportAnswer* answer = inputs.answer()) {
        content.sections.push_back(tableOf(
            {.name = reportKey(u"branches", u"tills") + u"-table"_s, .emptyText = u"Касс бүртгэгдээгүй."_s},
            tillColumns, answer->rows));
    }
    return content;
}

}  // namespace

// The slugs occur again in the table names built by reportKey() above, so a renamed tab has to be
// changed in both places.
ReportDefinition branchesReport() {
    return {
        u"reports.branches"_s,
        u"branches"_s,
        {{.slug = u"overview"_s, .title = u"Тойм"_s, .requests = comparisonRequests, .content = comparison},
         {.slug = u"tills"_s,
          .title = u"Кассууд"_s,
          .requests = tillRequests,
          .content = tills,
          .filters = branchFilter}}};
}

}  // namespace zeq

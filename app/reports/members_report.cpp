/*
 * Defines the members report and fills its tables for purchases, credit and points. Purchases and
 * credit follow one path: a request is built from the tab, and the content function takes the
 * server's answer if there is one, or else the till's own sums. Both sources are turned into the
 * same row type, so one set of columns serves either. Points asks the server for no report and
 * works from the lists that pointsLists gathers. membersReport, at the end, ties these functions
 * to their tabs; the overview tab's functions are declared elsewhere.
 */
#include "app/core/day_text.h"
#include "app/core/literals.h"
#include "app/members/loyalty.h"
#include "app/members/member_tier.h"
#include "app/reports/member_sums.h"
#include "app/reports/report_definition.h"
#include "app/reports/report_parts.h"

namespace zeq {

namespace {

// Stands in the tier column for a member whose tier text is empty, so that the cell isn't blank.
const QString noTier = u"Түвшингүй"_s;

// Shared by purchases and credit, which differ only in the path. The tier comes from the choice
// stored under "tier", the same key that tierFilter gives its filter; renaming one without the
// other would leave tier_id empty whatever was chosen.
ReportRequest membersRequest(const ReportTab& tab, const QString& path) {
    return {.path = path,
            .days = tab.days,
            .query = {
                {u"tier_id"_s, tab.choices.value(u"tier"_s)}, {u"q"_s, tab.search}, {u"limit"_s, u"500"_s}}};
}

// Each option carries the tier's id as its value and the name only as its label. The id is what
// membersRequest later sends as tier_id, so two tiers with the same name still filter apart.
std::vector<ReportFilter> tierFilter(const Host& host) {
    ReportFilter filter{u"tier"_s, u"Түвшин"_s, u"Бүх түвшин"_s, {}};
    for (const MemberTier& tier : *host.answer(MemberTiersQuery{}))
        filter.options.push_back({.value = tier.id, .label = tier.name});
    return {filter};
}

// Reads a server row into the same name, phone and tier that wantedMembers supplies for the till's
// rows, which lets withNames serve both.
MemberName nameOf(const ReportRow& row) {
    return {row.label, row.attribute(u"phone"_s), row.attribute(u"tier"_s)};
}

ReportCell orDash(const QString& text) {
    return text.isEmpty() ? unknownText : text;
}

/// The columns that both tables begin with.
template <class Row>
std::vector<CellColumn<Row>> withNames(std::vector<CellColumn<Row>> more) {
    using Column = CellColumn<Row>;
    std::vector<Column> columns{
        {u"Гишүүн"_s, Column::text, [](const Row& row) -> ReportCell { return row.member.name; }},
        {u"Утас"_s, Column::text, [](const Row& row) { return orDash(row.member.phone); }},
        {u"Түвшин"_s, Column::text,
         [](const Row& row) -> ReportCell { return row.member.tier.isEmpty() ? noTier : row.member.tier; }}};
    std::ranges::move(more, std::back_inserter(columns));
    return columns;
}

// What members bought.

std::vector<ReportRequest> purchaseRequests(const ReportTab& tab) {
    return {membersRequest(tab, u"members"_s)};
}

// One table row from either source. Receipts and total are optional because a server row may lack
// the measure; the till's rows fill both. An empty lastVisit is shown through orDash.
struct MemberPurchases {
    MemberName member;
    std::optional<qint64> receipts;
    std::optional<Tugriks> total;
    QString lastVisit;
};

// Text that doesn't parse as a time is passed on as it came, so an unexpected form from the server
// still shows instead of vanishing. The date is that of the business day, as in tillPurchases.
QString visitText(const QString& text) {
    const auto time = parseIso(text);
    return time ? formatSlashDate(businessDay(*time)) : text;
}

// Keeps the server's order and leaves nobody out: tier and search already went along in the
// request.
std::vector<MemberPurchases> serverPurchases(const ReportAnswer& answer) {
    std::vector<MemberPurchases> purchases;
    for (const ReportRow& row : answer.rows) {
        purchases.push_back({nameOf(row), row.value(u"orders.completed_count"_s),
                             moneyOf(row, u"sales.grand_total"_s),
                             visitText(row.attribute(u"last_visit_at"_s))});
    }
    return purchases;
}

// Joins three results by member id: the sums of buyers, the wanted members and their visits. The
// order is that of buyers.
std::vector<MemberPurchases> tillPurchases(const ReportInputs& inputs) {
    const auto members = wantedMembers(inputs);
    const auto visits = visitsOf(inputs);
    std::vector<MemberPurchases> purchases;
    for (const TillSum& sum : buyers(inputs)) {
        const auto member = members.find(sum.key);
        // A buyer who isn't among the wanted members has no name to show here and gets no row.
        if (member == members.end()) continue;
        const auto visit = visits.find(sum.key);
        purchases.push_back(
            {member->second.second, sum.receipts, wholeTugriks(sum.amount),
             visit == visits.end() ? QString() : formatSlashDate(businessDay(visit->second.lastAt))});
    }
    return purchases;
}

ReportContent purchases(const ReportInputs& inputs) {
    using Column = CellColumn<MemberPurchases>;
    // Built once, on the first call, and reused. The lambdas must therefore capture nothing from
    // `inputs` and read only the row they are given.
    static const auto columns = withNames<MemberPurchases>({
        {u"Баримт"_s, Column::number, [](const MemberPurchases& row) { return countCell(row.receipts); }},
        {u"Дүн"_s, Column::result, [](const MemberPurchases& row) { return moneyCell(row.total); }},
        {u"Сүүлд ирсэн"_s, Column::number, [](const MemberPurchases& row) { return orDash(row.lastVisit); }},
    });
    const ReportAnswer* answer = inputs.answer();
    return {.sections = {tableOf({.name = u"members-purchases"_s,
                                  .emptyText = u"Энэ хугацаанд гишүүн худалдан авалт хийгээгүй."_s},
                                 columns, answer ? serverPurchases(*answer) : tillPurchases(inputs))}};
}

// What members owe.

std::vector<ReportRequest> creditRequests(const ReportTab& tab) {
    return {membersRequest(tab, u"member-credit"_s)};
}

// One row of the credit table. The limit is a finished cell, not an amount, because it may hold
// the words for "unlimited"; the balance stays an amount so that tillCredit can sort by it.
struct MemberCredit {
    MemberName member;
    std::optional<Tugriks> balance;
    ReportCell limit;
    std::optional<Tugriks> charged, repaid;
};

const QString noLimit = u"Хязгааргүй"_s;

std::vector<MemberCredit> serverCredit(const ReportAnswer& answer) {
    std::vector<MemberCredit> credit;
    for (const ReportRow& row : answer.rows) {
        // The flag arrives as text, and only exactly "true" counts. With anything else the
        // loans.limit measure is shown.
        const bool isUnlimited = row.attribute(u"unlimited"_s) == u"true";
        credit.push_back({nameOf(row), moneyOf(row, u"loans.balance"_s),
                          isUnlimited ? ReportCell(noLimit) : moneyCell(moneyOf(row, u"loans.limit"_s)),
                          moneyOf(row, u"loans.charged"_s), moneyOf(row, u"loans.repaid"_s)});
    }
    return credit;
}

// Builds a row for each wanted member who may borrow, owes something or had a change of debt in
// the sums, then puts the largest debts first.
std::vector<MemberCredit> tillCredit(const ReportInputs& inputs) {
    const auto& debts = inputs.lists.debts;
    const auto changes = debtChanges(inputs);
    // Turns a zero into no amount, so that a member without charges or repayments isn't given a
    // figure for them. The balance isn't passed through this: a debt of zero stays a zero.
    const auto orNothing = [](Tugriks amount) {
        return amount.isZero() ? std::nullopt : std::optional(amount);
    };
    std::vector<MemberCredit> credit;
    for (const auto& [id, member] : wantedMembers(inputs)) {
        const auto found = debts.find(id);
        const Tugriks debt = found == debts.end() ? Tugriks() : found->second;
        const auto change = changes.find(id);
        // All three conditions must hold to skip a member. Someone whose loans were switched off
        // but who still owes 5000 stays listed, and so does someone who owes nothing now but has
        // an entry in the changes.
        if (!member.first.loanEnabled && debt.isZero() && change == changes.end()) continue;
        const auto [charged, repaid] =
            change == changes.end() ? std::pair(Tugriks(), Tugriks()) : change->second;
        // Here a limit of zero means no limit, so it must be caught before moneyCell would print
        // it as an amount.
        const Tugriks limit = member.first.creditLimit;
        credit.push_back({member.second, debt, limit.isZero() ? ReportCell(noLimit) : moneyCell(limit),
                          orNothing(charged), orNothing(repaid)});
    }
    // Stable, so members with equal balances keep the order in which wantedMembers gave them. The
    // server's rows aren't sorted here.
    std::ranges::stable_sort(credit, std::greater(), &MemberCredit::balance);
    return credit;
}

ReportContent credit(const ReportInputs& inputs) {
    using Column = CellColumn<MemberCredit>;
    static const auto columns = withNames<MemberCredit>({
        {u"Үлдэгдэл"_s, Column::result, [](const MemberCredit& row) { return moneyCell(row.balance); }},
        {u"Хязгаар"_s, Column::money, [](const MemberCredit& row) { return row.limit; }},
        {u"Өгсөн"_s, Column::money, [](const MemberCredit& row) { return moneyCell(row.charged); }},
        {u"Төлсөн"_s, Column::money, [](const MemberCredit& row) { return moneyCell(row.repaid); }},
    });
    const ReportAnswer* answer = inputs.answer();
    return {.sections = {tableOf({.name = u"members-credit"_s, .emptyText = u"Кредиттэй гишүүн алга."_s},
                                 columns, answer ? serverCredit(*answer) : tillCredit(inputs))}};
}

// Adds the loyalty program and the balances to the usual member lists. points() needs both, and no
// other tab uses this function.
ReportLists pointsLists(const Host& host) {
    ReportLists lists = memberLists(host);
    lists.program = host.answer(LoyaltyProgramQuery{});
    lists.points = host.answer(PointsBalancesQuery{});
    return lists;
}

// The points are kept as a plain number for sorting, beside their worth in money.
struct MemberPoints {
    MemberName member;
    qint64 points = 0;
    Tugriks value;
};

ReportContent points(const ReportInputs& inputs) {
    const auto& program = inputs.lists.program;
    // Without a program there is no value for a point, so a note takes the place of the table. The
    // check must come before `program` is read further down.
    if (!program || program->id.isEmpty())
        return {.sections = {ReportNote{u"Оноо сервертэй холбогдоогүй тул тайлан гарахгүй."_s}}};
    const auto& balances = inputs.lists.points;
    std::vector<MemberPoints> members;
    for (const auto& [id, member] : wantedMembers(inputs)) {
        const auto found = balances.find(id);
        // Only members with an entry among the balances get a row. The worth is points times the
        // value of one point: 250 points at 10 each give 2500.
        if (found != balances.end())
            members.push_back(
                {member.second, found->second, Tugriks(found->second * program->pointValue.value)});
    }
    // Most points first; equal balances keep the order of wantedMembers.
    std::ranges::stable_sort(members, std::greater(), &MemberPoints::points);
    using Column = CellColumn<MemberPoints>;
    static const auto columns = withNames<MemberPoints>({
        {u"Оноо"_s, Column::result, [](const MemberPoints& row) { return countCell(row.points); }},
        {u"Үнэлгээ"_s, Column::money, [](const MemberPoints& row) { return moneyCell(row.value); }},
    });
    return {.sections = {tableOf({.name = u"members-points"_s, .emptyText = u"Оноотой гишүүн алга."_s},
                                 columns, members)}};
}

}  // namespace

// Each tab names its own steps. `topics` lists the sums that the till's version of a tab reads, so
// a content function that starts using another sum needs its topic added here. Points has neither
// requests nor topics, because pointsLists brings all it uses.
ReportDefinition membersReport() {
    const QString search = u"Нэр, утсаар хайх"_s;
    return {u"reports.members"_s,
            u"members"_s,
            {{.slug = u"overview"_s,
              .title = u"Тойм"_s,
              .requests = membersOverviewRequests,
              .topics = {SumTopic::members, SumTopic::visits, SumTopic::cashiers, SumTopic::credit},
              .lists = memberLists,
              .content = membersOverview,
              .needsOnlyFirst = true},
             {.slug = u"purchases"_s,
              .title = u"Худалдан авалт"_s,
              .requests = purchaseRequests,
              .topics = {SumTopic::members, SumTopic::visits},
              .lists = memberLists,
              .content = purchases,
              .filters = tierFilter,
              .searchHint = search},
             {.slug = u"credit"_s,
              .title = u"Кредит"_s,
              .requests = creditRequests,
              .topics = {SumTopic::credit},
              .lists = memberLists,
              .content = credit,
              .filters = tierFilter,
              .searchHint = search},
             {.slug = u"points"_s, .title = u"Оноо"_s, .lists = pointsLists, .content = points}}};
}

}  // namespace zeq

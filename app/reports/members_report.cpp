#include "app/core/day_text.h"
#include "app/core/literals.h"
#include "app/members/member.h"
#include "app/members/member_tier.h"
#include "app/reports/report_definition.h"
#include "app/reports/report_parts.h"

namespace zeq {

namespace {

const QString mostRows = u"500"_s, noTier = u"Түвшингүй"_s;

ReportRequest membersRequest(const ReportTab& tab, const QString& path) {
    return {.path = path,
            .days = tab.days,
            .query = {
                {u"tier_id"_s, tab.choices.value(u"tier"_s)}, {u"q"_s, tab.search}, {u"limit"_s, mostRows}}};
}

std::vector<ReportFilter> tierFilter(const Host& host) {
    ReportFilter filter{u"tier"_s, u"Түвшин"_s, u"Бүх түвшин"_s, {}};
    for (const MemberTier& tier : *host.answer(MemberTiersQuery{}))
        filter.options.push_back({.value = tier.id, .label = tier.name});
    return {filter};
}

/// As tables name a member.
struct MemberName {
    QString name, phone, tier;
};

MemberName nameOf(const ReportRow& row) {
    return {row.label, row.attribute(u"phone"_s), row.attribute(u"tier"_s)};
}

/// The members that the tab asks for, with their tiers' names.
std::map<QString, std::pair<MemberProfile, MemberName>> wantedMembers(const ReportInputs& inputs) {
    std::map<QString, QString> tiers;
    for (const MemberTier& tier : *inputs.host.answer(MemberTiersQuery{}))
        tiers[tier.id] = tier.name;
    const QString wanted = inputs.tab.choices.value(u"tier"_s);
    std::map<QString, std::pair<MemberProfile, MemberName>> members;
    for (const MemberProfile& member : *inputs.host.answer(MembersQuery{})) {
        const QString tier = member.tierId.value_or(QString());
        if ((wanted.isEmpty() || tier == wanted) && inputs.tab.finds({member.name, member.phone}))
            members[member.id] = {member, {member.name, member.phone, tiers[tier]}};
    }
    return members;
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

struct MemberPurchases {
    MemberName member;
    std::optional<qint64> receipts;
    std::optional<Tugriks> total;
    QString lastVisit;
};

QString visitText(const QString& text) {
    const auto time = parseIso(text);
    return time ? formatSlashDate(businessDay(*time)) : text;
}

std::vector<MemberPurchases> serverPurchases(const ReportAnswer& answer) {
    std::vector<MemberPurchases> purchases;
    for (const ReportRow& row : answer.rows) {
        purchases.push_back({nameOf(row), row.value(u"orders.completed_count"_s),
                             moneyOf(row, u"sales.grand_total"_s),
                             visitText(row.attribute(u"last_visit_at"_s))});
    }
    return purchases;
}

std::map<QString, TillSum> visitsOf(const ReportInputs& inputs) {
    std::map<QString, TillSum> visits;
    for (const TillSum& sum : inputs.of(SumTopic::visits))
        visits[sum.key] = sum;
    return visits;
}

/// Who bought most comes first.
std::vector<TillSum> buyers(const ReportInputs& inputs) {
    std::vector<TillSum> buyers = inputs.of(SumTopic::members);
    std::ranges::sort(buyers, [](const TillSum& a, const TillSum& b) {
        return std::pair(b.amount, a.key) < std::pair(a.amount, b.key);
    });
    return buyers;
}

std::vector<MemberPurchases> tillPurchases(const ReportInputs& inputs) {
    const auto members = wantedMembers(inputs);
    const auto visits = visitsOf(inputs);
    std::vector<MemberPurchases> purchases;
    for (const TillSum& sum : buyers(inputs)) {
        const auto member = members.find(sum.key);
        if (member == members.end()) continue;
        purchases.push_back({member->second.second, sum.receipts, tugriksOf(sum.amount),
                             formatSlashDate(businessDay(visits.at(sum.key).lastAt))});
    }
    return purchases;
}

ReportContent purchases(const ReportInputs& inputs) {
    using Column = CellColumn<MemberPurchases>;
    static const auto columns = withNames<MemberPurchases>({
        {u"Баримт"_s, Column::number, [](const MemberPurchases& row) { return countCell(row.receipts); }},
        {u"Дүн"_s, Column::money, [](const MemberPurchases& row) { return moneyCell(row.total); }},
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

struct MemberCredit {
    MemberName member;
    std::optional<Tugriks> balance;
    /// 0: none.
    std::optional<Tugriks> limit;
    std::optional<Tugriks> charged, repaid;
};

std::vector<MemberCredit> serverCredit(const ReportAnswer& answer) {
    std::vector<MemberCredit> credit;
    for (const ReportRow& row : answer.rows) {
        const bool isUnlimited = row.attribute(u"unlimited"_s) == u"true";
        credit.push_back({nameOf(row), moneyOf(row, u"loans.balance"_s),
                          isUnlimited ? Tugriks() : moneyOf(row, u"loans.limit"_s),
                          moneyOf(row, u"loans.charged"_s), moneyOf(row, u"loans.repaid"_s)});
    }
    return credit;
}

/// What changed in a member's debt: by sales, and by repayments.
std::map<QString, std::pair<Tugriks, Tugriks>> debtChanges(const ReportInputs& inputs) {
    std::map<QString, std::pair<Tugriks, Tugriks>> changes;
    for (const TillSum& sum : inputs.of(SumTopic::credit)) {
        if (sum.part == u"sale") changes[sum.key].first += tugriksOf(sum.amount);
        if (sum.part == u"repayment") changes[sum.key].second -= tugriksOf(sum.amount);
    }
    return changes;
}

std::vector<MemberCredit> tillCredit(const ReportInputs& inputs) {
    const auto debts = inputs.host.answer(MemberDebtsQuery{});
    const auto changes = debtChanges(inputs);
    const auto orNothing = [](Tugriks amount) {
        return amount.isZero() ? std::nullopt : std::optional(amount);
    };
    std::vector<MemberCredit> credit;
    for (const auto& [id, member] : wantedMembers(inputs)) {
        const auto debt = debts.find(id);
        const auto change = changes.find(id);
        const bool isKnown = debt != debts.end() || change != changes.end();
        if (!member.first.loanEnabled && !isKnown) continue;
        const auto [charged, repaid] =
            change == changes.end() ? std::pair(Tugriks(), Tugriks()) : change->second;
        credit.push_back({member.second, debt == debts.end() ? Tugriks() : debt->second,
                          member.first.creditLimit, orNothing(charged), orNothing(repaid)});
    }
    std::ranges::stable_sort(credit, std::greater(), &MemberCredit::balance);
    return credit;
}

ReportContent credit(const ReportInputs& inputs) {
    using Column = CellColumn<MemberCredit>;
    static const auto columns = withNames<MemberCredit>({
        {u"Үлдэгдэл"_s, Column::money, [](const MemberCredit& row) { return moneyCell(row.balance); }},
        {u"Хязгаар"_s, Column::money,
         [](const MemberCredit& row) {
             return row.limit == Tugriks() ? ReportCell(u"Хязгааргүй"_s) : moneyCell(row.limit);
         }},
        {u"Өгсөн"_s, Column::money, [](const MemberCredit& row) { return moneyCell(row.charged); }},
        {u"Төлсөн"_s, Column::money, [](const MemberCredit& row) { return moneyCell(row.repaid); }},
    });
    const ReportAnswer* answer = inputs.answer();
    return {.sections = {tableOf({.name = u"members-credit"_s, .emptyText = u"Кредиттэй гишүүн алга."_s},
                                 columns, answer ? serverCredit(*answer) : tillCredit(inputs))}};
}

// The overview.

std::vector<ReportRequest> overviewRequests(const ReportTab& tab) {
    return {{.path = u"members"_s, .days = tab.days, .query = {{u"limit"_s, mostRows}}},
            {.path = u"member-credit"_s, .days = tab.days, .query = {{u"limit"_s, mostRows}}}};
}

struct MembersOverview {
    KnownFigure receipts, sales, everybody, added, returning, charged, repaid;
    std::vector<ChartValue> top;
};

MembersOverview serverOverview(const ReportAnswer& answer, const ReportAnswer* credit) {
    const auto total = [](const ReportAnswer* from, const QString& key) {
        return from ? KnownFigure::ofMeasure(from->totals, key) : KnownFigure();
    };
    MembersOverview overview{.receipts = total(&answer, u"members.receipts"_s),
                             .sales = total(&answer, u"members.sales"_s),
                             .everybody = total(&answer, u"sales.grand_total"_s),
                             .added = total(&answer, u"members.new_count"_s),
                             .returning = total(&answer, u"members.returning_count"_s),
                             .charged = total(credit, u"loans.charged"_s),
                             .repaid = total(credit, u"loans.repaid"_s)};
    for (const ReportRow& row : answer.rows) {
        if (const auto amount = row.value(u"sales.grand_total"_s))
            overview.top.push_back({row.label, *amount});
    }
    return overview;
}

MembersOverview tillOverview(const ReportInputs& inputs) {
    const auto members = wantedMembers(inputs);
    const auto visits = visitsOf(inputs);
    qint64 receipts = 0, sales = 0, everybody = 0, added = 0, charged = 0, repaid = 0;
    MembersOverview overview;
    for (const TillSum& sum : buyers(inputs)) {
        receipts += sum.receipts;
        sales += tugriksOf(sum.amount).value;
        // This till knows nobody from before its first sale.
        added += visits.at(sum.key).firstAt >= startOfDay(inputs.tab.days.start);
        const auto member = members.find(sum.key);
        overview.top.push_back(
            {member == members.end() ? unknownText : member->second.first.name, tugriksOf(sum.amount).value});
    }
    for (const TillSum& sum : inputs.of(SumTopic::cashiers)) {
        if (sum.part.isEmpty()) everybody += tugriksOf(sum.amount).value;
    }
    for (const auto& [id, change] : debtChanges(inputs)) {
        charged += change.first.value;
        repaid += change.second.value;
    }
    overview.receipts = {receipts};
    overview.sales = {sales};
    overview.everybody = {everybody};
    overview.added = {added};
    overview.returning = {qint64(inputs.of(SumTopic::members).size()) - added};
    overview.charged = {charged};
    overview.repaid = {repaid};
    return overview;
}

QString countText(qint64 count) {
    return countCell(count).text;
}

/// The members' part of all sales and how many came again, as figures where they can't be drawn.
std::vector<ReportMetric> undrawnFigures(const MembersOverview& known, bool hasShare, bool hasNew) {
    std::vector<ReportMetric> metrics;
    if (!hasShare) {
        metrics.push_back(
            withFigure({.id = u"members-sales"_s,
                        .label = u"Гишүүдийн худалдан авалт"_s,
                        .explanation = u"Гишүүнтэй баримтуудын дүн: хөнгөлөлтийн дараах, татвартай."_s,
                        .highlighted = true},
                       known.sales, wholeMoneyText));
        metrics.push_back({.id = u"members-share"_s,
                           .label = u"Нийт борлуулалтад эзлэх хувь"_s,
                           .value = unknownText,
                           .explanation = u"Гишүүдийн худалдан авалт ÷ энэ хугацааны бүх борлуулалт."_s,
                           .level = 1});
    }
    if (!hasNew) {
        metrics.push_back(
            withFigure({.id = u"members-new"_s,
                        .label = u"Шинэ худалдан авагч"_s,
                        .explanation = u"Анхны худалдан авалт нь энэ хугацаанд хийгдсэн гишүүн."_s},
                       known.added, countText));
        metrics.push_back(
            withFigure({.id = u"members-returning"_s,
                        .label = u"Давтан худалдан авагч"_s,
                        .explanation = u"Энэ хугацаанаас өмнө ч худалдан авалт хийсэн гишүүн."_s},
                       known.returning, countText));
    }
    return metrics;
}

ReportContent overview(const ReportInputs& inputs) {
    const ReportAnswer* answer = inputs.answer();
    const MembersOverview known = answer ? serverOverview(*answer, inputs.answer(1)) : tillOverview(inputs);
    const bool hasShare = known.sales.value && known.everybody.value;
    const bool hasNew = known.added.value && known.returning.value;
    ReportContent content;
    if (hasShare) {
        const qint64 others = std::max(qint64(0), *known.everybody.value - *known.sales.value);
        content.sections.push_back(
            ReportChart{.key = u"members-overview-share"_s,
                        .title = u"Гишүүний борлуулалтын хувь"_s,
                        .kind = ReportChart::Kind::ring,
                        .format = wholeMoneyText,
                        .values = {{u"Гишүүн"_s, *known.sales.value}, {u"Гишүүн биш"_s, others}}});
    }
    if (hasNew) {
        content.sections.push_back(
            ReportChart{.key = u"members-overview-new-returning"_s,
                        .title = u"Шинэ ба давтан гишүүн"_s,
                        .kind = ReportChart::Kind::ring,
                        .format = countText,
                        .values = {{u"Шинэ"_s, *known.added.value}, {u"Давтан"_s, *known.returning.value}}});
    }
    content.sections.push_back(ReportChart{.key = u"members-overview-top"_s,
                                           .title = u"Хамгийн их худалдан авсан гишүүд"_s,
                                           .format = wholeMoneyText,
                                           .values = known.top});

    ReportMetrics figures{{withFigure({.id = u"members-receipts"_s,
                                       .label = u"Гишүүнтэй баримт"_s,
                                       .explanation = u"Гишүүн холбосон баримтын тоо."_s},
                                      known.receipts, countText)}};
    std::ranges::move(undrawnFigures(known, hasShare, hasNew), std::back_inserter(figures.metrics));
    figures.metrics.push_back(withFigure({.id = u"members-charged"_s,
                                          .label = u"Кредитээр өгсөн"_s,
                                          .explanation = u"Гишүүдийн дэвтэрт бичигдсэн дүн."_s},
                                         known.charged, wholeMoneyText));
    figures.metrics.push_back(withFigure({.id = u"members-repaid"_s,
                                          .label = u"Кредит төлсөн"_s,
                                          .explanation = u"Гишүүдийн дэвтрээс төлөгдсөн дүн."_s},
                                         known.repaid, wholeMoneyText));
    content.sections.push_back(figures);
    return content;
}

ReportContent points(const ReportInputs&) {
    return {.sections = {ReportNote{u"Оноо сервертэй холбогдоогүй тул тайлан гарахгүй."_s}}};
}

}  // namespace

ReportDefinition membersReport() {
    const QString search = u"Нэр, утсаар хайх"_s;
    return {u"reports.members"_s,
            u"members"_s,
            {{.slug = u"overview"_s,
              .title = u"Тойм"_s,
              .requests = overviewRequests,
              .topics = {SumTopic::members, SumTopic::visits, SumTopic::cashiers, SumTopic::credit},
              .content = overview},
             {.slug = u"purchases"_s,
              .title = u"Худалдан авалт"_s,
              .requests = purchaseRequests,
              .topics = {SumTopic::members, SumTopic::visits},
              .content = purchases,
              .filters = tierFilter,
              .searchHint = search},
             {.slug = u"credit"_s,
              .title = u"Кредит"_s,
              .requests = creditRequests,
              .topics = {SumTopic::credit},
              .content = credit,
              .filters = tierFilter,
              .searchHint = search},
             {.slug = u"points"_s, .title = u"Оноо"_s, .content = points}}};
}

}  // namespace zeq

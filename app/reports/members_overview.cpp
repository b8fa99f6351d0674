/*
 * Builds the members' overview: rings for the members' part of sales and for new against returning
 * buyers, a chart of top buyers and a set of figures. Server answers and till sums are both
 * brought into MembersOverview, whose figures can be known or not. membersOverview draws a ring if
 * both of its values are known; if not, undrawnFigures tells the same as plain figures. Answers
 * are read in the order of the requests, members first and credit second.
 */
#include "app/core/literals.h"
#include "app/reports/member_sums.h"
#include "app/reports/report_parts.h"

namespace zeq {

namespace {

struct MembersOverview {
    // A figure that isn't filled in stays unknown, which differs from 0: a known 0 still counts as
    // known when the rings are chosen.
    KnownFigure receipts, sales, everybody, added, returning, charged, repaid;
    std::vector<ChartValue> top;
};

// credit is null when that answer isn't there; its two figures are then unknown and the others are
// unaffected.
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

// The member list is used for names alone. A buyer who isn't in it still counts in each sum and
// appears as unknownText, so the tab's tier and search don't change the figures. buyers comes
// sorted, so top has the largest amounts first.
MembersOverview tillOverview(const ReportInputs& inputs) {
    const auto members = wantedMembers(inputs);
    const auto visits = visitsOf(inputs);
    qint64 receipts = 0, sales = 0, everybody = 0, added = 0, charged = 0, repaid = 0;
    MembersOverview overview;
    for (const TillSum& sum : buyers(inputs)) {
        receipts += sum.receipts;
        sales += wholeTugriks(sum.amount).value;
        // This till knows nobody from before its first sale.
        const auto visit = visits.find(sum.key);
        // True adds 1: a buyer whose first visit falls on or after the start of the period is new.
        // One without a visit entry isn't, and so ends up among the returning ones below.
        added += visit != visits.end() && visit->second.firstAt >= startOfDay(inputs.tab.days.start);
        const auto member = members.find(sum.key);
        overview.top.push_back({member == members.end() ? unknownText : member->second.first.name,
                                wholeTugriks(sum.amount).value});
    }
    for (const TillSum& sum : inputs.of(SumTopic::cashiers)) {
        if (sum.part.isEmpty()) everybody += wholeTugriks(sum.amount).value;
    }
    for (const auto& [id, change] : debtChanges(inputs)) {
        charged += change.first.value;
        repaid += change.second.value;
    }
    overview.receipts = {receipts};
    overview.sales = {sales};
    overview.everybody = {everybody};
    overview.added = {added};
    // Whoever bought and isn't new is returning: 12 buyers with 5 new ones give 7. This relies on
    // the topic having one sum for each member.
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
    // The flags are those that membersOverview draws the rings by, so each fact shows once, as a
    // ring or as figures. The share is written as unknown outright, since it can't be worked out
    // with either side missing, though the members' sales may still be known.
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

}  // namespace

std::vector<ReportRequest> membersOverviewRequests(const ReportTab& tab) {
    return {{.path = u"members"_s, .days = tab.days, .query = {{u"limit"_s, u"500"_s}}},
            {.path = u"member-credit"_s, .days = tab.days, .query = {{u"limit"_s, u"500"_s}}}};
}

ReportContent membersOverview(const ReportInputs& inputs) {
    const ReportAnswer* answer = inputs.answer();
    const MembersOverview known = answer ? serverOverview(*answer, inputs.answer(1)) : tillOverview(inputs);
    // Asks whether the values are there, not whether they are above zero.
    const bool hasShare = known.sales.value && known.everybody.value;
    const bool hasNew = known.added.value && known.returning.value;
    ReportContent content;
    if (hasShare) {
        // What the others bought: 1,000,000 in all with 350,000 by members leaves 650,000. If the
        // members' sales exceed the whole, this gives 0, so that the ring gets no negative part.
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
    // Added in any case, even with no buyers to show.
    content.sections.push_back(ReportChart{.key = u"members-overview-top"_s,
                                           .title = u"Хамгийн их худалдан авсан гишүүд"_s,
                                           .format = wholeMoneyText,
                                           .values = known.top});

    ReportMetrics figures{{withFigure({.id = u"members-receipts"_s,
                                       .label = u"Гишүүнтэй баримт"_s,
                                       .explanation = u"Гишүүн холбосон баримтын тоо."_s},
                                      known.receipts, countText)}};
    // Goes between the receipts and the two credit figures, so their order holds whether or not
    // there is something to add.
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

}  // namespace zeq

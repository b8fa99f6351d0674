/*
 * Builds the money report: what came in by each payment method, and how the till's days were
 * closed. Payments takes the server's answer or the till's payment sums, brings either to
 * MethodTotals, and draws a table, a net headline and a chart of shares from them. Closes asks the
 * host for the closed days and sets the chosen one beside the table as a statement. The attempts
 * tab has no content here and only names another page.
 */
#include "app/core/day_text.h"
#include "app/core/text.h"
#include "app/drawer/drawer.h"
#include "app/reports/report_definition.h"
#include "app/reports/report_parts.h"

namespace zeq {

namespace {

/// What came in one way, and what went back; none: the server doesn't tell.
struct MethodTotals {
    QString name;
    // Counts only what came in when the till does the counting; refunds don't add to it.
    std::optional<qint64> count;
    std::optional<Tugriks> paid, refunded;

    // Known only when both sides are. One missing side makes the net unknown, since treating it as
    // zero would show a wrong sum as a fact.
    std::optional<Tugriks> net() const {
        return paid && refunded ? std::optional(*paid - *refunded) : std::nullopt;
    }
};

std::vector<ReportRequest> paymentRequests(const ReportTab& tab) {
    return {{.path = u"tenders"_s, .days = tab.days}};
}

// Rows without a method id are left out along with the unpaid ones. The amounts may be missing,
// and the rows keep the server's order.
std::vector<MethodTotals> serverMethods(const ReportAnswer& answer) {
    std::vector<MethodTotals> methods;
    for (const ReportRow& row : answer.rows) {
        // What members owe is no payment yet.
        if (row.attribute(u"method_id"_s).isEmpty() || row.attribute(u"kind"_s) == u"on_account") continue;
        methods.push_back({row.attribute(u"display_name"_s), row.value(u"attempts"_s),
                           moneyOf(row, u"tenders.confirmed"_s), moneyOf(row, u"refunds.confirmed"_s)});
    }
    return methods;
}

// Folds the sums, which come separately for payments and refunds, into one entry per method name.
// Three payments of 50000 in all and a refund of 10000 in cash become one row: count 3, paid
// 50000, refunded 10000, net 40000.
std::vector<MethodTotals> tillMethods(const std::vector<TillSum>& payments) {
    std::map<QString, MethodTotals> byName;
    for (const TillSum& sum : payments) {
        // A new entry starts with zeros, not with empty optionals. The additions below and the
        // zero check further down dereference these fields without asking, and rely on that.
        MethodTotals& method =
            byName.try_emplace(sum.key, MethodTotals{sum.key, 0, Tugriks(), Tugriks()}).first->second;
        // An empty part marks money that came in; any other part is counted as money given back.
        if (sum.part.isEmpty()) {
            *method.count += sum.lines;
            *method.paid += wholeTugriks(sum.amount);
        } else {
            *method.refunded += wholeTugriks(sum.amount);
        }
    }
    std::vector<MethodTotals> methods;
    for (const auto& [name, method] : byName) {
        // A method is dropped only when both amounts are zero. One with nothing but refunds stays,
        // or its loss would be missing from the net.
        if (!method.paid->isZero() || !method.refunded->isZero()) methods.push_back(method);
    }
    // Largest income first. The map hands the methods over by name and the sort is stable, so
    // equal amounts stay in order of name.
    std::ranges::stable_sort(methods, std::greater(), &MethodTotals::paid);
    return methods;
}

using MethodColumn = CellColumn<MethodTotals>;

// One set of columns for both sources. The net column has no aggregate, unlike the count and the
// two amounts before it.
const std::vector<MethodColumn> methodColumns{
    {u"Хэлбэр"_s, MethodColumn::text, [](const MethodTotals& row) -> ReportCell { return row.name; }},
    {u"Тоо"_s, MethodColumn::number, [](const MethodTotals& row) { return countCell(row.count); },
     ColumnAggregate::sum},
    {u"Орсон"_s, MethodColumn::money, [](const MethodTotals& row) { return moneyCell(row.paid); },
     ColumnAggregate::sum},
    {u"Буцаасан"_s, MethodColumn::money,
     [](const MethodTotals& row) {
         // Refunds are stored as positive amounts and turned negative only for display. Zero and
         // unknown both show the same placeholder.
         return row.refunded && !row.refunded->isZero() ? moneyCell(-*row.refunded) : ReportCell(unknownText);
     },
     ColumnAggregate::sum},
    {u"Цэвэр"_s, MethodColumn::money, [](const MethodTotals& row) { return moneyCell(row.net()); }},
};

// Adds up the net of all methods for the headline, and gathers the positive ones for the chart.
ReportContent payments(const ReportInputs& inputs) {
    const ReportAnswer* answer = inputs.answer();
    const auto methods = answer ? serverMethods(*answer) : tillMethods(inputs.of(SumTopic::payments));
    std::optional<Tugriks> net = Tugriks();
    // Where more went back than came, nothing has a share.
    qint64 came = 0;
    ReportChart shares{.key = u"money-methods"_s, .title = u"Эзлэх хувь"_s};
    for (const MethodTotals& method : methods) {
        // Once one method's net is unknown, the sum becomes null and stays so: a total that leaves
        // out a method would mislead.
        net = net && method.net() ? std::optional(*net + *method.net()) : std::nullopt;
        // An unknown net compares as less than any amount, so this skips it together with zero and
        // negative ones. After it, net() can be dereferenced.
        if (!(method.net() > Tugriks())) continue;
        shares.values.push_back({method.name, method.net()->value});
        came += method.net()->value;
    }
    // The whole is the sum of the positive nets, not the headline's net. With cash at 80 and card
    // at -30 the headline says 50, but cash is measured against 80 and can't exceed the whole.
    if (net) shares.whole = came;
    // The whole is captured by value, so it must be set before this line; a later change wouldn't
    // reach the texts.
    shares.format = [whole = shares.whole](qint64 value) { return roundedShareText(value, whole); };
    return {
        .sections = {tableOf({.name = reportKey(u"money", u"payments") + u"-table"_s,
                              .emptyText = u"Энэ хугацаанд төлбөр алга."_s},
                             methodColumns, methods)},
        .side = {{ReportHeadline{
                     .key = u"statement-net"_s, .title = u"Цэвэр орсон мөнгө"_s, .value = moneyText(net)}},
                 {shares, ReportSide::hidden}}};
}

// The closed days of this till.

Tugriks gapOf(const ClosedDaySummary& day) {
    return day.counted - day.expected;
}

// Too little money is a problem, too much only calls for care, and an exact count has no tone.
Tone gapTone(Tugriks gap) {
    if (gap.isZero()) return Tone::none;
    return gap < Tugriks() ? Tone::problem : Tone::care;
}

// Without a known opening time only the closing time is given, with no dash before it.
QString openHours(const ClosedDaySummary& day) {
    const QString closed = clockText(day.closedAt);
    return day.openedAt ? clockText(*day.openedAt) + u" – "_s + closed : closed;
}

// Lays out one closed day, from the opening cash to the difference. The expected amount is taken
// from the summary and isn't added up again from the lines above it.
ReportStatement statementOf(const ClosedDaySummary& day) {
    const Tugriks gap = gapOf(day);
    ReportStatement statement{.key = u"day-close-card"_s,
                              .title = formatSlashDate(day.businessDate),
                              .subtitle = openHours(day),
                              .linesTitle = u"Төлбөрөөр"_s};
    if (!day.closedBy.isEmpty()) statement.subtitle += u" · "_s + day.closedBy;
    if (!gap.isZero()) {
        const bool isShort = gap < Tugriks();
        // The word already says which way the count is off, so the amount is made positive: a gap
        // of -5000 reads as short by 5000. An exact count gets no badge.
        statement.badge = {
            (isShort ? u"Дутуу "_s : u"Илүү "_s) + formatMoney(isShort ? -gap : gap), {}, gapTone(gap)};
    }
    statement.lines = {{u"Эхний бэлэн"_s, formatMoney(day.openingCash)},
                       {u"Бэлэн орлого"_s, formatMoney(day.netCash)},
                       {u"Оруулсан"_s, formatMoney(day.cashIn)},
                       {u"Гаргасан"_s, formatMoney(-day.cashOut)},
                       {u"Кассанд байх ёстой"_s, formatMoney(day.expected)},
                       {u"Тоолсон"_s, formatMoney(day.counted)},
                       {u"Зөрүү"_s, changeText(gap), gapTone(gap)}};
    for (const ClosedDaySummary::Tender& tender : day.tenders)
        statement.moreLines.push_back({tender.label, formatMoney(tender.amount)});
    return statement;
}

using DayColumn = CellColumn<ClosedDaySummary>;

const std::vector<DayColumn> dayColumns{
    {u"Өдөр"_s, DayColumn::text,
     [](const ClosedDaySummary& day) -> ReportCell { return formatSlashDate(day.businessDate); }},
    {u"Хаасан"_s, DayColumn::named,
     [](const ClosedDaySummary& day) -> ReportCell {
         return day.closedBy.isEmpty() ? unknownText : day.closedBy;
     }},
    {u"Нээсэн цаг"_s, DayColumn::named,
     [](const ClosedDaySummary& day) -> ReportCell {
         return day.openedAt ? clockText(*day.openedAt) : unknownText;
     },
     ColumnAggregate::empty, 2},
    {u"Хаасан цаг"_s, DayColumn::named,
     [](const ClosedDaySummary& day) -> ReportCell { return clockText(day.closedAt); },
     ColumnAggregate::empty, 1},
    {u"Борлуулалт, буцаалт хасаагүй"_s, DayColumn::money,
     [](const ClosedDaySummary& day) { return moneyCell(day.totalSales); }},
    {u"Зөрүү"_s, DayColumn::money,
     [](const ClosedDaySummary& day) {
         const Tugriks gap = gapOf(day);
         return ReportCell(changeText(gap), double(gap.value), gapTone(gap));
     }},
};

// Reads the closed days from the host and never looks at inputs.answer(), so this tab shows the
// same with or without a server's answer.
ReportContent closes(const ReportInputs& inputs) {
    const std::vector<ClosedDaySummary> days = inputs.host.answer(ClosedDaysQuery{{}, inputs.tab.days});
    ReportTable table{.name = reportKey(u"money", u"closes") + u"-table"_s,
                      .emptyText = u"Хаасан өдөр алга"_s};
    // Keys are added in the order of `days`, the same list that gives the table its rows below, so
    // each key belongs to the row at its place.
    for (const ClosedDaySummary& day : days)
        table.keys.push_back(day.id);
    // Starts with the placeholder and no day to print; both remain when no day was closed.
    ReportHeadline net{.key = u"day-close-net"_s,
                       .title = u"Цэвэр борлуулалт"_s,
                       .value = unknownText,
                       .printsDay = QString()};
    ReportContent content;
    if (!days.empty()) {
        // The choice is stored as the id of a day. If it names none in this range, as after a
        // change of dates, the first day is taken; the check for an empty list makes that
        // possible.
        auto chosen = std::ranges::find(days, inputs.tab.choices.value(u"close"_s), &ClosedDaySummary::id);
        if (chosen == days.end()) chosen = days.begin();
        table.chosen = chosen->id;
        // The headline takes refunds off, while the table's sales column doesn't: 900000 sold and
        // 50000 returned show as 850000 here and 900000 there.
        net.value = formatMoney(chosen->totalSales - chosen->refunds);
        net.lines = {{u"Нийт борлуулалт"_s, formatMoney(chosen->totalSales)},
                     {u"Буцаалт"_s, formatMoney(-chosen->refunds)}};
        net.printsDay = chosen->id;
        content.side.push_back({statementOf(*chosen)});
    }
    // Put in front because the statement may already be there. It is added even with no days, so
    // the side is never empty.
    content.side.insert(content.side.begin(), {net});
    content.sections = {tableOf(std::move(table), dayColumns, days)};
    return content;
}

}  // namespace

// Only payments names requests and topics. Closes gets its data inside its content function, and
// attempts leads to a page by its id.
ReportDefinition moneyReport() {
    return {u"reports.money"_s,
            u"money"_s,
            {{.slug = u"payments"_s,
              .title = u"Төлбөрөөр"_s,
              .requests = paymentRequests,
              .topics = {SumTopic::payments},
              .content = payments},
             {.slug = u"attempts"_s, .title = u"Төлбөр"_s, .pageId = u"payments.payments"_s},
             {.slug = u"closes"_s, .title = u"Өдрийн хаалт"_s, .content = closes}}};
}

}  // namespace zeq

/*
 * Builds the finance report: an overview of sales and a table of discounts, each taken from the
 * server's answer when there is one and otherwise from the till's sums. A tab names its requests
 * and topics, and its content function reads the answers by their place among those requests. Both
 * sources are first brought into one shape, FinanceStatement or GivenDiscount, so the layout
 * doesn't care where the figures came from. In the statement a missing measure stays none, which
 * keeps unknown apart from zero.
 */
#include "app/core/day_text.h"
#include "app/core/literals.h"
#include "app/core/search_text.h"
#include "app/reports/report_definition.h"
#include "app/reports/report_parts.h"

namespace zeq {

namespace {

// The overview: how the list prices became what the shop has earned.

ReportRequest salesBy(const ReportTab& tab, const QString& bucket) {
    return {.path = u"sales"_s, .days = tab.days, .query = {{u"bucket"_s, bucket}}};
}

// The order is a contract with the readers: overview takes the totals from answer(), salesByDay
// the days from answer(1) and salesByHour the hours from answer(2).
std::vector<ReportRequest> overviewRequests(const ReportTab& tab) {
    return {salesBy(tab, u"total"_s), salesBy(tab, u"day"_s), salesBy(tab, u"hour"_s)};
}

/// None: the server doesn't tell.
struct FinanceStatement {
    // Filled by position in serverStatement and tillStatement, so a field that is added or moved
    // here has to be matched in both.
    std::optional<qint64> receipts;
    std::optional<Tugriks> sales, listGross, discounts, taxOnTop, returns, net;
};

// An answer without rows is taken as a period without sales, so all the figures are a known zero.
// If there is a row, a measure that it lacks is shown as unknown and not as 0.
FinanceStatement serverStatement(const ReportAnswer& answer) {
    if (answer.rows.empty()) return {0, Tugriks(), Tugriks(), Tugriks(), Tugriks(), Tugriks(), Tugriks()};
    const ReportRow& row = answer.rows.front();
    return {row.value(u"orders.completed_count"_s),    moneyOf(row, u"sales.grand_total"_s),
            moneyOf(row, u"sales.list_gross"_s),       moneyOf(row, u"sales.discounts"_s),
            moneyOf(row, u"sales.tax_on_top"_s),       moneyOf(row, u"sales.returns"_s),
            moneyOf(row, u"sales.net_after_returns"_s)};
}

// A sum with a non-empty part holds returned money: it goes to returns alone and its receipts
// aren't counted. The others build up sales, gross and discounts.
FinanceStatement tillStatement(const std::vector<TillSum>& cashiers) {
    qint64 receipts = 0;
    Tugriks sales, gross, discounts, returns;
    for (const TillSum& sum : cashiers) {
        if (!sum.part.isEmpty()) {
            returns += wholeTugriks(sum.amount);
            continue;
        }
        receipts += sum.receipts;
        sales += wholeTugriks(sum.amount);
        gross += wholeTugriks(sum.gross);
        discounts += wholeTugriks(sum.discount);
    }
    // Tax on top isn't read from the sums but worked out as what was paid beyond the discounted
    // list price. With a gross of 10,000, discounts of 1,000 and sales of 9,900 it is 9,900 +
    // 1,000 - 10,000 = 900. The max keeps a negative difference from showing as a negative tax.
    return {receipts, sales,          gross, discounts, std::max(Tugriks(), sales + discounts - gross),
            returns,  sales - returns};
}

QString lessText(std::optional<Tugriks> amount) {
    return moneyText(amount ? std::optional(-*amount) : std::nullopt);
}

ReportHeadline netSales(const FinanceStatement& statement) {
    ReportHeadline headline{.key = u"statement-net-income"_s,
                            .title = u"Цэвэр борлуулалт"_s,
                            .value = moneyText(statement.net),
                            .lines = {{u"Нийт үнэ"_s, moneyText(statement.listGross)},
                                      {u"Хөнгөлөлт"_s, lessText(statement.discounts)}}};
    // Comparing an optional with zero is true for none as well. So a known zero gets no line,
    // another known amount gets one with a plus, and an unknown one gets a line without a sign.
    if (statement.taxOnTop != Tugriks()) {
        const QString sign = statement.taxOnTop ? u"+"_s : QString();
        headline.lines.push_back({u"Нэмж тооцсон татвар"_s, sign + moneyText(statement.taxOnTop)});
    }
    headline.lines.push_back({u"Буцаалт"_s, lessText(statement.returns)});
    return headline;
}

/// Each less what came back on that day, as the sum above them.
std::vector<ColumnChartBar> salesByDay(const ReportInputs& inputs) {
    // Keyed by date, so that several rows or cashiers of one day fall into one bar and the bars
    // come out in date order. A day without sums gets no bar.
    std::map<QDate, qint64> days;
    if (const ReportAnswer* answer = inputs.answer(1)) {
        for (const ReportRow& row : answer->rows) {
            if (!row.periodStart) continue;
            days[businessDay(*row.periodStart)] +=
                row.value(u"sales.grand_total"_s).value_or(0) - row.value(u"sales.returns"_s).value_or(0);
        }
    } else {
        for (const TillSum& sum : inputs.of(SumTopic::cashiers)) {
            const qint64 amount = wholeTugriks(sum.amount).value;
            days[sum.day] += sum.part.isEmpty() ? amount : -amount;
        }
    }
    std::vector<ColumnChartBar> bars;
    for (const auto& [day, amount] : days)
        bars.push_back({day.toString(u"MM/dd"_s), formatSlashDate(day), {amount}});
    return bars;
}

/// From the first hour with sales to the last; all of the day without any.
std::vector<ColumnChartBar> salesByHour(const ReportInputs& inputs) {
    std::array<qint64, 24> hours{};
    if (const ReportAnswer* answer = inputs.answer(2)) {
        for (const ReportRow& row : answer->rows) {
            if (row.periodStart)
                hours[size_t(minuteOfDay(*row.periodStart) / 60)] +=
                    row.value(u"sales.grand_total"_s).value_or(0);
        }
    } else {
        // The key is the hour as text; at() throws for a number outside 0 to 23, where [] would
        // write past the array.
        for (const TillSum& sum : inputs.of(SumTopic::hours))
            hours.at(size_t(sum.key.toInt())) += wholeTugriks(sum.amount).value;
    }
    const auto isBusy = [](qint64 amount) { return amount > 0; };
    auto first = std::ranges::find_if(hours, isBusy);
    // Searching backwards and taking base() gives the place just after the last busy hour. With
    // sales at 9 and 17 the range runs from 9 up to but not including 18: nine bars, with the
    // quiet hours between them kept.
    auto end = std::find_if(hours.rbegin(), hours.rend(), isBusy).base();
    // With no busy hour, first stands at the end and end at the beginning, and the loop below
    // would run off the array.
    if (first == hours.end()) {
        first = hours.begin();
        end = hours.end();
    }
    std::vector<ColumnChartBar> bars;
    for (auto hour = first; hour != end; ++hour) {
        const QString label = u"%1:00"_s.arg(hour - hours.begin(), 2, 10, QChar(u'0'));
        bars.push_back({label, label, {*hour}});
    }
    return bars;
}

// The statement and both charts each choose their source by their own answer. The average receipt
// is taken from sales before returns: with 100,000 sold on 4 receipts and 20,000 returned, it is
// the average of 100,000 and not of 80,000.
ReportContent overview(const ReportInputs& inputs) {
    const ReportAnswer* answer = inputs.answer();
    const FinanceStatement statement =
        answer ? serverStatement(*answer) : tillStatement(inputs.of(SumTopic::cashiers));
    const auto receipts = statement.receipts;
    ReportContent content{
        .sections = {netSales(statement),
                     ReportStrip{u"finance-overview-figures"_s,
                                 {{u"Баримт"_s, countCell(receipts).text, KitIconName::receipt},
                                  {u"Дундаж баримт"_s, moneyText(averageOf(statement.sales, receipts)),
                                   KitIconName::tag}}}}};
    // The one column of a single day would say what the headline says.
    if (inputs.tab.days.start != inputs.tab.days.end) {
        content.sections.push_back(ReportChart{.key = u"finance-overview-trend"_s,
                                               .title = u"Өдрөөр"_s,
                                               .kind = ReportChart::Kind::columns,
                                               .format = wholeMoneyText,
                                               .columns = salesByDay(inputs)});
    }
    content.sections.push_back(ReportChart{.key = u"finance-overview-hours"_s,
                                           .title = u"Цагаар, буцаалт хасаагүй"_s,
                                           .kind = ReportChart::Kind::columns,
                                           .format = wholeMoneyText,
                                           .columns = salesByHour(inputs)});
    return content;
}

// Discounts, by rule and by hand.

std::vector<ReportFilter> taxFilter(const Host&) {
    // The option values go to the server and are also compared with a sum's part in tillDiscounts,
    // so their spelling has to match in both places.
    return {
        {u"tax"_s,
         u"Татвар"_s,
         u"Татвартай, татваргүй"_s,
         {{.value = u"taxed"_s, .label = u"Татвартай"_s}, {.value = u"untaxed"_s, .label = u"Татваргүй"_s}}}};
}

std::vector<ReportRequest> discountRequests(const ReportTab& tab) {
    return {{.path = u"discounts"_s,
             .days = tab.days,
             .query = {{u"tax"_s, tab.choices.value(u"tax"_s)}, {u"q"_s, tab.search}}}};
}

struct GivenDiscount {
    QString name;
    std::optional<qint64> lines, receipts;
    std::optional<Tugriks> amount;
};

std::vector<GivenDiscount> serverDiscounts(const ReportAnswer& answer) {
    std::vector<GivenDiscount> discounts;
    for (const ReportRow& row : answer.rows) {
        const bool isCombined = row.attribute(u"combined"_s) == u"true";
        discounts.push_back({isCombined ? row.label + u" · хамт хэрэглэсэн"_s : row.label,
                             countOrZero(row, u"discounts.line_count"_s),
                             countOrZero(row, u"discounts.receipt_count"_s),
                             moneyOrZero(row, u"discounts.amount"_s)});
    }
    return discounts;
}

std::vector<GivenDiscount> tillDiscounts(const ReportInputs& inputs) {
    std::vector<GivenDiscount> discounts;
    for (const TillSum& sum : inputs.of(SumTopic::discounts)) {
        // An empty key marks a discount given by hand. It gets its fixed name before the search,
        // so that searching for that name finds it.
        const QString name = sum.key.isEmpty() ? u"Гараар өгсөн хөнгөлөлт"_s : sum.name;
        // With no tax choice the wanted value is empty, which picks the sums with an empty part;
        // taxed and untaxed sums aren't added up here.
        if (sum.part == inputs.tab.choices.value(u"tax"_s) && inputs.tab.finds({name}))
            discounts.push_back({name, sum.lines, sum.receipts, wholeTugriks(sum.amount)});
    }
    std::ranges::sort(discounts, [](const GivenDiscount& a, const GivenDiscount& b) {
        return a.amount == b.amount ? nameIsBefore(a.name, b.name) : a.amount > b.amount;
    });
    return discounts;
}

using DiscountColumn = CellColumn<GivenDiscount>;

const std::vector<DiscountColumn> discountColumns{
    {u"Хөнгөлөлт"_s, DiscountColumn::text, [](const GivenDiscount& row) -> ReportCell { return row.name; }},
    {u"Мөр"_s, DiscountColumn::number, [](const GivenDiscount& row) { return countCell(row.lines); }},
    {u"Баримт"_s, DiscountColumn::number, [](const GivenDiscount& row) { return countCell(row.receipts); }},
    {u"Дүн"_s, DiscountColumn::money, [](const GivenDiscount& row) { return moneyCell(row.amount); }},
};

ReportContent discounts(const ReportInputs& inputs) {
    const ReportAnswer* answer = inputs.answer();
    return {
        .sections = {tableOf({.name = reportKey(u"finance", u"discounts") + u"-table"_s,
                              .emptyText = u"Энэ хугацаанд хөнгөлөлт алга."_s},
                             discountColumns, answer ? serverDiscounts(*answer) : tillDiscounts(inputs))}};
}

}  // namespace

// A tab's topics are those that its content reads with inputs.of, so a topic newly used there
// belongs in this list too. The receipts tab has no requests or content and just names a page by
// its id.
ReportDefinition financeReport() {
    return {u"reports.sales"_s,
            u"finance"_s,
            {{.slug = u"overview"_s,
              .title = u"Тойм"_s,
              .requests = overviewRequests,
              .topics = {SumTopic::cashiers, SumTopic::hours},
              .content = overview},
             {.slug = u"receipts"_s, .title = u"Баримт"_s, .pageId = u"orders.receipts"_s},
             {.slug = u"discounts"_s,
              .title = u"Хөнгөлөлт"_s,
              .requests = discountRequests,
              .topics = {SumTopic::discounts},
              .content = discounts,
              .filters = taxFilter,
              .searchHint = u"Хөнгөлөлтөөр хайх"_s}}};
}

}  // namespace zeq

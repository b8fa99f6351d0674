/*
 * Makes the staff report's two tabs: sales by cashier, and the days on which cashiers sold. Each
 * tab takes the server's answer if there is one and this till's own sums otherwise, and brings
 * both into one row type, CashierSales or WorkDay, so that the columns needn't know the source.
 * The side panel of both tabs comes from shares, which is fed by cashierSales. A search narrows
 * the tables only; the side panel goes on counting all cashiers.
 */
#include "app/core/day_text.h"
#include "app/core/search_text.h"
#include "app/core/text.h"
#include "app/reports/report_definition.h"
#include "app/reports/report_parts.h"

namespace zeq {

namespace {

/// What a cashier sold in the period; none: the server doesn't tell.
struct CashierSales {
    QString name;
    std::optional<qint64> receipts;
    std::optional<Tugriks> discounts, returns, sales;
};

ReportRequest byCashier(const ReportTab& tab) {
    return {.path = u"sales"_s,
            .days = tab.days,
            .query = {{u"bucket"_s, u"total"_s}, {u"group_by"_s, u"cashier"_s}}};
}

std::vector<ReportRequest> cashierRequests(const ReportTab& tab) {
    return {byCashier(tab)};
}

CashierSales salesOf(const ReportRow& row) {
    // The values are in the order of the struct's fields. A measure that is missing or has no
    // value stays unknown here, unlike in serverWorkDays, where a missing one counts as 0.
    return {scopeNameOf(row), row.value(u"orders.completed_count"_s), moneyOf(row, u"sales.discounts"_s),
            moneyOf(row, u"sales.returns"_s), moneyOf(row, u"sales.grand_total"_s)};
}

std::vector<CashierSales> cashierSales(const ReportAnswer* answer, const std::vector<TillSum>& sums) {
    std::vector<CashierSales> cashiers;
    // An answer settles it, even one without rows: the till's sums aren't mixed in, and the rows
    // keep the server's order.
    if (answer) {
        std::ranges::transform(answer->rows, std::back_inserter(cashiers), salesOf);
        return cashiers;
    }
    std::map<QString, CashierSales> byName;
    for (const TillSum& sum : sums) {
        // A new cashier starts with zeros, not with unknown figures, so the additions below can
        // dereference the optionals.
        CashierSales& cashier =
            byName.try_emplace(sum.key, CashierSales{sum.key, 0, Tugriks(), Tugriks(), Tugriks()})
                .first->second;
        // Sums without a part are sales, the others are goods taken back. Returns are kept apart
        // and not deducted from the sales. Each sum is made whole before it is added.
        if (sum.part.isEmpty()) {
            *cashier.receipts += sum.receipts;
            *cashier.discounts += wholeTugriks(sum.discount);
            *cashier.sales += wholeTugriks(sum.amount);
        } else {
            *cashier.returns += wholeTugriks(sum.amount);
        }
    }
    for (const auto& [name, cashier] : byName) {
        // Who only took goods back has no row.
        if (*cashier.receipts > 0) cashiers.push_back(cashier);
    }
    // The map gave the cashiers in the order of their keys, and the stable sort keeps that order
    // among equal sales.
    std::ranges::stable_sort(cashiers, std::greater(), &CashierSales::sales);
    return cashiers;
}

/// None as soon as one of them is unknown.
template <class T>
std::optional<T> sumOf(const std::vector<CashierSales>& cashiers, std::optional<T> CashierSales::*figure) {
    // Without cashiers the sum is a known zero, not an unknown one.
    T sum{};
    for (const CashierSales& cashier : cashiers) {
        if (!(cashier.*figure)) return {};
        sum += *(cashier.*figure);
    }
    return sum;
}

std::vector<ReportSide> shares(const std::vector<CashierSales>& cashiers) {
    // An empty optional differs from 0, so a cashier whose receipts are unknown counts as having
    // worked; only a known 0 is left out.
    const qint64 worked =
        std::ranges::count_if(cashiers, [](const CashierSales& each) { return each.receipts != 0; });
    const auto total = sumOf(cashiers, &CashierSales::sales);
    ReportChart chart{.key = u"staff-bars"_s, .title = u"Эзлэх хувь"_s};
    // The total is captured by value because the chart keeps this function after shares has
    // returned. With sales of 300 and 100 the texts are "75%" and "25%"; with an unknown total
    // they are dashes.
    chart.format = [total](qint64 value) {
        return roundedShareText(value, total ? std::optional(total->value) : std::nullopt);
    };
    // One cashier with unknown sales leaves the total unknown. The bars then have no whole and are
    // measured against the largest.
    if (total) chart.whole = total->value;
    for (const CashierSales& cashier : cashiers) {
        if (cashier.sales) chart.values.push_back({cashier.name, cashier.sales->value});
    }
    // The average divides by those who worked, not by the number of rows: 1000 among 3 gives 333.
    // If nobody worked, averageOf returns nothing and a dash is shown.
    return {{ReportHeadline{.key = u"staff-sales"_s,
                            .title = u"Ажилласан кассчин"_s,
                            .value = QString::number(worked),
                            .lines = {{u"Нэг кассчны дундаж"_s, moneyText(averageOf(total, worked))}}}},
            {chart}};
}

using CashierColumn = CellColumn<CashierSales>;

ReportCell lessCell(std::optional<Tugriks> amount) {
    // Discounts and returns are kept as positive amounts and turned negative only for display: 500
    // is shown as -500. An unknown amount stays a dash.
    return moneyCell(amount ? std::optional(-*amount) : std::nullopt);
}

// The order here is the order of the cells in a row, as tableOf reads each cell by its column's
// place. No column adds up a total of its own.
const std::vector<CashierColumn> cashierColumns{
    {u"Кассчин"_s, CashierColumn::text, [](const CashierSales& row) -> ReportCell { return row.name; }},
    {u"Баримт"_s, CashierColumn::number, [](const CashierSales& row) { return countCell(row.receipts); }},
    {u"Хөнгөлөлт"_s, CashierColumn::money, [](const CashierSales& row) { return lessCell(row.discounts); }},
    {u"Буцаалт"_s, CashierColumn::money, [](const CashierSales& row) { return lessCell(row.returns); }},
    {u"Дундаж баримт"_s, CashierColumn::money,
     [](const CashierSales& row) {
         // No receipts but known sales give an average of 0, where averageOf alone would give a
         // dash. Unknown receipts don't equal 0, so they still lead to the dash.
         const bool soldNothing = row.sales && row.receipts == 0;
         return moneyCell(soldNothing ? Tugriks() : averageOf(row.sales, row.receipts));
     },
     ColumnAggregate::empty, 1},
    {u"Борлуулалт"_s, CashierColumn::money, [](const CashierSales& row) { return moneyCell(row.sales); }},
};

const QString nobodySold = u"Энэ хугацаанд кассчин борлуулалт хийгээгүй."_s;

ReportContent cashiers(const ReportInputs& inputs) {
    // The full list is kept beside the found one, as the shares are worked out from all cashiers
    // whatever is searched.
    const auto all = cashierSales(inputs.answer(), inputs.of(SumTopic::cashiers));
    std::vector<CashierSales> found;
    std::ranges::copy_if(all, std::back_inserter(found),
                         [&](const CashierSales& each) { return inputs.tab.finds({each.name}); });
    return {.sections = {tableOf(
                {.name = reportKey(u"staff", u"cashiers") + u"-table"_s, .emptyText = nobodySold},
                cashierColumns, found)},
            .side = shares(all)};
}

// Who worked when.

std::vector<ReportRequest> workDayRequests(const ReportTab& tab) {
    // The order matters: workDays reads the days from answer 0 and the cashiers' totals for the
    // side panel from answer 1.
    return {{.path = u"cashier-days"_s, .days = tab.days}, byCashier(tab)};
}

struct WorkDay {
    QString day;
    QString cashier;
    QString first, last;
    std::optional<qint64> receipts;
    std::optional<Tugriks> sales;
};

/// "09:05", or the text as it came.
QString clockOf(const QString& text) {
    // Text that isn't an ISO time, an empty one for instance, is passed on unchanged instead of
    // failing.
    const auto time = parseIso(text);
    return time ? clockText(*time) : text;
}

std::vector<WorkDay> serverWorkDays(const ReportAnswer& answer) {
    std::vector<WorkDay> days;
    for (const ReportRow& row : answer.rows) {
        days.push_back({row.attribute(u"day"_s), row.attribute(u"cashier"_s),
                        clockOf(row.attribute(u"first_sale_at"_s)), clockOf(row.attribute(u"last_sale_at"_s)),
                        countOrZero(row, u"orders.completed_count"_s),
                        moneyOrZero(row, u"sales.grand_total"_s)});
    }
    return days;
}

// Taken by value, so that erasing and sorting leave the caller's sums as they are: cashierSales
// still needs the parts with returns.
std::vector<WorkDay> tillWorkDays(std::vector<TillSum> sums) {
    std::erase_if(sums, [](const TillSum& sum) { return !sum.part.isEmpty(); });
    std::ranges::sort(sums, [](const TillSum& a, const TillSum& b) {
        // The latest day comes first, and within a day the cashiers follow by name.
        return a.day == b.day ? nameIsBefore(a.key, b.key) : a.day > b.day;
    });
    std::vector<WorkDay> days;
    for (const TillSum& sum : sums) {
        // Each remaining sum becomes one row: a cashier's day, with the times of its first and
        // last sale. Returns were erased above, so a day with nothing but returns has no row.
        days.push_back({formatSlashDate(sum.day), sum.key, clockText(sum.firstAt), clockText(sum.lastAt),
                        sum.receipts, wholeTugriks(sum.amount)});
    }
    return days;
}

using DayColumn = CellColumn<WorkDay>;

const std::vector<DayColumn> workDayColumns{
    {u"Өдөр"_s, DayColumn::text, [](const WorkDay& row) -> ReportCell { return row.day; }},
    {u"Кассчин"_s, DayColumn::text, [](const WorkDay& row) -> ReportCell { return row.cashier; }},
    {u"Эхний"_s, DayColumn::named, [](const WorkDay& row) -> ReportCell { return row.first; }},
    {u"Сүүлийн"_s, DayColumn::named, [](const WorkDay& row) -> ReportCell { return row.last; }},
    {u"Баримт"_s, DayColumn::number, [](const WorkDay& row) { return countCell(row.receipts); }},
    {u"Борлуулалт"_s, DayColumn::money, [](const WorkDay& row) { return moneyCell(row.sales); }},
};

ReportContent workDays(const ReportInputs& inputs) {
    const ReportAnswer* answer = inputs.answer();
    const auto& cashiers = inputs.of(SumTopic::cashiers);
    auto days = answer ? serverWorkDays(*answer) : tillWorkDays(cashiers);
    // Only the cashier's name is searched, not the day or the times.
    std::erase_if(days, [&](const WorkDay& day) { return !inputs.tab.finds({day.cashier}); });
    return {.sections = {tableOf(
                {.name = reportKey(u"staff", u"workDays") + u"-table"_s, .emptyText = nobodySold},
                workDayColumns, days)},
            .side = shares(cashierSales(inputs.answer(1), cashiers))};
}

}  // namespace

ReportDefinition staffReport() {
    const QString search = u"Кассчнаар хайх"_s;
    // Both tabs name the same topic, so one set of till sums serves either. The slugs match those
    // in the table names above.
    return {u"reports.staff"_s,
            u"staff"_s,
            {{.slug = u"cashiers"_s,
              .title = u"Кассчнаар"_s,
              .requests = cashierRequests,
              .topics = {SumTopic::cashiers},
              .content = cashiers,
              .searchHint = search},
             {.slug = u"workDays"_s,
              .title = u"Ажлын өдөр"_s,
              .requests = workDayRequests,
              .topics = {SumTopic::cashiers},
              .content = workDays,
              .searchHint = search}}};
}

}  // namespace zeq

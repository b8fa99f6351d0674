#include "app/core/day_text.h"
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
    QString name;
    for (const char16_t* scope : {u"cashier_name", u"terminal_name", u"branch_name"}) {
        if (name.isEmpty()) name = row.attribute(QString::fromUtf16(scope));
    }
    return {name, row.value(u"orders.completed_count"_s), moneyOf(row, u"sales.discounts"_s),
            moneyOf(row, u"sales.returns"_s), moneyOf(row, u"sales.grand_total"_s)};
}

std::vector<CashierSales> cashierSales(const ReportAnswer* answer, const std::vector<TillSum>& sums) {
    std::vector<CashierSales> cashiers;
    if (answer) {
        std::ranges::transform(answer->rows, std::back_inserter(cashiers), salesOf);
        return cashiers;
    }
    std::map<QString, CashierSales> byName;
    for (const TillSum& sum : sums) {
        CashierSales& cashier =
            byName.try_emplace(sum.key, CashierSales{sum.key, 0, Tugriks(), Tugriks(), Tugriks()})
                .first->second;
        if (sum.part.isEmpty()) {
            *cashier.receipts += sum.receipts;
            *cashier.discounts += tugriksOf(sum.discount);
            *cashier.sales += tugriksOf(sum.amount);
        } else {
            *cashier.returns += tugriksOf(sum.amount);
        }
    }
    for (const auto& [name, cashier] : byName) {
        // Who only took goods back has no row.
        if (*cashier.receipts > 0) cashiers.push_back(cashier);
    }
    std::ranges::stable_sort(cashiers, std::greater(), &CashierSales::sales);
    return cashiers;
}

/// None as soon as one of them is unknown.
template <class T>
std::optional<T> sumOf(const std::vector<CashierSales>& cashiers, std::optional<T> CashierSales::*figure) {
    T sum{};
    for (const CashierSales& cashier : cashiers) {
        if (!(cashier.*figure)) return {};
        sum += *(cashier.*figure);
    }
    return sum;
}

std::vector<ReportSide> shares(const std::vector<CashierSales>& cashiers) {
    const qint64 worked =
        std::ranges::count_if(cashiers, [](const CashierSales& each) { return each.receipts != 0; });
    const auto total = sumOf(cashiers, &CashierSales::sales);
    ReportChart chart{.key = u"staff-bars"_s, .title = u"Эзлэх хувь"_s};
    chart.format = [total](qint64 value) {
        return roundedShareText(value, total ? std::optional(total->value) : std::nullopt);
    };
    for (const CashierSales& cashier : cashiers) {
        if (cashier.sales) chart.values.push_back({cashier.name, cashier.sales->value});
    }
    return {{ReportHeadline{.key = u"staff-sales"_s,
                            .title = u"Ажилласан кассчин"_s,
                            .value = QString::number(worked),
                            .lines = {{u"Нэг кассчны дундаж"_s, moneyText(averageOf(total, worked))}}}},
            {chart}};
}

using CashierColumn = SourcedColumn<CashierSales>;

/// The same cells whoever told the figures.
CashierColumn cashierColumn(const QString& title, CashierColumn::Kind kind,
                            std::function<ReportCell(const CashierSales&)> cell) {
    return {title, kind, [cell](const ReportRow& row) { return cell(salesOf(row)); }, cell};
}

ReportCell lessCell(std::optional<Tugriks> amount) {
    return moneyCell(amount ? std::optional(-*amount) : std::nullopt);
}

const std::vector<CashierColumn> cashierColumns{
    cashierColumn(u"Кассчин"_s, CashierColumn::text, [](const CashierSales& row) { return row.name; }),
    cashierColumn(u"Баримт"_s, CashierColumn::number,
                  [](const CashierSales& row) { return countCell(row.receipts); }),
    cashierColumn(u"Хөнгөлөлт"_s, CashierColumn::money,
                  [](const CashierSales& row) { return lessCell(row.discounts); }),
    cashierColumn(u"Буцаалт"_s, CashierColumn::money,
                  [](const CashierSales& row) { return lessCell(row.returns); }),
    cashierColumn(u"Дундаж баримт"_s, CashierColumn::money,
                  [](const CashierSales& row) {
                      const bool soldNothing = row.sales && row.receipts == 0;
                      return moneyCell(soldNothing ? Tugriks() : averageOf(row.sales, row.receipts));
                  }),
    cashierColumn(u"Борлуулалт"_s, CashierColumn::money,
                  [](const CashierSales& row) { return moneyCell(row.sales); }),
};

const QString nobodySold = u"Энэ хугацаанд кассчин борлуулалт хийгээгүй."_s;

ReportContent cashiers(const ReportInputs& inputs) {
    const auto all = cashierSales(inputs.answer(), inputs.of(SumTopic::cashiers));
    std::vector<CashierSales> found;
    std::ranges::copy_if(all, std::back_inserter(found),
                         [&](const CashierSales& each) { return inputs.tab.finds({each.name}); });
    return {.sections = {sourcedTable(
                {.name = reportKey(u"staff", u"cashiers") + u"-table"_s, .emptyText = nobodySold},
                cashierColumns, nullptr, found)},
            .side = shares(all)};
}

// Who worked when.

std::vector<ReportRequest> workDayRequests(const ReportTab& tab) {
    return {{.path = u"cashier-days"_s, .days = tab.days}, byCashier(tab)};
}

/// "09:05", or the text as it came.
QString clockOf(const ReportRow& row, const QString& attribute) {
    const QString text = row.attribute(attribute);
    const auto time = parseIso(text);
    return time ? clockText(*time) : text;
}

const std::vector<SourcedColumn<TillSum>> workDayColumns{
    {u"Өдөр"_s, SourcedColumn<TillSum>::text, [](const ReportRow& row) { return row.attribute(u"day"_s); },
     [](const TillSum& sum) { return formatSlashDate(sum.day); }},
    {u"Кассчин"_s, SourcedColumn<TillSum>::text,
     [](const ReportRow& row) { return row.attribute(u"cashier"_s); },
     [](const TillSum& sum) { return sum.key; }},
    {u"Эхний"_s, SourcedColumn<TillSum>::text,
     [](const ReportRow& row) { return clockOf(row, u"first_sale_at"_s); },
     [](const TillSum& sum) { return clockText(sum.firstAt); }},
    {u"Сүүлийн"_s, SourcedColumn<TillSum>::text,
     [](const ReportRow& row) { return clockOf(row, u"last_sale_at"_s); },
     [](const TillSum& sum) { return clockText(sum.lastAt); }},
    {u"Баримт"_s, SourcedColumn<TillSum>::number,
     [](const ReportRow& row) { return measuredCount(row, u"orders.completed_count"_s); },
     [](const TillSum& sum) { return countCell(sum.receipts); }},
    {u"Борлуулалт"_s, SourcedColumn<TillSum>::money,
     [](const ReportRow& row) { return measuredMoney(row, u"sales.grand_total"_s); },
     [](const TillSum& sum) { return moneyCell(tugriksOf(sum.amount)); }},
};

ReportContent workDays(const ReportInputs& inputs) {
    std::optional<ReportAnswer> found;
    if (const ReportAnswer* answer = inputs.answer()) {
        found = *answer;
        std::erase_if(found->rows,
                      [&](const ReportRow& row) { return !inputs.tab.finds({row.attribute(u"cashier"_s)}); });
    }
    std::vector<TillSum> days;
    for (const TillSum& sum : inputs.of(SumTopic::cashiers)) {
        if (sum.part.isEmpty() && inputs.tab.finds({sum.key})) days.push_back(sum);
    }
    std::ranges::sort(days, [](const TillSum& a, const TillSum& b) {
        return std::pair(b.day, a.key) < std::pair(a.day, b.key);
    });
    return {.sections = {sourcedTable(
                {.name = reportKey(u"staff", u"workDays") + u"-table"_s, .emptyText = nobodySold},
                workDayColumns, found ? &*found : nullptr, days)},
            .side = shares(cashierSales(inputs.answer(1), inputs.of(SumTopic::cashiers)))};
}

}  // namespace

ReportDefinition staffReport() {
    const QString search = u"Кассчнаар хайх"_s;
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

/*
 * Puts together the supplier report: charts and totals, a sales table, and the delivery and goods
 * tabs defined elsewhere. The first two tabs send the same request, and supplierSales turns either
 * the server's rows or the till's product sums into one row type for both. A figure that the
 * source can't tell stays empty all the way, so it is never taken for zero. The totals follow the
 * same source as the rows, and the labels change with it because the two margins don't mean the
 * same.
 */
#include "app/core/literals.h"
#include "app/reports/report_definition.h"
#include "app/reports/report_parts.h"
#include "app/reports/supplier_goods.h"

namespace zeq {

namespace {

// Sales, cost and what is left.

std::vector<ReportRequest> salesRequests(const ReportTab& tab) {
    return {supplierRequest(tab, u"sales"_s)};
}

// An empty figure is unknown. Rows made by the till always have sales, cost and margin, and never
// the net amount.
struct SupplierSales {
    QString name;
    std::optional<Tugriks> sales, net, cost, margin;
};

// The values go in by position, and all four figures have one type, so a changed order would still
// build and put amounts under the wrong headings.
SupplierSales salesOf(const ReportRow& row) {
    return {row.label, moneyOf(row, u"sales.grand_total"_s), moneyOf(row, u"supplier.net_sales"_s),
            moneyOf(row, u"items.cost_estimate"_s), moneyOf(row, u"supplier.margin_estimate"_s)};
}

/// The greatest first. This till can't take the taxes out.
std::vector<SupplierSales> tillSales(const ReportInputs& inputs) {
    auto names = supplierNames(inputs);
    std::map<QString, SupplierSales> bySupplier;
    for (const TillSum& sum : inputs.of(SumTopic::products)) {
        const Product* product = productOf(inputs, sum.key);
        const QString id = supplierOf(product);
        // Suppliers are told apart by id, so two with the same name stay two rows. The net amount
        // is left empty and the others start at zero, since the additions below read them without
        // a check.
        SupplierSales& supplier =
            bySupplier.try_emplace(id, SupplierSales{names[id], Tugriks(), {}, Tugriks(), Tugriks()})
                .first->second;
        // Each sum is turned into whole tugriks before it is added. Sales of 5000 with a cost of
        // 3200 give a margin of 1800; if the cost isn't known it is 0 and the margin is 5000.
        const Tugriks sales = wholeTugriks(sum.amount), cost = costOrNothing(inputs, product, sum.quantity);
        *supplier.sales += sales;
        *supplier.cost += cost;
        *supplier.margin += sales - cost;
    }
    std::vector<SupplierSales> suppliers;
    for (const auto& [id, supplier] : bySupplier) {
        // The server searches its own rows; here it is done once the amounts are complete.
        if (inputs.tab.finds({supplier.name})) suppliers.push_back(supplier);
    }
    // Suppliers with equal sales keep the order of their ids.
    std::ranges::stable_sort(suppliers, std::greater(), &SupplierSales::sales);
    return suppliers;
}

// The server's rows are taken in the order they come, while the till's are searched and sorted
// before they get here.
std::vector<SupplierSales> supplierSales(const ReportInputs& inputs) {
    const ReportAnswer* answer = inputs.answer();
    if (!answer) return tillSales(inputs);
    std::vector<SupplierSales> suppliers;
    std::ranges::transform(answer->rows, std::back_inserter(suppliers), salesOf);
    return suppliers;
}

using SalesColumn = CellColumn<SupplierSales>;

// One list serves both sources; the net column has no amounts when the till made the rows.
const std::vector<SalesColumn> salesColumns{
    {u"Нийлүүлэгч"_s, SalesColumn::text,
     [](const SupplierSales& row) -> ReportCell { return orNoSupplier(row.name); }},
    {u"Борлуулалт"_s, SalesColumn::money, [](const SupplierSales& row) { return moneyCell(row.sales); }},
    {u"Татваргүй дүн"_s, SalesColumn::money, [](const SupplierSales& row) { return moneyCell(row.net); }},
    {u"Өртөг"_s, SalesColumn::money, [](const SupplierSales& row) { return moneyCell(row.cost); }},
    {u"Ашиг"_s, SalesColumn::money, [](const SupplierSales& row) { return moneyCell(row.margin); }},
};

ReportContent sales(const ReportInputs& inputs) {
    return {
        .sections = {tableOf({.name = u"suppliers-sales"_s, .emptyText = u"Энэ хугацаанд борлуулалт алга."_s},
                             salesColumns, supplierSales(inputs))}};
}

// The overview.

ReportChart supplierChart(const QString& key, const QString& title,
                          const std::vector<SupplierSales>& suppliers,
                          std::optional<Tugriks> SupplierSales::*figure) {
    // The caller picks the figure by a pointer to the field, so the sales and margin charts share
    // this code.
    ReportChart chart{.key = key, .title = title, .format = wholeMoneyText};
    for (const SupplierSales& supplier : suppliers) {
        // A supplier whose figure is unknown gets no value, but one with a zero amount does. A
        // chart can therefore end up with no values at all.
        if (const auto& amount = supplier.*figure)
            chart.values.push_back({orNoSupplier(supplier.name), amount->value});
    }
    return chart;
}

struct SupplierTotals {
    KnownFigure sales, net, cost, margin;
};

// The rows must come from the same inputs. Without an answer they were made by tillSales, and only
// then do the sums below have a value to read in each row.
SupplierTotals totalsOf(const ReportInputs& inputs, const std::vector<SupplierSales>& suppliers) {
    if (const ReportAnswer* answer = inputs.answer()) {
        // The server's totals are used as given and not added up from its rows, where a figure may
        // be unknown.
        const auto total = [answer](const QString& key) {
            return KnownFigure::ofMeasure(answer->totals, key);
        };
        return {total(u"sales.grand_total"_s), total(u"supplier.net_sales"_s),
                total(u"items.cost_estimate"_s), total(u"supplier.margin_estimate"_s)};
    }
    qint64 sales = 0, cost = 0;
    for (const SupplierSales& supplier : suppliers) {
        sales += supplier.sales->value;
        cost += supplier.cost->value;
    }
    // The margin equals the sum of the rows' margins: 5000 − 3200 and 2000 − 1500 give 1800 and
    // 500, and 7000 − 4700 gives the same 2300. The net total stays unknown, as in the rows.
    return {{sales}, {}, {cost}, {sales - cost}};
}

ReportContent overview(const ReportInputs& inputs) {
    // The rows are made once, so the charts and the till's totals are sure to agree.
    const auto suppliers = supplierSales(inputs);
    const SupplierTotals totals = totalsOf(inputs, suppliers);
    // The server's margin is without taxes and the till's includes them, so the titles and
    // explanations below must follow the source.
    const bool isServers = inputs.answer();
    ReportContent content;
    content.sections.push_back(supplierChart(u"suppliers-overview-sales"_s, u"Нийлүүлэгч бүрийн борлуулалт"_s,
                                             suppliers, &SupplierSales::sales));
    const ReportChart margin = supplierChart(
        u"suppliers-overview-margin"_s,
        isServers ? u"Нийлүүлэгч бүрийн ашиг (өнөөгийн өртгөөр)"_s : u"Ашиг (татвартай, өнөөгийн өртгөөр)"_s,
        suppliers, &SupplierSales::margin);
    // With no known margin the chart is left out, while the sales chart stays even when it is
    // empty.
    if (!margin.values.empty()) content.sections.push_back(margin);
    content.sections.push_back(ReportMetrics{
        {withFigure({.id = u"suppliers-sales"_s,
                     .label = u"Борлуулалт"_s,
                     .explanation = u"Нийлүүлэгчтэй барааны борлуулалт: хөнгөлөлтийн дараах, татвартай.\n"
                                    u"Барааг одоогийн нийлүүлэгчээр нь бүлэглэнэ."_s},
                    totals.sales, wholeMoneyText),
         withFigure({.id = u"suppliers-net"_s,
                     .label = u"Татваргүй дүн"_s,
                     .explanation = u"Борлуулалтаас татварыг хассан дүн."_s},
                    totals.net, wholeMoneyText),
         withFigure({.id = u"suppliers-cost"_s,
                     .label = u"Өртөг (өнөөгийн өртгөөр)"_s,
                     .explanation = u"Зарагдсан тоо × өнөөдрийн өртөг. Өнгөрсөн өртөг хадгалагддаггүй."_s},
                    totals.cost, wholeMoneyText),
         withFigure(
             {.id = u"suppliers-margin"_s,
              .label = isServers ? u"Ашиг (татваргүй, өнөөгийн өртгөөр)"_s
                                 : u"Ашиг (татвартай, өнөөгийн өртгөөр)"_s,
              .explanation = isServers ? u"Татваргүй дүн − өртөг. Татварыг ашигт тооцохгүй."_s
                                       : u"Энэ касс: татвартай дүн − өртөг (татварыг салгаж чадахгүй)."_s,
              .highlighted = true},
             totals.margin, wholeMoneyText)}});
    return content;
}

}  // namespace

// The till's side of the first two tabs reads product sums only, and needs supplierLists to find
// the supplier, the name and the cost of each product.
ReportDefinition suppliersReport() {
    // The overview tab has no search hint of its own, though it shares the request of the sales
    // tab.
    const QString search = u"Нийлүүлэгчээр хайх"_s;
    return {u"reports.suppliers"_s,
            u"suppliers"_s,
            {{.slug = u"overview"_s,
              .title = u"Тойм"_s,
              .requests = salesRequests,
              .topics = {SumTopic::products},
              .lists = supplierLists,
              .content = overview},
             {.slug = u"sales"_s,
              .title = u"Борлуулалт"_s,
              .requests = salesRequests,
              .topics = {SumTopic::products},
              .lists = supplierLists,
              .content = sales,
              .searchHint = search},
             supplierDeliveriesTab(),
             supplierItemsTab()}};
}

}  // namespace zeq

#include "app/catalog/catalog.h"
#include "app/core/literals.h"
#include "app/inventory/stock.h"
#include "app/inventory/supplier.h"
#include "app/reports/report_definition.h"
#include "app/reports/report_parts.h"

namespace zeq {

namespace {

const QString noSupplier = u"Нийлүүлэгчгүй"_s;

QString orNoSupplier(const QString& name) {
    return name.isEmpty() ? noSupplier : name;
}

std::map<QString, QString> supplierNames(const ReportInputs& inputs) {
    std::map<QString, QString> names;
    for (const Supplier& supplier : *inputs.host.answer(SuppliersQuery{}))
        names[supplier.id] = supplier.name;
    return names;
}

const Product* productOf(const ReportInputs& inputs, const QString& id) {
    return inputs.host.answer(CatalogProductsQuery{})->find(id);
}

/// Goods stand with the supplier that they have now.
QString supplierOf(const Product* product) {
    return product ? product->supplierId.value_or(QString()) : QString();
}

/// By what goods cost now: earlier costs aren't kept.
Tugriks costOf(const Product* product, Thousandths quantity) {
    if (!product || !product->cost) return {};
    return Tugriks(
        multiplyDivide(quantity.value, product->cost->value, 1000, Rounding::towardZero).value_or(0));
}

ReportRequest supplierRequest(const ReportTab& tab, const QString& view) {
    return {.path = u"suppliers"_s, .days = tab.days, .query = {{u"view"_s, view}, {u"q"_s, tab.search}}};
}

std::vector<ReportFilter> supplierFilter(const Host& host, const QString& all) {
    ReportFilter filter{u"supplier"_s, u"Нийлүүлэгч"_s, all, {}};
    for (const Supplier& supplier : *host.answer(SuppliersQuery{}))
        filter.options.push_back({.value = supplier.id, .label = supplier.name});
    return {filter};
}

// Sales, cost and what is left.

std::vector<ReportRequest> salesRequests(const ReportTab& tab) {
    return {supplierRequest(tab, u"sales"_s)};
}

struct SupplierSales {
    QString name;
    std::optional<Tugriks> sales, net, cost, margin;
};

SupplierSales salesOf(const ReportRow& row) {
    return {row.label, moneyOf(row, u"sales.grand_total"_s), moneyOf(row, u"supplier.net_sales"_s),
            moneyOf(row, u"items.cost_estimate"_s), moneyOf(row, u"supplier.margin_estimate"_s)};
}

/// The greatest first. This till can't take the taxes out.
std::vector<SupplierSales> tillSales(const ReportInputs& inputs) {
    const auto names = supplierNames(inputs);
    std::map<QString, SupplierSales> bySupplier;
    for (const TillSum& sum : inputs.of(SumTopic::products)) {
        const Product* product = productOf(inputs, sum.key);
        const QString id = supplierOf(product);
        const auto name = names.find(id);
        SupplierSales& supplier =
            bySupplier
                .try_emplace(
                    id,
                    SupplierSales{
                        name == names.end() ? QString() : name->second, Tugriks(), {}, Tugriks(), Tugriks()})
                .first->second;
        const Tugriks sales = tugriksOf(sum.amount), cost = costOf(product, sum.quantity);
        *supplier.sales += sales;
        *supplier.cost += cost;
        *supplier.margin += sales - cost;
    }
    std::vector<SupplierSales> suppliers;
    for (const auto& [id, supplier] : bySupplier) {
        if (inputs.tab.finds({supplier.name})) suppliers.push_back(supplier);
    }
    std::ranges::stable_sort(suppliers, std::greater(), &SupplierSales::sales);
    return suppliers;
}

std::vector<SupplierSales> supplierSales(const ReportInputs& inputs) {
    const ReportAnswer* answer = inputs.answer();
    if (!answer) return tillSales(inputs);
    std::vector<SupplierSales> suppliers;
    std::ranges::transform(answer->rows, std::back_inserter(suppliers), salesOf);
    return suppliers;
}

using SalesColumn = CellColumn<SupplierSales>;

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
    ReportChart chart{.key = key, .title = title, .format = wholeMoneyText};
    for (const SupplierSales& supplier : suppliers) {
        if (const auto& amount = supplier.*figure)
            chart.values.push_back({orNoSupplier(supplier.name), amount->value});
    }
    return chart;
}

struct SupplierTotals {
    KnownFigure sales, net, cost, margin;
};

SupplierTotals totalsOf(const ReportInputs& inputs, const std::vector<SupplierSales>& suppliers) {
    if (const ReportAnswer* answer = inputs.answer()) {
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
    return {{sales}, {}, {cost}, {sales - cost}};
}

ReportContent overview(const ReportInputs& inputs) {
    const auto suppliers = supplierSales(inputs);
    const SupplierTotals totals = totalsOf(inputs, suppliers);
    const bool isServers = inputs.answer();
    ReportContent content;
    content.sections.push_back(supplierChart(u"suppliers-overview-sales"_s, u"Нийлүүлэгч бүрийн борлуулалт"_s,
                                             suppliers, &SupplierSales::sales));
    const ReportChart margin = supplierChart(
        u"suppliers-overview-margin"_s,
        isServers ? u"Нийлүүлэгч бүрийн ашиг (өнөөгийн өртгөөр)"_s : u"Ашиг (татвартай, өнөөгийн өртгөөр)"_s,
        suppliers, &SupplierSales::margin);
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

// What they delivered.

std::vector<ReportRequest> receivingRequests(const ReportTab& tab) {
    return {supplierRequest(tab, u"receipts"_s)};
}

std::vector<ReportFilter> receivingFilter(const Host& host) {
    return supplierFilter(host, u"Бүх нийлүүлэгч"_s);
}

struct SupplierDeliveries {
    QString id;
    QString name;
    std::optional<qint64> products;
    std::optional<Tugriks> value;
};

std::vector<SupplierDeliveries> tillDeliveries(const ReportInputs& inputs) {
    const auto names = supplierNames(inputs);
    std::map<QString, SupplierDeliveries> bySupplier;
    for (const TillSum& sum : inputs.of(SumTopic::deliveries)) {
        const Product* product = productOf(inputs, sum.key);
        const QString id = supplierOf(product);
        const auto name = names.find(id);
        SupplierDeliveries& supplier =
            bySupplier
                .try_emplace(
                    id, SupplierDeliveries{id, name == names.end() ? QString() : name->second, 0, Tugriks()})
                .first->second;
        ++*supplier.products;
        *supplier.value += costOf(product, sum.quantity);
    }
    std::vector<SupplierDeliveries> suppliers;
    for (const auto& [id, supplier] : bySupplier)
        suppliers.push_back(supplier);
    std::ranges::stable_sort(suppliers, std::greater(), &SupplierDeliveries::value);
    return suppliers;
}

using DeliveryColumn = CellColumn<SupplierDeliveries>;

const std::vector<DeliveryColumn> deliveryColumns{
    {u"Нийлүүлэгч"_s, DeliveryColumn::text,
     [](const SupplierDeliveries& row) -> ReportCell { return orNoSupplier(row.name); }},
    {u"Бараа (төрөл)"_s, DeliveryColumn::number,
     [](const SupplierDeliveries& row) { return countCell(row.products); }},
    {u"Үнэлгээ"_s, DeliveryColumn::money, [](const SupplierDeliveries& row) { return moneyCell(row.value); }},
};

ReportContent receiving(const ReportInputs& inputs) {
    std::vector<SupplierDeliveries> suppliers;
    if (const ReportAnswer* answer = inputs.answer()) {
        for (const ReportRow& row : answer->rows)
            suppliers.push_back({row.key, row.label, {}, moneyOf(row, u"stock.value_estimate"_s)});
    } else {
        suppliers = tillDeliveries(inputs);
        std::erase_if(suppliers, [&](const auto& supplier) { return !inputs.tab.finds({supplier.name}); });
    }
    // The server isn't told which one was chosen.
    const QString chosen = inputs.tab.choices.value(u"supplier"_s);
    if (!chosen.isEmpty())
        std::erase_if(suppliers, [&](const auto& supplier) { return supplier.id != chosen; });
    return {.sections = {tableOf(
                {.name = u"suppliers-receiving"_s, .emptyText = u"Энэ хугацаанд хүлээн авалт алга."_s},
                deliveryColumns, suppliers)}};
}

// The goods of one supplier.

std::vector<ReportRequest> itemRequests(const ReportTab& tab) {
    const QString supplier = tab.choices.value(u"supplier"_s);
    if (supplier.isEmpty()) return {};
    return {{.path = u"supplier-items"_s,
             .days = tab.days,
             .query = {{u"supplier_id"_s, supplier}, {u"q"_s, tab.search}, {u"limit"_s, u"500"_s}}}};
}

std::vector<ReportFilter> itemFilter(const Host& host) {
    return supplierFilter(host, {});
}

struct SupplierItem {
    QString name;
    QString code;
    ReportCell onHand, sold, received;
};

std::vector<SupplierItem> serverItems(const ReportInputs& inputs, const ReportAnswer& answer) {
    std::vector<SupplierItem> items;
    for (const ReportRow& row : answer.rows) {
        const Product* product = productOf(inputs, row.key);
        const auto cell = [&](const QString& key) {
            return quantityCell(row.quantity(key), product ? std::optional(product->unit) : std::nullopt);
        };
        items.push_back({row.label, row.attribute(u"sku"_s), cell(u"qty.on_hand"_s), cell(u"qty.sold"_s),
                         cell(u"qty.receipt"_s)});
    }
    return items;
}

std::vector<SupplierItem> tillItems(const ReportInputs& inputs) {
    QHash<QString, Thousandths> sold, received;
    for (const TillSum& sum : inputs.of(SumTopic::products))
        sold[sum.key] += sum.quantity;
    for (const TillSum& sum : inputs.of(SumTopic::deliveries))
        received[sum.key] += sum.quantity;
    std::vector<SupplierItem> items;
    // By name, as the catalogue has them.
    for (const Product& product : *inputs.host.answer(CatalogProductsQuery{})) {
        if (supplierOf(&product) != inputs.tab.choices.value(u"supplier"_s) ||
            !inputs.tab.finds({product.name, product.sku}))
            continue;
        ReportCell onHand = unknownText;
        if (product.trackStock) {
            Thousandths quantity;
            for (const StockLevel& level : inputs.host.answer(StockOfItemQuery{{}, product.id}))
                quantity += level.quantity;
            onHand = quantity.isZero() ? ReportCell(u"0"_s, 0) : quantityCell(quantity, product.unit);
        }
        items.push_back({product.name, product.sku, onHand,
                         quantityOrDash(sold.value(product.id), product.unit),
                         quantityOrDash(received.value(product.id), product.unit)});
    }
    return items;
}

using ItemColumn = CellColumn<SupplierItem>;

const std::vector<ItemColumn> itemColumns{
    {u"Бараа"_s, ItemColumn::text, [](const SupplierItem& row) -> ReportCell { return row.name; }},
    {u"Код"_s, ItemColumn::text, [](const SupplierItem& row) -> ReportCell { return row.code; }},
    {u"Үлдэгдэл"_s, ItemColumn::number, [](const SupplierItem& row) { return row.onHand; }},
    {u"Борлуулсан"_s, ItemColumn::number, [](const SupplierItem& row) { return row.sold; }},
    {u"Хүлээн авсан"_s, ItemColumn::number, [](const SupplierItem& row) { return row.received; }},
};

ReportContent items(const ReportInputs& inputs) {
    if (inputs.tab.choices.value(u"supplier"_s).isEmpty())
        return {.sections = {ReportNote{u"Нийлүүлэгч сонгоно уу."_s}}};
    const ReportAnswer* answer = inputs.answer();
    return {
        .sections = {tableOf({.name = u"suppliers-items"_s, .emptyText = u"Энэ нийлүүлэгчийн бараа алга."_s},
                             itemColumns, answer ? serverItems(inputs, *answer) : tillItems(inputs))}};
}

}  // namespace

ReportDefinition suppliersReport() {
    const QString search = u"Нийлүүлэгчээр хайх"_s;
    return {u"reports.suppliers"_s,
            u"suppliers"_s,
            {{.slug = u"overview"_s,
              .title = u"Тойм"_s,
              .requests = salesRequests,
              .topics = {SumTopic::products},
              .content = overview},
             {.slug = u"sales"_s,
              .title = u"Борлуулалт"_s,
              .requests = salesRequests,
              .topics = {SumTopic::products},
              .content = sales,
              .searchHint = search},
             {.slug = u"receiving"_s,
              .title = u"Хүлээн авалт"_s,
              .requests = receivingRequests,
              .topics = {SumTopic::deliveries},
              .content = receiving,
              .filters = receivingFilter,
              .searchHint = search},
             {.slug = u"items"_s,
              .title = u"Бараа"_s,
              .requests = itemRequests,
              .topics = {SumTopic::products, SumTopic::deliveries},
              .content = items,
              .filters = itemFilter,
              .searchHint = u"Бараа, кодоор хайх"_s}}};
}

}  // namespace zeq

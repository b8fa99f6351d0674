/*
 * Builds the tabs for what suppliers delivered and for the goods of one chosen supplier, along
 * with the helpers that the rest of the supplier report uses. A tab turns the user's choices into
 * server requests, and its content function takes the server's answer if there is one and the
 * till's own sums if not. Both ways end in the same row type, so one list of columns draws either.
 * The till's sums know only products, so they reach a supplier through the product list.
 */
#include "app/reports/supplier_goods.h"

#include "app/catalog/catalog.h"
#include "app/core/literals.h"
#include "app/inventory/stock.h"
#include "app/inventory/supplier.h"
#include "app/reports/report_parts.h"

namespace zeq {

QString orNoSupplier(const QString& name) {
    return name.isEmpty() ? u"Нийлүүлэгчгүй"_s : name;
}

// The till's side of the supplier tabs finds products, costs and names in these lists, so a tab
// that uses it has to load them.
ReportLists supplierLists(const Host& host) {
    return {.products = *host.answer(CatalogProductsQuery{}), .suppliers = *host.answer(SuppliersQuery{})};
}

// Callers look names up with [], which puts in an empty name for an id that isn't listed; that is
// why they hold the map as a copy of their own that can change.
std::map<QString, QString> supplierNames(const ReportInputs& inputs) {
    std::map<QString, QString> names;
    for (const Supplier& supplier : inputs.lists.suppliers)
        names[supplier.id] = supplier.name;
    return names;
}

// A product that isn't found and one without a supplier both give the empty id, so they fall into
// one group.
QString supplierOf(const Product* product) {
    return product ? product->supplierId.value_or(QString()) : QString();
}

// Goods that aren't found, or have no known cost, count as zero, which leaves their whole sales
// amount as margin. The cost is that of the product as listed now, not as it was on the day.
Tugriks costOrNothing(const ReportInputs& inputs, const Product* product, Thousandths quantity) {
    if (!product) return {};
    return costOf(*product, inputs.lists.products, quantity).value_or(Tugriks());
}

// The search goes to the server with the request, so only the till's own rows need to be searched
// here.
ReportRequest supplierRequest(const ReportTab& tab, const QString& view) {
    return {.path = u"suppliers"_s, .days = tab.days, .query = {{u"view"_s, view}, {u"q"_s, tab.search}}};
}

namespace {

std::vector<ReportFilter> supplierFilter(const Host& host, const QString& all) {
    ReportFilter filter{u"supplier"_s, u"Нийлүүлэгч"_s, all, {}};
    for (const Supplier& supplier : *host.answer(SuppliersQuery{}))
        filter.options.push_back({.value = supplier.id, .label = supplier.name});
    return {filter};
}

// What they delivered.

std::vector<ReportRequest> receivingRequests(const ReportTab& tab) {
    return {supplierRequest(tab, u"receipts"_s)};
}

std::vector<ReportFilter> receivingFilter(const Host& host) {
    return supplierFilter(host, u"Бүх нийлүүлэгч"_s);
}

// An empty figure means that the source doesn't tell it, which isn't the same as zero. The
// server's rows come without a number of products; the till fills in both.
struct SupplierDeliveries {
    QString id;
    QString name;
    std::optional<qint64> products;
    std::optional<Tugriks> value;
};

std::vector<SupplierDeliveries> tillDeliveries(const ReportInputs& inputs) {
    auto names = supplierNames(inputs);
    std::map<QString, SupplierDeliveries> bySupplier;
    for (const TillSum& sum : inputs.of(SumTopic::deliveries)) {
        const Product* product = productOf(inputs, sum.key);
        const QString id = supplierOf(product);
        // The first sum of a supplier starts both figures at zero instead of empty, which the two
        // additions below need, as they read the optionals without a check.
        SupplierDeliveries& supplier =
            bySupplier.try_emplace(id, SupplierDeliveries{id, names[id], 0, Tugriks()}).first->second;
        // This counts sums and not pieces: a delivery sum of 12 pieces adds 1 here and the cost of
        // all 12 below.
        ++*supplier.products;
        *supplier.value += costOrNothing(inputs, product, sum.quantity);
    }
    std::vector<SupplierDeliveries> suppliers;
    for (const auto& [id, supplier] : bySupplier)
        suppliers.push_back(supplier);
    // The greatest value comes first; equal ones keep the order of their ids, which the map gave
    // them.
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
        // The row's key is the supplier's id, which the choice below is compared with. The number
        // of products stays unknown.
        for (const ReportRow& row : answer->rows)
            suppliers.push_back({row.key, row.label, {}, moneyOf(row, u"stock.value_estimate"_s)});
    } else {
        suppliers = tillDeliveries(inputs);
        std::erase_if(suppliers, [&](const auto& supplier) { return !inputs.tab.finds({supplier.name}); });
    }
    // The server isn't told which one was chosen.
    const QString chosen = inputs.tab.choices.value(u"supplier"_s);
    // This runs for both sources. With nothing chosen all suppliers stay.
    if (!chosen.isEmpty())
        std::erase_if(suppliers, [&](const auto& supplier) { return supplier.id != chosen; });
    return {.sections = {tableOf(
                {.name = u"suppliers-receiving"_s, .emptyText = u"Энэ хугацаанд хүлээн авалт алга."_s},
                deliveryColumns, suppliers)}};
}

// The goods of one supplier.

std::vector<ReportRequest> itemRequests(const ReportTab& tab) {
    const QString supplier = tab.choices.value(u"supplier"_s);
    // With no supplier there is nothing to ask for, and the content shows a note instead of rows.
    if (supplier.isEmpty()) return {};
    // The request carries a limit of 500, while the till's own list has none.
    return {{.path = u"supplier-items"_s,
             .days = tab.days,
             .query = {{u"supplier_id"_s, supplier}, {u"q"_s, tab.search}, {u"limit"_s, u"500"_s}}}};
}

std::vector<ReportFilter> itemFilter(const Host& host) {
    // There is no text for all suppliers here, as this tab shows goods only once one is chosen.
    return supplierFilter(host, {});
}

// The quantities are kept as finished cells, because the server's rows and the till's tell unknown
// and zero amounts in different ways.
struct SupplierItem {
    QString name;
    QString code;
    ReportCell onHand, sold, received;
};

std::vector<SupplierItem> serverItems(const ReportInputs& inputs, const ReportAnswer& answer) {
    std::vector<SupplierItem> items;
    for (const ReportRow& row : answer.rows) {
        const Product* product = productOf(inputs, row.key);
        // A row may name a product that this till doesn't have. Its quantities are still shown,
        // only without a unit.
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
    // A product has one sum for each unit it was sold in, so the sums have to be added and not
    // just stored.
    for (const TillSum& sum : inputs.of(SumTopic::products))
        sold[sum.key] += sum.quantity;
    for (const TillSum& sum : inputs.of(SumTopic::deliveries))
        received[sum.key] += sum.quantity;
    QHash<QString, Thousandths> stock;
    // An item can have more than one level; the tab shows their total.
    for (const StockLevel& level : *inputs.stock)
        stock[level.itemId] += level.quantity;
    std::vector<SupplierItem> items;
    // By name, as the catalogue has them.
    for (const Product& product : inputs.lists.products) {
        // The loop goes over the products and not the sums, so goods that were neither sold nor
        // delivered are listed too. The search that the server does for its own rows is done here.
        if (supplierOf(&product) != inputs.tab.choices.value(u"supplier"_s) ||
            !inputs.tab.finds({product.name, product.sku}))
            continue;
        // There are three cases: goods whose stock isn't tracked are unknown, tracked goods at
        // zero or without any level show "0", and the rest show their quantity and unit.
        ReportCell onHand = unknownText;
        if (product.trackStock) {
            const Thousandths quantity = stock.value(product.id);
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
    // This has to come first. An empty choice equals the empty id of goods without a supplier, so
    // tillItems would list those as if they had been chosen.
    if (inputs.tab.choices.value(u"supplier"_s).isEmpty())
        return {.sections = {ReportNote{u"Нийлүүлэгч сонгоно уу."_s}}};
    const ReportAnswer* answer = inputs.answer();
    return {
        .sections = {tableOf({.name = u"suppliers-items"_s, .emptyText = u"Энэ нийлүүлэгчийн бараа алга."_s},
                             itemColumns, answer ? serverItems(inputs, *answer) : tillItems(inputs))}};
}

}  // namespace

// The topics have to cover what tillDeliveries reads.
ReportTabDefinition supplierDeliveriesTab() {
    return {.slug = u"receiving"_s,
            .title = u"Хүлээн авалт"_s,
            .requests = receivingRequests,
            .topics = {SumTopic::deliveries},
            .lists = supplierLists,
            .content = receiving,
            .filters = receivingFilter,
            .searchHint = u"Нийлүүлэгчээр хайх"_s};
}

// Two topics are needed, as tillItems sets what was sold beside what was received; the stock comes
// separately.
ReportTabDefinition supplierItemsTab() {
    return {.slug = u"items"_s,
            .title = u"Бараа"_s,
            .requests = itemRequests,
            .topics = {SumTopic::products, SumTopic::deliveries},
            .showsStock = true,
            .lists = supplierLists,
            .content = items,
            .filters = itemFilter,
            .searchHint = u"Бараа, кодоор хайх"_s};
}

}  // namespace zeq

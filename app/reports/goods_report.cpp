/*
 * Builds the goods report: what was sold, and what came into and left stock, from the server's
 * answer if there is one and from the till's sums otherwise. Each tab turns its source into plain
 * rows, SoldGoods or ProductFlow, and a list of columns turns these into a table. The lists from
 * goodsLists fill in what a source leaves out, such as units, category names and cost. Incoming
 * and outgoing stock share their functions and differ by a direction, which is a query value for
 * the server and a filter on the till's sums.
 */
#include "app/catalog/catalog.h"
#include "app/core/search_text.h"
#include "app/core/text.h"
#include "app/inventory/stock.h"
#include "app/inventory/storage.h"
#include "app/reports/report_definition.h"
#include "app/reports/report_parts.h"
#include "app/reports/sum_writer.h"

namespace zeq {

namespace {

std::optional<ItemUnit> unitOf(const Product* product) {
    return product ? std::optional(product->unit) : std::nullopt;
}

ReportLists goodsLists(const Host& host) {
    return {.products = *host.answer(CatalogProductsQuery{}),
            .categories = *host.answer(CatalogCategoriesQuery{})};
}

/// No report lists more.
const QString mostRows = u"500"_s;

// What was sold.

struct SoldGoods {
    QString name;
    QString category;
    std::optional<Thousandths> quantity;
    std::optional<ItemUnit> unit;
    std::optional<qint64> lines;
    /// Of all that is listed, in hundredths of a percent.
    qint64 share = 0;
    std::optional<Tugriks> amount;
};

// Asked for with the largest amounts first, so the limit cuts off the smallest sellers. itemsSold
// counts and adds up the rows it gets, so its headline and category chart cover the listed goods.
std::vector<ReportRequest> soldRequests(const ReportTab& tab) {
    return {{.path = u"items"_s,
             .days = tab.days,
             .query = {{u"q"_s, tab.search}, {u"sort"_s, u"amount_desc"_s}, {u"limit"_s, mostRows}}}};
}

// Order, category and share are taken as the server gives them. The unit is looked up in the
// catalogue by the row's key, and a share that is missing or not a number becomes 0.
std::vector<SoldGoods> serverGoods(const ReportInputs& inputs, const ReportAnswer& answer) {
    std::vector<SoldGoods> goods;
    for (const ReportRow& row : answer.rows) {
        goods.push_back({row.label, row.attribute(u"category"_s), row.quantity(u"qty.sold"_s),
                         unitOf(productOf(inputs, row.key)), row.value(u"orders.completed_count"_s),
                         row.attribute(u"share_bp"_s).toLongLong(), moneyOf(row, u"sales.grand_total"_s)});
    }
    return goods;
}

std::vector<SoldGoods> tillGoods(const ReportInputs& inputs) {
    QHash<QString, QString> categories;
    for (const ProductCategory& category : inputs.lists.categories)
        categories.insert(category.id, category.name);
    std::vector<SoldGoods> goods;
    qint64 total = 0;
    for (const TillSum& sum : inputs.of(SumTopic::products)) {
        if (!inputs.tab.finds({sum.name, sum.code})) continue;
        const Product* product = productOf(inputs, sum.key);
        // The catalogue's category wins over the one kept with the sum, so a product that was
        // moved is listed under its present one. The sum's groupId serves for products that the
        // list lacks.
        const QString category = product ? product->categoryId.value_or(QString()) : sum.groupId;
        goods.push_back({sum.name, categories.value(category), sum.quantity, fromWire<ItemUnit>(sum.part),
                         sum.lines, 0, wholeTugriks(sum.amount)});
        total += goods.back().amount->value;
    }
    // Shares need the finished total, hence a second pass. The total holds just what the search
    // let through: goods of 7,500 and 2,500 get 75% and 25%, but a search that finds the first
    // alone gives it 100%.
    for (SoldGoods& each : goods)
        each.share = shareInBasisPoints(each.amount->value, total);
    std::ranges::sort(goods, [](const SoldGoods& a, const SoldGoods& b) {
        return a.amount == b.amount ? nameIsBefore(a.name, b.name) : a.amount > b.amount;
    });
    return goods;
}

using GoodsColumn = CellColumn<SoldGoods>;

const std::vector<GoodsColumn> goodsColumns{
    {u"Бараа"_s, GoodsColumn::text, [](const SoldGoods& row) -> ReportCell { return row.name; }},
    {u"Ангилал"_s, GoodsColumn::text,
     [](const SoldGoods& row) -> ReportCell { return row.category.isEmpty() ? unknownText : row.category; }},
    {u"Тоо"_s, GoodsColumn::number,
     [](const SoldGoods& row) { return quantityCell(row.quantity, row.unit); }},
    {u"Баримт"_s, GoodsColumn::number, [](const SoldGoods& row) { return countCell(row.lines); },
     ColumnAggregate::empty, 2},
    {u"Хувь"_s, GoodsColumn::number,
     [](const SoldGoods& row) { return ReportCell(basisPointsText(row.share), double(row.share) / 100); },
     ColumnAggregate::empty, 1},
    {u"Дүн"_s, GoodsColumn::money, [](const SoldGoods& row) { return moneyCell(row.amount); }},
};

// Pieces, kilograms and litres can't be added to each other, so quantities are gathered by unit.
// Goods without a known unit or quantity are missing from these lines but still count in the
// number of kinds.
ReportHeadline soldHeadline(const std::vector<SoldGoods>& goods) {
    std::map<ItemUnit, Thousandths> quantities;
    for (const SoldGoods& each : goods) {
        if (each.unit && each.quantity) quantities[*each.unit] += *each.quantity;
    }
    ReportHeadline headline{.key = u"goods-sold-total"_s,
                            .title = u"Борлуулсан бараа, буцаалт хасаагүй"_s,
                            .value = QString::number(goods.size()) + u" төрөл"_s};
    for (const auto& [unit, label] : {std::pair(ItemUnit::piece, u"Ширхэг"_s),
                                      {ItemUnit::kilogram, u"Жин"_s},
                                      {ItemUnit::litre, u"Литр"_s}}) {
        // For a unit that no row has, [] adds a zero entry, which is then skipped. Pieces are
        // written as a bare number, as their label already says what they are.
        const Thousandths quantity = quantities[unit];
        if (quantity.isZero()) continue;
        headline.lines.push_back(
            {label, unit == ItemUnit::piece ? formatThousandths(quantity) : quantityText(quantity, unit)});
    }
    return headline;
}

ReportContent itemsSold(const ReportInputs& inputs) {
    const ReportAnswer* answer = inputs.answer();
    const auto goods = answer ? serverGoods(inputs, *answer) : tillGoods(inputs);
    // Keyed by name, as that is what the rows carry. Two categories of the same name share one
    // value in the chart, and goods without a category are gathered under unknownText.
    std::map<QString, qint64> categories;
    for (const SoldGoods& each : goods) {
        if (each.amount)
            categories[each.category.isEmpty() ? unknownText : each.category] += each.amount->value;
    }
    ReportChart chart{.key = u"goods-by-category"_s, .title = u"Ангиллаар"_s, .format = wholeMoneyText};
    for (const auto& [category, amount] : categories)
        chart.values.push_back({category, amount});
    return {
        .sections = {tableOf(
            {.name = u"goods-sold"_s, .emptyText = u"Энэ хугацаанд бараа зарагдаагүй."_s, .hasFilters = true},
            goodsColumns, goods)},
        .side = {{soldHeadline(goods), ReportSide::below}, {chart, ReportSide::hidden}}};
}

// What came into stock, and what left it.

std::vector<ReportFilter> flowFilters(const Host& host, std::initializer_list<MovementSource> sources) {
    // flowRequests and tillFlows read the choices by the keys storage and source. The option
    // values are storage ids and the sources' wire texts, which tillFlows compares as they stand,
    // so they can't be swapped for labels.
    ReportFilter storage{u"storage"_s, u"Агуулах"_s, u"Бүх агуулах"_s, {}},
        source{u"source"_s, u"Эх сурвалж"_s, u"Бүх төрөл"_s, {}};
    for (const Storage& each : reportedStorages(host))
        storage.options.push_back({.value = each.id, .label = each.label});
    for (const MovementSource each : sources)
        source.options.push_back({.value = wireText(each), .label = labelOf(each)});
    return {storage, source};
}

// Receipt is offered for incoming goods alone, while order is in both lists: sold goods leave, and
// returned ones come back.
std::vector<ReportFilter> inFilters(const Host& host) {
    using enum MovementSource;
    return flowFilters(host, {receipt, transfer, order, adjustment, recount, consignment});
}
std::vector<ReportFilter> outFilters(const Host& host) {
    using enum MovementSource;
    return flowFilters(host, {order, transfer, adjustment, recount, consignment});
}

std::vector<ReportRequest> flowRequests(const ReportTab& tab, const QString& direction) {
    return {{.path = u"stock-flow"_s,
             .days = tab.days,
             .query = {{u"direction"_s, direction},
                       {u"storage_id"_s, tab.choices.value(u"storage"_s)},
                       {u"source_type"_s, tab.choices.value(u"source"_s)},
                       {u"q"_s, tab.search},
                       {u"limit"_s, mostRows}}}};
}
std::vector<ReportRequest> inRequests(const ReportTab& tab) {
    return flowRequests(tab, u"in"_s);
}
std::vector<ReportRequest> outRequests(const ReportTab& tab) {
    return flowRequests(tab, u"out"_s);
}

struct ProductFlow {
    QString name;
    QString code;
    std::optional<ItemUnit> unit;
    // A reason without an entry moved nothing; movedFor reads it as zero.
    std::map<MovementSource, Thousandths> quantities;
    std::optional<Thousandths> total;
    std::optional<Tugriks> value;
};

std::vector<ProductFlow> serverFlows(const ReportInputs& inputs, const ReportAnswer& answer) {
    std::vector<ProductFlow> flows;
    for (const ReportRow& row : answer.rows) {
        ProductFlow flow{row.label, row.attribute(u"sku"_s),      unitOf(productOf(inputs, row.key)),
                         {},        row.quantity(u"qty.total"_s), moneyOf(row, u"stock.value_estimate"_s)};
        // Goes through the sources that the program knows and asks the row for each one's measure,
        // whose name is "qty." and the source's wire text. An absent measure adds no entry. The
        // total is the server's own figure and isn't added up from these.
        for (const auto& source : namesOf<MovementSource>()) {
            if (const auto quantity = row.quantity(u"qty."_s + QString::fromUtf16(source.wire)))
                flow.quantities[source.value] = *quantity;
        }
        flows.push_back(std::move(flow));
    }
    return flows;
}

// Works in two steps: it adds up the sums by product and source, then walks the catalogue to make
// the rows. So a product that the catalogue lacks gets no row, even if it moved.
std::vector<ProductFlow> tillFlows(const ReportInputs& inputs, bool isInbound) {
    const QString storage = inputs.tab.choices.value(u"storage"_s),
                  reason = inputs.tab.choices.value(u"source"_s);
    QHash<QString, std::map<MovementSource, Thousandths>> moved;
    for (const TillSum& sum : inputs.of(SumTopic::stock)) {
        // The part holds direction, storage and source together. A sum with a source that isn't
        // known is skipped, and an empty choice lets all storages or sources through. With 5
        // received in one storage and 3 in another, no choice gives 8, and choosing the first
        // gives 5.
        const StockFlow flow = StockFlow::ofPart(sum.part);
        const auto source = fromWire<MovementSource>(flow.source);
        if (flow.isInbound == isInbound && source && (storage.isEmpty() || flow.storageId == storage) &&
            (reason.isEmpty() || flow.source == reason))
            moved[sum.key][*source] += sum.quantity;
    }
    std::vector<ProductFlow> flows;
    const ProductList& products = inputs.lists.products;
    // By name, as the catalogue has them.
    for (const Product& product : products) {
        const auto found = moved.constFind(product.id);
        if (found == moved.constEnd() || !inputs.tab.finds({product.name, product.sku})) continue;
        Thousandths total;
        for (const auto& [source, quantity] : *found)
            total += quantity;
        flows.push_back(
            {product.name, product.sku, product.unit, *found, total, costOf(product, products, total)});
    }
    return flows;
}

using FlowColumn = CellColumn<ProductFlow>;

Thousandths movedFor(MovementSource reason, const ProductFlow& row) {
    const auto found = row.quantities.find(reason);
    return found == row.quantities.end() ? Thousandths() : found->second;
}

/// So much of the product moved for this reason.
FlowColumn flowColumn(const QString& title, MovementSource reason) {
    // The reason is captured by value, since the column is used after this function has returned.
    return {title, FlowColumn::number,
            [reason](const ProductFlow& row) { return quantityOrDash(movedFor(reason, row), row.unit); }};
}

/// What was corrected by hand and by counting, whichever way it went.
FlowColumn correctionColumn(const QString& title) {
    return {title, FlowColumn::number, [](const ProductFlow& row) {
                // The two are added with their signs and the size of the result is shown: -2 and
                // -3 give 5, while 5 and -2 offset each other to 3.
                const Thousandths sum =
                    movedFor(MovementSource::adjustment, row) + movedFor(MovementSource::recount, row);
                return quantityOrDash(std::max(sum, -sum), row.unit);
            }};
}

std::vector<FlowColumn> flowColumns(bool isInbound) {
    using enum MovementSource;
    std::vector<FlowColumn> columns{
        {u"Бараа"_s, FlowColumn::text, [](const ProductFlow& row) -> ReportCell { return row.name; }},
        {u"Код"_s, FlowColumn::text, [](const ProductFlow& row) -> ReportCell { return row.code; }}};
    // Order means returns on the way in and sales on the way out. Consignment can be filtered by
    // but has no column, so it shows in the total alone: at the till, 10 received and 4 on
    // consignment read as 10 with a total of 14.
    if (isInbound) {
        columns.push_back(flowColumn(u"Хүлээн авсан"_s, receipt));
        columns.push_back(flowColumn(u"Шилжүүлэг"_s, transfer));
        columns.push_back(flowColumn(u"Буцаалт"_s, order));
        columns.push_back(correctionColumn(u"Засвар"_s));
    } else {
        columns.push_back(flowColumn(u"Борлуулсан"_s, order));
        columns.push_back(flowColumn(u"Шилжүүлэг"_s, transfer));
        columns.push_back(correctionColumn(u"Хасалт"_s));
    }
    columns.push_back({u"Нийт"_s, FlowColumn::number,
                       [](const ProductFlow& row) { return quantityCell(row.total, row.unit); }});
    columns.push_back(
        {u"Үнэлгээ"_s, FlowColumn::money, [](const ProductFlow& row) { return moneyCell(row.value); }});
    return columns;
}

ReportContent stockFlow(const ReportInputs& inputs, bool isInbound) {
    const ReportAnswer* answer = inputs.answer();
    const auto flows = answer ? serverFlows(inputs, *answer) : tillFlows(inputs, isInbound);
    return {.sections = {tableOf({.name = isInbound ? u"goods-in"_s : u"goods-out"_s,
                                  .emptyText = isInbound ? u"Энэ хугацаанд нөөцөд бараа ороогүй."_s
                                                         : u"Энэ хугацаанд нөөцөөс бараа гараагүй."_s},
                                 flowColumns(isInbound), flows)}};
}
ReportContent stockIn(const ReportInputs& inputs) {
    return stockFlow(inputs, true);
}
ReportContent stockOut(const ReportInputs& inputs) {
    return stockFlow(inputs, false);
}

}  // namespace

// Both stock tabs read the same topic, which tillFlows parts by direction. The movements tab names
// a page by its id in place of requests and content.
ReportDefinition goodsReport() {
    const QString search = u"Бараа, кодоор хайх"_s;
    return {u"reports.goods"_s,
            u"goods"_s,
            {{.slug = u"itemsSold"_s,
              .title = u"Борлуулсан бараа"_s,
              .requests = soldRequests,
              .topics = {SumTopic::products},
              .lists = goodsLists,
              .content = itemsSold,
              .searchHint = search},
             {.slug = u"stockIn"_s,
              .title = u"Орлого"_s,
              .requests = inRequests,
              .topics = {SumTopic::stock},
              .lists = goodsLists,
              .content = stockIn,
              .filters = inFilters,
              .searchHint = search},
             {.slug = u"stockOut"_s,
              .title = u"Зарлага"_s,
              .requests = outRequests,
              .topics = {SumTopic::stock},
              .lists = goodsLists,
              .content = stockOut,
              .filters = outFilters,
              .searchHint = search},
             {.slug = u"movements"_s, .title = u"Хөдөлгөөн"_s, .pageId = u"stock.movements"_s}}};
}

}  // namespace zeq

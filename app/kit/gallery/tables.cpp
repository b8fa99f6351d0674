/*
 * Two gallery pages show DataTableView filled with made-up goods. products() computes the rows
 * afresh on each call, columns() says how a product becomes cells, filters and totals, and table()
 * joins both into a table cut to a chosen row count. Each page lambda fills a ListFilterState of
 * its own, hands it to one table and sets further tables beside or below it. The press handlers
 * are empty, so nothing pressed here alters a product.
 */
#include "app/core/text.h"
#include "app/kit/gallery/page.h"
#include "app/kit/tables/data_table_view.h"

namespace zeq::gallery {

namespace {

struct Product {
    QString id;
    QString name;
    QString code;
    QString category;
    int price;
    int stock;
    Instant changed;
    bool isChosen;
};

std::vector<Product> products() {
    const QStringList names{
        u"Сүү 1 л"_s,         u"Үзэмтэй талх"_s, u"Өрөм 500 гр"_s, u"Цагаан идээний багц, өрөм ба ааруул"_s,
        u"Хар цай 100 уут"_s, u"Ундаа 0.5 л"_s,  u"Гурил 2 кг"_s};
    const QStringList categories{u"Сүү, цагаан идээ"_s, u"Талх"_s, u"Ундаа"_s};
    std::vector<Product> all;
    // Values follow from the index alone, so the rows are the same at each start. Seven names and
    // three categories turn independently and repeat as a pair only after 21 rows.
    for (int i = 0; i < 60; ++i) {
        // Rows 0, 9, 18 and so on have an empty barcode. Row 4 costs 1200 + 4 * 350 = 2600 and has
        // 148 % 140 - 4 = 4 in stock. Each row is a day older than the one before, and its 540 to
        // 953 minutes stay within that day.
        all.push_back(
            {u"p%1"_s.arg(i), names[i % names.size()], i % 9 ? u"48650%1"_s.arg(10000000 + i * 7919) : u""_s,
             categories[i % 3], 1200 + i * 350, (i * 37) % 140 - 4,
             startOfDay(QDate(2026, 3, 5).addDays(-i)) + std::chrono::minutes(540 + i * 7), i % 4 == 1});
    }
    return all;
}

TextCell stockCell(const Product& product) {
    // This test must come first, or -4 and 0 would count as few below. Row 0 (-4) is sold out, row
    // 4 (4) is few and row 1 (33) is enough, as exactly 20 would be.
    if (product.stock <= 0) return {.text = u"Дууссан"_s, .tone = TextTone::danger, .badge = true};
    if (product.stock < 20) return {.text = u"Цөөн"_s, .tone = TextTone::warning, .badge = true};
    return {.text = u"Хангалттай"_s, .tone = TextTone::success, .badge = true};
}

std::vector<ListColumn> columns() {
    // Price gives both a text for the cell and a bare number to calculate with. An average may
    // have a fraction, so totalText rounds it before it becomes Tugriks.
    return {
        {.key = u"name"_s,
         .label = u"Бараа"_s,
         .cell = [](const Product& product) { return toneTextCell(product.name); },
         .aggregate = ColumnAggregate::count},
        {.key = u"check"_s,
         .label = u"Сонгох"_s,
         .filter = FilterKind::none,
         .action =
             [](const Product& product) {
                 // The key ends in the product id, so it differs from row to row.
                 return std::optional(
                     CellAction{u"products-check-"_s + product.id, product.name, product.isChosen});
             },
         .onAction = [](const Product&) {}},
        {.key = u"code"_s,
         .label = u"Баркод"_s,
         .cell = [](const Product& product) { return toneTextCell(product.code, TextTone::quiet); },
         .giveWay = 3},
        {.key = u"category"_s,
         .label = u"Ангилал"_s,
         .cell = [](const Product& product) { return toneTextCell(product.category); },
         .filter = FilterKind::list,
         .giveWay = 2},
        {.key = u"price"_s,
         .label = u"Үнэ"_s,
         .cell = [](const Product& product) { return toneTextCell(formatMoney(Tugriks(product.price))); },
         .number = [](const Product& product) { return std::optional<double>(product.price); },
         .totalText = [](double total) { return formatMoney(Tugriks(qRound64(total))); },
         .aggregate = ColumnAggregate::average},
        {.key = u"stock"_s, .label = u"Үлдэгдэл"_s, .cell = stockCell, .filter = FilterKind::list},
        ListColumn::date([](const Product& product) { return std::optional(product.changed); },
                         u"Өөрчилсөн"_s),
    };
}

DataTableView* table(const QString& name, int count = 60) {
    auto* table = new DataTableView(name, columns(), [](const Product& product) { return product.id; });
    auto rows = products();
    // Keeps the first rows: 3 leaves p0 to p2, 0 leaves none. A count above 60 would append blank
    // products that share one empty id, though the id is the row key.
    rows.resize(static_cast<size_t>(count));
    table->setRows(RowList(std::move(rows)));
    table->setEmptyText(u"Хайлтад тохирох бүртгэл олдсонгүй."_s);
    table->whenRowPressed([](const Product&) {});
    table->markRows([](const Product& product) { return product.id == u"p3"; });
    return table;
}

QLayout* sized(DataTableView* table, double width, double height) {
    table->setFixedSize(qRound(width * 0.8), qRound(height * 0.8));
    return &row()->add(table).stretch();
}

const Page wide{
    "tables", [] {
        auto* filtered = table(u"products"_s);
        auto filters = std::make_shared<ListFilterState>();
        // Twelve rows meet both rules: 4, 7, 10 and so on up to 37, priced from 2600 to 14150.
        filters->setNumberRule(u"price"_s, {NumberOperator::between, u"2000"_s, u"15000"_s});
        filters->setSelectedValue(u"category"_s, u"Талх"_s);
        filtered->setFilters(filters);
        return sheet({{u"Filters, totals, a marked row"_s, sized(filtered, 1500, 520)},
                      {u"Three rows, as high as they need"_s, &column()->add(table(u"few"_s, 3))}});
    }};

const Page narrow{
    "narrow-tables", [] {
        auto* filtered = table(u"products"_s);
        auto filters = std::make_shared<ListFilterState>();
        filters->setTextFilter(u"name"_s, u"а"_s);
        // One bound is enough for "more", so the second stays empty. This bound is written with a
        // space between its digits.
        filters->setNumberRule(u"price"_s, {NumberOperator::more, u"2 000"_s, {}});
        filtered->setFilters(filters);
        auto* empty = table(u"none"_s, 0);
        auto* both = row();
        both->gap(24).add(sized(filtered, 440, 640)).add(sized(empty, 440, 640)).stretch();
        return sheet({{u"Narrow, and without rows"_s, both},
                      {u"Scrolled sideways where nothing may leave"_s, sized(table(u"wide"_s), 700, 320)}});
    }};

}  // namespace

}  // namespace zeq::gallery

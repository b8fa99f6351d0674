/*
 * Builds gallery pages for the report charts and metric groups from made-up but repeatable
 * amounts. Small makers turn numbers into a chart, each passing money as the formatter so that raw
 * values are written as currency by one rule. The pages wrap the charts in titled cards and lay
 * them out in a tile grid or a row.
 */
#include "app/core/text.h"
#include "app/kit/charts/column_chart.h"
#include "app/kit/charts/donut_chart.h"
#include "app/kit/charts/report_chart_card.h"
#include "app/kit/charts/report_metrics.h"
#include "app/kit/charts/tile_grid.h"
#include "app/kit/charts/top_bars_chart.h"
#include "app/kit/gallery/page.h"

namespace zeq::gallery {

namespace {

// Has the plain function shape the charts take as a formatter; the number is wrapped in Tugriks
// before formatMoney writes it.
QString money(qint64 value) {
    return formatMoney(Tugriks(value));
}

// Makes count columns starting at 1 March. The dates are built as text with no calendar check, so
// count must stay at or below 31.
Chart* days(int count) {
    auto* chart = new ColumnChart(u"days"_s, money);
    std::vector<ColumnChartBar> columns;
    for (int i = 0; i < count; ++i) {
        // Every seventh column from the fourth is zero, so gaps show: in 31 days these are the
        // 4th, 11th, 18th and 25th. The rest scatter without a random source: i = 1 gives 7919 %
        // 23 = 7, so 180 000 + 7 * 41 500 = 470 500, and the peak is 1 093 000 on the 14th.
        const qint64 value = i % 7 == 3 ? 0 : 180'000 + (i * 7919 % 23) * 41'500;
        // Pads to two digits, so i = 0 gives 03/01; the second text adds the year in front.
        const QString day = u"03/%1"_s.arg(i + 1, 2, 10, QChar(u'0'));
        columns.push_back({day, u"2026/"_s + day, {value}});
    }
    chart->setColumns(columns);
    return chart;
}

Chart* hours() {
    auto* chart = new ColumnChart(u"hours"_s, money);
    std::vector<ColumnChartBar> columns;
    for (int i = 0; i < 24; ++i) {
        const QString hour = u"%1:00"_s.arg(i, 2, 10, QChar(u'0'));
        // Zero before 08:00 and at 23:00. At 08:00, 248 % 11 is 6, so the value is 40 000 + 150
        // 000 = 190 000.
        const qint64 value = i < 8 || i > 22 ? 0 : 40'000 + (i * 31 % 11) * 25'000;
        // Two values per column; the second is a third of the first by whole-number division, 63
        // 333 at 08:00.
        columns.push_back({hour, hour, {value, value / 3}});
    }
    chart->setColumns(columns);
    return chart;
}

Chart* bars(std::vector<ChartValue> items) {
    auto* chart = new TopBarsChart(u"bars"_s, money);
    chart->setItems(std::move(items));
    return chart;
}

Chart* donut(std::vector<ChartValue> slices) {
    auto* chart = new DonutChart(u"donut"_s, money);
    chart->setSlices(std::move(slices));
    return chart;
}

// Listed from largest to smallest. Two pages read it, and bars takes its list by value, so the
// move there empties a copy and leaves this one whole.
const std::vector<ChartValue> categories{
    {u"Сүү, цагаан идээ"_s, 4'820'000}, {u"Талх, нарийн боов"_s, 3'100'500},
    {u"Өглөөний цай"_s, 2'480'000},     {u"Ундаа"_s, 910'000},
    {u"Үзэм, самар"_s, 640'000},        {u"Бусад бараа"_s, 120'000}};

QWidget* grid(TileGrid::Style style, const std::vector<QWidget*>& tiles) {
    auto* grid = new TileGrid(style);
    for (QWidget* tile : tiles)
        grid->addWidget(tile);
    return holder(grid);
}

const Page charts{
    "charts", [] {
        auto* all = column();
        all->insets(24).gap(16);
        // The last card gets an empty list, to show a chart without data. The donut's parts total
        // 12 480 000, so they come to about 59.7% and 40.3%.
        all->add(grid(
            {.leastWidth = 300, .mostColumns = 3},
            {new ReportChartCard(u"Өдрөөр"_s, days(14)), new ReportChartCard(u"Цагаар"_s, hours()),
             new ReportChartCard(u"Салбар бүрийн борлуулалт"_s, bars(categories)),
             new ReportChartCard(u"Гишүүний борлуулалтын хувь"_s,
                                 donut({{u"Гишүүн"_s, 7'450'000}, {u"Гишүүн биш"_s, 5'030'000}})),
             new ReportChartCard(u"Эзлэх хувь"_s, bars({{u"Бэлэн мөнгө"_s, 820'000}, {u"Карт"_s, 614'500}})),
             new ReportChartCard(u"Ангиллаар"_s, bars({}))}));
        all->stretch();
        return holder(all);
    }};

const Page filled{"chart-filled", [] {
                      auto* one = new ReportChartCard(u"Өдрөөр"_s, days(31), true);
                      auto* other = new ReportChartCard(u"Ангиллаар"_s, bars(categories), true);
                      auto* cards = row();
                      // The stretch factors share the width 3 to 2, giving the 31 columns more
                      // room than the bars.
                      cards->insets(24).gap(16).add(one, 3).add(other, 2);
                      QWidget* page = holder(cards);
                      page->setMinimumHeight(560);
                      return page;
                  }};

const Page metrics{
    "report-figures", [] {
        auto* group = new ReportMetricGroup;
        // The two level 1 rows break down the highlighted one: 2 750 000 + 500 000 = 3 250 000.
        // Rows filled by position need an empty {} to skip a member; the named ones can leave it
        // out.
        group->setMetrics(
            {{u"members-receipts"_s, u"Гишүүнтэй баримт"_s, u"1 284"_s, u"Гишүүн бүртгэсэн баримтын тоо."_s},
             {u"members-sales"_s, u"Гишүүдийн худалдан авалт"_s, u"124 500 000 ₮"_s, {}, u"Буцаалт хассан"_s},
             {u"members-share"_s, u"Нийт борлуулалтад эзлэх хувь"_s, u"59.7%"_s},
             {.id = u"credit-given"_s,
              .label = u"Кредитээр өгсөн"_s,
              .value = u"3 250 000 ₮"_s,
              .highlighted = true},
             {.id = u"credit-members"_s, .label = u"Гишүүд"_s, .value = u"2 750 000 ₮"_s, .level = 1},
             {.id = u"credit-companies"_s,
              .label = u"Байгууллага"_s,
              .value = u"500 000 ₮"_s,
              .detail = u"2 гэрээ"_s,
              .level = 1},
             {u"credit-paid"_s, u"Кредит төлсөн"_s, u"1 900 000 ₮"_s},
             {u"bonus"_s, u"Олгосон оноо"_s, u"48 200"_s}});
        auto* compact = new ReportMetricGroup(true);
        compact->setMetrics({{u"vat"_s, u"НӨАТ"_s, u"1 248 000 ₮"_s},
                             {u"city"_s, u"НХАТ"_s, u"86 400 ₮"_s},
                             {u"registered"_s, u"Бүртгэгдсэн"_s, u"1 330 000 ₮"_s},
                             {u"unregistered"_s, u"Бүртгэгдээгүй"_s, u"—"_s}});
        auto* all = column();
        all->insets(24).gap(24).add(group).add(compact).stretch();
        return holder(all);
    }};

}  // namespace

}  // namespace zeq::gallery

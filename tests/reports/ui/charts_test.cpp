/*
 * Tests the charts, figures and tables of the reports, from the inside out. The first tests call
 * the functions that work out places and sizes and compare plain numbers. The later ones show
 * widgets in a ShownStage and find them, or the parts painted inside them, by keys such as
 * "days-1", made of a name and a place. Where a widget gets new data, the tests also check what
 * becomes of its old parts, its selection or its height.
 */
#include <gmock/gmock.h>

#include "app/kit/fields/kit_text_field.h"
#include "app/kit/marks/label.h"
#include "app/reports/report_parts.h"
#include "app/reports/ui/charts/column_chart.h"
#include "app/reports/ui/charts/donut_chart.h"
#include "app/reports/ui/charts/donut_ring.h"
#include "app/reports/ui/charts/report_chart_card.h"
#include "app/reports/ui/charts/top_bars_chart.h"
#include "app/reports/ui/report_metrics.h"
#include "app/reports/ui/report_table.h"
#include "tests/kit/shown_stage.h"

namespace zeq {

namespace {

// Neither groups digits nor adds a currency, so that tips can be compared with bare numbers.
QString plainNumber(qint64 value) {
    return QString::number(value);
}

// Each inner list is one column, and its values are the series stacked in it. The size is read
// before the column is added, so names count from 0: "0" with "Day 0", then "1" with "Day 1".
ColumnChart* columnsOf(const std::vector<std::vector<qint64>>& values) {
    auto* chart = new ColumnChart(u"days"_s, plainNumber);
    std::vector<ColumnChartBar> columns;
    for (const auto& each : values)
        columns.push_back({u"%1"_s.arg(columns.size()), u"Day %1"_s.arg(columns.size()), each});
    chart->setColumns(columns);
    return chart;
}

}  // namespace

// 24 columns in 288 pixels have 12 each, while a label takes 38, so only some can have one. The
// peak has to be among them. With a step of 5 only the peak at 0 falls on a step of its own
// accord; 1, 22 and 23 crowd the ends, and 9 stands right beside 10.
TEST(ColumnAxis, KeepsLabelsApartAndInside) {
    for (const int peak : {0, 1, 9, 22, 23}) {
        const ColumnAxis axis{24, peak, 288, 38};
        EXPECT_EQ(axis.step(), 5);
        const std::vector<int> shown = axis.labelled(std::vector<double>(24, 38));
        EXPECT_THAT(shown, testing::Contains(peak));
        EXPECT_GE(shown.size(), 3U);
        // Lets the first label begin at 0, as the check below asks for a gap of 4 after the one
        // before.
        double end = -4;
        for (const int column : shown) {
            const double left = axis.textLeft(column, 38);
            EXPECT_GE(left, end + 4) << "peak " << peak << ", column " << column;
            end = left + 38;
        }
        EXPECT_LE(end, 288);
    }
    // At 100 pixels a column each label would fit, and still 24 columns are labelled by threes;
    // seven are all labelled.
    EXPECT_EQ((ColumnAxis{24, 0, 2400, 38}.step()), 3);
    EXPECT_EQ((ColumnAxis{7, 0, 700, 38}.step()), 1);
}

// 50 of 100 on a height of 200 reaches 100 and is cut to 98, which leaves a gap of 2 before the
// next. The -10 gets no segment, so the second one belongs to series 2. The topmost ends at the
// full 200, without a gap.
TEST(ColumnSegments, StackWithGapsAndLeaveOutWhatIsNegative) {
    const auto stacked = columnSegments({50, -10, 25, 25}, 100, 200);
    ASSERT_EQ(stacked.size(), 3U);
    EXPECT_EQ(stacked[0].to, 98);
    EXPECT_EQ(stacked[1].series, 2);
    EXPECT_EQ(stacked[1].from, 100);
    EXPECT_EQ(stacked[2].to, 200);
    // To scale this would be a ten-thousandth of a pixel; whatever was sold stays visible with 1.
    EXPECT_EQ(columnSegments({1}, 1'000'000, 100).front().to, 1);
    // The scale is the net 50, on which 100 would be twice as high as the chart; it is held at the
    // top.
    EXPECT_EQ(columnSegments({100, -50}, 50, 100).front().to, 100);
    EXPECT_TRUE(columnSegments({0}, 100, 100).empty());
}

// Without the negative and the zero six values are left, one more than there are bars. The four
// largest stand alone, and 20 and 1 are gathered as 21.
TEST(RankedBars, GatherTheSmallOnes) {
    const std::vector<ChartValue> six{{u"f"_s, 1}, {u"a"_s, 60}, {u"x"_s, -5}, {u"b"_s, 50},
                                      {u"z"_s, 0}, {u"c"_s, 40}, {u"d"_s, 30}, {u"e"_s, 20}};
    const auto bars = rankedBars(six);
    ASSERT_EQ(bars.size(), 5U);
    EXPECT_EQ(bars[0].label, u"a"_s);
    EXPECT_EQ(bars[4].label, u"Бусад"_s);
    EXPECT_EQ(bars[4].value, 21);
    // Without "f" five values are left. They fit, so the last bar keeps its own name.
    EXPECT_EQ(rankedBars({six.begin() + 1, six.end()}).back().label, u"e"_s);
}

// `place` is the place among the values given, so the zero in front makes the first arc's place 1.
// Each half gives up 0.04 radians, which is 2 pixels at a radius of 50.
TEST(DonutArcs, CoverThePositiveValues) {
    const double turn = 2 * M_PI;
    const auto halves = donutArcs({0, 5, 5}, 50, 1);
    ASSERT_EQ(halves.size(), 2U);
    EXPECT_EQ(halves[0].place, 1);
    EXPECT_NEAR(halves[0].sweep, turn / 2 - 0.04, 1e-9);
    // An arc alone has no neighbour and closes the ring without a gap.
    const auto one = donutArcs({0, 7}, 50, 1);
    ASSERT_EQ(one.size(), 1U);
    EXPECT_NEAR(one[0].sweep, turn, 1e-9);
    // With a quarter of the ring drawn, the first value's half isn't finished yet, and the second
    // has no arc at all.
    const auto begun = donutArcs({5, 5}, 50, 0.25);
    ASSERT_EQ(begun.size(), 1U);
    EXPECT_NEAR(begun[0].sweep, turn / 4 - 0.02, 1e-9);
    EXPECT_TRUE(donutArcs({0, 0}, 50, 1).empty());
    // A negative value must not turn the ring more than once.
    double sum = 0;
    // Measured against the net sum of 20, the 30 and the 10 would make two whole turns.
    for (const DonutArc& arc : donutArcs({30, -20, 10}, 50, 1))
        sum += arc.sweep;
    EXPECT_LT(sum, turn);
}

TEST(ColumnChart, AnswersForItsColumnsAndForNone) {
    ColumnChart* chart = columnsOf({{10, 5}, {20, 10}, {0}, {30}});
    ShownStage window(holder(&column()->add(chart).stretch()));
    const Spot second = window.spot(u"days-1"_s);
    ASSERT_TRUE(second);
    EXPECT_EQ(chart->part(1).tip, u"Day 1\n20\n10"_s);
    EXPECT_EQ(chart->partAt(chart->part(3).box.center()), 3);
    // Figures show at once below the pointer, and not before.
    const auto widgets = [&] { return window.stage.findChildren<QWidget*>().size(); };
    // The figures are a widget of their own, so one more child of the stage tells that they show.
    const auto before = widgets();
    QTest::mouseMove(chart, second.box().center());
    settle();
    EXPECT_EQ(widgets(), before + 1);
    // The arrows go from column to column.
    second.focus();
    window.key(Qt::Key_Right);
    EXPECT_EQ(chart->currentPart(), 2);

    // Both columns come to 0, the second as 5 - 5, so no part is left to point at. The selection,
    // which stood at 2, has to go as well, while the height stays.
    chart->setColumns({{u"1"_s, u"1"_s, {0}}, {u"2"_s, u"2"_s, {5, -5}}});
    settle();
    EXPECT_EQ(chart->partCount(), 0);
    EXPECT_EQ(chart->currentPart(), -1);
    EXPECT_EQ(chart->height(), 192);
}

// 2 of 3 is shown as 67%. A slice of 0 has no arc and still keeps its line in the legend.
TEST(DonutChart, LegendSharesAreOfTheNetTotal) {
    auto* chart = new DonutChart(u"share"_s, plainNumber);
    chart->setSlices({{u"Гишүүн"_s, 2}, {u"Гишүүн биш"_s, 1}, {u"Шинэ"_s, 0}});
    ShownStage window(holder(&column()->add(chart).stretch()));
    EXPECT_EQ(chart->part(0).tip, u"Гишүүн\n2 · 67%"_s);
    EXPECT_EQ(chart->part(2).value, u"0 · 0%"_s);
    // 2 and -2 come to a net 0, of which there are no shares, so the legend is empty, too.
    chart->setSlices({{u"Гишүүн"_s, 2}, {u"Буцаалт"_s, -2}});
    EXPECT_EQ(chart->partCount(), 0);
}

// The charts are alike but for the height asked for. What is left depends on the window, so the
// filled one is only held against a lower bound.
TEST(ReportChartCard, GivesItsChartTheUsualHeightOrAllThatIsLeft) {
    ColumnChart* usual = columnsOf({{1}});
    ColumnChart* filling = columnsOf({{1}});
    auto* cards = row();
    cards->add(new ReportChartCard(u"Өдрөөр"_s, usual, Chart::Height::usual));
    cards->add(new ReportChartCard(u"Цагаар"_s, filling, Chart::Height::filled));
    ShownStage window(holder(cards));
    EXPECT_EQ(usual->height(), 192);
    EXPECT_GT(filling->height(), 500);
}

// Level 1 puts a figure on the card before it, as "returns" goes on that of "sales". "first" has
// the same level but nothing before it, and gets a card of its own. Cards are equally high,
// however much they hold.
TEST(ReportMetricGroup, PutsFiguresOnTheCardBeforeThem) {
    auto* group = new ReportMetricGroup;
    group->setMetrics({{.id = u"first"_s, .label = u"A"_s, .value = u"1"_s, .level = 1},
                       {.id = u"sales"_s, .label = u"B"_s, .value = u"2"_s},
                       {.id = u"returns"_s, .label = u"C"_s, .value = u"3"_s, .detail = u"D"_s, .level = 1}});
    ShownStage window(holder(&column()->add(group).stretch()));
    const auto widget = [&](const QString& key) { return window.spot(key).widget; };
    ASSERT_TRUE(widget(u"statement-first"_s) && widget(u"statement-sales"_s));
    EXPECT_TRUE(widget(u"statement-sales"_s)->isAncestorOf(widget(u"statement-returns-value"_s)));
    EXPECT_EQ(widget(u"statement-first"_s)->height(), widget(u"statement-sales"_s)->height());

    // New values are written into the cards that stand.
    const QWidget* card = widget(u"statement-sales"_s);
    // "sales" has to keep its widget, which is why the pointer is compared, and "returns", now
    // left out, has to disappear.
    group->setMetrics({{.id = u"first"_s, .label = u"A"_s, .value = u"1"_s},
                       {.id = u"sales"_s, .label = u"B"_s, .value = u"7"_s}});
    settle();
    EXPECT_EQ(widget(u"statement-sales"_s), card);
    EXPECT_EQ(static_cast<Label*>(widget(u"statement-sales-value"_s))->text(), u"7"_s);
    EXPECT_FALSE(window.spot(u"statement-returns"_s));
}

// A row's key is its place before filtering: with "Нэг" filtered out, "Хоёр" is still row 1, and
// that is what a press reports. The count is 1 for two tills, because the one without an amount
// shows a dash. The filter is typed in lower case and has to match all the same.
TEST(ReportTable, KeepsItsRowKeysAndCountsNoDash) {
    QStringList pressed;
    using Till = std::pair<QString, std::optional<Tugriks>>;
    using Column = CellColumn<Till>;
    const ReportTable report =
        tableOf({.name = u"cash-table"_s, .hasFilters = true},
                std::vector<Column>{
                    {u"Касс"_s, Column::text, [](const Till& till) -> ReportCell { return till.first; }},
                    {u"Дүн"_s, Column::money, [](const Till& till) { return moneyCell(till.second); },
                     ColumnAggregate::count}},
                std::vector<Till>{{u"Нэг"_s, {}}, {u"Хоёр"_s, Tugriks(500)}});
    ShownStage window(reportTable(report, [&](const QString& row) { pressed << row; }));
    const Spot total = window.spot(u"cash-table-total-1"_s);
    EXPECT_EQ(dynamic_cast<PaintedParts&>(*total.widget).part(total.part).name, u"Тоо 1"_s);
    auto* field = dynamic_cast<KitTextField*>(window.spot(u"cash-table-filter-0"_s).widget);
    typeInto(field, u"хоёр"_s);
    EXPECT_FALSE(window.spot(u"cash-table-row-0"_s));
    window.press(u"cash-table-row-1"_s);
    EXPECT_EQ(pressed, QStringList{u"1"_s});
}

}  // namespace zeq

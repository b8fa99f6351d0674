/*
 * Checks the filters and totals of tables on plain rows, without a window. The rows are Items and
 * the shared columns say how to read them: a cell gives the text, number and time give the values
 * to compare. A ListFilterState holds the choices, and applyListFilters() returns the rows that
 * pass them; computeColumnTotal() makes the text of one total, and TableTotalsStore keeps the
 * chosen kinds in a file.
 */
#include <gmock/gmock.h>

#include <QTemporaryDir>

#include "app/core/literals.h"
#include "app/kit/tables/column_totals.h"
#include "app/kit/tables/list_filter.h"

namespace zeq {

namespace {

using testing::ElementsAre;

// Price and time may be missing, which is how the tests get rows that have nothing to compare.
struct Item {
    QString name;
    std::optional<double> price = {};
    std::optional<Instant> time = {};
};

// The tests pick columns by position, so the order matters: 1 is the kind, 2 the price and 3 the
// date. The price's cell is blank on purpose of these tests: rules and totals have to come from
// its number.
const std::vector<ListColumn>& columns() {
    static const std::vector<ListColumn> all{
        {.key = u"name"_s, .cell = [](const Item& item) { return toneTextCell(item.name); }},
        {.key = u"kind"_s,
         .cell = [](const Item& item) { return toneTextCell(item.name.left(1)); },
         .filter = FilterKind::list},
        {.key = u"price"_s,
         .label = u"Үнэ"_s,
         .cell = [](const Item&) { return TextCell(); },
         .number = [](const Item& item) { return item.price; }},
        ListColumn::date([](const Item& item) { return item.time; })};
    return all;
}

QStringList namesOf(const RowList& rows) {
    QStringList names;
    for (int i = 0; i < rows.size(); ++i)
        names << rows.at<Item>(i).name;
    return names;
}

}  // namespace

TEST(FilterNumber, TakesWhatPeopleType) {
    // A comma is a decimal point, so "1,000" is 1 and not a thousand, while spaces only group
    // digits. Empty text, letters and "nan" give no number at all.
    const std::vector<std::pair<QString, std::optional<double>>> cases{
        {u"2 500 ₮"_s, 2500}, {u"7,5"_s, 7.5}, {u"1,000"_s, 1.0}, {u"15%"_s, 15}, {u"-3"_s, -3},
        {u"12."_s, 12},       {{}, {}},        {u"абв"_s, {}},    {u"nan"_s, {}}};
    for (const auto& [text, number] : cases)
        EXPECT_EQ(parseFilterNumber(text), number) << text.toStdString();
}

TEST(ListFilter, ComparesNumbers) {
    const RowList rows(
        std::vector<Item>{{u"a"_s, 10}, {u"b"_s, 50}, {u"c"_s, 75}, {u"d"_s, 100}, {u"none"_s}});
    using enum NumberOperator;
    // Less and more leave out the bound itself. Between includes both ends, takes them in either
    // order, so that 100 and 50 find 50, 75 and 100, and is open where the second is missing. A
    // rule that can't be read filters nothing: even the row without a price stays.
    const std::vector<std::pair<NumberRule, QStringList>> cases{
        {{equal, u"10,0"_s}, {u"a"_s}},
        {{less, u"50"_s}, {u"a"_s}},
        {{more, u"50"_s}, {u"c"_s, u"d"_s}},
        {{between, u"100"_s, u"50"_s}, {u"b"_s, u"c"_s, u"d"_s}},
        {{between, u"75"_s, {}}, {u"c"_s, u"d"_s}},
        {{more, u"x"_s}, {u"a"_s, u"b"_s, u"c"_s, u"d"_s, u"none"_s}}};
    for (const auto& [rule, names] : cases) {
        ListFilterState state;
        state.setNumberRule(u"price"_s, rule);
        EXPECT_EQ(namesOf(applyListFilters(state, columns(), rows)), names) << rule.first.toStdString();
        EXPECT_EQ(state.isActive(), rule.first != u"x"_s);
    }
}

TEST(ListFilter, FindsARowUnderTheDayThatItShows) {
    // Half past midnight in Ulaanbaatar is still the day before in UTC.
    const Instant late = startOfDay(QDate(2026, 3, 8)) + 30min;
    const RowList rows(std::vector<Item>{{u"late"_s, {}, late}, {u"none"_s}});
    EXPECT_EQ(columns()[3].plainText(rows[0]), u"2026/03/08 00:30"_s);
    ListFilterState state;
    // Both ends are whole days, so a range from a day to itself finds all of that day.
    state.setDateRange(u"date"_s, DateRange{QDate(2026, 3, 8), QDate(2026, 3, 8)});
    EXPECT_EQ(namesOf(applyListFilters(state, columns(), rows)), QStringList{u"late"_s});
    state.setDateRange(u"date"_s, DateRange{QDate(2026, 3, 7), QDate(2026, 3, 7)});
    EXPECT_TRUE(applyListFilters(state, columns(), rows).isEmpty());
}

TEST(ListFilter, CountsOptionsWithoutTheColumnsOwnChoice) {
    const RowList rows(std::vector<Item>{{u"Сүү"_s, 10}, {u"Самар"_s, 50}, {u"Талх"_s, 10}, {u" "_s, 10}});
    ListFilterState state;
    state.setSelectedValue(u"kind"_s, u"С"_s);
    state.setNumberRule(u"price"_s, {NumberOperator::equal, u"10"_s});
    QStringList labels;
    for (const auto& option :
         choiceOptionsWithCounts(state, columns(), columns()[1], rows, u"t-filter-kind"_s))
        labels << option.key + u'|' + option.label;
    // The choice of С is ignored here but the price rule is not, which leaves Сүү, Талх and the
    // blank name: three in all. Самар costs 50 and is not counted under С. The blank kind counts
    // towards all but gets no option of its own.
    EXPECT_EQ(labels, (QStringList{u"t-filter-kind-all|Бүгд (3)"_s, u"picker-row-С|С (1)"_s,
                                   u"picker-row-Т|Т (1)"_s}));
}

TEST(ListFilter, TellsOnlyOfChanges) {
    ListFilterState state;
    int told = 0;
    const Watch watch = state.watch([&] { ++told; });
    // Clearing what is clear and setting an empty text change nothing, so nobody is told.
    state.clearAllFilters();
    state.setTextFilter(u"name"_s, {});
    EXPECT_EQ(told, 0);
    // The case doesn't matter and the text may stand anywhere: СҮ finds "Хар сүү".
    state.setTextFilter(u"name"_s, u"СҮ"_s);
    const RowList rows(std::vector<Item>{{u"Хар сүү"_s}, {u"—"_s}, {u"Талх"_s}});
    EXPECT_EQ(namesOf(applyListFilters(state, columns(), rows)), QStringList{u"Хар сүү"_s});
    state.clearAllFilters();
    EXPECT_EQ(told, 2);
    EXPECT_FALSE(state.columnHasFilter(u"name"_s));
}

TEST(ColumnTotal, OfEveryKind) {
    using enum ColumnAggregate;
    // The sum is 1 - 1500 + 1234567 = 1233068, and the row without a price isn't counted. Of the
    // names the blank one is left out, and "A" and "a" are distinct, which makes 2.
    const RowList rows(std::vector<Item>{{u"A"_s, 1}, {u"a"_s, -1500}, {u" "_s}, {u"a"_s, 1234567}});
    const ListColumn& name = columns()[0];
    const ListColumn& price = columns()[2];
    const std::vector<std::tuple<const ListColumn*, ColumnAggregate, RowList, std::optional<QString>>> cases{
        {&price, sum, rows, u"1 233 068"_s}, {&price, min, rows, u"-1 500"_s},
        {&price, max, rows, u"1 234 567"_s}, {&price, count, rows, u"3"_s},
        {&price, sum, {}, u"—"_s},           {&price, count, {}, u"0"_s},
        {&name, count, rows, u"3"_s},        {&name, distinct, rows, u"2"_s},
        {&name, sum, rows, u"—"_s},          {&name, empty, rows, std::nullopt},
    };
    for (const auto& [column, aggregate, of, text] : cases) {
        EXPECT_EQ(computeColumnTotal(*column, aggregate, of), text)
            << column->key.toStdString() << ' ' << nameOf(aggregate).toStdString();
    }
}

TEST(TotalsStore, KeepsChoicesAndSkipsBadOnes) {
    const QTemporaryDir folder;
    const DeviceFile file(folder.filePath(u"zeq_table_totals.json"_s));
    // A key is the table and the column with a dot between. An unknown kind and a value that is no
    // string are skipped without spoiling the entries beside them.
    file.write(R"({"items.price":"sum","items.name":"median","items.code":7,"stock.price":"max"})");
    TableTotalsStore first(file);
    EXPECT_EQ(first.find(u"items"_s, u"price"_s), ColumnAggregate::sum);
    EXPECT_EQ(first.find(u"items"_s, u"name"_s), std::nullopt);
    EXPECT_EQ(first.find(u"items"_s, u"code"_s), std::nullopt);
    // Empty is a choice that gets stored, unlike nullopt, which means that nothing was chosen.
    first.set(u"items"_s, u"price"_s, ColumnAggregate::empty);
    // A second store on the same file sees the change while the first still lives, so set() has
    // written it, and has kept the entry of the other table.
    TableTotalsStore again(file);
    EXPECT_EQ(again.find(u"items"_s, u"price"_s), ColumnAggregate::empty);
    EXPECT_EQ(again.find(u"stock"_s, u"price"_s), ColumnAggregate::max);
}

}  // namespace zeq

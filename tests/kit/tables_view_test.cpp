/*
 * Drives tables and the list pages around them in a shown window. One half checks DataTableView by
 * itself: when it turns narrow, which columns it shows, and how filters, order, totals and presses
 * work. The other half checks RecordListPage, which adds a search, dialogs for editing and rows
 * that come late, from a worker or portion by portion. Rows are made by number, so the expected
 * counts can be worked out from the ids. Most checks look for parts by keys that begin with the
 * table's name, such as "items-row-5".
 */
#include <gmock/gmock.h>

#include <QKeyEvent>
#include <QScrollBar>

#include "app/core/workers.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/fields/kit_text_field.h"
#include "app/kit/layout/box.h"
#include "app/kit/overlays/app_dialog.h"
#include "app/kit/tables/data_table_view.h"
#include "app/kit/tables/narrow_row.h"
#include "app/kit/tables/record_list_page.h"
#include "tests/kit/shown_stage.h"

namespace zeq {

namespace {

struct Item {
    QString id;
    QString name;
    int price = 0;
};

// Row i has the id i and costs 100 times i, so items(5) has prices from 0 to 400.
std::vector<Item> items(int count) {
    std::vector<Item> all;
    for (int i = 0; i < count; ++i)
        all.push_back({QString::number(i), u"Бараа %1"_s.arg(i), i * 100});
    return all;
}

// The code is the one column that may give way when room is short, and the price the one with
// numbers to total.
std::vector<ListColumn> columns() {
    return {{.key = u"name"_s,
             .label = u"Нэр"_s,
             .cell = [](const Item& item) { return toneTextCell(item.name); }},
            {.key = u"code"_s,
             .label = u"Код"_s,
             .cell = [](const Item& item) { return toneTextCell(u"код "_s + item.id); },
             .giveWay = 1},
            {.key = u"price"_s,
             .label = u"Үнэ"_s,
             .cell = [](const Item& item) { return toneTextCell(QString::number(item.price)); },
             .number = [](const Item& item) { return std::optional<double>(item.price); }}};
}

DataTableView* table(int count, std::vector<ListColumn> of = columns()) {
    auto* table = new DataTableView(u"items"_s, std::move(of), [](const Item& item) { return item.id; });
    table->setRows(RowList(items(count)));
    return table;
}

}  // namespace

TEST(DataTable, BecomesNarrowBelow560) {
    // The order of the widths matters, since 560 gives both answers: the table is wide there when
    // it opens, but stays narrow when it comes back from 559.
    ShownStage window(table(5), {560, 500});
    // Back again only where a page's bar that comes with the columns still leaves them their room.
    for (const auto& [width, isWide] : {std::pair(560, true), {559, false}, {560, false}, {600, true}}) {
        window.stage.resize(width, 500);
        settle();
        EXPECT_EQ(bool(window.spot(u"items-head-name"_s)), isWide) << width;
    }
}

TEST(DataTable, BecomesNarrowInsteadOfScrollingInLittleRoom) {
    // Four more columns need more room than 650 has, though that is well above 560, so the table
    // turns narrow; at 740 they fit.
    auto wide = columns();
    for (int i = 0; i < 4; ++i) {
        wide.push_back({.key = u"more%1"_s.arg(i), .label = u"Бусад"_s, .cell = [](const Item&) {
                            return TextCell{.text = u"нэлээд урт текст"_s};
                        }});
    }
    ShownStage window(table(5, std::move(wide)), {650, 500});
    EXPECT_FALSE(window.spot(u"items-head-name"_s));
    window.stage.resize(740, 500);
    settle();
    EXPECT_TRUE(window.spot(u"items-head-name"_s));
}

TEST(NarrowRow, TellsItsColumnsWithNamesInUpToTwoLines) {
    const Theme theme;
    TableModel model{.columns = columns()};
    // The look points into the theme, which therefore has to outlive the model.
    model.style.emplace(Look{.theme = &theme.now()});
    // This column takes the end of a narrow row, so the price, which is also a number, goes among
    // the details.
    model.columns.push_back({.key = u"cost"_s,
                             .label = u"Өртөг"_s,
                             .cell = [](const Item&) { return TextCell{u"7"_s}; },
                             .number = [](const Item&) { return std::optional(7.0); },
                             .endsNarrowRows = true});
    const Item named{u"1"_s, u"Талх"_s, 1500};
    // At 500 both details fit on one line with a dot between; at 110 each gets its own.
    const NarrowRow row = narrowRow(model, &named, 500);
    EXPECT_EQ(row.endLabel, u"Өртөг");
    EXPECT_EQ(row.details, QStringList{u"код 1 · Үнэ 1500"_s});
    EXPECT_EQ(narrowRow(model, &named, 110).details, QStringList({u"код 1"_s, u"Үнэ 1500"_s}));
    const Item nameless{u"2"_s, {}, 900};
    // The title is the index of a column: the name is empty, so column 1, the code, takes its
    // place.
    EXPECT_EQ(narrowRow(model, &nameless, 500).title, 1) << "a row doesn't begin with a dash";
}

TEST(DataTable, ShowsOnlyWholeTotalsWhereItIsNarrow) {
    std::vector<ListColumn> of = columns();
    // Eight copies of the price, each with a sum, are more than 420 can hold. The last stays and
    // the first is dropped rather than cut.
    for (int i = 0; i < 8; ++i) {
        of.push_back(columns().back());
        of.back().key += QString::number(i);
        of.back().aggregate = ColumnAggregate::sum;
    }
    ShownStage window(table(5, of), {420, 500});
    EXPECT_TRUE(window.spot(u"items-total-price7"_s));
    EXPECT_FALSE(window.spot(u"items-total-price0"_s));
}

TEST(DataTable, FiltersOnASheetWhereItIsNarrow) {
    std::vector<ListColumn> of = columns();
    // Gives the sheet a date to filter by; row i falls 100 times i days after the epoch.
    of.push_back(ListColumn::date([](const Item& item) { return std::optional(Instant(item.price * 24h)); }));
    auto* view = table(50, of);
    view->setFilters(std::make_shared<ListFilterState>());
    ShownStage window(view, {420, 700});
    window.press(u"items-filters"_s);
    ASSERT_TRUE(window.spot(u"items-filter-sheet"_s));
    auto* name = window.stage.findChild<KitTextField*>(u"items-filter-name"_s);
    ASSERT_TRUE(name);
    // Finds 4 and 40 to 49, which makes the 11 rows that the button offers, and does so regardless
    // of case.
    typeInto(name, u"бараа 4"_s);
    EXPECT_EQ(window.spot(u"items-filters-show"_s).widget->accessibleName(), u"11 мөр харах"_s);
    window.press(u"items-filter-date"_s);
    // Escape may close only what the date opened: the next press needs the sheet to be there
    // still.
    window.key(Qt::Key_Escape);
    window.press(u"items-filters-clear"_s);
    EXPECT_EQ(window.spot(u"items-filters-show"_s).widget->accessibleName(), u"50 мөр харах"_s);
    window.press(u"items-filters-show"_s);
    EXPECT_FALSE(window.spot(u"items-filter-sheet"_s));
}

TEST(DataTable, APressBesideAFilterMeansNothing) {
    auto* view = table(50);
    view->setFilters(std::make_shared<ListFilterState>());
    ShownStage window(view);
    const Spot rule = window.spot(u"items-filter-price-rule"_s);
    ASSERT_TRUE(rule);
    // In the gap between the rule and its number, and above that.
    for (const int high : {rule.widget->height() / 2, -2}) {
        // Two pixels right of the rule, once at half its height and once two pixels above its top.
        const QPoint beside = rule.widget->mapTo(&window.stage, QPoint(rule.widget->width() + 2, high));
        // The events go to the window, which finds the widget under the place itself. Sent to a
        // widget directly, they would skip the very choice that is tested.
        QTest::mousePress(window.stage.windowHandle(), Qt::LeftButton, {}, beside);
        QTest::mouseMove(window.stage.windowHandle(), beside + QPoint(1, 0));
        QTest::mouseRelease(window.stage.windowHandle(), Qt::LeftButton, {}, beside);
        settle();
    }
    // The filter must still be there after both presses, so neither was taken for something else.
    EXPECT_TRUE(window.spot(u"items-filter-price"_s));
}

TEST(DataTable, AFingerFiltersNumbersByAPad) {
    auto* view = table(50);
    view->setFilters(std::make_shared<ListFilterState>());
    ShownStage window(view);
    // A tap on the filter brings up the pad, whose keys are tapped in turn. Prices are multiples
    // of 100, so a 7 that gets through leaves no row.
    for (const QString& key : {u"items-filter-price"_s, u"keypad-7"_s, u"number-pad-done"_s})
        window.tap(key);
    EXPECT_EQ(view->shownRows().size(), 0) << "nothing costs 7";
}

TEST(DataTable, HidesWhatMayGiveWayButNoFilterThatWorks) {
    auto* view = table(5);
    auto filters = std::make_shared<ListFilterState>();
    view->setFilters(filters);
    // Holds the table to its columns at a width where it would turn narrow by itself.
    view->setNarrow(false);
    ShownStage window(view, {420, 500});
    EXPECT_FALSE(window.spot(u"items-head-code"_s));
    EXPECT_TRUE(window.spot(u"items-head-price"_s));
    // A filter on a hidden column brings the column back, or rows would be missing without a
    // visible reason.
    filters->setTextFilter(u"code"_s, u"код"_s);
    settle();
    EXPECT_TRUE(window.spot(u"items-head-code"_s));
}

TEST(DataTable, FitsTheLongestTextWhereverItStands) {
    // The first row, one in the middle and the last but one: a width guessed from a sample of the
    // rows would miss some of them.
    for (const size_t place : {0, 4001, 7998}) {
        std::vector<Item> rows = items(8'000);
        rows[place].id = u"ҮЙЛДВЭР-2027-0000123456789"_s;
        auto* shown = new DataTableView(u"items"_s, columns(), [](const Item& item) { return item.id; });
        ShownStage window(shown);
        shown->setRows(RowList(std::move(rows)));
        // Waits instead of checking at once, since the width may follow later than the rows.
        until([&] { return window.spot(u"items-head-code"_s).box().width() > 200; });
    }
}

TEST(DataTable, AnswersForItsRows) {
    QStringList pressed;
    auto* view = table(1000);
    view->whenRowPressed([&](const Item& item) { pressed << item.id; });
    ShownStage window(view);
    // The press also makes row 2 the current one, so Down leads to 3 and End to 999. Enter and
    // Space press the current row just as the mouse does.
    window.press(u"items-row-2"_s);
    window.key(Qt::Key_Down);
    window.key(Qt::Key_Enter);
    window.key(Qt::Key_End);
    window.key(Qt::Key_Space);
    EXPECT_EQ(pressed, (QStringList{u"2"_s, u"3"_s, u"999"_s}));
    // End has to scroll too: the whole box of the last row lies within the widget.
    const QRect last = window.spot(u"items-row-999"_s).box();
    EXPECT_TRUE(window.spot(u"items-row-999"_s).widget->rect().contains(last));
}

TEST(DataTable, FiltersAsOneTypesAndKeepsTheFocusedRow) {
    auto* view = table(200);
    view->setFilters(std::make_shared<ListFilterState>());
    ShownStage window(view);
    auto* field = dynamic_cast<KitTextField*>(window.spot(u"items-filter-name"_s).widget);
    ASSERT_TRUE(field);
    typeInto(field, u"15"_s);
    // Of 0 to 199 these are 15, 115 and 150 to 159.
    EXPECT_EQ(view->shownRows().size(), 12);
    ASSERT_TRUE(view->focusRow(u"115"_s));
    // Of 0 to 119 only 15 and 115 remain. The rows are new objects, so the focused one can be
    // found again only by its key, and Return still has to press 115.
    view->setRows(RowList(items(120)));
    settle();
    EXPECT_EQ(view->shownRows().size(), 2);
    QString pressed;
    view->whenRowPressed([&](const Item& item) { pressed = item.id; });
    window.key(Qt::Key_Return);
    EXPECT_EQ(pressed, u"115"_s);
}

TEST(DataTable, KeepsTheFirstColumnWhileItScrollsSideways) {
    auto wide = columns();
    for (int i = 0; i < 8; ++i) {
        wide.push_back({.key = u"more%1"_s.arg(i), .label = u"Бусад %1"_s.arg(i), .cell = [](const Item&) {
                            return TextCell{.text = u"нэлээд урт текст"_s};
                        }});
    }
    auto* view = table(50, std::move(wide));
    ShownStage window(view, {700, 500});
    // Taken before scrolling, to compare with the places after it.
    const QRect name = window.spot(u"items-head-name"_s).box();
    const QRect price = window.spot(u"items-head-price"_s).box();
    auto* bar = view->findChild<QScrollBar*>(u"items-sideways"_s);
    // Without room to scroll by 100 the checks below would mean nothing.
    ASSERT_GT(bar->maximum(), 100);
    bar->setValue(100);
    // The first column stays put while the price moves left by the full 100. The total below it
    // must move along, but its box is not that of the caption, hence the wide tolerance.
    EXPECT_EQ(window.spot(u"items-head-name"_s).box(), name);
    EXPECT_NEAR(window.spot(u"items-head-price"_s).box().left(), price.left() - 100, 1);
    EXPECT_NEAR(window.spot(u"items-total-price"_s).box().left(), price.left() + 10 - 100, 80);
}

TEST(DataTable, RemembersTheChosenTotal) {
    // Declared before the window, so that it outlives the scope which the window holds.
    TableTotalsStore store;
    auto* view = table(5);
    ShownStage window(holder(&column()->add(view, 1)));
    new DataTableScope(&window.stage, store);
    // The scope came after the table was shown. The four new rows cost 0, 100, 200 and 300, which
    // gives the 600 below.
    view->setRows(RowList(items(4)));
    settle();
    window.press(u"items-total-price"_s);
    window.press(u"items-total-price-sum"_s);
    EXPECT_EQ(store.find(u"items"_s, u"price"_s), ColumnAggregate::sum);
    const Spot total = window.spot(u"items-total-price"_s);
    // A total is painted and no widget of its own, so its name is read from the part.
    EXPECT_EQ(dynamic_cast<PaintedParts&>(*total.widget).part(total.part).name, u"Нийлбэр 600"_s);
}

TEST(DataTable, PressesTheCheckBoxNotItsRow) {
    QStringList presses;
    auto with = columns();
    // The box becomes the second column, with the name to its left.
    with.insert(
        with.begin() + 1,
        ListColumn{.key = u"check"_s,
                   .filter = FilterKind::none,
                   .action =
                       [](const Item& item) {
                           return std::optional(CellAction{u"items-check-"_s + item.id, item.name, false});
                       },
                   .onAction = [&](const Item& item) { presses << u"check "_s + item.id; }});
    auto* view = table(5, std::move(with));
    view->whenRowPressed([&](const Item& item) { presses << u"row "_s + item.id; });
    ShownStage window(view);
    window.press(u"items-check-3"_s);
    // The press left the focus on the box. Left moves it off, so that Space then presses the row;
    // the first press must have told of the box alone.
    window.key(Qt::Key_Left);
    window.key(Qt::Key_Space);
    EXPECT_EQ(presses, (QStringList{u"check 3"_s, u"row 3"_s}));
}

namespace {

// Shows a dialog whose one button answers and so ends the wait. The id is taken by value because a
// coroutine keeps copies of its parameters, while a reference could dangle once the caller has
// gone on.
Task<> edit(QWidget* from, QString id) {
    const std::function<QWidget*(const Answer<Done>&)> build = [id](const Answer<Done>& answer) {
        auto* button = new KitButton(u"save-"_s + id, u"Хадгалах"_s);
        button->whenPressed([answer] { answer({}); });
        return button;
    };
    co_await showAppDialog<Done>(from, build);
}

RecordListPage* page(bool hasDetails = false) {
    // The list's open function needs the page as the parent of its dialog, but the page is made
    // from the list. The shared slot breaks that circle: it is filled right after the page exists
    // and before anything can be opened.
    const auto made = std::make_shared<RecordListPage*>();
    RecordList list{
        .name = u"items"_s, .columns = columns(), .rowKey = [](const Item& item) { return item.id; }};
    list.searchTexts = [](const Item& item) { return QStringList{item.name}; };
    // No item means a new one, whose button then has the key "save-new".
    list.open = [made](const Item* item) { return edit(*made, item ? item->id : u"new"_s); };
    list.newLabel = u"Шинэ бараа"_s;
    list.emptyText = u"Бараа алга."_s;
    if (hasDetails) list.details = [](const Item&) { return std::vector<QWidget*>{new QWidget}; };
    *made = new RecordListPage(std::move(list));
    (*made)->setRows(RowList(items(30)));
    return *made;
}

}  // namespace

// A colleague deletes it while the finger comes down.
TEST(RecordListPage, ARowThatHasGoneOpensNothing) {
    RecordListPage* items = page();
    ShownStage window(items);
    const Spot row = window.spot(u"items-row-5"_s);
    ASSERT_TRUE(row);
    // Worked out while there are 30 rows; the click comes when there are 3 and nothing lies at
    // that place any more.
    const QPoint place = row.box().center();
    items->setRows(RowList(zeq::items(3)));
    QTest::mouseClick(row.widget, Qt::LeftButton, {}, place);
    settle();
    // A missing row must not reach open() as null, because null asks for a new item.
    EXPECT_FALSE(window.spot(u"save-new"_s)) << "nobody asked for a new one";
}

TEST(RecordListPage, RowsThatAWorkerMakesLeaveTheOldOnesUntilTheyCome) {
    RecordListPage* items = page();
    ShownStage window(items);
    const auto make = [](int count) { return [count] { return RowList(zeq::items(count)); }; };
    // Two orders in a row: the 30 old rows stay until a worker has finished, and the later order
    // wins.
    items->setRows(make(40), {});
    items->setRows(make(50), {});
    EXPECT_EQ(items->table()->shownRows().size(), 30);
    until([&] { return items->table()->shownRows().size() == 50; });
    // What is given at once is newer than what is still being made.
    items->setRows(make(60), {});
    items->setRows(RowList(zeq::items(3)));
    // Lets the worker finish its 60 rows and settle() deliver them, so that the check proves they
    // were turned away and not merely late.
    workers().waitForDone();
    settle();
    EXPECT_EQ(items->table()->shownRows().size(), 3);
}

// A worker takes its time over tens of thousands.
TEST(RecordListPage, BeforeItsRowsAreThereNothingWasLookedForInVain) {
    QStringList opened;
    RecordList list{
        .name = u"items"_s, .columns = columns(), .rowKey = [](const Item& item) { return item.id; }};
    list.searchTexts = [](const Item& item) { return QStringList{item.name}; };
    list.open = [&](const Item* item) {
        opened << item->id;
        return pause(0ms);
    };
    auto* items = new RecordListPage(std::move(list));
    ShownStage window(items);
    typeInto(dynamic_cast<KitTextField*>(window.spot(u"items-search"_s).widget), u"Бараа 17"_s);
    // There are no rows yet, so Return can only be remembered. It is carried out once they come
    // and the search finds 17 alone.
    window.key(Qt::Key_Return);
    // Compares two pictures: if taking the text for an empty table away changes nothing, that text
    // was not painted before.
    const QImage shown = items->table()->grab().toImage();
    items->table()->setEmptyText({});
    EXPECT_EQ(shown, items->table()->grab().toImage()) << "it says that nothing was found";
    items->setRows(RowList(zeq::items(30)));
    settle();
    EXPECT_EQ(opened, QStringList{u"17"_s}) << "Enter was pressed before the rows came";
}

TEST(RecordListPage, WhatStandsBesideTheListFollowsTheKeys) {
    ShownStage window(page(true));
    window.key(Qt::Key_Down);
    window.key(Qt::Key_Down);
    window.key(Qt::Key_Down);
    // Row 1 serves only to find the widget that paints the rows. The part checked is the current
    // one, wherever the keys have led.
    const auto& rows = dynamic_cast<PaintedParts&>(*window.spot(u"items-row-1"_s).widget);
    EXPECT_TRUE(rows.part(rows.currentPart()).checked);
}

TEST(RecordListPage, EnterOpensWhatWasClicked) {
    ShownStage window(page(true));
    // With details beside the list a click shows them, and Return is what opens the dialog.
    window.press(u"items-row-7"_s);
    window.key(Qt::Key_Return);
    EXPECT_TRUE(window.spot(u"save-7"_s));
}

TEST(RecordListPage, ReturnsToTheEditedRowAndKeepsTheSearch) {
    ShownStage window(page());
    auto* search = dynamic_cast<KitTextField*>(window.spot(u"items-search"_s).widget);
    EXPECT_TRUE(search->input()->hasFocus());
    typeInto(search, u"Бараа 2"_s);
    EXPECT_FALSE(window.spot(u"items-row-1"_s));
    // The search leaves 2 and 20 to 29. The first Down goes from the field to row 2, the second to
    // row 20.
    window.key(Qt::Key_Down);
    window.key(Qt::Key_Down);
    window.key(Qt::Key_Return);
    window.press(u"save-20"_s);
    const Spot row = window.spot(u"items-row-20"_s);
    // Once the dialog closes, the focus is back on the row that was edited; after a new item,
    // which has no row, it is back in the search.
    EXPECT_TRUE(row.widget->hasFocus());
    EXPECT_EQ(dynamic_cast<PaintedParts&>(*row.widget).currentPart(), row.part);
    window.press(u"items-new"_s);
    window.press(u"save-new"_s);
    EXPECT_TRUE(search->input()->hasFocus());

    auto* again = page();
    window.stage.setContent(again);
    settle();
    // A new page of the same name in the same window takes over the search, so it starts with the
    // 11 rows that match "Бараа 2" and not with 30.
    EXPECT_EQ(again->table()->shownRows().size(), 11);

    // What keeps searches itself knows nothing of those of its window.
    auto* keeper = new QWidget;
    keepListQueries(keeper);
    auto* other = page();
    column(keeper)->add(other, 1);
    window.stage.setContent(keeper);
    settle();
    EXPECT_EQ(other->table()->shownRows().size(), 30);
}

TEST(DataTable, IsPutInOrderByItsCaptions) {
    // In the Mongolian alphabet Ө follows О and comes before П, though its code is higher than
    // both. Sorting by codes would put Өндөг after Пицца.
    std::vector<Item> rows = items(4);
    rows[0].name = u"Өндөг"_s;
    rows[1].name = u"Пицца"_s;
    rows[2].name = u"Ом"_s;
    rows[3].name.clear();
    auto* view = table(0);
    view->setRows(RowList(rows));
    ShownStage window(view);
    const auto order = [&] {
        QStringList ids;
        for (const void* row : view->shownRows())
            ids << static_cast<const Item*>(row)->id;
        return ids.join(QString());
    };
    window.press(u"items-head-name"_s);
    EXPECT_EQ(order(), u"2013"_s) << "what has no name stands last";
    // The second press turns the order round, but the row without a name stays last. The third
    // gives back the order in which the rows came.
    window.press(u"items-head-name"_s);
    EXPECT_EQ(order(), u"1023"_s);
    window.press(u"items-head-name"_s);
    EXPECT_EQ(order(), u"0123"_s);
    window.press(u"items-head-price"_s);
    window.press(u"items-head-price"_s);
    EXPECT_EQ(order(), u"3210"_s);
}

/// A thousand days of sales, newest first, and how far they were read.
class GrowingListTest : public testing::Test {
  protected:
    // Sales are numbered from count down to 1, and the number is also the price.
    int count = 5'000;
    int read = 0;
    bool isBroken = false;
    QStringList viewed;
    // The page's callbacks use the fields above, which therefore have to be declared first.
    RecordListPage* page = new RecordListPage(makeList());
    ShownStage window{page};

    RecordList makeList() {
        RecordList list{
            .name = u"sales"_s, .columns = columns(), .rowKey = [](const Item& item) { return item.id; }};
        list.searchTexts = [](const Item& item) { return QStringList{item.name}; };
        list.rows = [this](const Item* last, const RowsWanted& wanted) { return portion(last, wanted); };
        list.rowCount = [this] { return count; };
        list.view = [this](ScreenLayout) {
            return RecordView{new QWidget, [this](const Item& item) { viewed << item.id; }};
        };
        return list;
    }
    // Continues below the last row read, or starts at count when there is none. After 4901 and
    // with 100 wanted it gives 4900 to 4801; near the end it stops at 1 and returns fewer, at last
    // none.
    std::vector<Item> portion(const Item* last, const RowsWanted& wanted) {
        if (isBroken) throw Failure(FailureKind::database, u"read the sales"_s, u"damaged"_s);
        const int first = last ? last->id.toInt() - 1 : count;
        std::vector<Item> rows;
        for (int number = first; number > std::max(0, first - wanted.length); --number)
            rows.push_back({QString::number(number), u"Борлуулалт %1"_s.arg(number), number});
        read += int(rows.size());
        return rows;
    }
    int shown() const { return page->table()->shownRows().size(); }
    // Hides the free function of that name and settles after it, so that the checks see a window
    // at rest.
    template <class Condition>
    void until(const Condition& condition) {
        zeq::until(condition);
        settle();
    }
};

TEST_F(GrowingListTest, IsReadAsFarAsSomebodyLooks) {
    page->readAgain();
    settle();
    // Only a small part of the 5000 may be read for the first sight, and the newest sale is the
    // one shown beside the list.
    EXPECT_LT(read, 500);
    EXPECT_EQ(viewed.value(viewed.size() - 1), u"5000"_s);
    auto* bar = window.stage.findChild<QScrollBar*>(u"sales-table"_s);
    // Pulls the bar to its end until another portion arrives. That must not lead to reading the
    // whole list.
    for (const int before = shown(); shown() == before;) {
        bar->setValue(bar->maximum());
        settle();
    }
    EXPECT_LT(read, 2'000);
    // A new sale: what was read stays in sight, and the place with it.
    const int before = shown();
    ++count;
    page->readAgain();
    // Checked before anything had time to arrive: reading again must not empty the table
    // meanwhile.
    EXPECT_GE(shown(), before);
    until([&] { return page->table()->shownRows().at<Item>(0).id == u"5001"_s; });
    EXPECT_GE(shown(), before);
}

TEST_F(GrowingListTest, SearchesAndTotalsReachToItsEnd) {
    page->readAgain();
    settle();
    auto* search = dynamic_cast<KitTextField*>(window.spot(u"sales-search"_s).widget);
    // Matches 111 and 1110 to 1119, so the count of 11 is reached only when reading has gone down
    // as far as 111.
    typeInto(search, u"Борлуулалт 111"_s);
    until([&] { return shown() == 11; });
    search->setText({});
    // Sent by hand, so that the page hears of the cleared search as if somebody had typed.
    emit search->textEdited({});
    dataTableScopeOf(page).set(u"sales"_s, u"price"_s, ColumnAggregate::sum);
    // A sum is right only over all rows, so choosing one makes the page read to the end.
    until([&] { return shown() == count; });
    dataTableScopeOf(page).set(u"sales"_s, u"price"_s, ColumnAggregate::empty);
    isBroken = true;
    page->readAgain();
    settle();
    // A failed read has to show as an error and not as a list that has nothing in it.
    EXPECT_TRUE(window.spot(u"sales-error"_s).widget->isVisible());
    EXPECT_FALSE(window.spot(u"sales-empty"_s));
}

TEST_F(GrowingListTest, EnterOpensWhatTheSearchFindsAtItsEnd) {
    QStringList opened;
    RecordList list = makeList();
    // Without a view beside the list, Enter opens a row; the search goes by id here.
    list.view = {};
    list.searchTexts = [](const Item& item) { return QStringList{item.id}; };
    list.open = [&](const Item* item) {
        opened << item->id;
        return pause(0ms);
    };
    auto* sales = new RecordListPage(std::move(list));
    window.stage.setContent(sales);
    sales->readAgain();
    settle();
    auto* search = dynamic_cast<KitTextField*>(window.spot(u"sales-search"_s).widget);
    // 4812 shows already, 3812 and the others are yet to be read.
    typeInto(search, u"812"_s);
    window.key(Qt::Key_Return);
    // The five are 812, 1812, 2812, 3812 and 4812. Enter was pressed when one was in sight, but
    // with several found in the end it must open none.
    until([&] { return sales->table()->shownRows().size() == 5; });
    EXPECT_TRUE(opened.isEmpty());
    search->setFocus(Qt::OtherFocusReason);
    // Typing then replaces the old search instead of adding to it.
    search->input()->selectAll();
    typeInto(search, u"4123"_s);
    window.key(Qt::Key_Return);
    until([&] { return !opened.isEmpty(); });
    EXPECT_EQ(opened, QStringList{u"4123"_s});
}

TEST(DataTableView, TicksRowsWithoutPressingThem) {
    QStringList pressed;
    QSet<QString> ticked;
    auto* table = new DataTableView(u"items"_s, columns(), [](const Item& item) { return item.id; });
    table->whenRowPressed([&](const Item& item) { pressed << item.id; });
    // The first function says how a row's box looks, the second is told when it is pressed.
    // Pressing the box must reach the second alone and never count as a press of the row.
    table->setTicks(
        [&](const Item& item) {
            return std::optional(
                CellAction{u"items-check-"_s + item.id, item.name, ticked.contains(item.id)});
        },
        [&](const Item& item) { ticked.insert(item.id); });
    table->setRows(RowList(items(3)));
    ShownStage window(table);
    window.press(u"items-check-2"_s);
    EXPECT_EQ(ticked, QSet<QString>{u"2"_s});
    EXPECT_EQ(pressed, QStringList());
}

}  // namespace zeq

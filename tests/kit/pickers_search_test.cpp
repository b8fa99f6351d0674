/*
 * Covers finding things by typing, from the index itself to the widgets built on it. ItemIndex is
 * asked directly about the order and the length of its results. Till then puts an ItemSearchBox
 * over an index and notes what is chosen and which codes are unknown, so that typing, scanning and
 * late goods can be told apart. The remaining tests work suggestion fields, option pickers and
 * dropdown lists. Where a list waits for a pause in typing, a test calls pause() before it looks
 * at the list; Return without a pause stands for a scanner or a quick hand.
 */
#include <gmock/gmock.h>

#include <QScrollArea>
#include <QScrollBar>

#include "app/kit/fields/select_field.h"
#include "app/kit/layout/box.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/pickers/item_search_box.h"
#include "app/kit/pickers/option_field.h"
#include "app/sample/sample_catalog.h"
#include "tests/kit/shown_stage.h"
#include "tests/support/scan.h"

namespace zeq {

using testing::ElementsAre;

/// QTest types ASCII only.
static void type(QWidget* input, const QString& text) {
    // Each character goes straight to the widget as a key press that carries only its text, and it
    // has been handled when sendEvent returns.
    for (const QChar character : text) {
        QKeyEvent press(QEvent::KeyPress, Qt::Key_unknown, {}, character);
        QCoreApplication::sendEvent(input, &press);
    }
}

static QStringList idsOf(const std::vector<const IndexedItem*>& items) {
    QStringList ids;
    for (const IndexedItem* item : items)
        ids << item->id;
    return ids;
}

TEST(ItemIndex, CodesComeBeforeNames) {
    const ItemIndex index(
        {{.id = u"name"_s, .name = u"Ус 12 л"_s, .code = u"W"_s},
         {.id = u"starts"_s, .name = u"Сүү"_s, .code = u"S"_s, .barcodes = {u"999"_s, u"123"_s}},
         {.id = u"contains"_s, .name = u"Талх"_s, .code = u"B12"_s},
         {.id = u"exact"_s, .name = u"Өндөг"_s, .code = u"12"_s},
         {.id = u"second"_s, .name = u"Будаа"_s, .code = u"R"_s, .barcodes = {u"12"_s}},
         {.id = u"off"_s, .name = u"12"_s, .code = u"120"_s, .offered = false},
         {.id = u"named"_s, .name = u"12 нэр"_s, .code = {}}});
    // Blanks around the text don't count. Whole codes come first, by code or by barcode, then the
    // barcode 123 that begins with 12, then names with a word that begins so, and last B12, which
    // merely contains it. The item not offered is left out, though its name is exactly 12.
    EXPECT_EQ(idsOf(index.search(u" 12 "_s)),
              (QStringList{u"exact"_s, u"second"_s, u"starts"_s, u"name"_s, u"named"_s, u"contains"_s}));
    EXPECT_EQ(idsOf(index.search(u"ӨНД"_s)), QStringList{u"exact"_s});
    // Two items answer to 12, one by its code and one by its barcode; the earlier one is returned.
    EXPECT_EQ(index.withCode(u"12"_s)->id, u"exact");
    EXPECT_EQ(index.withCode(u"120"_s), nullptr);
    // A code that isn't offered is still known, which lets a caller tell goods not for sale from a
    // code nobody has heard of.
    EXPECT_TRUE(index.knowsCode(u"120"_s));
    EXPECT_TRUE(index.search(u"  "_s).empty());
}

TEST(ItemIndex, CodesThatBeginWithANameDontHideIt) {
    std::vector<IndexedItem> items;
    // Twenty codes that begin with the word would fill the list of twelve by themselves. The items
    // whose name is the word must come before them, although they stand last in the index.
    for (int i = 0; i < 20; ++i)
        items.push_back({.id = u"other"_s, .name = u"Үлгэр"_s, .code = u"НОМ-%1"_s.arg(i)});
    items.push_back({.id = u"book"_s, .name = u"Ном"_s, .code = u"НОМ-20"_s});
    items.push_back({.id = u"plain"_s, .name = u"ном"_s, .code = {}});
    const ItemIndex index(std::move(items));
    const QStringList found = idsOf(index.search(u"ном"_s));
    EXPECT_EQ(found.mid(0, 3), (QStringList{u"book"_s, u"plain"_s, u"other"_s}));
    EXPECT_EQ(found.size(), 12);
}

TEST(ItemIndex, WhoTypesANameMeansTheItemThatIsCalledSo) {
    std::vector<IndexedItem> items;
    // Шоколад contains кола in the middle of a word and stands in the index twenty times, more
    // than the list shows. The better matches come later, so they have to be ranked before the
    // list is cut. The order is the whole name, a name that begins with the word, a name with the
    // word further on, and then the rest.
    for (int i = 0; i < 20; ++i)
        items.push_back({.id = u"chocolate"_s, .name = u"Шоколад"_s, .code = {}});
    items.push_back({.id = u"vanilla"_s, .name = u"Ванильтай кола"_s, .code = {}});
    items.push_back({.id = u"small"_s, .name = u"Кола 0.5 л"_s, .code = {}});
    items.push_back({.id = u"cola"_s, .name = u"Кола"_s, .code = {}});
    const ItemIndex index(std::move(items));
    EXPECT_EQ(idsOf(index.search(u"кола"_s)).mid(0, 4),
              (QStringList{u"cola"_s, u"small"_s, u"vanilla"_s, u"chocolate"_s}));
}

TEST(ItemIndex, EachProductIsFoundByTheBeginningsOfTwoWordsAndFirstByItsName) {
    QStringList names;
    // The id of each product is its name, so the first result can be compared with the text that
    // was searched.
    for (const auto* catalog : {&sample::sampleCatalog(), &sample::salonCatalog()}) {
        for (const auto& category : *catalog) {
            for (const auto& product : category.products)
                names << QString::fromUtf8(product.name);
        }
    }
    names.removeDuplicates();
    std::vector<IndexedItem> few, many;
    for (const QString& name : names)
        few.push_back({.id = name, .name = name, .code = {}});
    // The same words stand in other names before and after them.
    for (int i = 0; i < 50'000; ++i) {
        // Each filler joins the first word of one product, the full name of another and a number.
        // It contains the searched name but is never equal to it. The real products are put in
        // after 25,000 fillers, so their place in the index can't help them.
        const QString& first = names[i % names.size()];
        const QString other = names[i / names.size() % names.size()].section(u' ', 0, 0);
        if (i == 25'000) many.insert(many.end(), few.begin(), few.end());
        many.push_back({.id = {}, .name = u"%1 %2 %3"_s.arg(other, first).arg(i), .code = {}});
    }
    const ItemIndex business(few), market(std::move(many));
    for (const QString& name : names) {
        EXPECT_EQ(market.search(name).front()->id, name);
        EXPECT_EQ(business.search(name).front()->id, name);
        const QStringList words = name.split(u' ');
        for (int a = 0; a < words.size(); ++a) {
            for (int b = 0; b < words.size(); ++b) {
                // Tries each pair of words by their first three letters and in both orders, so the
                // second word typed may stand before the first in the name.
                const QStringList found = idsOf(business.search(words[a].left(3) + u' ' + words[b].left(3)));
                // "0.5 л" means more than the list shows.
                if (a != b) EXPECT_TRUE(found.contains(name) || found.size() == 12) << name.toStdString();
            }
        }
    }
}

TEST(ItemIndex, StopsAtEnoughCodesAndAtTwelve) {
    std::vector<IndexedItem> items{{.id = u"early"_s, .name = u"X77"_s, .code = {}}};
    for (int i = 0; i < 20; ++i)
        items.push_back({.id = QString::number(i), .name = u"Бараа"_s, .code = u"77"_s + QString::number(i)});
    items.push_back({.id = u"late"_s, .name = u"X77"_s, .code = {}});
    const ItemIndex index(std::move(items));
    // Six codes that begin with 77 are enough and end the search there. The name X77 before them
    // has been met by then and is listed last; the same name behind them is missing, though the
    // list could hold twelve.
    EXPECT_EQ(idsOf(index.search(u"77"_s)),
              (QStringList{u"0"_s, u"1"_s, u"2"_s, u"3"_s, u"4"_s, u"5"_s, u"early"_s}));
    EXPECT_EQ(index.search(u"бараа"_s).size(), 12u);
}

struct Till : QWidget {
    explicit Till(std::vector<IndexedItem> items) {
        column(this)->add(box = new ItemSearchBox(u"sell"_s)).stretch();
        box->setItems(std::make_shared<ItemIndex>(std::move(items)));
        // A choice empties the box, as a till does before the next item. An unknown code is only
        // noted, so its text stays where it is.
        box->whenChosen([this](const QString& id) {
            chosen << id;
            box->setText({});
        });
        box->whenUnknown([this](const QString& code) { unknown << code; });
    }
    ItemSearchBox* box;
    QStringList chosen, unknown;
};

// The code 100 is also the beginning of 1001, which separates a whole code from a longer one. The
// last item is known by code and barcode but not offered.
static std::vector<IndexedItem> dairy() {
    return {{.id = u"milk"_s, .name = u"Сүү"_s, .code = u"100"_s, .barcodes = {u"8650000000017"_s}},
            {.id = u"cream"_s, .name = u"Сүүн тос"_s, .code = u"1001"_s},
            {.id = u"old"_s,
             .name = u"Хуучин сүү"_s,
             .code = u"555"_s,
             .barcodes = {u"8650000000024"_s},
             .offered = false}};
}

/// Longer than the list waits for a person's pause.
static void pause() {
    QTest::qWait(60);
    settle();
}

TEST(ItemSearchBox, EnterKnowsAScanFromAName) {
    struct {
        const char* typed;
        int downs;
        QStringList chosen, unknown;
    } const cases[] = {
        {"100", 0, {u"milk"_s}, {}},              // a whole code, though another begins with it
        {"100", 1, {u"cream"_s}, {}},             // the arrows were used
        {"тос", 0, {u"cream"_s}, {}},             // part of a name
        {"00", 0, {}, {u"00"_s}},                 // digits that are no whole code
        {"00", 1, {u"milk"_s}, {}},               // an arrow marks the first of those that contain them
        {"555", 0, {}, {}},                       // known, yet not for sale
        {" 8650000000017 ", 0, {u"milk"_s}, {}},  // blanks around it
    };
    for (const auto& each : cases) {
        auto* till = new Till(dairy());
        ShownStage window(till);
        till->box->input()->setFocus();
        type(till->box->input(), QString::fromUtf8(each.typed));
        pause();
        for (int i = 0; i < each.downs; ++i)
            window.key(Qt::Key_Down);
        window.key(Qt::Key_Return);
        EXPECT_EQ(till->chosen, each.chosen) << each.typed;
        EXPECT_EQ(till->unknown, each.unknown) << each.typed;
        EXPECT_TRUE(till->box->input()->hasFocus());
        // After a choice both are empty. After a code that led to nothing the whole text is
        // selected, so the next scan replaces it instead of being added to it.
        EXPECT_EQ(till->box->input()->selectedText(), till->box->text()) << each.typed;
    }
}

TEST(ItemSearchBox, TheListStaysClosedAfterAnUnknownCode) {
    auto* till = new Till(dairy());
    ShownStage window(till);
    till->box->input()->setFocus();
    type(till->box->input(), u"777"_s);
    pause();
    EXPECT_TRUE(window.spot(u"sell-no-match"_s));
    window.key(Qt::Key_Return);
    // A search that was still waiting for the pause must not open the list again after Return.
    pause();
    EXPECT_FALSE(window.spot(u"sell-no-match"_s));
    // The refused 777 is still in the box but selected, so this replaces it and opens a new list.
    type(till->box->input(), u"сүү"_s);
    pause();
    EXPECT_TRUE(window.spot(u"sell-suggest-milk"_s));
    EXPECT_FALSE(window.spot(u"sell-suggest-old"_s));
    window.press(u"sell-suggest-cream"_s);
    EXPECT_EQ(till->chosen, QStringList{u"cream"_s});
    EXPECT_EQ(till->unknown, QStringList{u"777"_s});
}

TEST(ItemSearchBox, WhatWasScannedAndIsNotOfferedIsSaidAloud) {
    auto* till = new Till(dairy());
    ShownStage window(till);
    // The scan goes to the stage and not to the box, which hasn't been given the focus.
    scanInto(&window.stage, u"8650000000024"_s);
    // The code belongs to an item that isn't offered, so it is neither chosen nor unknown. A
    // notice is what tells the cashier.
    EXPECT_TRUE(till->chosen.isEmpty() && till->unknown.isEmpty());
    const auto& notices = *window.stage.layer().notices();
    ASSERT_EQ(notices.size(), 1u);
    EXPECT_EQ(notices[0].text, u"Бараа нэмэгдсэнгүй: 8650000000024"_s);
}

TEST(ItemSearchBox, SuggestionsFollowNewItems) {
    auto* till = new Till(dairy());
    ShownStage window(till);
    till->box->input()->setFocus();
    type(till->box->input(), u"сүү"_s);
    pause();
    // The list is open while the goods are replaced. It must drop the old rows without further
    // typing, and Return must take the first of the new ones.
    till->box->setItems(std::make_shared<ItemIndex>(
        std::vector<IndexedItem>{{.id = u"new"_s, .name = u"Шинэ сүү"_s, .code = u"7"_s}}));
    settle();
    EXPECT_FALSE(window.spot(u"sell-suggest-milk"_s));
    window.key(Qt::Key_Return);
    EXPECT_EQ(till->chosen, QStringList{u"new"_s});
}

TEST(ItemSearchBox, WhoTypesTheSameAgainSeesThePresentPrice) {
    auto* till = new Till(dairy());
    ShownStage window(till);
    QString price = u"100 ₮"_s;
    QStringList shown;
    till->box->setValueOf([&](const QString&) {
        shown << price;
        return price;
    });
    till->box->input()->setFocus();
    for (const QString& present : {u"100 ₮"_s, u"200 ₮"_s}) {
        price = present;
        till->box->setText({});
        type(till->box->input(), u"1001"_s);
        pause();
    }
    // One call for each time the text is typed: the four keys of 1001 don't each ask for the
    // price, and the same text typed again doesn't reuse the old one.
    EXPECT_EQ(shown, (QStringList{u"100 ₮"_s, u"200 ₮"_s}));
}

TEST(ItemSearchBox, WhatTheArrowsChoseIsTakenWhenTheGoodsChangeMeanwhile) {
    auto* till = new Till(dairy());
    ShownStage window(till);
    till->box->input()->setFocus();
    type(till->box->input(), u"сүү"_s);
    pause();
    // The first row is marked from the start, so one step down leads from milk to cream.
    window.key(Qt::Key_Down);
    std::vector<IndexedItem> more = dairy();
    // The new item also matches and stands in front of the goods. The mark has to follow its item,
    // since one kept as a place could now point to another row.
    more.insert(more.begin(), {.id = u"new"_s, .name = u"Сүү 1 л"_s, .code = u"7"_s});
    till->box->setItems(std::make_shared<ItemIndex>(std::move(more)));
    settle();
    window.key(Qt::Key_Return);
    EXPECT_EQ(till->chosen, QStringList{u"cream"_s});
}

// An index that is still being made: empty at first, then filled by finish().
struct LateIndex : Watchable {
    std::shared_ptr<const ItemIndex> items = std::make_shared<ItemIndex>();
    bool isMade = false;

    const std::shared_ptr<const ItemIndex>& value() const { return items; }
    bool isBeingMade() const { return !isMade; }
    void finish(std::vector<IndexedItem> made) {
        items = std::make_shared<ItemIndex>(std::move(made));
        isMade = true;
        // Told last, so whoever reads the index during this call finds the new items and no longer
        // sees it as being made.
        tellChanged();
    }
};

TEST(ItemSearchBox, ACodeThatWaitsForTheGoodsIsTakenWhenTheyComeNotWhenThePageDoes) {
    // Declared before the stage and so destroyed after it; the box that follows it never outlives
    // it.
    LateIndex index;
    auto* till = new Till({});
    ShownStage window(till);
    till->box->follow(index);
    till->box->input()->setFocus();
    type(till->box->input(), u"8650000000017"_s);
    window.key(Qt::Key_Return);
    // An empty index knows no code, but as long as it is being made that proves nothing, so the
    // code must wait and not be reported as unknown.
    EXPECT_EQ(till->unknown, QStringList());
    till->box->hide();
    settle();
    index.finish(dairy());
    // Taken as soon as the goods arrive, even though the box is hidden. Showing it again must not
    // take the same code a second time.
    EXPECT_EQ(till->chosen, QStringList{u"milk"_s});
    till->box->show();
    settle();
    EXPECT_EQ(till->chosen, QStringList{u"milk"_s}) << "once";
}

TEST(ItemSearchBox, ANameThatWaitsForTheGoodsMeansTheFirstOneThatFits) {
    LateIndex index;
    auto* till = new Till({});
    ShownStage window(till);
    till->box->follow(index);
    till->box->input()->setFocus();
    type(till->box->input(), u"Сүү"_s);
    window.key(Qt::Key_Return);
    index.finish(dairy());
    EXPECT_EQ(till->unknown, QStringList());
    // Сүү fits both milk and cream, and milk comes first because that is its whole name.
    EXPECT_EQ(till->chosen, QStringList{u"milk"_s});
}

TEST(ItemSearchBox, AScannersBurstOverManyProductsLosesNothing) {
    std::vector<IndexedItem> items;
    for (int i = 0; i < 50'000; ++i) {
        items.push_back({.id = QString::number(i),
                         .name = u"Бүтээгдэхүүн №"_s + QString::number(i),
                         .code = u"P"_s + QString::number(i),
                         .barcodes = {QString::number(8'650'000'000'000 + i)}});
    }
    auto* till = new Till(std::move(items));
    ShownStage window(till);
    till->box->input()->setFocus();
    QStringList scanned;
    // First, last and two between. Place 123, for example, has the barcode 8650000000123.
    for (const int place : {0, 49'999, 123, 31'337}) {
        scanned << QString::number(place);
        for (const QChar digit : QString::number(8'650'000'000'000 + place))
            QTest::keyClick(till->box->input(), digit.toLatin1(), {}, 1);
        // Return follows the last digit after 1 ms, before any list is shown, and the next barcode
        // begins at once. Each code must be looked up and the box emptied in time, or digits of
        // two codes would run together.
        QTest::keyClick(till->box->input(), Qt::Key_Return, {}, 1);
    }
    EXPECT_EQ(till->chosen, scanned);
    EXPECT_TRUE(till->unknown.isEmpty());
}

TEST(SuggestSearchField, EnterTakesTheMarkedRowOfAShownList) {
    auto* field = new SuggestSearchField(u"district"_s, u"Дүүрэг"_s);
    field->setSource([](const QString& text) {
        return text == u"x" ? std::vector<Suggestion>()
                            : std::vector<Suggestion>{{u"1"_s, u"Баянгол"_s}, {u"2"_s, u"Баянзүрх"_s}};
    });
    QStringList chosen;
    field->whenSelected([&](const QString& id) { chosen << id; });
    ShownStage window(holder(&column()->add(field).stretch()));
    const auto enter = [&](const QString& text) {
        field->input()->setFocus();
        // With everything selected, the new text replaces what the step before left behind.
        field->input()->selectAll();
        type(field->input(), text);
        pause();
    };
    enter(u"x"_s);
    EXPECT_TRUE(window.spot(u"district-no-match"_s));
    // Return has no row to take here, as the list says that nothing matches. After Escape below
    // there are rows, but they aren't shown, so again nothing may be chosen.
    window.key(Qt::Key_Return);
    enter(u"б"_s);
    window.key(Qt::Key_Escape);
    window.key(Qt::Key_Return);
    EXPECT_TRUE(chosen.isEmpty());
    // Up from the first leads to the last.
    enter(u"ба"_s);
    window.key(Qt::Key_Up);
    window.key(Qt::Key_Return);
    EXPECT_EQ(chosen, QStringList{u"2"_s});
    EXPECT_FALSE(field->input()->hasFocus());
}

TEST(SuggestSearchField, ItsListGoesAlongWhenThePageScrolls) {
    auto* field = new SuggestSearchField(u"district"_s, u"Дүүрэг"_s);
    field->setSource([](const QString&) { return std::vector<Suggestion>{{u"1"_s, u"Баянгол"_s}}; });
    auto* page = new ScrollBox(holder(&column()->space(200).add(field).space(2000)));
    ShownStage window(page);
    field->input()->setFocus();
    type(field->input(), u"б"_s);
    pause();
    const auto top = [&](const QWidget* widget) { return widget->mapTo(&window.stage, QPoint()).y(); };
    // Measured between list and field, so it stays the same only if both move by the same amount.
    const auto distance = [&] { return top(window.spot(u"district-suggestions"_s).widget) - top(field); };
    const int before = distance();
    page->verticalScrollBar()->setValue(100);
    settle();
    EXPECT_EQ(distance(), before);
    // The field begins 200 below the top of the page, so this puts it far above the visible part.
    page->verticalScrollBar()->setValue(1000);
    settle();
    EXPECT_FALSE(window.spot(u"district-suggestions"_s)) << "its field is out of sight";
}

// Five options on three levels. The first match for ус can't be chosen, and the others lie below a
// group that doesn't match itself.
static std::vector<PickerOption> tree() {
    return {
        {.value = u"off"_s, .label = u"Хаалттай ус"_s, .enabled = false},
        {.value = u"drinks"_s,
         .label = u"Ундаа"_s,
         .children = {{.value = u"water"_s, .label = u"Ус"_s, .children = {{u"still"_s, u"Хийгүй ус"_s}}}}},
        {.value = u"bread"_s, .label = u"Талх"_s}};
}

TEST(OptionPicker, SearchesEveryLevel) {
    const auto options = tree();
    const auto found = flattenOptions(options, u" УС "_s);
    // The disabled option, the group Ус and its child are found; the child names both groups above
    // it. Blank text finds all five.
    ASSERT_EQ(found.size(), 3u);
    EXPECT_EQ(found[2].groups, (QStringList{u"Ундаа"_s, u"Ус"_s}));
    EXPECT_EQ(flattenOptions(options, u"   "_s).size(), 5u);
    EXPECT_EQ(findOption(options, u"still"_s)->label, u"Хийгүй ус");
}

TEST(OptionPicker, EnterTakesTheFirstThatCanBeChosen) {
    auto* field = new OptionField(u"category"_s, {.label = u"Ангилал"_s});
    field->setOptions(tree());
    field->whenChosen([field](const QString& value) { field->setSelected(value); });
    int added = 0;
    field->setAdd(u"Шинэ"_s, [&](const QString&) { ++added; });
    ShownStage window(holder(&column()->add(field).stretch()));
    const auto choose = [&](const QString& search, int downs) {
        window.press(u"category"_s);
        type(QApplication::focusWidget(), search);
        for (int i = 0; i < downs; ++i)
            window.key(Qt::Key_Down);
        window.key(Qt::Key_Return);
    };
    // Return passes over the disabled first match and takes Ус; one step down leads to its child.
    choose(u"ус"_s, 0);
    EXPECT_EQ(field->text(), u"Ус");
    choose(u"ус"_s, 1);
    EXPECT_EQ(field->text(), u"Хийгүй ус");
    // Nothing matches, so Return chooses nothing and leaves the picker open, where the new entry
    // can still be added. The field keeps its earlier choice.
    choose(u"байхгүй"_s, 0);
    EXPECT_TRUE(window.spot(u"picker-empty"_s));
    window.press(u"picker-add"_s);
    EXPECT_EQ(added, 1);
    EXPECT_EQ(field->text(), u"Хийгүй ус");
}

TEST(DropdownField, AShortListHasRoomForAllItsRows) {
    auto* field = new KitDropdownField(u"branch"_s, {.label = u"Очих салбар"_s});
    field->setOptions({{.key = u"first"_s, .text = u"Энх тайваны салбар"_s},
                       {.key = u"second"_s, .text = u"Зайсангийн салбар"_s}});
    field->setSelected(0);
    field->whenChosen([](int) {});
    ShownStage window(holder(&column()->add(field).stretch()), {1366, 768});
    window.press(u"branch"_s);
    auto* list = window.stage.findChild<QScrollArea*>();
    ASSERT_TRUE(list);
    // A maximum of 0 means there is nothing to scroll: both rows fit.
    EXPECT_EQ(list->verticalScrollBar()->maximum(), 0);
}

TEST(DropdownField, APressOnAFieldBesideTheListGoesOnThere) {
    auto* field = new KitDropdownField(u"branch"_s, {.label = u"Очих салбар"_s});
    field->setOptions({{.key = u"first"_s, .text = u"Энх"_s}});
    field->whenChosen([](int) {});
    auto* stock = new KitTextField(u"stock"_s, {.label = u"Үлдэгдэл"_s});
    ShownStage window(holder(&column()->add(stock).add(field).stretch()));
    window.press(u"branch"_s);
    ASSERT_TRUE(window.spot(u"first"_s));
    const QPoint place = stock->mapTo(&window.stage, stock->rect().center());
    // Sent to the window and not to the field, so the open list gets its say first, as with a real
    // press. The one click has to close the list and also reach the field.
    QTest::mouseClick(window.stage.windowHandle(), Qt::LeftButton, {}, place);
    settle();
    EXPECT_FALSE(window.spot(u"first"_s));
    EXPECT_TRUE(stock->input()->hasFocus());
}

TEST(DropdownField, TheRowThatWasSeenIsChosenWhenAnotherComesMeanwhile) {
    auto* field = new KitDropdownField(u"branch"_s, {.label = u"Очих салбар"_s});
    std::vector<PopupRow> options{{.key = u"first"_s, .text = u"Энх"_s},
                                  {.key = u"second"_s, .text = u"Зайсан"_s}};
    field->setOptions(options);
    int chosen = -1;
    field->whenChosen([&](int place) { chosen = place; });
    ShownStage window(holder(&column()->add(field).stretch()));
    window.press(u"branch"_s);
    options.insert(options.begin(), {.key = u"new"_s, .text = u"Баянзүрх"_s});
    field->setOptions(options);
    // The row moved from place 1 to 2 when the new one came before it. The reported place must
    // count in the present options.
    window.press(u"second"_s);
    EXPECT_EQ(chosen, 2);
}

TEST(OptionPicker, EnterBehindAPressEndsTheChoice) {
    QSet<QString> chosen;
    PickerMenu menu{.options = tree()};
    // A selection that is present, even if empty, makes this a menu for several choices.
    menu.selection.emplace();
    menu.selectionChanged = [&](const QSet<QString>& values) { chosen = values; };
    int ends = 0;
    ShownStage window(new PickerPanel(std::move(menu), [&](const PickerResult&) { ++ends; }));
    window.press(u"picker-row-Талх"_s);
    // Return right after a press means that the choice is done; it must not switch the pressed row
    // off again.
    window.key(Qt::Key_Return);
    EXPECT_EQ(chosen, QSet<QString>{u"bread"_s});
    EXPECT_EQ(ends, 1);
    // By the arrows one after another.
    window.key(Qt::Key_Down);
    window.key(Qt::Key_Return);
    // After a step with the arrows Return acts on the marked row, so the number of ends stays at
    // 1.
    EXPECT_EQ(ends, 1);
}

TEST(OptionPicker, SeveralChoicesStayOpen) {
    QList<QSet<QString>> reported;
    PickerMenu menu{.options = tree()};
    menu.selection = QSet<QString>{u"bread"_s};
    menu.selectionChanged = [&](const QSet<QString>& values) { reported << values; };
    // The panel must not end by itself while rows are switched on and off, so its callback fails
    // the test.
    ShownStage window(new PickerPanel(std::move(menu), [](const PickerResult&) { FAIL(); }));
    window.press(u"picker-row-Ус"_s);
    window.press(u"picker-row-Ус"_s);
    window.press(u"picker-row-Талх"_s);
    EXPECT_EQ(reported, (QList<QSet<QString>>{{u"bread"_s, u"water"_s}, {u"bread"_s}, {}}));
    // What is typed next is looked for anew.
    auto* search = window.stage.findChild<KitTextField*>(u"picker-search"_s);
    search->input()->setText(u"Ус"_s);
    // Setting the text from code is not an edit, so the signal a typing person would cause is sent
    // by hand.
    emit search->textEdited(u"Ус"_s);
    window.press(u"picker-row-Ус"_s);
    EXPECT_EQ(search->input()->selectedText(), u"Ус"_s);
}

}  // namespace zeq

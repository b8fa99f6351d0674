/*
 * Each test opens one catalogue page in a ShownStage window of 1366 by 768, presses and types by
 * widget name, and then checks what came of it. Results are read from catalog.states(), from the
 * widgets, from the labels printed or from the calls queued for the server. Changes made by
 * somebody else go straight into the database or through the host, and settle() follows where the
 * open page has to take notice first. Widget names are built from a list's prefix, such as
 * categories-search, and a record's, such as category-save.
 */
#include "app/catalog/ui/barcodes_page.h"
#include "app/catalog/ui/categories_page.h"
#include "app/catalog/ui/classification_page.h"
#include "app/catalog/ui/discounts_page.h"
#include "app/catalog/ui/starter_page.h"
#include "app/catalog/ui/tags_page.h"
#include "app/core/barred.h"
#include "app/kit/fields/kit_text_field.h"
#include "app/kit/overlays/layer.h"
#include "app/kit/pickers/date_fields.h"
#include "tests/catalog/ui/catalog_office.h"

namespace zeq {
namespace {

using CatalogPages = CatalogOffice;

// One category goes through its whole life here, so each step builds on the record left by the one
// before.
TEST_F(CatalogPages, CategoriesAreMadeMovedAndArchived) {
    fill();
    auto* page = new CategoriesPage(desk);
    ShownStage window(page, {1366, 768});
    picture(window, u"categories"_s);
    window.press(u"categories-new"_s);
    // The name is still empty, so this save must add nothing: the count stays that of the sample
    // catalogue.
    window.press(u"category-save"_s);
    EXPECT_EQ(catalog.states().categories->size(), sample::sampleCatalog().size());
    type(window, u"category-name"_s, u"Зун"_s);
    window.press(u"category-save"_s);
    EXPECT_EQ(catalog.states().categories->back().name, u"Зун"_s);
    // The lower-case text has to find Зун, since the edit button names no row and opens what the
    // search has brought up.
    type(window, u"categories-search"_s, u"зун"_s);
    window.press(u"categories-edit"_s);
    // A new category is appended at the end, so after one step up some other category must be
    // last.
    window.press(u"category-move-up"_s);
    picture(window, u"category"_s);
    EXPECT_NE(catalog.states().categories->back().name, u"Зун"_s);
    window.press(u"category-delete"_s);
    window.press(u"question-yes"_s);
    EXPECT_FALSE(window.spot(u"categories-inspector"_s));
    const auto& all = *catalog.states().categories;
    // Deleting only clears active. The record stays in the list, and that is why the iterator can
    // be read without comparing it with the end.
    EXPECT_FALSE(std::ranges::find(all, u"Зун"_s, &ProductCategory::name)->active);
}

TEST_F(CatalogPages, WhatWasLookedForInVainIsWhatIsNew) {
    fill();
    // Every call shows a page of its own and closes it on return, so no search text is carried
    // into the next case. The list and the record have separate prefixes: categories-new opens the
    // form that holds category-name.
    const auto nameAfter = [](QWidget* page, const QString& list, const QString& record,
                              const QString& text) {
        ShownStage window(page, {1366, 768});
        type(window, list + u"-search"_s, text);
        window.press(list + u"-new"_s);
        return textOf(window, record + u"-name"_s);
    };
    EXPECT_EQ(nameAfter(new CategoriesPage(desk), u"categories"_s, u"category"_s, u"Зун"_s), u"Зун"_s);
    // A category Кофе exists and the search ignores case, so the text wasn't sought in vain and
    // the new form starts with an empty name.
    EXPECT_EQ(nameAfter(new CategoriesPage(desk), u"categories"_s, u"category"_s, u"кофе"_s), QString());
    EXPECT_EQ(nameAfter(new TagsPage(desk), u"tags"_s, u"tag"_s, u"Зун"_s), u"Зун"_s);
}

TEST_F(CatalogPages, ACategoryThatAColleagueDeletesCanNoLongerBeMoved) {
    fill();
    ShownStage window(new CategoriesPage(desk), {1366, 768});
    type(window, u"categories-search"_s, u"кофе"_s);
    window.press(u"categories-edit"_s);
    EXPECT_TRUE(window.spot(u"category-move-down"_s).widget->isEnabled());
    // The row vanishes from the database while its form is open. Without settle() the button would
    // be looked at before the page has heard of it.
    database.remove<MirrorProductCategoryRow>(u"Кофе"_s);
    settle();
    EXPECT_FALSE(window.spot(u"category-move-down"_s).widget->isEnabled());
    // The move button is disabled, yet no reason is shown as a tooltip.
    EXPECT_EQ(window.spot(u"category-blocked"_s).widget->toolTip(), QString());
}

TEST_F(CatalogPages, TagsHaveNamesOfTheirOwn) {
    fill();
    auto* page = new TagsPage(desk);
    ShownStage window(page, {1366, 768});
    picture(window, u"tags"_s);
    window.press(u"tags-new"_s);
    // The spaces don't make this a name of its own: the tag is turned down and the count stays at
    // 2. The form remains open, so another name can be typed into it and the count becomes 3.
    type(window, u"tag-name"_s, u" шинэ "_s);
    window.press(u"tag-save"_s);
    EXPECT_EQ(catalog.states().tags->size(), 2u);
    picture(window, u"tag"_s);
    type(window, u"tag-name"_s, u"Хямдралтай"_s);
    window.press(u"tag-save"_s);
    EXPECT_EQ(catalog.states().tags->size(), 3u);
    // The first press chooses, the second opens.
    window.press(u"tags-row-new"_s);
    EXPECT_FALSE(window.spot(u"tags-inspector"_s));
    window.press(u"tags-row-new"_s);
    window.press(u"tag-delete"_s);
    window.press(u"question-yes"_s);
    EXPECT_EQ(catalog.states().tags->size(), 2u);
    EXPECT_FALSE(window.spot(u"tags-inspector"_s));

    // Another till deletes the one that is being renamed here.
    window.press(u"tags-row-fresh"_s);
    window.press(u"tags-row-fresh"_s);
    type(window, u"tag-name"_s, u"Органик"_s);
    // Held by reference, so that notices raised by the later presses are seen through it.
    const auto& notices = *window.stage.layer().notices();
    // A copy is needed, because staff is overwritten on the next line and put back afterwards.
    const auto person = *staff;
    // This person is given no permissions. The form was opened by somebody who had them, so the
    // right has to be checked again at the moment of saving.
    staff.set(StaffAccess{.staffId = u"bold"_s});
    window.press(u"tag-save"_s);
    ASSERT_FALSE(notices.empty());
    EXPECT_EQ(notices.back().text, missingRightText(Permission::catalogWrite)) << "taken away meanwhile";
    staff.set(person);
    // With the right restored, the missing record is the one thing left that can stop the save,
    // and the notice has to say so.
    database.remove<MirrorTagRow>(u"fresh"_s);
    window.press(u"tag-save"_s);
    EXPECT_EQ(notices.back().text, recordGoneText);
}

TEST_F(CatalogPages, GoodsWithoutACodeGetOne) {
    fill();
    labelPrinter.set(PrinterConfig{
        .id = u"labels"_s, .role = PrinterRole::label, .connection = NetworkPrinter{u"10.0.0.7"_s}});
    auto* page = new BarcodesPage(desk);
    ShownStage window(page, {1366, 768});
    picture(window, u"barcodes"_s);
    // Reads which product the side panel shows. It is a lambda because the answer is compared
    // before and after the codes are made.
    const auto beside = [&] { return window.spot(u"barcodes-side-head"_s).widget->accessibleName(); };
    const QString codeless = beside();
    window.press(u"barcodes-generate-all"_s);
    window.press(u"question-yes"_s);
    EXPECT_EQ(beside(), codeless) << "though its row stands among those with a code now";
    EXPECT_EQ(product(u"Эспрессо"_s).barcodes.size(), 1);
    // Generating codes for all passes over this product, so its list of barcodes stays empty.
    EXPECT_TRUE(product(u"Латте арт сургалт"_s).barcodes.isEmpty());
    type(window, u"barcodes-search"_s, u"эспрессо"_s);
    // One more than the single copy it starts with, hence the 2 copies expected below.
    window.press(u"barcodes-copies-more"_s);
    const auto printing = [&] { return window.spot(u"barcodes-print-go"_s).widget; };
    // The key goes to the widget that has the focus, so the button is focused first. It must keep
    // the focus after printing, so that Return can print again.
    printing()->setFocus();
    window.key(Qt::Key_Return);
    EXPECT_TRUE(printing()->hasFocus()) << "for the next ones";
    ASSERT_EQ(printed.size(), 1u);
    EXPECT_EQ(printed[0].copies, 2);
    EXPECT_EQ(printed[0].price, Tugriks(6500));
}

TEST_F(CatalogPages, DiscountsSayWhatTheyCover) {
    fill();
    auto* page = new DiscountsPage(desk);
    ShownStage window(page, {1366, 768});
    window.press(u"discount-rules-new"_s);
    type(window, u"rule-name"_s, u"Өглөөний кофе"_s);
    // Clears the precedence, while the value has never been filled in. Both fields must then show
    // an error of their own after one press of save.
    type(window, u"rule-precedence"_s, {});
    window.press(u"rule-save"_s);
    for (const QString& wrong : {u"rule-value"_s, u"rule-precedence"_s})
        EXPECT_FALSE(dynamic_cast<FieldFrame*>(window.spot(wrong).widget)->error().isEmpty())
            << wrong.toStdString();
    // Zero is a valid precedence; only an empty field is wrong.
    type(window, u"rule-precedence"_s, u"0"_s);
    // The comma is read as a decimal sign. The value is kept in hundredths, so 12,5 becomes 1250.
    type(window, u"rule-value"_s, u"12,5"_s);
    // The rule now covers categories but none has been picked, so the save that follows must store
    // nothing.
    window.press(u"rule-target-categories"_s);
    window.press(u"rule-save"_s);
    EXPECT_TRUE(catalog.states().discountRules->empty());
    window.press(u"rule-add-category"_s);
    window.press(u"picker-row-Кофе"_s);
    picture(window, u"discount"_s);
    window.press(u"rule-save"_s);
    ASSERT_EQ(catalog.states().discountRules->size(), 1u);
    const DiscountRule& rule = catalog.states().discountRules->front();
    EXPECT_EQ(rule.value, 1250);
    EXPECT_EQ(rule.targetIds, QStringList{u"Кофе"_s});
    picture(window, u"discounts"_s);
}

/// A discount that was to end on a day ends then, or the form says that it can't read the day.
TEST_F(CatalogPages, ADiscountEndsOnTheDayThatWasTyped) {
    // The clock stands at 10:00 on 23 April 2026, which gives 12/31, typed without a year, its
    // year 2026.
    ManualClock clock(startOfDay(QDate(2026, 4, 23)) + 10h);
    const QDate before(2026, 5, 1);
    catalog.writer().save(DiscountRule{.name = u"Хавар"_s, .value = 1000, .endsOn = before});
    const QString id = catalog.states().discountRules->front().id;
    const auto end = [&] { return catalog.states().discountRules->front().endsOn; };
    // An invalid date on the right means that the text can't be read: 31/12/2026 has the day
    // first, June has no 31st and 2026/1 lacks a day. One-digit days and two-digit years are
    // accepted.
    for (const auto& [typed, meant] : {std::pair(u"12/31"_s, QDate(2026, 12, 31)),
                                       {u"26/12/30"_s, {2026, 12, 30}},
                                       {u"2026/12/29"_s, {2026, 12, 29}},
                                       {u"2026/12/2"_s, {2026, 12, 2}},
                                       {u"31/12/2026"_s, {}},
                                       {u"2027/06/31"_s, {}},
                                       {u"2026/1"_s, {}}}) {
        // Each text is saved once with the cursor still in the field and once after Tab has left
        // it, since both ways must read the day alike.
        for (const bool leaves : {false, true}) {
            SCOPED_TRACE((typed + (leaves ? u", Tab"_s : QString())).toStdString());
            // Puts the end back to 1 May. Otherwise a day stored in an earlier round could be
            // mistaken for one that this round left untouched.
            DiscountRule rule = catalog.states().discountRules->front();
            rule.endsOn = before;
            catalog.writer().save(rule);
            ShownStage window(new DiscountsPage(desk), {1366, 768});
            window.press(u"discount-rules-row-"_s + id);
            // The first press may only choose the row. A second is made only if the form hasn't
            // opened yet.
            if (!window.spot(u"rule-save"_s)) window.press(u"discount-rules-row-"_s + id);
            auto* day = dynamic_cast<DateField*>(window.spot(u"rule-ends"_s).widget);
            ASSERT_TRUE(day);
            day->setFocus();
            QTest::keyClicks(day, typed);
            if (leaves) window.key(Qt::Key_Tab);
            window.press(u"rule-save"_s);
            // Text that can't be read leaves the stored day as it was instead of clearing it.
            EXPECT_EQ(end(), meant.isValid() ? meant : before);
            EXPECT_EQ(day->error().isEmpty(), meant.isValid());
            if (meant.isValid()) continue;
            EXPECT_TRUE(day->hasFocus());
            // No time has passed on the manual clock, so this press must not count as a decision
            // to save regardless.
            window.press(u"rule-save"_s);
            EXPECT_TRUE(day->hasFocus()) << "a double click";
            // A second later the same button saves the other fields, although the day still can't
            // be read.
            clock.advance(1s);
            type(window, u"rule-name"_s, u"Зун"_s);
            window.press(u"rule-save"_s);
            EXPECT_EQ(catalog.states().discountRules->front().name, u"Зун"_s) << "once more, as it stands";
        }
    }
}

TEST_F(CatalogPages, ClassificationShowsFirstWhatCantBeSold) {
    fill();
    // The code is given to the category through the host, and finished before the page is built.
    SetCategoryClassificationCommand coffee{{}, u"Кофе"_s, u"6340000"_s};
    waitFor(host.carryOut(coffee));
    auto* page = new ClassificationPage(desk);
    ShownStage window(page, {1366, 768});
    picture(window, u"buna"_s);
    type(window, u"buna-search"_s, u"эспрессо"_s);
    window.press(u"buna-edit"_s);
    // Saving is barred when the form opens and still barred with two digits. With three, Return
    // saves and closes the inspector.
    EXPECT_FALSE(dynamic_cast<Control*>(window.spot(u"record-save"_s).widget)->canAct());
    type(window, u"buna-tax-product-code"_s, u"12"_s);
    EXPECT_FALSE(dynamic_cast<Control*>(window.spot(u"record-save"_s).widget)->canAct());
    type(window, u"buna-tax-product-code"_s, u"123"_s);
    picture(window, u"buna-code"_s);
    window.spot(u"buna-tax-product-code"_s).focus();
    window.key(Qt::Key_Return);
    EXPECT_FALSE(window.spot(u"buna-inspector"_s));
    type(window, u"buna-search"_s, u"кола 0.5"_s);
    window.press(u"buna-edit"_s);
    // The search for a code starts from the product's name without its size: кола 0.5 becomes
    // кола.
    const auto* sought = dynamic_cast<KitTextField*>(window.spot(u"buna-code-search"_s).widget);
    EXPECT_EQ(sought->text(), u"кола"_s) << "no list of codes knows its bottles";
}

TEST_F(CatalogPages, WhoHasGivenACodeGoesOnWithTheFirstThatLacksOne) {
    fill();
    auto* page = new ClassificationPage(desk);
    ShownStage window(page, {1366, 768});
    const auto beside = [&] { return window.spot(u"buna-side-head"_s).widget->accessibleName(); };
    const QString first = beside();
    // Chooses the row and then gives that same product a code through the host. settle() lets the
    // page react before the side panel is read.
    const auto give = [&](const QString& id) {
        window.press(u"buna-row-item-"_s + id);
        SetProductClassificationCommand code{{}, id, u"6340000"_s, {}, {}};
        waitFor(host.carryOut(code));
        settle();
    };
    type(window, u"buna-search"_s, u"эспрессо"_s);
    const QString espresso = beside();
    EXPECT_NE(espresso, first);
    // Empties the search so that the other products are listed again and the page has somewhere to
    // go on to.
    type(window, u"buna-search"_s, u""_s);
    give(u"Эспрессо"_s);
    EXPECT_EQ(beside(), first);
    // What somebody else does leaves the chosen row alone.
    window.press(u"buna-row-item-Латте"_s);
    const QString latte = beside();
    // The chosen row is Латте and the code goes to Американо. Only a code for the chosen product
    // may move the selection.
    SetProductClassificationCommand other{{}, u"Американо"_s, u"6340000"_s, {}, {}};
    waitFor(host.carryOut(other));
    settle();
    EXPECT_EQ(beside(), latte);
}

TEST_F(CatalogPages, StarterCategoriesAreThoseThatTheShopLacks) {
    // Differs from Талх in the set by a leading space and by case, yet has to count as the same
    // category.
    database.put(MirrorProductCategoryRow{u"bread"_s, {}, u" ТАЛХ"_s, {}, 1, true});
    office.access.serverToken = [] { return u"token"_s; };
    // The set holds one category that the shop has, one that it lacks and one whose code is only
    // two digits long.
    const char* const sets = R"({"starter_sets":[{"code":"grocery","name_mn":"Хүнсний дэлгүүр","categories":[
        {"name":"Талх","classification_code":"2349011"},{"name":"Сүү","classification_code":"2211000"},
        {"name":"Буруу","classification_code":"12"}]}]})";
    // Every request gets this same answer. The lambda copies just the pointer, which stays valid
    // because it points to a string literal.
    office.http.setAnswer([sets](const HttpCall&) { return ScriptedHttp::json(200, sets); });
    ShownStage window(new StarterPage(desk), {1366, 768});
    picture(window, u"starter"_s);
    window.press(u"starter-apply"_s);
    ASSERT_EQ(office.queued().size(), 1u);
    // The code of the set, grocery, becomes part of the path.
    EXPECT_EQ(office.queued()[0]["path"], "/catalog/starter-sets/grocery/apply");
    // The queued call has to be pushed before the pull, or the pull would come back without the
    // new categories.
    EXPECT_EQ(synced, (QStringList{u"push"_s, u"pull"_s})) << "they would come minutes later";
}

}  // namespace
}  // namespace zeq

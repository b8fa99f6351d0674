/*
 * Checks the arithmetic and rules of the item form without a window, then the form inside the
 * items page. ItemFigures keeps price, cost and margin in step as texts: a setter takes what was
 * typed and works out another where it can. ItemDraft holds what is to be saved, and its helpers
 * find codes that are taken or fill it from a library entry. The tests with a window type, scan
 * and save, and read the outcome from the page or the catalogue.
 */
#include "app/catalog/ui/item_form.h"

#include <gtest/gtest.h>

#include "app/catalog/ui/internal_barcodes.h"
#include "app/catalog/ui/item_barcodes.h"
#include "app/catalog/ui/items_page.h"
#include "app/catalog/ui/price_ladder.h"
#include "app/kit/overlays/layer.h"
#include "tests/catalog/ui/catalog_office.h"
#include "tests/support/scan.h"

namespace zeq {
namespace {

const std::vector<TaxCategory> taxes{
    {.id = u"vat"_s, .code = u"VAT"_s, .name = u"НӨАТ"_s, .rate = BasisPoints(1000)},
    {.id = u"city"_s, .code = u"CITY"_s, .name = u"НХАТ"_s, .rate = BasisPoints(200)}};
// City tax is in the list but not chosen, so its 2 percent must stay out of the figures.
const ItemTaxes included({u"vat"_s}, taxes, TaxPriceMode::included);
const ItemTaxes added({u"vat"_s}, taxes, TaxPriceMode::added);

TEST(Markup, IsRoundWhereItLeadsToTheSamePrice) {
    struct Case {
        qint64 price;
        qint64 cost;
        std::optional<BasisPoints> markup;
    };
    // 900 needs 11.11 percent to become 1000, but 11.1 gives 999.9, which rounds to the same
    // price, so 1110 is enough. 1099 on 1000 keeps 9.9, as 10 would give 1100. A cost of 0 has no
    // markup.
    for (const Case& each : {Case{1000, 800, BasisPoints(2500)},
                             {1000, 900, BasisPoints(1110)},
                             {1099, 1000, BasisPoints(990)},
                             {900, 1000, BasisPoints(-1000)},
                             {1000, 300, BasisPoints(23330)},
                             {1000, 0, std::nullopt}})
        EXPECT_EQ(markupOf(Tugriks(each.price), Tugriks(each.cost)), each.markup) << each.price;
}

TEST(ItemFigures, FollowEachOther) {
    ItemFigures figures;
    figures.setPrice(u"1100"_s, included);
    figures.setCost(u"800"_s, included);
    // The margin runs from the cost to the price with tax: 300 on 800 is 37.5 percent, and 50
    // percent leads to 1200.
    EXPECT_EQ(figures.margin, u"37.5"_s);
    figures.setMargin(u"50"_s, included);
    EXPECT_EQ(figures.price, u"1 200"_s);
    figures.setCost({}, included);
    EXPECT_EQ(figures.margin, QString());

    // Without a cost it follows from the other two, until somebody types it.
    figures.setMargin(u"20"_s, included);
    // 1200 divided by 1.2. This cost was worked out and not typed, so the next price changes it as
    // well: 2400 divided by 1.2 is 2000.
    EXPECT_EQ(figures.cost, u"1 000"_s);
    figures.setPrice(u"2400"_s, included);
    EXPECT_EQ(figures.cost, u"2 000"_s);
    figures.setCost(u"1200"_s, included);
    figures.setPrice(u"1800"_s, included);
    // A typed cost stays as it was typed, without a space, and now the margin gives way: 600 on
    // 1200.
    EXPECT_EQ(figures.cost, u"1200"_s);
    EXPECT_EQ(figures.margin, u"50"_s);
}

TEST(ItemFigures, TaxesOnTopCountInTheMargin) {
    ItemFigures figures;
    figures.setPrice(u"1000"_s, added);
    figures.setCost(u"800"_s, added);
    EXPECT_EQ(figures.margin, u"37.5"_s);
    QString sum;
    for (const PriceLadder::Step& step : priceSteps(figures, added))
        sum += step.sign + step.amount + u' ';
    EXPECT_EQ(sum, u"800 ₮ +200 ₮ +100 ₮ =1 100 ₮ "_s);
    figures.setMargin(u"50"_s, added);
    // 800 and half of it is 1200 with tax; without the tax that is 1090.9, rounded to 1091.
    EXPECT_EQ(figures.price, u"1 091"_s);
}

TEST(ItemDraft, FindsTheRowOfACodeThatIsTaken) {
    const ProductList products(
        {{.id = u"milk"_s, .barcodes = {u"1"_s}}, {.id = u"tea"_s, .barcodes = {u"2"_s}}});
    ItemDraft draft(*products.find(u"milk"_s));
    struct Case {
        QStringList codes;
        int row;
    };
    // Milk's own code 1 isn't taken. The spaces around 2 don't hide that it is tea's. A code that
    // stands twice in the draft is reported at its second row.
    for (const Case& each :
         {Case{{u"1"_s, u"3"_s}, -1}, {{u"1"_s, u" 2 "_s}, 1}, {{u"4"_s, {}, u"4"_s}, 2}}) {
        draft.barcodes = each.codes;
        EXPECT_EQ(takenBarcode(draft, products), each.row) << each.codes.join(u',').toStdString();
    }
    // The row given as the second argument is passed over, so with 1 there the empty row 1 doesn't
    // count and -1 is left.
    EXPECT_EQ(freeBarcodeRow({u"1"_s, {}, u"3"_s}, 2), 1);
    EXPECT_EQ(freeBarcodeRow({u"1"_s, {}, u"3"_s}, 1), -1);
}

TEST(ItemDraft, IsFilledFromTheLibrary) {
    const std::vector<ProductCategory> categories{{.id = u"drinks"_s, .name = u"УНДАА, ус"_s}};
    ItemDraft draft;
    draft.barcodes = {u"865"_s};
    draft = filledFrom({u"865"_s, {}, u"Кола"_s, u"Ундаа, ус "_s}, draft, categories);
    EXPECT_EQ(draft.name, u"Кола"_s);
    EXPECT_EQ(draft.barcodes, QStringList{u"865"_s});
    EXPECT_EQ(draft.categoryId, u"drinks"_s);
    // Another code is added to those there are. A category that isn't known clears the id and is
    // kept by its name.
    draft = filledFrom({u"866"_s, {}, u"Гурил"_s, u"Хүнс"_s}, draft, categories);
    EXPECT_EQ(draft.barcodes, (QStringList{u"865"_s, u"866"_s}));
    EXPECT_EQ(draft.categoryId, std::nullopt);
    EXPECT_EQ(draft.newCategoryName, u"Хүнс"_s);
}

using OpenItemForm = CatalogOffice;

TEST_F(OpenItemForm, ShowsWhatAColleagueDoesAndLeavesIt) {
    Product tea = catalog.products().save({.name = u"Цай"_s,
                                           .taxCategoryIds = {u"vat"_s},
                                           .price = Tugriks(1000),
                                           .barcodes = {u"1"_s, u"2"_s}});
    auto* page = new ItemsPage(desk);
    ShownStage window(page, {1366, 768});
    type(window, u"items-search"_s, u"цай"_s);
    window.key(Qt::Key_Return);
    window.key(Qt::Key_Return);
    type(window, u"item-barcode-1"_s, u"3"_s);

    tea.price = Tugriks(1500);
    // The new code goes to the front, so the row being typed in moves from 1 to 2.
    tea.barcodes = {u"4"_s, u"1"_s, u"2"_s};
    tea.tagIds = {u"new"_s};
    catalog.products().save(tea);
    settle();
    EXPECT_EQ(textOf(window, u"item-price"_s), u"1 500"_s);
    const auto* typing = qobject_cast<QLineEdit*>(QApplication::focusWidget());
    ASSERT_TRUE(typing);
    EXPECT_EQ(typing->text(), u"3"_s) << "the cursor stays in the code that is being typed";
    // What came meanwhile can be taken out, too.
    window.press(u"item-barcode-remove-0"_s);
    window.press(u"item-save"_s);
    // 3 has replaced 2, and the removed 4 is gone; price and tag, which weren't touched here, stay
    // as the colleague saved them.
    EXPECT_EQ(product(tea.id).barcodes, (QStringList{u"1"_s, u"3"_s}));
    EXPECT_EQ(product(tea.id).price, Tugriks(1500));
    EXPECT_EQ(product(tea.id).tagIds, QStringList{u"new"_s});
}

TEST_F(OpenItemForm, IsFilledInByKeysAlone) {
    ShownStage window(new ItemsPage(desk), {1366, 768});
    window.press(u"items-new"_s);
    type(window, u"item-name"_s, u"Тос"_s);
    window.key(Qt::Key_Return);
    window.key(Qt::Key_Return);
    // The widget with the focus is the input within the field, so its parent is compared.
    EXPECT_EQ(window.spot(u"item-price"_s).widget, QApplication::focusWidget()->parent());
    EXPECT_TRUE(window.spot(u"item-price-error"_s));
    type(window, u"item-price"_s, u"9000"_s);
    window.key(Qt::Key_Return);
    EXPECT_FALSE(window.spot(u"items-inspector"_s));
    EXPECT_EQ(catalog.states().products->size(), 1u);
}

TEST_F(OpenItemForm, BeginsWithWhatWasLookedForInVain) {
    struct Case {
        QString sought, name, code;
    };
    // Digits in a text with a space leave it a name, while a number alone or AB-12 goes into the
    // barcode.
    for (const Case& each : {Case{u"Pepsi"_s, u"Pepsi"_s, {}},
                             {u"Пепси 0.5"_s, u"Пепси 0.5"_s, {}},
                             {u"4601234567893"_s, {}, u"4601234567893"_s},
                             {u"AB-12"_s, {}, u"AB-12"_s}}) {
        ShownStage window(new ItemsPage(desk), {1366, 768});
        type(window, u"items-search"_s, each.sought);
        window.press(u"items-new"_s);
        EXPECT_EQ(textOf(window, u"item-name"_s), each.name);
        EXPECT_EQ(textOf(window, u"item-barcode-0"_s), each.code);
    }
}

TEST_F(OpenItemForm, ACodeThatIsTakenIsRefusedWhenItIsScanned) {
    catalog.products().save({.name = u"Цай"_s, .taxCategoryIds = {u"vat"_s}, .barcodes = {u"40012345"_s}});
    ShownStage window(new ItemsPage(desk), {1366, 768});
    window.press(u"items-new"_s);
    scanInto(&window.stage, u"40012345"_s);
    const auto& notices = *window.stage.layer().notices();
    ASSERT_FALSE(notices.empty());
    EXPECT_TRUE(notices.back().text.contains(u"Цай"_s));
}

TEST(InternalBarcodes, PassesOverThoseThatAreTaken) {
    InternalBarcodes codes(0, ProductList({{.id = u"milk"_s, .barcodes = {u"2000000000015"_s}}}),
                           {u"2000000000039"_s});
    // The last digit is the EAN check digit: 200000000002 weighs 2 + 3 × 2 = 8, and 2 more make
    // 10. Of the running numbers, 1 is milk's and 3 is in the list given, which leaves 2 and 4.
    EXPECT_EQ(codes.next(), u"2000000000022"_s);
    EXPECT_EQ(codes.next(), u"2000000000046"_s);
}

}  // namespace
}  // namespace zeq

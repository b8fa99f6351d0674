/*
 * Drives the items page with typed text, keys and presses on widgets named by key, and checks both
 * the page and what lands in the catalogue or the database. A test first stores what it needs and
 * sets the fixture's fields for VAT or filing, and then builds the page. An ordinary path is a
 * search, a picked row, the open form and a save; a refused save leaves the form open, so the test
 * goes on in it. Several items are changed at once through the batch card, which can refuse in the
 * same way.
 */
#include "app/catalog/ui/items_page.h"

#include "tests/catalog/ui/catalog_office.h"

namespace zeq {
namespace {

using Items = CatalogOffice;

int shownRows(const ItemsPage* page) {
    return page->findChild<DataTableView*>()->shownRows().size();
}

TEST_F(Items, AreFoundPickedAndEdited) {
    fill();
    auto* page = new ItemsPage(desk);
    ShownStage window(page, {1366, 768});
    picture(window, u"items"_s);
    // Capitals and outer spaces don't matter. The word is in the supplier's name, and fill() gives
    // that supplier to every fourth number.
    type(window, u"items-search"_s, u" ДЭЭЖ "_s);
    EXPECT_GT(shownRows(page), 10);
    type(window, u"items-search"_s, u"кола "_s);
    EXPECT_EQ(shownRows(page), 20);
    // Chocolates are found by their category: a cola was meant, but each of them can be chosen.
    const auto opened = [&window] {
        const QString name = dynamic_cast<KitTextField*>(window.spot(u"item-name"_s).widget)->text();
        // Shuts the form again, so that the next step begins at the list.
        window.key(Qt::Key_Escape);
        return name;
    };
    window.press(u"items-edit"_s);
    EXPECT_EQ(opened(), u"Кола 0.5 л"_s);
    window.press(u"items-row-Бохь"_s);
    window.press(u"items-row-Бохь"_s);
    EXPECT_EQ(opened(), u"Бохь"_s);
    type(window, u"items-search"_s, u"кола 0"_s);
    EXPECT_EQ(shownRows(page), 1);
    window.key(Qt::Key_Return);
    window.key(Qt::Key_Return);
    ASSERT_TRUE(window.spot(u"items-inspector"_s));
    picture(window, u"item"_s);
    type(window, u"item-name"_s, u"Кока"_s);
    window.press(u"item-save"_s);
    // The id remains the old name, so the product is still found by it.
    EXPECT_EQ(product(u"Кола 0.5 л"_s).name, u"Кока"_s);
    window.key(Qt::Key_Escape);
    EXPECT_FALSE(window.spot(u"items-inspector"_s));
}

/// The ready-made cashier sees the catalogue, and not what lies in the storages.
TEST_F(Items, StockShowsToWhoeverMaySeeIt) {
    fill();
    ShownStage window(new ItemsPage(desk), {1366, 768});
    // The fixture's staff may write the catalogue but not read the stock, so the moves are
    // missing.
    EXPECT_TRUE(window.spot(u"items-picked-facts"_s));
    EXPECT_FALSE(window.spot(u"items-picked-moves"_s));
    // Changed while the page is open; it must follow without being built anew.
    staff.set(StaffAccess{.staffId = u"bold"_s, .permissions = {u"inventory.read"_s}});
    settle();
    EXPECT_TRUE(window.spot(u"items-picked-moves"_s));
}

TEST_F(Items, ANewGoodComesWithItsFirstStock) {
    auto* page = new ItemsPage(desk);
    ShownStage window(page, {1366, 768});
    window.press(u"items-empty-new"_s);
    window.press(u"item-save"_s);
    EXPECT_EQ(QApplication::focusWidget()->parent(), window.spot(u"item-name"_s).widget);
    type(window, u"item-name"_s, u"Сүү"_s);
    type(window, u"item-price"_s, u"3200"_s);
    // One and a half pieces are refused, and then the product isn't saved without its stock
    // either.
    type(window, u"item-opening-quantity"_s, u"1.5"_s);
    window.press(u"item-save"_s);
    EXPECT_TRUE(catalog.states().products->isEmpty());
    type(window, u"item-opening-quantity"_s, u"5"_s);
    picture(window, u"item-new"_s);
    window.press(u"item-save"_s);
    ASSERT_EQ(catalog.states().products->size(), 1u);
    const Product& milk = *catalog.states().products->begin();
    EXPECT_EQ(milk.taxCategoryIds, QStringList{u"vat"_s});
    const StockOfItemsQuery stock{{}, u"store"_s, {milk.id}};
    EXPECT_EQ(host.answer(stock)[milk.id], Thousandths(5000));
    EXPECT_FALSE(window.spot(u"items-inspector"_s));
    EXPECT_EQ(shownRows(page), 1);
}

TEST_F(Items, ACodeThatWasScannedElsewhereOpensANewItemOnce) {
    fill();
    host.answer(NewItemCodeState{}).set(u"4009900"_s);
    auto* page = new ItemsPage(desk);
    ShownStage window(page, {1366, 768});
    EXPECT_EQ(textOf(window, u"item-barcode-0"_s), u"4009900"_s);
    window.press(u"item-cancel"_s);
    // The code has been used up, so a second new item starts without it.
    window.press(u"items-new"_s);
    EXPECT_EQ(textOf(window, u"item-barcode-0"_s), QString());
    window.press(u"item-cancel"_s);
    EXPECT_TRUE(opened.isEmpty());

    // Its customer waits.
    host.answer(NewItemCodeState{}).set(u"4009901"_s);
    settle();
    type(window, u"item-name"_s, u"Гялгар уут"_s);
    type(window, u"item-price"_s, u"200"_s);
    window.press(u"item-save"_s);
    // Saving leads back to the sale; cancelling above led nowhere.
    EXPECT_EQ(opened, QStringList{u"sell"_s});
}

/// What stands beside the list is what Down and Enter mean.
TEST_F(Items, DownLeadsToTheRowThatWasFound) {
    fill();
    ShownStage window(new ItemsPage(desk), {1366, 768});
    type(window, u"items-search"_s, u"кола"_s);
    // Of the twenty rows found, Down goes to the one that the search has picked.
    window.key(Qt::Key_Down);
    window.key(Qt::Key_Return);
    EXPECT_EQ(textOf(window, u"item-name"_s), u"Кола 0.5 л"_s);
}

/// A café counts its bottles and no coffee.
TEST_F(Items, ANewGoodIsCountedAsMostOfItsCategoryAre) {
    fill();
    ShownStage window(new ItemsPage(desk), {1366, 768});
    window.press(u"items-new"_s);
    // The field for the first stock stands there just while the item is counted, so it tells how
    // the switch is set.
    const auto isCounted = [&] { return window.spot(u"item-opening-quantity"_s).operator bool(); };
    const auto choose = [&](const QString& category) {
        window.press(u"item-category"_s);
        window.press(u"picker-row-"_s + category);
    };
    EXPECT_TRUE(isCounted());
    // The coffees from fill() aren't tracked, so the switch goes off by itself.
    choose(u"Кофе"_s);
    EXPECT_FALSE(isCounted());
    const QString bottles = *product(u"Кола 0.5 л"_s).categoryId;
    choose(bottles);
    EXPECT_TRUE(isCounted());
    choose(u"Кофе"_s);
    choose(u"Ангилалгүй"_s);
    EXPECT_TRUE(isCounted()) << "nothing is left of a wrong choice";
    type(window, u"item-opening-quantity"_s, u"5"_s);
    choose(u"Кофе"_s);
    EXPECT_TRUE(isCounted()) << "somebody has counted it";
    // Takes the count away again, so that the switch alone is tested next.
    type(window, u"item-opening-quantity"_s, {});
    choose(u"Кофе"_s);
    window.press(u"item-track-stock"_s);
    // Going over another category and back shows that the choice made by hand holds.
    choose(bottles);
    choose(u"Кофе"_s);
    EXPECT_TRUE(isCounted()) << "somebody switched it on";
}

/// A code from elsewhere that no field shows.
TEST_F(Items, AHiddenTaxCodeStopsNobody) {
    fill();
    const QString id = u"Кола 0.5 л"_s;
    MirrorProductRow row = *database.find<MirrorProductRow>(id);
    // Written straight into the row, since the form shows no field for it here. Saving a new price
    // must neither stumble over it nor lose it.
    row.taxProductCode = u"305-1"_s;
    database.put(row);
    ShownStage window(new ItemsPage(desk), {1366, 768});
    type(window, u"items-search"_s, u"кола 0"_s);
    window.press(u"items-edit"_s);
    type(window, u"item-price"_s, u"3300"_s);
    window.press(u"item-save"_s);
    EXPECT_EQ(product(id).price, Tugriks(3300));
    EXPECT_EQ(database.find<MirrorProductRow>(id)->taxProductCode, u"305-1"_s);
}

TEST_F(Items, SeveralAreChangedAtOnce) {
    fill();
    auto* page = new ItemsPage(desk);
    ShownStage window(page, {1366, 768});
    type(window, u"items-search"_s, u"кола"_s);
    window.press(u"items-check-Кола 0.5 л"_s);
    // Takes in what the search found: Кола 1.5 л is changed below without having been ticked
    // itself.
    window.press(u"items-batch-all"_s);
    picture(window, u"items-ticked"_s);
    window.press(u"items-batch-edit"_s);
    // Nothing is chosen yet, so there is nothing to save. A control can be enabled as a widget and
    // still refuse to act, so both are asked.
    EXPECT_FALSE(window.spot(u"batch-save"_s).widget->isEnabled() &&
                 dynamic_cast<Control*>(window.spot(u"batch-save"_s).widget)->canAct());
    window.press(u"batch-category"_s);
    window.press(u"picker-row-Ангилалгүй"_s);
    picture(window, u"items-batch"_s);
    window.press(u"batch-save"_s);
    EXPECT_EQ(product(u"Кола 0.5 л"_s).categoryId, std::nullopt);
    EXPECT_EQ(product(u"Кола 1.5 л"_s).categoryId, std::nullopt);
    EXPECT_FALSE(window.spot(u"items-batch-card"_s));
}

TEST_F(Items, AShopWithoutVatIsAskedForTheCodeThatItsReceiptsNeed) {
    database.put(MirrorTaxCategoryRow{u"free"_s, u"VAT_FREE"_s, u"Чөлөөлөгдсөн"_s, {}, true});
    // A rate of 0 is a rate, while a tax without a rule in force isn't offered at all.
    database.put(taxRuleRow(u"free"_s, 0, 100));
    paysVat = false;
    ShownStage window(new ItemsPage(desk), {1366, 768});
    const auto make = [&](const QString& name, const QString& code) {
        window.press(u"items-new"_s);
        type(window, u"item-name"_s, name);
        type(window, u"item-price"_s, u"3200"_s);
        type(window, u"item-tax-product-code"_s, code);
        window.press(u"item-save"_s);
    };
    const auto codeOf = [&](const Product& product) {
        return database.find<MirrorProductRow>(product.id)->taxProductCode.value_or(QString());
    };
    // 12 is refused as a code and the form stays open, so the next lines correct it in place.
    make(u"Ном"_s, u"12"_s);
    EXPECT_TRUE(catalog.states().products->isEmpty());
    picture(window, u"item-without-vat"_s);
    type(window, u"item-tax-product-code"_s, u"401"_s);
    window.press(u"item-save"_s);
    window.press(u"items-new"_s);
    EXPECT_EQ(textOf(window, u"item-tax-product-code"_s), u"401"_s) << "the others' code";
    window.press(u"item-cancel"_s);
    // Empty text clears the code offered from the first product; where nothing is filed, an item
    // may do without.
    make(u"Сүү"_s, {});
    ASSERT_EQ(catalog.states().products->size(), 2u);
    const Product book = *catalog.states().products->begin(), milk = *++catalog.states().products->begin();
    EXPECT_EQ(book.taxCategoryIds, QStringList{u"free"_s});
    EXPECT_EQ(codeOf(book), u"401"_s);
    EXPECT_EQ(codeOf(milk), QString());

    window.press(u"items-check-"_s + book.id);
    window.press(u"items-batch-all"_s);
    window.press(u"items-batch-edit"_s);
    type(window, u"batch-tax-code"_s, u"402"_s);
    picture(window, u"items-batch-code"_s);
    window.press(u"batch-save"_s);
    EXPECT_EQ(codeOf(book), u"402"_s);
    EXPECT_EQ(codeOf(milk), u"402"_s);
}

/// The till has found out that the business pays no VAT, and leads here.
TEST_F(Items, WhoFreesThemOfVatNamesTheCodeAtOnce) {
    filedBy = u"till"_s;
    fill();
    database.put(MirrorTaxCategoryRow{u"free"_s, u"VAT_FREE"_s, u"Чөлөөлөгдсөн"_s, {}, true});
    database.put(taxRuleRow(u"free"_s, 0, 100));
    ShownStage window(new ItemsPage(desk), {1366, 768});
    type(window, u"items-search"_s, u"кола"_s);
    window.press(u"items-check-Кола 0.5 л"_s);
    window.press(u"items-batch-edit"_s);
    // No code is asked for while the tax stays as it is.
    EXPECT_FALSE(window.spot(u"batch-tax-code-source"_s));
    window.press(u"batch-tax"_s);
    window.press(u"picker-row-Чөлөөлөгдсөн"_s);
    window.press(u"batch-save"_s);
    picture(window, u"items-batch-free"_s);
    // Refused for want of a code; with 402 typed the same save goes through.
    EXPECT_NE(product(u"Кола 0.5 л"_s).taxCategoryIds, QStringList{u"free"_s});
    type(window, u"batch-tax-code"_s, u"402"_s);
    window.press(u"batch-save"_s);
    EXPECT_EQ(product(u"Кола 0.5 л"_s).taxCategoryIds, QStringList{u"free"_s});
}

TEST_F(Items, WhereNoReceiptsAreFiledNobodyAsksForTheCode) {
    fill();
    database.put(MirrorTaxCategoryRow{u"free"_s, u"VAT_FREE"_s, u"Чөлөөлөгдсөн"_s, {}, true});
    database.put(taxRuleRow(u"free"_s, 0, 100));
    ShownStage window(new ItemsPage(desk), {1366, 768});
    type(window, u"items-search"_s, u"кола"_s);
    window.press(u"items-check-Кола 0.5 л"_s);
    window.press(u"items-batch-edit"_s);
    window.press(u"batch-tax"_s);
    window.press(u"picker-row-Чөлөөлөгдсөн"_s);
    // filedBy is empty here, and the save that was refused above goes through without a code.
    window.press(u"batch-save"_s);
    EXPECT_EQ(product(u"Кола 0.5 л"_s).taxCategoryIds, QStringList{u"free"_s});
}

TEST_F(Items, WhoMayNotChangeThemOnlyLooks) {
    fill();
    staff.set(StaffAccess{.staffId = u"bat"_s});
    auto* page = new ItemsPage(desk);
    ShownStage window(page, {1366, 768});
    picture(window, u"items-barred"_s);
    EXPECT_TRUE(window.spot(u"items-new-reason"_s));
    EXPECT_FALSE(window.spot(u"items-edit"_s));
    EXPECT_FALSE(window.spot(u"items-check-Кола 0.5 л"_s));
    // Pressed all the same: the button is there with its reason, but no form opens.
    window.press(u"items-new"_s);
    EXPECT_FALSE(window.spot(u"items-inspector"_s));
}

}  // namespace
}  // namespace zeq

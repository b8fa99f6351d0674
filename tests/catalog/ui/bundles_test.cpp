/*
 * Makes a bundle in the item form by typing and scanning the codes of its parts, then checks the
 * saved components, a quantity and the cost added up from them. A bundle can be composed once
 * addPreviewTables has run on the database; without that the field for codes doesn't appear. The
 * products from fill() serve as parts.
 */
#include "app/catalog/ui/items_page.h"
#include "app/database/preview_tables.h"
#include "tests/catalog/ui/catalog_office.h"
#include "tests/support/scan.h"

namespace zeq {
namespace {

using Bundles = CatalogOffice;

TEST_F(Bundles, AreMadeOfOtherGoodsAndCostWhatTheyHold) {
    addPreviewTables(database);
    fill();
    auto* page = new ItemsPage(desk);
    ShownStage window(page, {1366, 768});
    window.press(u"items-new"_s);
    type(window, u"item-name"_s, u"Өглөөний багц"_s);
    type(window, u"item-price"_s, u"12900"_s);
    window.press(u"item-kind"_s);
    window.press(u"item-kind-composite"_s);
    window.press(u"item-save"_s);
    // The form is still open, so the save was refused.
    EXPECT_TRUE(window.spot(u"item-save"_s)) << "nothing is in it";
    for (const QString& part : {u"Круассан"_s, u"Багет"_s, u"Круассан"_s}) {
        type(window, u"item-component-code"_s, product(part).sku);
        window.key(Qt::Key_Return);
    }
    // The next type() needs this field still there, so a save with one and a half must leave the
    // form open.
    type(window, u"item-component-line-1-qty"_s, u"1,5"_s);
    window.press(u"item-save"_s);
    picture(window, u"bundle"_s);
    type(window, u"item-component-line-1-qty"_s, u"2"_s);
    window.press(u"item-save"_s);
    const auto& products = *catalog.states().products;
    const auto bundle = std::ranges::find(products, u"Өглөөний багц"_s, &Product::name);
    ASSERT_NE(bundle, products.end());
    ASSERT_EQ(bundle->components.size(), 2u);
    EXPECT_EQ(bundle->components[1].quantity, Thousandths(2000));
    EXPECT_EQ(bundle->cost, costOfComponents(bundle->components, products));
    EXPECT_TRUE(isInBundle(u"Багет"_s, products));
}

/// Only where goods are sold or taken in does a number before a code count them.
TEST_F(Bundles, WhatStoodInTheSearchGivesWayToAScan) {
    addPreviewTables(database);
    fill();
    ShownStage window(new ItemsPage(desk), {1366, 768});
    window.press(u"items-new"_s);
    window.press(u"item-kind"_s);
    window.press(u"item-kind-composite"_s);
    type(window, u"item-component-code"_s, u"3"_s);
    // Read together with the 3 left in the field as one code, it would match no product and no
    // line would appear.
    scanInto(&window.stage, product(u"Кола 0.5 л"_s).barcodes.front());
    EXPECT_TRUE(window.spot(u"item-component-line-0-qty"_s));
}

TEST_F(Bundles, AreClosedWhereAServerKeepsTheCatalogue) {
    fill();
    auto* page = new ItemsPage(desk);
    ShownStage window(page, {1366, 768});
    window.press(u"items-new"_s);
    window.press(u"item-kind"_s);
    window.press(u"item-kind-composite"_s);
    EXPECT_FALSE(window.spot(u"item-component-code"_s));
}

}  // namespace
}  // namespace zeq

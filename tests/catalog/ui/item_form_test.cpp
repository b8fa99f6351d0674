#include "app/catalog/ui/item_form.h"

#include <gtest/gtest.h>

#include "app/catalog/ui/internal_barcodes.h"
#include "app/catalog/ui/price_ladder.h"
#include "app/core/literals.h"

namespace zeq {
namespace {

const std::vector<TaxCategory> taxes{
    {.id = u"vat"_s, .code = u"VAT"_s, .name = u"НӨАТ"_s, .rate = BasisPoints(1000)},
    {.id = u"city"_s, .code = u"CITY"_s, .name = u"НХАТ"_s, .rate = BasisPoints(200)}};
const ItemTaxes included({u"vat"_s}, taxes, TaxPriceMode::included);
const ItemTaxes added({u"vat"_s}, taxes, TaxPriceMode::added);

TEST(Markup, IsRoundWhereItLeadsToTheSamePrice) {
    struct Case {
        qint64 price;
        qint64 cost;
        std::optional<BasisPoints> markup;
    };
    for (const Case& each : {Case{1000, 800, BasisPoints(2500)},
                             {1000, 900, BasisPoints(1110)},
                             {1099, 1000, BasisPoints(990)},
                             {900, 1000, BasisPoints(-1000)},
                             {1000, 300, BasisPoints(23330)},
                             {1000, 0, std::nullopt}})
        EXPECT_EQ(markupOf(Tugriks(each.price), Tugriks(each.cost)), each.markup) << each.price;
}

TEST(ItemForm, PriceCostAndMarginFollowEachOther) {
    ItemForm form(nullptr, {});
    form.setPrice(u"1100"_s, included);
    form.setCost(u"800"_s, included);
    EXPECT_EQ(form.margin, u"37.5"_s);
    form.setMargin(u"50"_s, included);
    EXPECT_EQ(form.draft.price, u"1 200"_s);
    form.setCost({}, included);
    EXPECT_EQ(form.margin, QString());

    // Without a cost it follows from the other two, until somebody types it.
    form.setMargin(u"20"_s, included);
    EXPECT_EQ(form.draft.cost, u"1 000"_s);
    form.setPrice(u"2400"_s, included);
    EXPECT_EQ(form.draft.cost, u"2 000"_s);
    form.setCost(u"1200"_s, included);
    form.setPrice(u"1800"_s, included);
    EXPECT_EQ(form.draft.cost, u"1200"_s);
    EXPECT_EQ(form.margin, u"50"_s);
}

TEST(ItemForm, LeavesWhatAnotherTillChangedMeanwhile) {
    const Product opened{.id = u"tea"_s, .name = u"Цй"_s, .price = Tugriks(1000)};
    ItemForm form(&opened, {});
    form.draft.name = u"Цай"_s;
    Product present = opened;
    present.price = Tugriks(1500);
    present.barcodes = QStringList{u"8650001"_s};
    const ItemDraft wanted = form.laidOver(present);
    EXPECT_EQ(wanted.name, u"Цай"_s);
    EXPECT_EQ(wanted.price, u"1 500"_s);
    EXPECT_EQ(wanted.barcodes, present.barcodes);
}

TEST(ItemForm, WhatAColleagueDoesMeanwhileShowsAndStays) {
    const Product tea{.id = u"tea"_s, .name = u"Цай"_s, .price = Tugriks(1000), .barcodes = {u"1"_s, u"2"_s}};
    ItemForm form(&tea, {});
    form.draft.barcodes = {u"1"_s, u"3"_s};
    form.draft.tagIds << u"mine"_s;
    Product present = tea;
    present.price = Tugriks(1500);
    present.barcodes << u"4"_s;
    present.tagIds << u"theirs"_s;
    form.follow(present);
    EXPECT_EQ(form.draft.price, u"1 500"_s);
    EXPECT_EQ(form.draft.barcodes, (QStringList{u"1"_s, u"4"_s, u"3"_s}));
    EXPECT_EQ(form.draft.tagIds, (QStringList{u"theirs"_s, u"mine"_s}));
}

TEST(ItemForm, TaxesOnTopCountInTheMargin) {
    ItemForm form(nullptr, {});
    form.setPrice(u"1000"_s, added);
    form.setCost(u"800"_s, added);
    EXPECT_EQ(form.margin, u"37.5"_s);
    QString sum;
    for (const PriceLadder::Step& step : priceSteps(form, added))
        sum += step.sign + step.amount + u' ';
    EXPECT_EQ(sum, u"800 ₮ +200 ₮ +100 ₮ =1 100 ₮ "_s);
    form.setMargin(u"50"_s, added);
    EXPECT_EQ(form.draft.price, u"1 091"_s);
}

TEST(ItemForm, FindsTheRowOfACodeThatIsTaken) {
    const ProductList products(
        {{.id = u"milk"_s, .barcodes = {u"1"_s}}, {.id = u"tea"_s, .barcodes = {u"2"_s}}});
    ItemForm form(products.find(u"milk"_s), {});
    struct Case {
        QStringList codes;
        int row;
    };
    for (const Case& each :
         {Case{{u"1"_s, u"3"_s}, -1}, {{u"1"_s, u" 2 "_s}, 1}, {{u"4"_s, {}, u"4"_s}, 2}}) {
        form.draft.barcodes = each.codes;
        EXPECT_EQ(form.duplicateBarcodeRow(products), each.row) << each.codes.join(u',').toStdString();
    }
    form.draft.barcodes = {u"1"_s, {}, u"3"_s};
    EXPECT_EQ(form.freeBarcodeRow(2), 1);
    EXPECT_EQ(form.freeBarcodeRow(1), -1);
}

TEST(ItemForm, IsFilledFromTheLibrary) {
    const std::vector<ProductCategory> categories{{.id = u"drinks"_s, .name = u"УНДАА, ус"_s}};
    ItemForm form(nullptr, u"865"_s);
    form.fillFrom({u"865"_s, {}, u"Кола"_s, u"Ундаа, ус "_s}, categories);
    EXPECT_EQ(form.draft.name, u"Кола"_s);
    EXPECT_EQ(form.draft.barcodes, QStringList{u"865"_s});
    EXPECT_EQ(form.draft.categoryId, u"drinks"_s);
    form.fillFrom({u"866"_s, {}, u"Гурил"_s, u"Хүнс"_s}, categories);
    EXPECT_EQ(form.draft.barcodes, (QStringList{u"865"_s, u"866"_s}));
    EXPECT_EQ(form.draft.categoryId, shelfCategory);
}

TEST(InternalBarcodes, PassesOverThoseThatAreTaken) {
    InternalBarcodes codes(0, ProductList({{.id = u"milk"_s, .barcodes = {u"2000000000015"_s}}}),
                           {u"2000000000039"_s});
    EXPECT_EQ(codes.next(), u"2000000000022"_s);
    EXPECT_EQ(codes.next(), u"2000000000046"_s);
}

}  // namespace
}  // namespace zeq

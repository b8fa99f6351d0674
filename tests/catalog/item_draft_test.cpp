/*
 * Checks how typed text becomes a product, and which tax a new item starts with. checkItem returns
 * either the finished Product or the first error, judged against the products already in stock.
 * Most cases change one thing in a draft that would pass, so the error can be traced to that
 * change. The tax tests hand over plain lists and compare the id that is chosen.
 */
#include "app/catalog/item_draft.h"

#include <gtest/gtest.h>

#include "app/catalog/new_item_tax.h"
#include "app/core/literals.h"

namespace zeq {
namespace {

// Passes the check although it is untidy: blanks around the name, a space and a currency sign in
// the price, an empty tax and a repeated one. It has no id, so it counts as an item other than
// "bread".
ItemDraft draft() {
    ItemDraft draft;
    draft.name = u" Сүү "_s;
    draft.typedPrice = u"1 500 ₮"_s;
    draft.taxCategoryIds = {u""_s, u"vat"_s, u"vat"_s};
    return draft;
}

ProductList stocked() {
    Product bread;
    bread.id = u"bread"_s;
    bread.sku = u"талх-1"_s;
    bread.barcodes = {u"865"_s};
    return ProductList({bread});
}

TEST(CheckItem, TheFirstFaultIsTheAnswer) {
    using enum ItemValidationError;
    struct Case {
        const char* name;
        // A plain function pointer, so the lambdas in the table can't capture anything.
        void (*change)(ItemDraft&);
        ItemValidationError error;
    };
    // The first case breaks name and price together to show that the name is reported first. Codes
    // are compared without outer blanks, so "1" and " 1" are a repeat, and item codes also without
    // regard to case.
    const Case cases[] = {
        {"blank name before all", [](auto& d) { d.name = u" "_s, d.typedPrice.clear(); }, requiredName},
        {"composite", [](auto& d) { d.kind = ItemKind::composite; }, compositeUnavailable},
        {"service of 4 minutes", [](auto& d) { d.kind = ItemKind::service, d.typedDuration = u"4"_s; },
         invalidDuration},
        {"only empty taxes", [](auto& d) { d.taxCategoryIds = QStringList{QString()}; }, requiredTax},
        {"price with decimals", [](auto& d) { d.typedPrice = u"1500.5"_s; }, invalidPrice},
        {"no price", [](auto& d) { d.typedPrice.clear(); }, invalidPrice},
        {"cost in words", [](auto& d) { d.typedCost = u"хямд"_s; }, invalidCost},
        {"same code twice",
         [](auto& d) {
             d.barcodes = {u"1"_s, u" 1"_s};
         },
         duplicateBarcode},
        {"code of another item", [](auto& d) { d.barcodes = {u"865 "_s}; }, duplicateBarcode},
        {"item code of another, in capitals", [](auto& d) { d.sku = u"ТАЛХ-1"_s; }, duplicateSku},
    };
    for (const Case& one : cases) {
        ItemDraft changed = draft();
        one.change(changed);
        const auto result = checkItem(changed, stocked());
        // std::get would throw if the draft had passed, so this stops the test with the name of
        // the case instead.
        ASSERT_TRUE(std::holds_alternative<ItemValidationError>(result)) << one.name;
        EXPECT_EQ(std::get<ItemValidationError>(result), one.error) << one.name;
    }
}

TEST(CheckItem, MakesTheProductFromWhatWasTyped) {
    ItemDraft typed = draft();
    typed.id = u"bread"_s;  // its own codes are no repeats
    typed.sku = u"Талх-1"_s;
    typed.barcodes = {u" 865"_s, u" "_s};
    // A blank cost means that none is known, whereas a blank price is an error.
    typed.typedCost = u" "_s;
    typed.trackStock = true;
    typed.typedDuration = u"30"_s;
    const auto product = std::get<Product>(checkItem(typed, stocked()));
    EXPECT_EQ(product.name, u"Сүү"_s);
    EXPECT_EQ(product.price, Tugriks(1500));
    EXPECT_EQ(product.cost, std::nullopt);
    EXPECT_EQ(product.taxCategoryIds, QStringList{u"vat"_s});
    EXPECT_EQ(product.barcodes, QStringList{u"865"_s});
    // The typed 30 minutes are dropped for a good without an error. Once the same draft becomes a
    // service they count, and trackStock is dropped in turn.
    EXPECT_EQ(product.durationMinutes, std::nullopt);
    EXPECT_TRUE(product.trackStock);

    typed.kind = ItemKind::service;
    const auto service = std::get<Product>(checkItem(typed, stocked()));
    EXPECT_EQ(service.durationMinutes, 30);
    EXPECT_FALSE(service.trackStock);
}

TEST(ParseWholeAmount, TakesDigitsWithTheirUsualCompany) {
    // Fifteen digits are the most that is taken: 999'999'999'999'999 passes and one more is
    // refused. Empty text gives no amount rather than zero, and "1.5" is refused rather than read
    // as 15.
    const std::pair<const char16_t*, std::optional<Tugriks>> cases[] = {
        {u"12 500 ₮", Tugriks(12'500)},
        {u"1,000", Tugriks(1000)},
        {u"1\u00a0000", Tugriks(1000)},
        {u"999999999999999", Tugriks(999'999'999'999'999)},
        {u"", {}},
        {u"-5", {}},
        {u"1.5", {}},
        {u"1000000000000000", {}},
    };
    for (const auto& [text, amount] : cases)
        EXPECT_EQ(parseWholeAmount(QString::fromUtf16(text)), amount)
            << QString::fromUtf16(text).toStdString();
}

TEST(DefaultTaxCategory, IsTheActiveVatElseTheFirstThatIsNotTheCitys) {
    const TaxCategory city{u"city"_s, u"CITY"_s}, exempt{u"exempt"_s, u"EXEMPT"_s}, vat{u"vat"_s, u"vat"_s};
    TaxCategory oldVat = vat;
    oldVat.active = false;
    EXPECT_EQ(defaultTaxCategoryId({city, exempt, vat}), u"vat"_s);
    // The inactive VAT is passed over, and so is the city's tax although it stands first. The
    // city's is chosen only when nothing else is there.
    EXPECT_EQ(defaultTaxCategoryId({city, exempt, oldVat}), u"exempt"_s);
    EXPECT_EQ(defaultTaxCategoryId({city}), u"city"_s);
    EXPECT_EQ(defaultTaxCategoryId({city, oldVat, exempt}), u"exempt"_s);
}

TEST(NewItemTax, IsVatWhereTheShopSellsWithIt) {
    const std::vector<TaxCategory> taxes{
        {u"city"_s, u"CITY"_s}, {u"free"_s, u"VAT_FREE"_s}, {u"not"_s, u"NOT_VAT"_s}, {u"vat"_s, u"VAT"_s}};
    const auto shop = [](const QStringList& itemTaxes) {
        std::vector<Product> products;
        for (const QString& tax : itemTaxes)
            products.push_back({.id = QString::number(products.size()), .taxCategoryIds = {tax}});
        return ProductList(std::move(products));
    };
    struct Case {
        QStringList items;
        std::optional<bool> paysVat;
        QString tax;
    };
    // Without a word on VAT the tax used by most items wins: "free" has two against one. One each
    // of "free" and "vat" gives "vat". Where the shop pays no VAT, "vat" is left out even with two
    // items against one, and an empty shop gets "not" rather than "free".
    for (const Case& each : std::vector<Case>{{{}, {}, u"vat"_s},
                                              {{}, true, u"vat"_s},
                                              {{}, false, u"not"_s},
                                              {{u"free"_s, u"free"_s, u"not"_s}, {}, u"free"_s},
                                              {{u"free"_s, u"vat"_s}, {}, u"vat"_s},
                                              {{u"vat"_s, u"vat"_s, u"free"_s}, false, u"free"_s}})
        EXPECT_EQ(newItemTax(taxes, shop(each.items), each.paysVat), each.tax)
            << each.items.join(u' ').toStdString();
    EXPECT_EQ(newItemTax({taxes[0], taxes[3]}, shop({}), false), u"vat"_s) << "there is no other";
}

}  // namespace
}  // namespace zeq

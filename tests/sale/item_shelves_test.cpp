/*
 * Checks how goods are gathered under the topmost category above their own, which shelves are
 * offered as filled, and which goods stay out. Each test builds the shelves from products and
 * categories and reads them back as names, where an empty id asks for the goods of the whole shop.
 */
#include "app/sale/item_shelves.h"

#include <gtest/gtest.h>

#include "app/core/literals.h"

namespace zeq {
namespace {

ProductCategory category(const QString& id, std::optional<QString> parent = {}, qint64 order = 0) {
    return {.id = id, .name = id, .parentId = parent, .sortOrder = order};
}
Product product(const QString& name, std::optional<QString> category, bool active = true) {
    return {.id = name, .name = name, .categoryId = category, .active = active};
}

QStringList namesIn(const ItemShelves& shelves, const QString& id) {
    QStringList names;
    for (const Product* product : shelves.in(id))
        names += product->name;
    return names;
}

TEST(ItemShelves, GoodsStandUnderTheCategoryAtTheTop) {
    const ItemShelves shelves(
        ProductList({product(u"кола"_s, u"soda"_s), product(u"ус"_s, u"drinks"_s),
                     product(u"талх"_s, u"food"_s), product(u"хуучин"_s, u"food"_s, false),
                     product(u"уут"_s, std::nullopt)}),
        {category(u"food"_s, {}, 2), category(u"drinks"_s, {}, 1), category(u"soda"_s, u"drinks"_s),
         category(u"books"_s, {}, 3)});
    EXPECT_EQ(namesIn(shelves, u"drinks"_s), (QStringList{u"кола"_s, u"ус"_s}));
    EXPECT_EQ(namesIn(shelves, u"food"_s), QStringList(u"талх"_s));
    // Five products less the inactive one; the bag without a category counts here too.
    EXPECT_EQ(namesIn(shelves, {}).size(), 4);
    // The order follows sortOrder: drinks 1, food 2, books 3. Soda has a parent and so is no shelf
    // itself.
    EXPECT_EQ(shelves.categories().front().id, u"drinks"_s);
    EXPECT_EQ(shelves.categories().size(), 3u);
    // Books has no goods and drops out, while the bag gets an extra shelf at the end. Where no
    // category has goods, as in the last check, that extra shelf isn't made either.
    const auto filled = shelves.filled();
    ASSERT_EQ(filled.size(), 3u) << "nobody would find the bag";
    EXPECT_EQ(filled[2].name, u"Ангилалгүй"_s);
    EXPECT_EQ(namesIn(shelves, filled[2].id), QStringList(u"уут"_s));
    EXPECT_TRUE(ItemShelves(ProductList({product(u"уут"_s, {})}), {category(u"books"_s)}).filled().empty());
}

/// Tables are charged by it; pressed as a dish it would be a line of nothing.
TEST(ItemShelves, TheServiceOfTheChargeIsNoDish) {
    const ItemShelves shelves(ProductList({product(u"шөл"_s, u"soups"_s), product(u"үйлчилгээ"_s, {})}),
                              {category(u"soups"_s)}, u"үйлчилгээ"_s);
    EXPECT_EQ(namesIn(shelves, {}), QStringList(u"шөл"_s));
    // The service has no category, so if it weren't left out it would bring a second shelf.
    EXPECT_EQ(shelves.filled().size(), 1u);
}

TEST(ItemShelves, ALoopOfCategoriesEnds) {
    // Each of the two is the other's parent, so the climb finds no top. It has to stop, and the
    // goods must still be listed.
    const ItemShelves shelves(ProductList({product(u"ус"_s, u"a"_s)}),
                              {category(u"a"_s, u"b"_s), category(u"b"_s, u"a"_s)});
    EXPECT_EQ(namesIn(shelves, {}), QStringList(u"ус"_s));
}

}  // namespace
}  // namespace zeq

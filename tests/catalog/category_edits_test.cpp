/*
 * Checks how categories are laid out as a tree, which edits to them are refused, and which
 * discount rules are refused. The fixture puts rows straight into the office's database, changes
 * them through CategoryEdits and reads them back as one line of text, so that order and depth are
 * compared together. Checks that need no stored rows hand a plain vector to the same functions.
 * Refusals are mostly compared by their field, where an empty one stands for acceptance.
 */
#include "app/catalog/category_edits.h"

#include <gtest/gtest.h>

#include "app/catalog/catalog_reader.h"
#include "app/catalog/category_tree.h"
#include "app/catalog/discount_edits.h"
#include "tests/support/office.h"

namespace zeq {
namespace {

// The id doubles as the name, so a tree printed by name reads as ids. Siblings left at the default
// place of 1 tie, and the place alone doesn't settle their order.
ProductCategory category(const QString& id, const std::optional<QString>& parent = {}, qint64 place = 1) {
    return {.id = id, .name = id, .parentId = parent, .sortOrder = place};
}

class CategoryTree : public testing::Test {
  protected:
    Office office;
    CatalogWriter writer{office.database, office.client()};
    CategoryEdits edits{office.database, writer};

    // These rows go past CategoryEdits and queue nothing, so later counts of office.queued() hold
    // edits alone.
    void put(const std::vector<ProductCategory>& categories) {
        for (const ProductCategory& each : categories)
            office.database.put(
                MirrorProductCategoryRow{each.id, each.parentId, each.name, {}, each.sortOrder, true});
    }
    /// "b1 a1 c2": each with its depth, in the order in which lists show them.
    QString tree() {
        QStringList texts;
        for (const CategoryTreeEntry& entry : flattenCategoryTree(readCategories(office.database)))
            texts << entry.category.name + QString::number(entry.depth);
        return texts.join(u' ');
    }
};

TEST_F(CategoryTree, ListsEachBeforeThoseBelowIt) {
    put({category(u"a"_s, {}, 2), category(u"b"_s), category(u"c"_s, u"a"_s),
         category(u"lost"_s, u"gone"_s)});
    // "b" and "lost" have place 1 and so come before "a" with 2. The parent of "lost" isn't there,
    // which puts it at the top with depth 1 instead of hiding it.
    EXPECT_EQ(tree(), u"b1 lost1 a1 c2"_s);
    const auto all = readCategories(office.database);
    EXPECT_EQ(categoryAndDescendantIds(all, u"a"_s), (QSet<QString>{u"a"_s, u"c"_s}));
}

TEST_F(CategoryTree, KeepsFourLevelsWithoutLoops) {
    put({category(u"a"_s), category(u"b"_s, u"a"_s), category(u"c"_s, u"b"_s), category(u"d"_s, u"c"_s),
         category(u"top"_s, {}, 2)});
    const auto all = readCategories(office.database);
    struct Case {
        ProductCategory wanted;
        QString refusedField;
    };
    const ProductCategory nameless{.name = u"  "_s};
    // a, b, c, d already fill four levels. A new one below "c" is the fourth, below "d" it would
    // be the fifth. Moving "a" below "top" takes its whole chain along and pushes "d" to level
    // five, while "a" below "c" would close a loop.
    for (const Case& each : {Case{{.name = u"new"_s, .parentId = u"c"_s}, {}},
                             {{.name = u"new"_s, .parentId = u"d"_s}, u"category-parent"_s},
                             {category(u"a"_s, u"top"_s), u"category-parent"_s},
                             {category(u"b"_s), {}},
                             {category(u"a"_s, u"c"_s), u"category-parent"_s},
                             {nameless, u"category-name"_s}})
        EXPECT_EQ(categoryRefusal(all, each.wanted).value_or(Refusal()).field, each.refusedField)
            << each.wanted.name.toStdString();
    EXPECT_TRUE(edits.archive(u"c"_s)) << "others stand below it";
    EXPECT_EQ(edits.archive(u"d"_s), std::nullopt);
}

TEST(Categories, ThatNothingReachesStandAtTheTop) {
    // Two tills off line have put "a" and "b" below each other; the parent of "d" hasn't come.
    const std::vector<ProductCategory> all{category(u"a"_s, u"b"_s), category(u"b"_s, u"a"_s),
                                           category(u"c"_s), category(u"e"_s, u"d"_s),
                                           category(u"d"_s, u"gone"_s)};
    QStringList places;
    for (const CategoryTreeEntry& entry : flattenCategoryTree(all))
        places << entry.category.id + QString::number(entry.depth);
    places.sort();
    // A circle has no top of its own, so one member has to start it: "a" gets depth 1 and "b" 2.
    // Sorting leaves the order of the list out of the comparison.
    EXPECT_EQ(places, (QStringList{u"a1"_s, u"b2"_s, u"c1"_s, u"d1"_s, u"e2"_s}));
    auto deep = all;
    deep.insert(deep.end(), {category(u"f"_s, u"e"_s), category(u"g"_s, u"f"_s)});
    // d, e, f, g show at depths 1 to 4, so "new" would come fifth. It is accepted all the same,
    // because this chain hangs from a parent that is missing.
    EXPECT_EQ(categoryRefusal(deep, {.name = u"new"_s, .parentId = u"g"_s}), std::nullopt);
    // Whoever moves one of them ends the circle.
    EXPECT_EQ(categoryRefusal(all, category(u"a"_s)), std::nullopt);
    EXPECT_EQ(categoryRefusal(all, category(u"b"_s, u"c"_s)), std::nullopt);
}

TEST_F(CategoryTree, MovesAndNumbersSiblingsAnew) {
    put({category(u"x"_s), category(u"y"_s), category(u"z"_s, {}, 5), category(u"in"_s, u"x"_s)});
    edits.move(u"z"_s, -1);
    // The move turns x, y, z into x, z, y with the numbers 1, 2, 3: "z" goes from 5 to 2 and "y"
    // from 1 to 3, hence two queued writes.
    EXPECT_EQ(tree(), u"x1 in2 z1 y1"_s);
    // "x" has its number already.
    EXPECT_EQ(office.queued().size(), 2u);
    edits.move(u"x"_s, -1);
    EXPECT_EQ(office.queued().size(), 2u);

    ProductCategory moved = category(u"y"_s, u"x"_s);
    EXPECT_EQ(edits.save(moved), std::nullopt);
    EXPECT_EQ(tree(), u"x1 in2 y2 z1"_s);
}

TEST(DiscountEdits, TellTheFirstThingThatIsWrong) {
    const auto problemWith = [](const std::function<void(DiscountRule&)>& change) {
        // Every call starts from a fresh rule that passes, so the field returned comes from the
        // one change made to it.
        DiscountRule rule{.name = u" Өглөө "_s, .value = 1000};
        change(rule);
        return tidyDiscountRule(rule).value_or(Refusal()).field;
    };
    EXPECT_EQ(problemWith([](DiscountRule&) {}), QString());
    EXPECT_EQ(problemWith([](DiscountRule& rule) { rule.name = u" "_s; }), u"rule-name"_s);
    EXPECT_EQ(problemWith([](DiscountRule& rule) { rule.value = 0; }), u"rule-value"_s);
    EXPECT_EQ(problemWith([](DiscountRule& rule) { rule.value = 10'000; }), QString());
    EXPECT_EQ(problemWith([](DiscountRule& rule) { rule.value = 10'001; }), u"rule-value"_s);
    EXPECT_EQ(problemWith([](DiscountRule& rule) { rule.target = DiscountTarget::items; }),
              u"rule-targets-required"_s);
    EXPECT_EQ(problemWith([](DiscountRule& rule) {
                  rule.startsOn = QDate(2026, 3, 10);
                  rule.endsOn = QDate(2026, 3, 9);
              }),
              u"rule-ends"_s);
}

}  // namespace
}  // namespace zeq

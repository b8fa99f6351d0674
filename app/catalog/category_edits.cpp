/*
 * Checks changes to the category tree, works out the places among siblings and hands the result to
 * CatalogWriter. Each operation first reads all categories anew and decides on that list. What the
 * tree doesn't allow comes back as a refusal before anything is written, while moving a category
 * that is gone throws. The check itself needs no database, only a list.
 */
#include "app/catalog/category_edits.h"

#include <algorithm>

#include "app/catalog/catalog_reader.h"
#include "app/catalog/category_tree.h"
#include "app/core/barred.h"
#include "app/core/literals.h"
#include "app/core/usual_texts.h"

namespace zeq {

namespace {

const QString parentField = u"category-parent"_s;

// The pointer leads into the given vector and is good only as long as that stays unchanged. No id
// finds nothing.
const ProductCategory* find(const std::vector<ProductCategory>& all, const std::optional<QString>& id) {
    const auto found = std::ranges::find_if(all, [&id](const auto& category) { return category.id == id; });
    return found == all.end() ? nullptr : &*found;
}

/// How many levels stand from the top down to this one; 0 where the way up leads to one that isn't there.
int depthOf(const std::vector<ProductCategory>& all, std::optional<QString> id) {
    // No parent gives 0, a category at the top 1, its child 2. In a loop the count stops at 5, one
    // above the limit, so the check refuses it.
    int depth = 0;
    // Damaged data may hold a loop.
    for (; id && depth <= mostCategoryLevels; ++depth) {
        const ProductCategory* category = find(all, id);
        if (!category) return 0;
        id = category->parentId;
    }
    return depth;
}

/// How many levels the category makes with those below it. Two tills may have put two categories below each
/// other: the way down ends at the one that moves.
int heightOf(const std::vector<ProductCategory>& all, const QString& id, const QString& moved,
             int most = mostCategoryLevels) {
    // A category with nothing below it gives 1, one with a child and a grandchild 3. The allowance
    // shrinks with each level, so a loop that doesn't pass through the moved category ends too, at
    // 5, which is already too many.
    int below = 0;
    for (const ProductCategory& category : all) {
        if (category.parentId == id && category.id != moved && most > 0)
            below = std::max(below, heightOf(all, category.id, moved, most - 1));
    }
    return 1 + below;
}

}  // namespace

std::optional<Refusal> categoryRefusal(const std::vector<ProductCategory>& all,
                                       const ProductCategory& wanted) {
    if (wanted.name.trimmed().isEmpty()) return Refusal{fillInText, u"category-name"_s};
    const bool isNew = wanted.id.isEmpty();
    // The set holds the category itself, so it can't become its own parent either.
    if (!isNew && wanted.parentId && categoryAndDescendantIds(all, wanted.id).contains(*wanted.parentId))
        return Refusal{u"Ангиллыг өөрийнх нь дэд ангилал руу шилжүүлэх боломжгүй."_s, parentField};
    // Levels above plus levels brought along. A category with one level below it makes 2: under a
    // parent on level 2 that is 4 and allowed, on level 3 it is 5 and refused.
    const int levels = depthOf(all, wanted.parentId) + (isNew ? 1 : heightOf(all, wanted.id, wanted.id));
    if (levels > mostCategoryLevels) {
        return Refusal{u"Ангилал 4-өөс олон түвшинтэй болох боломжгүй. Өөр эцэг ангилал сонгоно уу."_s,
                       parentField};
    }
    return {};
}

std::optional<Refusal> CategoryEdits::save(ProductCategory category, QString* created) {
    const auto all = readCategories(database_);
    if (const auto problem = categoryRefusal(all, category)) return problem;
    category.name = category.name.trimmed();
    category.description = category.description.trimmed();
    const ProductCategory* stored = find(all, category.id);
    // With the same parent the stored place wins over the one passed in; only move changes the
    // order among siblings.
    if (stored && stored->parentId == category.parentId) {
        category.sortOrder = stored->sortOrder;
    } else {
        // New here or under another parent: it goes behind the highest place in use. Siblings at
        // 1, 2 and 5 give 6, no siblings give 1.
        category.sortOrder = 1;
        for (const ProductCategory& other : all) {
            if (other.parentId == category.parentId && other.id != category.id)
                category.sortOrder = std::max(category.sortOrder, other.sortOrder + 1);
        }
    }
    // Must be asked before the save, which moves the category away.
    const bool isNew = category.id.isEmpty();
    const ProductCategory saved = writer_.save(std::move(category));
    if (isNew && created) *created = saved.id;
    return {};
}

std::optional<Refusal> CategoryEdits::archive(const QString& id) {
    const auto all = readCategories(database_);
    const auto isBelow = [&id](const ProductCategory& category) { return category.parentId == id; };
    if (std::ranges::any_of(all, isBelow)) {
        return Refusal{u"Дэд ангилалтай тул устгах боломжгүй. Эхлээд дэд ангиллуудыг устгана уу."_s, {}};
    }
    writer_.deactivateCategory(id);
    return {};
}

void CategoryEdits::move(const QString& id, int step) {
    const auto all = readCategories(database_);
    const ProductCategory* moved = find(all, id);
    if (!moved) throw Barred(u"category "_s + id, recordGoneText);
    std::vector<ProductCategory> siblings;
    std::ranges::copy_if(all, std::back_inserter(siblings),
                         [&](const auto& category) { return category.parentId == moved->parentId; });
    // Stable, so siblings with equal places keep the order by name in which they were read.
    std::ranges::stable_sort(siblings, {}, &ProductCategory::sortOrder);
    const auto from = std::ranges::find(siblings, id, &ProductCategory::id) - siblings.begin();
    const auto to = from + step;
    // The first can't go up nor the last down; nothing is written then.
    if (to < 0 || to >= std::ssize(siblings)) return;
    std::swap(siblings[size_t(from)], siblings[size_t(to)]);
    // One transaction, so the siblings get their new places together or not at all.
    database_.transaction([&] {
        qint64 place = 0;
        for (ProductCategory& category : siblings) {
            ++place;
            // Saves only those whose place changes. With A, B and C at 1, 1 and 4, moving A down
            // gives B, A, C: B keeps 1, A gets 2 and C gets 3. Numbering anew also parts equal
            // places, which a mere exchange of numbers would not.
            if (std::exchange(category.sortOrder, place) != place) writer_.save(category);
        }
    });
}

}  // namespace zeq

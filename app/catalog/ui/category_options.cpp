/*
 * Builds the nested options of a category picker, selects one in a field, and finds a category by
 * its name. The options follow the flattened tree, so their order is that of the tree.
 */
#include "app/catalog/ui/category_options.h"

#include "app/catalog/category_tree.h"
#include "app/core/search_text.h"

namespace zeq {

std::vector<PickerOption> categoryOptions(const std::vector<ProductCategory>& categories,
                                          const std::function<bool(const ProductCategory&)>& keep) {
    const auto entries = flattenCategoryTree(categories);
    size_t next = 0;
    // All levels share `next`, and each call takes entries as long as they have its depth. With
    // depths 1, 2, 2, 1 the first entry gets the next two as children, and the outer loop goes on
    // with the fourth.
    const std::function<std::vector<PickerOption>(int)> level = [&](int depth) {
        std::vector<PickerOption> options;
        while (next < entries.size() && entries[next].depth == depth) {
            const ProductCategory& category = entries[next++].category;
            auto children = level(depth + 1);
            if (!keep || keep(category)) {
                options.push_back({.value = category.id,
                                   .label = category.name,
                                   .key = QStringLiteral("picker-row-") + category.id,
                                   .children = std::move(children)});
            } else {
                // A category that is left out doesn't take its children along: they move up to its
                // level.
                std::ranges::move(children, std::back_inserter(options));
            }
        }
        return options;
    };
    return level(1);
}

std::vector<PickerOption> withNone(const QString& label, std::vector<PickerOption> options) {
    options.insert(options.begin(), {.value = {}, .label = label});
    return options;
}

// What isn't known any more shows as none, and stays until something else is chosen.
void showCategory(OptionField* field, std::vector<PickerOption> options, const std::optional<QString>& id,
                  const QString& newName) {
    const bool isNew = !id && !newName.isEmpty();
    // Goes in second place, after the entry for none, so `options` must not be empty: withNone()
    // sees to that.
    if (isNew) options.insert(options.begin() + 1, {.value = newCategory, .label = newName});
    const QString chosen = isNew ? newCategory : id.value_or(QString());
    field->setSelected(findOption(options, chosen) ? chosen : QString());
    field->setOptions(std::move(options));
}

// Inactive categories are passed over. The result points into `categories` and lasts only while
// that vector stays unchanged; it is null if nothing matches.
const ProductCategory* categoryNamed(const std::vector<ProductCategory>& categories, const QString& name) {
    const auto found =
        std::ranges::find_if(categories, [wanted = normalizedText(name)](const ProductCategory& category) {
            return category.active && normalizedText(category.name) == wanted;
        });
    return found == categories.end() ? nullptr : &*found;
}

}  // namespace zeq

#include "app/catalog/ui/category_options.h"

#include "app/catalog/category_tree.h"

namespace zeq {

std::vector<PickerOption> categoryOptions(const std::vector<ProductCategory>& categories,
                                          const std::function<bool(const ProductCategory&)>& keep) {
    const auto entries = flattenCategoryTree(categories);
    size_t next = 0;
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

}  // namespace zeq

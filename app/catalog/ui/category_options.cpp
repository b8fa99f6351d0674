#include "app/catalog/ui/category_options.h"

#include <QHash>
#include <QSet>

namespace zeq {

std::vector<PickerOption> categoryOptions(const std::vector<ProductCategory>& categories,
                                          const std::function<bool(const ProductCategory&)>& keep) {
    QSet<QString> known;
    for (const ProductCategory& category : categories)
        known.insert(category.id);
    QHash<QString, std::vector<const ProductCategory*>> siblings;
    for (const ProductCategory& category : categories) {
        const QString parent = category.parentId.value_or(QString());
        siblings[known.contains(parent) ? parent : QString()].push_back(&category);
    }
    const std::function<std::vector<PickerOption>(const QString&)> below = [&](const QString& parent) {
        auto group = siblings.value(parent);
        std::ranges::stable_sort(group, {}, &ProductCategory::sortOrder);
        std::vector<PickerOption> options;
        for (const ProductCategory* category : group) {
            auto children = below(category->id);
            if (!keep || keep(*category)) {
                options.push_back({.value = category->id,
                                   .label = category->name,
                                   .key = QStringLiteral("picker-row-") + category->id,
                                   .children = std::move(children)});
            } else {
                std::ranges::move(children, std::back_inserter(options));
            }
        }
        return options;
    };
    return below({});
}

std::vector<PickerOption> withNone(const QString& label, std::vector<PickerOption> options) {
    options.insert(options.begin(), {.value = {}, .label = label});
    return options;
}

}  // namespace zeq

#pragma once

#include <functional>

#include "app/catalog/product.h"
#include "app/kit/pickers/option_field.h"

namespace zeq {

/// The categories as a tree to choose from. What `keep` refuses is left out, and those below it stand in its
/// place.
std::vector<PickerOption> categoryOptions(const std::vector<ProductCategory>& categories,
                                          const std::function<bool(const ProductCategory&)>& keep = {});

/// An option "none" before the others; its value is the empty text.
std::vector<PickerOption> withNone(const QString& label, std::vector<PickerOption> options);

/// Stands in the list for a category that is made with the item. No category has such an id.
inline const QString newCategory = QChar(u'\0') + QStringLiteral("new");

/// Shows an item's category among these options, of which the first is none. `newName`: of the one that is
/// made with the item.
void showCategory(OptionField* field, std::vector<PickerOption> options, const std::optional<QString>& id,
                  const QString& newName);

/// Null: none that is in use has this name.
const ProductCategory* categoryNamed(const std::vector<ProductCategory>& categories, const QString& name);

}  // namespace zeq

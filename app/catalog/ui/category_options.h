#pragma once

#include <functional>

#include "app/catalog/product.h"
#include "app/kit/pickers/option_tree.h"

namespace zeq {

/// The categories as a tree to choose from. What `keep` refuses is left out, and those below it stand in its
/// place.
std::vector<PickerOption> categoryOptions(const std::vector<ProductCategory>& categories,
                                          const std::function<bool(const ProductCategory&)>& keep = {});

/// An option "none" before the others; its value is the empty text.
std::vector<PickerOption> withNone(const QString& label, std::vector<PickerOption> options);

}  // namespace zeq

#pragma once

#include "app/core/names.h"

namespace zeq {

/// How an item is counted: "ш", "кг" or "л".
enum class ItemUnit { piece, kilogram, litre };

template <>
std::span<const Name<ItemUnit>> namesOf<ItemUnit>();

}  // namespace zeq

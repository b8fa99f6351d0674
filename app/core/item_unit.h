#pragma once

#include "app/core/names.h"
#include "app/core/values.h"

namespace zeq {

/// How an item is counted: "ш", "кг" or "л".
enum class ItemUnit { piece, kilogram, litre };

template <>
std::span<const Name<ItemUnit>> namesOf<ItemUnit>();

/// "3 ш", "0.25 кг".
QString quantityText(Thousandths quantity, ItemUnit unit);
/// "+3 ш", "-0.25 кг": a change.
QString changeText(Thousandths change, ItemUnit unit);
/// "1,5" is 1500 for what is weighed; pieces are whole.
std::optional<Thousandths> parseQuantityThousandths(const QString& text, ItemUnit unit);

}  // namespace zeq

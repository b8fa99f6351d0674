#pragma once

#include <QString>
#include <optional>

#include "app/kit/look/kit_icon_name.h"
#include "app/kit/tables/list_column.h"

namespace zeq {

/// A labelled value.
struct FactRow {
    QString label;
    QString value;
    std::optional<KitIconName> icon = {};
    /// Of the value, on tiles.
    Tone tone = Tone::none;
};

}  // namespace zeq

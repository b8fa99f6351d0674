#pragma once

#include <QString>
#include <optional>

#include "app/kit/kit_icon_name.h"

namespace zeq {

/// A labelled value.
struct FactRow {
    QString label;
    QString value;
    std::optional<KitIconName> icon = {};
};

}  // namespace zeq

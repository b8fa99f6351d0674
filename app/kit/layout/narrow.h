#pragma once

#include <QWidget>

#include "app/kit/look/look.h"

namespace zeq {

/// Keeps what lies in a wide widget in its middle, at most so many units wide. Call it when the size changes.
inline void keepNarrow(QWidget* widget, double units) {
    const int side = std::max(0, (widget->width() - lookOf(widget).px(units)) / 2);
    if (widget->contentsMargins().left() != side) widget->setContentsMargins(side, 0, side, 0);
}

}  // namespace zeq

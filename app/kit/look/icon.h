#pragma once

#include <QColor>
#include <QRectF>

#include "app/kit/look/kit_icon_name.h"

class QPainter;

namespace zeq {

/// Draws an icon in one colour, fitted into the box and centred.
void paintIcon(QPainter& painter, KitIconName icon, QRectF box, QColor colour);

}  // namespace zeq

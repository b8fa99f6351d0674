#pragma once

#include "app/kit/look/canvas.h"

namespace zeq {

/// The ground of what can be typed into: it lies in the page and always has its line. What can be pressed
/// stands above the page.
void paintFieldGround(Canvas& canvas, QRectF box, double radius, QColor colour);

}  // namespace zeq

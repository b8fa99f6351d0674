#pragma once

#include "app/kit/look/canvas.h"

namespace zeq {

/// The small marks of yes-or-no and one-of-many choices; `on` goes from 0 to 1.
inline constexpr QSizeF switchSize(46, 28);
inline constexpr double boxMarkSize = 22;

void paintSwitch(Canvas& canvas, QRectF box, double on, bool enabled);
void paintCheckBox(Canvas& canvas, QRectF box, double on, bool enabled);
void paintRadioMark(Canvas& canvas, QRectF box, double on, bool enabled);

}  // namespace zeq

#pragma once

#include <QPainter>

namespace zeq {

/// Paints a rounded box of one colour from a picture that is made once for each size class: Qt has each such
/// shape worked out anew, by several threads that it wakes for it. With a width only a line inside the edge.
/// `density` is the usual one, in device pixels for each unit. False: the painter has another one, in a
/// motion for instance, whose pictures nobody needs again.
bool paintRoundBox(QPainter& painter, double density, QRectF box, double radius, QColor colour,
                   double width = 0);

}  // namespace zeq

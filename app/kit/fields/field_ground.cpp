/*
 * Fills a field's ground first, then draws its outline, which the fill would cover.
 */
#include "app/kit/fields/field_ground.h"

namespace zeq {

void paintFieldGround(Canvas& canvas, QRectF box, double radius, QColor colour) {
    canvas.fill(box, radius, colour);
    canvas.hairline(box, radius, withOpacity(canvas.colours().fieldOutline, 0.7));
}

}  // namespace zeq

/*
 * Divides the card from the bottom up into a row of buttons, a band for the switch or bar, and the
 * body above; the painter and the mouse both ask here, so what is drawn is also what is hit.
 */
#include "launcher/card/card_view.h"

namespace zeq::cardwin {

Zones layoutZones(const View& view) {
    constexpr qreal left = 60, width = 324, gap = 12, bandHeight = 56;
    const auto count = view.buttons.size();
    Zones zones;
    qreal bottom = count > 0 ? 308 : 376;
    if (view.check || view.bar) {
        zones.band = {left, bottom - bandHeight, width, bandHeight};
        bottom -= 74;
    }
    zones.body = QRectF(QPointF(left, 52), QPointF(left + width, bottom));

    const auto weightOf = [count](const Button& button) {
        return count > 1 && button.kind != Kind::secondary ? 1.35 : 1.0;
    };
    qreal weights = 0;
    for (const Button& button : view.buttons)
        weights += weightOf(button);
    qreal x = left;
    for (const Button& button : view.buttons) {
        // A secondary and a primary button share 324 − 12 = 312 as 1 to 1.35, about 132.8 and
        // 179.2. Without buttons the loop doesn't run, so nothing is divided by zero.
        const qreal share = (width - gap * qreal(count - 1)) * weightOf(button) / weights;
        zones.buttons << QRectF(x, 322, share, 54);
        x += share + gap;
    }
    return zones;
}

}  // namespace zeq::cardwin

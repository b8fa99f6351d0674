/*
 * Draws three dots and lights them in turn, once when first shown and again with each ping().
 */
#include "app/shell/ui/step_dots.h"

#include "app/kit/motion/entrance.h"

namespace zeq {

StepDots::StepDots(QWidget* parent) : Control({}, parent), way_([this] { update(); }) {
    setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    whenFirstShown(this, [this] { ping(); });
}

void StepDots::ping() {
    if (animationsDisabled()) return;
    way_.set(0);
    way_.to(1, {1600, curves::linear, Heeds::disabledAnimations});
}

void StepDots::paint(Canvas& canvas, QRectF) {
    // Each dot gets a third of the 1600 ms. At the end 3 * 1 gives 3, which the clamp turns into
    // 2, so the last dot stays lit.
    const int lit = std::clamp(qFloor(3 * way_.value()), 0, 2);
    for (int i = 0; i < 3; ++i)
        canvas.fill({4 + i * 10.0, 0, 6, 6}, 3,
                    i == lit ? canvas.surface().accent : canvas.surface().accentTint);
}

}  // namespace zeq

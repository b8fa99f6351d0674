/*
 * Lays parts in one box, side by side with equal shares or one below the other, and chooses anew
 * when reshaped. The least width is summed over all parts: three at 380 need 1140 units, more with
 * larger texts.
 */
#include "app/kit/layout/halves.h"

#include "app/kit/layout/box.h"
#include "app/kit/look/look.h"

namespace zeq {

Halves::Halves(const std::vector<QWidget*>& parts, double leastWidth, QWidget* parent)
    : QWidget(parent), parts_(row(this)), leastWidth_(leastWidth * double(parts.size())) {
    parts_->gap(20);
    for (QWidget* part : parts)
        parts_->add(part, 1);
    parts_->stretch(0);
    arrange();
    whenReshaped(this, [this] { arrange(); });
}

void Halves::arrange() {
    const Look& look = lookOf(this);
    const bool isNarrow =
        look.layout() == ScreenLayout::tall || look.units(double(width())) < leastWidth_ * look.textScale;
    parts_->setDirection(isNarrow ? QBoxLayout::TopToBottom : QBoxLayout::LeftToRight);
    // Below each other each is as high as it needs.
    const int rest = parts_->count() - 1;
    // The last entry is the stretch from the constructor: when narrow it alone takes the spare
    // height, else the parts share alike and it gets nothing.
    for (int i = 0; i <= rest; ++i)
        parts_->setStretch(i, isNarrow == (i == rest));
}

}  // namespace zeq

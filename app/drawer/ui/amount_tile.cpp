/*
 * Shows an amount that it doesn't edit itself: the text is set from outside, and typed keys are
 * offered to a number pad.
 */
#include "app/drawer/ui/amount_tile.h"

#include "app/core/literals.h"
#include "app/kit/fields/number_pad.h"

namespace zeq {

KitAmountTile::KitAmountTile(const QString& key, const QString& label, QWidget* parent)
    : FieldFrame(key, {.label = label, .suffix = u"₮"_s}, parent) {
    setOnAccent(true);
    setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
}

void KitAmountTile::setText(const QString& text) {
    text_ = text;
    setFilled(!text.isEmpty());
    update();
}

void KitAmountTile::paint(Canvas& canvas, QRectF box) {
    FieldFrame::paint(canvas, box);
    // The tile has a fixed size, so a long amount is drawn smaller instead of widening it.
    canvas.text(inputBox(), text_, withTabularFigures(withHeavyWeight(inputStyle())),
                {.fit = TextFit::shrink});
}

void KitAmountTile::keyPressEvent(QKeyEvent* event) {
    // Only keys that the pad doesn't take reach the frame.
    if (!typeIntoPad(this, *event, [this] { press(); })) FieldFrame::keyPressEvent(event);
}

}  // namespace zeq

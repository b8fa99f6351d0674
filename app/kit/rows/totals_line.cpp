/*
 * Paints one row with a label at the left, an amount at the right and, once setRemove() has given
 * it work, a small button behind the label. labelWidth() shares out the width, and both paint()
 * and part() place the button by it, so what is drawn and what can be pressed coincide. hasWork()
 * decides in each of the measurements whether room for the button is kept.
 */
#include "app/kit/rows/totals_line.h"

#include "app/core/literals.h"
#include "app/kit/look/button_style.h"

namespace zeq {

namespace {

const TextStyle labelStyle{15, TextWeight::strong, {}, 1.35};
const TextStyle valueStyle{15, TextWeight::heavy, {}, 1.35, 0, true};
constexpr double removeSize = 28;

}  // namespace

TotalsLine::TotalsLine(const QString& key, QWidget* parent) : PartsControl(key, parent) {
    setFocusPolicy(Qt::NoFocus);
}

void TotalsLine::set(const QString& label, const QString& value) {
    if (change(label_, label)) setAccessibleName(label);
    change(value_, value);
}

void TotalsLine::setRemove(const QString& key, const QString& tip, Work removed) {
    removeKey_ = key;
    removeTip_ = tip;
    whenPressed(std::move(removed));
    // Comes after whenPressed(), because the wished size depends on hasWork().
    sizeChanged();
}

// The amount keeps its full width, up to a point; the button that removes the line follows the label.
double TotalsLine::labelWidth() const {
    const double scale = look().textScale;
    // With a box of 300 and a button, 300 - 24 - 32 = 244 are left. The amount gets at most 170.8
    // of them; if it needs only 61, the label may take 244 - 61 - 8 = 175.
    const double all = box().width() - 24 - (hasWork() ? removeSize + 4 : 0);
    const double value = std::min(textWidth(value_, valueStyle, scale) + 1, all * 0.7);
    return std::min(textWidth(label_, labelStyle, scale) + 1, all - value - 8);
}

Part TotalsLine::part(int) const {
    const QRectF box = this->box();
    return {.key = removeKey_,
            .name = removeTip_,
            .box = {box.left() + 12 + labelWidth() + 4, box.center().y() - removeSize / 2, removeSize,
                    removeSize},
            .radius = 999,
            .enabled = canAct(),
            .tip = removeTip_};
}

QSizeF TotalsLine::wishedSize() const {
    const double scale = look().textScale;
    // The 12 covers the gap of 8 between the texts and the 1 that labelWidth() adds to each of
    // them.
    return {24 + std::ceil(textWidth(label_, labelStyle, scale) + textWidth(value_, valueStyle, scale)) + 12 +
                (hasWork() ? 36 : 0),
            std::max(hasWork() ? removeSize : 0, lineHeight(labelStyle, scale)) + 4};
}

void TotalsLine::paint(Canvas& canvas, QRectF box) {
    const SurfaceTheme& theme = canvas.surface();
    const QRectF label(box.left() + 12, box.top(), labelWidth(), box.height());
    canvas.text(label, label_, withColour(labelStyle, theme.inkMuted), {.fit = TextFit::shrink});
    // The left edge of the amount's room, which ends 12 before the right edge of the box.
    const double taken = label.right() + 8 + (hasWork() ? removeSize + 4 : 0);
    canvas.text({taken, box.top(), box.right() - 12 - taken, box.height()}, value_,
                withColour(valueStyle, theme.ink),
                {.alignment = Qt::AlignRight | Qt::AlignVCenter, .fit = TextFit::shrink});
    if (!hasWork()) return;
    const QRectF button = part(0).box;
    paintQuietButton(canvas, button, hoveredPart() == 0 ? 1 : 0);
    canvas.icon(button.adjusted(8, 8, -8, -8), KitIconName::close, theme.inkMuted);
}

}  // namespace zeq

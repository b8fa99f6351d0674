/*
 * Shows a value between a minus and a plus key and passes presses on to callbacks; it never
 * changes the value itself, so the owner answers with a new call of set. Index 0 is less, 1 the
 * value and 2 more, throughout. part() describes the boxes that are drawn, while partAt() decides
 * what a touch hits and is more generous. An empty callback disables its part.
 */
#include "app/kit/buttons/stepper.h"

#include "app/core/literals.h"
#include "app/kit/fields/number_pad.h"

namespace zeq {

namespace {

constexpr double edge = 3;
const TextStyle valueStyle{16, TextWeight::heavy, {}, 1.3, 0, true};

}  // namespace

KitStepper::KitStepper(const QString& key, bool compact, QWidget* parent)
    : PartsControl(key, parent), compact_(compact) {
    setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
}

void KitStepper::set(const QString& value, Steps steps) {
    steps_ = std::move(steps);
    change(value_, value);
    // The value may be the same while an action came or went at a bound, so a repaint is asked for
    // in any case.
    update();
}

void KitStepper::setNames(const QString& less, const QString& more) {
    less_ = less;
    more_ = more;
}

const std::function<void()>& KitStepper::step(int index) const {
    return index == 0 ? steps_.less : index == 1 ? steps_.value : steps_.more;
}

Part KitStepper::part(int index) const {
    const QRectF all = surfaceBox().adjusted(edge, edge, -edge, -edge);
    const double side = this->side();
    // With a width of 108 and sides of 32, less covers 3 to 35, the value 35 to 73 and more 73 to
    // 105.
    const QRectF boxes[] = {{all.left(), all.top(), side, all.height()},
                            all.adjusted(side, 0, -side, 0),
                            {all.right() - side, all.top(), side, all.height()}};
    const QString names[] = {less_, value_, more_};
    const QString ends[] = {u"-less"_s, u"-value"_s, u"-more"_s};
    return {.key = objectName() + ends[index],
            .name = names[index],
            .box = boxes[index],
            .radius = index == 1 ? 8 : 11.0,
            .role = index == 1 && !steps_.value ? QAccessible::StaticText : QAccessible::Button,
            .enabled = static_cast<bool>(step(index)),
            .tip = index == 1 ? QString() : names[index]};
}

int KitStepper::partAt(QPointF place) const {
    if (!box().contains(place)) return -1;
    // Tests the whole box instead of the drawn surface, so the edge of 3 and any height above or
    // below belong to a part too. At a width of 108, x below 35 is less and x above 73 is more.
    return place.x() < edge + side() ? 0 : place.x() > box().right() - edge - side() ? 2 : 1;
}

void KitStepper::pressPart(int index) {
    // The callback is copied first: it may well call set, which replaces steps_ while the function
    // is still running.
    if (const auto call = step(index)) call();
}

void KitStepper::keyPressEvent(QKeyEvent* event) {
    // Typing is offered to the pad only if the value can be pressed, and the callback then acts
    // like such a press. Keys it doesn't take go on to the base class.
    const bool isNumber = steps_.value && typeIntoPad(this, *event, [this] { runPart(1); });
    if (!isNumber) PartsControl::keyPressEvent(event);
}

QSizeF KitStepper::wishedSize() const {
    const double text = std::ceil(textWidth(value_, valueStyle, look().textScale)) + 9;
    // Short values share a least width, so going from 9 to 10 needn't move the keys. A single
    // digit gives 6 + 64 + 36 = 106.
    return {2 * edge + 2 * side() + std::max(compact_ ? 30.0 : 36.0, text),
            2 * edge + std::max(side(), lineHeight(valueStyle, look().textScale) + 2)};
}

QRectF KitStepper::surfaceBox() const {
    const QRectF all = box();
    // In a higher row the surface keeps its wished height and stands in the middle.
    const double height = std::min(all.height(), wishedSize().height());
    return {all.left(), all.center().y() - height / 2, all.width(), height};
}

void KitStepper::paint(Canvas& canvas, QRectF) {
    const SurfaceTheme& theme = canvas.surface();
    canvas.well(surfaceBox(), radius());
    for (const int index : {0, 2}) {
        const Part part = this->part(index);
        const bool enabled = part.enabled && isEnabled();
        QRectF key = part.box;
        if (heldPart() == index)
            key = QRectF(key.center() - 0.48 * QPointF(key.width(), key.height()), key.size() * 0.96);
        if (enabled) canvas.shadow(key, 11, theme.shadowCard);
        canvas.fill(
            key, 11,
            enabled ? hoveredPart() == index ? theme.accentWash : theme.card : withOpacity(theme.card, 0.5));
        const QColor colour = !enabled ? fadedThemeColor(theme) : index == 2 ? theme.accent : theme.inkMuted;
        canvas.icon({key.center() - QPointF(8, 8), QSizeF(16, 16)},
                    index == 2 ? KitIconName::plus : KitIconName::minus, colour);
    }
    const QRectF middle = part(1).box;
    if (hoveredPart() == 1) canvas.fill(middle, 8, withOpacity(theme.accentTint, 0.7));
    canvas.text(middle, value_, withColour(valueStyle, isEnabled() ? theme.ink : fadedThemeColor(theme)),
                {.alignment = Qt::AlignCenter, .fit = TextFit::shrink});
}

}  // namespace zeq

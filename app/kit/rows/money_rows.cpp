/*
 * Draws the lines of an order's totals and of a cash count, and sets a remove button beside other
 * content. The remove button of TotalsLine is a painted part: labelWidth() fixes its place, and
 * part() gives the one box used both for presses and for painting. CashCountRow paints its note
 * and total around a real child, the stepper, which arrange() must place again whenever the row,
 * the look or the stepper's size changes.
 */
#include "app/kit/rows/money_rows.h"

#include "app/core/literals.h"
#include "app/kit/box.h"
#include "app/kit/icon_button.h"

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
    // Setting the same texts again costs no new layout or painting.
    if (label == label_ && value == value_) return;
    label_ = label;
    value_ = value;
    setAccessibleName(label);
    sizeChanged();
    update();
}

void TotalsLine::setRemove(const QString& key, const QString& tip, Work removed) {
    removeKey_ = key;
    removeTip_ = tip;
    // Whether there is work to do decides if the button exists: the part count, the widths and the
    // painting all ask hasWork(). The size is therefore reckoned anew afterwards.
    whenPressed(std::move(removed));
    sizeChanged();
}

// The amount keeps its full width, up to a point; the button that removes the line follows the label.
double TotalsLine::labelWidth() const {
    const double scale = look().textScale;
    const double all = box().width() - 24 - (hasWork() ? removeSize + 4 : 0);
    // With a button and a width of 300, 300 - 24 - 32 = 244 are left. A value of 60 takes 61 and
    // leaves the label up to 175; a very long one stops at 170.8 and leaves it 65.2.
    const double value = std::min(textWidth(value_, valueStyle, scale) + 1, all * 0.7);
    return std::min(textWidth(label_, labelStyle, scale) + 1, all - value - 8);
}

Part TotalsLine::part(int) const {
    const QRectF box = this->box();
    // The index is ignored, since there is at most this one part. The box starts 4 after the
    // label, and so moves when either text changes.
    return {.key = removeKey_,
            .name = removeTip_,
            .box = {box.left() + 12 + labelWidth() + 4, box.center().y() - removeSize / 2, removeSize,
                    removeSize},
            .enabled = canAct(),
            .tip = removeTip_};
}

QSizeF TotalsLine::wishedSize() const {
    const double scale = look().textScale;
    // The 12 cover the gap of 8 and the 1 that labelWidth() adds to each text, so at this width
    // the label is not cut unless the value reaches its limit. The 36 hold the button and its gap
    // of 4, with a little to spare.
    return {24 + std::ceil(textWidth(label_, labelStyle, scale) + textWidth(value_, valueStyle, scale)) + 12 +
                (hasWork() ? 36 : 0),
            std::max(hasWork() ? removeSize : 0, lineHeight(labelStyle, scale)) + 4};
}

void TotalsLine::paint(Canvas& canvas, QRectF box) {
    const SurfaceTheme& theme = canvas.surface();
    const QRectF label(box.left() + 12, box.top(), labelWidth(), box.height());
    canvas.text(label, label_, withColour(labelStyle, theme.inkMuted));
    // Starts behind the button if there is one, so that even a long value cannot run under it.
    const double taken = label.right() + 8 + (hasWork() ? removeSize + 4 : 0);
    canvas.text({taken, box.top(), box.right() - 12 - taken, box.height()}, value_,
                withColour(valueStyle, theme.ink),
                {.alignment = Qt::AlignRight | Qt::AlignVCenter, .fit = TextFit::shrink});
    if (!hasWork()) return;
    const QRectF button = part(0).box;
    canvas.ground(button, 999, hoveredPart() == 0 ? theme.accentTint : theme.well);
    canvas.icon(button.adjusted(8, 8, -8, -8), KitIconName::close, theme.inkMuted);
    paintPartFocus(canvas, 0, button, 999);
}

CashCountRow::CashCountRow(const QString& key, const QString& note, ColourKey colour, QWidget* parent)
    : Control(key, parent),
      note_(note),
      colour_(colour),
      stepper_(new KitStepper(key + u"-count"_s, false, this)),
      highlight_([this] {
          update();
          updateShadowOf(this);
      }) {
    setAccessibleName(note);
}

void CashCountRow::set(int count, const QString& total, KitStepper::Steps steps) {
    count_ = count;
    total_ = total;
    // A new count can change the width the stepper asks for, so it is placed again right after.
    stepper_->set(QString::number(count), std::move(steps));
    arrange();
    update();
}

void CashCountRow::setHighlighted(bool highlighted) {
    // A hidden row takes the new state at once, with no glide to be seen when it appears.
    highlight_.to(highlighted ? 1 : 0, {isVisible() ? 220 : 0});
}

const Shadows* CashCountRow::shadows() const {
    // Follows the target and not the present value: the shadow switches as the glide begins, while
    // the fill in paint() fades along with it.
    return highlight_.target() > 0 ? &look().surface().shadowAccent : nullptr;
}

QSizeF CashCountRow::wishedSize() const {
    // The stepper's hint is in pixels, the rest in the look's units, so it is converted before
    // adding.
    const double stepper = look().units(stepper_->sizeHint().width());
    return {2 * side() + badge().width() + 24 + stepper + 24 + totalWidth(),
            std::max(badge().height(), look().units(stepper_->sizeHint().height())) + (isCompact() ? 8 : 12)};
}

void CashCountRow::arrange() {
    const Look& look = this->look();
    const QSize size = stepper_->sizeHint();
    const double free =
        box().width() - 2 * side() - badge().width() - totalWidth() - look.units(size.width());
    // In the compact layout the stepper stands midway between note and total: at a width of 400
    // and a stepper of 120, 90 are free and it starts at 8 + 82 + 45 = 135. Otherwise it stands 24
    // after the note, at 144, whatever the width, so the steppers of several rows line up.
    const double left = side() + badge().width() + (isCompact() ? free / 2 : 24);
    stepper_->setGeometry(look.px(left), (height() - size.height()) / 2, size.width(), size.height());
}

void CashCountRow::resizeEvent(QResizeEvent*) {
    arrange();
}

bool CashCountRow::event(QEvent* event) {
    // Both can change the sizes used in arrange() without a resize of the row; Qt sends
    // LayoutRequest to the parent when a child's size hint changes.
    if (event->type() == lookChangeEvent() || event->type() == QEvent::LayoutRequest) arrange();
    return Control::event(event);
}

void CashCountRow::paint(Canvas& canvas, QRectF box) {
    const SurfaceTheme& theme = canvas.surface();
    const double lit = highlight_.value();
    if (lit > 0) {
        canvas.painter.setOpacity(lit);
        canvas.fill(box, radius(), selectedRowGradient(*canvas.look.theme, box));
        // Set back, or the note and the total would be painted faded too.
        canvas.painter.setOpacity(1);
    }
    const TonePair tone = paletteColorFor(theme, colour_);
    const QRectF note(QPointF(side(), box.center().y() - badge().height() / 2), badge());
    QLinearGradient gradient(note.topLeft(), note.bottomRight());
    gradient.setColorAt(0, tone.background);
    gradient.setColorAt(1, mixed(tone.background, tone.foreground, 0.18));
    canvas.fill(note, 10, gradient);
    const TextStyle figures{isCompact() ? 15 : 17, TextWeight::heavy, tone.foreground, 1.2, 0, true};
    canvas.text(note.adjusted(6, 0, -6, 0), note_, figures,
                {.alignment = Qt::AlignCenter, .fit = TextFit::shrink});
    // A count of zero is muted; as the row lights up, either colour passes into the one meant for
    // the accent fill.
    const QColor still = count_ == 0 ? theme.inkMuted : theme.ink;
    canvas.text({box.right() - side() - totalWidth(), 0, totalWidth(), box.height()}, total_,
                withColour(figures, mixed(still, theme.onAccent, lit)),
                {.alignment = Qt::AlignRight | Qt::AlignVCenter, .fit = TextFit::shrink});
}

QWidget* removableRow(QWidget* content, const QString& removeKey, const QString& tip, Work removed) {
    auto* remove = iconOnlyButton(removeKey, KitIconName::trash, tip);
    remove->whenPressed(std::move(removed));
    auto* line = row();
    // The content takes the spare width, and the button stays at the top when the content grows
    // taller.
    line->gap(8).add(content, 1).add(remove, 0, Qt::AlignTop);
    return holder(line);
}

}  // namespace zeq

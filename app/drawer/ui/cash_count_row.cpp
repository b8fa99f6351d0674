/*
 * Draws the note's badge and the total itself and places a child stepper between them.
 * wishedSize(), arrange() and paint() share the measures side(), badge() and totalWidth(), so the
 * wished width, the stepper's place and the drawing stay in step when one of these changes. One
 * glide between 0 and 1 drives the selected background and the colour of the total; the shadow
 * follows its target instead.
 */
#include "app/drawer/ui/cash_count_row.h"

#include "app/core/literals.h"

namespace zeq {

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
    // By keys a count is typed: Enter on the row opens the pad.
    stepper_->setFocusPolicy(Qt::NoFocus);
}

void CashCountRow::set(int count, const QString& total, KitStepper::Steps steps) {
    count_ = count;
    total_ = total;
    stepper_->set(QString::number(count), std::move(steps));
    arrange();
    update();
}

void CashCountRow::setHighlighted(bool highlighted) {
    // A row that isn't visible gets a length of 0 and takes its new state without a fade.
    highlight_.to(highlighted ? 1 : 0, {isVisible() ? 220 : 0});
}

const Shadows* CashCountRow::shadows() const {
    // By the target, the shadow comes as the fade in begins and goes as the fade out begins.
    return highlight_.target() > 0 ? &look().surface().shadowAccent : nullptr;
}

QSizeF CashCountRow::wishedSize() const {
    const double stepper = look().units(stepper_->sizeHint().width());
    // Without the stepper the width is 16 + 82 + 48 + 92 = 238 in compact rows and 24 + 108 + 48 +
    // 130 = 310 in others.
    return {2 * side() + badge().width() + 24 + stepper + 24 + totalWidth(),
            std::max(badge().height(), look().units(stepper_->sizeHint().height())) + (isCompact() ? 8 : 12)};
}

void CashCountRow::arrange() {
    const Look& look = this->look();
    const QSize size = stepper_->sizeHint();
    // Compact rows centre the stepper in what is left: of 400 units with a stepper of 120, 90 are
    // free, and left is 8 + 82 + 45 = 135. Other rows keep it 24 from the badge, at 144.
    const double free =
        box().width() - 2 * side() - badge().width() - totalWidth() - look.units(size.width());
    const double left = side() + badge().width() + (isCompact() ? free / 2 : 24);
    stepper_->setGeometry(look.px(left), (height() - size.height()) / 2, size.width(), size.height());
}

void CashCountRow::resizeEvent(QResizeEvent*) {
    arrange();
}

bool CashCountRow::event(QEvent* event) {
    // Both can change the measures without a resize of the row.
    if (event->type() == lookChangeEvent() || event->type() == QEvent::LayoutRequest) arrange();
    return Control::event(event);
}

void CashCountRow::paint(Canvas& canvas, QRectF box) {
    const SurfaceTheme& theme = canvas.surface();
    const double lit = highlight_.value();
    if (lit > 0) {
        canvas.painter.setOpacity(lit);
        canvas.fill(box, radius(), selectedRowGradient(*canvas.look.theme, box));
        // Back to full, or the badge and the total would fade with the background.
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
    const QColor still = count_ == 0 ? theme.inkMuted : theme.ink;
    canvas.text({box.right() - side() - totalWidth(), 0, totalWidth(), box.height()}, total_,
                withColour(figures, mixed(still, theme.onAccent, lit)),
                {.alignment = Qt::AlignRight | Qt::AlignVCenter, .fit = TextFit::shrink});
}

}  // namespace zeq

/*
 * Centres a card with icon, title, message and an optional action over a backdrop of fading rows.
 * The constructor builds the layout once; setText() changes only the content, and arrange() fits
 * widths, insets and the icon to the widget's size whenever that changes. The rows are painted by
 * the widget itself, so they lie below the card.
 */
#include "app/kit/cards/empty_state.h"

#include <QPaintEvent>

#include "app/kit/layout/box.h"
#include "app/kit/marks/drawing.h"
#include "app/kit/marks/label.h"

namespace zeq {

KitEmptyState::KitEmptyState(const QString& key, Text text, QWidget* action, QWidget* parent)
    : QWidget(parent),
      card_(new Surface(&SurfaceTheme::card, 22, &SurfaceTheme::shadowCard)),
      icon_(new Drawing({84, 84},
                        [this](Canvas& canvas, QRectF box) {
                            // Runs at each painting and reads shownIcon_ then, so setText() only
                            // has to store the new icon and call update().
                            canvas.fill(box, 999, canvas.surface().accentTint);
                            canvas.icon(box.adjusted(21, 21, -21, -21), shownIcon_, canvas.surface().accent);
                        })),
      title_(paragraph({}, {.size = 20, .weight = TextWeight::heavy, .lineHeight = 1.3}, Qt::AlignHCenter)),
      message_(paragraph({}, {.size = 14, .colour = &SurfaceTheme::inkMuted}, Qt::AlignHCenter)),
      action_(action) {
    setObjectName(key);
    auto* lines = column(card_);
    lines->insets(28).add(icon_, 0, Qt::AlignHCenter).space(16).add(title_).space(6).add(message_);
    // In a row of its own: Qt gives an aligned widget the height that it would need at the full width.
    if (action) lines->space(18).add(holder(&row()->stretch().add(action).stretch()));
    auto* middle = row();
    middle->stretch().add(card_).stretch();
    column(this)->stretch().add(middle).stretch();
    setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Expanding);
    setText(text);
    whenReshaped(this, [this] { arrange(); });
}

void KitEmptyState::setText(const Text& text) {
    shownIcon_ = text.icon;
    icon_->update();
    title_->setText(text.title);
    message_->setText(text.message);
    setShown(message_, !text.message.isEmpty());
    setAccessibleName(text.title);
}

void KitEmptyState::arrange() {
    const Look& look = lookOf(this);
    const double room = look.units(width()) - 48;
    // Two fixed widths, unless there is less room: a widget 500 wide leaves 452 and gets 380, one
    // of 400 leaves 352 and gets 300, one of 320 gets all of its 272.
    card_->setFixedWidth(look.px(std::min(room, room >= 396 ? 380.0 : 300.0)));
    // A reason below the button takes two lines instead of four.
    if (action_) action_->setMinimumWidth(look.px(240));
    // Where it is low, the words matter more than the picture.
    const bool isLow = look.units(height()) < 300;
    setShown(icon_, !isLow);
    // The cast relies on the constructor having laid out the card with column().
    static_cast<Box*>(card_->layout())->insets(isLow ? 20 : 28);
}

void KitEmptyState::paintEvent(QPaintEvent* event) {
    QPainter painter(this);
    const Look& look = lookOf(this);
    painter.save();
    painter.scale(look.scale, look.scale);
    Canvas canvas(painter, look);
    const QSizeF size = look.units(QSizeF(this->size()));
    constexpr double rowStep = 62;
    for (int i = 0; i * rowStep < size.height(); ++i) {
        // Measured at the middle of a row, which is 56 high. In a height of 310 the first row
        // keeps 0.91 of its opacity and the fifth 0.11; a row whose middle reaches the lower edge
        // ends the loop.
        const double fading = 1 - (i * rowStep + 28) / size.height();
        if (fading <= 0) break;
        canvas.fill({0, i * rowStep, size.width(), rowStep - 6}, 14,
                    withOpacity(look.surface().card, (i % 2 ? 0.2 : 0.55) * fading));
    }
    // Back to the widget's pixels, in which the event's rectangle is given. The shadows come after
    // the rows, so that they fall on them.
    painter.restore();
    paintShadowsBelow(this, painter, event->rect());
}

}  // namespace zeq

/*
 * Draws and lays out the parts of a picker: a cell for one choice, the header card and the field
 * that opens it. A cell holds only its own selected state and doesn't clear its neighbours, so
 * whoever owns the cells has to keep a single one chosen.
 */
#include "app/tables/ui/picker_controls.h"

#include "app/kit/layout/box.h"
#include "app/kit/layout/surface.h"
#include "app/kit/marks/label.h"
#include "app/kit/marks/toned_tile.h"

namespace zeq {

PickerChoiceCell::PickerChoiceCell(const QString& key, const QString& label, QWidget* parent)
    : Control(key, parent), label_(label) {
    setAccessibleName(label);
}

void PickerChoiceCell::setSelected(bool selected) {
    // An unchanged state stops here, so stateChanged() runs for real changes only.
    if (selected == selected_) return;
    selected_ = selected;
    stateChanged();
}

static TextStyle cellStyle(bool selected, QColor colour = {}) {
    return {16, selected ? TextWeight::heavy : TextWeight::strong, colour, 1.3, 0, true};
}

// Measured in the heavy weight even when not selected, so that choosing a cell doesn't change its
// size. A text 20 wide would need 44 and gets the least width of 56; one 40 wide gets 64. The text
// scale counts in both directions.
QSizeF PickerChoiceCell::wishedSize() const {
    const double scale = look().textScale;
    return {std::max(56.0, std::ceil(textWidth(label_, cellStyle(true), scale)) + 24),
            std::max(48.0, lineHeight(cellStyle(true), scale) + 16)};
}

void PickerChoiceCell::paint(Canvas& canvas, QRectF box) {
    const SurfaceTheme& theme = canvas.surface();
    if (selected_) {
        canvas.fill(box, radius(), canvas.look.theme->accentGround);
    } else {
        // Hover tints only a cell that isn't chosen; the chosen one keeps its accent ground and
        // has no ring.
        canvas.fill(box, radius(), mixed(theme.card, theme.accentWash, hover()));
        canvas.ring(box, radius(), theme.outline, 1);
    }
    const QColor still = canAct() ? theme.ink : fadedThemeColor(theme);
    // The cell may be laid out as narrow as 40, below its wished width, so the text shrinks to
    // fit.
    canvas.text(box, label_, cellStyle(selected_, selected_ ? theme.onAccent : still),
                {.alignment = Qt::AlignCenter, .fit = TextFit::shrink});
}

PickerHeader::PickerHeader(KitIconName icon, QWidget* parent)
    : QWidget(parent),
      title_(new Label({}, {.size = 22, .weight = TextWeight::heavy, .tabular = true, .lineHeight = 1.3},
                       {.fit = TextFit::shrink})),
      caption_(new Label({}, {.size = 14, .colour = &SurfaceTheme::inkMuted, .tabular = true})) {
    // The card sits inside this plain widget, and the texts take the width that the icon leaves.
    auto* card = new Surface(&SurfaceTheme::card, 16, &SurfaceTheme::shadowCard);
    auto* texts = column();
    texts->gap(4).add(title_).add(caption_);
    auto* content = row(card);
    content->insets(24).gap(16).add(iconTile(icon, 48), 0, Qt::AlignVCenter).add(texts, 1);
    column(this)->add(card);
}

void PickerHeader::setTexts(const QString& title, const QString& caption) {
    title_->setText(title);
    caption_->setText(caption);
}

PickerFieldButton::PickerFieldButton(const QString& key, FieldDecoration decoration, KitIconName icon,
                                     QWidget* parent)
    : SelectField(key, std::move(decoration), parent) {
    setMark(icon, &SurfaceTheme::inkMuted);
}

}  // namespace zeq

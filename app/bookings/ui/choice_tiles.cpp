/*
 * Lays out and paints tiles of equal size in a grid. The width decides the columns, and tileBox()
 * turns an index into a place that painting, focus, scrolling and the parts all share. One note on
 * a single tile gives all of them the higher form. A press only reports its index; what is
 * selected comes in through setTiles().
 */
#include "app/bookings/ui/choice_tiles.h"

#include <algorithm>

#include "app/kit/layout/scroll_box.h"

namespace zeq {

namespace {

constexpr double gap = 8, corner = 12;

}  // namespace

ChoiceTiles::ChoiceTiles(const QString& key, double leastWidth, QWidget* parent)
    : PartsControl(key, parent), leastWidth_(leastWidth) {
    sizeChanged();
}

void ChoiceTiles::setTiles(std::vector<ChoiceTile> tiles) {
    if (tiles == tiles_) return;
    const bool isAsHigh = tiles.size() == tiles_.size();
    keepPart([&] { tiles_ = std::move(tiles); });
    if (!isAsHigh) updateGeometry();
    update();
}

// The keyboard comes back to what is chosen then.
void ChoiceTiles::hideEvent(QHideEvent* event) {
    PartsControl::hideEvent(event);
    // A spontaneous event comes from the window system, as when the window is minimised, and then
    // the current part is kept.
    if (!event->spontaneous()) setCurrentPart(-1);
}

bool ChoiceTiles::hasNotes() const {
    return std::ranges::any_of(tiles_, [](const ChoiceTile& tile) { return !tile.note.isEmpty(); });
}

TextStyle ChoiceTiles::titleStyle() const {
    return {hasNotes() ? 14 : 13, TextWeight::bold, look().surface().ink, 1.3, 0, !hasNotes()};
}

TextStyle ChoiceTiles::noteStyle() const {
    return {12, TextWeight::strong, look().surface().inkMuted, 1.3, 0, true};
}

int ChoiceTiles::columnsIn(double width) const {
    const double scale = look().textScale;
    double widest = 0;
    for (const ChoiceTile& tile : tiles_)
        widest = std::max(widest, textWidth(tile.title, titleStyle(), scale) + 24);
    // The longest title sets the width, but within limits, so one very long title can't push the
    // others into a single column. From a scale of 1.5 on, the lower limit stops growing.
    const double least = std::clamp(widest, leastWidth_ * std::min(scale, 1.5), leastWidth_ * scale * 1.4);
    // The gap is added to the width because the last column has none after it. Width 500 and least
    // 120 give 508 / 128, so 3 columns. Four tiles then need 2 rows, and 4 over 2 rows gives 2
    // columns: two and two instead of three and one.
    const int most = std::max(int((width + gap) / (least + gap)), 1);
    // No tile alone on the last line.
    const int rows = (partCount() + most - 1) / most;
    // No rows means no tiles; most is at least 1, so callers can divide by the result.
    return rows == 0 ? most : (partCount() + rows - 1) / rows;
}

double ChoiceTiles::tileHeight() const {
    const double title = lineHeight(titleStyle(), look().textScale);
    if (!hasNotes()) return std::max(std::ceil(title) + 14, 36.0);
    return std::ceil(title + lineHeight(noteStyle(), look().textScale)) + 20;
}

double ChoiceTiles::heightIn(double width) const {
    const int columns = columnsIn(width), rows = (partCount() + columns - 1) / columns;
    // The last row has no gap below it. Without tiles this would be -8, hence the limit at 0.
    return std::max(rows * (tileHeight() + gap) - gap, 0.0);
}

QRectF ChoiceTiles::tileBox(int index) const {
    const double width = box().width();
    const int columns = columnsIn(width);
    // The columns share the whole width: 500 in 3 columns gives (500 - 16) / 3, about 161. Index 4
    // is then in the second column of the second row.
    const double wide = (width - (columns - 1) * gap) / columns;
    return {index % columns * (wide + gap), index / columns * (tileHeight() + gap), wide, tileHeight()};
}

Part ChoiceTiles::part(int index) const {
    const ChoiceTile& tile = tiles_[size_t(index)];
    return {.key = tile.key,
            .name = tile.title,
            .value = tile.note,
            .box = tileBox(index),
            .role = QAccessible::CheckBox,
            .enabled = tile.isEnabled,
            .checked = tile.isSelected};
}

void ChoiceTiles::revealPart(int index) {
    revealInScrollArea(this, tileBox(index));
}

std::optional<FocusMark> ChoiceTiles::partMark(int index) const {
    // A chosen tile has the frame's colour itself.
    return FocusMark{tileBox(index), corner, tiles_[size_t(index)].isSelected ? 3.0 : 0};
}

void ChoiceTiles::paint(Canvas& canvas, QRectF) {
    for (int i = 0; i < partCount(); ++i) {
        const ChoiceTile& tile = tiles_[size_t(i)];
        const QRectF box = tileBox(i);
        // A chosen tile keeps its full strength even when it is disabled. The opacity is set back
        // after each tile, so it doesn't carry over.
        canvas.painter.setOpacity(tile.isEnabled || tile.isSelected ? 1 : hasNotes() ? 0.45 : 0.35);
        paintTile(canvas, box, tile, i == hoveredPart() || i == heldPart());
        canvas.painter.setOpacity(1);
    }
}

// There are two forms: with notes, a tinted tile with title and note from the left; without, a low
// tile that is filled when chosen and has its title in the middle.
void ChoiceTiles::paintTile(Canvas& canvas, QRectF box, const ChoiceTile& tile, bool isTouched) const {
    const SurfaceTheme& theme = canvas.surface();
    TextStyle title = titleStyle();
    if (hasNotes()) {
        canvas.fill(box, corner,
                    tile.isSelected ? theme.accentTint
                    : isTouched     ? theme.accentWash
                                    : theme.card);
        canvas.ring(box, corner, tile.isSelected ? theme.accent : theme.outline, tile.isSelected ? 2 : 1);
        const QRectF inside = box.adjusted(12, 8, -10, -8);
        const double line = canvas.height(title);
        canvas.text({inside.left(), inside.top(), inside.width(), line}, tile.title, title);
        canvas.text({inside.left(), inside.top() + line, inside.width(), inside.height() - line}, tile.note,
                    noteStyle());
        return;
    }
    const QColor ground = tile.isSelected ? canvas.look.theme->accentGround
                          : isTouched     ? theme.accentWash
                                          : theme.card;
    canvas.fill(box, corner, ground);
    if (tile.isSelected)
        title.colour = theme.onAccent;
    else
        canvas.ring(box, corner, theme.outline, 1);
    canvas.text(box.adjusted(7, 0, -7, 0), tile.title, title,
                {.alignment = Qt::AlignCenter, .fit = TextFit::shrink});
    // Only low tiles get here: one that is disabled and not chosen has a line drawn through its
    // title.
    if (tile.isEnabled || tile.isSelected) return;
    const double width = canvas.width(tile.title, title);
    canvas.painter.fillRect(QRectF(box.center().x() - width / 2, box.center().y(), width, 1), theme.ink);
}

}  // namespace zeq

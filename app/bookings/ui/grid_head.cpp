/*
 * Paints a head above each column of a time grid and makes the heads parts that can be pressed.
 * The cells come in through setCells(), while the columns and the sideways position are read from
 * the grid whenever a box is needed. Painting, the focus mark and the parts share cellBox(), so
 * they agree on where a head is. The grid is held by reference and has to outlive the heads.
 */
#include "app/bookings/ui/grid_head.h"

#include "app/core/literals.h"

namespace zeq {

namespace {

constexpr double badge = 28, bar = 4;

}  // namespace

GridHead::GridHead(const TimeGrid& grid, QWidget* parent)
    : PartsControl(u"booking-grid-head"_s, parent), grid_(grid) {
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
}

void GridHead::setCells(std::vector<GridHeadCell> cells) {
    // Equal cells cause neither a new layout nor a repaint, so this can be called with unchanged
    // data.
    if (cells == cells_) return;
    cells_ = std::move(cells);
    updateGeometry();
    update();
}

Part GridHead::part(int index) const {
    const GridHeadCell& cell = cells_[size_t(index)];
    // A head is a button only once a handler is set. Until then it is announced as plain text and
    // not enabled.
    return {.key = cell.key,
            .name = cell.title,
            .value = cell.note,
            .box = cellBox(index),
            .role = chosen_ ? QAccessible::Button : QAccessible::StaticText,
            .enabled = bool(chosen_)};
}

// Either line of a head can be looked up, and both lead to the same column. The first match
// counts, and -1 means none.
int GridHead::partWithKey(const QString& key) const {
    for (int i = 0; i < partCount(); ++i) {
        const GridHeadCell& cell = cells_[size_t(i)];
        if (cell.key == key || cell.noteKey == key) return i;
    }
    return -1;
}

TextStyle GridHead::titleStyle() const {
    return {14, TextWeight::bold, look().surface().ink, 1.3};
}

TextStyle GridHead::noteStyle() const {
    return {12, TextWeight::strong, look().surface().inkMuted, 1.3, 0, true};
}

QSizeF GridHead::wishedSize() const {
    const double scale = look().textScale;
    // Of the 20 units beyond the two lines, paintCell and its insets take 16: 8 above and below, 4
    // for the bar and 4 for its gap.
    return {400, std::ceil(lineHeight(titleStyle(), scale) + lineHeight(noteStyle(), scale)) + bar + 16};
}

QRectF GridHead::cellBox(int index) const {
    const GridColumns columns = grid_.columns();
    // The heads follow the grid sideways: when its x comes to -50 units, a column at 200 has its
    // head at 150.
    const double scrolled = look().units(double(grid_.x()));
    return {columns.left(index) + scrolled, 0, columns.columnWidth(), box().height()};
}

void GridHead::paint(Canvas& canvas, QRectF box) {
    // Heads that are moved to the left would otherwise be painted over the strip above the hours.
    canvas.painter.setClipRect(box.adjusted(GridColumns::hours, 0, 0, 0));
    for (int i = 0; i < partCount(); ++i) {
        const QRectF cell = cellBox(i);
        if (!cell.intersects(box)) continue;
        if (i == heldPart() || i == hoveredPart())
            canvas.fill(cell.adjusted(2, 2, -2, -2), 12, canvas.surface().accentWash);
        paintCell(canvas, cell.adjusted(8, 4, -6, -4), cells_[size_t(i)]);
    }
    canvas.painter.setClipping(false);
}

void GridHead::paintCell(Canvas& canvas, QRectF box, const GridHeadCell& cell) const {
    QRectF texts = box.adjusted(0, 0, 0, -bar - 4);
    TextStyle title = titleStyle();
    // In a narrow column the name is worth more than the badge.
    const bool hasRoom = canvas.width(cell.title, title) <= texts.width() - badge - 8 || texts.width() > 130;
    // The badge and its gap take 36 units. In 120 units a title of 80 still fits beside it, but
    // one of 100 drops the badge. Above 130 the badge stays and a long title shrinks.
    if (cell.colour && hasRoom) {
        const QRectF round(box.left(), texts.center().y() - badge / 2, badge, badge);
        canvas.fill(round, 999, *cell.colour);
        // White initials on a dark badge, black ones on a light badge.
        const QColor ink = qGray(cell.colour->rgb()) < 150 ? Qt::white : Qt::black;
        canvas.text(round, cell.initials, {13, TextWeight::bold, ink, 1.2},
                    {.alignment = Qt::AlignCenter, .fit = TextFit::shrink});
        texts.setLeft(round.right() + 8);
    }
    if (cell.isToday) title = withHeavyWeight(withColour(title, canvas.colours().accentText));
    const double middle = texts.top() + canvas.height(title);
    canvas.text({texts.left(), texts.top(), texts.width(), canvas.height(title)}, cell.title, title,
                {.fit = TextFit::shrink});
    // The short note steps in only if there is one and the full note is too wide; otherwise the
    // note shrinks.
    const bool isLong = !cell.shortNote.isEmpty() && canvas.width(cell.note, noteStyle()) > texts.width();
    canvas.text({texts.left(), middle, texts.width(), texts.bottom() - middle},
                isLong ? cell.shortNote : cell.note, noteStyle(), {.fit = TextFit::shrink});
    if (!cell.load) return;
    const QRectF track(box.left(), box.bottom() - bar, box.width(), bar);
    canvas.fill(track, 2, canvas.surface().well);
    // A small load is still seen: 1% of a track of 100 units would be 1 wide and is raised to 4. A
    // load of 0 leaves the track empty, and no load at all has no track.
    if (*cell.load > 0)
        canvas.fill({track.topLeft(), QSizeF(std::max(track.width() * *cell.load, bar), bar)}, 2,
                    canvas.surface().accent);
}

}  // namespace zeq

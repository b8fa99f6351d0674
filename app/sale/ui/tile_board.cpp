/*
 * Lays equal tiles out in rows and derives every position from the tile's index alone, both for
 * painting and for finding the tile under a point. seen() narrows painting and shadows to the rows
 * in view. One glide from 0 to 1 drives the entrance, and arrival(index) turns it into each tile's
 * own progress. Subclasses supply the content, the keys and what a press does.
 */
#include "app/sale/ui/tile_board.h"

#include "app/core/literals.h"
#include "app/kit/layout/scroll_box.h"

namespace zeq {

namespace {

/// Room for the shadows.
constexpr double side = 6;
constexpr double radiusOfTiles = 18;

/// Milliseconds.
constexpr int step = 18, rise = 240;
constexpr double riseFrom = 8;
// Tiles from index 30 on start together, so the entrance lasts no longer on a huge board.
constexpr int mostRising = 30;
// 30 * 18 + 240 = 780 milliseconds, the end of the last tile's rise.
constexpr int wholeArrival = mostRising * step + rise;

}  // namespace

TileBoard::TileBoard(const QString& key)
    : PartsControl(key),
      arrival_(
          [this] {
              update();
              updateShadowOf(this);
          },
          1) {
    // A few tiles stand at the top of their place, not in its middle.
    setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Minimum);
}

void TileBoard::setTiles(int columns, double height, double gap) {
    // Equal values must not reach renew(), which would drop the current part.
    if (columns == columns_ && height == height_ && gap == gap_) return;
    columns_ = columns;
    height_ = height;
    gap_ = gap;
    renew(false);
}

void TileBoard::renew(bool plays) {
    // The index belonged to the tiles that stood here before.
    setCurrentPart(-1);
    updateGeometry();
    update();
    updateShadowOf(this);
    if (!plays || prefersReducedMotion()) return;
    arrival_.set(0);
    // Linear, because arrival(index) puts the easing on each tile by itself.
    arrival_.to(1, {wholeArrival, curves::linear});
}

QSizeF TileBoard::wishedSize() const {
    // Rounded up: 7 tiles in 3 columns take 3 rows. The division needs at least one column.
    const int rows = (partCount() + columns_ - 1) / columns_;
    // The last row has no gap below it: 3 rows of 120 with gaps of 12 give 3 * 132 - 12 + 12 =
    // 396.
    return {columns_ * 120.0, rows == 0 ? 0 : rows * (height_ + gap_) - gap_ + 2 * side};
}

QRectF TileBoard::tileBox(int index) const {
    const double width = (box().width() - 2 * side - (columns_ - 1) * gap_) / columns_;
    return {side + index % columns_ * (width + gap_), side + index / columns_ * (height_ + gap_), width,
            height_};
}

// Whole rows, with the end exclusive. At a row pitch of 132 and 3 columns, a view from 300 to 700
// covers rows 2 to 5, so {6, 18} before the cap. Below the last tile the first may pass the end,
// and the callers' loops then don't run.
std::pair<int, int> TileBoard::seen() const {
    const QRectF part = look().units(QRectF(visibleRegion().boundingRect()));
    if (part.isEmpty()) return {0, 0};
    const int first = int((part.top() - side) / (height_ + gap_));
    const int last = int((part.bottom() - side) / (height_ + gap_));
    return {std::max(0, first) * columns_, std::min(partCount(), (last + 1) * columns_)};
}

double TileBoard::arrival(int index) const {
    if (arrival_.value() >= 1) return 1;
    // Tile 5 starts after 90 ms, so at 210 ms it is halfway through its 240.
    const double time = arrival_.value() * wholeArrival - std::min(index, mostRising) * step;
    return curves::enter.at(std::clamp(time / rise, 0.0, 1.0));
}

int TileBoard::partAt(QPointF place) const {
    // The pitch, a tile with its gap, unlike the width in tileBox().
    const double width = (box().width() - 2 * side + gap_) / columns_;
    const int column = int((place.x() - side) / width);
    const int row = int((place.y() - side) / (height_ + gap_));
    const int index = row * columns_ + column;
    const bool isInside = column >= 0 && column < columns_ && row >= 0 && index < partCount();
    // A point in a gap or just outside the edge still gets a column and row, as int() cuts towards
    // zero; the box itself decides.
    return isInside && tileBox(index).contains(place) ? index : -1;
}

int TileBoard::partWithKey(const QString& key) const {
    for (int i = 0; i < partCount(); ++i) {
        if (keyOf(i) == key) return i;
    }
    return -1;
}

void TileBoard::revealPart(int index) {
    revealInScrollArea(this, tileBox(index));
}

std::vector<ShadowCaster::Cast> TileBoard::partShadows() const {
    std::vector<Cast> casts;
    const auto [first, end] = seen();
    for (int i = first; i < end; ++i) {
        Cast cast = partCast(tileBox(i), radiusOfTiles, look().surface().shadowCard);
        // The shadow fades in along with its tile.
        cast.opacity = arrival(i);
        casts.push_back(cast);
    }
    return casts;
}

std::optional<FocusMark> TileBoard::partMark(int index) const {
    return FocusMark{tileBox(index), radiusOfTiles};
}

void TileBoard::paint(Canvas& canvas, QRectF) {
    const auto [first, end] = seen();
    for (int i = first; i < end; ++i) {
        const QRectF box = tileBox(i);
        const bool isTouched = i == hoveredPart() || i == heldPart();
        const double way = arrival(i);
        canvas.painter.save();
        canvas.painter.setOpacity(way);
        // A tile starts 8 units low and transparent. The painter carries the shift, so paintTile()
        // gets the resting box.
        canvas.painter.translate(0, riseFrom * (1 - way));
        canvas.fill(box, radiusOfTiles, isTouched ? canvas.surface().accentWash : canvas.surface().card);
        paintTile(canvas, i, box, isTouched ? 1 : 0);
        canvas.painter.restore();
    }
}

}  // namespace zeq

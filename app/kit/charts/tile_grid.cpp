/*
 * A layout that spreads tiles over rows, with a column count that follows from the width.
 * arrange() does the work both for measuring and for placing, so heightForWidth() and
 * setGeometry() can't disagree. Sizes in the style are units and are turned into pixels through
 * the parent's look. The layout owns its items until takeAt() hands them out.
 */
#include "app/kit/charts/tile_grid.h"

#include <QWidget>

#include "app/kit/look.h"
#include "app/kit/shadow.h"

namespace zeq {

// Rounds the rows up and gives the remainder to the first ones: 11 tiles in 5 columns make 3 rows
// of 3 with 2 over, so 4, 4 and 3. `columns` must be at least 1.
std::vector<int> tileRowSizes(int tiles, int columns) {
    if (tiles < 1) return {};
    const int rows = (tiles + columns - 1) / columns;
    std::vector<int> sizes(static_cast<size_t>(rows), tiles / rows);
    for (int i = 0; i < tiles % rows; ++i)
        ++sizes[static_cast<size_t>(i)];
    return sizes;
}

TileGrid::TileGrid(Style style, QWidget* parent) : QLayout(parent), style_(style) {
    setContentsMargins(0, 0, 0, 0);
}

TileGrid::~TileGrid() = default;

void TileGrid::addItem(QLayoutItem* item) {
    items_.emplace_back(item);
    invalidate();
}

QLayoutItem* TileGrid::itemAt(int index) const {
    return index >= 0 && index < count() ? items_[static_cast<size_t>(index)].get() : nullptr;
}

// Ownership passes to the caller. Null for an index out of range is what ends the usual loop that
// empties a layout.
QLayoutItem* TileGrid::takeAt(int index) {
    if (!itemAt(index)) return nullptr;
    QLayoutItem* item = items_[static_cast<size_t>(index)].release();
    items_.erase(items_.begin() + index);
    invalidate();
    return item;
}

int TileGrid::arrange(QRect box, bool apply) const {
    const Look& look = lookOf(parentWidget());
    std::vector<QLayoutItem*> tiles;
    for (const auto& item : items_) {
        // Items whose widget is hidden take no place, so the others close up.
        if (!item->isEmpty()) tiles.push_back(item.get());
    }
    // A row has one gap less than tiles, so one gap is added to the width: four tiles of 170 with
    // gaps of 16 need 728, and 744 / 186 is 4.
    const double fitting = (look.units(box.width()) + style_.gap) / (style_.leastWidth + style_.gap);
    const int columns = qBound(1, static_cast<int>(fitting), style_.mostColumns);
    const int gap = look.px(style_.gap);
    int top = box.top();
    auto tile = tiles.begin();
    for (const int inRow : tileRowSizes(static_cast<int>(tiles.size()), columns)) {
        const int room = box.width() - gap * (inRow - 1);
        // Edges are rounded, not widths, so no pixel is lost: a room of 100 for three tiles gives
        // widths of 33, 33 and 34.
        const auto left = [&](int place) { return place * room / inRow + place * gap; };
        std::vector<int> heights;
        for (int i = 0; i < inRow; ++i) {
            QLayoutItem* item = tile[i];
            const int width = left(i + 1) - gap - left(i);
            const int wish =
                item->hasHeightForWidth() ? item->heightForWidth(width) : item->sizeHint().height();
            heights.push_back(std::max(wish, look.px(style_.leastHeight)));
        }
        // A row has at least one tile, so there is a highest one.
        const int highest = std::ranges::max(heights);
        for (int i = 0; apply && i < inRow; ++i) {
            const int height = style_.equalHeights ? highest : heights[static_cast<size_t>(i)];
            tile[i]->setGeometry({box.left() + left(i), top, left(i + 1) - gap - left(i), height});
        }
        tile += inRow;
        top += highest + gap;
    }
    // The last row has added a gap that nothing follows.
    return tiles.empty() ? 0 : top - gap - box.top();
}

int TileGrid::heightForWidth(int width) const {
    return arrange({0, 0, width, 0}, false);
}

QSize TileGrid::sizeHint() const {
    if (items_.empty()) return {0, 0};
    const int width = lookOf(parentWidget()).px(style_.leastWidth * std::min(count(), style_.mostColumns));
    return {width, heightForWidth(width)};
}

QSize TileGrid::minimumSize() const {
    QSize least(0, 0);
    for (const auto& item : items_)
        least = least.expandedTo(item->minimumSize());
    return least;
}

void TileGrid::setGeometry(const QRect& box) {
    QLayout::setGeometry(box);
    arrange(box, true);
    // Comes after the tiles have their new places, which the shadows on the parent depend on.
    if (parentWidget()) updateShadowsOn(parentWidget());
}

}  // namespace zeq

/*
 * Chooses a number of columns from the width, splits the tiles into rows of nearly equal length
 * and stacks these rows. Measuring and moving share place(), so the height that is told matches
 * what is later laid out. Widths are compared in units, while positions are whole pixels.
 */
#include "app/kit/layout/tile_grid.h"

#include <QWidget>

#include "app/kit/look/look.h"
#include "app/kit/look/shadow.h"

namespace zeq {

namespace {

/// Where the texts are large.
constexpr double leastOfPair = 250;

}  // namespace

// Needs at least one column. The rows that come first take the remainder: 11 tiles in 4 columns
// make 3 rows of 3 with 2 left over, so 4, 4 and 3.
std::vector<int> tileRowSizes(int tiles, int columns) {
    if (tiles < 1) return {};
    const int rows = (tiles + columns - 1) / columns;
    std::vector<int> sizes(static_cast<size_t>(rows), tiles / rows);
    for (int i = 0; i < tiles % rows; ++i)
        ++sizes[static_cast<size_t>(i)];
    return sizes;
}

TileGrid::TileGrid(Style style, QWidget* parent) : UnitLayout(parent), style_(style) {}

int TileGrid::columnsIn(double width) const {
    const Look& look = lookOf(parentWidget());
    const auto fitting = [&](double least) {
        // There is one gap fewer than columns, so one is added to the width: 900 units with tiles
        // of 170 and gaps of 16 give 916 / 186, so 4 columns.
        return qBound(1, static_cast<int>((width + style_.gap) / (least + style_.gap)), style_.mostColumns);
    };
    if (!style_.areFields) return fitting(style_.leastWidth);
    // Fields stand all in one row or one below the other; large ones in pairs, too.
    int columns = fitting(style_.leastWidth * look.textScale);
    // Less than a full row drops to single fields. With large texts, pairs are tried first, at the
    // fixed 250 units for each field.
    if (columns < style_.mostColumns) columns = look.textScale > 1 ? std::min(2, fitting(leastOfPair)) : 1;
    return look.layout() == ScreenLayout::tall ? std::min(columns, 2) : columns;
}

int TileGrid::place(const QRect& box, bool moves) const {
    const Look& look = lookOf(parentWidget());
    const std::vector<QLayoutItem*> tiles = shownItems();
    const int count = static_cast<int>(tiles.size());
    const int columns = columnsIn(look.units(double(box.width())));
    const int gap = look.px(style_.gap);
    const int rowGap = look.px(style_.rowGap.value_or(style_.gap));
    int top = box.top();
    auto tile = tiles.begin();
    std::vector<int> rows = tileRowSizes(count, columns);
    if (style_.areFields) std::ranges::reverse(rows);
    for (const int inRow : rows) {
        const int room = box.width() - gap * (inRow - 1);
        // Edges are rounded, not widths, so the last tile ends at the box's edge: a room of 100
        // for three gives 33, 33 and 34.
        const auto left = [&](int place) { return place * room / inRow + place * gap; };
        std::vector<int> heights;
        for (int i = 0; i < inRow; ++i) {
            // Qt's items remember what was wished before the window's scale was known.
            const QWidget* widget = tile[i]->widget();
            const int width = left(i + 1) - gap - left(i);
            const int wish =
                widget->hasHeightForWidth() ? widget->heightForWidth(width) : widget->sizeHint().height();
            heights.push_back(std::max(wish, look.px(style_.leastHeight)));
        }
        const int highest = std::ranges::max(heights);
        for (int i = 0; moves && i < inRow; ++i) {
            const int height = style_.equalHeights ? highest : heights[static_cast<size_t>(i)];
            tile[i]->setGeometry({box.left() + left(i), top, left(i + 1) - gap - left(i), height});
        }
        tile += inRow;
        top += highest + rowGap;
    }
    // The loop adds a gap after the last row too, which doesn't count; without tiles it would make
    // the height negative.
    return tiles.empty() ? 0 : top - rowGap - box.top();
}

QSize TileGrid::sizeHint() const {
    const int width = lookOf(parentWidget()).px(style_.leastWidth * std::min(count(), style_.mostColumns));
    return {width, heightForWidth(width)};
}

}  // namespace zeq

/*
 * Lays out, paints and reports a grid of equal tiles that are parts of a single control. The box
 * of a tile is worked out from its index in one place, which pressing, shadows and painting share,
 * so they agree on where it is. Both new tiles and a new shape announce a changed size and state.
 */
#include "app/checkout/ui/preset_tiles.h"

namespace zeq {

static constexpr double gap = 8;

PresetTiles::PresetTiles(const QString& key, int columns, double height, QWidget* parent)
    : PartsControl(key, parent), columns_(columns), height_(height) {}

void PresetTiles::setTiles(std::vector<Tile> tiles) {
    tiles_ = std::move(tiles);
    sizeChanged();
    stateChanged();
}

void PresetTiles::setShape(int columns, double height) {
    if (columns == columns_ && height == height_) return;
    columns_ = columns;
    height_ = height;
    sizeChanged();
    stateChanged();
}

QSizeF PresetTiles::wishedSize() const {
    // Rounded up: 7 tiles in 3 columns make 3 rows, at a height of 48 together 3 * 56 - 8 = 160.
    // Without tiles this would come to -8, hence the lower bound of zero.
    const int rows = (partCount() + columns_ - 1) / columns_;
    return {columns_ * 88 + (columns_ - 1) * gap, std::max(0.0, rows * (height_ + gap) - gap)};
}

QRectF PresetTiles::tileBox(int index) const {
    const double width = (box().width() - (columns_ - 1) * gap) / columns_;
    // Whole-number division gives the row and its remainder the column: index 4 of 3 columns
    // stands in row 1, column 1, both counted from zero.
    return {index % columns_ * (width + gap), index / columns_ * (height_ + gap), width, height_};
}

Part PresetTiles::part(int index) const {
    const Tile& tile = tiles_[static_cast<size_t>(index)];
    return {.key = tile.key, .name = tile.text, .box = tileBox(index)};
}

void PresetTiles::pressPart(int index) {
    // A copy is called, because the call may set another callback, which would destroy the one
    // that is running.
    if (const auto call = chosen_) call(index);
}

std::vector<ShadowCaster::Cast> PresetTiles::partShadows() const {
    std::vector<Cast> casts;
    // Disabled tiles are painted as wells, so they cast no shadow.
    for (int i = 0; i < partCount() && isEnabled(); ++i) {
        casts.push_back(partCast(tileBox(i), 14, look().surface().shadowCard));
    }
    return casts;
}

void PresetTiles::paint(Canvas& canvas, QRectF) {
    const SurfaceTheme& theme = canvas.surface();
    const TextStyle style{16,  TextWeight::heavy, isEnabled() ? theme.ink : fadedThemeColor(theme), 1.3, 0,
                          true};
    for (int i = 0; i < partCount(); ++i) {
        const QRectF tile = tileBox(i);
        // Held comes first, since a tile under a pressed pointer can be hovered as well.
        const QColor ground = heldPart() == i      ? theme.accentTint
                              : hoveredPart() == i ? theme.accentWash
                                                   : theme.card;
        isEnabled() ? canvas.fill(tile, 14, ground) : canvas.well(tile, 14);
        canvas.text(tile.adjusted(6, 0, -6, 0), part(i).name, style,
                    {.alignment = Qt::AlignCenter, .fit = TextFit::shrink});
    }
}

}  // namespace zeq

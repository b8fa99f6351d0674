#pragma once

#include "app/kit/control.h"
#include "app/kit/marks/toned_tile.h"

namespace zeq {

/// A text of two lines at most that was shrunk to fit and broken into lines of equal length.
struct FittedText {
    QStringList lines;
    /// Of the style's size.
    double scale = 1;
};
/// Kept for the next time.
const FittedText& fitText(const QString& text, const TextStyle& style, QSizeF room, double textScale);

struct ItemTile {
    QString name;
    QString price;
    ColourKey colour;
};
/// The content of a product's tile, for grids that paint theirs.
void paintItemTile(Canvas& canvas, QRectF box, const ItemTile& item);

}  // namespace zeq

#pragma once

#include <QPainter>
#include <QPixmap>

namespace zeq {

/// So much of a box's picture lies between its corners, for boxes that are larger than those.
constexpr int middleOfNine = 64;

/// The picture's length for a side of this length.
inline int pictureLength(int length, int corners) {
    return length > corners ? corners + middleOfNine : length;
}

/// Covers a box with the picture of a smaller one: the corners stay, the middle comes again and again. Copies
/// of pixels are many times as quick as a stretched picture, or as painting a shape. `painter` counts in
/// device pixels. What lies in `hidden`, counted from the corner, isn't painted.
void paintNineParts(QPainter& painter, QPointF corner, QSize size, const QPixmap& picture, QRect hidden);

}  // namespace zeq

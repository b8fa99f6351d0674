#pragma once

#include <QByteArray>
#include <QImage>

#include "app/printing/paper.h"

namespace zeq {

/// What a printer's head burns: rows from the top, eight dots a byte, the left one in the highest bit; 1 is
/// black. The width is a multiple of 8.
struct MonoBitmap {
    int width = 0;
    int height = 0;
    QByteArray bytes;

    int rowBytes() const { return width / 8; }
    bool isBlack(int x, int y) const { return bytes[y * rowBytes() + x / 8] & (0x80 >> x % 8); }
    bool operator==(const MonoBitmap&) const = default;
};

/// What is wider than `maxDots` is cut off.
MonoBitmap toMonoBitmap(const QImage& image, int maxDots);
/// The paper as its printer gets it.
MonoBitmap printedPaper(const Paper& paper);
/// Without its first columns and rows; one of each stays.
MonoBitmap cropped(const MonoBitmap& bitmap, int left, int top);

}  // namespace zeq

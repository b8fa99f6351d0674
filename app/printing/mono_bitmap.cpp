/*
 * Turns pictures into the one-bit rows that a printer burns. A paper is first painted on a white
 * image of its exact size, then each dot is judged black or white. New bitmaps start all white, so
 * the code only ever sets bits, and columns added to reach a multiple of 8 stay white.
 */
#include "app/printing/mono_bitmap.h"

#include <QPainter>

#include "app/printing/paper_painter.h"

namespace zeq {

namespace {

// Paler dots stay white: a grey edge would print as a thick one.
constexpr int blackBelow = 160;

// Weighs the colours by how bright they look; the weights add up to 1000. A grey of 150 is black,
// one of 170 white. Dots less than half opaque count as bare paper.
bool isBlackDot(QRgb dot) {
    return qAlpha(dot) >= 128 && (299 * qRed(dot) + 587 * qGreen(dot) + 114 * qBlue(dot)) / 1000 < blackBelow;
}

MonoBitmap emptyBitmap(int width, int height) {
    const int padded = (width + 7) / 8 * 8;
    return {padded, height, QByteArray(qsizetype(padded) / 8 * height, '\0')};
}

}  // namespace

MonoBitmap toMonoBitmap(const QImage& image, int maxDots) {
    const int width = std::min(maxDots, image.width());
    MonoBitmap bitmap = emptyBitmap(width, image.height());
    const QImage dots =
        image.format() == QImage::Format_RGB32 ? image : image.convertToFormat(QImage::Format_ARGB32);
    char* bytes = bitmap.bytes.data();
    for (int y = 0; y < image.height(); ++y, bytes += bitmap.rowBytes()) {
        const auto* row = reinterpret_cast<const QRgb*>(dots.constScanLine(y));
        for (int x = 0; x < width; ++x) {
            // Plain white is skipped first, as most of a paper is. Dot 10 is bit 0x20 of byte 1.
            if (row[x] != 0xffffffff && isBlackDot(row[x])) bytes[x / 8] |= char(0x80 >> x % 8);
        }
    }
    return bitmap;
}

MonoBitmap printedPaper(const Paper& paper) {
    const QSize size = paperSize(paper);
    QImage image(size, QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    paintPaper(painter, paper);
    painter.end();
    return toMonoBitmap(image, size.width());
}

MonoBitmap cropped(const MonoBitmap& bitmap, int left, int top) {
    // The clamp leaves at least one column and row, and 0 for an empty bitmap, which then comes
    // back as it is.
    left = std::clamp(left, 0, std::max(0, bitmap.width - 1));
    top = std::clamp(top, 0, std::max(0, bitmap.height - 1));
    if (left == 0 && top == 0) return bitmap;
    MonoBitmap rest = emptyBitmap(bitmap.width - left, bitmap.height - top);
    for (int y = 0; y < rest.height; ++y) {
        char* row = rest.bytes.data() + y * rest.rowBytes();
        for (int x = 0; x < bitmap.width - left; ++x) {
            if (bitmap.isBlack(x + left, y + top)) row[x / 8] |= char(0x80 >> x % 8);
        }
    }
    return rest;
}

}  // namespace zeq

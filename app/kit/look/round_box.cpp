/*
 * Paints rounded boxes, filled or as a line, from small cached pictures. paintRoundBox finds where
 * the box falls among the device pixels, puts what shapes the picture into a key, and has the
 * picture for that key laid over the box in nine parts. Places between pixels are part of the key
 * in 64ths, so boxes that sit alike share a picture. Nothing locks the cache, so painting has to
 * stay on one thread.
 */
#include "app/kit/look/round_box.h"

#include <QCache>
#include <cmath>

#include "app/kit/look/nine_parts.h"

namespace zeq {

namespace {

/// Qt places the edges of shapes in steps of a 64th of a pixel.
constexpr int steps = 64;

/// Where a box begins and ends between whole pixels, in one direction.
struct Extent {
    // From 10.25 to 20.5 gives start 656 and end 1312, which touches the pixels from 10 up to 21:
    // length is 11, before 16 steps and behind 32.
    Extent(double from, double to)
        : start(qRound64(from * steps)),
          end(qRound64(to * steps)),
          first(int(std::floor(double(start) / steps))),
          last(int(std::ceil(double(end) / steps))) {}

    int length() const { return last - first; }
    int before() const { return int(start - qint64(first) * steps); }
    int behind() const { return int(qint64(last) * steps - end); }

    qint64 start, end;
    int first, last;
};

struct BoxKey {
    QRgb colour;
    /// The picture's, in pixels.
    int width, height;
    /// The rest in steps.
    int radius, line, left, top, right, bottom;
    bool operator==(const BoxKey&) const = default;
};

size_t qHash(const BoxKey& key, size_t seed) {
    return qHashMulti(seed, key.colour, key.width, key.height, key.radius, key.line, key.left, key.top,
                      key.right, key.bottom);
}

QPixmap pictureOf(const BoxKey& key) {
    const auto pixels = [](int length) { return double(length) / steps; };
    QImage picture(key.width, key.height, QImage::Format_ARGB32_Premultiplied);
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    const QRectF box(QPointF(pixels(key.left), pixels(key.top)),
                     QPointF(key.width - pixels(key.right), key.height - pixels(key.bottom)));
    const double line = pixels(key.line), radius = pixels(key.radius);
    if (key.line) {
        painter.setPen(QPen(QColor::fromRgba(key.colour), line));
        painter.drawRoundedRect(box.adjusted(line / 2, line / 2, -line / 2, -line / 2),
                                std::max(0.0, radius - line / 2), std::max(0.0, radius - line / 2));
    } else {
        painter.setPen(Qt::NoPen);
        painter.setBrush(QColor::fromRgba(key.colour));
        painter.drawRoundedRect(box, radius, radius);
    }
    painter.end();
    return QPixmap::fromImage(std::move(picture));
}

QPixmap keptPicture(const BoxKey& key) {
    // Kilobytes.
    static QCache<BoxKey, QPixmap> pictures(8'000);
    if (const QPixmap* kept = pictures.object(key)) return *kept;
    // One that is larger than all room isn't kept.
    const QPixmap made = pictureOf(key);
    // The cache owns this copy and may delete it at once, hence the return of `made`. At four
    // bytes a pixel, 256 pixels are a kilobyte: 64 by 64 costs 17.
    pictures.insert(key, new QPixmap(made), 1 + key.width * key.height / 256);
    return made;
}

}  // namespace

bool paintRoundBox(QPainter& painter, double density, QRectF box, double radius, QColor colour,
                   double width) {
    const QTransform& device = painter.deviceTransform();
    // Refuses before anything is painted or changed, so the caller can still draw the box in
    // another way.
    if (device.type() > QTransform::TxScale || std::abs(device.m11() - density) > 1e-6 ||
        std::abs(device.m22() - density) > 1e-6)
        return false;
    if (box.isEmpty() || colour.alpha() == 0) return true;
    const QPointF origin(device.dx(), device.dy());
    const Extent across(origin.x() + box.left() * density, origin.x() + box.right() * density);
    const Extent down(origin.y() + box.top() * density, origin.y() + box.bottom() * density);
    // What begins to grow is thinner than the smallest step.
    if (across.length() == 0 || down.length() == 0) return true;
    const double round = std::min({radius, box.width() / 2, box.height() / 2}) * density;
    // Both ends together: a radius of 12 pixels gives 26, so 13 at each end. The extra pixel makes
    // up for a box that starts inside a pixel.
    const int corners = 2 * int(std::ceil(std::max(round, width * density)) + 1);
    const BoxKey key{.colour = colour.rgba(),
                     .width = pictureLength(across.length(), corners),
                     .height = pictureLength(down.length(), corners),
                     .radius = qRound(round * steps),
                     .line = qRound(width * density * steps),
                     .left = across.before(),
                     .top = down.before(),
                     .right = across.behind(),
                     .bottom = down.behind()};
    const QTransform before = painter.worldTransform();
    painter.scale(1 / density, 1 / density);
    // The scaling above leaves the painter's offset as it is. Taking it off here puts the picture
    // on whole device pixels.
    const QPointF corner = QPointF(across.first, down.first) - origin;
    const QSize size(across.length(), down.length());
    QRect inside;
    // The middle of a line is empty, and that of an opaque fill is a plain rectangle, painted
    // below. A translucent fill leaves `inside` empty and takes its middle from the picture.
    if ((width > 0 || colour.alpha() == 255) && std::min(size.width(), size.height()) > corners)
        inside = QRect(QPoint(), size).adjusted(corners / 2, corners / 2, -corners / 2, -corners / 2);
    paintNineParts(painter, corner, size, keptPicture(key), inside);
    if (width <= 0 && !inside.isEmpty()) painter.fillRect(QRectF(inside).translated(corner), colour);
    painter.setWorldTransform(before);
    return true;
}

}  // namespace zeq

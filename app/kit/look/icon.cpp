/*
 * Paints an icon by filling its shapes with one colour. The path data of an icon is parsed when it
 * is first painted and kept for later calls, so repeated painting only scales and fills.
 */
#include "app/kit/look/icon.h"

#include <QPainter>

#include "app/kit/look/path_data.h"

// Indexed by the value of KitIconName, so its order must be that of the enum.
extern const char* const zeqIconPaths[];

namespace zeq {

namespace {

std::vector<QPainterPath> readShapes(QByteArrayView data) {
    std::vector<QPainterPath> shapes;
    const auto parts = data.toByteArray().split('|');
    for (const QByteArray& part : parts) {
        // Shapes are parted by '|', and a leading 'e' asks for the odd-even rule: "eM0 0h4v4z|M6
        // 6h2v2z" gives two shapes, the first of them odd-even.
        const bool evenOdd = part.startsWith('e');
        QPainterPath path = pathFromData(part.mid(evenOdd ? 1 : 0));
        path.setFillRule(evenOdd ? Qt::OddEvenFill : Qt::WindingFill);
        shapes.push_back(std::move(path));
    }
    return shapes;
}

const std::vector<QPainterPath>& shapesOf(KitIconName icon) {
    static std::map<KitIconName, std::vector<QPainterPath>> all;
    auto& shapes = all[icon];
    if (shapes.empty()) shapes = readShapes(zeqIconPaths[static_cast<size_t>(icon)]);
    return shapes;
}

}  // namespace

void paintIcon(QPainter& painter, KitIconName icon, QRectF box, QColor colour) {
    const double size = std::min(box.width(), box.height());
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.translate(box.center() - QPointF(size, size) / 2);
    // The drawings count in a square of 16. A box of 24 by 32 gives a size of 24 and a scale of
    // 1.5, starting 4 below the box's top.
    painter.scale(size / 16, size / 16);
    for (const QPainterPath& shape : shapesOf(icon))
        painter.fillPath(shape, colour);
    painter.restore();
}

}  // namespace zeq

#include "app/kit/look/icon.h"

#include <QPainter>

#include "app/kit/look/path_data.h"

extern const char* const zeqIconPaths[];

namespace zeq {

namespace {

std::vector<QPainterPath> struckOut(std::vector<QPainterPath> shapes) {
    QPainterPath line;
    line.moveTo(1.5, 1.5);
    line.lineTo(14.5, 14.5);
    QPainterPathStroker gap;
    gap.setWidth(3);
    const QPainterPath cut = gap.createStroke(line);
    for (QPainterPath& shape : shapes)
        shape = shape.subtracted(cut);
    gap.setWidth(1);
    gap.setCapStyle(Qt::RoundCap);
    shapes.push_back(gap.createStroke(line));
    return shapes;
}

std::vector<QPainterPath> readShapes(QByteArrayView data) {
    const bool isStruckOut = data.startsWith('/');
    if (isStruckOut) data = data.sliced(1);
    std::vector<QPainterPath> shapes;
    const auto parts = data.toByteArray().split('|');
    for (const QByteArray& part : parts) {
        const bool evenOdd = part.startsWith('e');
        QPainterPath path = pathFromData(part.mid(evenOdd ? 1 : 0));
        path.setFillRule(evenOdd ? Qt::OddEvenFill : Qt::WindingFill);
        shapes.push_back(std::move(path));
    }
    return isStruckOut ? struckOut(std::move(shapes)) : shapes;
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
    painter.scale(size / 16, size / 16);
    for (const QPainterPath& shape : shapesOf(icon))
        painter.fillPath(shape, colour);
    painter.restore();
}

}  // namespace zeq

/*
 * Draws a street map tile of 256 by 256 pixels as a PNG from the numbers in the path alone, so
 * that a path gives the same picture each time.
 */
#include "tests/shop/map_tiles.h"

#include <QBuffer>
#include <QImage>
#include <QPainter>
#include <QRegularExpression>

namespace zeq::shop {

std::optional<HttpReply> mapTile(const HttpRequest& request) {
    static const QRegularExpression form(QStringLiteral("^/map/(\\d+)/(\\d+)/(\\d+)\\.png$"));
    const auto match = form.match(request.path);
    if (!match.hasMatch()) return {};
    const int x = match.captured(2).toInt(), y = match.captured(3).toInt();
    QImage picture(256, 256, QImage::Format_RGB32);
    picture.fill(QColor(242, 239, 233));
    QPainter painter(&picture);
    // Blocks of houses between streets, a park here and there.
    for (int block = 0; block < 4; ++block) {
        const QRect box(12 + block % 2 * 128, 12 + block / 2 * 128, 104, 104);
        // The four sums of a tile follow one another, so at most one of them divides by 9: at x 0
        // and y 0 block 0 is the park.
        const bool isPark = (x * 7 + y * 13 + block) % 9 == 0;
        painter.fillRect(box, isPark ? QColor(200, 226, 190) : QColor(226, 219, 208));
    }
    painter.setPen(QPen(Qt::white, 10));
    painter.drawLine(0, 128, 256, 128);
    painter.drawLine(128, 0, 128, 256);
    painter.end();
    QBuffer png;
    picture.save(&png, "PNG");
    return HttpReply{.body = png.data(), .headers = {{"Content-Type", "image/png"}}};
}

}  // namespace zeq::shop

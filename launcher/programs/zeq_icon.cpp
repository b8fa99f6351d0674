// Draws the icon that the programs have in Windows: zeq-icon cmake/windows/zeq.ico
#include <QBuffer>
#include <QFile>
#include <QGuiApplication>
#include <QImage>
#include <QPainter>
#include <QtEndian>

#include "launcher/card/card_painter.h"

namespace {

QByteArray picture(int size) {
    QImage image(size, size, QImage::Format_ARGB32);
    image.fill(Qt::transparent);
    {
        // The painter has to end before the image is saved, hence the block around it.
        QPainter painter(&image);
        painter.setRenderHint(QPainter::Antialiasing);
        zeq::cardwin::drawLogo(painter, image.rect());
    }
    QByteArray bytes;
    QBuffer buffer(&bytes);
    buffer.open(QIODevice::WriteOnly);
    image.save(&buffer, "PNG");
    return bytes;
}

// The type sets the width: number<quint16>(1) gives the bytes 01 00, in the little-endian order
// that the ICO format asks for.
template <class Number>
QByteArray number(Number value) {
    QByteArray bytes(sizeof value, '\0');
    qToLittleEndian(value, bytes.data());
    return bytes;
}

}  // namespace

int main(int argc, char** argv) {
    const QGuiApplication application(argc, argv);
    const int sizes[] = {16, 20, 24, 32, 40, 48, 64, 256};
    // With eight sizes the first picture begins at 6 + 16 * 8 = 134. Later offsets add the bytes
    // collected so far.
    constexpr int headSize = 6, entrySize = 16;
    // A reserved zero, type 1 for an icon, and the number of pictures.
    QByteArray head = number<quint16>(0) + number<quint16>(1) + number<quint16>(quint16(std::size(sizes)));
    QByteArray pictures;
    for (const int size : sizes) {
        const QByteArray bytes = picture(size);
        // Its width and height; 0 stands for 256.
        head += QByteArray(2, char(size)) + number<quint16>(0) + number<quint16>(1) + number<quint16>(32) +
                number(quint32(bytes.size())) +
                number(quint32(headSize + entrySize * std::size(sizes) + pictures.size()));
        // Appended after the entry is made, since the entry's offset is the length before this
        // picture.
        pictures += bytes;
    }
    // value(1) tolerates an absent argument; opening then fails and the exit code is 1.
    QFile file(application.arguments().value(1));
    const QByteArray icon = head + pictures;
    return file.open(QIODevice::WriteOnly) && file.write(icon) == icon.size() ? 0 : 1;
}

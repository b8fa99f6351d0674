/*
 * Turns black and white pictures into the bytes that printers take. Receipts go out as ESC/POS in
 * bands, followed by feed and cut; labels go out as one TSPL program with size, gap, shift,
 * picture and number of copies.
 */
#include "app/printing/printer_bytes.h"

namespace zeq {

namespace {

// Printers with little memory lose the rest of a taller picture.
constexpr int bandRows = 256;
constexpr int widestRowBytes = 72;
constexpr int labelDotsPerMillimetre = 8;

// Low byte first, as ESC/POS wants it: 576 becomes 0x40 0x02.
void appendShort(QByteArray& bytes, int value) {
    bytes += char(value & 0xff);
    bytes += char(value >> 8);
}

// From half millimetres, halves away from zero.
int labelDots(int halves) {
    // Multiplied before it is divided, so half millimetres survive: 3 halves give 12 dots, and -3
    // give -12.
    return halves * labelDotsPerMillimetre / 2;
}

// TSPL prints the clear bits and ESC/POS the set ones, so a label needs the picture flipped.
QByteArray inverted(QByteArray bytes) {
    for (char& byte : bytes)
        byte = char(~byte);
    return bytes;
}

}  // namespace

QByteArray escPosBytes(const MonoBitmap& bitmap) {
    QByteArray bytes("\x1b@");
    bytes.reserve(bitmap.bytes.size() + 64);
    // A picture of 600 rows goes out as bands of 256, 256 and 88, each with its own header.
    for (int top = 0; top < bitmap.height; top += bandRows) {
        const int rows = std::min(bandRows, bitmap.height - top);
        // The length is given because the command ends in a zero byte, which would otherwise be
        // taken for the end of the string.
        bytes.append("\x1dv0\0", 4);
        appendShort(bytes, bitmap.rowBytes());
        appendShort(bytes, rows);
        bytes.append(bitmap.bytes.constData() + top * bitmap.rowBytes(), rows * bitmap.rowBytes());
    }
    bytes += "\x1b\x64\x04";
    bytes.append("\x1dVB\0", 4);
    return bytes;
}

QByteArray restOfPicture() {
    return QByteArray(bandRows * widestRowBytes, '\0');
}

QByteArray drawerPulse() {
    return QByteArray("\x1bp\0\x19\xfa", 5);
}

QByteArray tsplBytes(const PrinterConfig& printer, const MonoBitmap& bitmap, qint64 copies) {
    const int x = labelDots(printer.offsetX);
    const int y = labelDots(printer.offsetY);
    // The printer knows no negative place: what lies beyond the label's edge is cut off here.
    const MonoBitmap picture = cropped(bitmap, std::max(0, -x), std::max(0, -y));
    const auto number = [](qint64 value) { return QByteArray::number(value); };
    return "SIZE " + number(widthOf(printer.label)) + " mm," + number(heightOf(printer.label)) + " mm\r\n" +
           "GAP " + number(printer.gap) + " mm,0 mm\r\n" + "DIRECTION 1\r\n" + "REFERENCE " +
           number(std::max(0, x)) + "," + number(std::max(0, y)) + "\r\n" + "CLS\r\n" + "BITMAP 0,0," +
           number(picture.rowBytes()) + "," + number(picture.height) + ",0," + inverted(picture.bytes) +
           "\r\n" + "PRINT " + number(copies) + ",1\r\n";
}

}  // namespace zeq

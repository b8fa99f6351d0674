/*
 * Pins down the bytes that go to printers: first how an image becomes black and white dots, then
 * how those dots are wrapped in ESC/POS for receipts and in TSPL for labels. Expected bytes are
 * written out in full where they are short, and reckoned from the picture's size where they
 * aren't. The two languages mean opposite things by a set bit, so the same black bitmap goes out
 * as ff to one and as 00 to the other.
 */
#include "app/printing/printer_bytes.h"

#include <gtest/gtest.h>

#include "tests/printing/papers.h"

using namespace zeq;

namespace {

// The width has to be a multiple of 8, or the bytes would be too few for the rows.
MonoBitmap blackBitmap(int width, int height) {
    return {width, height, QByteArray(width / 8 * height, '\xff')};
}

QImage onePixel(QColor colour) {
    QImage image(1, 1, QImage::Format_ARGB32);
    image.fill(colour);
    return image;
}

}  // namespace

TEST(MonoBitmap, BlackIsWhatAPrinterShouldBurn) {
    // Grey burns below 160. Opacity is a rule of its own: black at 127 of 255 would come to grey
    // 128 on white paper and burn, yet it has to stay white, and from 128 on it is black.
    struct {
        QColor colour;
        char byte;
    } const cases[] = {{QColor(160, 160, 160), 0},
                       {QColor(159, 159, 159), '\x80'},
                       {QColor(0, 0, 0, 127), 0},
                       {QColor(0, 0, 0, 128), '\x80'},
                       {QColor(0, 0, 0, 0), 0}};
    for (const auto& one : cases)
        EXPECT_EQ(toMonoBitmap(onePixel(one.colour), 8).bytes, QByteArray(1, one.byte)) << one.colour.rgba();
}

TEST(MonoBitmap, RowsArePaddedAndCut) {
    QImage image(577, 2, QImage::Format_RGB32);
    image.fill(Qt::black);
    EXPECT_EQ(toMonoBitmap(image, 576), blackBitmap(576, 2));
    // 100 dots are 12 full bytes and 4 dots more, so the row grows to 104 and its last byte is f0,
    // with the padding white.
    const MonoBitmap narrow = toMonoBitmap(image.copy(0, 0, 100, 1), 576);
    EXPECT_EQ(narrow.width, 104);
    EXPECT_EQ(narrow.bytes, QByteArray(12, '\xff') + '\xf0');
}

TEST(EscPos, APictureGoesOutInBands) {
    // 16 dots by 2 rows, all black: init, one band, feed, cut.
    EXPECT_EQ(escPosBytes(blackBitmap(16, 2)).toHex(' '),
              "1b 40 1d 76 30 00 02 00 02 00 ff ff ff ff 1b 64 04 1d 56 42 00");
    const QByteArray bytes = escPosBytes(blackBitmap(576, 1000));
    // A band has a head of 8 bytes and at most 256 rows of 72. 1000 rows make three full bands and
    // one of 232, which is e8; sizes go low byte first, so 256 reads 00 01.
    const qsizetype band = 8 + 72 * 256;
    for (int i = 0; i < 3; ++i)
        EXPECT_EQ(bytes.mid(2 + i * band, 8).toHex(' '), "1d 76 30 00 48 00 00 01");
    EXPECT_EQ(bytes.mid(2 + 3 * band, 8).toHex(' '), "1d 76 30 00 48 00 e8 00");
    // Two bytes of start, four heads, the dots, then three bytes of feed and four of cut.
    EXPECT_EQ(bytes.size(), 2 + 4 * 8 + 72 * 1000 + 7);
}

TEST(EscPos, TheDrawerOpensWithFiveBytes) {
    // The played printer takes exactly five bytes for this command: with fewer it would go on
    // waiting and swallow what follows.
    EXPECT_EQ(drawerPulse().toHex(' '), "1b 70 00 19 fa");
}

TEST(Tspl, ALabelIsItsCommandsAndItsInvertedPicture) {
    const PrinterConfig printer{.role = PrinterRole::label};
    EXPECT_EQ(
        tsplBytes(printer, blackBitmap(400, 240), 3),
        "SIZE 50 mm,30 mm\r\nGAP 2 mm,0 mm\r\nDIRECTION 1\r\nREFERENCE 0,0\r\nCLS\r\nBITMAP 0,0,50,240,0," +
            QByteArray(12000, '\0') + "\r\nPRINT 3,1\r\n");
}

TEST(Tspl, OffsetsMoveOrCut) {
    // A step is half a millimetre, 4 dots. To the right or down the reference point moves; it
    // can't go below 0, so to the left or up the picture is cut instead. -3 takes 12 of 400
    // columns, and the 388 that are left need 48.5 bytes, sent as 49.
    struct {
        int x, y;
        QByteArray reference, bitmap;
    } const cases[] = {{1, 0, "REFERENCE 4,0\r\n", "BITMAP 0,0,50,240,0,"},
                       {-3, 0, "REFERENCE 0,0\r\n", "BITMAP 0,0,49,240,0,"},
                       {0, -1, "REFERENCE 0,0\r\n", "BITMAP 0,0,50,236,0,"},
                       {10, 10, "REFERENCE 40,40\r\n", "BITMAP 0,0,50,240,0,"}};
    for (const auto& one : cases) {
        const PrinterConfig printer{.role = PrinterRole::label, .offsetX = one.x, .offsetY = one.y};
        const QByteArray bytes = tsplBytes(printer, blackBitmap(400, 240), 1);
        EXPECT_TRUE(bytes.contains(one.reference + "CLS\r\n" + one.bitmap)) << one.x << ' ' << one.y;
    }
}

TEST(Tspl, CuttingMovesEveryDot) {
    // The cut isn't a multiple of 8, so dots have to cross from byte to byte: the one at column 11
    // moves to column 8, still the second byte but now its first bit. The 13 columns that remain
    // are padded to 16.
    MonoBitmap bitmap{16, 2, QByteArray::fromHex("00000810")};
    // The dot at column 4 of the second row stands at column 1 after three columns and a row are gone.
    const MonoBitmap rest = cropped(bitmap, 3, 1);
    EXPECT_EQ(rest.width, 16);
    EXPECT_EQ(rest.bytes.toHex(), "4080");
}

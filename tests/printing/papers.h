/*
 * Helps the printing tests to look at a paper and to make up sales. A Paper is read as lines of
 * text straight from its blocks, or drawn to dots, turned into an image and given to a scanner or
 * saved. For receipts, soldLine makes the lines, soldSheet sums them into a sheet, and filingOf
 * builds the tax filing from that same sheet, so it has to come last. The functions are inline
 * because several test programs' sources include them.
 */
#pragma once

#include <QPainter>
#include <QProcess>
#include <QTemporaryDir>

#include "app/core/device_file.h"
#include "app/core/text.h"
#include "app/printing/mono_bitmap.h"
#include "app/printing/receipt_data.h"

namespace zeq {

/// What can be read on a paper, a line for each block; the cells of a row are parted by " | ".
inline QStringList linesOf(const std::vector<PaperBlock>& blocks) {
    QStringList lines;
    for (const PaperBlock& block : blocks) {
        QStringList cells;
        for (const PaperCell& cell : block.content) {
            // Empty cells are left out together with their separator, so a test can't tell from
            // the line that there was one.
            if (!cell.text.text.isEmpty()) cells << cell.text.text;
        }
        if (!cells.isEmpty()) lines << cells.join(u" | "_s);
        if (!block.code.isEmpty()) lines << u"code "_s + block.code;
        // A block's own text comes first, then its code, then the blocks within it, to whatever
        // depth.
        lines << linesOf(block.inner);
    }
    return lines;
}
inline QStringList linesOf(const Paper& paper) {
    return linesOf(paper.blocks);
}

/// To look at.
inline QImage imageOf(const MonoBitmap& bitmap) {
    QImage image(bitmap.width, bitmap.height, QImage::Format_Grayscale8);
    for (int y = 0; y < bitmap.height; ++y) {
        for (int x = 0; x < bitmap.width; ++x)
            image.scanLine(y)[x] = bitmap.isBlack(x, y) ? 0 : 255;
    }
    return image;
}

/// The codes that a program which isn't ours reads from the printed dots.
inline QString scannedFrom(const MonoBitmap& bitmap) {
    const QTemporaryDir folder;
    const QString file = folder.filePath(u"paper.png"_s);
    // Scanners want white around what they read.
    QImage framed(bitmap.width + 80, bitmap.height + 80, QImage::Format_RGB32);
    framed.fill(Qt::white);
    // The painter is a temporary that ends with this statement. It has to be gone before the image
    // is saved, or the drawing might not be finished. The 40 dots on each side are the white
    // frame.
    QPainter(&framed).drawImage(40, 40, imageOf(bitmap));
    framed.save(file);
    QProcess scanner;
    // Needs zbarimg on the machine. If it can't be started the answer is empty, and a test that
    // expects a code fails. Several codes would come as one line each.
    scanner.start(u"zbarimg"_s, {u"-q"_s, u"--raw"_s, file});
    scanner.waitForFinished();
    return QString::fromUtf8(scanner.readAllStandardOutput()).trimmed();
}

/// Keeps the paper as a picture where ZEQ_PICTURES names a folder: to look at.
inline void keepPicture(const QString& name, const Paper& paper) {
    const QString folder = qEnvironmentVariable("ZEQ_PICTURES");
    // Drawn only when a folder is named, so ordinary runs save the time. The folder has to exist,
    // as saving doesn't create it, and a failed save goes unnoticed.
    if (!folder.isEmpty()) imageOf(printedPaper(paper)).save(folder + u'/' + name + u".png"_s);
}

// The quantity is in thousandths, so the default of 1000 is one piece; 4500 ₮ at 1500 comes to
// 6750 ₮. There is no discount: amount and payable are the same.
inline SaleLineTotals soldLine(const QString& id, const QString& name, qint64 price, qint64 quantity = 1000,
                               bool taxed = true) {
    SaleLineTotals line{.line = {.product = {.id = id, .name = name, .price = Tugriks(price)}}};
    line.line.quantity = Thousandths(quantity);
    // Any category marks the line as taxed for filingOf, which only asks whether the list is
    // empty.
    if (taxed) line.line.product.taxCategoryIds = {u"vat"_s};
    line.amount = line.payable = *priceOf(Tugriks(price), Thousandths(quantity));
    return line;
}

/// A sale of these lines, paid in cash with 20 000 ₮.
inline ReceiptSheet soldSheet(std::vector<SaleLineTotals> lines) {
    ReceiptSheet sheet{.headerName = u"Төв салбар"_s,
                       .shopName = u"Номин"_s,
                       .address = u"Энхтайваны өргөн чөлөө 5, Сүхбаатар дүүрэг"_s,
                       .phone = u"7700-1234"_s,
                       .merchantTin = u"12345678901"_s};
    LocalReceipt& receipt = sheet.receipt;
    receipt.id = u"sale"_s;
    receipt.number = u"0042"_s;
    receipt.completedAt = *parseIso(u"2026-03-14T04:05:06Z"_s);
    receipt.totals.lines = std::move(lines);
    // Runs over the lines in the receipt, since the argument has been moved from.
    for (const SaleLineTotals& line : receipt.totals.lines) {
        receipt.totals.itemsTotal += line.amount;
        receipt.totals.due += line.payable;
    }
    receipt.totals.taxes = {
        {{.code = u"VAT"_s, .name = u"НӨАТ"_s}, Hundredths(receipt.totals.due.value * 100 / 11)}};
    receipt.payments = {
        {.methodName = u"Бэлэн мөнгө"_s, .amount = receipt.totals.due, .received = Tugriks(20000)}};
    return sheet;
}

// Only taxed lines go into the filing, and the tax is taken from their sum after the loop. The
// unit price is the same for each item, 1333.33 with three decimals, whatever the line cost: it
// shows how an uneven price is printed. The QR text has 4 × 40 + 6 = 166 characters.
inline FiledReceipt filingOf(const ReceiptSheet& sheet) {
    FiledReceipt filing{.merchantName = u"Номин ХХК"_s,
                        .merchantTin = u"12345678901"_s,
                        .receiptId = u"000012345678901234567890123456789"_s,
                        .date = u"2026-03-14 12:05:07"_s,
                        .qrData = u"1234567890123456789012345678901234567890"_s.repeated(4) + u"123456"_s,
                        .lottery = u"AB 12345678"_s};
    PosApiSubReceipt part;
    for (const SaleLineTotals& line : sheet.receipt.totals.lines) {
        if (line.line.product.taxCategoryIds.isEmpty()) continue;
        part.total += line.payable;
        part.items.push_back({.name = line.line.product.name,
                              .quantity = {line.line.quantity.value, 3},
                              .unitPrice = {1333330, 3},
                              .total = line.payable});
    }
    part.vat = Hundredths(part.total.value * 100 / 11);
    filing.receipt.receipts = {part};
    return filing;
}

}  // namespace zeq

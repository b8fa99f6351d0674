/*
 * Turns text into EAN-13 bars and QR modules with zint and paints them with QPainter. A barcode
 * goes through normalizeEan13 first, so that the encoder gets thirteen digits that agree. The
 * outcome is copied from zint's symbol into plain structs, and the painters need nothing else.
 * comparedCode gives the key under which ItemIndex stores codes and looks them up.
 */
#include "app/codes/codes.h"

#include <zint.h>

#include <QPainter>
#include <memory>

#include "app/core/search_text.h"

namespace zeq {

namespace {

using Symbol = std::unique_ptr<zint_symbol, decltype(&ZBarcode_Delete)>;

/// Null: the text can't be written so.
Symbol symbolOf(int symbology, const QByteArray& text, int level = -1) {
    Symbol symbol(ZBarcode_Create(), ZBarcode_Delete);
    symbol->symbology = symbology;
    symbol->input_mode = DATA_MODE;
    symbol->option_1 = level;
    const int outcome = ZBarcode_Encode(
        symbol.get(), reinterpret_cast<const unsigned char*>(text.constData()), int(text.size()));
    // Outcomes below ZINT_ERROR are warnings, with which the symbol can still be used.
    if (outcome >= ZINT_ERROR) symbol.reset();
    return symbol;
}

bool isDark(const zint_symbol& symbol, int row, int column) {
    // Eight modules share a byte, the lowest bit first: column 10 is bit 2 of byte 1.
    return symbol.encoded_data[row][column / 8] >> (column % 8) & 1;
}

bool isGuard(int module) {
    return module < 3 || (module >= 45 && module < 50) || module >= 92;
}

void fillBars(QPainter& painter, QRectF box, const Ean13Bars& bars, double left, double unit, double plain,
              const QColor& colour) {
    for (const CodeBar& bar : bars.bars) {
        painter.fillRect(QRectF(left + bar.start * unit, box.top(), bar.width * unit,
                                box.height() * (bar.guard ? 1 : plain)),
                         colour);
    }
}

}  // namespace

QString withCheckDigit(const QString& twelve) {
    // Weights 1 and 3 take turns from the left: 590123412345 gives 17 + 3 * 22 = 83, so its check
    // digit is 7. The outer % 10 makes a 0 of the 10 that a sum such as 80 leaves. Needs at least
    // twelve characters, all digits.
    int sum = 0;
    for (int i = 0; i < 12; ++i)
        sum += twelve[i].digitValue() * (i % 2 == 0 ? 1 : 3);
    return twelve + QChar(u'0' + (10 - sum % 10) % 10);
}

std::optional<QString> normalizeEan13(const QString& code) {
    QString digits;
    for (const QChar character : code) {
        if (character.isSpace()) continue;
        if (character < u'0' || character > u'9') return {};
        digits += character;
    }
    if (digits.size() != 12 && digits.size() != 13) return {};
    const QString whole = digits.size() == 12 ? u'0' + digits : digits;
    // The reading as a whole code comes first: 036000291452 is right with a 0 before it and stays
    // 0036000291452. 590123412345 isn't, so it gets its check digit, 7. Thirteen digits that
    // disagree are refused.
    if (withCheckDigit(whole.first(12)) == whole) return whole;
    return digits.size() == 12 ? std::optional(withCheckDigit(digits)) : std::nullopt;
}

QString comparedCode(const QString& code) {
    const QString text = normalizedText(code);
    // A barcode with a wrong check digit is compared by its text, so it can still be found as it
    // was written.
    return text.size() == 12 || text.size() == 13 ? normalizeEan13(text).value_or(text) : text;
}

std::optional<Ean13Bars> ean13Bars(const QString& code) {
    const auto digits = normalizeEan13(code);
    if (!digits) return {};
    const Symbol symbol = symbolOf(BARCODE_EANX, digits->toLatin1());
    if (!symbol) return {};
    Ean13Bars result{*digits, {}};
    for (int i = 0; i < Ean13Bars::modules; ++i) {
        // Each run of dark modules becomes one bar. The inner loop stops at the run's last module,
        // so dark modules 0 and 2 around a light one give two bars of width 1. Asking for the
        // guard at the start is enough, as no EAN-13 bar crosses the edge of a guard.
        if (!isDark(*symbol, 0, i)) continue;
        const int start = i;
        while (i + 1 < Ean13Bars::modules && isDark(*symbol, 0, i + 1))
            ++i;
        result.bars.push_back({start, i - start + 1, isGuard(start)});
    }
    return result;
}

QString ean13Caption(const QString& digits) {
    return digits.first(1) + u' ' + digits.sliced(1, 6) + u' ' + digits.sliced(7);
}

std::optional<QrModules> qrModules(const QString& text) {
    // Level M: a code still reads when 15 % of it are damaged.
    const Symbol symbol = symbolOf(BARCODE_QRCODE, text.toUtf8(), 2);
    // QrModules has one size for both sides, and at() counts on it.
    if (!symbol || symbol->rows != symbol->width) return {};
    QrModules modules{symbol->width, {}};
    modules.dark.reserve(static_cast<size_t>(modules.size * modules.size));
    for (int row = 0; row < modules.size; ++row) {
        for (int column = 0; column < modules.size; ++column)
            modules.dark.push_back(isDark(*symbol, row, column));
    }
    return modules;
}

void paintBars(QPainter& painter, QRectF box, const Ean13Bars& bars, const QColor& colour) {
    fillBars(painter, box, bars, box.left(), box.width() / Ean13Bars::modules, 0.9, colour);
}

void paintBarsInDots(QPainter& painter, QRectF box, const Ean13Bars& bars, int most) {
    // A box 300 wide gives 300 / 95 = 3 per module if `most` allows it. The bars take 285, and the
    // 15 left over are shared between both sides. Under 95 the unit is 0.
    const int unit = std::min(most, static_cast<int>(box.width()) / Ean13Bars::modules);
    if (unit < 1) return;
    const int left = static_cast<int>(box.left() + (box.width() - unit * Ean13Bars::modules) / 2);
    painter.setRenderHint(QPainter::Antialiasing, false);
    fillBars(painter, box, bars, left, unit, 0.86, Qt::black);
}

void paintQr(QPainter& painter, QPointF corner, const QrModules& modules, double cell) {
    const double side = (modules.size + 2 * qrQuietZone) * cell;
    painter.setRenderHint(QPainter::Antialiasing, false);
    // White goes down first, under the quiet zone too, so that the code has its contrast on any
    // ground.
    painter.fillRect(QRectF(corner, QSizeF(side, side)), Qt::white);
    for (int row = 0; row < modules.size; ++row) {
        for (int column = 0; column < modules.size; ++column) {
            if (!modules.at(row, column)) continue;
            const QPointF place((column + qrQuietZone) * cell, (row + qrQuietZone) * cell);
            painter.fillRect(QRectF(corner + place, QSizeF(cell, cell)), Qt::black);
        }
    }
}

}  // namespace zeq

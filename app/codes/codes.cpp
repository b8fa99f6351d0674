#include "app/codes/codes.h"

#include <zint.h>

#include <QPainter>
#include <memory>

#include "app/core/search_text.h"

namespace zeq {

namespace {

constexpr std::array<const char*, 10> oddCodes{"0001101", "0011001", "0010011", "0111101", "0100011",
                                               "0110001", "0101111", "0111011", "0110111", "0001011"};
// Which of the left digits are written in the even set, by the first digit.
constexpr std::array<const char*, 10> evenPlaces{"000000", "001011", "001101", "001110", "010011",
                                                 "011001", "011100", "010101", "010110", "011010"};

QByteArray inverted(QByteArray code) {
    for (char& module : code)
        module = module == '0' ? '1' : '0';
    return code;
}

QByteArray digitModules(QChar digit, bool left, bool even) {
    const QByteArray odd(oddCodes[static_cast<size_t>(digit.digitValue())]);
    if (left && !even) return odd;
    QByteArray right = inverted(odd);
    if (left) std::reverse(right.begin(), right.end());
    return right;
}

QByteArray modulesOf(const QString& digits) {
    QByteArray modules("101");
    const char* even = evenPlaces[static_cast<size_t>(digits[0].digitValue())];
    for (int i = 1; i <= 6; ++i)
        modules += digitModules(digits[i], true, even[i - 1] == '1');
    modules += "01010";
    for (int i = 7; i <= 12; ++i)
        modules += digitModules(digits[i], false, false);
    return modules + "101";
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
    if (withCheckDigit(whole.first(12)) == whole) return whole;
    return digits.size() == 12 ? std::optional(withCheckDigit(digits)) : std::nullopt;
}

QString comparedCode(const QString& code) {
    const QString text = normalizedText(code);
    return text.size() == 12 || text.size() == 13 ? normalizeEan13(text).value_or(text) : text;
}

std::optional<Ean13Bars> ean13Bars(const QString& code) {
    const auto digits = normalizeEan13(code);
    if (!digits) return {};
    Ean13Bars result{*digits, {}};
    const QByteArray modules = modulesOf(*digits);
    for (int i = 0; i < modules.size(); ++i) {
        if (modules[i] == '0') continue;
        const int start = i;
        while (i + 1 < modules.size() && modules[i + 1] == '1')
            ++i;
        result.bars.push_back({start, i - start + 1, isGuard(start)});
    }
    return result;
}

QString ean13Caption(const QString& digits) {
    return digits.first(1) + u' ' + digits.sliced(1, 6) + u' ' + digits.sliced(7);
}

std::optional<QrModules> qrModules(const QString& text) {
    const std::unique_ptr<zint_symbol, decltype(&ZBarcode_Delete)> symbol(ZBarcode_Create(), ZBarcode_Delete);
    symbol->symbology = BARCODE_QRCODE;
    symbol->input_mode = DATA_MODE;
    // Level M: a code still reads when 15 % of it are damaged.
    symbol->option_1 = 2;
    const QByteArray bytes = text.toUtf8();
    const int outcome =
        ZBarcode_Encode(symbol.get(), reinterpret_cast<const unsigned char*>(bytes.constData()),
                        static_cast<int>(bytes.size()));
    if (outcome >= ZINT_ERROR || symbol->rows != symbol->width) return {};
    QrModules modules{symbol->width, {}};
    modules.dark.reserve(static_cast<size_t>(modules.size * modules.size));
    for (int row = 0; row < modules.size; ++row) {
        for (int column = 0; column < modules.size; ++column) {
            modules.dark.push_back(symbol->encoded_data[row][column / 8] >> (column % 8) & 1);
        }
    }
    return modules;
}

void paintBars(QPainter& painter, QRectF box, const Ean13Bars& bars, const QColor& colour) {
    fillBars(painter, box, bars, box.left(), box.width() / Ean13Bars::modules, 0.9, colour);
}

void paintBarsInDots(QPainter& painter, QRectF box, const Ean13Bars& bars, int most) {
    const int unit = std::min(most, static_cast<int>(box.width()) / Ean13Bars::modules);
    if (unit < 1) return;
    const int left = static_cast<int>(box.left() + (box.width() - unit * Ean13Bars::modules) / 2);
    painter.setRenderHint(QPainter::Antialiasing, false);
    fillBars(painter, box, bars, left, unit, 0.86, Qt::black);
}

void paintQr(QPainter& painter, QPointF corner, const QrModules& modules, double cell) {
    const double side = (modules.size + 2 * qrQuietZone) * cell;
    painter.setRenderHint(QPainter::Antialiasing, false);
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

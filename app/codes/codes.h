#pragma once

#include <QRectF>
#include <QString>
#include <optional>
#include <vector>

class QPainter;
class QColor;

namespace zeq {

/// Twelve digits and their check digit.
QString withCheckDigit(const QString& twelve);
/// Thirteen digits with a correct check digit. Blanks are dropped. Twelve digits are a whole American code,
/// which has a 0 before it here, or get their check digit.
std::optional<QString> normalizeEan13(const QString& code);

/// Codes are one where this is one: a barcode in its thirteen digits, others without the blanks around them,
/// in small letters.
QString comparedCode(const QString& code);

struct CodeBar {
    int start = 0;
    int width = 0;
    /// Longer than the others.
    bool guard = false;
};
struct Ean13Bars {
    static constexpr int modules = 95;
    QString digits;
    std::vector<CodeBar> bars;
};
/// None: not such a code.
std::optional<Ean13Bars> ean13Bars(const QString& code);
/// "5 901234 123457": how the digits stand below the bars.
QString ean13Caption(const QString& digits);

/// A square of dark and light modules.
struct QrModules {
    int size = 0;
    std::vector<bool> dark;
    bool at(int row, int column) const { return dark[static_cast<size_t>(row * size + column)]; }
};
/// None: the text is too long for any QR code.
std::optional<QrModules> qrModules(const QString& text);

/// Fills the box, whatever a module's width becomes: for screens.
void paintBars(QPainter& painter, QRectF box, const Ean13Bars& bars, const QColor& colour);
/// With modules of whole dots, `most` at most, in the middle of the box: for printers. Nothing when they
/// don't fit.
void paintBarsInDots(QPainter& painter, QRectF box, const Ean13Bars& bars, int most);

/// The free edge around a QR code, in modules.
inline constexpr int qrQuietZone = 4;
/// Black on white, with its quiet zone; `cell` is a module's side.
void paintQr(QPainter& painter, QPointF corner, const QrModules& modules, double cell);

}  // namespace zeq

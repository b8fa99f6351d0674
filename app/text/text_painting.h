#pragma once

#include <QRectF>
#include <QString>
#include <QStringList>

#include "app/text/text_style.h"

class QPainter;
class QFont;

namespace zeq {

/// What happens to a text that is wider than its place.
enum class TextFit { ellipsis, shrink, fade, overflow };

struct TextPlace {
    Qt::Alignment alignment = Qt::AlignLeft | Qt::AlignVCenter;
    /// 0: as many as it needs.
    int lines = 1;
    TextFit fit = TextFit::ellipsis;
};

/// The one text routine. Widths are units and grow with `textScale`; the painter's own scale is the window's.
void paintText(QPainter& painter, QRectF box, const QString& text, const TextStyle& style,
               TextPlace place = {}, double textScale = 1);

/// The exact width of a text on one line; kept for the next time.
double textWidth(const QString& text, const TextStyle& style, double textScale = 1);
/// The sum of the characters' widths: good to a few hundredths and quick over thousands of rows.
double estimatedTextWidth(const QString& text, const TextStyle& style, double textScale = 1);
double lineHeight(const TextStyle& style, double textScale = 1);

/// The lines that a text takes in this width; the last one ends in "…" when there would be more than `lines`.
QStringList wrappedText(const QString& text, const TextStyle& style, double width, int lines = 0,
                        double textScale = 1);
double textHeight(const QString& text, const TextStyle& style, double width, int lines = 0,
                  double textScale = 1);

/// The font of a style for Qt's own text inputs, in whole pixels.
QFont fontOf(const TextStyle& style, double pixelsPerUnit);

}  // namespace zeq

#pragma once

#include <QColor>
#include <QRectF>
#include <QString>
#include <functional>

class QPainter;

namespace zeq {

/// How a text came out, for tests that judge whole pages.
struct PaintedText {
    QString text;
    /// Ends in "…" or fades away.
    bool isCut = false;
    /// Of its letters, in the painter's units, as is the place where they stand.
    double size = 0;
    QRectF ink = {};
    QColor colour = {};
};

/// Told of each text that is painted; none: nobody. Painting threads need their own.
using TextWitness = std::function<void(const QPainter&, const PaintedText&)>;
void setTextWitness(TextWitness witness);

}  // namespace zeq

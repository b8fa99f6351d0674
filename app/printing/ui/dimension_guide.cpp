/*
 * Draws a line with a bar across each end and a caption beside or below it. The owner gives the
 * length, and the size wished for follows from it and from the caption's measured text.
 * wishedSize() and paint() share the same distances, so they have to change together.
 */
#include "app/printing/ui/dimension_guide.h"

#include "app/core/literals.h"

namespace zeq {

static const TextStyle guideStyle{11, TextWeight::strong, {}, 1.3, 0, true};

DimensionGuide::DimensionGuide(const QString& key, Qt::Orientation direction, double length,
                               const QString& caption, QWidget* parent)
    : Control(key, parent), direction_(direction), length_(length), caption_(caption) {
    setAccessibleName(caption);
    setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
}

void DimensionGuide::set(double length, const QString& caption) {
    length_ = length;
    caption_ = caption;
    setAccessibleName(caption);
    // The new length or caption changes the wished size; update() repaints even when the size
    // stays the same.
    updateGeometry();
    update();
}

QSizeF DimensionGuide::wishedSize() const {
    const double text = std::ceil(textWidth(caption_, guideStyle, look().textScale)) + 1;
    const double line = lineHeight(guideStyle, look().textScale);
    // The end bars take 9, then comes a gap: 9 + 4 is the 13 where paint() starts the vertical
    // caption, 9 + 2 the 11 of the horizontal one.
    return direction_ == Qt::Vertical ? QSizeF(9 + 4 + text, length_) : QSizeF(length_, 9 + 2 + line);
}

void DimensionGuide::paint(Canvas& canvas, QRectF box) {
    const QColor colour = canvas.surface().inkMuted;
    QPainter& painter = canvas.painter;
    painter.setPen(QPen(colour, 1));
    const TextStyle style = withColour(guideStyle, colour);
    if (direction_ == Qt::Vertical) {
        // 4.5 is the middle of the 9 long end bars.
        painter.drawLine(QLineF(4.5, 0, 4.5, box.height()));
        painter.drawLine(QLineF(0, 0.5, 9, 0.5));
        painter.drawLine(QLineF(0, box.height() - 0.5, 9, box.height() - 0.5));
        canvas.text(box.adjusted(13, 0, 0, 0), caption_, style, {.fit = TextFit::shrink});
        return;
    }
    painter.drawLine(QLineF(0, 4.5, box.width(), 4.5));
    painter.drawLine(QLineF(0.5, 0, 0.5, 9));
    painter.drawLine(QLineF(box.width() - 0.5, 0, box.width() - 0.5, 9));
    canvas.text(box.adjusted(0, 11, 0, 0), caption_, style,
                {.alignment = Qt::AlignCenter, .fit = TextFit::shrink});
}

}  // namespace zeq

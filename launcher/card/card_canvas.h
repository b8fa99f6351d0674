#pragma once

#include <QPainter>

namespace zeq::cardwin {

inline const QColor accentLight(0x8d7ff8), accentDeep(0x4e42a8), ink(0x26223a), inkMuted(0x6e6987),
    danger(0xd23f49);

/// Draws the card's shapes and texts. Everything is given in logical pixels; texts are set in the pixels of
/// the screen, where fonts have whole sizes only.
class Canvas {
  public:
    Canvas(QPainter& painter, qreal scale) : painter_(painter), scale_(scale) {}

    void round(const QRectF& box, qreal radius, const QBrush& fill);
    /// A soft shadow of a rounded box that lies `down` below it.
    void shadow(const QColor& colour, QRectF box, qreal radius, qreal down, qreal blur, qreal strength);
    /// One point is a dot.
    void stroke(const QPolygonF& points, const QColor& colour, qreal width);
    void fill(const QPainterPath& path, const QColor& colour);

    struct Font {
        qreal size;
        int weight;
    };
    /// On one line, centred vertically; ends in an ellipsis when it doesn't fit.
    void text(const QRectF& box, const QString& text, Font font, const QColor& colour, Qt::Alignment align);
    qreal measure(const QString& text, Font font) const;

  private:
    QFont screenFont(Font font) const;

    QPainter& painter_;
    qreal scale_;
};

}  // namespace zeq::cardwin

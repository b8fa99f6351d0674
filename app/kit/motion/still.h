#pragma once

#include <QImage>
#include <QWidget>

class QPainter;

namespace zeq {

/// What lies below a widget that fades or glides over the whole page. While it moves, a third of a second at
/// most, the page is painted once.
class Still {
  public:
    explicit Still(QWidget* above) : above_(above) {}

    /// Before the widget asks for a frame.
    void next(bool isMoving);
    /// Before the widget paints anything of its own.
    void paint(QPainter& painter, const QRegion& region);
    /// The widget got another place.
    void forget() { next(false); }

  private:
    QWidget* above_;
    QImage picture_;
    QPointF corner_;
    bool isMoving_ = false;
};

}  // namespace zeq

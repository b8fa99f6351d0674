#pragma once

#include <QBasicTimer>
#include <QDeadlineTimer>
#include <QGraphicsEffect>
#include <QImage>
#include <QTransform>
#include <vector>

namespace zeq {

/// Shifts, scales, fades and clips a widget with all its live children, without touching its layout. Take it
/// with `motionOf`; it costs nothing while nothing is changed. While it moves, what happens inside the widget
/// shows ten times a second.
class MotionEffect : public QGraphicsEffect {
    Q_OBJECT
  public:
    struct Change {
        /// In units.
        QPointF shift;
        double scale = 1;
        double opacity = 1;
        /// The share of the height that shows, from the top.
        double shownHeight = 1;
        bool operator==(const Change&) const = default;
    };

    explicit MotionEffect(QWidget* widget);
    ~MotionEffect() override;
    const Change& change() const { return change_; }
    void set(const Change& change);
    /// Where something in a box of pixels, which stands for the widget, shows now.
    QTransform placeOf(QRectF box) const;
    /// Gives a painter the same shift, scale and opacity around the box.
    void applyTo(QPainter& painter, QRectF box) const;

    QRectF boundingRectFor(const QRectF& box) const override;

  protected:
    void draw(QPainter* painter) override;
    void timerEvent(QTimerEvent* event) override;

  private:
    void takePicture(double pixelRatio);
    void dropPicture();

    QWidget* widget_;
    Change change_;
    /// Qt has the widget painted in each frame.
    QImage picture_;
    std::vector<uchar> memory_;
    QDeadlineTimer pictureEnds_, motionEnds_;
    QBasicTimer lastLook_;
};

/// The widget's effect; made when it has none.
MotionEffect& motionOf(QWidget* widget);

}  // namespace zeq

#pragma once

#include <QPixmap>
#include <map>
#include <optional>

#include "app/core/observable.h"
#include "app/fiscal/ui/mercator.h"
#include "app/kit/control.h"

namespace zeq {

class KitIconButton;

/// The pictures of a street map.
struct MapPictures {
    /// An encoded picture, or nothing while it isn't here: it is fetched then, and `arrived` tells.
    std::function<QByteArray(int zoom, int x, int y)> picture = {};
    const Watchable* arrived = nullptr;
};

/// A street map with a pin on it. A person drags the pin or taps where it belongs; the picker reports the
/// place and leaves it to its screen to move the pin there. Without pictures the ground stays grey, and the
/// pin works all the same.
class MapPointPicker : public Control {
    Q_OBJECT
  public:
    /// `centre`: what shows while there is no point.
    MapPointPicker(const QString& key, GeoPoint centre, MapPictures pictures, QWidget* parent = nullptr);

    /// `accuracy` in metres; 0: unknown. A point out of sight is brought into the middle.
    void setPoint(std::optional<GeoPoint> point, double accuracy);
    /// Without it the pin stands fast.
    void whenPicked(std::function<void(GeoPoint)> picked) { picked_ = std::move(picked); }

    int zoom() const { return zoom_; }
    void zoomBy(int steps);
    /// In the control's units.
    QPointF placeOf(const GeoPoint& point) const;
    GeoPoint pointAt(QPointF place) const;

    QAccessible::Role accessibleRole() const override { return QAccessible::Graphic; }

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override { return {480, height_}; }
    QSizeF leastSize() const override { return {240, height_}; }
    double radius() const override { return 18; }
    const Shadows* shadows() const override;
    double pressedScale() const override { return 1; }
    bool event(QEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;

  private:
    enum class Hold { nothing, map, pin };

    QPointF unitsOf(QPointF pixels) const;
    bool isOnPin(QPointF place) const;
    void zoomAround(QPointF place, int steps);
    /// On the buttons.
    void showZoom();
    void paintGround(Canvas& canvas, QRectF box);
    void paintPin(Canvas& canvas, QPointF tip) const;
    const QPixmap* pictureOf(int x, int y);
    void arrange();

    MapPictures pictures_;
    std::map<std::tuple<int, int, int>, QPixmap> shown_;
    GeoPoint centre_;
    int zoom_ = 12;
    std::optional<GeoPoint> point_;
    double accuracy_ = 0;
    std::function<void(GeoPoint)> picked_;
    double height_ = 380;

    Hold hold_ = Hold::nothing;
    /// Where the pin stood before the last tap.
    std::optional<GeoPoint> tapped_;
    bool hasMoved_ = false;
    QPointF held_;
    /// Where the pin hangs while it is dragged.
    QPointF dragged_;
    double pinched_ = 1;
    double wheeled_ = 0;
    KitIconButton *closer_, *farther_;
};

/// As near as the accuracy (in metres) allows.
int zoomFor(double accuracy);

}  // namespace zeq

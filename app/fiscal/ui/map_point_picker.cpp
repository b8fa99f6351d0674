/*
 * A street map is painted from square pictures around a centre and a zoom, with an optional pin on
 * top. The functions of mercator.h turn places on the earth into units of the world picture, and
 * placeOf() and pointAt() shift these to the control's box. Mouse, wheel and pinch events change
 * the centre and the zoom directly, but a picked place is just reported through picked_. The pin
 * moves for good when the screen answers with setPoint(). Event positions come in pixels and have
 * to pass through unitsOf() before they meet any of this.
 */
#include "app/fiscal/ui/map_point_picker.h"

#include <QGestureEvent>
#include <QMouseEvent>
#include <QPainterPath>
#include <cmath>

#include "app/core/literals.h"
#include "app/kit/buttons/icon_button.h"

namespace zeq {

namespace {

// Zoom numbers grow as the map comes nearer, so the farthest is the smaller one. Each step doubles
// the scale.
constexpr int farthest = 5, nearest = 19;
constexpr double pinSide = 48;
const QColor ground(224, 224, 224);

/// A drop with its tip at the bottom, in a box of 24 by 24.
QPainterPath dropShape() {
    // The outline starts at the tip, climbs the right side to the top at y = 2 and comes down the
    // left side to the tip again.
    QPainterPath drop(QPointF(12, 22.5));
    drop.cubicTo(12, 22.5, 19.5, 15.5, 19.5, 9.5);
    drop.cubicTo(19.5, 5.4, 16.1, 2, 12, 2);
    drop.cubicTo(7.9, 2, 4.5, 5.4, 4.5, 9.5);
    drop.cubicTo(4.5, 15.5, 12, 22.5, 12, 22.5);
    return drop;
}

// The tip is the middle of the bottom edge: a tip at (100, 100) gives a box from (76, 52) to (124,
// 100).
QRectF pinBox(QPointF tip) {
    return {tip.x() - pinSide / 2, tip.y() - pinSide, pinSide, pinSide};
}

}  // namespace

// An accuracy of 100 m gives 16, 500 m gives 14 and 5000 m gives 12. An unknown accuracy, 0,
// counts as the nearest of these.
int zoomFor(double accuracy) {
    return accuracy <= 150 ? 16 : accuracy <= 1500 ? 14 : 12;
}

MapPointPicker::MapPointPicker(const QString& key, GeoPoint centre, MapPictures pictures, QWidget* parent)
    : Control(key, parent),
      pictures_(std::move(pictures)),
      centre_(centre),
      closer_(iconOnlyButton(u"zeq-map-zoom-in"_s, KitIconName::plus, u"Томруулах"_s,
                             KitIconButtonStyle::raised)),
      farther_(iconOnlyButton(u"zeq-map-zoom-out"_s, KitIconName::minus, u"Жижигрүүлэх"_s,
                              KitIconButtonStyle::raised)) {
    setAccessibleName(u"Газрын зураг"_s);
    for (KitIconButton* button : {closer_, farther_})
        button->setParent(this);
    closer_->whenPressed([this] { zoomBy(1); });
    farther_->whenPressed([this] { zoomBy(-1); });
    grabGesture(Qt::PinchGesture);
    // Without tracking, moves would arrive only while a button is down, and the cursor couldn't
    // show that the pin can be grabbed.
    setMouseTracking(true);
    if (pictures_.arrived) pictures_.arrived->watch(this, [this] { update(); });
    sizeChanged();
}

// The map stays put if a pin was there before and the new point is within the box, so a tap
// doesn't make the ground jump. A first point is centred even when it is in view, and taking the
// point away leaves centre and zoom alone.
void MapPointPicker::setPoint(std::optional<GeoPoint> point, double accuracy) {
    const bool isInSight = point && point_ && box().contains(placeOf(*point));
    if (point && !isInSight) {
        centre_ = *point;
        zoom_ = zoomFor(accuracy);
        showZoom();
    }
    point_ = point;
    accuracy_ = accuracy;
    update();
}

QPointF MapPointPicker::placeOf(const GeoPoint& point) const {
    return box().center() + worldPlace(point, zoom_) - worldPlace(centre_, zoom_);
}

// Undoes placeOf() at the same centre and zoom; a change to one of them needs the same change in
// the other.
GeoPoint MapPointPicker::pointAt(QPointF place) const {
    return geoPointAt(worldPlace(centre_, zoom_) + place - box().center(), zoom_);
}

void MapPointPicker::zoomBy(int steps) {
    zoomAround(box().center(), steps);
}

// What lies under the finger or the pointer stays there.
void MapPointPicker::zoomAround(QPointF place, int steps) {
    const int zoom = std::clamp(zoom_ + steps, farthest, nearest);
    if (zoom == zoom_) return;
    // This has to come before zoom_ changes, because pointAt() reads the old zoom. The new centre
    // is then chosen so that placeOf(fixed) gives the same place again.
    const GeoPoint fixed = pointAt(place);
    zoom_ = zoom;
    centre_ = geoPointAt(worldPlace(fixed, zoom_) - place + box().center(), zoom_);
    showZoom();
    update();
}

void MapPointPicker::showZoom() {
    closer_->setEnabled(zoom_ < nearest);
    farther_->setEnabled(zoom_ > farthest);
}

const Shadows* MapPointPicker::shadows() const {
    return &look().surface().shadowRaised;
}

// Decoded pictures are kept by zoom and position. A picture that isn't here or can't be decoded
// isn't remembered, so the next paint asks again. The returned pointer outlasts later insertions,
// since a std::map doesn't move its entries.
const QPixmap* MapPointPicker::pictureOf(int x, int y) {
    const std::tuple key(zoom_, x, y);
    const auto known = shown_.find(key);
    if (known != shown_.end()) return &known->second;
    const QByteArray bytes = pictures_.picture ? pictures_.picture(zoom_, x, y) : QByteArray();
    QPixmap picture;
    if (bytes.isEmpty() || !picture.loadFromData(bytes)) return nullptr;
    return &shown_.emplace(key, std::move(picture)).first->second;
}

void MapPointPicker::paintGround(Canvas& canvas, QRectF box) {
    canvas.painter.fillRect(box, ground);
    canvas.painter.setRenderHint(QPainter::SmoothPixmapTransform);
    // The world position of the box's top left corner; subtracting it brings a picture into the
    // box.
    const QPointF corner = worldPlace(centre_, zoom_) - box.center() + box.topLeft();
    const int last = (1 << zoom_) - 1;
    // Starts with the picture that the corner cuts through. With a corner at x = 1000 and a box
    // 480 wide, columns 3 to 5 are drawn, the first of them 232 units left of the box.
    for (int y = int(std::floor(corner.y() / tileSide)); y * tileSide < corner.y() + box.height(); ++y) {
        for (int x = int(std::floor(corner.x() / tileSide)); x * tileSide < corner.x() + box.width(); ++x) {
            // Beyond the world's edge there are no pictures, and the ground shows. At zoom 12 the
            // numbers run from 0 to 4095.
            if (x < 0 || y < 0 || x > last || y > last) continue;
            if (const QPixmap* picture = pictureOf(x, y)) {
                const QPointF place = QPointF(x, y) * tileSide - corner + box.topLeft();
                canvas.painter.drawPixmap(QRectF(place, QSizeF(tileSide, tileSide)), *picture,
                                          QRectF(picture->rect()));
            }
        }
    }
}

void MapPointPicker::paintPin(Canvas& canvas, QPointF tip) const {
    QPainter& painter = canvas.painter;
    painter.save();
    // The drop ends a little above the box's edge.
    painter.translate(pinBox(tip).topLeft() + QPointF(0, 3));
    // The scale is 2, so the drop's tip at (12, 22.5) lands at (24, 45). With the 3 from above
    // that is (24, 48), exactly the tip that was passed in. The three numbers have to change
    // together.
    painter.scale(pinSide / 24, pinSide / 24);
    painter.setPen(QPen(Qt::white, 1.6));
    painter.setBrush(canvas.surface().accent);
    painter.drawPath(dropShape());
    painter.setPen(Qt::NoPen);
    painter.setBrush(Qt::white);
    painter.drawEllipse(QPointF(12, 9.5), 3, 3);
    painter.restore();
}

void MapPointPicker::paint(Canvas& canvas, QRectF box) {
    QPainter& painter = canvas.painter;
    painter.save();
    QPainterPath edge;
    edge.addRoundedRect(box, radius(), radius());
    painter.setClipPath(edge);
    paintGround(canvas, box);
    if (point_) {
        const QPointF place = placeOf(*point_);
        const QColor accent = canvas.surface().accent;
        // The circle belongs to the reported point, so it is left out while the pin hangs
        // somewhere else.
        if (accuracy_ > 0 && hold_ != Hold::pin) {
            const double reach = accuracy_ * unitsPerMetre(point_->latitude, zoom_);
            painter.setPen(QPen(withOpacity(accent, 0.55), 2));
            painter.setBrush(withOpacity(accent, 0.14));
            painter.drawEllipse(place, reach, reach);
        }
        paintPin(canvas, hold_ == Hold::pin ? dragged_ : place);
    }
    // The source is painted after the ground and the pin, so that neither covers it.
    const TextStyle style{12, TextWeight::regular, canvas.surface().ink};
    const QString source = u"© OpenStreetMap"_s;
    const QSizeF size(canvas.width(source, style) + 16, canvas.height(style) + 8);
    const QRectF label(box.left() + 12, box.bottom() - 12 - size.height(), size.width(), size.height());
    canvas.fill(label, 10, withOpacity(canvas.surface().panel, 0.85));
    canvas.text(label.adjusted(8, 4, -8, -4), source, style);
    painter.restore();
}

QPointF MapPointPicker::unitsOf(QPointF pixels) const {
    return pixels / look().scale;
}

void MapPointPicker::mousePressEvent(QMouseEvent* event) {
    if (event->button() != Qt::LeftButton) return;
    held_ = unitsOf(event->position());
    hasMoved_ = false;
    // A hold on the pin implies that point_ and picked_ were set, as isOnPin() checks both. The
    // drag and its release build on that.
    const bool onPin = isOnPin(held_);
    hold_ = onPin ? Hold::pin : Hold::map;
    if (onPin) {
        dragged_ = placeOf(*point_);
        setCursor(Qt::ClosedHandCursor);
    }
    event->accept();
}

bool MapPointPicker::isOnPin(QPointF place) const {
    return point_ && picked_ && pinBox(placeOf(*point_)).contains(place);
}

void MapPointPicker::mouseMoveEvent(QMouseEvent* event) {
    const QPointF place = unitsOf(event->position());
    if (hold_ == Hold::nothing) return setCursor(isOnPin(place) ? Qt::OpenHandCursor : Qt::ArrowCursor);
    // The way is measured from the last place taken in. Until 8 units are reached held_ stays at
    // the press, so the first real move includes the small ones before it.
    const QPointF way = place - held_;
    // A finger never holds quite still.
    if (!hasMoved_ && way.manhattanLength() < 8) return;
    hasMoved_ = true;
    held_ = place;
    if (hold_ == Hold::pin)
        dragged_ += way;
    else
        centre_ = geoPointAt(worldPlace(centre_, zoom_) - way, zoom_);
    update();
}

void MapPointPicker::mouseReleaseEvent(QMouseEvent* event) {
    if (event->button() != Qt::LeftButton) return;
    const Hold held = std::exchange(hold_, Hold::nothing);
    if (held == Hold::pin && hasMoved_) {
        // dragged_ began at the tip and not under the finger, so the reported place is where the
        // tip hangs. After this, paint() goes back to point_, and the pin returns there unless the
        // screen has moved it.
        picked_(pointAt(dragged_));
    } else if (held == Hold::map && !hasMoved_ && picked_) {
        // The screen moves the pin.
        const std::optional<GeoPoint> before = point_;
        picked_(pointAt(unitsOf(event->position())));
        tapped_ = before;
    }
    update();
}

void MapPointPicker::mouseDoubleClickEvent(QMouseEvent* event) {
    if (event->button() != Qt::LeftButton) return;
    // With nothing held, the release that follows a double click picks no place.
    hold_ = Hold::nothing;
    // The first tap had moved the pin, and the second one means to come nearer.
    if (const auto before = std::exchange(tapped_, std::nullopt); before && picked_) picked_(*before);
    zoomAround(unitsOf(event->position()), 1);
    event->accept();
}

void MapPointPicker::wheelEvent(QWheelEvent* event) {
    event->accept();
    // The map stands still below a pin on its way.
    if (hold_ == Hold::pin) return;
    // Fine wheels send many small steps.
    wheeled_ += event->angleDelta().y() / 120.0;
    // The cast cuts towards zero and the rest is kept, in both directions. Three turns of 50 add
    // up to 1.25 notches of 120: one step, with 0.25 left over.
    const int steps = int(wheeled_);
    wheeled_ -= steps;
    zoomAround(unitsOf(event->position()), steps);
}

bool MapPointPicker::event(QEvent* event) {
    if (event->type() == lookChangeEvent()) arrange();
    if (event->type() != QEvent::Gesture) return Control::event(event);
    auto* pinch = static_cast<QPinchGesture*>(static_cast<QGestureEvent*>(event)->gesture(Qt::PinchGesture));
    if (!pinch) return Control::event(event);
    // Fingers that pinch may have begun as a press, which must not end as a tap or go on dragging.
    hold_ = Hold::nothing;
    if (pinch->state() == Qt::GestureStarted) pinched_ = 1;
    // Measured since the last step, not since the start: after a step at a total of 1.7, the next
    // one nearer comes at 2.72. The limits are roughly each other's inverse, so both directions
    // take the same effort.
    const double wide = pinch->totalScaleFactor() / pinched_;
    const int steps = wide >= 1.6 ? 1 : wide <= 0.62 ? -1 : 0;
    if (steps != 0) {
        pinched_ = pinch->totalScaleFactor();
        zoomAround(unitsOf(mapFromGlobal(pinch->centerPoint())), steps);
    }
    return true;
}

void MapPointPicker::resizeEvent(QResizeEvent* event) {
    Control::resizeEvent(event);
    arrange();
}

void MapPointPicker::arrange() {
    const bool isTall = look().layout() == ScreenLayout::tall;
    const double height = isTall ? 380 : std::clamp(look().window.height() - 540, 220.0, 440.0);
    // resizeEvent() leads here too, so the layout is told about a changed height only; telling it
    // each time could go round in circles. On a screen that isn't tall, a window height of 800
    // gives 260, and 700 gives the least, 220.
    if (height != height_) {
        height_ = height;
        sizeChanged();
    }
    const int side = look().px(40), edge = look().px(12);
    closer_->setGeometry(width() - side - edge, edge, side, side);
    farther_->setGeometry(width() - side - edge, edge + side + look().px(8), side, side);
}

}  // namespace zeq

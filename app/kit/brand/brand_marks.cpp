/*
 * Turns the brand drawings into widgets: still and moving marks, a seal with a tick, and an
 * overlay that lays the seal over a page. The moving marks work out each frame from the current
 * value of their motion. The overlay runs a fixed course: it fades in, waits, fades out, queues
 * its own deletion and then calls back.
 */
#include "app/kit/brand/brand_marks.h"

#include <QEvent>
#include <QTimer>
#include <cmath>

#include "app/core/literals.h"
#include "app/kit/layout/box.h"
#include "app/kit/motion/entrance.h"
#include "app/kit/motion/motion_effect.h"

namespace zeq {

namespace {

constexpr Curve settle{0.165, 0.84, 0.44, 1.0};
constexpr Curve overshoot{0.175, 0.885, 0.32, 1.275};
constexpr QColor sealGreen(0x0F, 0xA3, 0x7F);

/// Draws a line of several pieces up to a share of its whole length.
void strokePart(QPainter& painter, const std::array<QPointF, 3>& line, double share, QPen pen) {
    if (share <= 0) return;
    pen.setCapStyle(Qt::RoundCap);
    pen.setJoinStyle(Qt::RoundJoin);
    // The share counts along both pieces together. The seal's tick has pieces of about 0.44 and
    // 0.88, so at a share of 0.5 the first is whole and the second a quarter drawn. Neighbouring
    // points must differ, as the lengths are divisors.
    const double first = QLineF(line[0], line[1]).length();
    const double second = QLineF(line[1], line[2]).length();
    const double length = share * (first + second);
    QPainterPath path(line[0]);
    path.lineTo(QLineF(line[0], line[1]).pointAt(std::min(1.0, length / first)));
    if (length > first) path.lineTo(QLineF(line[1], line[2]).pointAt((length - first) / second));
    painter.setPen(pen);
    painter.setBrush(Qt::NoBrush);
    painter.drawPath(path);
}

}  // namespace

BrandMark::BrandMark(const QString& key, QSizeF size, QWidget* parent) : Control(key, parent), size_(size) {
    setAccessibleName(u"ZEQ"_s);
    setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
}

void BrandWordmark::paint(Canvas& canvas, QRectF box) {
    paintBrandWordmark(canvas.painter, box, canvas.surface().ink);
}

BrandSymbolLoop::BrandSymbolLoop(const QString& key, QWidget* parent)
    : BrandMark(key, {66, 52}, parent), breath_(this, 1600) {}

// Dividing by the box's height cancels the factor in paintBrandSymbol(), which keeps the sign's
// height fixed. The gap runs from 29 to 34 drawing units; at its widest the sign spans about 64,
// inside the mark's width of 66.
void BrandSymbolLoop::paint(Canvas& canvas, QRectF box) {
    const double swing = std::sin(2 * M_PI * breath_.value());
    // The sign is 48 high. Its halves stand apart and go up and down around that.
    paintBrandSymbol(canvas.painter, box,
                     {.gap = 34 - 5 * (0.5 * swing + 0.5), .lift = -4 * swing, .size = 48 / box.height()});
}

FloatBob::FloatBob(const QString& key, QWidget* parent)
    : BrandMark(key, {120, 128}, parent), swing_(this, 5000) {}

void FloatBob::paint(Canvas& canvas, QRectF box) {
    // Resting 4 below the top and swinging by 3.6, the disc stays between 0.4 and 127.6, within
    // the mark's height of 128.
    const QRectF disc(box.left(), box.top() + 4 + 3.6 * std::sin(2 * M_PI * swing_.value()), 120, 120);
    canvas.fill(disc, 60, canvas.surface().accentTint);
    paintBrandSymbol(canvas.painter, disc, {.size = 0.5});
}

SuccessSeal::SuccessSeal(const QString& key, double side, QWidget* parent)
    : BrandMark(key, {side, side}, parent), way_([this] { update(); }) {
    whenFirstShown(this, [this] { way_.to(1, {900, curves::linear}); });
}

void SuccessSeal::paint(Canvas& canvas, QRectF box) {
    // Turns the linear run from 0 to 1 back into seconds. The 0.9 matches the 900 ms in the
    // constructor, so the two must change together.
    const double time = 0.9 * way_.value();
    const double size = 0.36 * std::min(box.width(), box.height());
    QPainter& painter = canvas.painter;
    painter.translate(box.center());
    const double pulse = intervalProgress(time, 0.1, 0.8, settle);
    if (pulse > 0 && pulse < 1) {
        const double radius = (1 + 0.45 * pulse) * size;
        painter.setPen(QPen(withOpacity(sealGreen, 0.5 * (1 - pulse)), 0.07 * size));
        painter.setBrush(Qt::NoBrush);
        painter.drawEllipse(QPointF(), radius, radius);
    }
    // The overshoot curve passes 1 before it settles, so the disc briefly grows beyond its final
    // size. It is done at 0.25, just as the tick begins.
    const double disc = intervalProgress(time, 0, 0.25, overshoot) * size;
    painter.setPen(Qt::NoPen);
    painter.setBrush(sealGreen);
    if (disc > 0) painter.drawEllipse(QPointF(), disc, disc);
    strokePart(painter,
               {QPointF(-0.42, 0.02) * size, QPointF(-0.12, 0.34) * size, QPointF(0.46, -0.32) * size},
               intervalProgress(time, 0.25, 0.55, settle), QPen(Qt::white, 0.16 * size));
}

void paintStrokeCheck(QPainter& painter, QRectF box, double progress, QColor colour) {
    const double size = std::min(box.width(), box.height());
    // Places are shares of the shorter side, counted from the top left, so in an oblong box the
    // tick keeps its shape and sits in the left or upper square.
    const auto place = [&](double x, double y) { return box.topLeft() + QPointF(x, y) * size; };
    strokePart(painter, {place(0.2, 0.52), place(0.42, 0.74), place(0.8, 0.3)}, progress,
               QPen(colour, 0.09 * size));
}

SuccessOverlay::SuccessOverlay(QWidget* page, std::function<void()> done)
    : QWidget(page),
      done_(std::move(done)),
      shown_([this] { motionOf(this).set({.opacity = shown_.value()}); }) {
    setAttribute(Qt::WA_TransparentForMouseEvents);
    column(this)->add(new SuccessSeal({}, 220), 1, Qt::AlignCenter);
    setGeometry(page->rect());
    page->installEventFilter(this);
    // Set before show(), so the overlay does not appear at full strength before its fade.
    motionOf(this).set({.opacity = 0});
    show();
    raise();
    shown_.to(1, {140, curves::linear});
    // The 2100 ms include the fade in, so done runs after about 2240 ms. With this as context, the
    // timer does not fire once the overlay is gone.
    QTimer::singleShot(2100, this, [this] {
        shown_.to(0, {140, curves::linear}, [this] {
            hide();
            deleteLater();
            // Emptying done_ first lets the callback run once at most. deleteLater() only queues
            // the deletion, so the overlay is not destroyed in the middle of its own callback.
            if (const auto done = std::exchange(done_, nullptr)) done();
        });
    });
}

void SuccessOverlay::paintEvent(QPaintEvent* event) {
    QPainter(this).fillRect(event->rect(), withOpacity(surfaceThemeOf(this).canvasBottom, 0.94));
}

bool SuccessOverlay::eventFilter(QObject* page, QEvent* event) {
    if (event->type() == QEvent::Resize) setGeometry(static_cast<QWidget*>(page)->rect());
    // False lets the page handle its own events as well.
    return false;
}

}  // namespace zeq

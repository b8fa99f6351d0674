/*
 * Draws the brand sign and the full logo from vector shapes, either finished or at one moment of
 * an entrance. The shapes are built once, on first use, in one shared drawing space. Each painting
 * function maps that space onto its box: it moves to the box's middle, scales, then brings the
 * art's chosen centre to that point. Time comes from the caller and nothing is kept between
 * frames, so moments can be painted in any order.
 */
#include "app/kit/brand/brand_art.h"

#include <QPainter>
#include <cmath>

#include "app/kit/look/path_data.h"

namespace zeq {

namespace {

constexpr Curve settle{0.165, 0.84, 0.44, 1.0};
constexpr Curve swing{0.645, 0.045, 0.355, 1.0};
constexpr QPointF logoCentre(2706, 602.5);
constexpr double breathSeconds = 1.6;

// Where the letters show: what lies right of it is still behind the sign.
constexpr QRectF wordmarkWindow(2300, 400, 480, 400);

/// Half of a ring, cut from the upper left to the lower right, with a bar at its end: the tail of a Q.
QPainterPath ringHalf() {
    constexpr double outer = 76;
    constexpr double inner = 35;
    constexpr double slit = 8;
    constexpr double barWidth = 30;
    // Makes the bar's outer corner end at half the sign's height: 170.2 * 0.7071 - 30 - 4 is about
    // 86.35, and the corner (86.35, 30), once turned and shifted below, lies 85.1 under the
    // middle.
    const double barEnd = brandSymbolHeight * M_SQRT1_2 - barWidth - slit / 2;
    const auto square = [](double radius) { return QRectF(-radius, -radius, 2 * radius, 2 * radius); };
    QPainterPath half;
    half.arcMoveTo(square(outer), 135);
    // Qt counts angles anticlockwise, so this arc passes through the lower left. The inner arc
    // sweeps back the other way, which closes the shape as a band.
    half.arcTo(square(outer), 135, 180);
    half.arcTo(square(inner), 315, -180);
    half.closeSubpath();
    QPainterPath bar;
    bar.addRect(inner, 0, barEnd - inner, barWidth);
    half = half.united(QTransform().rotate(45).map(bar));
    // Shifts the half 4 units away from the cut. The other half is this one turned by 180 degrees,
    // so it shifts the opposite way and a slit of 8 is left.
    return half.translated(-slit / 2 * M_SQRT1_2, slit / 2 * M_SQRT1_2);
}

const QPainterPath& letterE() {
    static const QPainterPath path = pathFromData(
                                         "M108 0H32A32 32 0 0 0 0 32V128A32 32 0 0 0 32 160H108V123"
                                         "H38V98H100V62H38V37H108Z")
                                         .translated(2637, 543.6);
    return path;
}

const QPainterPath& letterZ() {
    static const QPainterPath path =
        pathFromData("M0 0H124V35L52 123H124V160H0V125L72 37H0Z").translated(2491, 543.6);
    return path;
}

void strokeCircle(QPainter& painter, double radius, double width, double opacity) {
    QColor colour = brandViolet;
    colour.setAlphaF(static_cast<float>(opacity));
    painter.setPen(QPen(colour, width));
    painter.setBrush(Qt::NoBrush);
    painter.drawEllipse(brandSymbolCentre, radius, radius);
}

void paintLetters(QPainter& painter, const BrandLogo& logo) {
    const double first = intervalProgress(logo.time, 1.3, 2.1, settle);
    const double second = intervalProgress(logo.time, 1.4, 2.3, settle);
    painter.save();
    // At the start E stands at 2637 + 190 = 2827 and Z at 2491 + 300 = 2791, both beyond the
    // window's right edge at 2780, so they stay hidden until they slide left.
    painter.setClipRect(wordmarkWindow, Qt::IntersectClip);
    painter.fillPath(letterE().translated((1 - first) * 190, 0), logo.wordmark);
    painter.fillPath(letterZ().translated((1 - second) * 300, 0), logo.wordmark);
    painter.restore();
}

void paintHalves(QPainter& painter, const BrandLogo& logo, double bump) {
    const double left = intervalProgress(logo.time, 0, 0.85, settle);
    const double right = intervalProgress(logo.time, 0.08, 0.9, settle);
    QColor colour = brandViolet;
    colour.setAlphaF(static_cast<float>(intervalProgress(logo.time, 0, 0.15)));
    const double breathing = logo.breath ? 1 + 0.015 * std::sin(2 * M_PI * *logo.breath / breathSeconds) : 0;
    painter.save();
    painter.translate(brandSymbolCentre);
    // Breathing scales both directions alike, by up to 1.5 percent, and replaces the bump, which
    // widens and flattens: a bump of 0.5 gives 1.035 times the width and 0.965 times the height.
    painter.scale(logo.breath ? breathing : 1 + 0.07 * bump, logo.breath ? breathing : 1 - 0.07 * bump);
    painter.translate(-brandSymbolCentre);
    painter.fillPath(brandSymbolHalfA().translated(-520 * (1 - left), 0), colour);
    painter.fillPath(brandSymbolHalfB().translated(520 * (1 - right), 0), colour);
    painter.restore();
}

void paintRings(QPainter& painter, const BrandLogo& logo) {
    const double ring = intervalProgress(logo.time, 0.9, 1.7, settle);
    // Before 0.9 ring is 0 too, so without the check on time a circle of radius 40 would show from
    // the first frame.
    if (logo.time > 0.9 && ring < 1) strokeCircle(painter, 40 + 110 * ring, 2, 0.5 * (1 - ring));
    if (!logo.breath) return;
    const double share = std::fmod(*logo.breath, breathSeconds) / breathSeconds;
    strokeCircle(painter, 40 + 60 * settle.at(share), 1.5, 0.3 * (1 - share));
}

}  // namespace

double intervalProgress(double time, double start, double end, Curve curve) {
    // The clamp holds the result at the curve's ends outside the interval. From 1.3 to 2.1, a time
    // of 1.7 enters the curve as 0.5. Start and end must differ.
    return curve.at(std::clamp((time - start) / (end - start), 0.0, 1.0));
}

const QPainterPath& brandSymbolHalfA() {
    static const QPainterPath path = ringHalf().translated(brandSymbolCentre);
    return path;
}

const QPainterPath& brandSymbolHalfB() {
    static const QPainterPath path =
        QTransform::fromScale(-1, -1).map(ringHalf()).translated(brandSymbolCentre);
    return path;
}

void paintBrandSymbol(QPainter& painter, QRectF box, const SymbolPose& pose) {
    const double scale = pose.size * box.height() / brandSymbolHeight;
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.translate(box.center());
    painter.scale(scale, scale);
    painter.translate(-brandSymbolCentre);
    // Both halves move by the gap, so the opening between them grows by twice its value.
    painter.fillPath(brandSymbolHalfA().translated(-pose.gap, pose.lift), brandViolet);
    painter.fillPath(brandSymbolHalfB().translated(pose.gap, -pose.lift), brandViolet);
    painter.restore();
}

void paintBrandLogo(QPainter& painter, QRectF box, const BrandLogo& logo) {
    const double pop = intervalProgress(logo.time, 0.9, 1.2);
    const double bump = pop > 0 && pop < 1 ? std::sin(M_PI * pop) * (1 - pop) : 0;
    const double zoom = intervalProgress(logo.time, 1.25, 2.35, swing);
    const double scale = (2.4 - 1.4 * zoom) * (1 + 0.025 * bump) * logo.scale;
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.translate(box.center());
    painter.scale(scale, scale);
    // The point held in the box's middle glides from the sign's centre to the logo's while the
    // zoom factor falls from 2.4 to 1. The sign thus starts large and central, then makes room for
    // the letters.
    painter.translate(-(brandSymbolCentre + (logoCentre - brandSymbolCentre) * zoom));
    paintLetters(painter, logo);
    paintHalves(painter, logo, bump);
    paintRings(painter, logo);
    painter.restore();
}

static QRectF wordmarkBox() {
    // The union measures about 432 by 170 units, which makes brandWordmarkRatio() about 0.39.
    static const QRectF box = letterZ().boundingRect() | letterE().boundingRect() |
                              brandSymbolHalfA().boundingRect() | brandSymbolHalfB().boundingRect();
    return box;
}

void paintBrandWordmark(QPainter& painter, QRectF box, QColor wordmark) {
    const QRectF art = wordmarkBox();
    const double scale = box.width() / art.width();
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.translate(box.center());
    painter.scale(scale, scale);
    painter.translate(-art.center());
    painter.fillPath(letterZ(), wordmark);
    painter.fillPath(letterE(), wordmark);
    painter.fillPath(brandSymbolHalfA(), brandViolet);
    painter.fillPath(brandSymbolHalfB(), brandViolet);
    painter.restore();
}

double brandWordmarkRatio() {
    return wordmarkBox().height() / wordmarkBox().width();
}

}  // namespace zeq

#pragma once

#include <QPainterPath>
#include <optional>

#include "app/kit/motion/motion.h"

class QPainter;

namespace zeq {

inline constexpr QColor brandViolet(0x7B, 0x6B, 0xF4);

/// How far `time` is on its way from `start` to `end`, along a curve.
double intervalProgress(double time, double start, double end, Curve curve = curves::linear);

/// The sign is two equal halves, one turned half a turn against the other. All drawings share one space of
/// their own, in which the sign's middle is `brandSymbolCentre`.
inline constexpr QPointF brandSymbolCentre(2844, 623.6);
inline constexpr double brandSymbolHeight = 170.2;
const QPainterPath& brandSymbolHalfA();
const QPainterPath& brandSymbolHalfB();

struct SymbolPose {
    /// How far the halves stand apart, in the drawing's own units.
    double gap = 0;
    double lift = 0;
    double size = 1;
};
/// As high as the box when its size is 1.
void paintBrandSymbol(QPainter& painter, QRectF box, const SymbolPose& pose = {});

/// One moment of the logo's entrance.
struct BrandLogo {
    /// Seconds since the start; from 2.35 on it stands still.
    double time = 10;
    /// Seconds since it began to wait.
    std::optional<double> breath = {};
    QColor wordmark;
    /// Of the finished logo: units for one of the drawing's own.
    double scale = 1;
};
/// In the middle of the box.
void paintBrandLogo(QPainter& painter, QRectF box, const BrandLogo& logo);
/// The finished logo, as wide as the box.
void paintBrandWordmark(QPainter& painter, QRectF box, QColor wordmark);
/// How high the finished logo is when it is one unit wide.
double brandWordmarkRatio();

}  // namespace zeq

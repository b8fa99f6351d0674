#pragma once

#include <QColor>
#include <QRectF>
#include <QTransform>
#include <optional>

class QPainter;

namespace zeq {

/// The grid below the tables of a floor plan. It follows the plan when that is moved and zoomed.
struct FloorGridPainter {
    QColor ground;
    QColor line;
    /// In the plan's units.
    double spacing = 20;
    /// How far the lines leave the ground's colour.
    double strength = 0.1;
    /// Every so many lines one is stronger; 0: none.
    int majorStep = 5;

    void paint(QPainter& painter, QRectF box, const QTransform& plan) const;
};

/// How a table, an unsent line or a swatch of the floor's legend looks.
struct DashedOutlineStyle {
    QColor fill;
    QColor border;
    /// For what stands on it.
    QColor text = {};
    QColor detail = {};
    std::optional<QColor> stripe = {};
    double stripeWidth = 6;
    /// The stripes run down to the left.
    bool leansLeft = false;
    bool dashed = false;
    std::optional<QColor> bottomBar = {};
    bool operator==(const DashedOutlineStyle&) const = default;
};

struct DashedOutlinePainter {
    DashedOutlineStyle style;
    bool round = false;
    double radius = 14;
    double borderWidth = 2;
    double barHeight = 5;

    void paint(QPainter& painter, QRectF box) const;
};

}  // namespace zeq

#pragma once

#include <QPainter>

#include "app/kit/look/icon.h"
#include "app/kit/look/look.h"
#include "app/kit/look/shadow.h"
#include "app/text/text_painting.h"

namespace zeq {

/// What a control paints with: everything in units, colours from its window's theme, texts at its text scale.
class Canvas {
  public:
    Canvas(QPainter& painter, const Look& look) : painter(painter), look(look) {
        painter.setRenderHint(QPainter::Antialiasing);
    }

    QPainter& painter;
    const Look& look;

    const SurfaceTheme& surface() const { return look.surface(); }
    const AppColors& colours() const { return look.colours(); }
    const TypeScale& type() const { return look.type(); }

    void fill(QRectF box, double radius, const QBrush& brush);
    /// What lies lower than the page: tracks, and buttons that can't be pressed now.
    void well(QRectF box, double radius, double opacity = 1);
    /// One pixel inside the box's edge. An invalid colour draws none.
    void hairline(QRectF box, double radius, QColor colour);
    /// A line of this width inside the box's edge.
    void ring(QRectF box, double radius, QColor colour, double width);
    void shadow(QRectF box, double radius, const Shadows& shadows) {
        paintShadows(painter, box, radius, shadows);
    }
    void icon(QRectF box, KitIconName icon, QColor colour) { paintIcon(painter, icon, box, colour); }
    void text(QRectF box, const QString& text, const TextStyle& style, TextPlace place = {}) {
        paintText(painter, box, text, style, place, look.textScale);
    }
    double width(const QString& text, const TextStyle& style) const {
        return textWidth(text, style, look.textScale);
    }
    double height(const TextStyle& style) const { return lineHeight(style, look.textScale); }
};

/// A box on its way from one place to another.
QRectF between(QRectF from, QRectF to, double share);
/// From the bright accent in the top left corner to the deep one in the bottom right corner.
QLinearGradient diagonalAccentGradient(const SurfaceTheme& theme, QRectF box);
/// The ground of a selected row with white text, from top to bottom.
QLinearGradient selectedRowGradient(const AppTheme& theme, QRectF box);

}  // namespace zeq

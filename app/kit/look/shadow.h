#pragma once

#include <QRegion>
#include <optional>

#include "app/kit/look/surface_theme.h"

class QPainter;

namespace zeq {

/// Paints the shadows of a rounded box, not the box. The blurred picture is made once for each kind and size
/// class and stretched between its corners.
void paintShadows(QPainter& painter, QRectF box, double radius, const Shadows& shadows, double opacity = 1);

/// A shadow lies outside of the control that casts it, so the nearest backdrop below paints it.
class ShadowCaster {
  public:
    struct Cast {
        /// In the caster's own pixels.
        QRectF box;
        double radius = 0;
        const Shadows* shadows = nullptr;
        double opacity = 1;
    };
    virtual ~ShadowCaster() = default;
    virtual std::optional<Cast> castShadow() const = 0;
    /// Of the parts that it paints.
    virtual std::vector<Cast> partShadows() const { return {}; }
};

/// A surface that paints the shadows of what stands on it: call `paintShadowsBelow` after its own colour.
class Backdrop {
  public:
    virtual ~Backdrop() = default;
    /// Where nothing below it shows through, in its own pixels.
    virtual QRegion opaquePart() const { return {}; }
};
void paintShadowsBelow(QWidget* backdrop, QPainter& painter, const QRegion& region);
/// What cards hide of the region: it needs no ground there.
QRegion coveredPart(const QWidget* widget, const QRegion& region);

/// Has the shadows of everything that stands on this widget painted again, after something moved there.
void updateShadowsOn(QWidget* widget);
/// Only those around a caster whose shadow changed.
void updateShadowOf(QWidget* caster);

}  // namespace zeq

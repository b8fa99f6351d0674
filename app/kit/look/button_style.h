#pragma once

#include "app/kit/look/canvas.h"

namespace zeq {

enum class ButtonVariant { primary, well, tonal, danger, onViolet };

/// How a button-like control looks in each of its states.
struct ControlStyle {
    QColor background;
    QColor hoveredBackground;
    QColor disabledBackground;
    /// The lines of grounds that have nearly the page's colour; invalid: none.
    QColor line;
    QColor disabledLine;
    QColor content;
    QColor disabledContent;
    /// Laid over the background while hovered and pressed.
    double hoverOverlay = 0.08;
    double pressOverlay = 0.12;
    const Shadows* shadow = nullptr;
    double radius = 14;
};

ControlStyle uiKitButtonStyle(const AppTheme& look, ButtonVariant variant);
/// Text on nothing: its background shows only under the pointer.
ControlStyle textButtonStyle(const SurfaceTheme& theme, QColor content);

struct ControlState {
    bool enabled = true;
    double hover = 0;
    double pressure = 0;
};
void paintControlSurface(Canvas& canvas, QRectF box, const ControlStyle& style, ControlState state);
/// A small button that lies in the page: a well that takes the accent's tint under the pointer.
void paintQuietButton(Canvas& canvas, QRectF box, double hover);
inline QColor contentColour(const ControlStyle& style, bool enabled) {
    return enabled ? style.content : style.disabledContent;
}

}  // namespace zeq

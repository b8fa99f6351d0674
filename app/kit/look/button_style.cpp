/*
 * Picks the colours of a button from the theme and paints its ground. The two style functions only
 * fill in a ControlStyle. A caller hands that to paintControlSurface together with the control's
 * state, whose hover and pressure act as shares of the full effect. Only ground and edge line are
 * painted there, so the shadow and the content's colour stay in the style for the caller to use.
 */
#include "app/kit/look/button_style.h"

#include "app/kit/control.h"

namespace zeq {

ControlStyle uiKitButtonStyle(const AppTheme& look, ButtonVariant variant) {
    const SurfaceTheme& theme = look.surface;
    ControlStyle style{
        .disabledBackground = withOpacity(theme.well, 0.6),
        .disabledLine = withOpacity(look.wellLine, 0.6),
        .disabledContent = fadedThemeColor(theme),
    };
    switch (variant) {
        case ButtonVariant::primary:
            style.background = look.accentGround;
            style.content = theme.onAccent;
            // The style points into the look that was passed in, so that look has to outlive the
            // style.
            style.shadow = &theme.shadowAccent;
            break;
        case ButtonVariant::well:
            style.background = theme.well;
            style.line = look.wellLine;
            style.content = theme.ink;
            style.shadow = &theme.shadowCard;
            break;
        case ButtonVariant::tonal:
            style.background = theme.accentTint;
            style.line = theme.accentLine;
            style.content = look.colours.accentText;
            break;
        case ButtonVariant::danger:
            style.background = theme.dangerTone.wash;
            style.content = theme.dangerTone.ink;
            break;
        case ButtonVariant::onViolet:
            style.background = theme.onAccent;
            style.content = theme.accentDeep;
            style.shadow = &theme.shadowOnAccent;
            break;
    }
    // Stands behind the switch because it reads the chosen background. Variants other than primary
    // get the same colour twice, so only the overlay shows their hover.
    style.hoveredBackground = variant == ButtonVariant::primary ? theme.accentDeep : style.background;
    return style;
}

ControlStyle textButtonStyle(const SurfaceTheme& theme, QColor content) {
    // The line stays invalid, so no edge is drawn, and hover shows through the overlay in the
    // content's colour.
    return {
        .background = withOpacity(content, 0),
        .hoveredBackground = withOpacity(content, 0),
        .disabledBackground = withOpacity(theme.well, 0),
        .content = content,
        .disabledContent = fadedThemeColor(theme),
    };
}

void paintControlSurface(Canvas& canvas, QRectF box, const ControlStyle& style, ControlState state) {
    if (!state.enabled) {
        canvas.fill(box, style.radius, style.disabledBackground);
        return canvas.hairline(box, style.radius, style.disabledLine);
    }
    canvas.fill(box, style.radius, mixed(style.background, style.hoveredBackground, state.hover));
    canvas.hairline(box, style.radius, style.line);
    // The stronger one counts, not the sum: fully hovered and pressed gives 0.12 with the default
    // values, not 0.2.
    const double overlay = std::max(state.hover * style.hoverOverlay, state.pressure * style.pressOverlay);
    if (overlay > 0) canvas.fill(box, style.radius, withOpacity(style.content, overlay));
}

void paintQuietButton(Canvas& canvas, QRectF box, double hover) {
    const SurfaceTheme& theme = canvas.surface();
    // Canvas cuts the radius to half the shorter side where it draws the shape itself, so 999
    // means round ends: 15 for a box of 80 by 30.
    canvas.fill(box, 999, mixed(theme.well, theme.accentTint, hover));
    canvas.hairline(box, 999, mixed(canvas.look.theme->wellLine, theme.accentLine, hover));
}

}  // namespace zeq

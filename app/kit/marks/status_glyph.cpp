/*
 * Paints a round status mark: a filled disc with an exclamation mark, a check or an info icon on
 * it. `paintStatusGlyph` serves callers that have a canvas and may animate the check through
 * `drawn`; `statusGlyph` wraps it as a widget with the check complete.
 */
#include "app/kit/marks/status_glyph.h"

#include "app/core/literals.h"
#include "app/kit/brand/brand_marks.h"

namespace zeq {

void paintStatusGlyph(Canvas& canvas, StatusGlyphKind kind, QRectF box, double drawn) {
    const SurfaceTheme& theme = canvas.surface();
    // Picked leaves the switch and takes the plain accent pair below it.
    const auto [back, front] = [&]() -> std::pair<QColor, QColor> {
        switch (kind) {
            case StatusGlyphKind::ok:
                return {theme.successSolid, theme.onSuccess};
            case StatusGlyphKind::problem:
                return {theme.dangerSolid, theme.onDanger};
            case StatusGlyphKind::care:
                return {theme.warningSolid, theme.onWarning};
            case StatusGlyphKind::info:
                return {theme.accentTint, theme.accent};
            case StatusGlyphKind::picked:
                break;
        }
        return {theme.accent, theme.onAccent};
    }();
    const double size = box.width();
    canvas.fill(box, size, back);
    if (kind == StatusGlyphKind::problem || kind == StatusGlyphKind::care) {
        // A mark of its own size: it must not grow with the text scale out of its circle.
        const TextStyle mark{qRound(size * 0.68), TextWeight::heavy, front, 1};
        paintText(canvas.painter, box, u"!"_s, mark, {.alignment = Qt::AlignCenter});
        return;
    }
    const double icon = 0.56 * size;
    const QRectF middle(box.center() - QPointF(icon, icon) / 2, QSizeF(icon, icon));
    // Only the check of ok is drawn stroke by stroke, and only until it is complete; from 1 on the
    // icon takes over. The other kinds pay no heed to `drawn`.
    if (drawn < 1 && kind == StatusGlyphKind::ok)
        return paintStrokeCheck(canvas.painter, middle, drawn, front);
    canvas.icon(middle, kind == StatusGlyphKind::info ? KitIconName::info : KitIconName::check, front);
}

Drawing* statusGlyph(StatusGlyphKind kind, double side) {
    return new Drawing({side, side},
                       [kind](Canvas& canvas, QRectF box) { paintStatusGlyph(canvas, kind, box); });
}

}  // namespace zeq

#pragma once

#include "app/kit/marks/drawing.h"

namespace zeq {

enum class StatusGlyphKind { ok, problem, care, info, picked };

/// A round mark that says how something stands. `drawn`: how much of a check mark is there already.
void paintStatusGlyph(Canvas& canvas, StatusGlyphKind kind, QRectF box, double drawn = 1);
Drawing* statusGlyph(StatusGlyphKind kind, double side);

}  // namespace zeq

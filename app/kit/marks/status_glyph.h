#pragma once

#include "app/kit/marks/drawing.h"

namespace zeq {

enum class StatusGlyphKind { ok, problem, care, info, picked };

/// A round mark that says how something stands.
void paintStatusGlyph(Canvas& canvas, StatusGlyphKind kind, QRectF box);
Drawing* statusGlyph(StatusGlyphKind kind, double side);

}  // namespace zeq

#pragma once

#include "app/text/text_painting.h"

namespace zeq {

/// Like `paintText`, with a stroke through each line: what isn't to be had or made any more.
void paintStruckText(QPainter& painter, QRectF box, const QString& text, const TextStyle& style,
                     double thickness, TextPlace place = {}, double textScale = 1);

}  // namespace zeq

#pragma once

#include "launcher/card/card_view.h"

class QPainter;

namespace zeq::cardwin {

/// Draws the whole card; `scale` is how many pixels of the screen a logical one takes.
void drawCard(QPainter& painter, qreal scale, const View& view);

}  // namespace zeq::cardwin

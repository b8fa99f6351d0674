#pragma once

#include <QFont>

#include "app/text/text_style.h"

namespace zeq {

/// The till's font at a whole pixel size. The font files are compiled into the program and loaded on first
/// use.
QFont kitFont(TextWeight weight, int pixelSize);

}  // namespace zeq

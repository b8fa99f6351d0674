#pragma once

#include <QByteArrayView>
#include <QPainterPath>

namespace zeq {

/// Reads a drawing's path data ("M8 1a2.5 2.5 0 0 1 2.5 2.5V4h-5z"), all commands of SVG paths.
QPainterPath pathFromData(QByteArrayView data);

}  // namespace zeq

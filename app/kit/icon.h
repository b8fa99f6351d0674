#pragma once

#include <QColor>
#include <QRectF>
#include <span>

#include "app/kit/kit_icon_name.h"

class QPainter;

namespace zeq {

/// Draws an icon in one colour, fitted into the box and centred.
void paintIcon(QPainter& painter, KitIconName icon, QRectF box, QColor colour);

/// All icons with their names, for the gallery.
struct NamedIcon {
    KitIconName icon;
    const char* name;
};
std::span<const NamedIcon> allIcons();

}  // namespace zeq

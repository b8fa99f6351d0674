#pragma once

#include <QMouseEvent>

namespace zeq {

/// Whether a finger or pen made it: neither leaves a pointer behind.
inline bool isByFinger(const QMouseEvent& event) {
    return event.pointerType() != QPointingDevice::PointerType::Generic &&
           event.pointerType() != QPointingDevice::PointerType::Cursor;
}

}  // namespace zeq

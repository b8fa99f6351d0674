#pragma once

#include <QApplication>
#include <QMouseEvent>

namespace zeq {

/// Whether a finger or pen made it: neither leaves a pointer behind.
inline bool isByFinger(const QMouseEvent& event) {
    return event.pointerType() != QPointingDevice::PointerType::Generic &&
           event.pointerType() != QPointingDevice::PointerType::Cursor;
}

/// Whether it let go where it had touched: what moves further scrolls.
inline bool isTapFrom(QPointF touchedAt, const QMouseEvent& release) {
    return (release.globalPosition() - touchedAt).manhattanLength() <= 2 * QApplication::startDragDistance();
}

}  // namespace zeq

#include "app/kit/input/native_key.h"

#include <QGuiApplication>

namespace zeq {

milliseconds keyTime(const QKeyEvent& press) {
    return milliseconds(press.timestamp());
}

// X stamps by the system's steady clock; others' numbers tell nothing.
milliseconds waitOf(const QMouseEvent& press, double) {
    if (QGuiApplication::platformName() != u"xcb") return 0ms;
    const auto now = std::chrono::steady_clock::now().time_since_epoch();
    const auto waited = std::chrono::duration_cast<milliseconds>(now) - milliseconds(press.timestamp());
    return waited > 0ms && waited < longestWait ? waited : 0ms;
}

// X counts from 8.
quint32 keyPlace(const QKeyEvent& press) {
    return press.nativeScanCode() < 8 ? 0 : press.nativeScanCode() - 8;
}

}  // namespace zeq

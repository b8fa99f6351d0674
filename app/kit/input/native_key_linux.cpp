#include "app/kit/input/native_key.h"

namespace zeq {

milliseconds keyTime(const QKeyEvent& press) {
    return milliseconds(press.timestamp());
}

// X counts from 8.
quint32 keyPlace(const QKeyEvent& press) {
    return press.nativeScanCode() < 8 ? 0 : press.nativeScanCode() - 8;
}

}  // namespace zeq

/*
 * Takes the event's own timestamp, in milliseconds, as the key's time.
 */
#include "app/kit/input/key_time.h"

namespace zeq {

milliseconds keyTime(const QKeyEvent& press) {
    return milliseconds(press.timestamp());
}

}  // namespace zeq

/*
 * Opens a serial port and waits until the bytes it hands on contain one whole line of the scale.
 */
#include "platform/serial_port.h"

#include <gtest/gtest.h>

#include <mutex>

#include "app/core/literals.h"
#include "tests/support/flow.h"

namespace zeq {

// tests/windows/with_scale plays it.
TEST(SerialPort, HandsOnWhatTheScaleSays) {
    std::mutex turn;
    QByteArray heard;
    const auto port = SerialPort::open(u"COM37"_s, [&](const QByteArray& bytes) {
        const std::lock_guard mine(turn);
        // Bytes can come in pieces, so they are gathered and the line is sought in the whole.
        heard += bytes;
    });
    ASSERT_TRUE(port);
    until([&] {
        const std::lock_guard mine(turn);
        return heard.contains("\n\r  250               \n\r");
    });
}

}  // namespace zeq

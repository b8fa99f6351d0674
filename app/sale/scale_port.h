#pragma once

#include "platform/serial_port.h"

namespace zeq {

/// `SerialPort::open` beside the window. Windows opens the port of a wireless device only when that device
/// answers, or gives up after some ten seconds, and closing takes its time, too. One that can't be opened
/// says that it is lost.
std::unique_ptr<SerialPort> openScalePort(const QString& name, SerialPort::Take take);

}  // namespace zeq

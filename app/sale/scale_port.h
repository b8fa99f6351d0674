#pragma once

#include "platform/serial_port.h"

namespace zeq {

using PortOpener = std::function<std::unique_ptr<SerialPort>(const QString& port, SerialPort::Take take)>;

/// Opens and closes ports beside the window. Windows opens the port of a wireless device only when that
/// device answers, or gives up after some ten seconds, and closing takes its time, too. One that can't be
/// opened says that it is lost.
PortOpener besideWindow(PortOpener open);

}  // namespace zeq

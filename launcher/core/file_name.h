#pragma once

#include <QString>

namespace zeq::install {

/// Whether Windows makes a file of just this name. It drops dots and blanks at the end, takes a colon for a
/// stream of another file, and "NUL.txt" for a device.
bool isPlainName(const QString& name);

}  // namespace zeq::install

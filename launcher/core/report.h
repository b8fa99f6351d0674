#pragma once

#include <QString>
#include <functional>

namespace zeq::setup {

/// Takes one line of what the installer tells; it ends with no line feed.
using Report = std::function<void(const QString& line)>;

}  // namespace zeq::setup

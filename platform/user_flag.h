#pragma once

#include <QString>
#include <optional>

namespace zeq {

/// Yes-or-no settings that this user's programs share: the registry's `Software\ZEQ\Terminal` on Windows.
/// None: never written, or something else stands there.
std::optional<bool> readUserFlag(const QString& name);

/// False: it could not be kept.
bool writeUserFlag(const QString& name, bool value);

}  // namespace zeq

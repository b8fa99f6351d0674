#pragma once

#include <QString>

#include "app/kit/theme.h"

namespace zeq {

/// "light", "dark" or "system", as the windows tell each other. Anything else is light.
ThemeModeChoice themeModeNamed(const QString& name);
QString nameOf(ThemeModeChoice mode);

}  // namespace zeq

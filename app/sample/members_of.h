#pragma once

#include "app/core/json.h"

namespace zeq::sample {

/// The member as a text; empty when it is absent or something else.
QString textOf(const Json& object, const char* key);
qint64 integerOf(const Json& object, const char* key, qint64 otherwise = 0);

}  // namespace zeq::sample

#pragma once

#include "app/core/error.h"
#include "app/database/live.h"

namespace zeq {

/// The answer, for rules: what can't be read isn't empty, and whoever depends on it has to refuse. Throws.
template <class T>
const T& readable(const Live<T>& live) {
    const T& value = *live;
    if (!live.error().isEmpty()) throw Failure(FailureKind::database, QStringLiteral("read"), live.error());
    return value;
}

}  // namespace zeq

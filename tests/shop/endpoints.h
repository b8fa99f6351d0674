#pragma once

#include "tests/shop/business.h"

namespace zeq {

/// Calls what stands at this path under /v1. Throws Refused.
Json answerEndpoint(const QString& method, const QString& path, Ask& ask);

/// Carries out a queued operation. Throws Refused.
Json applyOperation(const QString& type, Ask& ask);

}  // namespace zeq

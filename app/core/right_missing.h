#pragma once

#include "app/core/error.h"

namespace zeq {

/// Somebody came past a blocked button, or the right was taken away while a form was open. `text()` is the
/// sentence that they read.
class RightMissing : public Failure {
  public:
    RightMissing(const QString& right, const QString& refusal)
        : Failure(FailureKind::state, right, refusal) {}
};

}  // namespace zeq

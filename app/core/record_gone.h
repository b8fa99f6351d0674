#pragma once

#include "app/core/error.h"

namespace zeq {

/// What screens say of it.
inline const QString recordGoneText = QStringLiteral("Энэ бүртгэлийг өөр газар устгасан байна.");

/// Somebody else has deleted what was to be changed.
class RecordGone : public Failure {
  public:
    explicit RecordGone(const QString& what)
        : Failure(FailureKind::state, {}, what + QStringLiteral(" is not in the mirror")) {}
};

}  // namespace zeq

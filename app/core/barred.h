#pragma once

#include "app/core/error.h"

namespace zeq {

inline const QString recordGoneText = QStringLiteral("Энэ бүртгэлийг өөр газар устгасан байна.");

/// A person's way was barred by what somebody else did meanwhile: the record is gone, or the right was taken
/// away while a form was open. `text()` is the sentence that they read.
class Barred : public Failure {
  public:
    Barred(const QString& attempt, const QString& sentence)
        : Failure(FailureKind::state, attempt, sentence) {}
};

}  // namespace zeq

#pragma once

#include "app/core/error.h"

namespace zeq {

/// A part of the till's file can't be read any more: its disk failed. Another release would find it so, too.
class DamagedData : public Failure {
  public:
    DamagedData(QString attempt, QString text)
        : Failure(FailureKind::database, std::move(attempt), std::move(text)) {}
};

}  // namespace zeq

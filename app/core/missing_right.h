#pragma once

#include "app/core/error.h"

namespace zeq {

/// The person may not do this, or no longer: a right can be taken away while its form is open. `text` is the
/// sentence for the person.
class MissingRight : public Failure {
  public:
    using Failure::Failure;
};

}  // namespace zeq

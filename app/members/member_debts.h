#pragma once

#include <map>

#include "app/core/values.h"
#include "app/database/journal.h"

namespace zeq {

/// What members owe: the server's figures, and what this till has written since.
class MemberDebts {
  public:
    explicit MemberDebts(Database& database);
    /// By member id; who owes nothing isn't among them.
    std::map<QString, Tugriks> all();

  private:
    Database& database_;
    Journal journal_;
};

}  // namespace zeq

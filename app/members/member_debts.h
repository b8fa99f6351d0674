#pragma once

#include <QSet>
#include <map>

#include "app/core/values.h"
#include "app/database/journal.h"

namespace zeq {

/// What members owe: the newer of the server's figures and its answers to this till, and what this till has
/// written since.
class MemberDebts {
  public:
    explicit MemberDebts(Database& database);

    Task<> readAhead() { return journal_.readAhead(); }
    /// By member id; who owes nothing isn't among them.
    std::map<QString, Tugriks> all();
    /// The ids of this till's entries that count though the server hasn't taken them.
    QSet<QString> ownEntries();

  private:
    Database& database_;
    Journal journal_;
};

}  // namespace zeq

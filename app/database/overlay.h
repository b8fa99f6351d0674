#pragma once

#include <QString>
#include <QStringList>
#include <vector>

#include "app/core/json.h"
#include "app/database/database.h"

namespace zeq {

/// Something that this till did and that the mirrors don't show yet.
struct ReplayedOperation {
    QString id;
    QString type;
    Instant occurredAt;
    /// The server has taken it; only the next pull is missing.
    bool accepted = false;
    Json payload;
    /// None: the server hasn't answered, or said nothing.
    std::optional<Json> response;
};

/// This business's operations of these types, in queue order, to be replayed over the mirror rows. An
/// accepted one counts until a pull has caught up after it, a refused one never.
std::vector<ReplayedOperation> operationsToReplay(Database& database, const QStringList& types);
/// Those that the server has refused since then and nobody has put aside, in queue order. Refusals of which
/// nobody has to be told stay for years: whoever reads them often says from when on.
std::vector<ReplayedOperation> refusedOperations(Database& database, const QStringList& types,
                                                 Instant since = {});

}  // namespace zeq

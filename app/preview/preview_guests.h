#pragma once

#include <QUrlQuery>

#include "app/core/host.h"
#include "app/core/json.h"
#include "app/database/database.h"

namespace zeq {

/// What a server tells the front desk of members and their visits, from what this till keeps itself. `path`:
/// without "/v1". None: it asks for something else.
std::optional<Json> lookUpGuests(const Host& host, Database& database, const QString& path,
                                 const QUrlQuery& query);

}  // namespace zeq

#pragma once

#include "app/core/json.h"
#include "app/database/table.h"

namespace zeq {

namespace detail {
Json rowJson(const Table& table, const void* row);
}

/// The row with a member for each column, in their order: {"operationId":"…","createdAt":1700000000000}.
/// Times are milliseconds since 1970, what is missing is null, and JSON in a column stays a text.
template <class Row>
Json rowJson(const Row& row) {
    return detail::rowJson(tableOf<Row>(), &row);
}

}  // namespace zeq

/*
 * Maps the member row to local_members, keyed by id; the record sits whole in one column, so its
 * parts have no columns of their own to filter by.
 */
#include "app/database/rows/members.h"

#include "app/database/table.h"

namespace zeq {

template <>
const Table& tableOf<LocalMemberRow>() {
    using Row = LocalMemberRow;
    static const Table table("local_members", {"id"},
                             {
                                 {"id", &Row::id},
                                 {"record", &Row::record},
                                 {"read_at", &Row::readAt},
                                 {"registration", &Row::registration},
                             });
    return table;
}

}  // namespace zeq

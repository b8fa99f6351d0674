#include "app/database/rows/reports.h"

#include "app/database/table.h"

namespace zeq {

template <>
const Table& tableOf<LocalSumRow>() {
    using Row = LocalSumRow;
    static const Table table("local_sums", {"registration", "topic", "span", "key", "part"},
                             {
                                 {"registration", &Row::registration},
                                 {"topic", &Row::topic},
                                 {"span", &Row::span},
                                 {"key", &Row::key},
                                 {"part", &Row::part},
                                 {"name", &Row::name},
                                 {"code", &Row::code},
                                 {"group_id", &Row::groupId},
                                 {"receipts", &Row::receipts},
                                 {"lines", &Row::lines},
                                 {"quantity", &Row::quantity},
                                 {"gross", &Row::gross},
                                 {"discount", &Row::discount},
                                 {"amount", &Row::amount},
                                 {"first_at", &Row::firstAt},
                                 {"last_at", &Row::lastAt},
                             });
    return table;
}

}  // namespace zeq

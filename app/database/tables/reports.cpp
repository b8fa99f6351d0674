/*
 * Describes the tables local_sums and local_audit_entries by tying column names to members of
 * their row types. A caller asks tableOf for a row type; the first call builds the description and
 * later calls return that same object. The compiler checks the members but not the name strings,
 * so a renamed column has to be followed by hand wherever its name is spelled.
 */
#include "app/database/rows/reports.h"

#include "app/database/table.h"

namespace zeq {

template <>
const Table& tableOf<LocalSumRow>() {
    using Row = LocalSumRow;
    // Five columns together form the key, so two sums that differ only in part are two rows. The
    // columns from name to last_at stand outside the key and can't tell rows apart.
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

template <>
const Table& tableOf<LocalAuditEntryRow>() {
    using Row = LocalAuditEntryRow;
    // Here id alone is the key; registration is a plain column, so it doesn't separate two entries
    // with the same id.
    static const Table table("local_audit_entries", {"id"},
                             {
                                 {"id", &Row::id},
                                 {"registration", &Row::registration},
                                 {"at", &Row::at},
                                 {"actor_kind", &Row::actorKind},
                                 {"actor", &Row::actor},
                                 {"action", &Row::action},
                                 {"subject", &Row::subject},
                                 {"outcome", &Row::outcome},
                                 {"details", &Row::details},
                             });
    return table;
}

}  // namespace zeq

/*
 * Describes the tables for staff and roles, one static description for each row type, built when
 * tableOf is first called for it. The two belong together: a staff row names its roles in
 * role_ids, and a role row holds the permissions.
 */
#include "app/database/rows/staff.h"

#include "app/database/table.h"

namespace zeq {

template <>
const Table& tableOf<MirrorStaffRow>() {
    using Row = MirrorStaffRow;
    // All role ids of a person sit in the single column role_ids, not in a linking table, so a
    // change of roles rewrites that one value.
    static const Table table("mirror_staff", {"id"},
                             {
                                 {"id", &Row::id},
                                 {"branch_id", &Row::branchId},
                                 {"employee_code", &Row::employeeCode},
                                 {"display_name", &Row::displayName},
                                 {"email", &Row::email},
                                 {"phone", &Row::phone},
                                 {"job_title", &Row::jobTitle},
                                 {"pin_hash", &Row::pinHash},
                                 {"status", &Row::status},
                                 {"role_ids", &Row::roleIds},
                                 {"version", &Row::version},
                                 {"server_updated_at", &Row::serverUpdatedAt},
                                 {"generation", &Row::generation},
                             });
    return table;
}

template <>
const Table& tableOf<MirrorRoleRow>() {
    using Row = MirrorRoleRow;
    // The key is id, so code and display_name can change without making a new role. Since
    // permissions is one column, the whole set is read and written together.
    static const Table table("mirror_roles", {"id"},
                             {
                                 {"id", &Row::id},
                                 {"code", &Row::code},
                                 {"display_name", &Row::displayName},
                                 {"description", &Row::description},
                                 {"is_system", &Row::isSystem},
                                 {"permissions", &Row::permissions},
                                 {"version", &Row::version},
                                 {"server_updated_at", &Row::serverUpdatedAt},
                                 {"generation", &Row::generation},
                             });
    return table;
}

}  // namespace zeq

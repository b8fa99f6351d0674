/*
 * Maps dining tables and what happens at them, such as states, reservations, open orders and staff
 * assignments, to database tables, each through a static Table built on first use. The mirror
 * tables are keyed by id and the related ones point at a dining table through a plain table_id
 * column, so several rows may name the same table. The local ticket table is keyed by table and
 * station together instead. No link between the tables is declared in these definitions, so the
 * code that writes the rows has to keep the ids consistent.
 */
#include "app/database/rows/dining_tables.h"

#include "app/database/table.h"

namespace zeq {

// position, x and y are independent columns, so moving a table by its x and y leaves position
// unchanged. branch_id is not part of the key, so an id has to be unique across branches.
template <>
const Table& tableOf<MirrorDiningTableRow>() {
    using Row = MirrorDiningTableRow;
    static const Table table("mirror_dining_tables", {"id"},
                             {
                                 {"id", &Row::id},
                                 {"branch_id", &Row::branchId},
                                 {"name", &Row::name},
                                 {"zone", &Row::zone},
                                 {"seats", &Row::seats},
                                 {"position", &Row::position},
                                 {"active", &Row::active},
                                 {"x", &Row::x},
                                 {"y", &Row::y},
                                 {"width", &Row::width},
                                 {"height", &Row::height},
                                 {"shape", &Row::shape},
                                 {"version", &Row::version},
                                 {"server_updated_at", &Row::serverUpdatedAt},
                                 {"generation", &Row::generation},
                             });
    return table;
}

// table_id is an ordinary column, so states s1 and s2 may both belong to table t1, and a lookup by
// table_id has to choose among the rows it finds. Opening, release, bill request and cleaning have
// separate time columns, so recording one does not overwrite another.
template <>
const Table& tableOf<MirrorTableStateRow>() {
    using Row = MirrorTableStateRow;
    static const Table table("mirror_table_states", {"id"},
                             {
                                 {"id", &Row::id},
                                 {"table_id", &Row::tableId},
                                 {"branch_id", &Row::branchId},
                                 {"device_id", &Row::deviceId},
                                 {"order_id", &Row::orderId},
                                 {"reservation_id", &Row::reservationId},
                                 {"staff_id", &Row::staffId},
                                 {"opened_at", &Row::openedAt},
                                 {"released_at", &Row::releasedAt},
                                 {"release_reason", &Row::releaseReason},
                                 {"guests", &Row::guests},
                                 {"bill_requested_at", &Row::billRequestedAt},
                                 {"cleaned_at", &Row::cleanedAt},
                                 {"device_name", &Row::deviceName},
                                 {"version", &Row::version},
                                 {"generation", &Row::generation},
                             });
    return table;
}

// ends_at and ended_at are different columns with nearly the same name. If their members share a
// type, swapping the two pointers would still compile and would silently exchange the values, so
// check these pairs by eye after an edit.
template <>
const Table& tableOf<MirrorTableReservationRow>() {
    using Row = MirrorTableReservationRow;
    static const Table table("mirror_table_reservations", {"id"},
                             {
                                 {"id", &Row::id},
                                 {"branch_id", &Row::branchId},
                                 {"table_id", &Row::tableId},
                                 {"guest_name", &Row::guestName},
                                 {"phone", &Row::phone},
                                 {"party_size", &Row::partySize},
                                 {"note", &Row::note},
                                 {"starts_at", &Row::startsAt},
                                 {"ends_at", &Row::endsAt},
                                 {"state", &Row::state},
                                 {"ended_at", &Row::endedAt},
                                 {"version", &Row::version},
                                 {"server_updated_at", &Row::serverUpdatedAt},
                                 {"generation", &Row::generation},
                             });
    return table;
}

// The order lines sit in one column of the order row, not in a child table, so changing a single
// line means writing the whole lines value again. total_amount is stored beside it and is not
// computed by the table, so both have to be written together to agree.
template <>
const Table& tableOf<MirrorOpenTableOrderRow>() {
    using Row = MirrorOpenTableOrderRow;
    static const Table table("mirror_open_table_orders", {"id"},
                             {
                                 {"id", &Row::id},
                                 {"table_id", &Row::tableId},
                                 {"branch_id", &Row::branchId},
                                 {"state_id", &Row::stateId},
                                 {"device_id", &Row::deviceId},
                                 {"device_name", &Row::deviceName},
                                 {"staff_id", &Row::staffId},
                                 {"seq", &Row::seq},
                                 {"lines", &Row::lines},
                                 {"currency", &Row::currency},
                                 {"exponent", &Row::exponent},
                                 {"total_amount", &Row::totalAmount},
                                 {"version", &Row::version},
                                 {"server_updated_at", &Row::serverUpdatedAt},
                                 {"generation", &Row::generation},
                             });
    return table;
}

// staff_id and assigned_by_staff_id are two separate references and must not be mixed up. The key
// is id, so the key does not prevent two assignments for the same table_id and business_date; a
// reader has to expect more than one.
template <>
const Table& tableOf<MirrorTableAssignmentRow>() {
    using Row = MirrorTableAssignmentRow;
    static const Table table("mirror_table_assignments", {"id"},
                             {
                                 {"id", &Row::id},
                                 {"branch_id", &Row::branchId},
                                 {"table_id", &Row::tableId},
                                 {"staff_id", &Row::staffId},
                                 {"business_date", &Row::businessDate},
                                 {"assigned_at", &Row::assignedAt},
                                 {"assigned_by_staff_id", &Row::assignedByStaffId},
                                 {"device_id", &Row::deviceId},
                                 {"version", &Row::version},
                                 {"generation", &Row::generation},
                             });
    return table;
}

// The key is the pair of table_id and station. Table t1 with stations s1 and s2 has two rows, and
// a later write for t1 and s1 meets the first of them. number, lines and others are outside the
// key, so a new number does not create a further row. Unlike the mirror tables here, this one has
// no version or generation column.
template <>
const Table& tableOf<LocalTriedTicketRow>() {
    using Row = LocalTriedTicketRow;
    static const Table table("local_tried_tickets", {"table_id", "station"},
                             {
                                 {"table_id", &Row::tableId},
                                 {"station", &Row::station},
                                 {"number", &Row::number},
                                 {"lines", &Row::lines},
                                 {"others", &Row::others},
                             });
    return table;
}

}  // namespace zeq

/*
 * Maps kitchen routes, item pauses, order numbers and two local counters to tables. The mirror
 * tables are keyed by id, while the two counters track the day differently: one keeps a row per
 * day, the other keeps the date as a plain value in its row.
 */
#include "app/database/rows/kitchen.h"

#include "app/database/table.h"

namespace zeq {

// category_id and product_id are both present and neither is in the key, so the table itself does
// not decide which of two routes wins when one names the category and another the product.
template <>
const Table& tableOf<MirrorKitchenRouteRow>() {
    using Row = MirrorKitchenRouteRow;
    static const Table table("mirror_kitchen_routes", {"id"},
                             {
                                 {"id", &Row::id},
                                 {"branch_id", &Row::branchId},
                                 {"category_id", &Row::categoryId},
                                 {"product_id", &Row::productId},
                                 {"station", &Row::station},
                                 {"version", &Row::version},
                                 {"server_updated_at", &Row::serverUpdatedAt},
                                 {"generation", &Row::generation},
                             });
    return table;
}

// The key is id, so a lookup by product_id may find several pauses, and branch_id is needed to
// tell branches apart.
template <>
const Table& tableOf<MirrorItemPauseRow>() {
    using Row = MirrorItemPauseRow;
    static const Table table("mirror_item_pauses", {"id"},
                             {
                                 {"id", &Row::id},
                                 {"branch_id", &Row::branchId},
                                 {"product_id", &Row::productId},
                                 {"paused_at", &Row::pausedAt},
                                 {"staff_id", &Row::staffId},
                                 {"device_id", &Row::deviceId},
                                 {"generation", &Row::generation},
                             });
    return table;
}

// day is the key, so a new day gets a fresh row and the last value of earlier days remains until
// it is deleted.
template <>
const Table& tableOf<LocalKitchenTicketCounterRow>() {
    using Row = LocalKitchenTicketCounterRow;
    static const Table table("local_kitchen_ticket_counters", {"day"},
                             {
                                 {"day", &Row::day},
                                 {"last", &Row::last},
                             });
    return table;
}

// number, prefix and business_date are stored apart and none of them is in the key. The same
// number can therefore appear on two dates, and a search by number alone may return both.
template <>
const Table& tableOf<MirrorOrderNumberRow>() {
    using Row = MirrorOrderNumberRow;
    static const Table table("mirror_order_numbers", {"id"},
                             {
                                 {"id", &Row::id},
                                 {"branch_id", &Row::branchId},
                                 {"number", &Row::number},
                                 {"prefix", &Row::prefix},
                                 {"business_date", &Row::businessDate},
                                 {"order_id", &Row::orderId},
                                 {"dine", &Row::dine},
                                 {"state", &Row::state},
                                 {"summary", &Row::summary},
                                 {"device_id", &Row::deviceId},
                                 {"staff_id", &Row::staffId},
                                 {"created_at", &Row::createdAt},
                                 {"ready_at", &Row::readyAt},
                                 {"handed_at", &Row::handedAt},
                                 {"version", &Row::version},
                                 {"generation", &Row::generation},
                             });
    return table;
}

// A row made from the defaults has an empty prefix, start_number 1, an empty business_date and
// last_number 0. The empty date equals no real date, so such a row cannot be mistaken for one
// already used today. Moving to a new day changes this row instead of adding one.
template <>
const Table& tableOf<LocalCounterNumberingRow>() {
    using Row = LocalCounterNumberingRow;
    static const Table table("local_counter_numbering", {"id"},
                             {
                                 {"id", &Row::id},
                                 {"prefix", &Row::prefix, "''"},
                                 {"start_number", &Row::startNumber, "1"},
                                 {"business_date", &Row::businessDate, "''"},
                                 {"last_number", &Row::lastNumber, "0"},
                             });
    return table;
}

}  // namespace zeq

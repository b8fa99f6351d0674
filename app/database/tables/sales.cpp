/*
 * Ties the row types for sales, returns, payment requests, parked orders, payment methods and
 * operational policies to their tables. Each specialization of tableOf keeps its own static
 * description, built on the first call and shared afterwards. The column lists give a name and a
 * member pointer but no SQL type, so what a column holds follows from the type of the member. Some
 * columns carry an SQL literal as a third item.
 */
#include "app/database/rows/sales.h"

#include "app/database/table.h"

namespace zeq {

template <>
const Table& tableOf<LocalSaleRow>() {
    using Row = LocalSaleRow;
    // The literal for registration is SQL inside a C++ string: the two single quotes are the empty
    // text in SQL and must stay. With them removed, no SQL value would be left.
    static const Table table("local_sales", {"id"},
                             {
                                 {"id", &Row::id},
                                 {"number", &Row::number},
                                 {"completed_at", &Row::completedAt},
                                 {"branch_id", &Row::branchId},
                                 {"storage_id", &Row::storageId},
                                 {"due_amount", &Row::dueAmount},
                                 {"snapshot", &Row::snapshot},
                                 {"registration", &Row::registration, "''"},
                             });
    return table;
}

template <>
const Table& tableOf<LocalSaleReturnRow>() {
    using Row = LocalSaleReturnRow;
    // A return has its own id and points to its sale through sale_id. As sale_id isn't part of the
    // key, one sale can have several returns, for example two rows with different ids and the same
    // sale_id. The literal for stage needs its inner quotes, since a bare done would be read by
    // SQL as a name, not as text.
    static const Table table("local_sale_returns", {"id"},
                             {
                                 {"id", &Row::id},
                                 {"number", &Row::number},
                                 {"sale_id", &Row::saleId},
                                 {"completed_at", &Row::completedAt},
                                 {"amount", &Row::amount},
                                 {"snapshot", &Row::snapshot},
                                 {"server_order_id", &Row::serverOrderId},
                                 {"stage", &Row::stage, "'done'"},
                                 {"registration", &Row::registration, "''"},
                             });
    return table;
}

template <>
const Table& tableOf<LocalPaymentRequestRow>() {
    using Row = LocalPaymentRequestRow;
    // The key is number, not an id as in the other tables of this file, so a second request with
    // the same number is the same row. The columns state, checked_at, checks and detail can change
    // without touching that key.
    static const Table table("local_payment_requests", {"number"},
                             {
                                 {"number", &Row::number},
                                 {"reference", &Row::reference},
                                 {"method_id", &Row::methodId},
                                 {"method_name", &Row::methodName},
                                 {"amount", &Row::amount},
                                 {"purpose", &Row::purpose},
                                 {"state", &Row::state},
                                 {"started_at", &Row::startedAt},
                                 {"checked_at", &Row::checkedAt},
                                 {"checks", &Row::checks},
                                 {"detail", &Row::detail},
                                 {"registration", &Row::registration},
                             });
    return table;
}

template <>
const Table& tableOf<LocalParkedOrderRow>() {
    using Row = LocalParkedOrderRow;
    // Both kind and slot stand outside the key, so this description lets two parked orders share a
    // slot as long as their ids differ.
    static const Table table("local_parked_orders", {"id"},
                             {
                                 {"id", &Row::id},
                                 {"kind", &Row::kind},
                                 {"slot", &Row::slot},
                                 {"parked_at", &Row::parkedAt},
                                 {"snapshot", &Row::snapshot},
                                 {"registration", &Row::registration, "''"},
                             });
    return table;
}

template <>
const Table& tableOf<MirrorPaymentMethodRow>() {
    using Row = MirrorPaymentMethodRow;
    // The columns code and sort_order are not part of the key: a method keeps its row when either
    // changes, because id identifies it.
    static const Table table("mirror_payment_methods", {"id"},
                             {
                                 {"id", &Row::id},
                                 {"code", &Row::code},
                                 {"kind", &Row::kind},
                                 {"display_name", &Row::displayName},
                                 {"enabled", &Row::enabled},
                                 {"sort_order", &Row::sortOrder},
                                 {"version", &Row::version},
                                 {"server_updated_at", &Row::serverUpdatedAt},
                                 {"generation", &Row::generation},
                             });
    return table;
}

template <>
const Table& tableOf<MirrorOperationalPolicyRow>() {
    using Row = MirrorOperationalPolicyRow;
    // The two basis point columns count hundredths of a percent, so 1250 stands for 12.5 percent
    // and 10000 for the whole. Only service_charge_basis_points carries the literal 0; it has no
    // inner quotes because it is a number and not text.
    static const Table table("mirror_operational_policies", {"id"},
                             {
                                 {"id", &Row::id},
                                 {"branch_id", &Row::branchId},
                                 {"stock_policy", &Row::stockPolicy},
                                 {"max_manual_discount_basis_points", &Row::maxManualDiscountBasisPoints},
                                 {"void_needs_reason", &Row::voidNeedsReason},
                                 {"service_charge_basis_points", &Row::serviceChargeBasisPoints, "0"},
                                 {"service_charge_product_id", &Row::serviceChargeProductId},
                                 {"version", &Row::version},
                                 {"server_updated_at", &Row::serverUpdatedAt},
                                 {"generation", &Row::generation},
                             });
    return table;
}

}  // namespace zeq

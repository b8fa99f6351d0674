/*
 * Resolves a kind of server record to the local table that keeps its copies. One list, built on
 * first use, serves both lookups: findMirror walks it and mirrorTableFor asks findMirror, so a
 * pair added to the list is known to both at once. They differ in what an unknown kind gets: null
 * from the one, a Failure from the other.
 */
#include "app/database/mirrors.h"

#include "app/core/error.h"
#include "app/core/literals.h"

namespace zeq {

// The pairs are written out because a table's name doesn't follow from its kind: "stock" is kept
// in mirror_stock_levels, "dining_table_state" in mirror_table_states.
const std::vector<Mirror>& mirrors() {
    // Built at the first call and kept from then on, so callers may hold on to the reference. C++
    // lets one thread build it while others wait.
    static const std::vector<Mirror> all{
        {u"branch"_s, tableNamed("mirror_branches")},
        {u"tax_category"_s, tableNamed("mirror_tax_categories")},
        {u"tax_rule"_s, tableNamed("mirror_tax_rules")},
        {u"product_category"_s, tableNamed("mirror_product_categories")},
        {u"product"_s, tableNamed("mirror_products")},
        {u"barcode"_s, tableNamed("mirror_barcodes")},
        {u"payment_method"_s, tableNamed("mirror_payment_methods")},
        {u"storage"_s, tableNamed("mirror_storages")},
        {u"stock"_s, tableNamed("mirror_stock_levels")},
        {u"operational_policy"_s, tableNamed("mirror_operational_policies")},
        {u"customer_loan_balance"_s, tableNamed("mirror_loan_balances")},
        {u"dining_table"_s, tableNamed("mirror_dining_tables")},
        {u"dining_table_state"_s, tableNamed("mirror_table_states")},
        {u"table_reservation"_s, tableNamed("mirror_table_reservations")},
        {u"staff"_s, tableNamed("mirror_staff")},
        {u"roles"_s, tableNamed("mirror_roles")},
        {u"supplier"_s, tableNamed("mirror_suppliers")},
        {u"tag"_s, tableNamed("mirror_tags")},
        {u"discount_rule"_s, tableNamed("mirror_discount_rules")},
        {u"member_tier"_s, tableNamed("mirror_member_tiers")},
        {u"kitchen_route"_s, tableNamed("mirror_kitchen_routes")},
        {u"open_table_order"_s, tableNamed("mirror_open_table_orders")},
        {u"booking_resource"_s, tableNamed("mirror_booking_resources")},
        {u"branch_hours"_s, tableNamed("mirror_branch_hours")},
        {u"appointment"_s, tableNamed("mirror_appointments")},
        {u"appointment_service"_s, tableNamed("mirror_appointment_services")},
        {u"item_pause"_s, tableNamed("mirror_item_pauses")},
        {u"order_number"_s, tableNamed("mirror_order_numbers")},
        {u"table_assignment"_s, tableNamed("mirror_table_assignments")},
        {u"transfer"_s, tableNamed("mirror_transfers")},
        {u"goods_receipt"_s, tableNamed("mirror_goods_receipts")},
    };
    return all;
}

const Table* findMirror(const QString& entityType) {
    // The text has to match exactly, letter case included.
    for (const Mirror& mirror : mirrors()) {
        if (mirror.entityType == entityType) return mirror.table;
    }
    return nullptr;
}

const Table& mirrorTableFor(const QString& entityType) {
    if (const Table* table = findMirror(entityType)) return *table;
    // The message names the kind that was asked for.
    throw Failure(FailureKind::argument, u"entityType"_s, u"not mirrored: "_s + entityType);
}

}  // namespace zeq

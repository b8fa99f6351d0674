/*
 * Brings the local database to schemaVersion, the number SQLite keeps in the file as user_version.
 * A new database gets all tables at once in their present form; an older one goes through the
 * steps from its own version onwards. Tables, changed data and the new number are committed
 * together, so a failure leaves the old state with the old number. Column and table definitions
 * come from the table descriptions, while the steps merely name them.
 */
#include "app/database/migrations.h"

#include <sqlite3.h>

#include "app/core/error.h"
#include "app/core/literals.h"
#include "app/database/table.h"
#include "app/database/way_back.h"

namespace zeq {

void execute(sqlite3* connection, const QByteArray& sql) {
    if (sqlite3_exec(connection, sql.constData(), nullptr, nullptr, nullptr) == SQLITE_OK) return;
    throw Failure(FailureKind::database, QString::fromUtf8(sql),
                  QString::fromUtf8(sqlite3_errmsg(connection)));
}

// The callback runs for each row, so the last one would win; without a row the result is 0. Text
// that isn't a number also becomes 0.
int readNumber(sqlite3* connection, const char* pragma) {
    const QByteArray sql = QByteArray("PRAGMA ") + pragma;
    int number = 0;
    const auto take = [](void* result, int, char** values, char**) {
        *static_cast<int*>(result) = QByteArray(values[0]).toInt();
        return 0;
    };
    if (sqlite3_exec(connection, sql.constData(), take, &number, nullptr) != SQLITE_OK) {
        throw Failure(FailureKind::database, QString::fromUtf8(sql),
                      QString::fromUtf8(sqlite3_errmsg(connection)));
    }
    return number;
}

namespace {

struct Addition {
    const char* table;
    std::vector<const char*> columns;
};

/// What leads from one version to the next. Tables are created in their present form, so a later step may
/// find its columns there already. `fetchAgain` makes the next pull start from the beginning.
struct Step {
    std::vector<const char*> create;
    std::vector<Addition> add;
    std::vector<const char*> run;
    bool fetchAgain = false;
};

// Lets the steps below spell out their last value by name, where a bare "true" would say nothing.
constexpr bool fetchAgain = true;

/// The step at place 0 leads from version 1 to 2.
const std::vector<Step>& steps() {
    // The place in this list is the version, so steps may only be appended: one inserted or
    // removed would shift all behind it. A database at version 13 begins at place 12, which
    // multiplies the fiscal totals by 100. The list needs schemaVersion - 1 steps, and a new one
    // goes together with a higher schemaVersion. A new database skips them all, so what it needs
    // must be in the table descriptions.
    static const std::vector<Step> all{
        {{"mirror_branches", "mirror_tax_categories", "mirror_tax_rules", "mirror_product_categories",
          "mirror_products", "mirror_barcodes", "mirror_payment_methods", "sync_pull_states"}},
        {{"mirror_storages", "local_sales", "local_stock_movements", "outbox_records", "sync_push_states"},
         {},
         {},
         fetchAgain},
        {{},
         {{"local_sales", {"registration"}},
          {"local_stock_movements", {"registration"}},
          {"outbox_records", {"registration"}}},
         {"UPDATE local_sales SET registration = "
          "COALESCE((SELECT tenant_id FROM device_registrations WHERE id = 1), '')",
          "UPDATE local_stock_movements SET registration = "
          "COALESCE((SELECT tenant_id FROM device_registrations WHERE id = 1), '')",
          "UPDATE outbox_records SET registration = "
          "COALESCE((SELECT tenant_id FROM device_registrations WHERE id = 1), '')"}},
        {{"mirror_stock_levels", "mirror_operational_policies", "stock_level_answers"}, {}, {}, fetchAgain},
        {{"mirror_loan_balances", "local_loan_entries", "loan_balance_answers"}, {}, {}, fetchAgain},
        {{"local_goods_receipts", "local_transfers"}},
        {{"local_sale_returns"}},
        {{"mirror_dining_tables", "mirror_table_states", "mirror_table_reservations"}, {}, {}, fetchAgain},
        {{}, {{"local_sale_returns", {"stage"}}}},
        {{"fiscal_filings"}},
        {{"fiscal_terminal_settings"},
         {{"mirror_branches",
           {"fiscal_merchant_tin", "fiscal_branch_no", "fiscal_district_code", "location_latitude",
            "location_longitude", "location_accuracy_m"}},
          {"mirror_product_categories", {"classification_code"}},
          {"mirror_products", {"classification_code", "tax_product_code", "excise_stamp_required"}},
          {"fiscal_filings", {"kind", "origin_sale_id", "inactive_id", "buyer_tin", "buyer_name"}}},
         {},
         fetchAgain},
        {{"fiscal_barcode_codes"}},
        {{},
         {},
         {"UPDATE fiscal_filings SET total_vat = total_vat * 100, total_city_tax = total_city_tax * 100"}},
        {{}, {{"fiscal_terminal_settings", {"credit_sale"}}}},
        {{"mirror_staff", "mirror_roles", "mirror_suppliers", "pending_mirror_edits"}, {}, {}, fetchAgain},
        {{}, {{"mirror_products", {"city_tax_category_id", "image_url"}}}, {}, fetchAgain},
        {{"local_parked_orders"}},
        {{"mirror_tags", "mirror_discount_rules", "mirror_member_tiers"},
         {{"mirror_products", {"tag_ids"}}},
         {},
         fetchAgain},
        {{"mirror_kitchen_routes", "local_kitchen_ticket_counters"}, {}, {}, fetchAgain},
        {{}, {{"mirror_table_states", {"staff_id"}}}, {}, fetchAgain},
        {{},
         {{"mirror_dining_tables", {"x", "y", "width", "height", "shape"}},
          {"mirror_table_states", {"guests", "bill_requested_at", "cleaned_at"}}},
         {},
         fetchAgain},
        {{},
         {{"mirror_operational_policies", {"service_charge_basis_points", "service_charge_product_id"}}},
         {},
         fetchAgain},
        {{"mirror_open_table_orders", "local_sequences"}, {}, {}, fetchAgain},
        {{"mirror_booking_resources", "mirror_branch_hours", "mirror_appointments",
          "mirror_appointment_services"},
         {{"mirror_products", {"duration_minutes"}}},
         {},
         fetchAgain},
        {{"mirror_item_pauses"}, {{"mirror_table_states", {"device_name"}}}, {}, fetchAgain},
        {{}, {{"mirror_staff", {"job_title"}}}, {}, fetchAgain},
        {{"mirror_order_numbers", "local_counter_numbering"}, {}, {}, fetchAgain},
        {{"mirror_table_assignments"}, {}, {}, fetchAgain},
        {{"mirror_transfers"}, {}, {}, fetchAgain},
        {{"local_drawer_days"}},
        {{"local_drawer_moves"}},
        {{"mirror_goods_receipts"}, {}, {}, fetchAgain},
        {{"product_library_rows", "product_library_states"}},
    };
    return all;
}

// Adds only what is absent. The callback takes values[1], because table_info gives the column's
// name in second place.
void addMissingColumns(sqlite3* connection, const Addition& addition) {
    std::vector<QByteArray> present;
    const auto take = [](void* result, int, char** values, char**) {
        static_cast<std::vector<QByteArray>*>(result)->push_back(values[1]);
        return 0;
    };
    sqlite3_exec(connection, QByteArray("PRAGMA table_info(") + addition.table + ")", take, &present,
                 nullptr);
    // The results of both lookups are used without a check, so a table or column that a step names
    // has to stay in the present descriptions.
    const Table& table = *tableNamed(addition.table);
    for (const char* column : addition.columns) {
        // Coming from version 2, local_sales has just been created with its registration column,
        // and adding it again would be an error. A database that stood at version 3 with the older
        // table still gets it here.
        if (std::find(present.begin(), present.end(), column) != present.end()) continue;
        execute(connection, table.addColumnStatement(*table.column(column)));
    }
}

// The order matters: statements in `run` may fill columns that `add` has just made, as the step at
// place 2 does with registration. The cursor comes last; its table exists from the step at place 0
// on.
void take(sqlite3* connection, const Step& step) {
    for (const char* table : step.create)
        execute(connection, tableNamed(table)->createStatement());
    for (const Addition& addition : step.add)
        addMissingColumns(connection, addition);
    for (const char* sql : step.run)
        execute(connection, sql);
    if (step.fetchAgain) execute(connection, "UPDATE sync_pull_states SET cursor = NULL");
}

void migrate(sqlite3* connection, int from) {
    if (from > schemaVersion) {
        throw Failure(FailureKind::state, {},
                      u"Local database v%1 is newer than this build (v%2)."_s.arg(from).arg(schemaVersion));
    }
    if (from < 0) throw Failure(FailureKind::state, {}, u"No migration from local database v%1."_s.arg(from));
    // SQLite gives 0 for a file in which nobody has set a version, so this is a database without
    // tables of ours.
    if (from == 0) {
        for (const Table* table : allTables())
            execute(connection, table->createStatement());
    } else {
        // The version reached by one step is the start of the next: from 30 the first is
        // steps()[29], which leads to 31. When `from` is already schemaVersion, nothing runs.
        for (int version = from; version < schemaVersion; ++version)
            take(connection, steps()[version - 1]);
    }
}

}  // namespace

void bringToSchemaVersion(sqlite3* connection) {
    if (readNumber(connection, "user_version") == schemaVersion) return;
    // Comes before the transaction and only for a real upgrade: neither a new database nor one
    // that migrate will refuse gets here.
    if (const int from = readNumber(connection, "user_version"); from > 0 && from < schemaVersion)
        keepWayBack(connection);
    // One transaction, the version with it: a step that multiplies amounts must never run twice.
    execute(connection, "BEGIN IMMEDIATE");
    try {
        // Read again under the write lock, since another connection may have upgraded the file
        // after the first look. Its steps are then not taken a second time.
        migrate(connection, readNumber(connection, "user_version"));
        execute(connection, "PRAGMA user_version = " + QByteArray::number(schemaVersion));
        execute(connection, "COMMIT");
    } catch (...) {
        // Goes past execute on purpose: a failed rollback must not throw and take the place of the
        // error that is passed on.
        sqlite3_exec(connection, "ROLLBACK", nullptr, nullptr, nullptr);
        throw;
    }
}

}  // namespace zeq

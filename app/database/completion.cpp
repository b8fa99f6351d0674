/*
 * Fills in what an opened file still lacks after its schema version has been settled: tables,
 * columns of mirrored records, indexes and a few rows in today's form. completeFile runs the steps
 * in a fixed order on the connection it is given, since later ones lean on earlier ones: indexes
 * and updates need their tables and columns. addMirrorColumns compares the mirrors' descriptions
 * with what presentColumns finds in the file. Nothing is remembered between runs, so the file
 * itself shows what is left to do.
 */
#include "app/database/completion.h"

#include <sqlite3.h>

#include <QSet>

#include "app/core/error.h"
#include "app/database/migrations.h"
#include "app/database/mirrors.h"
#include "app/database/outbox.h"
#include "app/database/table.h"

namespace zeq {

namespace {

// Earlier releases told only by the decision that a refused operation was put aside. The plus sign makes
// SQLite look at what is refused at present.
constexpr const char* putAside = R"(
    UPDATE outbox_records SET state = 'aside' WHERE state IN ('rejected', 'blocked')
        AND registration = (SELECT COALESCE(tenant_id, '') FROM device_registrations WHERE id = 1)
        AND +operation_id IN (SELECT operation_id FROM refusal_decisions WHERE put_aside_at IS NOT NULL))";

// Earlier releases wrote a "?" before the id of an entry that the server's figure may have.
constexpr const char* doubts = R"(
    INSERT OR IGNORE INTO doubted_entries (operation_id, id) SELECT COALESCE((SELECT m.operation_id
        FROM local_stock_movements m WHERE m.id = substr(t.id, 2)), substr(t.id, 2)), substr(t.id, 2)
        FROM told_entries t WHERE t.id LIKE '?%';
    DELETE FROM told_entries WHERE id LIKE '?%')";

// Each costs nothing when the index is there, so that every file has them.
constexpr const char* indexes[] = {
    // A sale waits for each index that its operations belong to: this one and that of their ids.
    "CREATE INDEX IF NOT EXISTS outbox_records_queue_idx ON outbox_records "
    "(registration, state, seq, operation_type)",
    "CREATE INDEX IF NOT EXISTS outbox_records_answered_idx ON outbox_records (resolved_at, operation_type) "
    "WHERE resolved_at IS NOT NULL",
    "CREATE INDEX IF NOT EXISTS outbox_records_put_off_idx ON outbox_records (registration, reason_code) "
    "WHERE state = 'pending' AND reason_code IS NOT NULL",
    "DROP INDEX IF EXISTS outbox_records_drain_idx",
    "DROP INDEX IF EXISTS outbox_records_resolved_idx",
    "DROP INDEX IF EXISTS outbox_records_answer_idx",
    "DROP INDEX IF EXISTS outbox_records_pending_idx",
    "CREATE INDEX IF NOT EXISTS outbox_records_refused_idx ON outbox_records "
    "(registration, state, group_id, operation_type) WHERE state IN ('rejected', 'blocked')",
    "CREATE INDEX IF NOT EXISTS outbox_records_errors_idx ON outbox_records (occurred_at) "
    "WHERE operation_type = 'app_error'",
    "CREATE INDEX IF NOT EXISTS outbox_records_appointments_idx ON outbox_records "
    "(CASE WHEN json_valid(payload) THEN payload ->> '$.id' END) WHERE operation_type = 'appointment.state'",
    "CREATE INDEX IF NOT EXISTS outbox_records_bookings_idx ON outbox_records (state) "
    "WHERE operation_type = 'appointment.book'",
    "CREATE INDEX IF NOT EXISTS outbox_records_reservations_idx ON outbox_records (seq) "
    "WHERE operation_type = 'reservation.book'",
    // Thousands of products may be changed at once.
    "CREATE INDEX IF NOT EXISTS pending_mirror_edits_operation_idx ON pending_mirror_edits (operation_id)",
    "CREATE INDEX IF NOT EXISTS pending_mirror_edits_record_idx ON pending_mirror_edits "
    "(entity_type, entity_id)",
    "CREATE INDEX IF NOT EXISTS mirror_appointments_time_idx ON mirror_appointments (branch_id, starts_at)",
    "CREATE INDEX IF NOT EXISTS mirror_appointments_visit_idx ON mirror_appointments (substr(id, 25))",
    "CREATE INDEX IF NOT EXISTS mirror_appointment_services_idx ON mirror_appointment_services "
    "(appointment_id)",
    "CREATE INDEX IF NOT EXISTS mirror_table_states_latest_idx ON mirror_table_states (table_id, opened_at)",
    "CREATE INDEX IF NOT EXISTS mirror_table_states_held_idx ON mirror_table_states (table_id) "
    "WHERE released_at IS NULL",
    "CREATE INDEX IF NOT EXISTS mirror_table_assignments_day_idx ON mirror_table_assignments (business_date)",
    "CREATE INDEX IF NOT EXISTS mirror_table_reservations_time_idx ON mirror_table_reservations (starts_at)",
    "CREATE INDEX IF NOT EXISTS mirror_order_numbers_day_idx ON mirror_order_numbers (business_date)",
    "CREATE INDEX IF NOT EXISTS mirror_stock_levels_product_idx ON mirror_stock_levels (product_id)",
    "CREATE INDEX IF NOT EXISTS mirror_goods_receipts_list_idx ON mirror_goods_receipts "
    "(received_at, reference)",
    "CREATE INDEX IF NOT EXISTS mirror_transfers_list_idx ON mirror_transfers (created_at, reference)",
    "CREATE INDEX IF NOT EXISTS mirror_barcodes_code_idx ON mirror_barcodes (code)",
    "CREATE INDEX IF NOT EXISTS mirror_barcodes_product_idx ON mirror_barcodes (product_id)",
    // A sum is sought without reading the sales themselves.
    "DROP INDEX IF EXISTS local_sales_list_idx",
    "CREATE INDEX IF NOT EXISTS local_sales_page_idx ON local_sales "
    "(registration, completed_at, number, due_amount)",
    // Most sales are nobody's: their text isn't read for it.
    "DROP INDEX IF EXISTS local_sales_member_idx",
    "CREATE INDEX IF NOT EXISTS local_sales_members_idx ON local_sales "
    "(CASE WHEN json_valid(snapshot) THEN snapshot ->> '$.customer_id' END, completed_at) "
    "WHERE instr(snapshot, '\"customer_id\":null') = 0",
    "CREATE INDEX IF NOT EXISTS local_stock_movements_operation_idx ON local_stock_movements (operation_id)",
    "CREATE INDEX IF NOT EXISTS local_stock_movements_item_idx ON local_stock_movements (item_id, "
    "occurred_at)",
    "CREATE INDEX IF NOT EXISTS local_stock_movements_time_idx ON local_stock_movements "
    "(registration, occurred_at)",
    "CREATE INDEX IF NOT EXISTS local_loan_entries_customer_idx ON local_loan_entries (customer_id)",
    "CREATE INDEX IF NOT EXISTS local_loan_entries_time_idx ON local_loan_entries (registration, "
    "occurred_at)",
    // Most products have none of their own, and each one that is sold for the first time is asked for.
    "CREATE INDEX IF NOT EXISTS fiscal_barcode_codes_known_idx ON fiscal_barcode_codes (barcode) "
    "WHERE TRIM(COALESCE(code, '')) <> ''",
    "CREATE INDEX IF NOT EXISTS fiscal_filings_origin_idx ON fiscal_filings (origin_sale_id) "
    "WHERE origin_sale_id IS NOT NULL",
    "CREATE INDEX IF NOT EXISTS fiscal_filings_open_idx ON fiscal_filings (registration) "
    "WHERE state IN ('sending', 'unknown')",
    "CREATE INDEX IF NOT EXISTS fiscal_filings_ddtd_idx ON fiscal_filings "
    "(registration, ddtd, sale_id, origin_sale_id)",
    "CREATE INDEX IF NOT EXISTS fiscal_filings_odd_idx ON fiscal_filings (registration) "
    "WHERE state <> 'accepted' OR kind = 'deletion'",
    "CREATE INDEX IF NOT EXISTS fiscal_receipt_codes_code_idx ON fiscal_receipt_codes (code)",
    "CREATE INDEX IF NOT EXISTS payment_requests_reference_idx ON local_payment_requests (reference)",
    "CREATE INDEX IF NOT EXISTS payment_requests_time_idx ON local_payment_requests (started_at)",
    "CREATE INDEX IF NOT EXISTS payment_requests_open_idx ON local_payment_requests (number) "
    "WHERE state = 'waiting'",
    "DROP INDEX IF EXISTS payment_requests_unused_idx",
    "CREATE INDEX IF NOT EXISTS payment_requests_spare_idx ON local_payment_requests (number) "
    "WHERE state IN ('waiting', 'confirmed') AND detail = '' AND purpose = 'sale'",
    "CREATE INDEX IF NOT EXISTS local_sale_returns_sale_idx ON local_sale_returns (sale_id)",
    "DROP INDEX IF EXISTS local_sale_returns_time_idx",
    "CREATE INDEX IF NOT EXISTS local_sale_returns_list_idx ON local_sale_returns "
    "(registration, completed_at, number)",
    "CREATE INDEX IF NOT EXISTS local_sale_returns_open_idx ON local_sale_returns (completed_at) "
    "WHERE stage <> 'done'",
    "CREATE INDEX IF NOT EXISTS local_drawer_days_closed_idx ON local_drawer_days (closed_at)",
    "CREATE INDEX IF NOT EXISTS local_drawer_moves_day_idx ON local_drawer_moves (day_id)",
    "CREATE INDEX IF NOT EXISTS local_audit_entries_at_idx ON local_audit_entries (registration, at)",
};

/// "mirror_products.name"
QSet<QByteArray> presentColumns(sqlite3* connection) {
    // One query serves for all tables, so that addMirrorColumns needn't ask SQLite about each
    // column. A table t with the columns a and b yields "t.a" and "t.b".
    QSet<QByteArray> columns;
    // Without a capture the lambda turns into the plain function pointer that sqlite3_exec wants;
    // the set therefore comes in through the untyped first argument.
    const auto take = [](void* result, int, char** values, char**) {
        // SQLite's text lasts only for this call; the QByteArray made from it holds a copy.
        static_cast<QSet<QByteArray>*>(result)->insert(values[0]);
        // Anything but 0 would make sqlite3_exec stop after this row, and the columns behind it
        // would look missing.
        return 0;
    };
    sqlite3_exec(connection,
                 "SELECT t.name || '.' || c.name FROM sqlite_master t, pragma_table_info(t.name) c "
                 "WHERE t.type = 'table'",
                 take, &columns, nullptr);
    return columns;
}

/// What the server has begun to tell. In a table of the till's own a missing column is damage, or a step that
/// somebody forgot in migrations.cpp.
void addMirrorColumns(sqlite3* connection) {
    // Read once, before anything is altered, and not updated in the loop: each pair of table and
    // column may come up only once in mirrors(), or the second ALTER would meet a column that is
    // already there.
    const auto present = presentColumns(connection);
    // One flag for all mirrors: a single new column in one table clears the cursor in every row of
    // sync_pull_states, not just that of its own mirror.
    bool isNew = false;
    for (const Mirror& mirror : mirrors()) {
        for (const Column& column : mirror.table->columns()) {
            // Compared byte by byte, while SQLite ignores case in column names. A description that
            // differs from the file only in case would count as missing here and then be refused
            // as a duplicate.
            if (present.contains(mirror.table->name() + '.' + column.name)) continue;
            // SQLite fills the rows that exist with the column's default, or NULL without one. It
            // refuses a NOT NULL column that has no default other than NULL, so a new mirror
            // column must allow for that.
            execute(connection, mirror.table->addColumnStatement(column));
            isNew = true;
        }
    }
    // The records that are here already have it at the server.
    if (isNew) execute(connection, "UPDATE sync_pull_states SET cursor = NULL");
}

}  // namespace

// Database::open calls this each time it opens a file for writing, or one in memory, but not for a
// connection that only reads. A step added here must therefore find nothing to do the second time.
// When an exception leaves it, the connection is closed and the next statement opens the file
// anew.
void completeFile(sqlite3* connection) {
    for (const Table* table : allTables())
        execute(connection, table->createStatement());
    // Before the indexes: one of them may name a column that an older file gets only here, and
    // SQLite won't create an index on a column it doesn't know.
    addMirrorColumns(connection);
    // IF NOT EXISTS looks at the name alone. An index whose columns or condition change needs a
    // new name and a DROP for the old one, as with local_sales_list_idx and local_sales_page_idx;
    // otherwise older files keep the former shape.
    for (const char* index : indexes)
        execute(connection, index);
    // SQLite uses a partial index only where a query's own condition implies the index's, hence
    // the shared text from ReplayedIndex. If that text changes, this name must change too, or
    // files that have the index keep the old condition.
    execute(connection,
            "CREATE INDEX IF NOT EXISTS outbox_records_waiting_idx ON outbox_records "
            "(resolved_at, operation_type) WHERE " +
                ReplayedIndex::waiting());
    // The columns stand the other way round than in the index above: this one finds an operation
    // type first and then a span of resolved_at within it, that one starts from the time.
    execute(connection,
            "CREATE INDEX IF NOT EXISTS outbox_records_replayed_idx ON outbox_records "
            "(operation_type, resolved_at) WHERE " +
                ReplayedIndex::answered());
    // The orders themselves say what the kitchen has.
    execute(connection, "DROP TABLE IF EXISTS local_table_sends");
    // Touches only the registration of the present tenant, '' when its id is NULL; without a row 1
    // in device_registrations nothing matches. Rows set to 'aside' no longer meet the condition at
    // the next open. It comes after the indexes, which let SQLite find the few refused rows by
    // registration and state.
    execute(connection, putAside);
    // For '?m1' the id becomes 'm1', and the operation is that of the stock movement 'm1', or 'm1'
    // itself when there is no such movement. The insert has to come first, as it reads the very
    // rows that the delete removes. OR IGNORE passes over a doubt that is already noted.
    execute(connection, doubts);
}

}  // namespace zeq

#include "tests/bench/past.h"

#include <QHash>

#include "app/database/rows/fiscal.h"
#include "app/database/rows/sales.h"
#include "app/database/rows/stock.h"
#include "app/database/rows/sync.h"

namespace zeq::bench {

namespace {

/// What a column holds in the i-th copy of its row; what isn't named is copied.
const QHash<QByteArray, QByteArray>& changedColumns() {
    // Ids begin with the sale's place, as those of real sales begin with their time.
    static const QByteArray id = "printf('%08x', i) || substr(%1, 9)", time = "%1 - (?1 - i + 1) * 180";
    static const QByteArray product =
        "printf('018f0000-0000-7000-8000-%012d', (i * 7919 + t.place * 104729) % 50000)";
    static const QHash<QByteArray, QByteArray> changed{
        {"id", id},
        {"sale_id", id},
        {"operation_id", id},
        {"group_id", id},
        {"completed_at", time},
        {"occurred_at", time},
        {"recorded_at", time},
        {"created_at", time},
        {"updated_at", time},
        {"resolved_at", time},
        {"product_id", product},
        {"item_id", product},
        {"number", "printf('%04d', %1 + i)"},
        {"source_ref", "printf('%04d', %1 + i)"},
        {"day", "date(%1, '-' || ((?1 - i) / 480 + 1) || ' days')"},
        {"bill_id_suffix", "printf('%06d', (?1 - i) % 480 + 1)"},
        {"payload", "'{}'"},
        {"snapshot",
         "replace(%1, json_extract(%1, '$.id'), printf('%08x', i) || substr(json_extract(%1, '$.id'), 9))"}};
    return changed;
}

void copyRows(Database& database, const Table& table, const QByteArray& condition, int times) {
    QByteArray names, values;
    for (const Column& column : table.columns()) {
        if (column.role == ColumnRole::numbered) continue;
        const QByteArray name = column.name;
        names += (names.isEmpty() ? "" : ", ") + name;
        values +=
            (values.isEmpty() ? "" : ", ") + changedColumns().value(name, "%1").replace("%1", "t." + name);
    }
    database.run("CREATE TEMP TABLE copied AS SELECT rowid AS place, * FROM " + table.name() + condition);
    database.run(
        "WITH RECURSIVE n(i) AS (VALUES (1) UNION ALL SELECT i + 1 FROM n WHERE i < ?1) INSERT INTO " +
            table.name() + " (" + names + ") SELECT " + values + " FROM n CROSS JOIN copied t",
        times);
    database.run("DROP TABLE copied");
}

}  // namespace

void fillPast(Database& database, int sales) {
    const QByteArray last = "(SELECT id FROM local_sales ORDER BY rowid DESC LIMIT 1)";
    database.transaction([&] {
        database.run("UPDATE outbox_records SET state = 'accepted', resolved_at = occurred_at");
        // The sale itself comes last: the others find their rows by it.
        copyRows(
            database, tableOf<LocalStockMovementRow>(),
            " WHERE operation_id IN (SELECT operation_id FROM outbox_records WHERE group_id = " + last + ")",
            sales);
        copyRows(database, tableOf<OutboxRecordRow>(), " WHERE group_id = " + last, sales);
        copyRows(database, tableOf<FiscalFilingRow>(), " WHERE sale_id = " + last, sales);
        copyRows(database, tableOf<LocalSaleRow>(), " WHERE id = " + last, sales);
    });
    // No till writes years in one commit, nor reads them from its log.
    database.query("PRAGMA wal_checkpoint(TRUNCATE)").next();
}

}  // namespace zeq::bench

/*
 * Turns one real sale into years of them inside SQLite, without building a row in C++ for each.
 * fillPast() picks the newest sale's rows, copyRows() writes an INSERT for a table from its column
 * list, and changedColumns() says which columns differ from copy to copy. Seldom does the same for
 * rarer events, beginning with a model row of its own. The temporary table `sold` must exist for
 * as long as tables with a snapshot are copied.
 */
#include "tests/bench/past.h"

#include <QHash>
#include <algorithm>

#include "app/checkout/sale_return.h"
#include "app/core/text.h"
#include "app/database/outbox.h"
#include "app/database/rows/bookings.h"
#include "app/database/rows/credit.h"
#include "app/database/rows/dining_tables.h"
#include "app/database/rows/drawer.h"
#include "app/database/rows/fiscal.h"
#include "app/database/rows/kitchen.h"
#include "app/database/rows/sales.h"
#include "app/database/rows/stock.h"
#include "app/database/rows/sync.h"

namespace zeq::bench {

namespace {

/// What a column holds in the i-th copy of its row; what isn't named is copied.
const QHash<QByteArray, QByteArray>& changedColumns() {
    // Ids begin with the sale's place, as those of real sales begin with their time.
    static const QByteArray id = "printf('%08x', i) || substr(%1, 9)", time = "%1 - (?1 - i + 1) * 180";
    // Picks one of 50,000 goods by the copy's number i and the model row's place. 7919 shares no
    // factor with 50,000, so one line meets all goods before any comes again; the term with place
    // keeps the lines of a sale apart. Copy 1 of place 1 gives (7919 + 104729) % 50000 = 12648.
    static const auto productOf = [](const QByteArray& place) -> QByteArray {
        return "printf('018f0000-0000-7000-8000-%012d', (i * 7919 + " + place + " * 104729) % 50000)";
    };
    static const QByteArray product = productOf("t.place");
    // The lines tell the goods that left the stock.
    static const auto withOtherGoods = [](const QByteArray& text, const char* which) -> QByteArray {
        // Swaps the id of the first or last sold item for the one that productOf() gives at the
        // same place, so the snapshot names the same goods as the copied stock movement. With a
        // single line, the second swap finds nothing left to replace. If nothing was sold,
        // COALESCE supplies 'none' and place 0 instead of NULL, which would wipe out the whole
        // snapshot.
        const QByteArray sold = " FROM sold ORDER BY place " + QByteArray(which) + " LIMIT 1)";
        return "replace(" + text + ", COALESCE((SELECT id" + sold + ", 'none'), " +
               productOf("COALESCE((SELECT place" + sold + ", 0)") + ")";
    };
    // In these expressions %1 is the model's column, i the copy's number and ?1 the number of
    // sales. Ids swap their first eight characters for i in hex, so copy 255 begins with 000000ff
    // and equal ids stay equal across tables. Of 500,000 copies the last lies 180 s before the
    // model and the first 90,000,000 s; a time that is NULL stays NULL. 480 sales of three minutes
    // make a day, so dates step back by one after every 480, and bill_id_suffix runs from 1 to 480
    // within each.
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
        {"started_at", time},
        {"starts_at", time},
        {"ends_at", time},
        {"opened_at", time},
        {"released_at", time},
        {"closed_at", time},
        {"received_at", time},
        {"put_aside_at", time},
        {"appointment_id", id},
        {"business_date", "date(%1, '-' || ((?1 - i) / 480 + 1) || ' days')"},
        {"reference", "%1 || i"},
        {"product_id", product},
        {"item_id", product},
        {"number", "printf('%04d', %1 + i)"},
        {"source_ref", "printf('%04d', %1 + i)"},
        {"day", "date(%1, '-' || ((?1 - i) / 480 + 1) || ' days')"},
        {"bill_id_suffix", "printf('%06d', (?1 - i) % 480 + 1)"},
        {"payload", "'{}'"},
        {"ddtd", "printf('%033d', i)"},
        {"snapshot",
         withOtherGoods(withOtherGoods("replace(%1, json_extract(%1, '$.id'), printf('%08x', i) || "
                                       "substr(json_extract(%1, '$.id'), 9))",
                                       "ASC"),
                        "DESC")}};
    return changed;
}

/// With each sale, or only with each `every`th.
void copyRows(Database& database, const Table& table, const QByteArray& condition, int sales, int every = 1) {
    QByteArray names, values;
    for (const Column& column : table.columns()) {
        // Left out of the INSERT, so the database gives these numbers itself.
        if (column.role == ColumnRole::numbered) continue;
        const QByteArray name = column.name;
        names += (names.isEmpty() ? "" : ", ") + name;
        // A column without an entry falls back to "%1" and is copied as it is. The replacement
        // hits each "%1" in the expression, so a printf width in there has to begin with 0: "%12d"
        // would be torn apart, "%012d" is not.
        values +=
            (values.isEmpty() ? "" : ", ") + changedColumns().value(name, "%1").replace("%1", "t." + name);
    }
    // The model rows are set aside once. A condition that asks for the newest sale would find a
    // copy as soon as the first portion was in.
    database.run("CREATE TEMP TABLE copied AS SELECT rowid AS place, * FROM " + table.name() + condition);
    // No till writes years in one commit.
    constexpr int portion = 50'000;
    // Each round inserts the numbers after `done` in steps of `every`. With 50 the first round
    // takes 50, 100 and so on to 50,000. A step that doesn't divide 50,000 counts afresh in each
    // round: with 480 the first ends at 49,920 and the second begins at 50,480. CROSS JOIN keeps n
    // as SQLite's outer loop, so rows go in by rising i.
    for (int done = 0; done < sales; done += portion) {
        database.run(
            "WITH RECURSIVE n(i) AS (VALUES (?2 + ?3) UNION ALL SELECT i + ?3 FROM n WHERE i + ?3 <= ?4) "
            "INSERT INTO " +
                table.name() + " (" + names + ") SELECT " + values + " FROM n CROSS JOIN copied t",
            sales, done, every, std::min(done + portion, sales));
    }
    database.run("DROP TABLE copied");
}

/// What else comes in a shop's life, all of it over.
class Seldom {
  public:
    Seldom(Database& database, int sales) : database_(database), sales_(sales) {}

    void fill() {
        const QString id = newUuidV7(), registration = readRegistrationId(database_), table = u"table-1"_s;
        // Read from a kept sale without a check, so fill() needs at least one in the table.
        const QString branch = *database_.value<QString>("SELECT branch_id FROM local_sales");
        // The models are a day old, and the copies count back from there.
        const Instant then = now() - 24h;
        const QString day = dayText(businessDay(then));
        // One for each 480 sales, which is one a day.
        copy(LocalDrawerDayRow{.id = id,
                               .registration = registration,
                               .branchId = branch,
                               .businessDate = day,
                               .openedAt = then,
                               .closedAt = then},
             480);
        copy(LocalSaleReturnRow{.id = id,
                                .number = u"1"_s,
                                .saleId = id,
                                .completedAt = then,
                                .snapshot = jsonText(saleReturnToJson({.id = id, .completedAt = then})),
                                .registration = registration},
             50);
        copy(LocalPaymentRequestRow{.reference = id,
                                    .purpose = u"sale"_s,
                                    .state = u"confirmed"_s,
                                    .startedAt = then,
                                    .detail = u"1"_s,
                                    .registration = registration},
             3);
        const QString credit = newUuidV7();
        copy(LocalLoanEntryRow{.id = credit,
                               .customerId = id,
                               .type = u"sale"_s,
                               .occurredAt = then,
                               .registration = registration},
             20);
        // Has the loan entry's id and its step of 20, so each copied entry meets its own
        // operation. With different steps, some would be left without a partner. The same holds
        // for the set-aside reservation and its decision, and for appointments and their services.
        copy(operation(credit, u"loan.charge"_s, u"accepted"_s, registration, then), 20);
        copy(operation(id, u"reservation.book"_s, u"aside"_s, registration, then), 100);
        copy(RefusalDecisionRow{.operationId = id, .putAsideAt = then}, 100);
        copy(
            MirrorTableStateRow{
                .id = id, .tableId = table, .branchId = branch, .openedAt = then, .releasedAt = then},
            5);
        copy(MirrorTableReservationRow{.id = id,
                                       .branchId = branch,
                                       .tableId = table,
                                       .startsAt = then,
                                       .endsAt = then,
                                       .state = u"seated"_s},
             20);
        copy(
            MirrorTableAssignmentRow{
                .id = id, .branchId = branch, .tableId = table, .businessDate = day, .assignedAt = then},
            50);
        copy(MirrorOrderNumberRow{.id = id,
                                  .branchId = branch,
                                  .number = 1,
                                  .businessDate = day,
                                  .state = u"handed"_s,
                                  .createdAt = then},
             5);
        copy(
            MirrorAppointmentRow{
                .id = id, .branchId = branch, .startsAt = then, .endsAt = then, .state = u"completed"_s},
            20);
        copy(MirrorAppointmentServiceRow{.id = id, .appointmentId = id, .branchId = branch}, 20);
        copy(MirrorGoodsReceiptRow{.id = id, .reference = id, .lines = u"[]"_s, .receivedAt = then}, 100);
        copy(
            MirrorTransferRow{
                .id = id, .reference = id, .status = u"received"_s, .lines = u"[]"_s, .createdAt = then},
            100);
    }

  private:
    static OutboxRecordRow operation(const QString& id, const QString& type, const QString& state,
                                     const QString& registration, Instant then) {
        return {.operationId = id,
                .operationType = type,
                .occurredAt = then,
                .payload = u"{}"_s,
                .state = state,
                .registration = registration,
                .resolvedAt = then};
    }
    template <class Row>
    void copy(const Row& row, int every) {
        // The model stays in the table as a row of its own, and its rowid is the condition by
        // which copyRows() finds it.
        const QByteArray place = QByteArray::number(database_.insert(row));
        copyRows(database_, tableOf<Row>(), " WHERE rowid = " + place, sales_, every);
    }

    Database& database_;
    int sales_;
};

}  // namespace

void fillPast(Database& database, int sales) {
    const QByteArray last = "(SELECT id FROM local_sales ORDER BY rowid DESC LIMIT 1)";
    // The state is copied unchanged, so it has to be settled before the copying; otherwise each
    // copy would carry the state that the first sale's operations had.
    database.run("UPDATE outbox_records SET state = 'accepted', resolved_at = occurred_at");
    // Stock movements don't name their sale here: they are found through the operations whose
    // group is the sale's id.
    const QByteArray movements =
        " WHERE operation_id IN (SELECT operation_id FROM outbox_records WHERE group_id = " + last + ")";
    database.run("CREATE TEMP TABLE sold AS SELECT rowid AS place, item_id AS id FROM local_stock_movements" +
                 movements);
    // The sale itself comes last: the others find their rows by it.
    copyRows(database, tableOf<LocalStockMovementRow>(), movements, sales);
    copyRows(database, tableOf<OutboxRecordRow>(), " WHERE group_id = " + last, sales);
    copyRows(database, tableOf<FiscalFilingRow>(), " WHERE sale_id = " + last, sales);
    copyRows(database, tableOf<LocalSaleRow>(), " WHERE id = " + last, sales);
    // Comes while `sold` still exists, since returns have a snapshot too, and after the sales,
    // from which it reads the branch.
    Seldom(database, sales).fill();
    database.run("DROP TABLE sold");
    // Each table's first row is the model of all others, and was as new as the last: it becomes the oldest,
    // since the till goes back from a moment to the rows that were kept behind it.
    for (const auto& [table, time] :
         std::initializer_list<std::pair<QByteArray, QByteArray>>{{"local_sales", "completed_at"},
                                                                  {"local_sale_returns", "completed_at"},
                                                                  {"local_loan_entries", "occurred_at"}})
        database.run("UPDATE " + table + " SET " + time + " = (SELECT MIN(" + time + ") FROM " + table +
                     ") - 180 WHERE rowid = (SELECT MIN(rowid) FROM " + table + ")");
    // Nor does it read them from its log.
    database.query("PRAGMA wal_checkpoint(TRUNCATE)").next();
}

}  // namespace zeq::bench

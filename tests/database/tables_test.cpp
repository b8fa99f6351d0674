/*
 * Holds the row types, the tables of a new file and those of a released one against each other.
 * Old files are made with plain SQLite from a stored schema and then opened through Database,
 * which brings them up to date. The round trip writes samples into a table by its column list,
 * reads them as a row, writes that row back and compares what SQLite holds. A new table therefore
 * needs its row type in the list of checkAll, and an old file needs a way to get it.
 */
#include <gtest/gtest.h>
#include <sqlite3.h>

#include <QFile>
#include <QTemporaryDir>

#include "app/core/error.h"
#include "app/core/literals.h"
#include "app/database/database.h"
#include "app/database/mirrors.h"
#include "app/database/row_json.h"
#include "app/database/rows/awaited_costs.h"
#include "app/database/rows/bookings.h"
#include "app/database/rows/catalog.h"
#include "app/database/rows/credit.h"
#include "app/database/rows/dining_tables.h"
#include "app/database/rows/drawer.h"
#include "app/database/rows/fiscal.h"
#include "app/database/rows/join_code.h"
#include "app/database/rows/kitchen.h"
#include "app/database/rows/members.h"
#include "app/database/rows/reports.h"
#include "app/database/rows/sales.h"
#include "app/database/rows/staff.h"
#include "app/database/rows/stock.h"
#include "app/database/rows/sync.h"
#include "app/database/rows/taxes.h"

namespace zeq {
namespace {

/// As a released till made them. It stays as it is for ever.
QByteArray releasedSchema() {
    QFile file(QStringLiteral(ZEQ_SOURCES "/tests/database/schema_v34.sql"));
    EXPECT_TRUE(file.open(QIODevice::ReadOnly));
    // The version is set by hand, because a new SQLite file starts at 0 and would be taken for
    // another one than version 34.
    return file.readAll() + "PRAGMA user_version = 34;";
}

void makeFile(const QString& path, const QByteArray& schema) {
    sqlite3* connection = nullptr;
    sqlite3_open(path.toUtf8().constData(), &connection);
    EXPECT_EQ(sqlite3_exec(connection, schema.constData(), nullptr, nullptr, nullptr), SQLITE_OK)
        << sqlite3_errmsg(connection);
    sqlite3_close(connection);
}

std::string columnsOf(Database& database) {
    // Gives a line for each column with its type, NOT NULL mark, default and place in the key.
    // Sorting makes the order of columns irrelevant, since a column added later stands last in an
    // old file. COALESCE is needed because joining text with NULL gives NULL, which group_concat
    // skips: columns without a default would drop out of the comparison.
    return database
        .value<QString>(
            "SELECT group_concat(text, char(10)) FROM (SELECT t.name || '.' || c.name || ' ' || c.type || ' "
            "' || "
            "c.\"notnull\" || ' ' || COALESCE(c.dflt_value, '') || ' ' || c.pk AS text "
            "FROM sqlite_master t, pragma_table_info(t.name) c WHERE t.type = 'table' ORDER BY text)")
        ->toStdString();
}

TEST(Tables, AFileOfAReleaseGetsWhatANewOneHas) {
    const QTemporaryDir folder;
    makeFile(folder.filePath(u"old"_s), releasedSchema());
    // Both are opened by the first query in columnsOf, so the old file has been brought up to date
    // before it is described.
    Database old(folder.filePath(u"old"_s)), fresh(u":memory:"_s);
    EXPECT_EQ(columnsOf(old), columnsOf(fresh))
        << "a table of the till's own needs a step in migrations.cpp; a column of the server's records that "
           "isn't "
           "optional needs a default";
}

TEST(Tables, WhatTheServerBeganToTellIsFetchedIntoAnOldFile) {
    const QTemporaryDir folder;
    QByteArray schema = releasedSchema();
    // The file still calls itself version 34, so no numbered step applies and the lack has to be
    // noticed by the column itself.
    schema.replace(", \"duration_minutes\" INTEGER NULL", "");
    makeFile(
        folder.filePath(u"old"_s),
        schema + "INSERT INTO sync_pull_states (id, cursor, generation, resyncing) VALUES (1, 'c', 1, 0);");
    Database database(folder.filePath(u"old"_s));
    EXPECT_TRUE(database.all<MirrorProductRow>().empty());
    // The column came in empty, and its values can be had just by pulling everything again, so the
    // cursor is dropped.
    EXPECT_EQ(database.find<SyncPullStateRow>(1)->cursor, std::nullopt);
    // Stands for a finished pull. The column exists at the next opening, so this cursor must
    // survive it.
    database.run("UPDATE sync_pull_states SET cursor = 'c'");
    database.close();
    EXPECT_EQ(database.find<SyncPullStateRow>(1)->cursor, u"c"_s) << "once is enough";
}

TEST(Tables, ADoubtOfAnEarlierReleaseStays) {
    const QTemporaryDir folder;
    makeFile(
        folder.filePath(u"old"_s),
        releasedSchema() +
            "INSERT INTO local_stock_movements (id, item_id, storage_id, delta, reason, source, source_ref, "
            "occurred_at, recorded_at, actor_label, operation_id) "
            "VALUES ('m', 'i', 's', 1, '', '', '', 0, 0, '', 'sale');"
            "INSERT INTO told_entries VALUES ('known'), ('?m'), ('?charge');");
    Database database(folder.filePath(u"old"_s));
    EXPECT_EQ(database.all<ToldEntryRow>(), std::vector<ToldEntryRow>{{u"known"_s}});
    // The question mark set a doubt apart from an entry that is known. "?m" names a movement and
    // is now kept under that movement's operation, "sale"; "?charge" fits no movement and keeps
    // its own name in both places.
    const std::vector<DoubtedEntryRow> doubts{{u"charge"_s, u"charge"_s}, {u"sale"_s, u"m"_s}};
    EXPECT_EQ(database.all<DoubtedEntryRow>("ORDER BY id"), doubts);
}

/// Writes something into each member, or empties the optional ones.
void bindSample(sqlite3_stmt* statement, const Table& table, bool full) {
    int at = 0;
    for (const Column& column : table.columns()) {
        // SQLite numbers parameters from 1, so the count goes up before the first use.
        ++at;
        if (!full && column.type->nullable) {
            sqlite3_bind_null(statement, at);
        } else if (column.role == ColumnRole::onlyRow || column.type->flag) {
            // A flag comes back as 0 or 1, so a larger number would not return as it went in.
            sqlite3_bind_int(statement, at, 1);
        } else if (qstrcmp(column.type->sqlType, "TEXT") == 0) {
            // The number differs from column to column, which shows up two columns that were
            // swapped. The letters outside ASCII show that the size is taken in bytes.
            const QByteArray text = "Өрөө " + QByteArray::number(at);
            // The text dies at the end of this block, before the statement runs, so SQLite must
            // make its own copy.
            sqlite3_bind_text(statement, at, text.constData(), int(text.size()), SQLITE_TRANSIENT);
        } else {
            // Differs by column as well, and still fits into 32 bits.
            sqlite3_bind_int64(statement, at, 1'700'000'000 + at);
        }
    }
}

/// Column by column as the database has it.
QByteArrayList stored(Database& database, const Table& table) {
    Rows rows = database.query(table.selectStatement());
    QByteArrayList values;
    while (rows.next()) {
        for (int at = 0; at < int(table.columns().size()); ++at) {
            const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(rows.handle(), at));
            // SQLite gives a null pointer for NULL. The word keeps it apart from an empty text,
            // and no sample is equal to it.
            values << (text ? QByteArray(text) : "NULL");
        }
    }
    return values;
}

template <class Row>
void checkRoundTrip(Database& database) {
    const Table& table = tableOf<Row>();
    // The first pass fills every member, the second leaves the optional ones empty.
    for (const bool full : {true, false}) {
        database.run("DELETE FROM " + table.name());
        database.put(table, [&](sqlite3_stmt* statement) { bindSample(statement, table, full); });
        // Taken before the row type is involved, so that a member lost in reading or writing shows
        // as a difference.
        const QByteArrayList before = stored(database, table);
        const auto row = database.first<Row>("");
        ASSERT_TRUE(row) << table.name().constData();
        // Over the full row of the same key: what is empty must become empty.
        if (!full) database.put(table, [&](sqlite3_stmt* statement) { bindSample(statement, table, true); });
        // In the second pass a full row of the same key stands here. A put that skipped empty
        // members would leave the old values, and the comparison would fail.
        database.put(*row);
        EXPECT_EQ(stored(database, table), before) << table.name().constData();
        EXPECT_EQ(rowJson(*database.first<Row>("")), rowJson(*row));
        EXPECT_EQ(database.first<Row>(""), row);
    }
}

template <class... Row>
void checkAll(Database& database) {
    // Fails when a table is added and its row type isn't named in the call of checkAll.
    EXPECT_EQ(sizeof...(Row), allTables().size());
    (checkRoundTrip<Row>(database), ...);
}

TEST(Tables, RowsComeBackAsTheyWentInFullAndEmpty) {
    Database database(u":memory:"_s);
    checkAll<DeviceRegistrationRow, DevicePolicyRow, MirrorBranchRow, MirrorTaxCategoryRow, MirrorTaxRuleRow,
             MirrorProductCategoryRow, MirrorProductRow, MirrorBarcodeRow, MirrorPaymentMethodRow,
             SyncPullStateRow, MirrorStorageRow, LocalSaleRow, LocalStockMovementRow, OutboxRecordRow,
             RefusalDecisionRow, SyncPushStateRow, MirrorStockLevelRow, MirrorOperationalPolicyRow,
             StockLevelAnswerRow, MirrorLoanBalanceRow, LocalLoanEntryRow, LoanBalanceAnswerRow,
             LocalGoodsReceiptRow, LocalTransferRow, LocalSaleReturnRow, MirrorDiningTableRow,
             MirrorTableStateRow, MirrorTableReservationRow, FiscalFilingRow, FiscalTerminalSettingsRow,
             FiscalBarcodeCodeRow, FiscalPaperRow, FiscalReceiptCodeRow, FiscalSoldCodeRow, FiscalIdentityRow,
             MirrorStaffRow, MirrorRoleRow, MirrorSupplierRow, PendingMirrorEditRow, LocalParkedOrderRow,
             LocalPaymentRequestRow, MirrorTagRow, MirrorDiscountRuleRow, MirrorMemberTierRow,
             MirrorKitchenRouteRow, LocalKitchenTicketCounterRow, LocalTriedTicketRow,
             MirrorOpenTableOrderRow, LocalSequenceRow, MirrorBookingResourceRow, MirrorBranchHoursRow,
             MirrorAppointmentRow, MirrorAppointmentServiceRow, MirrorItemPauseRow, MirrorOrderNumberRow,
             LocalCounterNumberingRow, MirrorTableAssignmentRow, MirrorTransferRow, MirrorGoodsReceiptRow,
             LocalDrawerDayRow, LocalDrawerMoveRow, ProductLibraryRow, ProductLibraryStateRow, LocalMemberRow,
             LocalVisitRow, LocalSumRow, LocalDeliveryRow, QueuedChangesRow, ToldEntryRow, DoubtedEntryRow,
             AwaitedRepaymentRow, LocalAuditEntryRow, DeviceJoinCodeRow, AwaitedCostRow, SentCostRow>(
        database);
}

TEST(Tables, ARowHasAJsonFormOfItsOwn) {
    PendingMirrorEditRow edit{.id = 7, .operationId = u"o"_s, .entityType = u"tag"_s, .entityId = u"t"_s};
    // Times are told in milliseconds since 1970, so one before it is negative and must not be
    // taken for missing.
    edit.createdAt = Instant(-1ms);
    EXPECT_EQ(jsonText(rowJson(edit)),
              uR"({"id":7,"operationId":"o","entityType":"tag","entityId":"t","beforeRow":null,)"
              uR"("feedHeld":false,"createdAt":-1})");
    MirrorBookingResourceRow person{.id = u"r"_s, .kind = u"staff"_s, .sort = 2, .active = true};
    // The list is kept as text and stays a string in the JSON form, "[]" in quotes, not an array.
    person.serviceIds = u"[]"_s;
    EXPECT_EQ(jsonText(rowJson(person)),
              uR"({"id":"r","branchId":"","kind":"staff","staffId":null,"name":"","color":"","sort":2,)"
              uR"("active":true,"serviceIds":"[]","version":0,"serverUpdatedAt":0,"generation":0})");
}

TEST(Mirrors, EveryMirrorTableHasItsEntityType) {
    // The entity type isn't always the table's name without its prefix: "stock" leads to
    // mirror_stock_levels.
    EXPECT_EQ(mirrorTableFor(u"stock"_s).name(), "mirror_stock_levels");
    EXPECT_EQ(mirrorTableFor(u"roles"_s).name(), "mirror_roles");
    for (const char* wrong : {"stock_level", "role", "Branch", "mirror_branches"}) {
        // Near misses, such as the singular, a capital letter or the table's own name, throw
        // instead of finding a similar table.
        EXPECT_THROW(mirrorTableFor(QString::fromUtf8(wrong)), Failure);
    }
}

}  // namespace
}  // namespace zeq

/*
 * Opens new, old and newer files and checks what the database makes of their schema. A Database
 * touches its file at the first statement or at open(), and that is when tables are made, steps
 * are run or the file is refused. The tests prepare a file through Database, bend it with plain
 * SQLite in run(), and open it again.
 */
#include "app/database/migrations.h"

#include <gtest/gtest.h>
#include <sqlite3.h>

#include <QTemporaryDir>

#include "app/core/error.h"
#include "app/core/literals.h"
#include "app/database/database.h"
#include "app/database/rows/fiscal.h"
#include "app/database/rows/sync.h"
#include "app/database/table.h"

namespace zeq {
namespace {

class Files : public testing::Test {
  protected:
    /// Works on the file as another program would.
    void run(const QByteArray& sql) {
        sqlite3* file = nullptr;
        // SQLite creates a missing file but not its folder, so a Database must have been opened at
        // this path before.
        ASSERT_EQ(sqlite3_open(path().toUtf8().constData(), &file), SQLITE_OK);
        EXPECT_EQ(sqlite3_exec(file, sql.constData(), nullptr, nullptr, nullptr), SQLITE_OK)
            << sqlite3_errmsg(file);
        sqlite3_close(file);
    }
    QString path() const { return folder_.filePath(u"new/zeq_terminal.sqlite"_s); }

    QTemporaryDir folder_;
};

TEST_F(Files, ANewFileGetsEverythingAtItsFirstStatement) {
    Database database(path());
    EXPECT_FALSE(QFile::exists(path()));
    // Names that begin with sqlite belong to SQLite's own tables and aren't counted.
    EXPECT_EQ(database.value<qint64>(
                  "SELECT COUNT(*) FROM sqlite_master WHERE type = 'table' AND name NOT LIKE 'sqlite%'"),
              qint64(allTables().size()));
    const auto indexes = [&] {
        return *database.value<qint64>("SELECT COUNT(*) FROM sqlite_master WHERE type = 'index'");
    };
    const qint64 all = indexes();
    EXPECT_EQ(database.value<qint64>("PRAGMA user_version"), 34);
    EXPECT_EQ(database.value<QString>("PRAGMA journal_mode"), u"wal");
    // 2 is FULL: a commit waits until the log is on the disk.
    EXPECT_EQ(database.value<qint64>("PRAGMA synchronous"), 2);
    EXPECT_EQ(database.value<qint64>("PRAGMA foreign_keys"), 1);
    database.run("DROP INDEX mirror_barcodes_code_idx");
    database.close();
    // After close() the next statement opens the file again, and that brings the dropped index
    // back although the version is unchanged.
    EXPECT_EQ(indexes(), all);
}

/// A file as version 13 left it: without the columns and tables that came later.
constexpr const char* version13 = R"(
    DROP TABLE mirror_staff; DROP TABLE pending_mirror_edits; DROP TABLE mirror_transfers; DROP TABLE local_drawer_days;
    ALTER TABLE fiscal_terminal_settings DROP COLUMN credit_sale;
    ALTER TABLE mirror_products DROP COLUMN duration_minutes;
    INSERT INTO sync_pull_states (id, cursor, generation, resyncing) VALUES (1, 'here', 3, 0);
    INSERT INTO fiscal_filings (sale_id, day, bill_id_suffix, state, receipt_type, total_amount, total_vat,
        total_city_tax, created_at, updated_at) VALUES ('s', '2025-01-01', '1', 'filed', 'B2C_RECEIPT', 1100, 100, 10, 1, 1);
    PRAGMA user_version = 13;)";

TEST_F(Files, AnOldFileIsBroughtUpWholeEvenAfterAFailure) {
    Database(path()).open();
    run(version13);
    // The last steps fail: nothing of the first may stay, or the taxes are multiplied twice.
    run("CREATE VIEW product_library_rows_copy AS SELECT 1; DROP TABLE product_library_rows; "
        "CREATE VIEW product_library_rows AS SELECT 1 AS barcode; DROP TABLE local_drawer_moves; "
        "CREATE INDEX local_drawer_moves ON mirror_tags (name);");
    EXPECT_THROW(Database(path()).open(), Failure);
    // Clears the names that stood in the way, so that the same file can be tried again.
    run("DROP INDEX local_drawer_moves; DROP VIEW product_library_rows;");

    Database database(path());
    EXPECT_EQ(database.value<qint64>("PRAGMA user_version"), 34);
    const auto filing = database.find<FiscalFilingRow>(u"s"_s);
    ASSERT_TRUE(filing);
    // The tax of 100 is now kept in hundredths, so 100 becomes 10,000; a step run twice would give
    // 1,000,000. The total amount stays at 1100.
    EXPECT_EQ(filing->totalVat, Hundredths(10'000));
    EXPECT_EQ(filing->totalAmount, Tugriks(1100));
    // Without a cursor the next pull starts from the beginning and fills the new columns; the
    // generation is kept.
    EXPECT_EQ(database.first<SyncPullStateRow>("")->cursor, std::nullopt);
    EXPECT_EQ(database.first<SyncPullStateRow>("")->generation, 3);
    for (const Table* table : allTables()) {
        // Preparing the statement fails if a table or column is missing.
        EXPECT_NO_THROW(database.query(table->selectStatement())) << table->name().constData();
    }
}

TEST_F(Files, ANewerFileIsRefusedAndLeftAlone) {
    Database(path()).open();
    run("PRAGMA user_version = 35; DROP TABLE mirror_tags");
    Database database(path());
    // Tries twice, since a first refusal must not leave the database open for the next statement.
    for (int attempt = 0; attempt < 2; ++attempt) {
        try {
            database.run("DELETE FROM mirror_staff");
            ADD_FAILURE();
        } catch (const Failure& failure) {
            EXPECT_EQ(failure.text(), u"Local database v35 is newer than this build (v34).");
        }
    }
    // Succeeds only if the refused opening did not make the dropped table again.
    run("CREATE TABLE mirror_tags (id)");
}

}  // namespace
}  // namespace zeq

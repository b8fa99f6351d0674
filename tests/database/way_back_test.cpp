/*
 * Plays an update that changes the till's file for a newer release, then opens the file with this
 * release. keepWayBack runs on the raw file before the change, and opening a Database must bring
 * the old state back unless endWayBack was called first.
 */
#include "app/database/way_back.h"

#include <gtest/gtest.h>
#include <sqlite3.h>

#include <QTemporaryDir>

#include "app/core/error.h"
#include "app/core/literals.h"
#include "app/database/database.h"
#include "app/database/rows/sync.h"

namespace zeq {
namespace {

class WayBack : public testing::Test {
  protected:
    WayBack() {
        Database database(path);
        database.put(SyncPullStateRow{.id = 1, .generation = 3});
    }
    /// A release with another form of the file, as far as it came.
    void updateByNewerRelease() {
        sqlite3* file = nullptr;
        ASSERT_EQ(sqlite3_open(path.toUtf8().constData(), &file), SQLITE_OK);
        keepWayBack(file);
        const char* change = "DROP TABLE IF EXISTS sync_pull_states; PRAGMA user_version = 9999";
        EXPECT_EQ(sqlite3_exec(file, change, nullptr, nullptr, nullptr), SQLITE_OK);
        sqlite3_close(file);
    }

    QTemporaryDir folder;
    const QString path = folder.filePath(u"till.sqlite"_s);
};

TEST_F(WayBack, AnOlderReleaseGetsTheFileThatANewerOneNeverOpenedATillWith) {
    updateByNewerRelease();
    // The second run finds version 9999 and no table. What the first run kept must survive it, or
    // generation 3 would be lost.
    updateByNewerRelease();
    Database database(path);
    EXPECT_EQ(database.first<SyncPullStateRow>("")->generation, 3);
    // Closed before the folder is listed, as SQLite can keep side files beside an open database.
    database.close();
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files), QStringList{u"till.sqlite"_s});
}

TEST_F(WayBack, EndsWhenATillHasOpened) {
    sqlite3* file = nullptr;
    ASSERT_EQ(sqlite3_open(path.toUtf8().constData(), &file), SQLITE_OK);
    keepWayBack(file);
    sqlite3_close(file);
    {
        Database database(path);
        endWayBack(database);
        // With the way back ended, nothing replaces version 9999, so the next open throws.
        database.run("PRAGMA user_version = 9999");
    }
    EXPECT_THROW(Database(path).open(), Failure);
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files), QStringList{u"till.sqlite"_s});
}

}  // namespace
}  // namespace zeq

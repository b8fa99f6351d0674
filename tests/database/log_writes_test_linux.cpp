/*
 * Checks that a full disk undoes just the write that met it, and that other connections see
 * commits even when nobody waits for the disk.
 */
#include <gtest/gtest.h>

#include <QTemporaryDir>

#include "app/core/error.h"
#include "app/core/literals.h"
#include "app/database/database.h"
#include "app/database/rows/sync.h"
#include "tests/support/full_disk_linux.h"

namespace zeq {
namespace {

class LogWrites : public testing::Test {
  protected:
    static qint64 countIn(Database& database) {
        return *database.value<qint64>("SELECT COUNT(*) FROM local_sequences");
    }
    void put(qint64 number) { database_.put(LocalSequenceRow{QString::number(number), number}); }

    // The order matters: the path needs the folder, and the database, destroyed first, is closed
    // before its folder is deleted.
    const QTemporaryDir folder_;
    const QString file_ = folder_.filePath(u"zeq_terminal.sqlite"_s);
    Database database_{file_};
};

TEST_F(LogWrites, AreTakenBackWhenTheDiskIsFull) {
    put(1);
    {
        const FullDisk full;
        EXPECT_THROW(put(2), Failure);
    }
    put(3);
    // Larger than what is handed over at once.
    database_.transaction([&] {
        for (int number = 10; number < 20'010; ++number)
            put(number);
    });
    Database other(file_);
    // Numbers 10 to 20,009 are 20,000 rows, and 1 and 3 make 20,002; number 2 was taken back.
    EXPECT_EQ(countIn(other), 20'002);
    EXPECT_EQ(other.value<QString>("PRAGMA integrity_check"), u"ok"_s);
}

TEST_F(LogWrites, AreThereForOthersThoughNobodyWaitsForTheDisk) {
    put(1);
    Database other(file_);
    database_.setWaitsForDisk(false);
    put(2);
    EXPECT_EQ(countIn(other), 2);
    database_.setWaitsForDisk(true);
}

}  // namespace
}  // namespace zeq

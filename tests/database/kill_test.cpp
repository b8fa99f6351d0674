/*
 * Kills a writing process twenty times and checks that the database file shows whole transactions
 * afterwards. The test program starts itself again with a filter for the disabled test, which
 * writes three counters with one shared value per transaction. Unequal counters would betray a
 * torn transaction, and a falling value a lost one.
 */
#include <gtest/gtest.h>

#include <QProcess>
#include <QRandomGenerator>
#include <QTemporaryDir>
#include <QThread>

#include "app/core/literals.h"
#include "app/database/database.h"
#include "app/database/rows/sync.h"

namespace zeq {
namespace {

/// Writes pairs of counters in transactions until somebody kills it. Run by the test below in a process of
/// its own.
TEST(Victim, DISABLED_WritesUntilItIsKilled) {
    Database database(qEnvironmentVariable("ZEQ_VICTIM_FILE"));
    // Goes on from the stored value, so numbers don't fall from one round to the next. MAX of an
    // empty table is NULL, hence the 0.
    for (qint64 round = database.value<qint64>("SELECT MAX(value) FROM local_sequences").value_or(0);;
         ++round) {
        database.transaction([&] {
            for (const char* name : {"a", "b", "c"})
                database.put(LocalSequenceRow{QString::fromUtf8(name), round});
        });
        std::puts("written");
        // Output into a pipe is buffered, and the parent waits for this word.
        std::fflush(stdout);
    }
}

TEST(Kill, NeverLeavesAPartOfATransaction) {
    QTemporaryDir folder;
    const QString file = folder.filePath(u"zeq_terminal.sqlite"_s);
    Database(file).open();
    QRandomGenerator random(7);
    qint64 last = 0;
    for (int round = 0; round < 20; ++round) {
        QProcess victim;
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        environment.insert(u"ZEQ_VICTIM_FILE"_s, file);
        victim.setProcessEnvironment(environment);
        victim.start(QCoreApplication::applicationFilePath(),
                     {u"--gtest_filter=Victim.*"_s, u"--gtest_also_run_disabled_tests"_s});
        while (!victim.readAllStandardOutput().contains("written"))
            ASSERT_TRUE(victim.waitForReadyRead());
        // Up to 20 ms, so the kill lands at varying points of the writing.
        QThread::usleep(random.bounded(20'000));
        victim.kill();
        victim.waitForFinished();

        Database database(file);
        const auto rows = database.all<LocalSequenceRow>();
        for (const auto& row : rows)
            EXPECT_EQ(row.value, rows.front().value);
        ASSERT_EQ(rows.size(), 3u);
        EXPECT_GE(rows.front().value, last);
        last = rows.front().value;
    }
    EXPECT_GT(last, 0);
}

}  // namespace
}  // namespace zeq

/*
 * Checks that sales survive a sudden death of the process. The test program starts itself again as
 * a victim that sells without end and prints a word after each sale, then kills it at a random
 * moment and repeats this on the same database until 300 sales have been told of. At the end the
 * database must hold at least those sales, each with its full set of records and none with a part.
 */
#include <gmock/gmock.h>

#include <QProcess>
#include <QRandomGenerator>
#include <QTemporaryDir>
#include <QThread>
#include <set>

#include "app/checkout/sale_history.h"
#include "tests/checkout/selling_till.h"
#include "tests/support/flow.h"

namespace zeq {
namespace {

/// Sells until somebody kills it. Run by the test below in a process of its own.
TEST(Victim, DISABLED_SellsUntilItIsKilled) {
    SellingTill till(qEnvironmentVariable("ZEQ_VICTIM_FILE"));
    for (;;) {
        till.add(u"tea"_s, 2000);
        till.add(u"wine"_s);
        waitFor(till.host.carryOut(till.settled({.tenders = {SellingTill::cash(till.price().due)}})));
        std::puts("sold");
        // Output to a pipe is buffered, so without the flush a finished sale could go untold when
        // the process is killed.
        std::fflush(stdout);
    }
}

/// Kills a selling till after a while and gives how many sales it told of.
int sellAndKill(const QString& file, int microseconds) {
    QProcess victim;
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    environment.insert(u"ZEQ_VICTIM_FILE"_s, file);
    victim.setProcessEnvironment(environment);
    // The same executable runs again; the victim is disabled in ordinary runs, so the second flag
    // is needed to reach it.
    victim.start(QCoreApplication::applicationFilePath(),
                 {u"--gtest_filter=Victim.*"_s, u"--gtest_also_run_disabled_tests"_s});
    QByteArray told;
    // Waits for the first sale, so that the random delay falls among sales and not in the
    // start-up.
    while (!told.contains("sold") && victim.waitForReadyRead())
        told += victim.readAllStandardOutput();
    QThread::usleep(ulong(microseconds));
    victim.kill();
    victim.waitForFinished();
    return int((told + victim.readAllStandardOutput()).count("sold"));
}

TEST(Kill, LeavesEachSaleWholeOrNotAtAll) {
    QTemporaryDir folder;
    const QString file = folder.filePath(u"zeq_terminal.sqlite"_s);
    // The temporary till is destroyed at the end of this statement, before a victim opens the
    // file.
    SellingTill(file).fill();
    QRandomGenerator random(11);
    int told = 0;
    while (told < 300) {
        const int sales = sellAndKill(file, random.bounded(200'000));
        ASSERT_GT(sales, 0);
        told += sales;
    }

    Database database(file);
    oweSoldGoods(database);
    const int sold = SaleHistory(database).count();
    // A victim may die after storing a sale but before telling of it, so more may be stored than
    // told.
    EXPECT_GE(sold, told);
    EXPECT_EQ(SaleHistory(database).page({.length = sold}).size(), size_t(sold));
    std::set<QString> numbers;
    for (const auto& row : database.all<LocalSaleRow>()) {
        numbers.insert(row.number);
        EXPECT_EQ(database.value<QString>("SELECT group_concat(operation_type) FROM "
                                          "(SELECT * FROM outbox_records WHERE group_id = ? ORDER BY seq)",
                                          row.id),
                  u"order.create,stock.movement,payment.capture,order.complete"_s);
        // Each sale has two products, tea and wine, hence two movements.
        EXPECT_EQ(database.value<qint64>("SELECT COUNT(*) FROM local_stock_movements WHERE source_ref = ?",
                                         row.number),
                  2);
    }
    EXPECT_EQ(numbers.size(), size_t(sold));
    EXPECT_EQ(database.value<qint64>("SELECT COUNT(*) FROM outbox_records"), sold * 4);
    EXPECT_EQ(database.value<qint64>("SELECT COUNT(*) FROM local_stock_movements"), sold * 2);
}

}  // namespace
}  // namespace zeq

#include "tests/runner/start.h"

namespace zeq {
namespace {

TEST_F(Start, SendsDataOfANewerReleaseToThatRelease) {
    Database(data).run("PRAGMA user_version = 9999");
    start();
    EXPECT_TRUE(says(u"илүү шинэ хувилбар"_s));
    EXPECT_TRUE(tells("newer data"));
}

TEST_F(Start, SaysThatADamagedFileHoldsUnsentSales) {
    writeFile(data, QByteArray(5000, 'x'));
    start();
    EXPECT_TRUE(says(u"бүү устгаарай: илгээж амжаагүй борлуулалт"_s));
    EXPECT_TRUE(tells("refused"));
}

// As Windows leaves it to a person without the right, and a full disk to a new till.
TEST_F(Start, NamesTheFolderThatTakesNothing) {
    const QString lock = QFileInfo(data).path() + u"/zeq_terminal.lock"_s;
    ASSERT_TRUE(QDir().mkpath(lock));
    start();
    EXPECT_TRUE(says(QDir::toNativeSeparators(QFileInfo(data).path())));
    EXPECT_TRUE(tells("refused"));
}

// The file opens, and one of its pages is lost.
TEST_F(Start, SaysSoWhereOnlyTheSalesAreDamaged) {
    qint64 page = 0;
    {
        Database database(data);
        page =
            *database.value<qint64>("SELECT rootpage FROM sqlite_schema WHERE name = 'local_sales_page_idx'");
    }
    QFile file(data);
    ASSERT_TRUE(file.open(QIODevice::ReadWrite) && file.seek((page - 1) * 4096));
    file.write(QByteArray(4096, 'x'));
    file.close();
    start();
    EXPECT_TRUE(says(u"бүү устгаарай: илгээж амжаагүй борлуулалт"_s));
    EXPECT_TRUE(tells("refused"));
}

// The copy before an update takes minutes in a shop with years of sales. Here another program has the file.
TEST_F(Start, TellsThatItIsAtWorkBeforeItReadsItsData) {
    std::optional<Database> other(std::in_place, data);
    other->run("PRAGMA locking_mode = EXCLUSIVE");
    other->transaction([] {});
    start();
    EXPECT_TRUE(tells("preparing"));
    other.reset();
    EXPECT_TRUE(tells("opened"));
}

TEST_F(Start, BringsTheOpenTillToTheFront) {
    start();
    EXPECT_TRUE(tells("opened"));
    QProcess again;
    again.setProcessEnvironment(till.processEnvironment());
    again.start(till.program(), {});
    until([&] { return again.state() == QProcess::NotRunning; });
    EXPECT_EQ(again.exitCode(), 0);
    EXPECT_EQ(till.state(), QProcess::Running);
}

}  // namespace
}  // namespace zeq

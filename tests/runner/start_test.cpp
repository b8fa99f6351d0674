#include <gmock/gmock.h>

#include <QDir>
#include <QFile>
#include <QProcess>
#include <QTemporaryDir>

#include "app/core/literals.h"
#include "app/database/database.h"
#include "tests/support/flow.h"

namespace zeq {
namespace {

/// The till's program over the data of a shop, as the launcher starts it.
class Start : public testing::Test {
  protected:
    Start() {
        QDir().mkpath(QFileInfo(data).path());
        Database(data).open();
        writeFile(report, QByteArray(16, ' '));
    }
    ~Start() override {
        till.kill();
        till.waitForFinished();
    }

    static void writeFile(const QString& path, const QByteArray& content) {
        QFile file(path);
        ASSERT_TRUE(file.open(QIODevice::WriteOnly) && file.write(content) == content.size());
    }

    static QByteArray readFile(const QString& path) {
        QFile file(path);
        return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
    }

    /// `place`: a command that gets the program behind it.
    void start(QStringList place = {}) {
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        environment.remove(u"ZEQ_API_URL"_s);
        environment.insert(u"XDG_DATA_HOME"_s, folder.path());
        environment.insert(u"ZEQ_START_REPORT_FILE"_s, report);
        till.setProcessEnvironment(environment);
        place << QStringLiteral(ZEQ_PROGRAMS "/zeq_terminal");
        till.start(place.takeFirst(), place);
    }

    /// To the launcher.
    bool tells(const QByteArray& word) {
        return comes([&] { return readFile(report).trimmed() == word; });
    }
    /// In its window, and on the console.
    bool says(const QString& text) {
        return comes([this, &text, said = QByteArray()]() mutable {
            said += till.readAllStandardError();
            return QString::fromUtf8(said).contains(text);
        });
    }
    template <class Condition>
    bool comes(Condition isSo) {
        bool is = false;
        until([&] { return (is = isSo()) || till.state() == QProcess::NotRunning; });
        return is;
    }

    const QTemporaryDir folder;
    const QString data = folder.filePath(u"ZEQ POS/zeq_terminal.sqlite"_s);
    const QString report = folder.filePath(u"start"_s);
    QProcess till;
};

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

/// Its folder is a disk of its own, which nobody else sees.
class StartOnSmallDisk : public Start {};

TEST_F(StartOnSmallDisk, AsksForRoomWhereItIsFull) {
    const QString fill =
        u"cp \"$0\" \"$1\" && mount -t tmpfs -o size=8M full \"${0%/*}\" && cp \"$1\" \"$0\" && "
        u"{ cat /dev/zero >\"$0.rest\" 2>/dev/null; shift; exec \"$@\"; }"_s;
    start({u"unshare"_s, u"-rm"_s, u"sh"_s, u"-c"_s, fill, data, folder.filePath(u"copy"_s)});
    EXPECT_TRUE(says(u"диск дүүрсэн"_s));
    EXPECT_TRUE(tells("refused"));
}

TEST_F(StartOnSmallDisk, OpensWithoutRoomForACopyOfTheDataBeforeAnUpdate) {
    Database(data).run("CREATE TABLE years AS SELECT zeroblob(8000000)");
    Database(data).run("PRAGMA user_version = 33");
    const QString fill =
        u"cp \"$0\" \"$1\" && mount -t tmpfs -o size=14M small \"${0%/*}\" && cp \"$1\" \"$0\" && "
        u"{ shift; exec \"$@\"; }"_s;
    start({u"unshare"_s, u"-rm"_s, u"sh"_s, u"-c"_s, fill, data, folder.filePath(u"copy"_s)});
    EXPECT_TRUE(tells("opened"));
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

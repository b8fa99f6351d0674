/*
 * Kills a till again and again while it takes goods back, and checks that each return is either
 * finished exactly once or was never begun. KilledReturns sells goods, closes its till and starts
 * this same program as a second process that runs only Victim, handing over the folder and the
 * server addresses through the environment. The victim reports on its standard output, which tells
 * the parent when to kill it. After the last round the parent opens the till on the same folder,
 * finishes what was left and compares the database with the tax service.
 */
#include <gmock/gmock.h>

#include <QProcess>
#include <QRandomGenerator>
#include <QTcpSocket>
#include <set>

#include "app/database/database.h"
#include "app/fiscal/fiscal_module.h"
#include "app/server/till_access.h"
#include "tests/receipts/returning_till.h"
#include "tests/shop/business.h"
#include "tests/support/tax_desk.h"

namespace zeq {
namespace {

/// Takes goods back until somebody kills it. Run by the test below in a process of its own, beside the
/// servers of that test.
class Victim : public ReturningTill {
  protected:
    // Opens a till on the folder and servers named by the environment, in place of starting new
    // ones, so it works on the sales the parent made.
    void SetUp() override {
        Till::Place place{
            qEnvironmentVariable("ZEQ_VICTIM_FOLDER"), {}, qEnvironmentVariable("ZEQ_VICTIM_SERVER")};
        place.taxService = {qEnvironmentVariable("ZEQ_VICTIM_TAX"), {}, {.head = 5s, .body = 5s}};
        place.printerFolder = place.folder + u"/printers"_s;
        till.emplace(place, windows);
        till->start();
        until([&] { return !till->access().signIn().state()->isBusy(); });
        signIn();
    }
};

TEST_F(Victim, DISABLED_ReturnsUntilItIsKilled) {
    std::puts("open");
    // Output to a pipe is buffered, and a killed process loses its buffer, so each line is flushed
    // at once.
    std::fflush(stdout);
    // Comes after "open", so a kill can also strike while the returns of an earlier victim are
    // being finished.
    finishReturns();
    const SaleHistory history(till->database());
    for (const LocalReceipt& sale : history.page({.length = 10'000})) {
        while (!refundBlockReason(sale, returnsOf(sale))) {
            // Takes back one piece at a time, 1000 thousandths, so that each sale gives many
            // returns to be interrupted.
            const QString refusal = refusalOf(request(sale, {{0, Thousandths(1000)}}));
            std::puts(refusal.isEmpty() ? "returned" : qPrintable(refusal));
            std::fflush(stdout);
            // A refused sale would be refused forever in this loop, so it goes on to the next one.
            if (!refusal.isEmpty()) break;
        }
    }
}

class KilledReturns : public ReturningTill {
  protected:
    void waitUntil(Instant end) {
        // Waits through until and not by sleeping, because the servers the victim talks to live in
        // this process and must go on answering.
        until([&] { return now() >= end; });
    }
    /// So long after it has told of so many returns, or had no more to take back. Gives how many it told of.
    int returnAndKill(int returns, int milliseconds) {
        QProcess victim;
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        environment.insert(u"ZEQ_VICTIM_FOLDER"_s, folder.path());
        environment.insert(u"ZEQ_VICTIM_SERVER"_s, server.url());
        environment.insert(u"ZEQ_VICTIM_TAX"_s, taxService.url());
        victim.setProcessEnvironment(environment);
        victim.start(QCoreApplication::applicationFilePath(),
                     {u"--gtest_filter=Victim.*"_s, u"--gtest_also_run_disabled_tests"_s});
        QByteArray told;
        until([&] {
            told += victim.readAllStandardOutput();
            // The output is gathered over the whole run. With returns at 0 the word "open" is
            // enough, and a victim that runs out of goods ends the wait by exiting.
            return (told.contains("open") && told.count("returned") >= returns) ||
                   victim.state() == QProcess::NotRunning;
        });
        const bool isOver = victim.state() == QProcess::NotRunning;
        // Must be read before the kill below, which itself counts as a crash exit.
        const bool hasCrashed = isOver && victim.exitStatus() == QProcess::CrashExit;
        waitUntil(now() + std::chrono::milliseconds(milliseconds));
        victim.kill();
        until([&] { return victim.state() == QProcess::NotRunning; });
        // Picks up what was told between the last look and the end, so the count misses none of
        // it.
        told += victim.readAllStandardOutput();
        EXPECT_FALSE(hasCrashed) << told.toStdString() << victim.readAllStandardError().toStdString();
        return int(told.count("returned"));
    }
    void lookAtTheTaxService() {
        // What the dead till has sent still comes in, before what is sent now.
        QTcpSocket last;
        last.connectToHost(QHostAddress::LocalHost, taxService.http().port());
        last.write("GET /rest/info HTTP/1.1\r\n\r\n");
        until([&] { return last.bytesAvailable() > 0; });
        // Opens the till's own file, which is possible here because the victim is dead; it is
        // closed again before the next victim starts.
        Database database(folder.filePath(u"zeq_terminal.sqlite"_s));
        Filings filings(database);
        lookAfterReceipts(database, filings, taxService);
    }
    QStringList receiptsInForce() {
        QStringList ids;
        for (const Json& receipt : taxService.receipts()) {
            if (!receipt.value("inactive", false)) ids << shop::textOf(receipt, "id");
        }
        return ids;
    }
    qint64 operationsOf(const SaleReturnRecord& record, const QString& pattern) {
        // The pattern is matched against the type followed by the payload: "%/returns%" finds a
        // path in the payload, "stock.movement%" a type at the start, and "%" counts the whole
        // group.
        return *till->database().value<qint64>(
            "SELECT COUNT(*) FROM outbox_records WHERE group_id = ? AND operation_type || payload LIKE ?",
            u"return:"_s + record.id, pattern);
    }
};

/// ZEQ_KILLS=300 makes a long run of it.
TEST_F(KilledReturns, AreFinishedOnceOrNotBegun) {
    const int kills = std::max(8, qEnvironmentVariableIntValue("ZEQ_KILLS"));
    // With the least number, 8 kills, this gives 16 sales of 12 pieces, 192 single returns; the
    // stock grows with the number of kills.
    const int sales = 12 + kills / 2, pieces = 12;
    for (int n = 0; n < sales; ++n) {
        add(u"Кола 0.5 л", pieces * 1000);
        sell({.tenders = {tender(PaymentKind::cash, price().due)}});
    }
    // The till must let go of the folder before a victim opens it.
    till.reset();
    // A fixed seed repeats the same plan of 0 to 6 returns and 0 to 199 ms, though the moment of
    // each kill still varies.
    QRandomGenerator random(17);
    int told = 0;
    for (int round = 0; round < kills; ++round) {
        const int returns = random.bounded(7);
        told += returnAndKill(returns, random.bounded(200));
        lookAtTheTaxService();
    }
    EXPECT_GE(told, kills) << "some may be refused, but not all";

    openTill();
    until([&] { return !till->access().signIn().state()->isBusy(); });
    signIn();
    // Returns cut off by the last kill are completed first, so that send has all of their records
    // to deliver.
    finishReturns();
    send();
    EXPECT_TRUE(till->host().answer(UnfinishedReturnsQuery{})->empty());
    std::set<QString> numbers;
    QStringList receipts;
    int finished = 0;
    for (const LocalReceipt& sale : SaleHistory(till->database()).page({.length = sales})) {
        Thousandths back;
        for (const SaleReturnRecord& record : returnsOf(sale)) {
            ++finished;
            numbers.insert(record.number);
            back += record.lines.at(0).quantity;
            // Each return must have queued its four operations once each; the count of 4 below
            // rules out a fifth of some other kind.
            EXPECT_EQ(operationsOf(record, u"%/returns%"_s), 1);
            EXPECT_EQ(operationsOf(record, u"%/payments/refunds%"_s), 1);
            EXPECT_EQ(operationsOf(record, u"%/complete%"_s), 1);
            EXPECT_EQ(operationsOf(record, u"stock.movement%"_s), 1);
            EXPECT_EQ(operationsOf(record, u"%"_s), 4);
        }
        EXPECT_LE(back, Thousandths(pieces * 1000));
        const auto filings = till->host().answer(FilingsOfSaleQuery{{}, sale.id});
        const SaleReceipt receipt = saleReceiptOf(filings);
        // Only when all 12 pieces are back is the tax receipt deleted; until then one for the rest
        // stays in force.
        const bool isBack = back == Thousandths(pieces * 1000);
        EXPECT_EQ(receipt.standing, isBack ? SaleReceipt::deleted : SaleReceipt::inForce);
        if (!isBack) receipts.prepend(receipt.filing->receiptId);
    }
    EXPECT_THAT(receiptsInForce(), testing::UnorderedElementsAreArray(receipts));
    // More may be finished than were told, since a kill can fall between the return and its line
    // of output. Fewer would mean that a reported return was lost.
    EXPECT_GE(finished, told);
    // The set drops duplicates, so equal counts mean that no two returns share a number.
    EXPECT_EQ(int(numbers.size()), finished);
    EXPECT_EQ(till->database().value<qint64>("SELECT COUNT(*) FROM outbox_records WHERE state <> 'accepted'"),
              0);
    RecordProperty("returns", finished);
}

}  // namespace
}  // namespace zeq

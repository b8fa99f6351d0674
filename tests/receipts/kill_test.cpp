#include <QProcess>
#include <QRandomGenerator>
#include <set>

#include "app/fiscal/fiscal_module.h"
#include "tests/receipts/returning_till.h"

namespace zeq {
namespace {

/// Takes goods back until somebody kills it. Run by the test below in a process of its own, beside the
/// servers of that test.
class Victim : public ReturningTill {
  protected:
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
    const SaleHistory history(till->database());
    for (const LocalReceipt& sale : history.page({.length = 1000})) {
        while (!refundBlockReason(sale, returnsOf(sale))) {
            if (!refusalOf(request(sale, {{0, Thousandths(1000)}})).isEmpty()) break;
            std::puts("returned");
            std::fflush(stdout);
        }
    }
}

class KilledReturns : public ReturningTill {
  protected:
    /// Gives how many returns it told of.
    int returnAndKill(int milliseconds) {
        QProcess victim;
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        environment.insert(u"ZEQ_VICTIM_FOLDER"_s, folder.path());
        environment.insert(u"ZEQ_VICTIM_SERVER"_s, server.url());
        environment.insert(u"ZEQ_VICTIM_TAX"_s, taxService.url());
        victim.setProcessEnvironment(environment);
        victim.start(QCoreApplication::applicationFilePath(),
                     {u"--gtest_filter=Victim.*"_s, u"--gtest_also_run_disabled_tests"_s});
        QByteArray told;
        const auto listen = [&] {
            told += victim.readAllStandardOutput();
            return told.contains("returned") || victim.state() == QProcess::NotRunning;
        };
        until(listen);
        const Instant end = now() + std::chrono::milliseconds(milliseconds);
        until([&] { return now() >= end; });
        victim.kill();
        until([&] { return victim.state() == QProcess::NotRunning; });
        return int((told + victim.readAllStandardOutput()).count("returned"));
    }
    qint64 operationsOf(const SaleReturnRecord& record, const QString& pattern) {
        return *till->database().value<qint64>(
            "SELECT COUNT(*) FROM outbox_records WHERE group_id = ? AND operation_type || payload LIKE ?",
            u"return:"_s + record.id, pattern);
    }
};

TEST_F(KilledReturns, AreFinishedOnceOrNotBegun) {
    const int sales = 12, pieces = 12;
    for (int n = 0; n < sales; ++n) {
        add(u"Кола 0.5 л", pieces * 1000);
        sell({.tenders = {tender(PaymentKind::cash, price().due)}});
    }
    till.reset();
    QRandomGenerator random(17);
    int told = 0;
    for (int round = 0; round < 8; ++round)
        told += returnAndKill(random.bounded(1500));
    EXPECT_GT(told, 20);

    openTill();
    until([&] { return !till->access().signIn().state()->isBusy(); });
    signIn();
    run(till->host().carryOut(FinishReturnsCommand()));
    send();
    // What is left waits for somebody to look at the tax service: its answer never came.
    for (const UnfinishedReturn& left : *till->host().answer(UnfinishedReturnsQuery{})) {
        const auto filings = till->host().answer(FilingsOfSaleQuery{{}, left.record.saleId});
        EXPECT_EQ(filings.front().state, FilingState::unknown) << left.record.number.toStdString();
        EXPECT_EQ(operationsOf(left.record, u"%"_s), 0);
    }
    std::set<QString> numbers;
    int finished = 0;
    for (const LocalReceipt& sale : SaleHistory(till->database()).page({.length = sales})) {
        Thousandths back;
        for (const SaleReturnRecord& record : returnsOf(sale)) {
            ++finished;
            numbers.insert(record.number);
            back += record.lines.at(0).quantity;
            EXPECT_EQ(operationsOf(record, u"%/returns%"_s), 1);
            EXPECT_EQ(operationsOf(record, u"%/payments/refunds%"_s), 1);
            EXPECT_EQ(operationsOf(record, u"%/complete%"_s), 1);
            EXPECT_EQ(operationsOf(record, u"stock.movement%"_s), 1);
            EXPECT_EQ(operationsOf(record, u"%"_s), 4);
        }
        EXPECT_LE(back, Thousandths(pieces * 1000));
    }
    EXPECT_GE(finished, told);
    EXPECT_EQ(int(numbers.size()), finished);
    EXPECT_EQ(till->database().value<qint64>("SELECT COUNT(*) FROM outbox_records WHERE state <> 'accepted'"),
              0);
}

}  // namespace
}  // namespace zeq

/*
 * Runs single payment checks under a time limit and reads back the log they leave. A check ends
 * with its answer, with a timeout or with its own failure, and a fallback value replaces the last
 * two. Time comes from a manual clock, so waits of many seconds pass at once and the logged
 * durations are exact.
 */
#include "app/checkout/pay_steps.h"

#include <gmock/gmock.h>

#include <QFile>
#include <QTemporaryDir>

#include "app/core/literals.h"
#include "tests/support/flow.h"

namespace zeq {
namespace {

using testing::ElementsAre;

Task<int> answerAfter(milliseconds time, bool fail) {
    co_await pause(time);
    if (fail) throw Failure(FailureKind::database, u"read"_s, u"broken"_s);
    co_return 7;
}

class PayStepsTest : public testing::Test {
  protected:
    ManualClock clock{*parseIso(u"2026-05-01T12:00:00+08:00"_s)};
    QTemporaryDir folder;
    PaySteps steps{folder.path()};

    // Turns each way a step can end into text: the number, the label of the check that timed out,
    // or the text of the failure.
    static Task<> keep(Task<int> task, QString* result) {
        try {
            *result = QString::number(co_await std::move(task));
        } catch (const PayStepTimeout& timeout) {
            *result = timeout.check();
        } catch (const Failure& failure) {
            *result = failure.text();
        }
    }
    QString run(milliseconds time, bool fail, std::optional<int> fallback = {}, milliseconds limit = 12s) {
        QString result;
        // Declared after the result, so the flows are destroyed first and cannot write to a string
        // that is gone.
        Flows flows;
        flows.start(
            keep(steps.run(u"saleBlock"_s, u"Салбар"_s, answerAfter(time, fail), fallback, limit), &result));
        // Goes only as far as the limit: for a check of 12,100 ms the clock stops at 12,000, which
        // must already bring the timeout.
        clock.advance(std::min(time, limit));
        settle();
        return result;
    }
    QStringList log() {
        QFile file(folder.filePath(u"pay_steps.log"_s));
        EXPECT_TRUE(file.open(QIODevice::ReadOnly));
        return QString::fromUtf8(file.readAll()).split(u'\n', Qt::SkipEmptyParts);
    }
};

TEST_F(PayStepsTest, SlowAndFailingChecksEndThePaymentUnlessTheyHaveAFallback) {
    EXPECT_EQ(run(11'900ms, false), u"7");
    EXPECT_EQ(run(12'100ms, false), u"Салбар");
    EXPECT_EQ(run(12'100ms, false, 0), u"0");
    EXPECT_EQ(run(1ms, true), u"broken");
    EXPECT_EQ(run(1ms, true, 0), u"0");
    // The limit belongs to the call: 29 s is fine when 30 s are allowed.
    EXPECT_EQ(run(29s, false, {}, 30s), u"7");
    QStringList entries = log();
    EXPECT_EQ(entries.first(), u"2026-05-01T12:00:00.000 saleBlock start");
    // Drops the time stamp, 23 characters and a space.
    for (QString& entry : entries)
        entry.remove(0, 24);
    // A fallback changes the result but not the log: both timeouts are written alike.
    EXPECT_THAT(entries.mid(1, 8), ElementsAre(u"saleBlock ok 11900ms"_s, u"saleBlock start"_s,
                                               u"saleBlock TIMEOUT after 12000ms"_s, u"saleBlock start"_s,
                                               u"saleBlock TIMEOUT after 12000ms"_s, u"saleBlock start"_s,
                                               u"saleBlock FAILED Failure"_s, u"saleBlock start"_s));
}

TEST_F(PayStepsTest, ALongLogStartsAgain) {
    QFile file(folder.filePath(u"pay_steps.log"_s));
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    file.write(QByteArray(65'536, '\n'));
    file.close();
    // At exactly 65,536 bytes the log is still added to; only the next entry finds it too long and
    // starts it afresh.
    steps.append(u"--- pay"_s);
    EXPECT_GT(file.size(), 65'536);
    steps.append(u"--- pay"_s);
    EXPECT_THAT(log(), ElementsAre(u"2026-05-01T12:00:00.000 --- pay"_s));
    // A log that cannot be written must not stop a payment, so this has to pass without throwing.
    PaySteps(u"/nowhere/at/all"_s).append(u"lost"_s);
}

}  // namespace
}  // namespace zeq

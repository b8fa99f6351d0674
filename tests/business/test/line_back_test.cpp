#include <gtest/gtest.h>

#include "app/core/literals.h"
#include "app/sale/order_edits.h"
#include "app/sync/sync.h"
#include "app/sync/sync_view.h"
#include "tests/business/played_business.h"

namespace zeq {
namespace {

/// A line or a server that comes and goes, and is there again.
class LineBack : public testing::Test {
  protected:
    PlayedBusiness business{startOfDay(QDate(2026, 5, 1)) + 9h, 1, 7};
    PlayedTill& till = *business.tills()[0];
    QRandomGenerator random{quint32(qEnvironmentVariableIntValue("ZEQ_EVENING_SEED"))};

    /// Whether the header shows that something is wrong.
    bool isTroubled() {
        const SyncView view = describeSync({.summary = *till->sync().summary(),
                                            .push = *till->sync().push().status(),
                                            .pull = *till->sync().pull().status()});
        return !view.care.isEmpty() || view.status.tone == Tone::problem;
    }
    void sell() {
        ASSERT_FALSE(editOrder(till.order(), addProductToOrder, till.product(sampleId(u"product-Латте"_s))));
        ASSERT_TRUE(std::holds_alternative<LocalReceipt>(till.sell()));
    }
    void passUpTo(int seconds) { business.pass(1s * random.bounded(seconds)); }
    /// It breaks off every other time, and may do so before and after it is gone.
    void stumble(int seconds) {
        till.line().breaks = random.bounded(2) * 50;
        passUpTo(seconds);
    }
};

/// ZEQ_LINES: so many times.
TEST_F(LineBack, IsSeenSoonAndTakesWhatWaits) {
    till.signIn(sampleId(u"staff-owner"_s), u"1111"_s);
    PlayedLine& line = till.line();
    const int wanted = std::max(5, qEnvironmentVariableIntValue("ZEQ_LINES"));
    for (int round = 0; round < wanted; ++round) {
        stumble(200);
        const bool isServerIll = random.bounded(3) == 0;
        if (isServerIll)
            line.serverFails = 100;
        else
            line.state = random.bounded(2) ? PlayedLine::down : PlayedLine::hanging;
        for (int sales = random.bounded(4); sales > 0; --sales) {
            sell();
            passUpTo(1000);
        }
        line.state = PlayedLine::up;
        line.serverFails = 0;
        stumble(60);
        line.breaks = 0;
        const Instant back = now();
        while ((isTroubled() || till->sync().summary()->pending > 0) && now() - back < 10min)
            business.pass(1s);
        // A server that fails is asked every two minutes.
        EXPECT_LE(now() - back, isServerIll ? 150s : 60s) << "round " << round;
    }
}

}  // namespace
}  // namespace zeq

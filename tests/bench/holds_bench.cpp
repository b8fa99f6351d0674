#include "app/sale/sale.h"
#include "app/shell/shell_messages.h"
#include "tests/bench/bench.h"
#include "tests/bench/market.h"
#include "tests/bench/past.h"

namespace zeq::bench {
namespace {

/// A till whose selling page shows all goods, and on which somebody scans without a rest, whatever else goes
/// on.
class BusyTill : public Market {
  public:
    BusyTill() {
        reopen();
        signInOwner();
        till->drawer().openDay(Tugriks(50'000));
        till->settings().setRegisterItemsHidden(false);
        till->host().write(OpenMenuChange{{}, u"sell"_s});
        settle();
        QObject::connect(&scanner_, &QTimer::timeout, &scanner_, [this] { scan(); });
    }

    void measure(const QString& what, const std::function<void()>& work) {
        scanner_.start(25);
        const HoldMeter meter;
        const double seconds = secondsOf(work);
        scanner_.stop();
        report(what, seconds, u"s"_s);
        report(u"  longest hold of the window"_s, meter.longest(), u"ms"_s, u"under 16"_s);
        report(u"  longest work between two turns"_s, meter.longestWork(), u"ms"_s, u"under 16"_s);
        order().set({});
    }

    void pullFrom(int cursor) {
        const std::optional<QString> since = cursor ? std::optional(QString::number(cursor)) : std::nullopt;
        till->database().run("UPDATE sync_pull_states SET cursor = ?", since);
        feed->isOpen = true;
        const SyncPullResult result = waitFor(till->sync().pull().pullOnce());
        rest();
        feed->isOpen = false;
        if (result.outcome != SyncPullOutcome::caughtUp) report(u"a pull that failed"_s, 0, {});
    }
    void push() {
        feed->isOpen = true;
        SyncPushRunResult result = waitFor(till->sync().push().pushOnce());
        // One that began without a line may have been under way.
        if (result.accepted == 0) result = waitFor(till->sync().push().pushOnce());
        rest();
        feed->isOpen = false;
        report(u"  operations"_s, result.accepted, {});
    }
    /// What a change sets off goes on for a while.
    static void rest() {
        const Instant end = now() + 1s;
        while (now() < end)
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    }
    void sellOffLine(int sales) {
        server.stop();
        order().set({});
        for (int sale = 0; sale < sales; ++sale)
            sell();
    }
    void live(int sales) {
        fillPast(till->database(), sales);
        rest();
    }
    void addUp() { waitFor(till->reports().sums().addUp()); }

  private:
    void scan() {
        const auto& all = *till->host().answer(CatalogProductsQuery{});
        if (order()->lines.size() == 10) order().set({});
        editOrder(order(), addProductToOrder, *std::next(all.begin(), ++scans_ * 7919 % int(all.size())));
    }

    QTimer scanner_;
    int scans_ = 0;
};

void run() {
    BusyTill till;
    till.measure(u"nothing but the scanner"_s, BusyTill::rest);
    till.measure(u"50 000 products, pulled for the first time"_s, [&] { till.pullFrom(0); });
    till.measure(u"1 000 changed prices"_s, [&] { till.pullFrom(Feed::products - Feed::pageSize); });
    till.measure(u"10 changed prices"_s, [&] { till.pullFrom(Feed::products - 10); });
    till.sellOffLine(1000);
    till.measure(u"1 000 sales kept off line, pushed"_s, [&] { till.push(); });
    till.live(20'000);
    till.measure(u"20 000 old sales, summed up"_s, [&] { till.addUp(); });
}

const Topic topic("holds", run);

}  // namespace
}  // namespace zeq::bench

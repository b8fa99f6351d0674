#include "app/core/device_settings.h"
#include "app/core/open_page.h"
#include "app/database/database.h"
#include "app/drawer/drawer_module.h"
#include "app/reports/reports_module.h"
#include "app/sale/sale.h"
#include "app/server/outbox_probes.h"
#include "app/sync/entity_formats.h"
#include "app/sync/sync.h"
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

    void pull(int from, int to) {
        const std::optional<QString> since = from ? std::optional(QString::number(from)) : std::nullopt;
        till->database().run("UPDATE sync_pull_states SET cursor = ?", since);
        feed->end = to;
        feed->isOpen = true;
        const SyncPullResult result = waitFor(till->sync().pull().pullOnce());
        rest();
        feed->isOpen = false;
        if (result.outcome != SyncPullOutcome::caughtUp) report(u"a pull that failed"_s, 0, {});
    }
    void forgetThePulls() {
        // Staff, taxes and the like aren't in this feed: they must seem to have come.
        for (const EntityFormat& format : entityFormats()) {
            const QByteArray kind = format.kind;
            if (kind != "product" && kind != "barcode")
                till->database().run("UPDATE " + format.table->name() + " SET generation = 1000");
        }
        beginFullResync(till->database());
        rest();
    }
    void push() {
        feed->isOpen = true;
        // One that began without a line may be under way.
        for (int run = 0; run < 5 && countPendingOperations(till->database()) > 0; ++run)
            waitFor(till->sync().push().pushOnce());
        const auto left = countPendingOperations(till->database());
        if (left > 0) report(u"operations that stay"_s, double(left), {});
        rest();
        feed->isOpen = false;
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
    /// As after an update that sums up in another way.
    void addUpAnew() {
        till->database().run(
            "UPDATE local_sums SET name = 'old' WHERE registration = '' AND topic = 'read' AND span = 0 "
            "AND key = 'form'");
        addUp();
    }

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
    constexpr int products = Feed::products, everything = Feed::everything;
    BusyTill till;
    till.measure(u"nothing but the scanner"_s, BusyTill::rest);
    till.measure(u"50 000 products, pulled for the first time"_s, [&] { till.pull(0, products); });
    till.measure(u"their barcodes and stock, and 20 000 members"_s, [&] { till.pull(products, everything); });
    till.measure(u"1 000 changed prices"_s, [&] { till.pull(products - Feed::pageSize, products); });
    till.measure(u"10 changed prices"_s, [&] { till.pull(products - 10, products); });
    till.forgetThePulls();
    till.measure(u"all of it again"_s, [&] { till.pull(0, everything); });
    till.sellOffLine(1000);
    till.measure(u"1 000 sales kept off line, pushed"_s, [&] { till.push(); });
    till.sellOffLine(300);
    till.feed->refusedOf = 50;
    till.measure(u"300 more, of which the server refuses some"_s, [&] { till.push(); });
    till.live(20'000);
    till.measure(u"20 000 old sales, summed up"_s, [&] { till.addUp(); });
    till.measure(u"summed up anew after an update"_s, [&] { till.addUpAnew(); });
}

const Topic topic("holds", run);

}  // namespace
}  // namespace zeq::bench

/*
 * Measures how long the till is held up while a scanner adds a product every 25 ms and something
 * large goes on behind it: pulls of changed prices, a pull of everything anew, and pushes of sales
 * made off line. measure() runs the scanner around one piece of work and reports its time and its
 * longest hold. The other methods prepare the feed and the database, so their order in run()
 * matters.
 */
#include "app/database/database.h"
#include "app/sale/sale.h"
#include "app/server/outbox_probes.h"
#include "app/shell/menu.h"
#include "app/sync/entity_formats.h"
#include "app/sync/sync.h"
#include "tests/bench/large_market.h"

namespace zeq::bench {
namespace {

/// Somebody scans without a rest, whatever else goes on.
class BusyTill {
  public:
    BusyTill() {
        QObject::connect(&scanner_, &QTimer::timeout, &scanner_, [this] { scan(); });
        // What was looked at before mustn't ask on behind the selling screen.
        for (const ModulePage* page : market_.till->host().pages()) {
            if (menuPage(page->id)) market_.openPage(page->id);
        }
        market_.openPage(u"sell"_s);
    }

    void measure(const QString& what, const std::function<void()>& work) {
        // A timer fires only when the event loop runs, so scans get in only as far as the work
        // lets it turn.
        scanner_.start(25);
        const HoldMeter meter;
        const double seconds = secondsOf(work);
        scanner_.stop();
        report(what, seconds, u"s"_s);
        reportHold(u"  longest hold"_s, meter, 16);
        // The next measurement starts with an empty order again.
        market_.order().set({});
    }
    // Brings records `from` up to but not including `to`: pull(49 990, 50 000) brings ten. The
    // stored cursor says where to begin, NULL standing for the start, and the feed's end says
    // where to stop.
    void pull(int from, int to) {
        const std::optional<QString> since = from ? std::optional(QString::number(from)) : std::nullopt;
        database_.run("UPDATE sync_pull_states SET cursor = ?", since);
        feed_.end = to;
        const SyncPullResult result = waitFor(market_.till->sync().pull().pullOnce());
        LargeMarket::rest();
        // With the end at 0, a pull that the till makes by itself between measurements brings no
        // records.
        feed_.end = 0;
        if (result.outcome != SyncPullOutcome::caughtUp) report(u"a pull that failed"_s, 0, {});
    }
    /// Whoever shows how he sells asks every five seconds.
    void reportIdle() {
        constexpr int pulls = 10;
        // std::clock() counts processor time, not waiting. Ten pulls that take 0.5 s are 0.05 s
        // each, which over five seconds is 1 % of a core.
        const std::clock_t before = std::clock();
        for (int each = 0; each < pulls; ++each)
            pull(Feed::products, Feed::products);
        const double seconds = double(std::clock() - before) / CLOCKS_PER_SEC;
        report(u"of a core, for news that there are none"_s, 100 * seconds / pulls / 5, u"%, at most 3"_s);
    }
    void forgetThePulls() {
        // What isn't in this feed must seem to have come.
        for (const EntityFormat& format : entityFormats()) {
            const QByteArray kind = format.kind;
            // The feed's own products and barcodes keep their generation, so these have to come
            // again; of every other kind all rows are marked.
            const char* others = kind == "product"   ? " WHERE id NOT LIKE '018f0000-%'"
                                 : kind == "barcode" ? " WHERE product_id NOT LIKE '018f0000-%'"
                                                     : "";
            database_.run("UPDATE " + format.table->name() + " SET generation = 1000" + others);
        }
        beginFullResync(database_);
        LargeMarket::rest();
    }
    void push() {
        // One that began without a line may be under way.
        for (int run = 0; run < 5 && countPendingOperations(database_) > 0; ++run)
            waitFor(market_.till->sync().push().pushOnce());
        const auto left = countPendingOperations(database_);
        if (left > 0) report(u"operations that stay"_s, double(left), {});
        LargeMarket::rest();
    }
    void sellOffLine(int sales) {
        // Read before the stop, so that the server comes back at the address the till knows.
        const auto port = quint16(QUrl(market_.server.url()).port());
        market_.server.stop();
        // A closed feed passes its calls on to the stopped server, so pulls and pushes fail as
        // well.
        feed_.isOpen = false;
        for (int sale = 0; sale < sales; ++sale)
            market_.sell({market_.nextProduct(), market_.nextProduct()});
        market_.server.start(port);
        feed_.isOpen = true;
    }
    void refuse(int eachSoManieth) { feed_.refusedOf = eachSoManieth; }

  private:
    void scan() {
        const auto& all = *market_.till->host().answer(CatalogProductsQuery{});
        if (market_.order()->lines.size() == 10) market_.order().set({});
        // Steps of 7919 scatter the scans over the catalog, which mustn't be empty: among 50 000
        // products the seventh scan takes number 5433.
        editOrder(market_.order(), addProductToOrder,
                  *std::next(all.begin(), ++scans_ * 7919 % int(all.size())));
    }

    LargeMarket& market_ = largeMarket();
    Database& database_ = market_.till->database();
    Feed& feed_ = *market_.feed;
    QTimer scanner_;
    int scans_ = 0;
};

void run() {
    constexpr int products = Feed::products, everything = Feed::everything;
    BusyTill till;
    till.measure(u"nothing but the scanner"_s, LargeMarket::rest);
    till.reportIdle();
    till.measure(u"1 000 changed prices"_s, [&] { till.pull(products - Feed::pageSize, products); });
    till.measure(u"10 changed prices"_s, [&] { till.pull(products - 10, products); });
    till.forgetThePulls();
    // 170 000 records, so 170 pages of a thousand.
    till.measure(u"all products, barcodes, levels and debts anew"_s, [&] { till.pull(0, everything); });
    till.sellOffLine(500);
    till.measure(u"500 sales kept off line, pushed"_s, [&] { till.push(); });
    till.sellOffLine(200);
    till.refuse(50);
    till.measure(u"200 more, of which the server refuses some"_s, [&] { till.push(); });
    // The feed belongs to the shared market, so later topics mustn't find it refusing.
    till.refuse(0);
}

const Topic topic("holds", run);

}  // namespace
}  // namespace zeq::bench

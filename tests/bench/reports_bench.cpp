#include "app/database/database.h"
#include "app/database/rows/catalog.h"
#include "app/reports/report_board.h"
#include "app/reports/reports_module.h"
#include "tests/bench/bench.h"
#include "tests/bench/past.h"
#include "tests/checkout/joined_till.h"

namespace zeq::bench {
namespace {

/// A till with a year of sales, without its server: every figure is its own.
class YearOld : public JoinedTill {
  public:
    YearOld() {
        SetUp();
        for (const char16_t* name : {u"Кола 0.5 л", u"Багет", u"Латте"})
            add(name, 1000);
        const SaleTotals totals = priceOrder(*order(), priceRules(till->host()));
        waitFor(till->host().carryOut(
            CompleteSaleCommand{{}, *order(), totals, {.tenders = {tender(PaymentKind::cash, totals.due)}}}));
        const int past = qEnvironmentVariableIntValue("ZEQ_BENCH_SALES");
        sales = past > 0 ? past : 500'000;
        fillPast(till->database(), sales);
        varyGoods();
        // A minute apart, not three: so many are those of one year.
        for (const char* column : {"local_sales SET completed_at", "local_stock_movements SET occurred_at"}) {
            const QByteArray time = QByteArray(column).split(' ').back();
            till->database().run("UPDATE " + QByteArray(column) + " = ?1 - (?1 - " + time + ") / 3", now());
        }
        server.stop();
    }
    void TestBody() override {}

    /// Once, when a till is brought up to date that has sold for long.
    void addUp() {
        HoldMeter hold;
        const double seconds = secondsOf([&] { waitFor(till->reports().sums().addUp()); });
        report(u"summing up %1 sales, once"_s.arg(sales), seconds, u"s"_s);
        report(u"  longest hold"_s, hold.longest(), u"ms"_s, u"a frame"_s);
    }
    void measure(const ReportDefinition& definition, const ReportTabDefinition& tab, const DateRange& days) {
        ReportInputs inputs{.host = till->host(), .tab = {.days = days}};
        if (tab.filters) {
            for (const ReportFilter& filter : tab.filters(till->host())) {
                if (filter.allLabel.isEmpty()) inputs.tab.choices[filter.key] = filter.options.front().value;
            }
        }
        // Others work on this computer, too: the best of some rounds is the till's own time.
        double best = 1e9, longest = 1e9;
        for (int round = 0; round < 7; ++round) {
            HoldMeter hold;
            best = std::min(best, secondsOf([&] {
                                for (const SumTopic topic : tab.topics)
                                    inputs.sums[topic] = waitFor(till->reports().sums().read(topic, days));
                                tab.content(inputs);
                            }));
            longest = std::min(longest, hold.longest());
        }
        report(u"%1 %2, %3 days"_s.arg(definition.id, tab.slug).arg(days.start.daysTo(days.end) + 1),
               1000 * best, u"ms"_s, u"100"_s);
        report(u"  longest hold"_s, longest, u"ms"_s, u"a frame"_s);
    }

  private:
    /// Three thousand goods sell, not three: the copies take others of the catalogue in turn.
    void varyGoods() {
        Database& database = till->database();
        const MirrorProductRow sample = database.first<MirrorProductRow>("WHERE name = 'Багет'").value();
        database.transaction([&] {
            for (int n = 0; n < 3000; ++n) {
                MirrorProductRow row = sample;
                row.id = u"018f0000-0000-7000-8000-%1"_s.arg(n, 12, 10, QChar(u'0'));
                row.name = u"Бараа %1"_s.arg(n * 7919 % 3000);
                database.put(row);
            }
            database.run(
                "UPDATE local_stock_movements SET item_id = "
                "printf('018f0000-0000-7000-8000-%012d', rowid * 7919 % 3000)");
            database.run(
                "UPDATE local_sales SET snapshot = replace(snapshot, ?, "
                "printf('018f0000-0000-7000-8000-%012d', rowid * 7919 % 3000))",
                sample.id);
        });
    }

  public:
    int sales;
};

void run() {
    YearOld till;
    till.addUp();
    const QDate last = today();
    for (const ReportDefinition& definition : reportDefinitions()) {
        for (const ReportTabDefinition& tab : definition.tabs) {
            if (!tab.content) continue;
            till.measure(definition, tab, {last.addDays(-29), last});
            till.measure(definition, tab, {last.addDays(-364), last});
        }
    }
}

const Topic topic("reports", run);

}  // namespace
}  // namespace zeq::bench

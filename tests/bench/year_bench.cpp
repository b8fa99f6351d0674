#include <QFile>
#include <algorithm>

#include "app/shell/shell_messages.h"
#include "tests/bench/bench.h"
#include "tests/bench/market.h"
#include "tests/bench/past.h"

namespace zeq::bench {
namespace {

double megabytes() {
    QFile status(u"/proc/self/statm"_s);
    if (!status.open(QIODevice::ReadOnly)) return 0;
    return status.readAll().split(' ').value(1).toDouble() * 4096 / 1e6;
}

/// What somebody at the till waits for, each with its milliseconds.
using Figures = std::vector<std::pair<QString, double>>;

/// A market, measured at any age.
class AgeingMarket : public Market {
  public:
    AgeingMarket() { fillCatalogue(); }

    void live(int sales) {
        sell();
        fillPast(till->database(), sales);
        // Nothing of it belongs to today.
        till->drawer().openDay(Tugriks(50'000));
        // The first start after it notes what it has gone through, and adds it up.
        reopen();
        waitFor(till->reports().sums().addUp());
    }

    /// The best of some rounds: another program at work says nothing about the till.
    Figures measure() {
        // What is loaded and kept once counts for neither age of the shop.
        if (std::exchange(isCold_, false)) measureOnce();
        Figures best = measureOnce();
        for (int round = 1; round < 3; ++round) {
            const Figures more = measureOnce();
            for (size_t i = 0; i < best.size(); ++i)
                best[i].second = std::min(best[i].second, more[i].second);
        }
        return best;
    }

  private:
    Figures measureOnce() {
        Figures figures;
        figures.emplace_back(u"start, to the first frame"_s, 1000 * secondsOf([&] { reopen(); }));
        signInOwner();
        figures.emplace_back(u"ten-line sale, filed"_s, medianSale());
        figures.emplace_back(u"memory after selling (MB)"_s, megabytes());
        for (const ModulePage* page : till->host().pages()) {
            if (!menuPage(page->id)) continue;
            figures.emplace_back(page->id, 1000 * secondsOf([&] {
                                               till->host().write(OpenMenuChange{{}, page->id});
                                               settle();
                                           }));
        }
        figures.emplace_back(u"ten-line sale after all pages"_s, medianSale());
        figures.emplace_back(u"memory after all pages (MB)"_s, megabytes());
        return figures;
    }
    double medianSale() {
        std::vector<double> sales;
        for (int round = 0; round < 15; ++round)
            sales.push_back(1000 * secondsOf([&] { sell(); }));
        std::ranges::sort(sales);
        return sales[sales.size() / 2];
    }

    bool isCold_ = true;
};

void run() {
    const int past = qEnvironmentVariableIntValue("ZEQ_BENCH_SALES");
    const int sales = past > 0 ? past : 500'000;
    AgeingMarket market;
    const Figures young = market.measure();
    market.live(sales);
    const Figures old = market.measure();
    for (size_t i = 0; i < young.size(); ++i) {
        const double times = old[i].second / young[i].second;
        report(u"%1: %2, then"_s.arg(young[i].first, QString::number(young[i].second, 'f', 1)), old[i].second,
               u"(%1 times)"_s.arg(times, 0, 'f', 2), times > 1.2 ? u"at most 1.2 times"_s : QString());
    }
}

const Topic topic("year", run);

}  // namespace
}  // namespace zeq::bench

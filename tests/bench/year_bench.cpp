#include <malloc.h>

#include <QFile>
#include <algorithm>

#include "app/core/open_page.h"
#include "app/database/database.h"
#include "app/drawer/drawer_module.h"
#include "app/fiscal/filing_checks.h"
#include "app/reports/reports_module.h"
#include "tests/bench/bench.h"
#include "tests/bench/market.h"
#include "tests/bench/past.h"
#include "tests/support/scan.h"

namespace zeq::bench {
namespace {

double megabytes() {
    // What the allocator keeps for later grows with each start within one process.
    malloc_trim(0);
    QFile status(u"/proc/self/statm"_s);
    if (!status.open(QIODevice::ReadOnly)) return 0;
    return status.readAll().split(' ').value(1).toDouble() * 4096 / 1e6;
}

/// What somebody at the till waits for, each with its milliseconds.
using Figures = std::vector<std::pair<QString, double>>;

/// A market, measured at any age.
class AgeingMarket : public Market {
  public:
    AgeingMarket() {
        for (const Product& product : *till->host().answer(CatalogProductsQuery{})) {
            if (!product.barcodes.isEmpty() && linesWithStamps(till->host(), {{.product = product}}).empty())
                goods_.push_back(product);
        }
        fillCatalogue();
    }

    void live(int sales) {
        openDay();
        // Most sales are of few lines.
        Market::sell({nextProduct(), nextProduct()});
        closeDay();
        fillPast(till->database(), sales);
        // Nothing of it belongs to the next day.
        openDay();
        closeDay();
        // The first start after it notes what it has gone through, and adds it up.
        reopen();
        waitFor(till->reports().sums().addUp());
    }

    /// The best of some rounds: another program at work says nothing about the till.
    Figures measure() {
        // What is done once, at the first start or at a page's first opening, counts for neither age.
        measureOnce();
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
        const auto note = [&](const QString& what, const std::function<void()>& work) {
            figures.emplace_back(what, workOf(work));
        };
        note(u"start, to the first frame"_s, [this] { reopen(); });
        signInOwner();
        note(u"the day opened"_s, [this] { openDay(); });
        note(u"the first ten-line sale"_s, [this] { sell(); });
        // The first of the sales behind it takes these lines along.
        figures.emplace_back(u"scan to priced line"_s, median([this] { scan(); }));
        figures.emplace_back(u"ten-line sale, filed"_s, median([this] { sell(); }));
        figures.emplace_back(u"memory after selling (MB)"_s, megabytes());
        for (const ModulePage* page : till->host().pages()) {
            if (!menuPage(page->id)) continue;
            note(page->id, [&] {
                till->host().write(OpenMenuChange{{}, page->id});
                settle();
            });
        }
        figures.emplace_back(u"ten-line sale after all pages"_s, median([this] { sell(); }));
        note(u"the day closed"_s, [this] { closeDay(); });
        figures.emplace_back(u"memory after all pages (MB)"_s, megabytes());
        return figures;
    }
    void openDay() {
        till->drawer().openDay(Tugriks(50'000));
        settle();
    }
    void closeDay() {
        DrawerModule& drawer = till->drawer();
        if (const auto refusal = drawer.closeDay(drawer.closeOf(drawer.closeForm())))
            report(u"refused: "_s + refusal->text, 0, {});
        settle();
    }
    const Product& nextProduct() { return goods_[size_t(++sold_) % goods_.size()]; }
    void scan() { scanInto(&window(), nextProduct().barcodes.front()); }
    /// Ten lines.
    void sell() {
        std::vector<Product> goods;
        for (int line = 0; line < 10; ++line)
            goods.push_back(nextProduct());
        Market::sell(goods);
    }
    static double median(const std::function<void()>& work) {
        std::vector<double> rounds;
        for (int round = 0; round < 15; ++round)
            rounds.push_back(workOf(work));
        std::ranges::sort(rounds);
        return rounds[rounds.size() / 2];
    }

    /// Those that the server knows, too.
    std::vector<Product> goods_;
    int sold_ = 0;
};

Figures figuresAfter(int sales) {
    AgeingMarket market;
    market.live(sales);
    return market.measure();
}

void run() {
    const int past = qEnvironmentVariableIntValue("ZEQ_BENCH_SALES");
    const int sales = past > 0 ? past : 500'000;
    // The first page of each list is full after a day.
    const Figures young = figuresAfter(300), old = figuresAfter(sales);
    for (size_t i = 0; i < young.size(); ++i) {
        const double times = old[i].second / young[i].second;
        report(u"%1: %2, then"_s.arg(young[i].first, QString::number(young[i].second, 'f', 1)), old[i].second,
               u"(%1 times)"_s.arg(times, 0, 'f', 2), times > 1.2 ? u"at most 1.2 times"_s : QString());
    }
}

const Topic topic("year", run);

}  // namespace
}  // namespace zeq::bench

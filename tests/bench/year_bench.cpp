#include <malloc.h>

#include <QFile>
#include <algorithm>

#include "app/core/open_page.h"
#include "app/kit/motion/motion.h"
#include "app/shell/menu.h"
#include "tests/bench/large_market.h"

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

/// A market of any age.
class Ageing {
  public:
    explicit Ageing(LargeMarket& market) : market_(market) {}

    /// The best of some rounds: another program at work says nothing about the till.
    Figures measure() {
        setMotionPreferences({.animationsDisabled = true});
        // What is done once, at the first start or at a page's first opening, counts for neither age.
        measureOnce();
        Figures best = measureOnce();
        for (int round = 1; round < 3; ++round) {
            const Figures more = measureOnce();
            for (size_t i = 0; i < best.size(); ++i)
                best[i].second = std::min(best[i].second, more[i].second);
        }
        setMotionPreferences({});
        return best;
    }

  private:
    Figures measureOnce() {
        Figures figures;
        const auto note = [&](const QString& what, const std::function<void()>& work) {
            figures.emplace_back(what, workOf(work));
        };
        market_.closeDay();
        note(u"start, to the first frame"_s, [this] { market_.reopen(); });
        market_.signInOwner();
        note(u"the day opened"_s, [this] { market_.openDay(); });
        note(u"the first ten-line sale"_s, [this] { sell(); });
        // The first of the sales behind it takes these lines along.
        figures.emplace_back(u"scan to priced line"_s, median([this] { market_.scan(); }));
        figures.emplace_back(u"ten-line sale, filed"_s, median([this] { sell(); }));
        figures.emplace_back(u"memory after selling (MB)"_s, megabytes());
        for (const ModulePage* page : market_.till->host().pages()) {
            if (!menuPage(page->id)) continue;
            note(page->id, [&] {
                market_.till->host().write(OpenMenuChange{{}, page->id});
                settle();
            });
        }
        figures.emplace_back(u"ten-line sale after all pages"_s, median([this] { sell(); }));
        figures.emplace_back(u"memory after all pages (MB)"_s, megabytes());
        return figures;
    }
    void sell() {
        std::vector<Product> goods;
        for (int line = 0; line < 10; ++line)
            goods.push_back(market_.nextProduct());
        market_.sell(goods);
    }
    static double median(const std::function<void()>& work) {
        std::vector<double> rounds;
        for (int round = 0; round < 15; ++round)
            rounds.push_back(workOf(work));
        std::ranges::sort(rounds);
        return rounds[rounds.size() / 2];
    }

    LargeMarket& market_;
};

Figures young() {
    // The first page of each list is full after a day.
    LargeMarket market(300);
    return Ageing(market).measure();
}

void run() {
    const Figures before = young(), then = Ageing(largeMarket()).measure();
    for (size_t i = 0; i < before.size(); ++i) {
        const double times = then[i].second / before[i].second;
        // Of what takes a moment only, the one measure differs from the next by more.
        const bool isSlower = times > 1.2 && then[i].second - before[i].second > 5;
        report(u"%1: %2, then"_s.arg(before[i].first, QString::number(before[i].second, 'f', 1)),
               then[i].second, u"(%1 times)"_s.arg(times, 0, 'f', 2),
               isSlower ? u"at most 1.2 times"_s : QString());
    }
}

const Topic topic("year", run);

}  // namespace
}  // namespace zeq::bench

/*
 * Sells through a long day at the shared large market, then measures what reading the drawer's
 * totals costs: once after all 300 sales, and then as the median of 15 readings, each taken after
 * one more sale that isn't itself measured.
 */
#include <algorithm>

#include "app/drawer/drawer_module.h"
#include "tests/bench/large_market.h"

namespace zeq::bench {
namespace {

/// A long market day.
void run() {
    constexpr int sales = 300;
    LargeMarket& market = largeMarket();
    const auto sell = [&] { market.sell({market.nextProduct(), market.nextProduct()}); };
    for (int sale = 0; sale < sales; ++sale)
        sell();
    const auto& totals = market.till->drawer().totals();
    report(u"the totals of a day with %1 sales"_s.arg(sales), workOf([&] { totals.value(); }), u"ms"_s);
    std::vector<double> readings;
    for (int round = 0; round < 15; ++round) {
        sell();
        readings.push_back(workOf([&] { totals.value(); }));
    }
    std::ranges::sort(readings);
    report(u"after one more sale"_s, readings[readings.size() / 2], u"ms"_s, u"as after the first"_s);
    // The market is shared, so the day with these 315 sales is closed and another one opened.
    market.closeDay();
    market.openDay();
}

const Topic topic("drawer", run);

}  // namespace
}  // namespace zeq::bench

/*
 * Times each report tab that has content, over 30 days and over 365, both ending today. A round
 * reads the sums that the tab asks for, then the stock if it shows any, and builds the content
 * from them. Reported are the whole time and the longest piece of work that held up the window's
 * thread.
 */
#include <algorithm>

#include "app/inventory/stock.h"
#include "app/reports/report_board.h"
#include "app/reports/reports_module.h"
#include "tests/bench/large_market.h"

namespace zeq::bench {
namespace {

/// As without the server: every figure is the till's own.
void measure(const ReportDefinition& definition, const ReportTabDefinition& tab, const DateRange& days) {
    LargeMarket& market = largeMarket();
    ReportInputs inputs{.host = market.till->host(), .tab = {.days = days}};
    if (tab.filters) {
        for (const ReportFilter& filter : tab.filters(inputs.host)) {
            // A filter without a label for "all" can't be left open, so it gets its first option;
            // its list must not be empty.
            if (filter.allLabel.isEmpty()) inputs.tab.choices[filter.key] = filter.options.front().value;
        }
    }
    // Others work on this computer, too: the best of some rounds is the till's own time.
    double best = 1e9, longest = 1e9;
    for (int round = 0; round < 3; ++round) {
        const HoldMeter hold;
        best = std::min(best, secondsOf([&] {
                            for (const SumTopic topic : tab.topics)
                                inputs.sums[topic] = waitFor(market.till->reports().sums().read(topic, days));
                            if (tab.showsStock)
                                inputs.stock = waitFor(inputs.host.carryOut(ReadStockLevelsCommand{}));
                            waitFor(contentOf(tab, inputs));
                        }));
        // Kept apart from the best time, so the two figures may come from different rounds.
        longest = std::min(longest, hold.longestWork());
    }
    // Both ends count, hence the + 1. `best` is in seconds, so the aim of 100 ms appears once it
    // exceeds 0.1.
    report(u"%1 %2, %3 days"_s.arg(definition.id, tab.slug).arg(days.start.daysTo(days.end) + 1), 1000 * best,
           u"ms"_s, best > 0.1 ? u"100"_s : QString());
    report(u"  longest work in one piece"_s, longest, u"ms"_s, longest > 16 ? u"a frame"_s : QString());
}

void run() {
    const QDate last = today();
    for (const ReportDefinition& definition : reportDefinitions()) {
        for (const ReportTabDefinition& tab : definition.tabs) {
            if (!tab.content) continue;
            measure(definition, tab, {last.addDays(-29), last});
            measure(definition, tab, {last.addDays(-364), last});
        }
    }
}

const Topic topic("reports", run);

}  // namespace
}  // namespace zeq::bench

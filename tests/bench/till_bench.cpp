/*
 * Plays a working day at a large market's till and reports how long its steps take. The topic
 * "till" reports the start, begins the day, and goes through scans and then whole sales; the topic
 * "pages" begins a day of its own and opens the pages of the menu. Both work on the market that
 * largeMarket() hands out by reference, so what one step leaves in the order or on the screen is
 * what the next one finds. That is why orders are emptied and the sell page is opened again in
 * between.
 */
#include <algorithm>

#include "app/kit/motion/motion.h"
#include "app/kit/painted_parts.h"
#include "app/shell/menu.h"
#include "tests/bench/large_market.h"
#include "tests/bench/start.h"

namespace zeq::bench {
namespace {

/// What somebody meets who sells at a large market's till for a day.
class WorkingDay {
  public:
    void scans() {
        std::vector<double> still, moving;
        // By turns: both meet the same machine.
        for (int round = 0; round < 15; ++round) {
            // Emptied every third round, so an order takes at most six scans and its length weighs
            // little in the medians.
            if (round % 3 == 0) market_.order().set({});
            // The list ends with false, so the motions are on again after the loop.
            for (const bool isStill : {true, false}) {
                setMotionPreferences({.animationsDisabled = isStill});
                LargeMarket::rest();
                (isStill ? still : moving).push_back(workOf([&] {
                    market_.scan();
                    // The rest belongs to the measured work, or the frames of a motion that follow
                    // the scan would be missed.
                    LargeMarket::rest();
                }));
            }
        }
        const auto median = [](std::vector<double>& all) {
            std::ranges::sort(all);
            return all[all.size() / 2];
        };
        // The motions cost what a moving scan takes beyond a still one. With 4 ms still and 13 ms
        // moving they cost 9 ms, which is more than 2 * 4, and the aim is printed beside them.
        const double scan = median(still), motions = median(moving) - scan;
        report(u"a scan without motions, work"_s, scan, u"ms"_s);
        report(u"its motions"_s, motions, u"ms"_s, motions > 2 * scan ? u"under twice as much"_s : QString());
        market_.order().set({});
        LargeMarket::rest();
    }
    void sales() {
        std::vector<double> opens, paid, scans;
        for (int round = 0; round < 9; ++round) {
            scans.push_back(LargeMarket::holdOf([&] { market_.scan(); }));
            // A second scan outside the measurement, before the payment window opens.
            market_.scan();
            opens.push_back(LargeMarket::holdOf([&] { market_.press(u"sell-pay"_s); }));
            market_.giveCash();
            paid.push_back(LargeMarket::holdOf([&] { market_.press(u"payment-confirm"_s); }));
            market_.press(u"sale-next"_s);
            LargeMarket::rest();
        }
        reportHolds(u"a scan"_s, scans, 16);
        reportHolds(u"the payment window opens"_s, opens, 16);
        reportHolds(u"it is paid"_s, paid, 16);
    }
    void pages() {
        for (const ModulePage* page : market_.till->host().pages()) {
            if (!menuPage(page->id)) continue;
            const auto open = [&] { market_.openPage(page->id); };
            market_.measure(page->id, 33, open);
            // Leaves the page, so that the next opening is a real change of pages. The first
            // figure includes what a first opening does once; the second doesn't.
            market_.openPage(u"sell"_s);
            market_.measure(page->id + u", again"_s, 33, open);
        }
        market_.openPage(u"sell"_s);
    }

  private:
    LargeMarket& market_ = largeMarket();
};

void run() {
    WorkingDay day;
    largeMarket().reportStart();
    largeMarket().beginDay();
    day.scans();
    day.sales();
}

void openPages() {
    largeMarket().beginDay();
    WorkingDay().pages();
}

const Topic topic("till", run);
const Topic pages("pages", openPages);

}  // namespace
}  // namespace zeq::bench

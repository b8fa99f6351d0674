#include <algorithm>

#include "app/database/database.h"
#include "app/drawer/drawer_module.h"
#include "tests/bench/bench.h"
#include "tests/bench/past.h"
#include "tests/checkout/joined_till.h"

namespace zeq::bench {
namespace {

constexpr int sales = 2000;

/// A till on a long market day.
class LongDay : public JoinedTill {
  public:
    LongDay() {
        SetUp();
        till->drawer().openDay(Tugriks(50'000));
        sell();
        fillPast(till->database(), sales);
    }
    void TestBody() override {}

    void measure() {
        const auto& totals = till->drawer().totals();
        report(u"its totals for the first time"_s, 1000 * secondsOf([&] { totals.value(); }), u"ms"_s);
        std::vector<double> readings;
        for (int round = 0; round < 15; ++round) {
            sell();
            readings.push_back(1000 * secondsOf([&] { totals.value(); }));
        }
        std::ranges::sort(readings);
        report(u"its totals after one more sale"_s, readings[readings.size() / 2], u"ms"_s,
               u"as after the first"_s);
    }

  private:
    void sell() {
        for (const char16_t* name : {u"Кола 0.5 л", u"Багет"})
            add(name, 1000);
        const SaleTotals totals = priceOrder(*order(), priceRules(till->host()));
        waitFor(till->host().carryOut(
            CompleteSaleCommand{{}, *order(), totals, {.tenders = {tender(PaymentKind::cash, totals.due)}}}));
    }
};

void run() {
    report(u"sales of the day"_s, sales, {});
    LongDay().measure();
}

const Topic topic("drawer", run);

}  // namespace
}  // namespace zeq::bench

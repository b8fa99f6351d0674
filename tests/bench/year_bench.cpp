#include <QFile>
#include <algorithm>

#include "app/kit/motion/motion.h"
#include "app/shell/shell_messages.h"
#include "app/shell/ui/till_pages.h"
#include "app/shell/ui/till_window.h"
#include "tests/bench/bench.h"
#include "tests/bench/past.h"
#include "tests/checkout/joined_till.h"

namespace zeq::bench {
namespace {

constexpr int products = 50'000;

double megabytes() {
    QFile status(u"/proc/self/statm"_s);
    if (!status.open(QIODevice::ReadOnly)) return 0;
    return status.readAll().split(' ').value(1).toDouble() * 4096 / 1e6;
}

/// What somebody at the till waits for, each with its milliseconds.
using Figures = std::vector<std::pair<QString, double>>;

/// A market's till with its window, beside a server and a tax service.
class Market : public JoinedTill {
  public:
    Market() {
        setMotionPreferences({.animationsDisabled = true});
        SetUp();
        fillCatalogue();
        taxService.lotteries = 1'000'000;
    }
    ~Market() override { window_.reset(); }

    void TestBody() override {}
    void addPages() override { addTillPages(*till, theme_, preferences_); }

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
    void reopen() {
        window_.reset();
        openTill();
        openWindow();
    }

    Figures measureOnce() {
        Figures figures;
        figures.emplace_back(u"start, to the first frame"_s, 1000 * secondsOf([&] { reopen(); }));
        signIn();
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

    void fillCatalogue() {
        Database& database = till->database();
        const MirrorProductRow sample = database.first<MirrorProductRow>("WHERE name = 'Сүүтэй цай'").value();
        database.transaction([&] {
            for (int n = 0; n < products; ++n) {
                MirrorProductRow row = sample;
                row.id = u"018f0000-0000-7000-8000-%1"_s.arg(n, 12, 10, QChar(u'0'));
                row.sku = u"S%1"_s.arg(n);
                row.name = u"Бараа %1"_s.arg(n * 7919 % products);
                database.put(row);
            }
        });
    }
    void openWindow() {
        window_ = std::make_unique<TillWindow>(*till, theme_, preferences_);
        window_->resize(1366, 768);
        window_->show();
        settle();
    }
    void signIn() {
        until([&] { return !till->access().staffOffered()->empty(); });
        PinSignIn& signIn = till->access().pinSignIn();
        signIn.choosePinPerson(shop::sampleId(u"staff-owner"_s));
        signIn.setPinDigits(u"1111"_s);
        run(signIn.submitPinSignIn());
        settle();
    }
    void sell() {
        const auto& all = *till->host().answer(CatalogProductsQuery{});
        for (int line = 0; line < 10; ++line) {
            const QString id =
                u"018f0000-0000-7000-8000-%1"_s.arg((++sold_ * 7919) % products, 12, 10, QChar(u'0'));
            editOrder(order(), addProductToOrder, *all.find(id));
        }
        const SaleTotals totals = priceOrder(*order(), priceRules(till->host()));
        const CompleteSaleCommand sale{
            {}, *order(), totals, {.tenders = {tender(PaymentKind::cash, totals.due)}}};
        const auto outcome = waitFor(till->host().carryOut(sale));
        if (const auto* refusal = std::get_if<SaleRefusal>(&outcome))
            report(u"refused: "_s + refusal->text, 0, {});
        settle();
    }
    double medianSale() {
        std::vector<double> sales;
        for (int round = 0; round < 15; ++round)
            sales.push_back(1000 * secondsOf([&] { sell(); }));
        std::ranges::sort(sales);
        return sales[sales.size() / 2];
    }

    Theme theme_;
    Observable<DisplayPreferences> preferences_;
    std::unique_ptr<TillWindow> window_;
    int sold_ = 0;
    bool isCold_ = true;
};

void run() {
    const int past = qEnvironmentVariableIntValue("ZEQ_BENCH_SALES");
    const int sales = past > 0 ? past : 500'000;
    Market market;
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

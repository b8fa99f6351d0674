#include <QDir>
#include <QTest>
#include <algorithm>

#include "app/core/open_page.h"
#include "app/core/text.h"
#include "app/database/database.h"
#include "app/database/outbox.h"
#include "app/database/rows/credit.h"
#include "app/database/rows/members.h"
#include "app/drawer/drawer_module.h"
#include "app/kit/motion/motion.h"
#include "app/kit/painted_parts.h"
#include "app/printing/hardware_module.h"
#include "app/reports/reports_module.h"
#include "app/shell/menu.h"
#include "tests/bench/bench.h"
#include "tests/bench/market.h"
#include "tests/bench/past.h"
#include "tests/bench/start.h"
#include "tests/support/scan.h"

namespace zeq::bench {
namespace {

/// What somebody meets who sells at a large market's till for a day: everything moves as it does in the shop.
class LargeMarket : public Market {
  public:
    LargeMarket() {
        for (const Product& product : *till->host().answer(CatalogProductsQuery{})) {
            if (!product.barcodes.isEmpty() && product.unit == ItemUnit::piece) goods_.push_back(product);
        }
        fillCatalogue();
        fillMembers();
        // Nobody may sell without one.
        QDir(folder.path()).mkpath(u"printers/bills"_s);
        till->devices().hardware().putPrinter(
            {.id = u"bills"_s, .name = u"Касс"_s, .connection = SystemPrinter{u"bills"_s}});
        till->drawer().openDay(Tugriks(50'000));
        sell({goods_[0], goods_[1]});
        const int past = qEnvironmentVariableIntValue("ZEQ_BENCH_SALES");
        fillPast(till->database(), past > 0 ? past : 500'000);
        feed->end = 0;
        feed->isOpen = true;
        reopen();
        // Half a million sales take longer than a test may wait.
        waitFor(till->reports().sums().addUp(), [](auto isOver) {
            while (!isOver())
                QCoreApplication::processEvents(QEventLoop::AllEvents, 20);
        });
        signInOwner();
        rest(3s);
        setMotionPreferences({});
    }
    ~LargeMarket() override { setMotionPreferences({.animationsDisabled = true}); }

    void start() {
        closeWindow();
        till.reset();
        QTemporaryDir data;
        QFile::link(folder.path(), data.filePath(u"ZEQ POS"_s));
        reportStart(data.path(), {u"--api-url="_s + server.url()});
    }
    void beginDay() {
        reopen();
        rest(3s);
        measure(u"the PIN's last digit, and what follows"_s, 33, [&] { signInOwner(); });
        till->host().write(OpenMenuChange{{}, u"sell"_s});
        rest(1s);
        scan();
        order().set({});
        rest(1s);
    }
    void scans() {
        const auto one = [&] {
            scan();
            rest(600ms);
        };
        const auto medianWork = [&] {
            std::vector<double> all;
            for (int round = 0; round < 9; ++round) {
                if (round % 3 == 0) order().set({});
                rest(400ms);
                all.push_back(workOf(one));
            }
            std::ranges::sort(all);
            return all[all.size() / 2];
        };
        setMotionPreferences({.animationsDisabled = true});
        const double still = medianWork();
        setMotionPreferences({});
        report(u"a scan without motions, work"_s, still, u"ms"_s);
        report(u"a scan with its motions, work"_s, medianWork(), u"ms"_s, u"under twice as much"_s);
        order().set({});
        rest(1s);
    }
    void sales() {
        for (int round = 0; round < 3; ++round) {
            measure(u"ten scans"_s, 16, [&] {
                for (int line = 0; line < 10; ++line) {
                    scan();
                    rest(100ms);
                }
            });
            measure(u"the payment window opens"_s, 16, [&] { press(u"sell-pay"_s); });
            // The first sale asks where the till stands.
            if (findSpot(&window(), u"confirm-shop-yes"_s)) {
                press(u"confirm-shop-yes"_s);
                rest(1s);
            }
            press(u"payment-full-"_s + tender(PaymentKind::cash, {}).methodId);
            measure(u"it is paid"_s, 16, [&] { press(u"payment-confirm"_s); });
            rest(1s);
        }
    }
    void pages() {
        for (const ModulePage* page : till->host().pages()) {
            if (!menuPage(page->id)) continue;
            const auto open = [&] { till->host().write(OpenMenuChange{{}, page->id}); };
            measure(page->id, 33, open);
            till->host().write(OpenMenuChange{{}, u"sell"_s});
            rest(300ms);
            measure(page->id + u", again"_s, 33, open);
        }
    }

  private:
    void fillMembers() {
        Database& database = till->database();
        database.transaction([&] {
            for (int n = 0; n < Feed::members; ++n) {
                const Json member = Feed::member(n);
                database.put(LocalMemberRow{Feed::productId(n), jsonText(member), now(),
                                            readRegistrationId(database)});
                database.put(MirrorLoanBalanceRow{.id = Feed::productId(n),
                                                  .loanEnabled = true,
                                                  .creditLimitMinor = 500'000,
                                                  .balanceMinor = n % 200 ? 0 : 25'000,
                                                  .entryCount = 3,
                                                  .currency = u"MNT"_s});
            }
        });
    }
    static void rest(milliseconds time) {
        const Instant end = now() + time;
        QTimer pulse;
        pulse.start(20);
        while (now() < end)
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    }
    static void measure(const QString& what, double aim, const std::function<void()>& work) {
        const HoldMeter meter;
        work();
        rest(700ms);
        reportHold(what, meter, aim);
    }
    void press(const QString& key) {
        const Spot found = findSpot(&window(), key);
        if (!found) return report(u"nothing to press: "_s + key, 0, {});
        QTest::mouseClick(found.widget, Qt::LeftButton, {}, found.box().center());
    }
    void scan() { scanInto(&window(), goods_[size_t(++scans_) % goods_.size()].barcodes.front()); }

    std::vector<Product> goods_;
    int scans_ = 0;
};

void run() {
    LargeMarket market;
    market.start();
    market.beginDay();
    market.scans();
    market.sales();
    market.pages();
}

const Topic topic("till", run);

}  // namespace
}  // namespace zeq::bench

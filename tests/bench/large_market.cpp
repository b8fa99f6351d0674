/*
 * Builds a till as it stands after years of trade, drives its window as a cashier would and times
 * the work. The constructor fills in goods and members, makes one real sale, lets fillPast()
 * multiply it, then reopens the till, signs in and opens a new day; each step leans on those
 * before it. The timing helpers end with rest(), so the drawing that some work causes counts as
 * well. Callers of largeMarket() share one market and find it as the last one left it.
 */
#include "tests/bench/large_market.h"

#include <QCoreApplication>
#include <QDir>
#include <QTest>

#include "app/core/open_page.h"
#include "app/database/outbox.h"
#include "app/database/rows/credit.h"
#include "app/database/rows/members.h"
#include "app/drawer/drawer_module.h"
#include "app/fiscal/filing_checks.h"
#include "app/kit/motion/motion.h"
#include "app/printing/hardware_module.h"
#include "app/reports/reports_module.h"
#include "tests/bench/past.h"
#include "tests/bench/start.h"
#include "tests/support/scan.h"

namespace zeq::bench {

LargeMarket::LargeMarket(int sales) : sales_(sales) {
    // Runs before fillCatalogue(), so these goods come from what the till already had.
    // nextProduct() divides by their count and scan() reads the first barcode, so the list must
    // not be empty, nor hold a product without a barcode.
    for (const Product& product : *till->host().answer(CatalogProductsQuery{})) {
        if (!product.barcodes.isEmpty() && product.unit == ItemUnit::piece &&
            linesWithStamps(till->host(), {{.product = product}}).empty())
            goods_.push_back(product);
    }
    fillCatalogue();
    fillMembers();
    // Nobody may sell without one.
    QDir(folder.path()).mkpath(u"printers/bills"_s);
    till->devices().hardware().putPrinter(
        {.id = u"bills"_s, .name = u"Касс"_s, .connection = SystemPrinter{u"bills"_s}});
    openDay();
    // fillPast() copies the newest sale, so one has to exist by now. Its copies get new goods in
    // the snapshot for the first and the last stock movement, which two lines fit exactly.
    sell({nextProduct(), nextProduct()});
    closeDay();
    fillPast(till->database(), sales);
    feed->end = 0;
    feed->isOpen = true;
    reopen();
    // What a till does once with what it has kept, and did long ago: sums, and the way through its journal.
    waitFor(till->reports().sums().addUp(), [](auto isOver) {
        while (!isOver())
            QCoreApplication::processEvents(QEventLoop::AllEvents, 20);
    });
    (void)till->host().answer(StockOfItemQuery{{}, goods_.front().id});
    signInOwner();
    openDay();
    setMotionPreferences({});
    openPage(u"sell"_s);
}

LargeMarket::~LargeMarket() {
    // The motion setting isn't kept in the market and would outlive it.
    setMotionPreferences({.animationsDisabled = true});
}

void LargeMarket::fillMembers() {
    Database& database = till->database();
    database.transaction([&] {
        // A member and its loan balance share the id made from n. Members 0, 200, 400 and so on
        // owe 25'000, the 199 after each of them nothing.
        for (int n = 0; n < Feed::members; ++n) {
            database.put(LocalMemberRow{Feed::productId(n), jsonText(Feed::member(n)), now(),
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

void LargeMarket::reportStart() {
    // The window holds a reference to the till, so it goes first. Both are closed before the
    // program is started on the same folder, which it reaches through the link.
    closeWindow();
    till.reset();
    QTemporaryDir data;
    QFile::link(folder.path(), data.filePath(u"ZEQ POS"_s));
    bench::reportStart(data.path(), {u"--api-url="_s + server.url()});
    reopen();
}

void LargeMarket::beginDay() {
    reopen();
    rest();
    measure(u"the PIN's last digit, and what follows"_s, 33, [&] { signInOwner(); });
    openPage(u"sell"_s);
    // What is drawn for the first time, and asked only once.
    scan();
    rest();
    order().set({});
    rest();
}

void LargeMarket::openPage(const QString& page) {
    till->host().write(OpenMenuChange{{}, page});
    rest();
}

void LargeMarket::openDay() {
    till->drawer().openDay(Tugriks(50'000));
    settle();
}

void LargeMarket::closeDay() {
    DrawerModule& drawer = till->drawer();
    if (const auto refusal = drawer.closeDay(drawer.closeOf(drawer.closeForm())))
        report(u"refused: "_s + refusal->text, 0, {});
    settle();
}

void LargeMarket::press(const QString& key) {
    const Spot found = findSpot(&window(), key);
    if (!found) return report(u"nothing to press: "_s + key, 0, {});
    QTest::mouseClick(found.widget, Qt::LeftButton, {}, found.box().center());
}

void LargeMarket::giveCash() {
    rest();
    // The first sale asks where the till stands.
    if (shows(u"confirm-shop-yes"_s)) {
        press(u"confirm-shop-yes"_s);
        rest();
    }
    // The tender's amount is left empty, since just its method's id is needed to complete the key.
    press(u"payment-full-"_s + tender(PaymentKind::cash, {}).methodId);
    rest();
}

void LargeMarket::scan() {
    scanInto(&window(), nextProduct().barcodes.front());
}

namespace {

/// Notes that something was drawn.
class Pictures : public QObject {
  public:
    Pictures() { qApp->installEventFilter(this); }
    bool eventFilter(QObject*, QEvent* event) override {
        isDrawn |= event->type() == QEvent::UpdateRequest;
        return false;
    }
    bool isDrawn = true;
};

}  // namespace

// Runs the event loop in rounds of 120 ms until two in a row pass without an update request; a
// drawn round sets the count back to 0. If just the second round draws, the count goes 1, 0, 1, 2
// and the wait takes about 480 ms. The limit of 3 s is looked at between rounds, so an endless
// animation can't hold the caller for good.
void LargeMarket::rest() {
    Pictures pictures;
    // What a worker reads for a page comes in between.
    constexpr int enough = 2;
    const Instant end = now() + 3s;
    for (int quiet = 0; quiet < enough && now() < end; quiet = pictures.isDrawn ? 0 : quiet + 1) {
        pictures.isDrawn = false;
        // One alarm for all: each one that wakes the till costs time, which would pass for the till's.
        bool isOver = false;
        Alarm over;
        over.set(120ms, [&isOver] { isOver = true; });
        while (!isOver)
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    }
}

double LargeMarket::holdOf(const std::function<void()>& work) {
    const HoldMeter meter;
    work();
    rest();
    return meter.longestWork();
}

void LargeMarket::measure(const QString& what, double aim, const std::function<void()>& work) {
    const HoldMeter meter;
    work();
    rest();
    reportHold(what, meter, aim);
}

LargeMarket& largeMarket() {
    static std::unique_ptr<LargeMarket> market;
    if (market) return *market;
    // Unset, zero, negative or not a number: all of these lead to 500'000.
    const int past = qEnvironmentVariableIntValue("ZEQ_BENCH_SALES");
    const double seconds =
        secondsOf([&] { market = std::make_unique<LargeMarket>(past > 0 ? past : 500'000); });
    report(u"(a market with %1 kept sales was made)"_s.arg(market->sales()), seconds, u"s"_s);
    // Its window goes before the application does.
    qAddPostRoutine([] { market.reset(); });
    return *market;
}

}  // namespace zeq::bench

/*
 * Drives the selling window with random keys, taps, scans, sign-ins and day closes while the tax
 * service is made late or faulty, then compares the books. Each step first restores a signed-in
 * person and an open day, then either goes on with what the screen asks for or does something at
 * random. Meanwhile two watches compare each new receipt with what left the order. At the end the
 * faults are cleared and open receipts looked after, and only then must sales, filings, the tax
 * service's receipts and the drawer's cash agree.
 */
#include <QRandomGenerator>

#include "app/checkout/sale_history.h"
#include "app/core/device_settings.h"
#include "app/core/text.h"
#include "app/fiscal/fiscal_module.h"
#include "app/kit/overlays/layer.h"
#include "tests/sale/ui/selling_window.h"
#include "tests/support/tax_desk.h"

namespace zeq {
namespace {

/// Somebody in a hurry presses, taps and scans whatever comes, while the tax service takes its time and fails
/// now and then. ZEQ_HASTE=3600 does so for an hour and lets the service take three seconds; ZEQ_HASTE_SEED
/// makes it another hurry.
class Haste : public SellingWindow {
  protected:
    // Set here so that the limits stand before SetUp runs. They lie above the longest delay of
    // failSomehow, 300 ms against 1 s or 3 s against 5 s, so a late answer alone needn't run into
    // them.
    Haste() { taxLimits = {.head = isLong ? 5s : 1s, .body = isLong ? 5s : 1s}; }

    void SetUp() override {
        SellingWindow::SetUp();
        addPrinter();
        openDay();
        // Each hurry has a window of its own.
        window->resize(allShapes()[size_t((seed + 1) % 4)]);
        shelf = plainGoods(till->host());
        shelf.push_back(product(u"Алим"_s));
        // Keeps the last two states of the order: with each change the former now_ moves to
        // before, which expectTaken reads.
        watches.push_back(order().watch([this] { before = std::exchange(now_, *order()); }));
        const auto& last = till->host().answer(LastSaleState{});
        // The state may change several times while the same receipt stands in it; exchanging the
        // id lets each new receipt be checked once.
        watches.push_back(last.watch([this, &last] {
            if (last->receipt && std::exchange(lastSale, last->receipt->id) != last->receipt->id)
                expectTaken(*last->receipt);
        }));
    }
    // The callbacks write to before, now_ and lastSale, which are declared after watches and so
    // would be destroyed first. Clearing here ends the watches while those members still live.
    void TearDown() override { watches.clear(); }

    /// What a sale sells has stood in the order until then, and stands there no more.
    void expectTaken(const LocalReceipt& sale) {
        // Sums over all lines, as one product may stand in several.
        const auto quantity = [](const SaleOrder& order, const QString& productId) {
            Thousandths sum;
            for (const OrderLine& line : order.lines)
                if (line.product.id == productId) sum += line.quantity;
            return sum;
        };
        // Needs the sale's goods to leave the order in its latest change. If before held 3000
        // thousandths of a product and 1000 are left, the sale must have sold 2000.
        for (const SaleLineTotals& sold : sale.totals.lines) {
            const QString& id = sold.line.product.id;
            EXPECT_EQ(quantity(before, id) - quantity(*order(), id), sold.line.quantity)
                << sale.number.toStdString() << ' ' << sold.line.product.name.toStdString();
        }
    }

    void failSomehow() {
        const milliseconds slow = isLong ? 3s : 300ms;
        // Entries are drawn evenly, so a repeated one weighs more: three of the seven are mere
        // delays, two of them the full one.
        const std::vector<Fault> faults{
            Fault::late(slow),         Fault::late(slow),
            Fault::late(slow / 3),     Fault::dropped(),
            Fault::lostAnswer(),       Fault::answer({400, R"({"status":"ERROR","message":"no"})"}),
            Fault::answer({500, "{}"})};
        // Old faults go first so that they don't pile up. From 0 to 7 new ones follow, and 0
        // leaves the service working normally.
        taxService.http().clearFaults();
        for (int i = random.bounded(8); i > 0; --i)
            taxService.http().fail(u"/rest/"_s, faults[size_t(random.bounded(int(faults.size())))]);
    }

    void pressKey() {
        // Repeats are weights: F12 and Return fill four of the 24 places each, which keeps
        // payments coming.
        static constexpr Qt::Key keys[] = {
            Qt::Key_F1,     Qt::Key_F2,    Qt::Key_F3,     Qt::Key_F4,     Qt::Key_F5,     Qt::Key_F6,
            Qt::Key_F8,     Qt::Key_F12,   Qt::Key_F12,    Qt::Key_F12,    Qt::Key_F12,    Qt::Key_Return,
            Qt::Key_Return, Qt::Key_Enter, Qt::Key_Return, Qt::Key_Return, Qt::Key_Escape, Qt::Key_Tab,
            Qt::Key_1,      Qt::Key_2,     Qt::Key_5,      Qt::Key_0,      Qt::Key_Space,  Qt::Key_Backspace};
        QTest::keyClick(window->windowHandle(), keys[random.bounded(int(std::size(keys)))]);
    }
    /// Where the finger lands is what counts, not what lies below it.
    void tapAnything() {
        // Places are gathered first and one is clicked after the loop, because a click may remove
        // controls that are still being walked over.
        std::vector<QPoint> places;
        for (Control* control : window->findChildren<Control*>()) {
            const QString& key = control->objectName();
            // Leaving the till, returns, and pages that sell nothing, are for others. In a tall window the
            // menu lies below.
            const bool isMenu = key.startsWith(u"menu-") || key.startsWith(u"bar-");
            const bool isElsewhere = isMenu && !key.endsWith(u"-sell") && !key.endsWith(u"-drawer");
            if (!control->isVisible() || isElsewhere || key == u"sell-receipts" || key.startsWith(u"app-") ||
                key.startsWith(u"user-"))
                continue;
            // A control that paints its own parts has no child widgets for them, so one part is
            // drawn by chance and its box is aimed at; -1 stands for no part.
            const auto* parts = dynamic_cast<const PaintedParts*>(control);
            const int part = parts && parts->partCount() > 0 ? random.bounded(parts->partCount()) : -1;
            places.push_back(control->mapTo(window.get(), Spot{control, part}.box().center()));
        }
        if (places.empty()) return;
        click(places[size_t(random.bounded(int(places.size())))]);
    }
    void click(QPoint place) { QTest::mouseClick(window->windowHandle(), Qt::LeftButton, {}, place); }
    void closeDayAnyway() {
        const DrawerDayClose close = till->drawer().closeOf({});
        // Read before closing, since a day that closes in the middle of a payment is a failure. A
        // refused close changes nothing here.
        const bool isPaying = till->host().answer(LastSaleState{})->isBeingPaid();
        if (till->drawer().closeDay(close)) return;
        EXPECT_FALSE(isPaying);
        // The new day counts its cash afresh, so the closed day's sum is kept for the final
        // comparison.
        closedCash += close.totals.cashSales;
        openDay();
    }

    /// Himself or a colleague, after he went or his access ended.
    void signInSomebody() {
        const bool isColleague = random.bounded(2);
        PinSignIn& signIn = till->access().pinSignIn();
        // The person is chosen before the digits, and both before submitting; the digits belong to
        // that person.
        signIn.choosePinPerson(shop::sampleId(isColleague ? u"staff-partner"_s : u"staff-manager"_s));
        signIn.setPinDigits(isColleague ? u"5555"_s : u"2222"_s);
        run(signIn.submitPinSignIn());
    }

    /// What a cashier does next, more often than not.
    bool goOn() {
        const auto press = [this](Qt::Key key) { QTest::keyClick(window->windowHandle(), key); };
        // The first match wins, so whatever stands over the sale is answered before the order
        // behind it. False means that no key was pressed and the caller may do something else.
        if (shows(u"confirm-shop"_s) || shows(u"sale-result"_s)) {
            press(Qt::Key_Return);
        } else if (shows(u"number-pad"_s)) {
            press(random.bounded(2) ? Qt::Key_2 : Qt::Key_Return);
        } else if (shows(u"sell-payment-dialog"_s)) {
            press(std::array{Qt::Key_F1, Qt::Key_F2, Qt::Key_F3}[size_t(random.bounded(3))]);
            if (random.bounded(3)) press(Qt::Key_Return);
        } else if (!order()->lines.empty() && random.bounded(2)) {
            press(Qt::Key_F12);
        } else {
            return false;
        }
        return true;
    }

    void doAnything() {
        // An earlier step may have locked the till or closed the day, and without both nothing
        // more would be sold.
        if (!*till->access().signedIn()) signInSomebody();
        if (!till->drawer().state()->openDay) openDay();
        // The entry is in the menu or in the bar, depending on the window's shape. One step in 30
        // returns to the sale, in case a tap has led away.
        const Spot sell = spot(u"menu-sell"_s) ? spot(u"menu-sell"_s) : spot(u"bar-sell"_s);
        if (sell && random.bounded(30) == 0) click(sell.widget->mapTo(window.get(), sell.box().center()));
        // Used only if goOn isn't tried or finds nothing: 35 in 100 scan, 35 press, 25 tap, 4
        // change the faults. The last one closes the day half the time, and otherwise locks the
        // till or sets the order's columns.
        const int what = random.bounded(100);
        if (random.bounded(2) && goOn()) {
            // Whoever is quick does it twice.
            if (random.bounded(3) == 0) goOn();
        } else if (what < 35) {
            const Product& goods = *shelf[size_t(random.bounded(int(shelf.size())))];
            scan(goods.barcodes.isEmpty() ? goods.sku : goods.barcodes.front());
        } else if (what < 70) {
            pressKey();
        } else if (what < 95) {
            tapAnything();
        } else if (what < 99) {
            failSomehow();
        } else if (random.bounded(2)) {
            closeDayAnyway();
        } else if (random.bounded(2)) {
            till->lock();
        } else {
            till->settings().setOrderInOneColumn(random.bounded(2));
        }
        if (shows(u"receipt-unanswered"_s)) {
            // Faults still waiting would hit the looking after as well.
            taxService.http().clearFaults();
            looked += lookAfterReceipts(till->database(), till->fiscal().filings(), taxService);
        }
        // From a beat to a moment's thought.
        QTest::qWait(random.bounded(2) ? 0 : random.bounded(60));
    }

    // The order of these members matters: seconds reads isLong and random reads seed, and the
    // constructor's body needs isLong already set.
    const bool isLong = qEnvironmentVariableIsSet("ZEQ_HASTE");
    // A ZEQ_HASTE that isn't a number gives 0 seconds, so no step is taken and the check for at
    // least one sale fails.
    const int seconds = isLong ? qEnvironmentVariableIntValue("ZEQ_HASTE") : 10;
    // The seed also picks the window's shape: 7 gives (7 + 1) % 4 = 0, the first. It repeats the
    // draws, but what they meet on the screen still depends on timing.
    const int seed =
        qEnvironmentVariableIsSet("ZEQ_HASTE_SEED") ? qEnvironmentVariableIntValue("ZEQ_HASTE_SEED") : 7;
    QRandomGenerator random{quint32(seed)};
    std::vector<const Product*> shelf;
    std::vector<Watch> watches;
    SaleOrder before, now_;
    QString lastSale;
    Tugriks closedCash;
    int looked = 0;
};

TEST_F(Haste, EachOrderIsPaidKeptAndFiledOnceOrNotAtAll) {
    SCOPED_TRACE(seed);
    QElapsedTimer time;
    time.start();
    int steps = 0;
    // Stops at the first failure, so that the steps behind it don't blur what led there.
    for (; time.elapsed() < seconds * 1000 && !HasFailure(); ++steps)
        doAnything();
    // Nothing may be compared while a sale is still being kept or a receipt lacks its answer, so
    // the faults end first, then the keeping, then the looking after.
    taxService.http().clearFaults();
    until([&] { return till->host().answer(LastSaleState{})->stage != LastSaleStatus::keeping; });
    settle();
    looked += lookAfterReceipts(till->database(), till->fiscal().filings(), taxService);

    const auto sales = SaleHistory(till->database()).page({.length = 1'000'000});
    std::printf("%d steps, %d sales, %d receipts looked after\n", steps, int(sales.size()), looked);
    // Without a sale both maps would be empty and equal, and the comparisons would prove nothing.
    EXPECT_GT(sales.size(), 0U);
    Tugriks cash;
    std::map<QString, qint64> filed, atTheTaxService;
    for (const LocalReceipt& sale : sales) {
        for (const PaymentTender& tender : sale.payments)
            if (tender.kind == PaymentKind::cash) cash += tender.amount;
        // A receipt id that is accepted a second time fails at emplace, as the map already holds
        // it.
        for (const FiscalFiling& filing : till->fiscal().filings().ofSale(sale.id)) {
            if (filing.state == FilingState::accepted)
                EXPECT_TRUE(filed.emplace(filing.receiptId, sale.totals.due.value).second);
        }
    }
    // Receipts marked inactive don't count; one without the mark is taken as active.
    for (const Json& receipt : taxService.receipts()) {
        if (!receipt.value("inactive", false))
            atTheTaxService[QString::fromStdString(receipt["id"])] = receipt["totalAmount"].get<qint64>();
    }
    EXPECT_EQ(filed.size(), sales.size());
    // Compares ids and amounts both ways: a receipt that only one side knows fails as much as a
    // differing sum.
    EXPECT_EQ(atTheTaxService, filed);
    // The drawer's totals cover only the open day, hence the sum of the closed ones is added.
    EXPECT_EQ(closedCash + till->drawer().totals()->cashSales, cash);
}

}  // namespace
}  // namespace zeq

/*
 * Drives a real selling window through a queue of random customers, once by scanner and keys and
 * once by taps, while the tax service answers late. Each test notes what a customer is meant to
 * buy and takes him along the same path: goods, askForPayment, confirmation, kept sale. At the end
 * expectSold compares those notes with the sale history and the tax service's receipts, so the
 * sales have to be made in the order of the queue.
 */
#include <QRandomGenerator>

#include "app/checkout/sale_history.h"
#include "app/core/device_settings.h"
#include "app/database/database.h"
#include "tests/sale/ui/selling_window.h"
#include "tests/window/real_window.h"

namespace zeq {
namespace {

using Goods = std::map<QString, int>;

/// A queue of customers and a cashier at the speed of his hands, in a window with all its motions, beside a
/// tax service that takes its time. ZEQ_SALES=20 makes the queue longer and the service slower.
class Rush : public SellingWindow {
  protected:
    void SetUp() override {
        SellingWindow::SetUp();
        addPrinter();
        openDay();
        until([this] { return window->isActiveWindow(); });
        preferences.set({1, false});
        taxService.http().fail(u"/rest/"_s, Fault::late(isLong ? 2500ms : 400ms), 1'000'000);
        shelf = plainGoods(till->host());
    }
    void click(const QString& key) { RealWindow::clickOn(window.get(), key); }
    void waitToSee(const QString& key) {
        until([&] { return shows(key); });
    }
    int kept() { return SaleHistory(till->database()).count(); }

    /// As far as the payment window.
    template <class Press>
    void askForPayment(Press press) {
        press();
        // The shop's confirmation doesn't have to come, so either window ends the first wait, and
        // Return answers the confirmation if it is there.
        until([this] { return shows(u"confirm-shop"_s) || shows(u"sell-payment-dialog"_s); });
        if (shows(u"confirm-shop"_s)) RealWindow::press(u"Return"_s);
        waitToSee(u"sell-payment-dialog"_s);
    }
    /// Each customer has exactly his goods, and a receipt over what he paid.
    void expectSold(const std::vector<Goods>& customers) {
        const auto sales = SaleHistory(till->database()).page({.length = 1000});
        ASSERT_EQ(sales.size(), customers.size());
        ASSERT_EQ(taxService.receipts().size(), customers.size());
        for (size_t i = 0; i < customers.size(); ++i) {
            SCOPED_TRACE(i);
            // The history begins with the newest sale and the tax service's list with the oldest:
            // of four sales, customer 0 has sales[3] but receipts()[0].
            const LocalReceipt& sale = sales[sales.size() - 1 - i];
            Goods sold;
            // Quantities are in thousandths, so 3000 is 3 pieces. Nothing is added up here: a
            // product split over two lines of one sale fails the comparison.
            for (const SaleLineTotals& line : sale.totals.lines)
                sold[line.line.product.name] = int(line.line.quantity.value / 1000);
            EXPECT_EQ(sold, customers[i]);
            EXPECT_EQ(taxService.receipts()[i]["totalAmount"], sale.totals.due.value);
        }
        EXPECT_TRUE(order()->lines.empty());
    }

    const bool isLong = qEnvironmentVariableIsSet("ZEQ_SALES");
    const int customers = isLong ? qEnvironmentVariableIntValue("ZEQ_SALES") : 4;
    std::vector<const Product*> shelf;
    // The seed is fixed, so a queue of the same length draws the same numbers in each run.
    QRandomGenerator random{20270101};
};

TEST_F(Rush, WithTheScanner) {
    std::vector<Goods> queue;
    std::vector<QStringList> codes;
    for (int i = 0; i < customers; ++i) {
        queue.emplace_back();
        codes.emplace_back();
        for (int piece = random.bounded(1, 6); piece > 0; --piece) {
            const Product& product = *shelf[size_t(random.bounded(int(shelf.size())))];
            ++queue.back()[product.name];
            codes.back() << codeOf(product.name);
        }
    }
    for (int i = 0; i < customers; ++i) {
        SCOPED_TRACE(i);
        if (!codes[size_t(i)].isEmpty()) RealWindow::scan(codes[size_t(i)]);
        askForPayment([] { RealWindow::press(u"F12"_s); });
        RealWindow::press(u"F1"_s);
        RealWindow::press(u"Return"_s);
        if (i + 1 < customers) {
            // The next one's goods lie there already, and nobody looks at the screen.
            QStringList& next = codes[size_t(i) + 1];
            // The upper end of bounded is left out, so of 3 codes 0 to 3 are scanned early. After
            // all 3 the next round has nothing left to scan.
            for (int early = random.bounded(int(next.size()) + 1); early > 0; --early) {
                RealWindow::scan({next.takeFirst()});
                QTest::qWait(random.bounded(500));
            }
        }
        until([&] { return kept() == i + 1; });
        waitToSee(u"sale-result"_s);
        // Where codes are left, the next scan ends the result window. Without one it is closed by
        // hand, once as many receipts are printed as sales are kept.
        if (i + 1 == customers || codes[size_t(i) + 1].isEmpty()) {
            until([this] { return printed(u"ZEQ 00"_s) == kept(); });
            QTest::qWait(500);
            RealWindow::press(u"Return"_s);
            until([this] { return !shows(u"sale-result"_s); });
        }
    }
    expectSold(queue);
}

TEST_F(Rush, WithAFinger) {
    till->settings().setRegisterItemsHidden(false);
    settle();
    // A tile that is partly hidden may not get the tap, so only goods whose whole tile is visible
    // stay on the shelf.
    std::erase_if(shelf, [this](const Product* product) {
        const Spot tile = spot(u"sell-item-"_s + product->id);
        return !tile || !tile.widget->visibleRegion().boundingRect().contains(tile.box());
    });
    ASSERT_GT(shelf.size(), 3U);
    const QString cash = u"payment-full-"_s + tender(PaymentKind::cash, {}).methodId;
    std::vector<Goods> queue;
    for (int i = 0; i < customers; ++i) {
        SCOPED_TRACE(i);
        queue.emplace_back();
        for (int piece = random.bounded(1, 6); piece > 0; --piece) {
            const Product& product = *shelf[size_t(random.bounded(int(shelf.size())))];
            ++queue.back()[product.name];
            click(u"sell-item-"_s + product.id);
        }
        askForPayment([this] { click(u"sell-pay"_s); });
        click(cash);
        click(u"payment-confirm"_s);
        waitToSee(u"sale-result"_s);
        EXPECT_EQ(kept(), i + 1);
        click(u"sale-next"_s);
        until([this] { return !shows(u"sale-result"_s); });
    }
    expectSold(queue);
}

}  // namespace
}  // namespace zeq

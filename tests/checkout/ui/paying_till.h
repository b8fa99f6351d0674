/*
 * Gives payment tests a till whose window holds a bare selling screen. Counter runs the payment
 * flow and records what it hands back, a receipt for each sale and a call for each refocus.
 * PayingTill opens that screen and reads results from the record, the till's status, the kept
 * sales and the notices on the screen's layer. Starting a payment doesn't wait for it, so a test
 * waits for a named widget, a notice or a receipt before it goes on.
 */
#pragma once

#include "app/checkout/sale_history.h"
#include "app/checkout/ui/pay_flow.h"
#include "app/kit/marks/label.h"
#include "app/kit/overlays/layer.h"
#include "app/printing/hardware_module.h"
#include "app/sale/sale.h"
#include "tests/checkout/joined_till.h"
#include "tests/kit/shown_stage.h"
#include "tests/support/pictures.h"

namespace zeq {

/// A screen that does nothing but sell.
class Counter : public QWidget {
  public:
    explicit Counter(Host& host)
        : flow_(
              this, host,
              {[this] { ++timesRefocused; }, [this](const LocalReceipt& receipt) { return take(receipt); }}) {
    }

    // Another call starts a second flow beside one that still runs; turning that one away is left
    // to the flow.
    void pay() { flows_.start(flow_.payCurrentOrder()); }

    std::vector<LocalReceipt> sold;
    int timesRefocused = 0;

  private:
    Task<> take(const LocalReceipt& receipt) {
        sold.push_back(receipt);
        co_return;
    }
    PayFlow flow_;
    // Declared last, so it is destroyed before the flow_ that its tasks run on.
    Flows flows_;
};

/// A joined till that takes payment in a window.
class PayingTill : public PagesOf<JoinedTill> {
  protected:
    void SetUp() override {
        JoinedTill::SetUp();
        showCounter();
    }
    // A test may call this again once its window is gone; the new Counter starts with an empty
    // record.
    void showCounter() {
        till->devices().hardware().putPrinter({.id = u"bills"_s, .name = u"Касс"_s});
        counter = new Counter(till->host());
        open(counter);
    }
    const LastSaleStatus& status() { return *till->host().answer(LastSaleState{}); }
    int kept() { return SaleHistory(till->database()).count(); }
    Tugriks due() { return priceOrder(*order(), priceRules(till->host())).due; }
    // Waits for exactly this many sales, not at least as many. The reference points into sold, so
    // a further sale may invalidate it.
    const LocalReceipt& waitForSale(size_t count = 1) {
        until([&] { return counter->sold.size() == count; });
        return counter->sold.back();
    }
    QString notice() {
        const auto& shown = *layerOf(counter).notices();
        return shown.empty() ? QString() : shown.back().text;
    }
    /// Others may have come since.
    void waitForNotice(const QString& part) {
        const auto& shown = layerOf(counter).notices();
        until([&] {
            return std::ranges::any_of(*shown, [&](const auto& each) { return each.text.contains(part); });
        });
        settle();
    }
    /// A confirmed payment whose sale wasn't kept; the cashier leaves it at that.
    void waitForUnkept(const QString& why) {
        waitToSee(u"pay-unkept"_s);
        bool isTold = false;
        for (const Label* label : window->stage.findChildren<Label*>())
            isTold = isTold || (label->isVisible() && label->text().contains(why));
        EXPECT_TRUE(isTold) << why.toStdString();
    }

    // For the first payment only: once the place is confirmed, later ones go to the dialog without
    // that question.
    void payAndConfirmPlace() {
        counter->pay();
        waitToSee(u"confirm-shop"_s);
        picture(u"place"_s);
        window->key(Qt::Key_Return);
        waitToSee(u"sell-payment-dialog"_s);
    }

    void picture(const QString& name) {
        keepPictures(u"pay-"_s + name, window->stage, window->theme,
                     {{1366, 768}, {1360, 700}, {1024, 768}, {1280, 1024}, {600, 960}});
    }

    Counter* counter = nullptr;
};

}  // namespace zeq

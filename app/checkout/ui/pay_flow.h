#pragma once

#include "app/checkout/checkout.h"
#include "app/kit/action.h"

namespace zeq {

/// What a screen that takes payment gives the pay flow.
struct PayHooks {
    /// After whatever stopped the payment: back to the screen's field.
    std::function<void()> refocus;
    std::function<Task<>(const LocalReceipt& receipt)> afterSale;
};

/// The road from "pay" to the kept sale, for every screen that sells: checks, payment dialog, sale. It tells
/// the cashier what stopped it; the order stays then.
class PayFlow {
  public:
    PayFlow(QWidget* screen, Host& host, PayHooks hooks);

    /// Nothing happens while it checks, or without lines.
    Task<> payCurrentOrder();
    /// From the first check until the payment dialog.
    const Observable<bool>& busy() const { return busy_; }

  private:
    QWidget* screen_;
    Host& host_;
    PayHooks hooks_;
    Observable<bool> busy_;
};

}  // namespace zeq

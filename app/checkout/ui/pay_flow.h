#pragma once

#include "app/checkout/checkout.h"
#include "app/kit/input/action.h"

namespace zeq {

/// What a screen that takes payment gives the pay flow.
struct PayHooks {
    /// After whatever stopped the payment: back to the screen's field.
    std::function<void()> refocus;
    std::function<Task<>(const LocalReceipt& receipt)> afterSale;
    /// What was paid when the appointment was made; none: no screen but the visit's has it.
    std::function<std::optional<PaymentTender>()> deposit = {};
};

/// The road from "pay" to the kept sale, for every screen that sells: checks, payment dialog, sale. The till
/// goes it once at a time, with its window covered; screens watch `OrderBeingPaidQuery`. It tells the cashier
/// what stopped it; the order stays then.
class PayFlow {
  public:
    PayFlow(QWidget* screen, Host& host, PayHooks hooks);

    /// Nothing happens while another payment is under way, or without lines. Whoever awaits it may go at any
    /// time: a sale whose payment is confirmed is finished without him.
    Task<> payCurrentOrder();
    /// For the register: asks first whether a sale that costs nothing is meant.
    Task<> confirmZeroTotalThenPay();
    /// `makeCurrent` puts the order in its place, under the cover already. False: it can't be.
    Task<> payAfter(Task<bool> makeCurrent);

  private:
    std::shared_ptr<class PayRun> run_;
};

}  // namespace zeq

#pragma once

#include "app/checkout/ui/pay_flow.h"
#include "app/sale/pricing.h"

namespace zeq {

/// What a pay flow does. The flow keeps it alive until it has ended, also when the screen has gone before.
class PayRun {
  public:
    PayRun(QWidget* screen, Host& host, PayHooks hooks);

    Task<> pay();
    Task<> payAfterZeroQuestion();
    const Observable<bool>& busy() const { return busy_; }

  private:
    Task<bool> tryOnce();
    Task<std::optional<LocalReceipt>> takeAndKeep();
    Task<std::optional<CheckoutPayment>> takePaymentOf(SaleTotals totals);
    Task<bool> asksForAnother(QString check);
    void tell(const QString& problem);

    QWidget* screen_;
    Host& host_;
    PayHooks hooks_;
    Observable<bool> busy_;
    bool isRunning_ = false;
    bool isKeeping_ = false;
};

}  // namespace zeq

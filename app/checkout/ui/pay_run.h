#pragma once

#include "app/admin/payment_request.h"
#include "app/checkout/taken_payment.h"
#include "app/checkout/ui/pay_flow.h"
#include "app/checkout/ui/pay_gate.h"
#include "app/checkout/ui/payment_desk.h"
#include "app/sale/pricing.h"

namespace zeq {

/// What a pay flow does. The flow keeps it alive until it has ended, also when the screen has gone before.
class PayRun {
  public:
    PayRun(QWidget* screen, Host& host, PayHooks hooks);

    /// `before`: the first thing to be done or asked. False: nobody pays.
    Task<> pay(std::optional<Task<bool>> before = {});
    Task<bool> confirmZeroTotal();
    bool hasLines() const;
    /// The cashier stands in a number that can't be sold: he doesn't mean the one before. It is marked.
    static bool leadsBackToNumber();

  private:
    Task<bool> tryOnce(std::optional<Task<bool>> before);
    Task<std::optional<LocalReceipt>> takeAndKeep(std::optional<Task<bool>> before);
    /// Another till may have taken the money of a table's guests. `isPaid`: while it was counted here.
    Task<bool> confirmStillOwed(bool isPaid = false);
    /// Once more, with their money in hand. False: they get it back.
    Task<bool> confirmPaidOnce(OrderSource source, CheckoutPayment payment);
    /// What is to be paid; none: something speaks against it, and the cashier knows what.
    Task<std::optional<SaleTotals>> check();
    Task<std::optional<CheckoutPayment>> takePaymentOf(SaleTotals totals);
    /// Shows it, and has somebody send back what came by phone and wasn't needed.
    Task<> endSale(LocalReceipt receipt);
    Task<bool> asksForAnother(QString check);
    /// Somebody has given money for a sale that wasn't kept: it must not be taken again.
    Task<bool> asksAboutMoney(QString why);
    /// "Карт 6 900 ₮"; empty: nobody gave any.
    QString takenText() const;
    /// Somebody else takes up the order, or it moved to another way of selling.
    void tellOfTakenMoney();
    void rememberDesk(std::shared_ptr<PaymentDesk> desk);
    /// Where the payment is entered: as it was, if the sale is still the same; else with the money that was
    /// given for it.
    std::shared_ptr<PaymentDesk> deskFor(SaleTotals totals, Tugriks rest);
    void tell(const QString& problem, const QString& key = payProblemKey);
    void forgetProblems();

    QWidget* screen_;
    Host& host_;
    PayHooks hooks_;
    /// Why the sale wasn't kept whose payment was confirmed last.
    QString unkept_;
    /// What the cashier was asked of guests who may have paid at another till.
    QString doubted_;
    /// A visit's order stands in the till only while it is paid.
    TakenPayment visit_;
    TakenPayment& taken_;
    const std::shared_ptr<Done> self_ = std::make_shared<Done>();
};

}  // namespace zeq

#pragma once

#include "app/checkout/pay_checks.h"
#include "app/checkout/pay_steps.h"
#include "app/sale/pricing.h"

class QWidget;

namespace zeq {

/// The key of the notices about a payment that couldn't be: the newest replaces the others.
inline const QString payProblemKey = QStringLiteral("sale-problem");

/// Everything that could make a sale fail once its money is taken, checked before anybody is asked for it.
class PayGate {
  public:
    PayGate(QWidget* screen, Host& host);

    /// False: the cashier knows why. Throws a PayStepTimeout when a check doesn't answer.
    Task<bool> letsThrough(SaleOrder order, SaleTotals totals);

  private:
    bool refuse(const QString& text);
    Task<std::optional<QString>> fiscalRefusal(std::vector<OrderLine> lines);
    Task<bool> isPlaceConfirmed();
    /// Goods for which the stock doesn't suffice stop a sale, unless guests have had them.
    Task<bool> mayGoBelowZero(const SaleOrder& order, std::vector<StockShortage> shortages);
    Task<bool> hasAllStamps(SaleOrder order);

    QWidget* screen_;
    Host& host_;
    PaySteps steps_;
};

/// Receipts without an answer stand in the way of the next sale: asks about each. `paid`: the payment that
/// was cut short, for the money that came. False: nobody has looked yet.
Task<bool> settleUnansweredSales(const QWidget* from, const Host& host, std::optional<LocalReceipt> paid);

/// A question about what stopped a payment. True: `action` was chosen.
Task<bool> askPayProblem(const QWidget* from, QString key, QString title, QString message, QString action);

}  // namespace zeq

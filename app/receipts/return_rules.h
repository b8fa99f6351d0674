#pragma once

#include <map>
#include <set>
#include <variant>

#include "app/checkout/local_receipt.h"
#include "app/checkout/returned_amount.h"
#include "app/checkout/sale_returns.h"

namespace zeq {

// What speaks against a return, and how its money is shared out. `returns` are the finished ones of the sale.

/// Why goods can't be taken back.
enum class RefundProblem {
    pointsSpent,
    onLoan,
    nothingLeft,
    noLines,
    invalidQuantity,
    reasonRequired,
    refundTooHigh,
    refundsMismatch,
    saleNotOnServer,
    saleRefused,
    unfinishedReturn,
    /// Another return of the sale has ended since this one was begun.
    changedMeanwhile,
    /// Cash would leave the drawer uncounted.
    dayClosed,
    fiscal,
    notAccepted,
    personRequired,
};
QString returnProblemMessage(RefundProblem problem);

struct ReturnRefusal {
    RefundProblem problem;
    /// For the cashier.
    QString text;
    bool operator==(const ReturnRefusal&) const = default;
};
ReturnRefusal refusedReturn(RefundProblem problem);

/// What a person wants to take back.
struct ReturnRequest {
    LocalReceipt sale;
    /// By the line's place in the sale.
    std::map<int, Thousandths> quantities;
    QString reason;
    /// By the payment method's id.
    std::map<QString, Tugriks> refunds;
    /// Lines whose goods go back into stock.
    std::set<int> restock;
    /// How many returns of the sale were finished when the quantities were chosen.
    int earlier = 0;
};

/// What speaks against any further return of this sale; none: nothing.
std::optional<RefundProblem> refundBlockReason(const LocalReceipt& sale,
                                               const std::vector<SaleReturnRecord>& returns);
ReturnedPart alreadyReturnedForLine(const std::vector<SaleReturnRecord>& returns, int lineIndex);

/// A way in which the sale was paid, with what can still go back in it.
struct RefundablePayment {
    PaymentTender payment;
    Tugriks remaining;
};
std::vector<RefundablePayment> refundablePayments(const LocalReceipt& sale,
                                                  const std::vector<SaleReturnRecord>& returns);
/// The first payments give back first. By the method's id.
std::map<QString, Tugriks> allocateRefunds(const std::vector<RefundablePayment>& payments, Tugriks total);

/// The points that the server will take back from the member.
qint64 pointsToReverse(const LocalReceipt& sale, const std::vector<SaleReturnRecord>& returns,
                       Tugriks refund);

/// How much of the service charge goes back with these goods: their share of everything that was served.
Thousandths serviceChargeBack(const LocalReceipt& sale, const std::vector<SaleReturnRecord>& returns,
                              const std::map<int, Thousandths>& goods);

/// The request's lines in the sale's order, with their amounts, or what is wrong with it.
std::variant<std::vector<ReturnedLine>, RefundProblem> returnedLinesOf(
    const ReturnRequest& request, const std::vector<SaleReturnRecord>& returns);
bool sameAsUnfinished(const SaleReturnRecord& unfinished, const std::vector<ReturnedLine>& lines,
                      const ReturnRequest& request);

}  // namespace zeq

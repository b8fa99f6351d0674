#pragma once

#include "app/checkout/sale_history.h"
#include "app/receipts/returns.h"
#include "app/sync/sync.h"
#include "tests/checkout/joined_till.h"

namespace zeq {

/// A joined till that takes back what it sold.
class ReturningTill : public JoinedTill {
  protected:
    PaymentMethod method(PaymentKind kind) {
        const auto& methods = *till->host().answer(PaymentMethodsQuery{});
        return *std::ranges::find(methods, kind, &PaymentMethod::kind);
    }
    /// Money that came past the till, and that the cashier has seen.
    PaymentTender arrived(PaymentKind kind, Tugriks amount) {
        const PaymentRequest request = till->host().write(TakePaymentChange{{}, method(kind), amount});
        till->host().write(CheckPaymentRequestChange{{}, request.reference, true});
        PaymentTender paid = tender(kind, amount);
        paid.attemptId = request.reference;
        return paid;
    }
    SaleTotals price() { return priceOrder(*order(), priceRules(till->host())); }
    /// The order, sold; and everything that waited is with the server.
    LocalReceipt sell(CheckoutPayment payment) {
        const auto outcome =
            waitFor(till->host().carryOut(CompleteSaleCommand{{}, *order(), price(), std::move(payment)}));
        if (const auto* refusal = std::get_if<SaleRefusal>(&outcome))
            ADD_FAILURE() << refusal->text.toStdString();
        send();
        return std::get<LocalReceipt>(outcome);
    }
    void send() {
        until([&] {
            till->sync().push().start();
            return till->sync().summary()->pending == 0;
        });
    }

    std::vector<SaleReturnRecord> returnsOf(const LocalReceipt& sale) {
        return till->host().answer(ReturnsOfSaleQuery{{}, sale.id});
    }
    /// So much of each line, with the money as the screen would share it out.
    ReturnRequest request(const LocalReceipt& sale, const std::map<int, Thousandths>& quantities) {
        ReturnRequest request{.sale = sale, .quantities = quantities, .reason = u"Гэмтэлтэй"_s};
        const auto earlier = returnsOf(sale);
        Tugriks total;
        for (const auto& [place, quantity] : quantities) {
            request.restock.insert(place);
            total += returnLineAmount(sale.totals.lines.at(size_t(place)),
                                      alreadyReturnedForLine(earlier, place), quantity);
        }
        request.refunds = allocateRefunds(refundablePayments(sale, earlier), total);
        return request;
    }
    void finishReturns() {
        for (const auto& [record, stage] : std::vector(*till->host().answer(UnfinishedReturnsQuery{})))
            waitFor(till->host().carryOut(FinishReturnCommand{{}, record.id}));
    }
    ReturnOutcome takeBack(ReturnRequest request) {
        return waitFor(till->host().carryOut(SaveReturnCommand{{}, std::move(request)}));
    }
    /// Empty: it is back.
    QString refusalOf(ReturnRequest request) {
        const ReturnOutcome outcome = takeBack(std::move(request));
        const auto* refusal = std::get_if<ReturnRefusal>(&outcome);
        return refusal ? refusal->text : QString();
    }
};

}  // namespace zeq

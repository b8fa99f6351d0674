/*
 * Takes a till through a sale and back again, for tests that check what returns do. An order is
 * priced, sold and pushed to the server; a request is then built from the receipt and from what
 * earlier returns took, and carried out as a command. Selling ends with a push that waits until
 * nothing is pending, while taking back doesn't push, so a test calls send() before it looks at
 * the server's books. Requests go stale: their refunds rest on the returns that existed when they
 * were built.
 */
#pragma once

#include "app/checkout/sale_history.h"
#include "app/database/database.h"
#include "app/database/rows/sales.h"
#include "app/drawer/drawer_module.h"
#include "app/fiscal/fiscal_module.h"
#include "app/receipts/returns.h"
#include "app/sync/sync.h"
#include "tests/checkout/joined_till.h"

namespace zeq {

/// A joined till that takes back what it sold.
class ReturningTill : public JoinedTill {
  protected:
    // The kind must be among the till's payment methods, as the search result is dereferenced at
    // once.
    PaymentMethod method(PaymentKind kind) {
        const auto& methods = *till->host().answer(PaymentMethodsQuery{});
        return *std::ranges::find(methods, kind, &PaymentMethod::kind);
    }
    /// Money that came past the till, and that the cashier has seen.
    PaymentTender arrived(PaymentKind kind, Tugriks amount) {
        const PaymentRequest request = till->host().write(TakePaymentChange{{}, method(kind), amount});
        till->host().write(CheckPaymentRequestChange{{}, request.reference, true});
        PaymentTender paid = tender(kind, amount);
        // Ties the tender to the request confirmed above; kind and amount alone wouldn't say which
        // money it was.
        paid.attemptId = request.reference;
        return paid;
    }
    SaleTotals price() { return priceOrder(*order(), priceRules(till->host())); }
    /// The order, sold; and everything that waited is with the server.
    LocalReceipt sell(CheckoutPayment payment) {
        till->drawer().openDay(Tugriks(50'000));
        const auto outcome =
            waitFor(till->host().carryOut(CompleteSaleCommand{{}, *order(), price(), std::move(payment)}));
        // The failure doesn't end the function. With a refusal the std::get below throws, so the
        // text has to be logged first.
        if (const auto* refusal = std::get_if<SaleRefusal>(&outcome))
            ADD_FAILURE() << refusal->text.toStdString();
        send();
        return std::get<LocalReceipt>(outcome);
    }
    void send() {
        // Each round starts a push before it looks at the count. Tests in which the server rejects
        // something also get past this, so a rejected operation doesn't keep it waiting.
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
        request.earlier = int(earlier.size());
        Tugriks total;
        for (const auto& [place, quantity] : quantities) {
            request.restock.insert(place);
            // A place outside the sale throws here, so a test that wants a bad place has to alter
            // the finished request.
            total += returnLineAmount(sale.totals.lines.at(size_t(place)),
                                      alreadyReturnedForLine(earlier, place), quantity);
        }
        request.refunds = allocateRefunds(refundablePayments(sale, earlier), total);
        return request;
    }
    void finishReturns() {
        // Loops over a copy, because finishing a return changes what the query answers. Outcomes
        // are dropped; callers look at unfinished() instead.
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

    size_t receiptsInForce() {
        // A receipt without the field counts as in force. After a sale and a part return the
        // service lists two receipts, of which one counts.
        return size_t(std::ranges::count_if(
            taxService.receipts(), [](const Json& receipt) { return !receipt.value("inactive", false); }));
    }
    std::vector<UnfinishedReturn> unfinished() { return SaleReturns(till->database()).unfinished(); }
    QString unansweredTry(const LocalReceipt& sale, const QString& returnId) {
        const auto filings = till->host().answer(FilingsOfSaleQuery{{}, sale.id});
        const FiscalFiling* filing = unansweredTryOf(returnId, filings);
        return filing ? filing->key : QString();
    }
    /// Tables pay a tenth more for being served.
    void chargeForService() {
        const auto& products = *till->host().answer(CatalogProductsQuery{});
        const auto coffee = std::ranges::find(products, u"Американо"_s, &Product::name);
        ASSERT_NE(coffee, products.end());
        till->database().run(
            "UPDATE mirror_operational_policies SET service_charge_basis_points = 1000, "
            "service_charge_product_id = ?",
            coffee->id);
    }
    void expectAllAccepted() {
        for (const auto& row : till->database().all<OutboxRecordRow>()) {
            // What was sent again because the first answer came late has taken effect all the same.
            EXPECT_TRUE(row.state == u"accepted" || row.state == u"duplicate")
                << row.operationType.toStdString() << ' ' << row.reasonCode.value_or(QString()).toStdString()
                << row.payload.toStdString();
            // A duplicate answer passes above, but the operation must still have taken effect
            // exactly once.
            EXPECT_EQ(server.timesApplied(row.operationId), 1);
        }
    }
};

}  // namespace zeq

/*
 * Connects returns and payment requests to the rest of the till. modules() gives out two tables of
 * handlers, orders and payments, which mostly pass a command, change or query on to the members or
 * to a read function. check and noteSentBack also note for the host what money came or went, in
 * the same transaction. start() takes over earlier requests, tells of what may have gone unseen
 * before the program ended, and then goes on with filed returns, at once and whenever the sign-in
 * or the day changes.
 */
#include "app/receipts/receipts_module.h"

#include "app/checkout/checkout.h"
#include "app/core/literals.h"
#include "app/database/preview_tables.h"
#include "app/drawer/drawer.h"
#include "app/fiscal/fiscal_module.h"
#include "app/receipts/payment_list.h"
#include "app/receipts/receipt_rows.h"
#include "app/sale/sale.h"
#include "app/server/staff_access.h"

namespace zeq {

// The live values read saleReturns_ and requests_ through this, so those two have to stay declared
// ahead of them in the class.
ReceiptsModule::ReceiptsModule(Database& database, Host& host, ModuleApiClient orders,
                               ModuleApiClient payments)
    : database_(database),
      host_(host),
      saleReturns_(database),
      returnCount_(database, [this](Database&) { return saleReturns_.finishedCount(); }),
      requests_(database),
      waiting_(database, [this](Database&) { return requests_.waiting(); }),
      withoutSale_(database, [this](Database&) { return requests_.withoutSale(); }),
      paymentChanges_(database, tableSet("local_payment_requests")),
      returns_(database, host, std::move(orders), std::move(payments)) {}

// The handlers capture this, so the module has to stay where it is for as long as they may be
// called. Those marked -> auto& hand out the member itself; a plain lambda would return a copy.
std::vector<TillModule> ReceiptsModule::modules() {
    TillModule orders{.id = u"orders"_s}, payments{.id = u"payments"_s};
    orders.handlers = {
        carriesOut<SaveReturnCommand>(
            [this](SaveReturnCommand command) { return returns_.save(std::move(command.request)); }),
        carriesOut<FinishReturnCommand>(
            [this](FinishReturnCommand command) { return returns_.finish(std::move(command.returnId)); }),
        writes<GiveReturnUpChange>([this](auto& change) { returns_.giveUp(change.returnId); }),
        hears<FilingSettledEvent>([this](FilingSettledEvent) { return returns_.finishFiled(); }),
        answers<UnfinishedReturnsQuery>([this](auto&) -> auto& { return returns_.unfinished(); }),
        answers<ReturnsOfSaleQuery>([this](auto& query) { return saleReturns_.ofSale(query.saleId); }),
        answers<ResumedReturnsState>([this](auto&) -> auto& { return returns_.resumed(); }),
        answers<ReceiptRowsQuery>([this](auto& query) { return readReceiptRows(database_, host_, query); }),
        answers<ReturnsQuery>([this](auto& query) { return saleReturns_.page(query.wanted); }),
        answers<ReturnCountQuery>([this](auto&) -> auto& { return returnCount_; }),
    };
    payments.handlers = {
        writes<TakePaymentChange>([this](auto& payment) { return requests_.take(payment); }),
        writes<RequestRefundChange>([this](auto& refund) { return requests_.refund(refund); }),
        writes<CheckPaymentRequestChange>([this](auto& seen) { return check(seen); }),
        writes<NoteMoneySentBackChange>([this](auto& change) { return noteSentBack(change); }),
        writes<PartMoneyByPhoneChange>([this](auto& change) { return requests_.part(change); }),
        writes<SetPaymentRequestsDetailChange>(
            [this](auto& change) { requests_.setDetail(change.references, change.detail); }),
        answers<UnusedPaymentQuery>([this](auto& query) { return requests_.unused(query); }),
        answers<PaymentListQuery>([this](auto& query) { return readPaymentList(database_, query.wanted); }),
        answers<PaymentRequestQuery>([this](auto& query) { return requests_.find(query.reference); }),
        answers<PaymentChangesQuery>([this](auto&) -> auto& { return paymentChanges_; }),
        answers<WaitingPaymentsQuery>([this](auto&) -> auto& { return waiting_; }),
        answers<MoneyWithoutSaleQuery>([this](auto&) -> auto& { return withoutSale_; }),
    };
    return {orders, payments};
}

// Wherever the program ends, money that has come is known to its order.
PaymentRequest ReceiptsModule::check(const CheckPaymentRequestChange& seen) {
    return database_.transaction([&] {
        // Read before requests_.check changes it: what counts as money coming is the step into
        // confirmed. Checking a confirmed request again finds the same state on both sides and
        // notes nothing twice.
        const auto before = requests_.find(seen.reference);
        PaymentRequest request = requests_.check(seen.reference, seen.done);
        const bool hasCome =
            request.state == PaymentRequestState::confirmed && before->state != request.state;
        if (hasCome && request.purpose == PaymentPurpose::sale)
            host_.write(NoteMoneyByPhoneChange{{}, request.reference, request.methodId, request.amount});
        return request;
    });
}

// Money going out is noted with a minus: 5000 sent back becomes -5000, where check notes 5000 that
// came as it is. The note shares the transaction with the new state, so neither is kept without
// the other.
PaymentRequest ReceiptsModule::noteSentBack(const NoteMoneySentBackChange& change) {
    return database_.transaction([&] {
        const auto before = requests_.find(change.reference);
        PaymentRequest request = requests_.noteSentBack(change);
        // Somebody else may have said so before.
        if (before->state != request.state)
            host_.write(NoteMoneyByPhoneChange{{}, request.reference, request.methodId, -request.amount});
        return request;
    });
}

void ReceiptsModule::start() {
    requests_.takeOverEarlier();
    const auto& person = host_.answer(SignedInStaffQuery{});
    // Holds a reference to the live answer, so a later call sees who is signed in by then. With
    // nobody there or nothing unfinished it starts nothing.
    const auto goOn = [this, &person] {
        if (*person && !returns_.unfinished()->empty())
            flows_.start(returns_.finishFiled(), u"finish returns"_s);
    };
    // Has to come before goOn: it sets the list of resumed returns anew, while returns finished by
    // goOn are added to that list and would be overwritten.
    tellBeforeStart();
    signIn_ = person.watch(goOn);
    // A return with cash in it is refused while the day is closed, so the opening of the day is
    // another occasion to try.
    day_ = host_.answer(DayOpenQuery{}).watch(goOn);
    goOn();
}

// Whoever took the goods back may not have seen what to pay out, nor the customer the new receipt.
void ReceiptsModule::tellBeforeStart() {
    constexpr milliseconds recent = 10min;
    if (hasPreviewTables(database_)) return;
    // Behind a return after which something was sold somebody has seen its end.
    const auto sold = host_.answer(SaleHistoryQuery{}).page({.length = 1});
    // One from before the clock was set back says nothing.
    const bool isKnown = !sold.empty() && sold[0].completedAt <= now();
    // The later bound wins. At 12:00 with a last sale at 11:55 it is 11:55; with one at 11:30 it
    // is 11:50; one stamped 12:05 isn't counted, which again gives 11:50.
    const Instant since = std::max(now() - recent, isKnown ? sold[0].completedAt : Instant());
    std::vector<SaleReturnRecord> last = saleReturns_.finished(since, now() + recent);
    if (!last.empty()) returns_.resumed().set(std::move(last));
    std::vector<UntoldCorrection> corrections;
    for (const QString& saleId : host_.answer(CorrectedSalesQuery{{}, now() - recent})) {
        const auto sale = host_.answer(SaleHistoryQuery{}).find(saleId);
        if (!sale) continue;
        const QString text = u"Баримт №%1: И-баримтыг зассан. Шинэ баримт гараагүй бол хэвлэнэ үү."_s;
        corrections.push_back({*sale, text.arg(sale->number), true});
    }
    if (!corrections.empty()) host_.answer(UntoldCorrectionsState{}).set(std::move(corrections));
}

}  // namespace zeq

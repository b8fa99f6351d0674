/*
 * Takes a return from a request to the books: checks it, stores it, has it filed, and then in one
 * transaction queues the credit order and the refunds, puts goods and points back and marks it
 * done. save begins a return or goes on with the same one begun before, finish takes up one by its
 * id, and finishFiled those already filed. All three meet in complete and wait for a turn first,
 * so that no two work on returns at once. Filing comes before money: when it is refused, nothing
 * has been paid out.
 */
#include "app/receipts/return_posting.h"

#include <algorithm>

#include "app/catalog/catalog.h"
#include "app/checkout/checkout.h"
#include "app/checkout/sale_payloads.h"
#include "app/core/text.h"
#include "app/database/outbox.h"
#include "app/drawer/drawer.h"
#include "app/fiscal/filing_checks.h"
#include "app/fiscal/fiscal_module.h"
#include "app/inventory/stock.h"
#include "app/members/points_entry.h"
#include "app/sale/order_line.h"
#include "app/server/staff_access.h"
#include "app/sync/refusals.h"

namespace zeq {

namespace {

ReturnRefusal fiscalRefusal(const UnfiledReturn& unfiled) {
    return {RefundProblem::fiscal, returnProblemMessage(RefundProblem::fiscal) + u' ' + unfiled.text};
}

/// What the server gets to know of as goods: it adds the service charge by itself.
Json goodsOf(const SaleReturnRecord& record, const LocalReceipt& sale) {
    Json goods = Json::array();
    for (const ReturnedLine& line : record.lines) {
        // A return of nothing but service charge gives an empty array, and post then queues no
        // credit order for it.
        if (sale.totals.lines.at(size_t(line.lineIndex)).line.serviceCharge > BasisPoints()) continue;
        Json json;
        // Without a line id from the server the line is named by its place, counted from one:
        // lineIndex 0 is sent as 1, together with the product.
        if (line.serverLineId.isEmpty()) {
            json["original_line_no"] = line.lineIndex + 1;
            json["product_id"] = line.itemId;
        } else {
            json["original_line_id"] = line.serverLineId;
        }
        json["quantity"] = formatThousandths(line.quantity);
        // The till books the goods back into the storage that sold them, and tells of that itself.
        json["restock"] = false;
        goods.push_back(std::move(json));
    }
    return goods;
}

/// Shares a method's refund out over its captures: each can give back what it took, and no more.
class CaptureShares {
  public:
    // What earlier returns gave back through a capture is taken off first: a capture of 10000 with
    // an earlier refund of 4000 can still give 6000. Refunds that don't carry a capture's attempt
    // id change nothing here.
    CaptureShares(std::vector<PaymentCapture> captures, const std::vector<SaleReturnRecord>& earlier)
        : captures_(std::move(captures)) {
        for (PaymentCapture& capture : captures_) {
            for (const SaleReturnRecord& record : earlier) {
                for (const RefundPayment& refund : record.refunds) {
                    if (refund.attemptId == capture.attemptId) capture.amount -= refund.amount;
                }
            }
        }
    }
    /// Gives what the captures don't cover.
    Tugriks share(const PaymentTender& payment, Tugriks amount, std::vector<RefundPayment>& refunds) {
        // Goes through the captures in their order. With captures of 3000 and 5000, an amount of
        // 6000 becomes two refunds of 3000 and leaves 2000 in the second capture; an amount of
        // 10000 uses up both and returns 2000. The captures keep what was taken off, so a later
        // call can't give the same money again.
        for (PaymentCapture& capture : captures_) {
            const Tugriks part = std::min(capture.amount, amount);
            if (capture.methodId != payment.methodId || part <= Tugriks()) continue;
            refunds.push_back(refundOf(payment, part));
            refunds.back().attemptId = capture.attemptId;
            capture.amount -= part;
            amount -= part;
        }
        return amount;
    }
    // Each part gets an operation id of its own here. It is stored with the return, so a later run
    // sends a refund tied to a capture under the same id.
    static RefundPayment refundOf(const PaymentTender& payment, Tugriks amount) {
        return {.methodId = payment.methodId,
                .methodName = payment.methodName,
                .kind = payment.kind,
                .amount = amount,
                .operationId = newUuidV7()};
    }

  private:
    std::vector<PaymentCapture> captures_;
};

}  // namespace

// Both permissions are needed, for the goods and for the money. An empty result means that the
// person may go on; otherwise it is the first refusal found.
std::optional<QString> returnsRefusal(const Host& host) {
    const auto refusal = permissionRefusal(host, Permission::returnsCreate);
    return refusal ? refusal : permissionRefusal(host, Permission::paymentsRefund);
}

ReturnPosting::ReturnPosting(Database& database, Host& host, ModuleApiClient orders, ModuleApiClient payments)
    : database_(database),
      host_(host),
      orders_(std::move(orders)),
      payments_(std::move(payments)),
      returns_(database),
      unfinished_(database, [this](Database&) { return returns_.unfinished(); }) {}

Task<ReturnOutcome> ReturnPosting::save(ReturnRequest request) {
    // Lives in this coroutine and is handed on as a weak pointer. Once the waiting coroutine is
    // gone the pointer has expired, and complete puts the finished return into resumed_ for
    // somebody to see.
    const auto asker = std::make_shared<Done>();
    co_return co_await runFor(flows_, start(std::move(request), asker));
}

Task<ReturnOutcome> ReturnPosting::finish(QString returnId) {
    const auto asker = std::make_shared<Done>();
    co_return co_await runFor(flows_, goOn(std::move(returnId), asker));
}

Task<> ReturnPosting::finishFiled() {
    return runFor(flows_, finishEachFiled());
}

ReturnProgress ReturnPosting::progressOf(const SaleReturnRecord& record) const {
    return returnProgressOf(record.id, host_.answer(FilingsOfSaleQuery{{}, record.saleId}));
}

// Depends on the day being closed and on a cash refund in the record; a return paid back by other
// methods goes through without an open day. It is asked again after each wait, because the day can
// close in between.
bool ReturnPosting::waitsForDay(const SaleReturnRecord& record) const {
    return !*host_.answer(DayOpenQuery{}) &&
           std::ranges::find(record.refunds, PaymentKind::cash, &RefundPayment::kind) != record.refunds.end();
}

void ReturnPosting::giveUp(const QString& returnId) {
    requirePermission(host_, Permission::returnsCreate);
    for (const auto& [record, stage] : returns_.unfinished()) {
        if (record.id != returnId) continue;
        // At the books stage the server's part has been queued already, and a filing that has
        // changed can't be taken back by forgetting the return here. An id that isn't among the
        // unfinished ones is passed over without an error.
        if (stage == ReturnPostingStage::books || !canBeGivenUp(progressOf(record)))
            throw Failure(FailureKind::state, u"give up "_s + record.number, u"its e-receipt has changed"_s);
        returns_.forget(returnId);
    }
}

Task<ReturnOutcome> ReturnPosting::start(ReturnRequest request, Asker asker) {
    // Held until the coroutine ends. The checks below read the earlier returns and the unfinished
    // ones; without the turn another return of the same sale could be saved between those checks
    // and this one's save.
    const Turn turn(turns_);
    co_await turn.came;
    if (const auto refusal = returnsRefusal(host_))
        co_return ReturnRefusal{RefundProblem::personRequired, *refusal};
    const std::vector<SaleReturnRecord> earlier = returns_.ofSale(request.sale.id);
    if (const auto problem = refundBlockReason(request.sale, earlier)) co_return refusedReturn(*problem);
    // The asker chose quantities and refunds knowing of so many earlier returns. If it knew of one
    // and there are two by now, its figures rest on an old state.
    if (int(earlier.size()) != request.earlier) co_return refusedReturn(RefundProblem::changedMeanwhile);
    auto lines = returnedLinesOf(request, earlier);
    if (const auto* problem = std::get_if<RefundProblem>(&lines)) co_return refusedReturn(*problem);
    auto& taken = std::get<std::vector<ReturnedLine>>(lines);
    for (const UnfinishedReturn& begun : returns_.unfinished()) {
        if (begun.record.saleId != request.sale.id) continue;
        // Asking again for the same return goes on with the stored one and its ids instead of
        // making a second. A different return of this sale has to wait until the unfinished one is
        // completed or given up.
        if (!sameAsUnfinished(begun.record, taken, request))
            co_return refusedReturn(RefundProblem::unfinishedReturn);
        co_return co_await completeNew(begun, request.sale, asker);
    }
    auto made = newReturn(request, std::move(taken), earlier);
    if (const auto* problem = std::get_if<RefundProblem>(&made)) co_return refusedReturn(*problem);
    auto& record = std::get<SaleReturnRecord>(made);
    // Asked before the save, so that a refusal for a closed day leaves no unfinished return behind
    // to block the next try.
    if (waitsForDay(record)) co_return refusedReturn(RefundProblem::dayClosed);
    returns_.save(record, ReturnPostingStage::credit);
    co_return co_await completeNew({std::move(record), ReturnPostingStage::credit}, request.sale, asker);
}

Task<ReturnOutcome> ReturnPosting::completeNew(UnfinishedReturn posting, LocalReceipt sale, Asker asker) {
    // Copied first: posting is moved into complete, and the id is still needed afterwards.
    const SaleReturnRecord record = posting.record;
    ReturnOutcome outcome = co_await complete(std::move(posting), std::move(sale), std::move(asker));
    const auto* refusal = std::get_if<ReturnRefusal>(&outcome);
    // Nothing has happened anywhere: the next try may be another return.
    if (refusal && refusal->problem == RefundProblem::fiscal && progressOf(record) == ReturnProgress::none)
        returns_.forget(record.id);
    co_return outcome;
}

// Builds the record or names the first problem found, and leaves storing it to start. The wishes
// are checked against the sale's payments and the returned amount first; after that they are
// shared out over what the server has captured.
std::variant<SaleReturnRecord, RefundProblem> ReturnPosting::newReturn(
    const ReturnRequest& request, std::vector<ReturnedLine> lines,
    const std::vector<SaleReturnRecord>& earlier) const {
    const LocalReceipt& sale = request.sale;
    const Instant time = now();
    SaleReturnRecord record{.id = newUuidV7(time),
                            .number = returns_.nextNumber(),
                            .saleId = sale.id,
                            .saleNumber = sale.number,
                            .completedAt = time,
                            .reason = request.reason.trimmed(),
                            .actor = host_.answer(CurrentActorQuery{}).name,
                            .reversal = newReturnFilingState(host_.answer(FilingsOfSaleQuery{{}, sale.id})),
                            .creditOrderId = newUuidV7(time),
                            .lines = std::move(lines)};
    if (record.reason.isEmpty()) return RefundProblem::reasonRequired;

    const std::vector<RefundablePayment> payments = refundablePayments(sale, earlier);
    Tugriks sum;
    for (const auto& [method, amount] : request.refunds) {
        const auto payment =
            std::ranges::find_if(payments, [&](auto& each) { return each.payment.methodId == method; });
        // A method that the sale wasn't paid with has nothing to give, so any amount above zero
        // for it is refused.
        const Tugriks most = payment == payments.end() ? Tugriks() : payment->remaining;
        if (amount < Tugriks() || amount > most) return RefundProblem::refundTooHigh;
        sum += amount;
    }
    if (sum != record.amount()) return RefundProblem::refundsMismatch;
    if (sale.customerId) record.pointsReversed = pointsToReverse(sale, earlier, record.amount());

    SyncedSale synced = syncedPaymentCapturesOf(database_, sale.id);
    // No order id means that the server doesn't have the sale, and so has nothing to return from.
    // A sale still under way needs waiting; a refused one has to be sent again.
    if (synced.orderId.isEmpty()) {
        if (!synced.isRefused) return RefundProblem::saleNotOnServer;
        // Somebody may have given it up: it matters again.
        takeUpAgain(database_, sale.id);
        return RefundProblem::saleRefused;
    }
    CaptureShares shares(std::move(synced.captures), earlier);
    for (const RefundablePayment& each : payments) {
        const auto wanted = request.refunds.find(each.payment.methodId);
        if (wanted == request.refunds.end()) continue;
        // Whatever the captures don't cover becomes one more refund without an attempt id. Of
        // 10000 wanted with 7000 captured, 7000 goes back through the capture and 3000 by hand. A
        // wish of zero adds no refund at all.
        const Tugriks rest = shares.share(each.payment, wanted->second, record.refunds);
        if (rest.isZero()) continue;
        // What the server never had of it goes back by hand.
        if (synced.awaitedMethods.contains(each.payment.methodId)) return RefundProblem::saleNotOnServer;
        record.refunds.push_back(CaptureShares::refundOf(each.payment, rest));
    }
    return record;
}

Task<ReturnOutcome> ReturnPosting::complete(UnfinishedReturn posting, LocalReceipt sale, Asker asker) {
    SaleReturnRecord& record = posting.record;
    if (waitsForDay(record)) co_return refusedReturn(RefundProblem::dayClosed);
    QString orderId;
    // At the books stage the order id stays empty, so the permission, the server's state and the
    // filing are all skipped and post does just the till's own part.
    if (posting.stage != ReturnPostingStage::books) {
        if (const auto refusal = returnsRefusal(host_))
            co_return ReturnRefusal{RefundProblem::personRequired, *refusal};
        orderId = syncedPaymentCapturesOf(database_, sale.id).orderId;
        // After the filing there is no way back, so a payment that the server still awaits holds
        // up a return only before it.
        const bool isFiled = progressOf(record) == ReturnProgress::filed;
        if (orderId.isEmpty() || (!isFiled && awaitsPayment(record)))
            co_return refusedReturn(RefundProblem::saleNotOnServer);
    }
    // Even where the sale had no e-receipt: it may be getting one just now.
    if (!orderId.isEmpty()) {
        const auto filed = co_await host_.carryOut(FileReturnCommand{{}, sale, record, orderId});
        if (const auto* refusal = std::get_if<UnfiledReturn>(&filed)) co_return fiscalRefusal(*refusal);
        record.reversal = std::get<ReturnFilingState>(filed);
        // The service may have taken its time.
        if (waitsForDay(record)) co_return refusedReturn(RefundProblem::dayClosed);
    }
    std::exception_ptr error;
    try {
        // If this throws, the stored return keeps its old stage and can be taken up again; what
        // was changed in posting goes with this local copy. A missing person is told apart because
        // that is no failure to report.
        post(posting, sale, orderId);
    } catch (const PersonRequired&) {
        co_return refusedReturn(RefundProblem::personRequired);
    } catch (...) {
        error = std::current_exception();
    }
    if (error) {
        reportFailure(error, u"return "_s + record.number + u" not queued"_s);
        co_return refusedReturn(RefundProblem::notAccepted);
    }
    // Nobody is waiting for the outcome, so it is added to those already there rather than
    // replacing them.
    if (asker.expired()) {
        std::vector<SaleReturnRecord> told = *resumed_;
        told.push_back(record);
        resumed_.set(std::move(told));
    }
    // Read after post, so this return is counted among those of the sale. It has to be worked out
    // before sale is moved into the event.
    const bool isWhole = refundBlockReason(sale, returns_.ofSale(sale.id)) == RefundProblem::nothingLeft;
    host_.publish(GoodsReturnedEvent{{}, std::move(sale), record, isWhole});
    co_return std::move(record);
}

void ReturnPosting::post(UnfinishedReturn& posting, const LocalReceipt& sale, const QString& orderId) {
    auto& [record, stage] = posting;
    database_.transaction([&] {
        // Requests to the server and refunds belong to the stages before books. A return that has
        // reached books must not queue them a second time.
        if (stage != ReturnPostingStage::books) {
            const QString group = u"return:"_s + record.id;
            // Past the credit stage, an id in the record means that an earlier run has asked for
            // the credit order. This has to be settled before the next line fills in a missing id.
            const bool isAsked = stage != ReturnPostingStage::credit && !record.creditOrderId.isEmpty();
            if (record.creditOrderId.isEmpty()) record.creditOrderId = newUuidV7();
            const Json goods = goodsOf(record, sale);
            if (!goods.empty() && !isAsked) {
                const Json body{{"id", record.creditOrderId},
                                {"operation_id", record.id},
                                {"reason", record.reason},
                                {"lines", goods}};
                orders_.write({.method = u"POST"_s,
                               .path = u"/orders/"_s + orderId + u"/returns"_s,
                               .body = body,
                               .group = group});
            }
            giveMoneyBack(record, group);
            // Queued after the refunds. The till chose the credit order's id itself, so the path
            // can be written without the answer to the first request.
            if (!goods.empty()) {
                orders_.write({.method = u"POST"_s,
                               .path = u"/orders/"_s + record.creditOrderId + u"/complete"_s,
                               .body = Json::object(),
                               .ifMatch = ifMatchValue(1),
                               .group = group});
            }
        }
        putGoodsBack(record, sale);
        // Points are set in newReturn only for a sale with a customer, which is why value() can be
        // relied on here.
        if (record.pointsReversed > 0)
            host_.write(
                TakePointsBackChange{{}, sale.customerId.value(), record.pointsReversed, record.number});
        // The money leaves the drawer now, on whatever day the return was begun.
        record.completedAt = now();
        // Part of the same transaction as the bookings above, so the return isn't marked done
        // without them, nor are they kept while it still counts as unfinished.
        returns_.save(record, ReturnPostingStage::done);
    });
}

bool ReturnPosting::awaitsPayment(const SaleReturnRecord& record) const {
    const SyncedSale synced = syncedPaymentCapturesOf(database_, record.saleId);
    // A refund with an attempt id has its payment on the server already. The others would go back
    // by hand, although the server may yet take the payment.
    return std::ranges::any_of(record.refunds, [&](const RefundPayment& refund) {
        return !refund.attemptId && synced.awaitedMethods.contains(refund.methodId);
    });
}

void ReturnPosting::shareAnew(SaleReturnRecord& record) const {
    std::vector<SaleReturnRecord> returns = returns_.ofSale(record.saleId);
    // The record itself is counted too, so that its refunds already tied to a capture are taken
    // off before the rest is shared out.
    returns.push_back(record);
    CaptureShares shares(syncedPaymentCapturesOf(database_, record.saleId).captures, returns);
    std::vector<RefundPayment> refunds;
    for (RefundPayment& refund : record.refunds) {
        // Say 3000 was to go back by hand and a capture of 2000 has come since: the entry becomes
        // 2000 through the capture and 1000 by hand. With a capture of 3000 nothing is left by
        // hand and the entry is dropped.
        if (refund.status == RefundPaymentStatus::planned && !refund.attemptId) {
            const PaymentTender payment{
                .methodId = refund.methodId, .methodName = refund.methodName, .kind = refund.kind};
            refund.amount = shares.share(payment, refund.amount, refunds);
            if (refund.amount.isZero()) continue;
        }
        refunds.push_back(std::move(refund));
    }
    record.refunds = std::move(refunds);
}

void ReturnPosting::giveMoneyBack(SaleReturnRecord& record, const QString& group) {
    shareAnew(record);
    for (RefundPayment& refund : record.refunds) {
        // Skips what an earlier run has handed on, so that no money goes out twice.
        if (refund.status != RefundPaymentStatus::planned) continue;
        if (refund.attemptId) {
            const Json body{{"payment_attempt_id", *refund.attemptId},
                            {"amount", moneyJson(refund.amount)},
                            {"reason", record.reason},
                            {"operation_id", refund.operationId}};
            payments_.write(
                {.method = u"POST"_s, .path = u"/payments/refunds"_s, .body = body, .group = group});
        }
        refund.status = RefundPaymentStatus::handed;
        // Has to stand before attemptId is filled in below: from there on it can hold the
        // reference of a refund request instead of a capture.
        if (!refund.attemptId) lowerRefusedPayments(database_, record.saleId, refund.methodId, refund.amount);
        // Refunds through a capture and cash end as handed. Other money by hand ends as waiting,
        // tied to its request by the reference.
        if (refund.attemptId || refund.kind == PaymentKind::cash) continue;
        // Somebody has to send it, and to say that it went.
        const RequestRefundChange request{
            {}, refund.methodId, refund.methodName, refund.amount, record.number};
        refund.attemptId = host_.write(request).reference;
        refund.status = RefundPaymentStatus::waiting;
    }
}

void ReturnPosting::putGoodsBack(const SaleReturnRecord& record, const LocalReceipt& sale) {
    const ProductList& products = *host_.answer(CatalogProductsQuery{});
    std::vector<OrderLine> lines;
    for (const ReturnedLine& returned : record.lines) {
        if (!returned.restocked) continue;
        // The kept line carries what was sold, so its quantity is replaced by what came back. If
        // the catalog no longer has the product, the one from the sale is used.
        OrderLine line =
            withQuantity(sale.totals.lines.at(size_t(returned.lineIndex)).line, returned.quantity);
        // A kept sale doesn't say what its sets are made of.
        if (const Product* product = products.find(line.product.id)) line.product = *product;
        lines.push_back(std::move(line));
    }
    RestockReturnChange change{{}, record.id, record.number, record.creditOrderId, sale.storageId, {}};
    for (const auto& [product, quantity] : sumQuantitiesByProduct(lines, products))
        change.entries.push_back({product.id, quantity});
    // Written even if no line is restocked; the change then has no entries.
    host_.write(change);
}

Task<ReturnOutcome> ReturnPosting::goOn(QString returnId, Asker asker) {
    const Turn turn(turns_);
    co_await turn.came;
    // Read after the turn has come, because whoever had it before may have finished this very
    // return. If the return or its sale isn't found, the answer is notAccepted.
    for (const UnfinishedReturn& begun : returns_.unfinished()) {
        if (begun.record.id != returnId) continue;
        auto sale = host_.answer(SaleHistoryQuery{}).find(begun.record.saleId);
        if (sale) co_return co_await complete(begun, std::move(*sale), asker);
    }
    co_return refusedReturn(RefundProblem::notAccepted);
}

Task<> ReturnPosting::finishEachFiled() {
    const Turn turn(turns_);
    co_await turn.came;
    const SaleHistory& history = host_.answer(SaleHistoryQuery{});
    for (const UnfinishedReturn& begun : returns_.unfinished()) {
        const bool isFiled =
            begun.stage == ReturnPostingStage::books || progressOf(begun.record) == ReturnProgress::filed;
        // Unfiled returns and those whose sale isn't found are both passed over and stay
        // unfinished.
        auto sale = isFiled ? history.find(begun.record.saleId) : std::nullopt;
        // The empty asker counts as expired, so what gets finished here shows up in resumed_. A
        // refusal is dropped: that return stays stored, and the loop goes on with the next.
        if (sale) co_await complete(begun, std::move(*sale), {});
    }
}

}  // namespace zeq

/*
 * Turns a settled payment into a kept sale, with its e-receipt where one is due. complete() checks
 * the order and starts tellOutcome() as a flow of the module, which runs fileAndKeep() and then
 * keep(), and withdraw() if a filed sale can't be kept. `lastSale_` carries the stage and thereby
 * blocks other payments until the flow ends. A note of the open payment is written before filing
 * and erased in the transaction that keeps the sale, so that after a sudden end the next start
 * finds either the sale or the note. Expected obstacles come back as a SaleRefusal, while misuse
 * and unexpected errors are thrown.
 */
#include "app/checkout/checkout_module.h"

#include <algorithm>

#include "app/admin/payment_request.h"
#include "app/checkout/checkout_texts.h"
#include "app/checkout/filing_rules.h"
#include "app/checkout/open_payment.h"
#include "app/core/literals.h"
#include "app/database/outbox.h"
#include "app/database/preview_tables.h"
#include "app/database/rows/dining_tables.h"
#include "app/database/rows/sales.h"
#include "app/inventory/storage.h"
#include "app/members/loyalty.h"
#include "app/members/member.h"
#include "app/sale/order_edits.h"
#include "app/sale/parked_orders.h"
#include "app/server/staff_access.h"

namespace zeq {

namespace {

SaleRefusal refused(SaleFailureKind kind) {
    return {kind, refusalText(kind)};
}

// Adds up everything that covers the price: points worth 2000, credit of 3000 and tenders of 5000
// make 10000, which fileAndKeep() compares with what is due. It takes the value of the points, not
// their number.
Tugriks paidBy(const CheckoutPayment& payment) {
    Tugriks sum = payment.pointsValue + payment.credit;
    for (const PaymentTender& tender : payment.tenders)
        sum += tender.amount;
    return sum;
}

/// Whether everything that was paid for is still in the order: it may have been sold or taken out meanwhile.
bool standsIn(const SaleOrder& order, const CompleteSaleCommand& sale) {
    if (sale.totals.lines.empty()) return false;
    const auto stands = [&](const SaleLineTotals& paid) {
        // A service charge is priced into the totals and isn't looked for among the order's
        // products.
        if (paid.line.serviceCharge > BasisPoints()) return true;
        const auto line = std::ranges::find(
            order.lines, paid.line.product.id,
            [](const OrderLine& line) -> auto& { return line.product.id; });
        // The order may hold more than was paid for, but not less: 2 paid stand in an order of 3,
        // but not in an order of 1.
        return line != order.lines.end() && line->quantity >= paid.line.quantity;
    };
    // The source is compared as well, or the same goods in another customer's order would pass for
    // this one.
    return order.source == sale.order.source && std::ranges::all_of(sale.totals.lines, stands);
}

}  // namespace

std::optional<SalePlace> saleStorageOfDevice(const Host& host) {
    const CurrentBranch& branch = host.answer(CurrentBranchQuery{}).value();
    if (!branch.assigned || host.answer(BranchListQuery{})->empty()) return {};
    // Of a branch's storages the default one stands first.
    const std::vector<Storage>& storages = host.answer(StoragesQuery{}).value();
    const auto storage = std::find_if(storages.begin(), storages.end(),
                                      [&](const Storage& storage) { return storage.branchId == branch.id; });
    // A branch without a storage counts as no place at all, and fileAndKeep() then refuses the
    // sale.
    if (storage == storages.end()) return {};
    return SalePlace{branch.id, storage->id};
}

// `beingPaid_` is derived from `lastSale_`, so nobody sets it: changing the stage is enough.
CheckoutModule::CheckoutModule(Database& database, Host& host)
    : database_(database),
      host_(host),
      beingPaid_([this] { return lastSale_->isBeingPaid(); }, lastSale_),
      history_(database),
      saleCount_(database, [this](Database&) { return history_.count(); }) {}

TillModule CheckoutModule::module() {
    interrupted_.set(readOpenPayment(database_));
    beforeStart_.set(saleBeforeStart());
    // Emptying `interrupted_` is how a screen says that a person has been told. The stored note
    // goes with it, or the next start would report the same payment again.
    told_ = interrupted_.watch([this] {
        if (!*interrupted_) forgetOpenPayment(database_);
    });
    // The handlers with `auto&` hand out the module's own objects, which others watch or change.
    // OrderMoneyQuery and MoneyNotNeededQuery give values as of the moment of asking.
    return {.id = u"orders"_s,
            .handlers = {
                answers<LastSaleState>([this](auto&) -> auto& { return lastSale_; }),
                answers<OrderBeingPaidQuery>([this](auto&) -> auto& { return beingPaid_; }),
                answers<OrderMoneyQuery>([this](auto&) { return moneyOfOrder(); }),
                answers<InterruptedPaymentState>([this](auto&) -> auto& { return interrupted_; }),
                answers<SaleBeforeStartState>([this](auto&) -> auto& { return beforeStart_; }),
                answers<TakenPaymentState>([this](auto&) -> auto& { return taken_; }),
                answers<MoneyNotNeededQuery>([this](auto&) { return notNeeded_; }),
                answers<SaleHistoryQuery>([this](auto&) -> auto& { return history_; }),
                answers<SaleCountQuery>([this](auto&) -> auto& { return saleCount_; }),
                carriesOut<CompleteSaleCommand>(
                    [this](CompleteSaleCommand sale) { return complete(std::move(sale)); }),
                writes<RenumberSaleChange>([this](auto& change) { renumber(change); }),
            }};
}

OrderMoney CheckoutModule::moneyOfOrder() const {
    // Must come first: `beingPaid_` is true while a sale is being kept too, and the order would
    // then count as taken instead of sold.
    if (lastSale_->stage == LastSaleStatus::keeping) return OrderMoney::sold;
    return *beingPaid_ || *interrupted_ ? OrderMoney::taken : OrderMoney::none;
}

std::optional<LocalReceipt> CheckoutModule::saleBeforeStart() const {
    // As long as it takes a PC to come back after a power cut, and the customer to wait for it.
    constexpr milliseconds recent = 10min;
    if (hasPreviewTables(database_)) return {};
    const auto last = history_.page({.length = 1});
    // The distance counts in both directions, so a clock that was set back a little doesn't hide
    // the sale: 3 minutes ago or 3 minutes ahead is recent, exactly 10 minutes isn't.
    const bool isRecent = !last.empty() && std::chrono::abs(now() - last[0].completedAt) < recent;
    return isRecent ? std::optional(last[0]) : std::nullopt;
}

Task<SaleOutcome> CheckoutModule::complete(CompleteSaleCommand sale) {
    // One sale at a time. A second call is a mistake of the caller, so it throws instead of giving
    // a refusal to show.
    if (flows_.anyRunning())
        throw Failure(FailureKind::state, u"complete a sale"_s, u"another is on its way"_s);
    const auto& [mode, reference] = sale.order.source;
    // Whoever waits at one desk may have been paid for at another one.
    const bool isPaid = mode == SaleMode::booking && host_.answer(VisitPaidQuery{{}, reference});
    // Checked before the stage changes, so a refusal here leaves `lastSale_` as it was.
    if (isPaid || !standsIn(*host_.answer(CurrentOrderState{}), sale))
        co_return refused(SaleFailureKind::orderChanged);
    LastSaleStatus status = *lastSale_;
    status.stage = LastSaleStatus::keeping;
    lastSale_.set(std::move(status));
    const Pending<SaleOutcome> answer;
    // Lives only in this coroutine, while the flow gets a weak pointer to it. If the screen that
    // awaits the sale goes and takes this coroutine along, the pointer expires, and that is how
    // tellOutcome() learns that nobody is waiting.
    const auto asker = std::make_shared<Done>();
    // Started among the module's flows instead of being awaited directly, so that it goes on
    // without the asker.
    flows_.start(tellOutcome(std::move(sale), answer, asker));
    co_return co_await answer;
}

Task<> CheckoutModule::tellOutcome(CompleteSaleCommand sale, Pending<SaleOutcome> answer,
                                   std::weak_ptr<Done> asker) {
    // Idle by default: unless the sale is kept, this is what the till returns to at the end.
    LastSaleStatus status;
    try {
        SaleOutcome outcome = co_await fileAndKeep(sale);
        if (const auto* receipt = std::get_if<LocalReceipt>(&outcome)) {
            status.stage = LastSaleStatus::posted;
            status.receipt = *receipt;
            status.isUnseen = asker.expired();
        } else {
            // The sale wasn't kept, but the money was taken, so it is put down to the order it was
            // paid for.
            leaveMoneyWithOrder(host_, sale.order.source, sale.payment);
        }
        answer.give(std::move(outcome));
    } catch (...) {
        // Held so that the money can be dealt with first; the asker then gets the same error
        // through `answer`.
        const auto error = std::current_exception();
        leaveMoneyWithOrder(host_, sale.order.source, sale.payment);
        answer.fail(error);
    }
    try {
        if (status.stage == LastSaleStatus::posted) {
            // What was given for another order is named with that one.
            interrupted_.set(std::nullopt);
        } else {
            // The next person at the till hears of the money.
            if (asker.expired()) interrupted_.set(readOpenPayment(database_));
            // An asker who is still there has learned of the failure from the answer, so the note
            // can go. If the asker has gone, the note just read into `interrupted_` stays stored
            // until a person has been told.
            if (!*interrupted_) forgetOpenPayment(database_);
        }
    } catch (const Failure&) {
        // A database that can't be written to must not keep the till from selling again.
        reportFailure(std::current_exception(), u"forget an open payment"_s);
    }
    // Comes last, and after a reported Failure too: until now the stage was `keeping`, so no other
    // payment could begin while the note was being settled.
    lastSale_.set(std::move(status));
}

Task<SaleOutcome> CheckoutModule::fileAndKeep(const CompleteSaleCommand& sale) {
    // Sums that differ are a mistake of the caller and not something a cashier could mend, hence
    // an exception.
    if (paidBy(sale.payment) != sale.totals.due) {
        throw Failure(FailureKind::argument, u"complete a sale"_s,
                      u"the payment isn't what the sale costs"_s);
    }
    const auto place = saleStorageOfDevice(host_);
    if (!place) co_return refused(SaleFailureKind::noStorage);
    LocalReceipt draft = receiptOf(sale, *place);
    const FiscalTerminalSettings rules = filingRules(host_);
    const auto skip = filingSkipReason(draft, rules);
    const bool files = rules.tillFiles() && !skip;
    // Whatever can be refused is asked before filing, because a filed receipt would have to be
    // withdrawn again.
    if (const auto refusal = refusalBeforeFiling(sale, files)) co_return *refusal;

    SaleFilingState state;
    if (files) {
        // Wherever the program ends, the order knows of its money.
        database_.transaction([&] {
            // Both are written in one transaction and before the wait below, during which the
            // program may end.
            noteOpenPayment(database_, draft);
            leaveMoneyWithOrder(host_, sale.order.source, sale.payment);
        });
        auto answer = co_await host_.carryOut(
            FileSaleCommand{{}, saleToFile(draft, sale.payment.buyer, sale.order.stamps)});
        // Nothing was kept. The note of the open payment still stands, and tellOutcome() decides
        // what becomes of it.
        if (const auto* refusal = std::get_if<Refusal>(&answer))
            co_return SaleRefusal{SaleFailureKind::fiscal, refusal->text};
        state.filing = std::get<SaleFiling>(std::move(answer));
        state.record = filedReceiptRecord(*state.filing);
    } else if (rules.tillFiles()) {
        // `skip` is set here: the till files, so only a reason to skip can have made `files`
        // false. Where the till doesn't file at all, `state` stays empty.
        state.record = unfiledReceiptRecord(draft.completedAt, *skip);
    }
    co_return co_await keep(sale.order, std::move(draft), state);
}

Task<SaleOutcome> CheckoutModule::keep(const SaleOrder& sold, LocalReceipt receipt,
                                       const SaleFilingState& state) {
    const OrderSource& source = sold.source;
    std::exception_ptr error;
    auto& order = host_.answer(CurrentOrderState{});
    SaleOrder rest;
    bool isCurrent = false;
    try {
        // The sale, its spare money, the rest of the order and the changes for table, kitchen and
        // visit stand or fall together. An exception from any of them undoes all that was written
        // here.
        database_.transaction([&] {
            // From here on the receipt is the one that keepSale() returns, and the writes below
            // pass that one on.
            receipt = keepSale(database_, host_, std::move(receipt), state);
            leaveSpareMoney(sold, receipt);
            // In the same transaction as the sale: otherwise a sudden end between the two could
            // leave a kept sale that is also reported as interrupted.
            forgetOpenPayment(database_);
            // Whoever paid may have gone, with another order in this one's place: that one is kept already.
            isCurrent = order->source == source;
            if (isCurrent) {
                // A code may have come between the confirmation and the cover.
                rest = restOfOrder(*order, receipt.totals);
                // What is sold and what is being sold never stand side by side.
                storeCurrentOrder(database_, rest);
            }
            if (source.mode == SaleMode::table)
                host_.write(ReleasePaidTableChange{{}, source.reference, receipt.totals.due});
            if (source.mode == SaleMode::counter) host_.write(NoteCounterSaleChange{{}, receipt});
            if (receipt.appointmentId) {
                host_.write(FinishPaidVisitChange{{}, receipt});
                host_.write(ForgetVisitMoneyChange{{}, *receipt.appointmentId});
            }
        });
    } catch (const PointsRefused&) {
        // No receipt has to be withdrawn for redeemed points: refusalBeforeFiling() lets no sale
        // through that both uses points and is filed.
        co_return refused(SaleFailureKind::points);
    } catch (...) {
        // Carried out of the handler because C++ doesn't allow `co_await` inside one, and
        // withdraw() has to be awaited.
        error = std::current_exception();
    }
    if (error && state.filing) co_return co_await withdraw(*state.filing, error);
    // Without a filing there is nothing to take back, so the error goes on to tellOutcome(), which
    // hands it to the asker.
    if (error) std::rethrow_exception(error);
    // Whoever took the money may have gone.
    if (source.mode != SaleMode::booking) taken_.desk.reset();
    // Only after the transaction has succeeded, so that the order in memory doesn't run ahead of
    // the stored one.
    if (isCurrent) order.set(std::move(rest));
    // Published after the transaction, so whoever hears of the sale can already find it in the
    // database.
    host_.publish(SaleKeptEvent{{}, receipt, state.filing});
    co_return receipt;
}

// Settles what was given by phone beyond this sale, and remembers the payment requests that belong
// to its buyer. keep() calls it inside its transaction, so these rows are undone if the sale
// fails.
void CheckoutModule::leaveSpareMoney(const SaleOrder& sold, const LocalReceipt& receipt) {
    std::map<QString, Tugriks> spare = givenByPhone(host_, sold);
    for (const PaymentTender& tender : receipt.payments) {
        const auto given = spare.find(tender.methodId);
        // What the sale used is taken off per method: 10000 given and a tender of 6000 leave 4000.
        // Tenders marked as deposits take nothing off.
        if (given != spare.end() && !tender.deposit) given->second -= tender.amount;
    }
    QStringList references = sold.requests;
    if (!spare.empty()) references += host_.write(PartMoneyByPhoneChange{{}, sold.requests, spare});
    // The order and the parted money may name the same request, which would otherwise be listed
    // twice below.
    references.removeDuplicates();
    // What comes for them belongs to this buyer, whoever pays the same next.
    if (!references.isEmpty()) {
        // Rows of this kind are kept for 48 hours and cleared out whenever a new one is written.
        // The new row's id comes from the receipt, so each sale has its own.
        database_.run("DELETE FROM local_parked_orders WHERE kind = 'paid' AND parked_at < ?", now() - 48h);
        database_.put(LocalParkedOrderRow{.id = u"paid:"_s + receipt.id,
                                          .kind = u"paid"_s,
                                          .parkedAt = now(),
                                          .snapshot = jsonText({{"requests", references}}),
                                          .registration = readRegistrationId(database_)});
    }
    // Made anew for every sale: only requests that are already confirmed and have no detail are
    // listed, so one that is still open isn't.
    notNeeded_.clear();
    for (const QString& reference : references) {
        const auto request = host_.answer(PaymentRequestQuery{{}, reference});
        const bool hasCome = request && request->state == PaymentRequestState::confirmed;
        if (hasCome && request->detail.isEmpty()) notNeeded_.push_back(*request);
    }
}

std::optional<SaleRefusal> CheckoutModule::refusalBeforeFiling(const CompleteSaleCommand& sale,
                                                               bool files) const {
    const auto& [order, totals, payment] = sale;
    // Credit needs a known customer, and that is tested first because the query needs the id. An
    // answer to the query is an objection; none means that the credit may be given.
    if (payment.credit > Tugriks() &&
        (!order.customerId ||
         host_.answer(CheckMemberCreditQuery{{}, *order.customerId, payment.credit, payment.creditReason}))) {
        return refused(SaleFailureKind::loan);
    }
    // No e-receipt can say that points paid for something.
    if (payment.pointsUsed > 0 && (!order.customerId || files)) {
        return refused(SaleFailureKind::points);
    }
    return {};
}

LocalReceipt CheckoutModule::receiptOf(const CompleteSaleCommand& sale, const SalePlace& place) const {
    const auto& [mode, reference] = sale.order.source;
    const auto& staff = *host_.answer(SignedInStaffQuery{});
    // Read once, so that the id and the time of completion agree: a version 7 UUID begins with its
    // timestamp, which makes ids sort by time.
    const Instant time = now();
    LocalReceipt receipt{.id = newUuidV7(time),
                         .completedAt = time,
                         .branchId = place.branchId,
                         .storageId = place.storageId,
                         .actor = staff ? staff->displayName : host_.answer(CurrentActorQuery{}).name,
                         .staffId = staff ? std::optional(staff->staffId) : std::nullopt,
                         .customerId = sale.order.customerId,
                         .discount = sale.order.discount,
                         .totals = sale.totals,
                         .payments = sale.payment.tenders,
                         .pointsRedeemed = sale.payment.pointsUsed,
                         .pointsValue = sale.payment.pointsValue,
                         .pointsEarned = sale.payment.pointsEarned,
                         .credit = sale.payment.credit,
                         .creditReason = sale.payment.creditReason};
    // From here on the discounts stand in the sums.
    for (SaleLineTotals& priced : receipt.totals.lines)
        priced.line.orderedOn.reset();
    if (receipt.credit > Tugriks() && receipt.customerId) {
        // The sale isn't kept yet, so its credit is added to the present debt: 20000 owed and 5000
        // on credit make 25000.
        receipt.creditBalanceAfter = host_.answer(MemberDebtQuery{{}, *receipt.customerId}) + receipt.credit;
    }
    // What `reference` means depends on the mode: the id of a table, the id of an appointment or
    // the number a customer is called with.
    if (mode == SaleMode::table) {
        const auto table = database_.find<MirrorDiningTableRow>(reference);
        if (table) receipt.tableName = table->name;
    }
    // A booking without a reference gets no appointment, and keep() then writes no changes for a
    // visit.
    if (mode == SaleMode::booking && !reference.isEmpty()) receipt.appointmentId = reference;
    if (mode == SaleMode::counter) {
        receipt.callNumber = reference;
        receipt.takeAway = sale.order.takeAway;
    }
    return receipt;
}

// The number stands in two places, the stored snapshot and the sale on display, and both are
// changed. A row that is missing or can't be parsed is passed over, and the display is still
// brought up to date.
void CheckoutModule::renumber(const RenumberSaleChange& change) {
    auto row = database_.find<LocalSaleRow>(change.saleId);
    auto sale = row ? parseJson(row->snapshot.toUtf8()) : std::nullopt;
    if (sale) {
        (*sale)["call_number"] = change.callNumber;
        row->snapshot = jsonText(*sale);
        database_.put(*row);
    }
    LastSaleStatus last = *lastSale_;
    // Another sale may be on display by now, and its number must stay.
    if (!last.receipt || last.receipt->id != change.saleId) return;
    last.receipt->callNumber = change.callNumber;
    lastSale_.set(std::move(last));
}

// Asks for a filed receipt to be taken back after its sale couldn't be kept. The caller gets a
// refusal even if that fails, so `error` is reported here, where it would otherwise be lost.
Task<SaleOutcome> CheckoutModule::withdraw(SaleFiling filing, std::exception_ptr error) {
    reportFailure(error, u"keep a sale"_s);
    // Read before `filing` is moved into the command.
    const bool isOrganisations = filing.receiptType == u"B2B_RECEIPT";
    WithdrawFilingCommand command{{}, std::move(filing), typeNameOf(error)};
    bool withdrawn = false;
    try {
        // If this throws, `withdrawn` stays false, and the text is chosen for a receipt that
        // wasn't withdrawn.
        withdrawn = co_await host_.carryOut(std::move(command));
    } catch (...) {
        reportFailure(std::current_exception(), u"withdraw a receipt"_s);
    }
    co_return SaleRefusal{SaleFailureKind::fiscal, unkeptFilingText(withdrawn, isOrganisations)};
}

}  // namespace zeq

/*
 * Sells goods, takes them back in whole or in part, and checks that money, stock, drawer, tax
 * receipts and the server's book still agree. Faults are planted in the tax service, or verdicts
 * in the server, just before the step they should hit, and the till's answer is read as a refusal
 * text that is empty on success. A return that stops halfway stays in the unfinished list until it
 * is finished or given up. Several tests loop over cases on one till and server, so they compare
 * with counts taken at the start of a round, not with absolute ones.
 */
#include "app/database/database.h"
#include "app/database/rows/sales.h"
#include "app/drawer/drawer_module.h"
#include "app/fiscal/fiscal_module.h"
#include "app/inventory/stock.h"
#include "app/members/members_module.h"
#include "app/receipts/sale_captures.h"
#include "app/sample/reference_data.h"
#include "app/sync/refusals.h"
#include "tests/receipts/returning_till.h"
#include "tests/support/tax_desk.h"

namespace zeq {
namespace {

using shop::Fault;

class Returns : public ReturningTill {
  protected:
    // Keyed by product id and asked for the sale's own storage, so the difference between two
    // calls is what came back there.
    QHash<QString, Thousandths> stockOf(const LocalReceipt& sale) {
        StockOfItemsQuery query{{}, sale.storageId, {}};
        for (const SaleLineTotals& line : sale.totals.lines)
            query.itemIds += line.line.product.id;
        return till->host().answer(query);
    }
    /// A third of what is left of each line, at least one piece, until nothing is.
    int takeBackInParts(const LocalReceipt& sale) {
        int count = 0;
        // Both this check and the quantities below read the returns anew in each round, since
        // every part taken changes what is left.
        while (!refundBlockReason(sale, returnsOf(sale))) {
            std::map<int, Thousandths> part;
            for (int place = 0; place < int(sale.totals.lines.size()); ++place) {
                const auto& line = sale.totals.lines[size_t(place)].line;
                const Thousandths left =
                    line.quantity - alreadyReturnedForLine(returnsOf(sale), place).quantity;
                // The step is fixed: one whole piece, or 333 thousandths of anything that can be
                // divided. A line of 1350 thus goes back as four times 333 and a last 18, which
                // makes five rounds.
                const qint64 step = line.product.unit == ItemUnit::piece ? 1000 : 333;
                if (left > Thousandths()) part[place] = std::min(left, Thousandths(step));
            }
            const QString refusal = refusalOf(request(sale, part));
            EXPECT_EQ(refusal, QString());
            // A refused part leaves the quantities as they were, so the loop would ask for the
            // same part forever. The limit of 20 stops a run in which the parts go through but the
            // sale never counts as returned.
            if (!refusal.isEmpty() || ++count > 20) break;
            send();
        }
        return count;
    }
    /// Of the sale, less what went back.
    Tugriks takenByServer(const LocalReceipt& sale) {
        // The server files payments under its own order id, which the till looks up by the id of
        // the sale. Payments of other sales in the same book are passed over, and a sale without
        // any gives zero.
        const QString order = syncedPaymentCapturesOf(till->database(), sale.id).orderId;
        Tugriks taken;
        for (const auto& [id, payment] : server.cafe().book.rows(u".payment"_s)) {
            if (shop::textOf(payment, "order_id") == order)
                taken += Tugriks(payment["amount"].get<qint64>() - payment["refunded"].get<qint64>());
        }
        return taken;
    }
    void sendAgain() {
        // Puts each refused operation back in the queue first and pushes once at the end.
        for (const RefusedOperation& refused : readRefusals(till->database()))
            till->sync().sendAgain({refused.record.operationId}, {});
        send();
    }
};

// Shares of discounts, split payments and a service charge are rounded in every part, and the
// parts must still add up to the exact amount due. Each case sells the same three goods and
// differs in payment, discount and mode.
TEST_F(Returns, OfEveryKindOfSaleAgreeToTheLastTugrik) {
    using Pay = std::function<std::vector<PaymentTender>(Tugriks due)>;
    const struct {
        const char* name;
        Pay pay;
        BasisPoints discount;
        SaleMode mode = SaleMode::registerSale;
    } cases[] = {
        {"cash", [&](Tugriks due) { return std::vector{tender(PaymentKind::cash, due)}; }, {}},
        {"at a table, cash and card",
         [&](Tugriks due) {
             // The second tender is worked out from the amount due after the discount, so the two
             // cover the sale exactly whatever the prices are.
             return std::vector{tender(PaymentKind::cash, Tugriks(3000)),
                                tender(PaymentKind::card, due - Tugriks(3000))};
         },
         BasisPoints(300), SaleMode::table},
        {"card twice",
         [&](Tugriks due) {
             return std::vector{tender(PaymentKind::card, Tugriks(1000)),
                                tender(PaymentKind::card, due - Tugriks(1000))};
         },
         BasisPoints(1500)},
        {"QPay and cash",
         [&](Tugriks due) {
             return std::vector{arrived(PaymentKind::qpay, Tugriks(7001)),
                                tender(PaymentKind::cash, due - Tugriks(7001))};
         },
         BasisPoints(700)},
    };
    // Holds for the whole test, yet only the table sale gets a charge line; the check after the
    // sale tests both sides of that.
    chargeForService();
    const Tugriks float_(50'000);
    // Kept outside the loop because the drawer's day runs on through the cases: its totals are
    // compared with the cash of the sales so far.
    Tugriks cashTaken;
    for (const auto& [name, pay, discount, mode] : cases) {
        SCOPED_TRACE(name);
        editOrder(order(), [&](SaleOrder& order) {
            order.discount = discount;
            order.source.mode = mode;
        });
        add(u"Кола 0.5 л", 3000);
        add(u"Алим", 1350);
        add(u"Ноосон оймс", 1000);
        const size_t receipts = receiptsInForce();
        const LocalReceipt sale = sell({.tenders = pay(price().due)});
        EXPECT_EQ(receiptsInForce(), receipts + 1);
        EXPECT_EQ(sale.totals.serviceChargeLine() != nullptr, mode == SaleMode::table);
        // Taken after the sale and before the first return, so that the later difference must
        // equal the whole quantity sold.
        const auto before = stockOf(sale);
        EXPECT_EQ(takeBackInParts(sale), 5);
        expectAllAccepted();

        Tugriks back, waiting;
        for (const SaleReturnRecord& record : returnsOf(sale)) {
            for (const RefundPayment& refund : record.refunds) {
                back += refund.amount;
                if (refund.status == RefundPaymentStatus::waiting) waiting += refund.amount;
            }
        }
        // The refunds of five parts, each rounded by itself, may not be one tugrik off.
        EXPECT_EQ(back, sale.totals.due);
        Tugriks byHand, refunded;
        for (const PaymentTender& payment : sale.payments)
            byHand += isQrPayment(payment.kind) ? payment.amount : Tugriks();
        // Money paid by QR is not refunded by the server; it waits for somebody to give it back.
        // In the case with 7001 by QR, exactly 7001 must be waiting.
        EXPECT_EQ(waiting, byHand);
        const QString order = syncedPaymentCapturesOf(till->database(), sale.id).orderId;
        for (const auto& [id, payment] : server.cafe().book.rows(u".payment"_s)) {
            if (shop::textOf(payment, "order_id") != order) continue;
            EXPECT_EQ(payment["refunded"], payment["amount"]);
            refunded += Tugriks(payment["refunded"].get<qint64>());
        }
        // The two ways of refunding may neither overlap nor leave a gap: with 7001 given back by
        // hand, the server must have refunded the amount due less 7001.
        EXPECT_EQ(refunded + byHand, sale.totals.due);
        for (const SaleLineTotals& line : sale.totals.lines) {
            const QString id = line.line.product.id;
            if (line.line.product.trackStock) EXPECT_EQ(stockOf(sale)[id] - before[id], line.line.quantity);
        }
        for (const PaymentTender& payment : sale.payments)
            cashTaken += payment.kind == PaymentKind::cash ? payment.amount : Tugriks();
        const DrawerDayClose day = till->drawer().closeOf({});
        EXPECT_EQ(day.totals.cashSales, cashTaken);
        EXPECT_EQ(day.totals.cashRefunds, cashTaken);
        // Sales and refunds in cash cancel each other out, which leaves the 50 000 that sell()
        // opened the day with.
        EXPECT_EQ(day.expected(), float_) << "what came in has left the drawer";
        EXPECT_EQ(receiptsInForce(), receipts);
        // Once the last part is back the tax receipt is gone, and the server's order must no
        // longer point to one.
        EXPECT_EQ(server.cafe().book.find(u".order"_s, order)->at("receipt_id"), Json());
    }
}

TEST_F(Returns, AreRefusedWithWhatCanBeDone) {
    add(u"Кола 0.5 л", 3000);
    const LocalReceipt sale = sell({.tenders = {tender(PaymentKind::cash, price().due)}});
    const QString cash = sale.payments[0].methodId;
    // Starts from a valid request for one of the three pieces and spoils one thing in it. Because
    // each case is refused, the sale is still whole for the next one; a return that went through
    // would give nullopt and fail the comparison.
    const auto changed = [&](const std::function<void(ReturnRequest&)>& change) {
        ReturnRequest wanted = request(sale, {{0, Thousandths(1000)}});
        change(wanted);
        const ReturnOutcome outcome = takeBack(wanted);
        return std::holds_alternative<ReturnRefusal>(outcome)
                   ? std::optional(std::get<ReturnRefusal>(outcome).problem)
                   : std::nullopt;
    };
    using enum RefundProblem;
    // Limits are tested right at the edge: 3001 is a thousandth more than was sold, place 1 lies
    // past the sale's one line, and a refund that is one tugrik short no longer matches the goods.
    // A quantity of zero counts as no line, and a reason of blanks as no reason.
    const struct {
        RefundProblem problem;
        std::function<void(ReturnRequest&)> change;
    } cases[] = {
        {pointsSpent, [](auto& wanted) { wanted.sale.pointsRedeemed = 1; }},
        {onLoan, [](auto& wanted) { wanted.sale.credit = Tugriks(1); }},
        {nothingLeft, [](auto& wanted) { wanted.sale.totals.lines.clear(); }},
        {noLines, [](auto& wanted) { wanted.quantities[0] = {}; }},
        {invalidQuantity, [](auto& wanted) { wanted.quantities[0] = Thousandths(3001); }},
        {invalidQuantity, [](auto& wanted) { wanted.quantities[0] = Thousandths(-1000); }},
        {invalidQuantity, [](auto& wanted) { wanted.quantities[1] = Thousandths(1000); }},
        {reasonRequired, [](auto& wanted) { wanted.reason = u"  "_s; }},
        {refundTooHigh, [](auto& wanted) { wanted.refunds[u"other"_s] = Tugriks(1); }},
        {refundsMismatch, [&](auto& wanted) { wanted.refunds[cash] -= Tugriks(1); }},
    };
    for (const auto& [problem, change] : cases)
        EXPECT_EQ(changed(change), problem) << returnProblemMessage(problem).toStdString();
    // A refusal must come before anything is stored, or the sale would be blocked by a return that
    // never began.
    EXPECT_TRUE(unfinished().empty());

    // Comes last, since nobody signs in again. Even the unspoiled request is then refused.
    till->lock();
    EXPECT_EQ(changed([](auto&) {}), personRequired);
}

TEST_F(Returns, LeaveADebtToTheMembersCard) {
    const QString member = server.cafe().book.rows(u".customer"_s).begin()->first;
    const auto debt = [&] { return till->members().credit().debtOf(member); };
    // The member may owe something already, so the debt is compared with this and not with zero.
    const Tugriks before = debt();
    editOrder(order(), [&](SaleOrder& order) { order.customerId = member; });
    add(u"Кола 0.5 л", 3000);
    const Tugriks due = price().due;
    const LocalReceipt sale =
        sell({.tenders = {tender(PaymentKind::cash, due - Tugriks(2000))}, .credit = Tugriks(2000)});
    EXPECT_EQ(refusalOf(request(sale, {{0, Thousandths(1000)}})),
              returnProblemMessage(RefundProblem::onLoan));
    // The refused return must leave the 2000 on loan untouched.
    EXPECT_EQ(debt(), before + Tugriks(2000));
}

TEST_F(Returns, WaitForTheServerToKnowTheSale) {
    till->drawer().openDay({});
    // Stopped before the sale, which is therefore carried out directly: sell() would wait for a
    // push that can't succeed.
    server.stop();
    add(u"Кола 0.5 л", 1000);
    const auto outcome = waitFor(till->host().carryOut(
        CompleteSaleCommand{{}, *order(), price(), {.tenders = {tender(PaymentKind::cash, price().due)}}}));
    const LocalReceipt sale = std::get<LocalReceipt>(outcome);
    EXPECT_EQ(refusalOf(request(sale, {{0, Thousandths(1000)}})),
              returnProblemMessage(RefundProblem::saleNotOnServer));
    // Comes back on the same port, so that the till finds it where it was.
    server.start(server.http().port());
    send();
    // From here on it works without the server, too.
    server.stop();
    EXPECT_EQ(refusalOf(request(sale, {{0, Thousandths(1000)}})), QString());
}

TEST_F(Returns, OfARefusedSaleFollowOnceItIsSentAgain) {
    // A refused sale blocks its return whether the refusal is still open or has been put aside,
    // and sending it again helps in both cases.
    for (const bool isGivenUp : {false, true}) {
        add(u"Кола 0.5 л", 1000);
        // The verdict is used up by the first push, so the sale goes through when it is sent
        // again.
        server.judge(u"order.create"_s, u"rejected"_s, u"sync.actor_inactive"_s);
        const LocalReceipt sale = sell({.tenders = {tender(PaymentKind::cash, price().due)}});
        if (isGivenUp) till->sync().putAside({sale.id});
        // Can be used twice, because the first attempt returns nothing and the refunds still fit.
        const ReturnRequest all = request(sale, {{0, Thousandths(1000)}});
        EXPECT_EQ(refusalOf(all), returnProblemMessage(RefundProblem::saleRefused));
        till->sync().sendAgain({sale.id}, {});
        send();
        EXPECT_EQ(refusalOf(all), QString());
        send();
        EXPECT_TRUE(readRefusals(till->database()).empty());
        const QString order = syncedPaymentCapturesOf(till->database(), sale.id).orderId;
        // The order stays completed on the server even though everything in it went back.
        EXPECT_EQ(server.cafe().book.find(u".order"_s, order)->at("state"), "completed");
    }
}

// What was refused can still be sent again, and the server must not take money that the customer has back.
TEST_F(Returns, OfPaymentsThatTheServerRefusedAreNeverTakenAgain) {
    for (const bool isSentAtOnce : {false, true}) {
        add(u"Кола 0.5 л", 3000);
        // The server takes the order but not its payment, so the sale can be returned while the
        // card money is still missing there.
        server.judge(u"payment.capture"_s, u"rejected"_s, u"payments.method_disabled"_s);
        const LocalReceipt sale = sell({.tenders = {tender(PaymentKind::card, price().due)}});
        const auto takenThere = [&] { return takenByServer(sale); };
        const Tugriks third(sale.totals.due.value / 3);
        EXPECT_EQ(refusalOf(request(sale, {{0, Thousandths(1000)}})), QString());
        if (isSentAtOnce) {
            sendAgain();
            // Sent again after one of three pieces went back, the payment may bring in only the
            // other two thirds.
            EXPECT_EQ(takenThere(), sale.totals.due - third);
        }
        EXPECT_EQ(refusalOf(request(sale, {{0, Thousandths(2000)}})), QString());
        sendAgain();
        // Without the push in between, the customer has everything back before the payment is sent
        // again, and nothing may be taken. With it, the two thirds taken must have been refunded.
        // Both ways end at zero.
        EXPECT_EQ(takenThere(), Tugriks());
        EXPECT_TRUE(readRefusals(till->database()).empty());
    }
}

TEST_F(Returns, OfAPaymentThatWasSentAgainMeanwhileGoBackThroughTheServer) {
    add(u"Кола 0.5 л", 3000);
    server.judge(u"payment.capture"_s, u"rejected"_s, u"payments.method_disabled"_s);
    const LocalReceipt sale = sell({.tenders = {tender(PaymentKind::card, price().due)}});
    // Stops the return halfway: it is recorded, but its money stays until the tax service's part
    // is settled.
    taxService.http().fail(u"/rest/receipt"_s, Fault::lostAnswer());
    const ReturnRequest third = request(sale, {{0, Thousandths(1000)}});
    EXPECT_NE(refusalOf(third), QString());
    sendAgain();
    // The unfinished return takes nothing off the payment yet, so the server gets the full amount.
    EXPECT_EQ(takenByServer(sale), sale.totals.due);
    const QString key = unansweredTry(sale, unfinished().at(0).record.id);
    // The replacement receipt has no answer, so a person's word has to settle it before the return
    // can go on.
    till->host().write(SettleFilingChange{{}, key, false});
    finishReturns();
    send();
    EXPECT_TRUE(unfinished().empty());
    // The return began while the payment was refused but ends after it was taken, so its third
    // must be refunded by the server, not just left out of the payment.
    EXPECT_EQ(takenByServer(sale), Tugriks(sale.totals.due.value * 2 / 3));
    EXPECT_TRUE(till->host().answer(WaitingPaymentsQuery{})->empty());
}

TEST_F(Returns, GiveNoMoneyWhileTheEReceiptCannotFollow) {
    add(u"Кола 0.5 л", 2000);
    const LocalReceipt sale = sell({.tenders = {tender(PaymentKind::cash, price().due)}});
    // Both requests are built up front and stay valid, because no attempt in this test completes a
    // return.
    const ReturnRequest half = request(sale, {{0, Thousandths(1000)}});
    const ReturnRequest all = request(sale, {{0, Thousandths(2000)}});

    // Refused for certain: nothing is left behind, and another return may be tried.
    taxService.http().fail(u"/rest/receipt"_s, Fault::answer({400, R"({"status":"ERROR","message":"no"})"}));
    EXPECT_TRUE(refusalOf(half).contains(u"бүртгэсэнгүй: no."));
    EXPECT_TRUE(unfinished().empty());

    // It may have been done: nobody begins anew, and the money stays.
    taxService.http().fail(u"/rest/receipt"_s, Fault::lostAnswer());
    EXPECT_TRUE(refusalOf(half).contains(u"хариу ирсэнгүй"));
    // A different quantity would be a second return beside the open one. The same request,
    // repeated below, is taken as the open one and gets its answer again.
    EXPECT_EQ(refusalOf(all), returnProblemMessage(RefundProblem::unfinishedReturn));
    EXPECT_TRUE(refusalOf(half).contains(u"хариу ирсэнгүй"));
    EXPECT_TRUE(returnsOf(sale).empty());
    EXPECT_EQ(unfinished().size(), 1u);
    // Giving up is barred while nobody knows whether the tax service carried the filing out;
    // otherwise the receipt and the goods could part ways.
    EXPECT_THROW(till->host().write(GiveReturnUpChange{{}, unfinished()[0].record.id}), Failure);
}

TEST_F(Returns, GoOnByWhatAPersonHasSeenAtTheTaxService) {
    // Returning 1000 of 2000 leaves goods on the receipt, so it is replaced; returning 2000 leaves
    // none, so it is deleted. Each is tried with a request that took effect unheard and with one
    // that never arrived.
    const struct {
        const char* name;
        qint64 quantity;
        Fault fault;
        /// What the service says when it is asked to delete once more.
        bool saysNotFound;
    } cases[] = {{"a replacement that stands there", 1000, Fault::lostAnswer(), false},
                 {"a replacement that doesn't", 1000, Fault::dropped(), false},
                 {"a deletion, asked for again", 2000, Fault::lostAnswer(), false},
                 {"a deletion that never came", 2000, Fault::dropped(), false},
                 {"a deletion that the service can't find any more", 2000, Fault::lostAnswer(), true}};
    for (const auto& [name, quantity, fault, saysNotFound] : cases) {
        SCOPED_TRACE(name);
        const size_t before = receiptsInForce();
        add(u"Кола 0.5 л", 2000);
        const LocalReceipt sale = sell({.tenders = {tender(PaymentKind::cash, price().due)}});
        // A lost deletion is asked for once more at once.
        taxService.http().fail(u"/rest/receipt"_s, fault, quantity == 2000 ? 2 : 1);
        const ReturnRequest wanted = request(sale, {{0, Thousandths(quantity)}});
        EXPECT_TRUE(refusalOf(wanted).contains(u"хариу ирсэнгүй"));
        if (saysNotFound) {
            taxService.http().fail(
                u"/rest/receipt"_s,
                Fault::answer({400, R"({"status":"ERROR","message":"Баримт олдсонгүй."})"}));
            // That the receipt can't be found is not taken as proof that it was deleted, so the
            // return keeps waiting for a person.
            EXPECT_TRUE(refusalOf(wanted).contains(u"хариу ирсэнгүй"));
        }
        // The other deletions need no person: finishing the return asks for them once more.
        if (saysNotFound || quantity == 1000) {
            for (const FiscalFiling& filing : till->fiscal().filings().unanswered()) {
                const bool isRegistered = isRegisteredThere(till->database(), filing, taxService);
                // The person must find just what the fault did: something registered after a lost
                // answer, nothing after a dropped request.
                EXPECT_EQ(isRegistered, fault.carriedOut);
                till->host().write(SettleFilingChange{{}, filing.key, isRegistered});
            }
        }
        // What is known to be deleted goes on by itself, whatever the service does now.
        if (saysNotFound)
            until([&] { return unfinished().empty(); });
        else
            finishReturns();
        EXPECT_TRUE(unfinished().empty());
        EXPECT_EQ(returnsOf(sale).size(), 1u);
        // Earlier cases leave receipts in force, hence the count from before. A part return adds
        // its replacement, a whole one adds nothing.
        EXPECT_EQ(receiptsInForce(), before + (quantity == 1000 ? 1 : 0));
        const auto filings = till->host().answer(FilingsOfSaleQuery{{}, sale.id});
        EXPECT_EQ(saleReceiptOf(filings).standing,
                  quantity == 1000 ? SaleReceipt::inForce : SaleReceipt::deleted);
        send();
        expectAllAccepted();
    }
}

TEST_F(Returns, ThatNobodyWantsAnyMoreDontFinishByThemselves) {
    add(u"Кола 0.5 л", 2000);
    const LocalReceipt sale = sell({.tenders = {tender(PaymentKind::cash, price().due)}});
    taxService.http().fail(u"/rest/receipt"_s, Fault::dropped());
    EXPECT_NE(refusalOf(request(sale, {{0, Thousandths(1000)}})), QString());
    const QString id = unfinished().at(0).record.id;
    // With the filing settled as not registered, the return could be finished or given up, and the
    // till must leave that choice to a person.
    till->host().write(SettleFilingChange{{}, unansweredTry(sale, id), false});
    till->lock();
    signIn();
    send();
    // Neither a new sign-in nor a push has finished it.
    ASSERT_EQ(unfinished().size(), 1u);
    till->host().write(GiveReturnUpChange{{}, id});
    EXPECT_TRUE(unfinished().empty());
    // The replacement never came about, so the receipt of the sale itself still stands and the
    // whole sale can be returned below.
    EXPECT_EQ(receiptsInForce(), 1u);
    EXPECT_EQ(refusalOf(request(sale, {{0, Thousandths(2000)}})), QString());
}

TEST_F(Returns, OfGoodsThatAreSoldNoMore) {
    add(u"Кола 0.5 л", 2000);
    const LocalReceipt sale = sell({.tenders = {tender(PaymentKind::cash, price().due)}});
    // With the product and the classification codes gone from the mirror, the replacement receipt
    // has to be made from what was kept with the sale.
    till->database().run("DELETE FROM mirror_products WHERE id = ?", sale.totals.lines[0].line.product.id);
    till->database().run("UPDATE mirror_product_categories SET classification_code = NULL");
    EXPECT_EQ(refusalOf(request(sale, {{0, Thousandths(1000)}})), QString());
    EXPECT_EQ(receiptsInForce(), 1u);
}

TEST_F(Returns, TellTheTaxServiceTheBarcodesOfWhatIsKept) {
    add(u"Кола 0.5 л", 2000);
    const LocalReceipt sale = sell({.tenders = {tender(PaymentKind::cash, price().due)}});
    // Reads the newest receipt at each call: first that of the sale, then its replacement.
    const auto itemOf = [&] { return taxService.receipts().back()["receipts"][0]["items"][0]["barCode"]; };
    const Json sold = itemOf();
    EXPECT_EQ(refusalOf(request(sale, {{0, Thousandths(1000)}})), QString());
    EXPECT_EQ(taxService.receipts().size(), 2u);
    EXPECT_EQ(itemOf(), sold);
}

TEST_F(Returns, OfAShopThatStoppedPayingVatAreWhole) {
    add(u"Кола 0.5 л", 2000);
    const LocalReceipt sale = sell({.tenders = {tender(PaymentKind::cash, price().due)}});
    for (auto& merchant : taxService.merchants)
        merchant.vatPayer = false;
    // A part return needs a new receipt, which can't be issued like the old one after the change.
    // The text asks for all goods back, since that takes a deletion and no new receipt.
    EXPECT_TRUE(refusalOf(request(sale, {{0, Thousandths(1000)}})).contains(u"бүх барааг буцааж"));
    EXPECT_EQ(refusalOf(request(sale, {{0, Thousandths(2000)}})), QString());
    EXPECT_EQ(receiptsInForce(), 0u);
}

TEST_F(Returns, AreDoubtedAfterAStartOnlyWhereNothingWasSoldSince) {
    ManualClock clock(now());
    add(u"Кола 0.5 л", 2000);
    const LocalReceipt sale = sell({.tenders = {tender(PaymentKind::cash, price().due)}});
    EXPECT_EQ(refusalOf(request(sale, {{0, Thousandths(1000)}})), QString());
    openTill();
    // After a start the last return is shown as doubtful, because nothing was sold after it.
    EXPECT_EQ(till->host().answer(ResumedReturnsState{})->size(), 1u);
    signIn();
    // Makes the next sale clearly later than the return, so that it clears the doubt.
    clock.advance(1min);
    add(u"Кола 0.5 л", 1000);
    sell({.tenders = {tender(PaymentKind::cash, price().due)}});
    openTill();
    EXPECT_TRUE(till->host().answer(ResumedReturnsState{})->empty());
    signIn();
    // By the clock this return now lies before the second sale, although it was made after it.
    // Comparing times alone would hide it.
    clock.set(now() - 5min);
    EXPECT_EQ(refusalOf(request(sale, {{0, Thousandths(1000)}})), QString());
    openTill();
    EXPECT_FALSE(till->host().answer(ResumedReturnsState{})->empty()) << "the clock was set back";
}

TEST_F(Returns, TakeTheirShareOfTheServiceChargeAlong) {
    chargeForService();
    editOrder(order(), [](SaleOrder& order) { order.source.mode = SaleMode::table; });
    add(u"Кола 0.5 л", 2000);
    const LocalReceipt sale = sell({.tenders = {tender(PaymentKind::cash, price().due)}});
    std::map<int, Thousandths> half{{0, Thousandths(1000)}};
    // The right side is evaluated before half[1] comes into being, so the share is worked out from
    // the goods alone. Half of the goods, 1000 of 2000, gives 500 of the charge line's 1000.
    half[1] = serviceChargeBack(sale, returnsOf(sale), half);
    EXPECT_EQ(half[1], Thousandths(500));
    EXPECT_EQ(refusalOf(request(sale, half)), QString());
    EXPECT_EQ(returnsOf(sale)[0].amount().value * 2, sale.totals.due.value);
    // The second half gets what the first left over, so the two shares make up the whole charge.
    EXPECT_EQ(serviceChargeBack(sale, returnsOf(sale), {{0, Thousandths(1000)}}), Thousandths(500));
    send();
    expectAllAccepted();
}

TEST_F(Returns, LeaveWhatWasFreeToTheCustomer) {
    add(u"Кола 0.5 л", 2000);
    add(u"Багет", 1000);
    // The price is set to zero on the order itself, so the line is sold but nothing is payable for
    // it.
    editOrder(order(), [](SaleOrder& order) { order.lines[1].product.price = {}; });
    const LocalReceipt sale = sell({.tenders = {tender(PaymentKind::cash, price().due)}});
    ASSERT_EQ(sale.totals.lines[1].payable, Tugriks());
    EXPECT_EQ(refusalOf(request(sale, {{0, Thousandths(2000)}})), QString());
    // The bread stays with the customer, but no paid goods are left for a receipt to cover, so it
    // is deleted and not replaced.
    EXPECT_EQ(receiptsInForce(), 0u);
}

TEST_F(Returns, OfAnOrganisationsReceiptLeaveAPartOfIt) {
    add(u"Кола 0.5 л", 2000);
    const ReceiptBuyer buyer{QString::fromLatin1(sample::taxpayers()[1].code), u"Байгууллага"_s, {}, true};
    const LocalReceipt sale = sell({.tenders = {tender(PaymentKind::cash, price().due)}, .buyer = buyer});
    // An organisation's receipt can be replaced by a smaller one, but the till can't delete it, so
    // a return that would empty it is sent to the tax office.
    EXPECT_TRUE(refusalOf(request(sale, {{0, Thousandths(2000)}})).contains(u"татварын албанд"));
    EXPECT_EQ(refusalOf(request(sale, {{0, Thousandths(1000)}})), QString());
    EXPECT_EQ(taxService.receipts().back()["type"], "B2B_RECEIPT");
    // The same quantity as before is refused now, as it is the last piece and would leave the
    // receipt empty.
    EXPECT_TRUE(refusalOf(request(sale, {{0, Thousandths(1000)}})).contains(u"татварын албанд"));
    EXPECT_EQ(receiptsInForce(), 1u);

    // The tax office has done it, and somebody tells the till.
    till->host().write(NoteAnnulledReceiptChange{{}, sale.id});
    // With the receipt noted as annulled there is nothing left to delete, and the last piece can
    // go back.
    EXPECT_EQ(refusalOf(request(sale, {{0, Thousandths(1000)}})), QString());
    send();
    expectAllAccepted();
}

}  // namespace
}  // namespace zeq

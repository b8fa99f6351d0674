/*
 * Sales run here through the till's real fiscal and sync modules, against a tax service and a shop
 * server that the test can stop or disturb. paid() and sell() put the current order through
 * checkout, and the results are compared in three places: the till's filings, the service's
 * receipts and the sale history. Much turns on one rule: a request that may have reached the
 * service leaves its filing unknown, and that has to be settled before the till goes on filing as
 * usual. Time is moved by hand where the till's patience is tested.
 */
#include "app/checkout/checkout_texts.h"
#include "app/checkout/sale_history.h"
#include "app/database/database.h"
#include "app/fiscal/filings.h"
#include "app/fiscal/fiscal_module.h"
#include "app/sample/reference_data.h"
#include "app/sync/sync.h"
#include "tests/checkout/joined_till.h"

namespace zeq {
namespace {

using shop::Fault;

class FiledSale : public JoinedTill {
  protected:
    // Copies the order and prices it as it stands now, with cash for exactly the amount due.
    // Whatever is to be sold must be added before this is called.
    CompleteSaleCommand paid() {
        const SaleTotals totals = priceOrder(*order(), priceRules(till->host()));
        return {{}, *order(), totals, {.tenders = {tender(PaymentKind::cash, totals.due)}}};
    }
    /// What the cashier reads; empty: sold.
    QString sell() {
        const auto outcome = waitFor(till->host().carryOut(paid()));
        const auto* refusal = std::get_if<SaleRefusal>(&outcome);
        return refusal ? refusal->text : QString();
    }
    int sold() { return SaleHistory(till->database()).count(); }
    // Counts since the last forgetRequests(), refused and unanswered requests included.
    size_t timesAsked() { return taxService.http().requestsTo(u"/rest/receipt"_s).size(); }
    FiscalFiling lastFiling() {
        // The newest row names the sale. The first of that sale's filings is its latest, so a
        // correction comes before the receipt that it corrects.
        const auto key =
            till->database().value<QString>("SELECT sale_id FROM fiscal_filings ORDER BY rowid DESC LIMIT 1");
        return till->fiscal().filings().ofSale(key.value_or(QString())).at(0);
    }
    auto timesFiled() { return till->database().value<qint64>("SELECT COUNT(*) FROM fiscal_filings"); }
};

TEST_F(FiledSale, IsRegisteredOnceAndKeptWithItsReceipt) {
    add(u"Сүүтэй цай", 3000);
    EXPECT_EQ(sell(), QString());
    ASSERT_EQ(taxService.receipts().size(), 1u);
    const FiscalFiling filing = lastFiling();
    EXPECT_EQ(filing.state, FilingState::accepted);
    EXPECT_EQ(filing.receiptId, QString::fromStdString(taxService.receipts()[0]["id"]));
    const auto& shown = *till->host().answer(LastFiledSaleQuery{});
    ASSERT_TRUE(shown);
    EXPECT_EQ(shown->receiptId, filing.receiptId);
    // A push is started again in each round until the outbox has nothing pending, so the order is
    // on the server before it is looked for.
    until([&] {
        till->sync().push().start();
        return till->sync().summary()->pending == 0;
    });
    const auto& orders = server.cafe().book.rows(u".order"_s);
    ASSERT_EQ(orders.size(), 1u);
    // The server must know the order by the same receipt id that the service gave out.
    EXPECT_EQ(orders.begin()->second["receipt_id"], filing.receiptId.toStdString());
}

TEST_F(FiledSale, SurvivesWhateverTheServiceDoes) {
    const QByteArray noId = R"({"status":"SUCCESS","date":"2026-03-02 04:30:05","qrData":"1"})";
    // This answer is complete and has an id, but its suffix belongs to another bill, so it proves
    // nothing about this one.
    const QByteArray otherBill = R"({"status":"SUCCESS","date":"2026-03-02 04:30:05","qrData":"1","id":")" +
                                 QByteArray(33, '1') + R"(","billIdSuffix":"999999"})";
    // registered is how many receipts the service really has afterwards. The till can't see that:
    // an answer that was lost and a connection closed after reading both end as unknown, with 1
    // and 0 receipts.
    struct {
        const char* name;
        Fault fault;
        FilingState state;
        size_t registered;
        QString says;
    } const cases[] = {
        {"refused", Fault::answer({400, R"({"status":"ERROR","message":"no"})"}), FilingState::refused, 0,
         u"бүртгэсэнгүй: no."_s},
        {"closed after reading", Fault::dropped(), FilingState::unknown, 0, u"хариу ирсэнгүй"_s},
        {"answer lost", Fault::lostAnswer(), FilingState::unknown, 1, u"хариу ирсэнгүй"_s},
        {"too slow", Fault::late(10s), FilingState::unknown, 1, u"хариу ирсэнгүй"_s},
        {"answer cut short", Fault::cutAfter(150), FilingState::unknown, 1, u"хариу ирсэнгүй"_s},
        {"another bill's answer", Fault::answer({200, otherBill}), FilingState::unknown, 0,
         u"хариу ирсэнгүй"_s},
        {"answer without an id", Fault::answer({200, noId}), FilingState::unknown, 0, u"хариу ирсэнгүй"_s},
    };
    // Added once for all cases, because a sale that fails leaves its order on the till.
    add(u"Сүүтэй цай", 1000);
    for (const auto& [name, fault, state, registered, says] : cases) {
        SCOPED_TRACE(name);
        // Lets each case expect exactly one request.
        taxService.http().forgetRequests();
        const size_t before = taxService.receipts().size();
        taxService.http().fail(u"/rest/receipt"_s, fault);
        EXPECT_TRUE(sell().contains(says));
        EXPECT_EQ(timesAsked(), 1u);
        EXPECT_EQ(taxService.receipts().size(), before + registered);
        EXPECT_EQ(lastFiling().state, state);
        EXPECT_EQ(sold(), 0);
        EXPECT_EQ(order()->lines.size(), 1u);
        // A refusal is a definite answer, so nothing has to be settled and the next sale may be
        // filed at once.
        if (state != FilingState::unknown) continue;
        // It may stand there: nothing more is filed before somebody has looked.
        EXPECT_TRUE(sell().contains(u"1 баримтын хариу ирээгүй"_s));
        EXPECT_EQ(timesAsked(), 1u);
        // Does what a person would do after looking it up: the filing is settled by whether the
        // receipt is really there. Without this the next case would be stopped before it asks.
        till->fiscal().filings().settleSeen(lastFiling().key, registered > 0, now());
    }
    // Nothing can have arrived at a service that isn't running. So no filing is left behind, and
    // the next attempt isn't held up.
    taxService.stop();
    const auto filings = timesFiled();
    EXPECT_TRUE(sell().contains(u"ажиллахгүй байна"_s));
    EXPECT_EQ(timesFiled(), filings);
    // The same port again, because the till keeps asking at the address it knows.
    taxService.start(taxService.http().port());
    EXPECT_EQ(sell(), QString());
    EXPECT_EQ(sold(), 1);
}

TEST_F(FiledSale, ACorrectionThatCantBeKeptHasToBeLookedAt) {
    add(u"Сүүтэй цай", 1000);
    ASSERT_EQ(sell(), QString());
    const LocalReceipt sale = SaleHistory(till->database()).page({.length = 1}).at(0);
    // The sale is already stored, so this hits only the correction: its receipt is granted, but
    // the record of it can't be queued.
    till->database().run(
        "CREATE TRIGGER full BEFORE INSERT ON outbox_records BEGIN SELECT RAISE(ABORT, 'full'); END");
    const auto outcome = waitFor(till->host().carryOut(CorrectReceiptCommand{
        {}, CorrectionKind::organisation, sale, ReceiptBuyer{u"37900846788"_s, u"ХХК"_s, {}, true}}));
    ASSERT_TRUE(std::holds_alternative<Refusal>(outcome));
    EXPECT_TRUE(std::get<Refusal>(outcome).text.contains(u"хаягаар шалгана уу"_s));
    const FiscalFiling correction = till->fiscal().filings().ofSale(sale.id).at(0);
    // The service did answer, and the id is known, but the filing counts as unknown so that
    // somebody looks at it.
    EXPECT_EQ(correction.state, FilingState::unknown);
    EXPECT_EQ(correction.receiptId, QString::fromStdString(taxService.receipts().at(1)["id"]));
}

// Nobody could tell from the service's page yet.
TEST_F(FiledSale, AReceiptThatComesAfterAllIsAnnulled) {
    // The lost receipt is either left alone until its answer comes, or first settled by a person
    // as not being there.
    for (const bool isAsked : {false, true}) {
        order().set({});
        add(u"Сүүтэй цай", 1000);
        taxService.http().forgetRequests();
        // The answer takes six seconds and the till gives up after five, so the receipt arrives
        // when its sale has already been refused.
        taxService.http().fail(u"/rest/receipt"_s, Fault::late(6s));
        ManualClock clock(now());
        Started sale(till->host().carryOut(paid()));
        // The request must have reached the service before the clock moves; otherwise the time
        // would run out on a request never made.
        until([&] { return timesAsked() == 1; });
        clock.advance(5s);
        EXPECT_TRUE(std::holds_alternative<SaleRefusal>(waitFor(sale.answer())));
        const FiscalFiling lost = lastFiling();
        EXPECT_EQ(lost.state, FilingState::unknown);
        if (isAsked) {
            // Saying that it isn't there frees the till, so the next sale is filed while the first
            // answer is still on its way.
            till->host().write(SettleFilingChange{{}, lost.key, false});
            EXPECT_EQ(sell(), QString());
        }
        // The sixth second brings the late answer, and the till has to annul a receipt that has no
        // sale.
        clock.advance(1s);
        const auto isInactive = [&](const Json& receipt) { return receipt.value("inactive", false); };
        // Receipts add up over both rounds: one is annulled in the first and a second one in the
        // next.
        until([&] { return std::ranges::count_if(taxService.receipts(), isInactive) == (isAsked ? 2 : 1); });
        until([&] { return till->fiscal().filings().unanswered().empty(); });
        if (!isAsked) EXPECT_EQ(sell(), QString());
        // Each round makes two receipts, the lost one and that of the sale which followed: 2, then
        // 4.
        EXPECT_EQ(taxService.receipts().size(), isAsked ? 4u : 2u);
        EXPECT_TRUE(*till->host().answer(LastFiledSaleQuery{})) << "the next customer's paper has its code";
    }
    EXPECT_EQ(sold(), 2);
}

// The service deletes no receipt of an organisation.
TEST_F(FiledSale, AnOrganisationsReceiptWithoutItsSaleGivesWayToTheNext) {
    // A receipt without the field counts as being in force.
    const auto inForce = [this] {
        return std::ranges::count_if(taxService.receipts(),
                                     [](const Json& receipt) { return !receipt.value("inactive", false); });
    };
    const auto forOrganisation = [this] {
        CompleteSaleCommand sale = paid();
        sale.payment.buyer =
            ReceiptBuyer{QString::fromLatin1(sample::taxpayers()[1].code), u"Байгууллага"_s, {}, true};
        return sale;
    };
    // The trigger sits on the sales and not on the filings, so the receipt is granted and then its
    // sale can't be stored. It is dropped again so that later sales succeed.
    const auto sellInVain = [&] {
        till->database().run(
            "CREATE TRIGGER full BEFORE INSERT ON local_sales BEGIN SELECT RAISE(ABORT, 'full'); END");
        EXPECT_TRUE(std::holds_alternative<SaleRefusal>(waitFor(till->host().carryOut(forOrganisation()))));
        till->database().run("DROP TRIGGER full");
    };
    // Three ways to get a receipt without a sale: the answer comes late, it comes late after
    // somebody has already confirmed the receipt, or the sale can't be stored.
    enum { late, lateAndSeen, unkept };
    for (const int what : {late, lateAndSeen, unkept}) {
        SCOPED_TRACE(what);
        const auto before = inForce();
        const int soldBefore = sold();
        order().set({});
        add(u"Сүүтэй цай", 1000);
        // Kept because the same order has to be sold again after another customer's has gone
        // through.
        const SaleOrder wanted = *order();
        taxService.http().forgetRequests();
        if (what != unkept) {
            taxService.http().fail(u"/rest/receipt"_s, Fault::late(6s));
            ManualClock clock(now());
            Started sale(till->host().carryOut(forOrganisation()));
            until([&] { return timesAsked() == 1; });
            clock.advance(5s);
            EXPECT_TRUE(std::holds_alternative<SaleRefusal>(waitFor(sale.answer())));
            // Its number is known a moment later.
            if (what == lateAndSeen) till->host().write(SettleFilingChange{{}, lastFiling().key, true});
            clock.advance(1s);
            // The late answer brings the id, which the till needs to let another receipt take this
            // one's place.
            until([&] { return !lastFiling().receiptId.isEmpty(); });
        } else {
            sellInVain();
        }
        // Unlike a private buyer's receipt it isn't annulled, so one more is in force although
        // nothing was sold.
        EXPECT_EQ(inForce(), before + 1);

        // Others needn't wait for it.
        order().set({});
        add(u"Багет", 1000);
        EXPECT_EQ(sell(), QString());
        order().set(wanted);
        EXPECT_TRUE(std::holds_alternative<LocalReceipt>(waitFor(till->host().carryOut(forOrganisation()))));
        EXPECT_EQ(sold(), soldBefore + 2);
        // Two sales, two more receipts. The stray one was the first of them, the bread added the
        // second, and the repeated sale replaced the stray one instead of adding a third.
        EXPECT_EQ(inForce(), before + 2);
        EXPECT_TRUE(till->fiscal().filings().unanswered().empty());
        // The replacement is made by posting again; nothing is ever sent to delete a receipt.
        for (const shop::HttpRequest& request : taxService.http().requestsTo(u"/rest/receipt"_s))
            EXPECT_EQ(request.method, u"POST");
    }

    // The tax office has annulled it meanwhile, and the service takes nothing in its place.
    add(u"Сүүтэй цай", 1000);
    sellInVain();
    // The service turns down the replacement. The sale must still succeed, and the stray receipt
    // stays on the list of those to be looked at.
    taxService.http().fail(u"/rest/receipt"_s, Fault::answer({400, R"({"status":"ERROR","message":"no"})"}));
    EXPECT_TRUE(std::holds_alternative<LocalReceipt>(waitFor(till->host().carryOut(forOrganisation()))));
    EXPECT_EQ(till->fiscal().filings().unanswered().size(), 1u) << "somebody has to tell the tax office";
}

TEST_F(FiledSale, ADatabaseThatCantBeWrittenToLeavesTheTillReadyForTheNextTry) {
    add(u"Сүүтэй цай", 1000);
    // Without this table the till can't note what is being paid. It must find that out before
    // asking for a receipt, hence the 0 requests.
    till->database().run("ALTER TABLE local_parked_orders RENAME TO held_by_another_program");
    EXPECT_NE(sell(), QString());
    // Were the order still marked as being paid, the next attempt would be turned away.
    EXPECT_FALSE(till->host().answer(LastSaleState{})->isBeingPaid());
    EXPECT_EQ(timesAsked(), 0u);
    till->database().run("ALTER TABLE held_by_another_program RENAME TO local_parked_orders");
    EXPECT_EQ(sell(), QString());
    EXPECT_EQ(sold(), 1);
}

TEST_F(FiledSale, AGiftIsKeptWithoutAReceipt) {
    add(u"Сүүтэй цай", 1000);
    CompleteSaleCommand gift = paid();
    // The payable amount has to be copied before the next line clears it: 1000 becomes the
    // discount, and 0 is left to pay.
    gift.totals.lines[0].discount = gift.totals.discountTotal = gift.totals.lines[0].payable;
    gift.totals.lines[0].payable = gift.totals.due = {};
    gift.payment.tenders.clear();
    const auto outcome = waitFor(till->host().carryOut(std::move(gift)));
    const auto* refusal = std::get_if<SaleRefusal>(&outcome);
    EXPECT_EQ(refusal ? refusal->text : QString(), QString());
    EXPECT_EQ(sold(), 1);
    // With nothing paid there is nothing to file, so the service isn't asked at all.
    EXPECT_EQ(timesAsked(), 0u);
}

TEST_F(FiledSale, ATillThatDiedWhileItWaitedKnowsThatItAsked) {
    add(u"Сүүтэй цай", 1000);
    taxService.http().fail(u"/rest/receipt"_s, Fault::late(10s));
    Flows flows;
    // The lambda captures nothing. What it needs is passed as parameters, which live in the
    // coroutine's frame after the call has returned.
    const auto sale = [](Host* host, CompleteSaleCommand command) -> Task<> {
        co_await host->carryOut(std::move(command));
    };
    flows.start(sale(&till->host(), paid()));
    until([&] { return timesAsked() == 1; });
    // Ends the flow in the middle of the request, and opening the till anew then stands for a
    // restart.
    flows.endAll();
    // Copied now, since opening the till replaces the order that order() refers to.
    const SaleOrder paidOrder = *order();
    openTill();
    EXPECT_EQ(lastFiling().state, FilingState::unknown);
    EXPECT_EQ(sold(), 0);
    // What was being sold is there again, and what was paid for it is named until somebody has read it.
    EXPECT_EQ(order()->lines, paidOrder.lines);
    ASSERT_TRUE(*till->host().answer(InterruptedPaymentState{}));
    EXPECT_EQ((*till->host().answer(InterruptedPaymentState{}))->payments.size(), 1U);
    // Clearing the state means that somebody has read it, and the second restart shows that this
    // is remembered.
    till->host().answer(InterruptedPaymentState{}).set(std::nullopt);
    openTill();
    EXPECT_FALSE(*till->host().answer(InterruptedPaymentState{}));
    // Having read about the money doesn't settle the filing: whether the receipt exists is still
    // an open question.
    EXPECT_EQ(unansweredSales(till->fiscal().filings().unanswered()), 1);
}

TEST_F(FiledSale, MoneyIsNoLongerNamedOnceItsSaleIsKept) {
    add(u"Сүүтэй цай", 1000);
    // Pretends that an earlier payment was interrupted. Once a sale is kept the notice must go, or
    // the cashier would be told of money that has been accounted for.
    till->host().answer(InterruptedPaymentState{}).set(LocalReceipt());
    waitFor(till->host().carryOut(paid()));
    EXPECT_EQ(sold(), 1);
    EXPECT_FALSE(*till->host().answer(InterruptedPaymentState{}));
    EXPECT_EQ(till->host().answer(OrderMoneyQuery{}), OrderMoney::none);
}

TEST_F(FiledSale, TheServicePassesOnWhatItKeepsAndTellsHowItStands) {
    // The same object is asked before and after the service stops, so its health has to change by
    // itself.
    ServiceStatus& status = till->host().answer(FiscalServiceStatusQuery{});
    EXPECT_EQ(waitFor(status.sendDataNow()).outcome, ServiceStatus::Sending::sent);
    ASSERT_TRUE(*status.health());
    // No block means that the service is able to issue receipts.
    EXPECT_EQ((*status.health())->block, std::nullopt);
    EXPECT_EQ((*status.health())->merchantTin, taxService.merchants.at(0).tin);
    taxService.stop();
    const auto failed = waitFor(status.sendDataNow());
    EXPECT_EQ(failed.outcome, ServiceStatus::Sending::failed);
    EXPECT_EQ(failed.text, eReceiptNotRunningText());
    EXPECT_EQ((*status.health())->block, FiscalServiceBlock::notRunning);
}

TEST_F(FiledSale, KnowsBuyersAndDistrictsFromTheServer) {
    FiscalReferenceData& lists = till->host().answer(FiscalReferenceDataQuery{});
    EXPECT_FALSE(waitFor(lists.districts()).empty());
    const auto known = sample::taxpayers()[1];
    // The name comes from the same sample list that the server answers from.
    EXPECT_EQ(waitFor(lists.lookupTaxpayer(QString::fromLatin1(known.code))),
              (TaxpayerLookupResult{TaxpayerLookupStatus::found, QString::fromUtf8(known.name)}));
    EXPECT_EQ(waitFor(lists.lookupTaxpayer(u"7654321"_s)).status, TaxpayerLookupStatus::notFound);
    server.stop();
    // The districts were fetched while the server was running, and that list still serves once it
    // is gone.
    EXPECT_FALSE(waitFor(lists.districts()).empty());
    // The same number was notFound a moment ago. Without a server the till can't know, and must
    // not claim that the taxpayer doesn't exist.
    EXPECT_EQ(waitFor(lists.lookupTaxpayer(u"7654321"_s)).status, TaxpayerLookupStatus::unavailable);
    // An empty list would look like a search without matches, so this failure is thrown.
    EXPECT_THROW(waitFor(lists.searchClassifications(u"цай"_s)), ReferenceDataUnavailable);
}

}  // namespace
}  // namespace zeq

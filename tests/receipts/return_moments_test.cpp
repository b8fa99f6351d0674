/*
 * Interrupts returns and e-receipt corrections at awkward moments, then checks that the sale is
 * left with the receipt its remaining goods call for. Faults of the tax service, SQLite triggers
 * that abort an insert, closed days and moved clocks do the interrupting. A return is on record as
 * unfinished while its e-receipt is being dealt with; it ends when the same ReturnRequest is
 * confirmed again, when the till resumes it, or when it is given up. A fresh request() is another
 * return, even with the same quantities. Where nobody knows whether a receipt was registered, that
 * try has to be settled before the return can be given up.
 */
#include <QRandomGenerator>

#include "app/fiscal/sale_receipt_state.h"
#include "app/sample/reference_data.h"
#include "app/sync/refusals.h"
#include "tests/receipts/returning_till.h"
#include "tests/support/tax_desk.h"

namespace zeq {
namespace {

using shop::Fault;

/// What happens to a return between its first press and its money.
class ReturnMoments : public ReturningTill {
  protected:
    LocalReceipt soldForCash(qint64 quantity, std::optional<ReceiptBuyer> buyer = {}) {
        add(u"Кола 0.5 л", quantity);
        return sell({.tenders = {tender(PaymentKind::cash, price().due)}, .buyer = std::move(buyer)});
    }
    // `place` is an index into the sample taxpayers and has to lie within them. Two different
    // places give two taxpayer numbers, so going from 1 to 2 is a real change of buyer.
    static ReceiptBuyer organisation(size_t place) {
        return {QString::fromLatin1(sample::taxpayers()[place].code), u"Байгууллага"_s, {}, true};
    }
    std::vector<FiscalFiling> filingsOf(const LocalReceipt& sale) {
        return till->host().answer(FilingsOfSaleQuery{{}, sale.id});
    }
    /// Somebody looks at the service's page, and annuls what stands there without its sale.
    void lookThere() {
        for (const FiscalFiling& filing : till->fiscal().filings().unanswered()) {
            // Nobody but the tax office annuls it, and its number is known: the next one takes its place.
            if (isLeftThere(filing)) continue;
            // The test's tax service is asked directly, and its answer settles the try either way.
            // After a no, the return or correction it belonged to may be tried again.
            const bool isThere = isRegisteredThere(till->database(), filing, taxService);
            till->host().write(SettleFilingChange{{}, filing.key, isThere});
        }
    }
    /// The service answers a second after the till has stopped waiting, once the clock is moved on by it.
    template <class Command>
    auto givenUpWaiting(ManualClock& clock, Command command) {
        // Requests of earlier steps are forgotten, so that the count of 1 below can only be this
        // command's own.
        taxService.http().forgetRequests();
        taxService.http().fail(u"/rest/receipt"_s, shop::Fault::late(6s));
        Started asked(till->host().carryOut(std::move(command)));
        // The clock may move only once the request is out. The till stops waiting at 5 s and the
        // answer is due at 6 s, so a caller lets it in by advancing one more second.
        until([&] { return taxService.http().requestsTo(u"/rest/receipt"_s).size() == 1; });
        clock.advance(5s);
        return waitFor(asked.answer());
    }
    // Gives the text of the refusal, or an empty string if the correction went through, just as
    // refusalOf() does for returns.
    QString correct(CorrectionKind kind, const LocalReceipt& sale, std::optional<ReceiptBuyer> buyer) {
        const auto outcome =
            waitFor(till->host().carryOut(CorrectReceiptCommand{{}, kind, sale, std::move(buyer)}));
        const auto* refusal = std::get_if<Refusal>(&outcome);
        return refusal ? refusal->text : QString();
    }
};

TEST_F(ReturnMoments, AnAnnulledReplacementWaitsForWhoeverMadeTheReturn) {
    const LocalReceipt sale = soldForCash(3000);
    const ReturnRequest one = request(sale, {{0, Thousandths(1000)}});
    // The service registers the replacement and only its answer is lost, so the till can't tell
    // whether it exists.
    taxService.http().fail(u"/rest/receipt"_s, Fault::lostAnswer());
    EXPECT_NE(refusalOf(one), QString());
    lookThere();
    // The window is still open: confirmed once more, it is the same return.
    EXPECT_EQ(refusalOf(one), QString());
    EXPECT_EQ(returnsOf(sale).size(), 1u);

    // Here the customer takes his goods home again.
    taxService.http().fail(u"/rest/receipt"_s, Fault::lostAnswer());
    EXPECT_NE(refusalOf(request(sale, {{0, Thousandths(1000)}})), QString());
    lookThere();
    // With another sign-in the window that held the request is gone. The return isn't completed
    // behind anybody's back: it stays unfinished until someone decides.
    till->lock();
    signIn();
    send();
    ASSERT_EQ(unfinished().size(), 1u);
    till->host().write(GiveReturnUpChange{{}, unfinished()[0].record.id});
    EXPECT_EQ(returnsOf(sale).size(), 1u);
    // The replacement was annulled at the service and giving the return up doesn't file another,
    // so the sale has no receipt until it is sent again.
    EXPECT_EQ(receiptsInForce(), 0u);
    EXPECT_EQ(correct(CorrectionKind::resend, sale, {}), QString());
    EXPECT_EQ(receiptsInForce(), 1u);
    // 1000 came back before and 2000 come back now, which is the whole 3000, so no receipt may
    // remain.
    EXPECT_EQ(refusalOf(request(sale, {{0, Thousandths(2000)}})), QString());
    EXPECT_EQ(receiptsInForce(), 0u);
    send();
    expectAllAccepted();
}

/// The money is with the customer and the goods lie on the shelf, whatever the server says.
TEST_F(ReturnMoments, ARefusedOneArrivesOnceSomebodyWhoMayDoItSendsItAgain) {
    const LocalReceipt sale = soldForCash(3000);
    // The server's refusal shows only when the outbox is sent. The return itself is already
    // complete on the till and is not undone.
    server.judge(u"api.call"_s, u"rejected"_s, u"authz.permission_denied"_s);
    EXPECT_EQ(refusalOf(request(sale, {{0, Thousandths(1000)}})), QString());
    send();
    const auto refused = readRefusals(till->database());
    ASSERT_EQ(refused.size(), 1u);
    ASSERT_TRUE(canSendAgain(refused[0].record));
    // The record goes out again under the same operation id, but in the name of the owner.
    till->sync().sendAgain({refused[0].record.operationId}, shop::sampleId(u"staff-owner"_s));
    send();
    EXPECT_EQ(till->database().value<qint64>("SELECT COUNT(*) FROM outbox_records WHERE state <> 'accepted'"),
              0);
}

TEST_F(ReturnMoments, WhatEndedMeanwhileIsntTakenBackTwice) {
    const LocalReceipt sale = soldForCash(3000);
    const ReturnRequest one = request(sale, {{0, Thousandths(1000)}});
    // RAISE(ABORT) fails the insert, so the return can't be booked although its e-receipt was
    // already replaced.
    till->database().run(
        "CREATE TRIGGER full BEFORE INSERT ON outbox_records BEGIN SELECT RAISE(ABORT, 'full'); END");
    EXPECT_NE(refusalOf(one), QString());
    till->database().run("DROP TRIGGER full");
    // Its e-receipt has changed: it ends by itself, and the window with its quantities is still open.
    till->host().publish(FilingSettledEvent{});
    until([&] { return unfinished().empty(); });
    // The same request is now out of date. It gets a refusal instead of a second return, and one
    // return and one receipt are left.
    EXPECT_EQ(refusalOf(one), returnProblemMessage(RefundProblem::changedMeanwhile));
    EXPECT_EQ(returnsOf(sale).size(), 1u);
    EXPECT_EQ(receiptsInForce(), 1u);
    send();
    expectAllAccepted();
}

TEST_F(ReturnMoments, ACorrectionWaitsForAReturnThatIsntBookedYet) {
    const LocalReceipt sale = soldForCash(3000);
    // The condition lets the return be recorded as begun and stops just its last step, so it stays
    // unfinished.
    till->database().run(
        "CREATE TRIGGER full BEFORE INSERT ON local_sale_returns WHEN NEW.stage = 'done' "
        "BEGIN SELECT RAISE(ABORT, 'full'); END");
    EXPECT_NE(refusalOf(request(sale, {{0, Thousandths(1000)}})), QString());
    // A correction now would have to choose between three pieces and two, so it is refused until
    // the return is booked.
    EXPECT_NE(correct(CorrectionKind::organisation, sale, organisation(1)), QString());
    till->database().run("DROP TRIGGER full");
    finishReturns();
    EXPECT_EQ(correct(CorrectionKind::organisation, sale, organisation(1)), QString());
    EXPECT_EQ(receiptsInForce(), 1u);
    // The corrected receipt covers the two pieces of three that the customer kept.
    EXPECT_EQ(saleReceiptOf(filingsOf(sale)).filing->row.totalAmount.value * 3, sale.totals.due.value * 2);
}

TEST_F(ReturnMoments, GoodsThatComeBackWhileTheirSaleIsBeingFiledLeaveNoReceipt) {
    const auto fileReceipts = [&](const QString& who) {
        till->database().run("UPDATE fiscal_terminal_settings SET filing = ?", who);
    };
    // With filing switched off the sale gets no receipt. Switched on again, the resend below is
    // its first one.
    fileReceipts(u"off"_s);
    const LocalReceipt sale = soldForCash(2000);
    fileReceipts(u"till"_s);
    ASSERT_EQ(receiptsInForce(), 0u);
    taxService.http().fail(u"/rest/receipt"_s, Fault::late(200ms));
    // The command is started without waiting for its answer, so the return is pressed while the
    // filing is still on its way.
    Started filing(till->host().carryOut(CorrectReceiptCommand{{}, CorrectionKind::resend, sale, {}}));
    EXPECT_EQ(refusalOf(request(sale, {{0, Thousandths(2000)}})), QString());
    EXPECT_TRUE(std::holds_alternative<CorrectedReceipt>(waitFor(filing.answer())));
    EXPECT_EQ(receiptsInForce(), 0u);
}

TEST_F(ReturnMoments, CashLeavesTheDrawerOnlyWhereADayCountsIt) {
    const LocalReceipt sale = soldForCash(3000);
    // closeDay() gives nothing back when the day was closed, hence the EXPECT_FALSE.
    const auto closeDay = [&] { EXPECT_FALSE(till->drawer().closeDay(till->drawer().closeOf({}))); };
    till->database().run(
        "CREATE TRIGGER full BEFORE INSERT ON local_sale_returns WHEN NEW.stage = 'done' "
        "BEGIN SELECT RAISE(ABORT, 'full'); END");
    EXPECT_NE(refusalOf(request(sale, {{0, Thousandths(1000)}})), QString());
    till->database().run("DROP TRIGGER full");
    // The day is closed with the return still unfinished. finishReturns() can't complete it then,
    // because no open day would count the cash.
    closeDay();
    till->lock();
    signIn();
    finishReturns();
    EXPECT_EQ(unfinished().size(), 1u);

    // A new day is enough for the return to finish by itself. Its cash comes out of this drawer,
    // so 20'000 less the returned amount is expected in it.
    till->drawer().openDay(Tugriks(20'000));
    until([&] { return unfinished().empty(); });
    EXPECT_EQ(till->drawer().closeOf({}).expected(), Tugriks(20'000) - returnsOf(sale).at(0).amount());
    closeDay();
    // With the day closed from the start the return is refused before it begins, so nothing is
    // left to resume.
    EXPECT_EQ(refusalOf(request(sale, {{0, Thousandths(1000)}})),
              returnProblemMessage(RefundProblem::dayClosed));
    EXPECT_TRUE(unfinished().empty());
}

TEST_F(ReturnMoments, ADayThatClosesMeanwhileLeavesTheCashToTheNext) {
    const LocalReceipt sale = soldForCash(2000);
    taxService.http().fail(u"/rest/receipt"_s, shop::Fault::late(200ms));
    Started back(till->host().carryOut(SaveReturnCommand{{}, request(sale, {{0, Thousandths(1000)}})}));
    // The day must not close before the return is on record. The 200 ms of the service leave time
    // to do it between the two.
    until([&] { return !unfinished().empty(); });
    EXPECT_FALSE(till->drawer().closeDay(till->drawer().closeOf({})));
    const ReturnOutcome outcome = waitFor(back.answer());
    ASSERT_TRUE(std::holds_alternative<ReturnRefusal>(outcome)) << "nobody counts this money";
    EXPECT_EQ(std::get<ReturnRefusal>(outcome).problem, RefundProblem::dayClosed);
    till->drawer().openDay(Tugriks(20'000));
    // The till books the return without anyone pressing again. The resumed one is therefore
    // listed, so that the cash does reach the customer.
    until([&] { return unfinished().empty(); });
    EXPECT_EQ(till->drawer().closeOf({}).expected(), Tugriks(20'000) - returnsOf(sale).at(0).amount());
    EXPECT_EQ(till->host().answer(ResumedReturnsState{})->size(), 1u) << "somebody has to hand it over";
}

// Somebody has looked at the service's page too early, or not at all.
TEST_F(ReturnMoments, AReplacementThatComesAfterAllLeavesOneReceipt) {
    // Three ways on after the till gave up waiting: the late answer is simply awaited; somebody
    // says the receipt isn't there and the return is confirmed again; or after the same no the
    // customer keeps the goods.
    enum { goesOn, saidNo, goesHome };
    for (const int what : {goesOn, saidNo, goesHome}) {
        SCOPED_TRACE(what);
        // Receipts of earlier rounds remain at the service, so each round counts from here.
        const size_t others = receiptsInForce();
        const LocalReceipt sale = soldForCash(3000);
        const ReturnRequest one = request(sale, {{0, Thousandths(1000)}});
        ManualClock clock(now());
        EXPECT_TRUE(std::holds_alternative<ReturnRefusal>(givenUpWaiting(clock, SaveReturnCommand{{}, one})));
        const QString key = unansweredTry(sale, unfinished().at(0).record.id);
        if (what != goesOn) till->host().write(SettleFilingChange{{}, key, false});
        if (what == saidNo) EXPECT_EQ(refusalOf(one), QString());
        if (what == goesHome) till->host().write(GiveReturnUpChange{{}, unfinished()[0].record.id});
        // The sixth second brings the late answer. While the try is unsettled the return can use
        // that receipt; after a no it is one too many, and the filing ends as checked.
        clock.advance(1s);
        if (what == goesOn) {
            until([&] { return till->fiscal().filings().find(key)->receiptId.size() > 0; });
            EXPECT_EQ(refusalOf(one), QString());
        } else {
            until([&] { return till->fiscal().filings().find(key)->state == FilingState::checked; });
        }
        if (what == goesHome) EXPECT_EQ(correct(CorrectionKind::resend, sale, {}), QString());
        EXPECT_EQ(returnsOf(sale).size(), what == goesHome ? 0u : 1u);
        EXPECT_EQ(receiptsInForce(), others + 1);
        // SaleReceipt holds pointers to filings, so the list it was made from is kept in a
        // variable for as long as it is read.
        const auto filings = filingsOf(sale);
        const SaleReceipt receipt = saleReceiptOf(filings);
        EXPECT_EQ(receipt.standing, SaleReceipt::inForce);
        // Of three pieces two are still sold, or all three if the customer went home with them:
        // the factor is 2 or 3.
        EXPECT_EQ(receipt.filing->row.totalAmount.value * 3,
                  sale.totals.due.value * (what == goesHome ? 3 : 2));
        EXPECT_TRUE(unfinished().empty());
    }
    send();
    expectAllAccepted();
}

TEST_F(ReturnMoments, ASecondAnswerAboutAReceiptChangesNothing) {
    const LocalReceipt sale = soldForCash(1000);
    // Dropped requests don't reach the service, so the first receipt of the sale is still the one
    // there.
    taxService.http().fail(u"/rest/receipt"_s, Fault::dropped(), 2);
    EXPECT_NE(refusalOf(request(sale, {{0, Thousandths(1000)}})), QString());
    const QString id = unfinished().at(0).record.id, key = unansweredTry(sale, id);
    till->host().write(SettleFilingChange{{}, key, false});
    till->host().write(GiveReturnUpChange{{}, id});
    // The return was given up on the strength of the first answer. A yes that contradicts it must
    // not bring a replacement into force.
    till->host().write(SettleFilingChange{{}, key, true});
    const auto filings = filingsOf(sale);
    EXPECT_EQ(saleReceiptOf(filings).standing, SaleReceipt::inForce);
    EXPECT_EQ(receiptsInForce(), 1u);
}

TEST_F(ReturnMoments, AnOrganisationsCorrectionThatWasAnnulledIsSentAgainOrTakenBack) {
    for (const bool isSentAgain : {true, false}) {
        SCOPED_TRACE(isSentAgain);
        const LocalReceipt sale = soldForCash(2000, organisation(1));
        // The sale just made has one receipt of its own, which is taken off to leave those of
        // earlier rounds.
        const size_t others = receiptsInForce() - 1;
        taxService.http().fail(u"/rest/receipt"_s, Fault::lostAnswer());
        EXPECT_NE(correct(CorrectionKind::organisation, sale, organisation(2)), QString());
        // The second press must not file another receipt while the first try is unanswered. It is
        // refused too, and the count stays the same.
        EXPECT_NE(correct(CorrectionKind::organisation, sale, organisation(2)), QString());
        EXPECT_EQ(receiptsInForce(), others + 1);
        lookThere();
        EXPECT_EQ(receiptsInForce(), others);
        if (isSentAgain) {
            EXPECT_EQ(correct(CorrectionKind::organisation, sale, organisation(2)), QString());
            // The buyer on the newest receipt shows that the correction took effect, and not
            // merely that some receipt exists.
            EXPECT_EQ(taxService.receipts().back()["customerTin"],
                      organisation(2).taxpayerNumber.toStdString());
            EXPECT_EQ(receiptsInForce(), others + 1);
        } else {
            // No receipt is left that only the tax office could annul.
            EXPECT_EQ(refusalOf(request(sale, {{0, Thousandths(2000)}})), QString());
            EXPECT_EQ(receiptsInForce(), others);
        }
        send();
        expectAllAccepted();
    }
}

// The service deletes no receipt of an organisation, and nobody but the tax office could.
TEST_F(ReturnMoments, AnOrganisationsCorrectionThatWasNotKeptGivesWayToTheNext) {
    // Both rounds leave a receipt at the service that the till has not kept as a finished
    // correction: once because the answer came late, once because the outbox took no record.
    for (const bool isLate : {true, false}) {
        SCOPED_TRACE(isLate);
        const LocalReceipt sale = soldForCash(2000);
        const size_t others = receiptsInForce() - 1;
        if (isLate) {
            ManualClock clock(now());
            const CorrectReceiptCommand correction{{}, CorrectionKind::organisation, sale, organisation(1)};
            EXPECT_TRUE(std::holds_alternative<Refusal>(givenUpWaiting(clock, correction)));
            clock.advance(1s);
            until([&] { return !filingsOf(sale).front().receiptId.isEmpty(); });
        } else {
            till->database().run(
                "CREATE TRIGGER full BEFORE INSERT ON outbox_records BEGIN SELECT RAISE(ABORT, 'full'); END");
            EXPECT_NE(correct(CorrectionKind::organisation, sale, organisation(1)), QString());
            till->database().run("DROP TRIGGER full");
        }
        EXPECT_EQ(receiptsInForce(), others + 1);
        EXPECT_NE(refusalOf(request(sale, {{0, Thousandths(2000)}})), QString()) << "it can't be deleted";
        // Sending it again for the same organisation completes the correction. A part of the goods
        // can then come back, since that needs a replacement and not a deletion.
        EXPECT_EQ(correct(CorrectionKind::resend, sale, organisation(1)), QString());
        EXPECT_EQ(receiptsInForce(), others + 1);
        EXPECT_EQ(refusalOf(request(sale, {{0, Thousandths(1000)}})), QString());
        EXPECT_EQ(receiptsInForce(), others + 1);
        send();
        expectAllAccepted();
    }
}

// By then nobody can send the correction again.
TEST_F(ReturnMoments, AnOrganisationsCorrectionThatWasNotKeptHoldsUpNoReturnOfLastMonth) {
    const LocalReceipt sales[] = {soldForCash(3000), soldForCash(3000)};
    till->database().run(
        "CREATE TRIGGER full BEFORE INSERT ON outbox_records BEGIN SELECT RAISE(ABORT, 'full'); END");
    for (const LocalReceipt& sale : sales)
        EXPECT_NE(correct(CorrectionKind::organisation, sale, organisation(1)), QString());
    till->database().run("DROP TRIGGER full");
    // Going back by the day of the month less one gives the first: from the 17th, 1 - 17 = -16
    // days. The clock is then set to noon on the 10th of the next month.
    const QDate thisMonth = today().addDays(1 - today().day());
    ManualClock clock(startOfDay(thisMonth.addMonths(1).addDays(9)) + 12h);
    EXPECT_NE(correct(CorrectionKind::resend, sales[0], organisation(1)), QString());
    // A return of part still works. Its replacement is made out to the organisation, and each of
    // the two sales keeps one receipt.
    EXPECT_EQ(refusalOf(request(sales[0], {{0, Thousandths(1000)}})), QString());
    EXPECT_EQ(taxService.receipts().back()["customerTin"], organisation(1).taxpayerNumber.toStdString());
    EXPECT_EQ(receiptsInForce(), 2u);

    // A whole return would need the receipt deleted, which the till can't do here, so the message
    // sends the cashier to the tax office.
    EXPECT_TRUE(refusalOf(request(sales[1], {{0, Thousandths(3000)}})).contains(u"татварын албанд"));
    const auto filings = filingsOf(sales[1]);
    // This plays the tax office annulling the receipt. The till doesn't learn of it by itself; the
    // change below notes it, and only then does the whole return go through.
    taxService.cancel(saleReceiptOf(filings).left->receiptId);
    till->host().write(NoteAnnulledReceiptChange{{}, sales[1].id});
    EXPECT_EQ(refusalOf(request(sales[1], {{0, Thousandths(3000)}})), QString());
    EXPECT_EQ(receiptsInForce(), 1u);
    send();
    expectAllAccepted();
}

TEST_F(ReturnMoments, AnOrganisationsReplacementThatCameTooLateIsNoLongerTheReturns) {
    for (const bool goesHome : {true, false}) {
        SCOPED_TRACE(goesHome);
        const LocalReceipt sale = soldForCash(3000, organisation(1));
        const ReturnRequest one = request(sale, {{0, Thousandths(1000)}});
        ManualClock clock(now());
        EXPECT_TRUE(std::holds_alternative<ReturnRefusal>(givenUpWaiting(clock, SaveReturnCommand{{}, one})));
        // Somebody has looked too early.
        till->host().write(SettleFilingChange{{}, unansweredTry(sale, unfinished().at(0).record.id), false});
        if (goesHome)
            till->host().write(GiveReturnUpChange{{}, unfinished()[0].record.id});
        else
            EXPECT_EQ(refusalOf(one), QString());
        clock.advance(1s);
        // The late receipt belongs to an organisation and can't just be deleted, so it turns up
        // among the unanswered filings.
        until([&] { return !till->fiscal().filings().unanswered().empty(); });
        if (goesHome) {
            // If the customer kept the goods, sending again clears the late receipt. Otherwise it
            // may stay until the next return, after which nothing may be unanswered in either
            // round.
            EXPECT_EQ(correct(CorrectionKind::resend, sale, organisation(1)), QString());
            EXPECT_TRUE(till->fiscal().filings().unanswered().empty());
        }
        EXPECT_EQ(refusalOf(request(sale, {{0, Thousandths(1000)}})), QString());
        const auto filings = filingsOf(sale);
        EXPECT_EQ(saleReceiptOf(filings).standing, SaleReceipt::inForce);
        EXPECT_EQ(saleReceiptOf(filings).unanswered, nullptr);
        send();
        expectAllAccepted();
    }
}

TEST_F(ReturnMoments, TheServiceChargeAloneComesBackBeforeItsGoods) {
    chargeForService();
    editOrder(order(), [](SaleOrder& order) { order.source.mode = SaleMode::table; });
    const LocalReceipt sale = soldForCash(2000);
    EXPECT_EQ(refusalOf(request(sale, {{1, Thousandths(1000)}})), QString());
    send();
    EXPECT_EQ(refusalOf(request(sale, {{0, Thousandths(1000)}})), QString());
    EXPECT_EQ(refusalOf(request(sale, {{0, Thousandths(1000)}})), QString());
    send();
    expectAllAccepted();
    Tugriks back;
    for (const SaleReturnRecord& record : returnsOf(sale))
        back += record.amount();
    // The charge and the two pieces come back in three returns, and their sum must match the price
    // to the last unit, with nothing lost to rounding.
    EXPECT_EQ(back, sale.totals.due);
    EXPECT_EQ(receiptsInForce(), 0u);
}

TEST_F(ReturnMoments, ADroppedReturnsNumberIsNobodyElses) {
    const LocalReceipt first = soldForCash(1000), second = soldForCash(2000);
    taxService.http().fail(u"/rest/receipt"_s, Fault::dropped(), 2);
    EXPECT_NE(refusalOf(request(first, {{0, Thousandths(1000)}})), QString());
    // A copy is kept because the record's id is needed after another return has been made.
    const SaleReturnRecord dropped = unfinished().at(0).record;
    EXPECT_EQ(refusalOf(request(second, {{0, Thousandths(1000)}})), QString());
    till->host().write(SettleFilingChange{{}, unansweredTry(first, dropped.id), false});
    till->host().write(GiveReturnUpChange{{}, dropped.id});
    EXPECT_EQ(refusalOf(request(second, {{0, Thousandths(1000)}})), QString());
    // Numbers can't be counted from the returns that are left. If the dropped one was 1 and the
    // next 2, a count after the drop would give 2 again.
    EXPECT_NE(returnsOf(second).at(0).number, returnsOf(second).at(1).number);
}

TEST_F(ReturnMoments, UntaxedGoodsComeBackWhateverTheEReceiptWaitsFor) {
    add(u"Багет", 1000);
    editOrder(order(), [](SaleOrder& order) { order.lines[0].product.taxCategoryIds = {}; });
    const LocalReceipt sale = soldForCash(1000);
    taxService.http().fail(u"/rest/receipt"_s, Fault::lostAnswer());
    EXPECT_NE(correct(CorrectionKind::organisation, sale, organisation(1)), QString());
    // The cola has to wait until the correction is answered, the bread doesn't. The refused return
    // leaves nothing unfinished behind.
    EXPECT_NE(refusalOf(request(sale, {{1, Thousandths(1000)}})), QString());
    EXPECT_EQ(refusalOf(request(sale, {{0, Thousandths(1000)}})), QString());
    EXPECT_TRUE(unfinished().empty());
}

TEST_F(ReturnMoments, MoneyThatTheServerNeverTookGoesBackByHand) {
    add(u"Кола 0.5 л", 2000);
    const PaymentMethod card = method(PaymentKind::card);
    // The method is switched off in the server's book alone, and the till goes on selling by card.
    // The entry is copied, changed and put back whole.
    Json refused = *server.cafe().book.find(u"payment_method"_s, card.id);
    refused["enabled"] = false;
    server.cafe().book.put(u"payment_method"_s, card.id, refused);
    const LocalReceipt sale = sell({.tenders = {tender(PaymentKind::card, price().due)}});
    EXPECT_EQ(refusalOf(request(sale, {{0, Thousandths(1000)}})), QString());
    const RefundPayment refund = returnsOf(sale).at(0).refunds.at(0);
    // The server has no card payment to refund, so the refund waits for a person, and the till's
    // list of waiting payments shows it with the same amount.
    EXPECT_EQ(refund.status, RefundPaymentStatus::waiting);
    const auto& waiting = *till->host().answer(WaitingPaymentsQuery{});
    ASSERT_EQ(waiting.size(), 1u);
    EXPECT_EQ(waiting[0].amount, refund.amount);
}

TEST_F(ReturnMoments, ADeletedReceiptCountsForNothing) {
    const LocalReceipt sale = soldForCash(2000);
    // It starts from the state notFiled, so that any other state or amount it shows must come from
    // the filings.
    const auto shown = [&] {
        return withFilings(fiscalReceiptFor(sale, FiscalReceiptState::notFiled), filingsOf(sale));
    };
    EXPECT_EQ(shown().amount, sale.totals.due);
    EXPECT_EQ(refusalOf(request(sale, {{0, Thousandths(1000)}})), QString());
    EXPECT_EQ(shown().amount.value * 2, sale.totals.due.value);
    EXPECT_EQ(refusalOf(request(sale, {{0, Thousandths(1000)}})), QString());
    EXPECT_EQ(shown().state, FiscalReceiptState::deleted);
    EXPECT_EQ(shown().amount, Tugriks());
    EXPECT_EQ(shown().vat + shown().cityTax, Hundredths());
}

/// ZEQ_SALES=300 makes a long run of it.
TEST_F(ReturnMoments, InAnyOrderLeaveOneReceiptOverWhatTheCustomerKept) {
    // An unset variable reads as 0, which gives 8 sales and seed 0, so a plain run repeats the
    // same steps. Another ZEQ_SEED gives another order.
    const int sales = std::max(8, qEnvironmentVariableIntValue("ZEQ_SALES"));
    QRandomGenerator random(quint32(qEnvironmentVariableIntValue("ZEQ_SEED")));
    const auto oneIn = [&](int count) { return random.bounded(count) == 0; };
    // Two times in three the next one to three requests fail in one of four ways, and one time in
    // five an insert is blocked as well. bounded(1, 4) leaves out the 4.
    const auto disturb = [&] {
        const Fault faults[] = {Fault::lostAnswer(), Fault::dropped(), Fault::late(50ms),
                                Fault::answer({400, R"({"status":"ERROR","message":"no"})"})};
        if (!oneIn(3))
            taxService.http().fail(u"/rest/receipt"_s, faults[random.bounded(4)], random.bounded(1, 4));
        if (oneIn(5)) {
            // disturb() may run twice before calm(), and creating the trigger a second time would
            // be an error without IF NOT EXISTS.
            till->database().run(
                QByteArray("CREATE TRIGGER IF NOT EXISTS full BEFORE INSERT ON ") +
                (oneIn(2) ? "outbox_records" : "local_sale_returns WHEN NEW.stage = 'done'") +
                " BEGIN SELECT RAISE(ABORT, 'full'); END");
        }
    };
    const auto calm = [&] {
        taxService.http().clearFaults();
        till->database().run("DROP TRIGGER IF EXISTS full");
    };
    for (int n = 0; n < sales; ++n) {
        SCOPED_TRACE("sale " + std::to_string(n));
        const size_t others = receiptsInForce();
        add(u"Алим", 1350);
        const LocalReceipt sale = soldForCash(4000);
        const auto correction = [&] {
            return till->host().carryOut(CorrectReceiptCommand{
                {}, oneIn(2) ? CorrectionKind::resend : CorrectionKind::organisation, sale, organisation(1)});
        };
        const auto someBack = [&] {
            return request(sale, {{random.bounded(2), Thousandths(random.bounded(1, 5) * 450)}});
        };
        for (int step = 0; step < 12; ++step) {
            // Values 4 to 6 have no case of their own, so three steps in seven are a plain return.
            switch (random.bounded(7)) {
                case 0:
                    lookThere();
                    break;
                case 1:
                    disturb();
                    // The outcome isn't checked, nor is that of the returns below: under faults
                    // both may be refused. What counts is the state after all the steps.
                    waitFor(correction());
                    break;
                case 2:
                    // The filings are read anew for each return, because giving one up may change
                    // what holds for the next.
                    for (const UnfinishedReturn& begun : unfinished()) {
                        if (canBeGivenUp(returnProgressOf(begun.record.id, filingsOf(sale))))
                            till->host().write(GiveReturnUpChange{{}, begun.record.id});
                    }
                    break;
                case 3: {
                    // Two people at once: one stands at the list of e-receipts.
                    disturb();
                    Started other(correction());
                    disturb();
                    refusalOf(someBack());
                    // Both answers are awaited before calm(), so that a command under way doesn't
                    // outlast the faults meant for its step.
                    waitFor(other.answer());
                    break;
                }
                default:
                    disturb();
                    refusalOf(someBack());
            }
            calm();
        }
        // The unanswered tries are settled first, since a return that waits for one of them
        // couldn't finish before.
        lookThere();
        finishReturns();
        EXPECT_TRUE(unfinished().empty());
        const auto open = filingsOf(sale);
        const SaleReceipt last = saleReceiptOf(open);
        // If the receipt was annulled, or one was left at the service without being kept, a person
        // would send it again. The rule checked below holds only after that.
        if (last.standing == SaleReceipt::annulled || last.left)
            EXPECT_EQ(correct(CorrectionKind::resend, sale, {}), QString());
        Tugriks kept = sale.totals.due;
        for (const SaleReturnRecord& record : returnsOf(sale))
            kept -= record.amount();
        // This is the rule for any order of steps: one receipt over exactly what was kept, or none
        // if everything came back.
        EXPECT_EQ(receiptsInForce(), others + (kept.isZero() ? 0 : 1));
        const auto filings = filingsOf(sale);
        const SaleReceipt receipt = saleReceiptOf(filings);
        EXPECT_EQ(receipt.unanswered, nullptr);
        EXPECT_EQ(receipt.standing, kept.isZero() ? SaleReceipt::deleted : SaleReceipt::inForce);
        if (!kept.isZero()) EXPECT_EQ(receipt.filing->row.totalAmount, kept);
    }
    // The outbox is sent once after all the sales, so the server must accept the records in the
    // order in which the whole run wrote them.
    send();
    expectAllAccepted();
}

}  // namespace
}  // namespace zeq

/*
 * Drives the payment model as a cashier would: sums are typed or filled in, money is marked as
 * taken, a member is chosen, points and credit are used. After each step the model settles the
 * ways against what is due, and the tests read the outcome from its summary and amounts. A payment
 * can be built only when the summary says it can be confirmed. Much depends on the order of steps,
 * because a sum filled in by the model gives way to later entries, while money already taken
 * mostly stays.
 */
#include "app/checkout/payment_model.h"

#include <gmock/gmock.h>

#include "app/core/error.h"
#include "app/core/literals.h"

namespace zeq {
namespace {

using testing::ElementsAre;
using testing::FieldsAre;

// Two cash methods and a card, with two members to choose from. Member "bat" owes 90,000 of a
// 100,000 limit, so 10,000 of credit is left, and has 250 points worth 10 each, usable from 100
// upwards. Member "dorj" has neither points nor credit switched on. A sale earns one point per
// 100.
PaymentTerms termsOf(qint64 total) {
    const auto method = [](const QString& id, PaymentKind kind) {
        return PaymentMethod{.id = id, .name = id, .kind = kind};
    };
    return {.total = Tugriks(total),
            .methods = {method(u"cash"_s, PaymentKind::cash), method(u"card"_s, PaymentKind::card),
                        method(u"till2"_s, PaymentKind::cash)},
            .members = {{.id = u"bat"_s,
                         .pointsEnabled = true,
                         .loanEnabled = true,
                         .creditLimit = Tugriks(100'000)},
                        {.id = u"dorj"_s}},
            .program = LoyaltyProgram{.active = true,
                                      .unitAmount = Tugriks(100),
                                      .pointsPerUnit = 1,
                                      .minRedeemPoints = 100,
                                      .pointValue = Tugriks(10)},
            .pointsBalances = {{u"bat"_s, 250}},
            .debts = {{u"bat"_s, Tugriks(90'000)}},
            .warnAtLimit = true};
}

TEST(PaymentModel, OffersTheNextRoundSums) {
    EXPECT_EQ(likelyCash(Tugriks(34'760)).front(), Tugriks(35'000));
    EXPECT_EQ(likelyCash(Tugriks(900)).front(), Tugriks(1'000));
    // Six sums are offered for any of these amounts, even for 0, and the first is enough to pay
    // with.
    for (const qint64 due : {0, 900, 34'760, 100'000, 1'234'567}) {
        const auto sums = likelyCash(Tugriks(due));
        EXPECT_EQ(sums.size(), 6U) << due;
        EXPECT_GE(sums.front(), Tugriks(due));
    }
}

TEST(PaymentModel, OnlyCashGivesChange) {
    struct Case {
        const char* name;
        qint64 due, cash, card, applied, missing, over, change;
        bool canConfirm;
    };
    // Cash counts only towards what the card leaves. So 60,000 in cash on 50,000 gives 10,000
    // change, but 60,000 by card is 10,000 over and blocks the payment. Where the card already
    // covers the 50,000, the 20,000 in cash is reported as over, not as change, and blocks it too.
    const Case cases[] = {
        {"too much cash", 50'000, 60'000, 0, 50'000, 0, 0, 10'000, true},
        {"too much by card", 50'000, 0, 60'000, 60'000, 0, 10'000, 0, false},
        {"cash beside too much by card", 50'000, 500, 60'000, 60'000, 0, 10'000, 500, false},
        {"not enough", 50'000, 10'000, 30'000, 40'000, 10'000, 0, 0, false},
        {"cash of which nothing is needed", 50'000, 20'000, 50'000, 50'000, 0, 20'000, 0, false},
        {"nothing is due", 0, 0, 0, 0, 0, 0, 0, true},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        PaymentModel model(termsOf(c.due), {});
        model.setAmount(u"cash"_s, Tugriks(c.cash));
        model.setAmount(u"card"_s, Tugriks(c.card));
        const PaymentSummary& summary = *model.summary();
        EXPECT_EQ(summary.applied.value, c.applied);
        EXPECT_EQ(summary.missing.value, c.missing);
        EXPECT_EQ(summary.over.value, c.over);
        EXPECT_EQ(summary.change.value, c.change);
        EXPECT_EQ(summary.canConfirm, c.canConfirm);
        EXPECT_EQ(model.buildCheckoutPayment().has_value(), c.canConfirm);
    }
}

/// A cashier's steps: "card" fills in the rest, "cash 10000" types a sum.
TEST(PaymentModel, ACustomerWhoChangesHisMindPaysOnce) {
    struct Case {
        const char* name;
        QStringList steps;
        qint64 cash, card, credit, change;
    };
    // A filled-in card shrinks to make room: after 1,000 in cash it falls from 4,900 to 3,900, and
    // after 10,000 to nothing. Filling in the rest keeps a part paid another way, but replaces a
    // way that already covers everything, typed or not.
    const Case cases[] = {
        {"by card, then cash with change", {u"card"_s, u"cash 10000"_s}, 10'000, 0, 0, 5'100},
        {"by card, then a part in cash", {u"card"_s, u"cash 1000"_s}, 1'000, 3'900, 0, 0},
        {"cash, then by card", {u"cash 10000"_s, u"card"_s}, 0, 4'900, 0, 0},
        {"a part in cash, the rest by card", {u"cash 1000"_s, u"card"_s}, 1'000, 3'900, 0, 0},
        {"all by card, all in cash", {u"card"_s, u"cash"_s}, 4'900, 0, 0, 0},
        {"all by card, all on credit", {u"card"_s, u"credit"_s}, 0, 0, 4'900, 0},
        {"on credit, then cash", {u"credit"_s, u"cash 4000"_s}, 4'000, 0, 900, 0},
        {"a typed card, then all in cash", {u"card 4900"_s, u"cash"_s}, 4'900, 0, 0, 0},
        {"twice the same", {u"card"_s, u"card"_s}, 0, 4'900, 0, 0},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        // A member is needed for the credit steps; 4,900 fits within the 10,000 "bat" has left.
        PaymentModel model(termsOf(4'900), u"bat"_s);
        for (const QString& step : c.steps) {
            const QStringList words = step.split(u' ');
            const QString way = words[0] == u"credit" ? byCredit : words[0];
            // A step of one word fills in the rest, a step of two types the sum.
            words.size() > 1 ? model.setAmount(way, Tugriks(words[1].toLongLong())) : model.payRest(way);
        }
        EXPECT_EQ(model.amountOf(u"cash"_s).value, c.cash);
        EXPECT_EQ(model.amountOf(u"card"_s).value, c.card);
        EXPECT_EQ(model.summary()->credit.value, c.credit);
        EXPECT_EQ(model.summary()->change.value, c.change);
        EXPECT_TRUE(model.summary()->canConfirm);
    }
}

TEST(PaymentModel, CashMethodsShareWhatCounts) {
    PaymentModel model(termsOf(50'000), {});
    model.setAmount(u"card"_s, Tugriks(10'000));
    model.setAmount(u"cash"_s, Tugriks(30'000));
    model.setAmount(u"till2"_s, Tugriks(20'000));
    std::vector<std::tuple<QString, qint64, qint64>> tenders;
    const auto payment = model.buildCheckoutPayment();
    // Tenders follow the order of the methods, not that of typing; -1 stands for a tender without
    // a received sum.
    for (const PaymentTender& tender : payment->tenders)
        tenders.emplace_back(tender.methodId, tender.amount.value,
                             tender.received.value_or(Tugriks(-1)).value);
    // The card leaves 40,000 for cash. The first method counts in full with 30,000, so only 10,000
    // of the second's 20,000 counts, and its received sum shows the change.
    EXPECT_THAT(tenders, ElementsAre(FieldsAre(u"cash"_s, 30'000, 30'000), FieldsAre(u"card"_s, 10'000, -1),
                                     FieldsAre(u"till2"_s, 10'000, 20'000)));
    // What the second one took is change of the first.
    model.setAmount(u"cash"_s, Tugriks(40'000));
    // The first method now covers all 40,000 and nothing of the second counts, so its 20,000 is
    // added to what the first received: 40,000 + 20,000 = 60,000.
    EXPECT_EQ(model.buildCheckoutPayment()->tenders.front().received, Tugriks(60'000));
    EXPECT_THROW(model.amountOf(u"gone"_s), Failure);
}

TEST(PaymentModel, CreditOverTheLimitNeedsAReasonForThatAmount) {
    PaymentModel model(termsOf(50'000), u"bat"_s);
    // 90,000 owed and 10,000 more reach the limit exactly: that warns, but is not over, and there
    // is nothing to approve.
    model.setCredit(Tugriks(10'000));
    EXPECT_EQ(model.summary()->overLimit.value, 0);
    EXPECT_TRUE(model.summary()->limitWarning);
    EXPECT_FALSE(model.approveOverLimit(u"танил"_s));
    model.setCredit(Tugriks(15'000));
    model.setAmount(u"card"_s, Tugriks(35'000));
    EXPECT_EQ(model.summary()->overLimit.value, 5000);
    EXPECT_FALSE(model.summary()->canConfirm);
    // A blank reason is refused; a real one is stored without the spaces around it.
    EXPECT_FALSE(model.approveOverLimit(u"  "_s));
    EXPECT_TRUE(model.approveOverLimit(u" танил "_s));
    EXPECT_EQ(model.buildCheckoutPayment()->creditReason, u"танил");
    // The approval was for 5,000 over. At 14,000 the credit is still 4,000 over, but the reason
    // has to be given again.
    model.setCredit(Tugriks(14'000));
    EXPECT_FALSE(model.summary()->reasonGiven);

    // Changing the member clears the 35,000 that was typed for the card but never taken.
    model.setPaymentMember(u"dorj"_s);
    EXPECT_EQ(model.amountOf(u"card"_s).value, 0);
    // The credit is entered even for a member without a loan, but the payment cannot be confirmed.
    model.payRest(byCredit);
    EXPECT_EQ(model.summary()->credit.value, 50'000);
    EXPECT_FALSE(model.summary()->canConfirm);
}

TEST(PaymentModel, WhatWasGivenStaysWhateverElseChanges) {
    PaymentModel model(termsOf(4'900), {});
    model.payRest(u"card"_s);
    // Marks the sums entered so far as taken, so the card no longer gives way to cash as a
    // filled-in sum would.
    model.takeMoney(model.entries()->amounts);
    const auto card = [&] { return model.amountOf(u"card"_s).value; };
    model.setAmount(u"cash"_s, Tugriks(1'000));
    EXPECT_EQ(card(), 4'900) << "the terminal has taken it all";
    model.setPaymentMember(u"bat"_s);
    EXPECT_EQ(card(), 4'900);
    EXPECT_TRUE(model.summary()->canConfirm);
    // 250 points are worth 2,500, and since the card keeps its 4,900 the payment is over by that
    // much.
    model.setPointsUse(250);
    EXPECT_EQ(model.summary()->over.value, 2'500);
    model.setPointsUse(0);
    // Paying everything in cash gives up the taken card, and the change of member must not bring
    // it back.
    model.payRest(u"cash"_s);
    model.setPaymentMember({});
    EXPECT_EQ(card(), 0) << "the customer has got it back";
}

TEST(PaymentModel, APartThatWasGivenStaysWhenTheRestIsPaidInAnotherWayAfterAll) {
    PaymentModel model(termsOf(4'900), {});
    model.takeMoney({{u"card"_s, Tugriks(900)}});
    model.payRest(u"card"_s);
    EXPECT_EQ(model.amountOf(u"card"_s).value, 4'900);
    // Only the 4,000 that was filled in moves to cash; the 900 already taken stays on the card.
    model.payRest(u"cash"_s);
    EXPECT_EQ(model.amountOf(u"card"_s).value, 900);
    EXPECT_EQ(model.amountOf(u"cash"_s).value, 4'000);
    model.payRest(u"card"_s);
    // 4,500 in cash would leave 400 for the card, but it does not go below the 900 taken.
    model.setAmount(u"cash"_s, Tugriks(4'500));
    EXPECT_EQ(model.amountOf(u"card"_s).value, 900);
    // More was meant to come; its first digit is less than what is here.
    model.setAmount(u"card"_s, Tugriks(2));
    // Typing on in the same field replaces the 2 before it counts as money returned, so the 900 is
    // still known afterwards.
    model.setAmount(u"card"_s, Tugriks(2'000));
    model.payRest(u"card"_s);
    model.payRest(u"cash"_s);
    EXPECT_EQ(model.amountOf(u"card"_s).value, 900);
    // Here another action follows the lower sum, so it stands: 500 is now what was given.
    model.setAmount(u"card"_s, Tugriks(500));
    model.setPaymentMember(u"bat"_s);
    EXPECT_EQ(model.amountOf(u"card"_s).value, 500) << "the customer has got the others back";
}

TEST(PaymentModel, WhatCameByPhoneCountsUpToWhatIsDueAndStaysWhateverIsTyped) {
    PaymentTerms terms = termsOf(1'500);
    terms.methods.push_back({.id = u"qpay"_s, .name = u"qpay"_s, .kind = PaymentKind::qpay});
    PaymentModel model(terms, u"bat"_s);
    model.takeMoney({{u"qpay"_s, Tugriks(1'200)}});
    EXPECT_EQ(model.summary()->missing.value, 300);
    // 100 points pay 1,000 of the 1,500, so only 500 of the 1,200 received counts. Unlike the card
    // above, the surplus does not show as over and does not block the payment.
    model.setPointsUse(100);
    EXPECT_EQ(model.amountOf(u"qpay"_s).value, 500);
    EXPECT_TRUE(model.summary()->canConfirm);
    model.payRest(u"cash"_s);
    EXPECT_EQ(model.amountOf(u"qpay"_s).value, 0) << "it is sent back after the sale";
    EXPECT_TRUE(model.summary()->canConfirm);
    // Gives back the full sum received, although none of it counts at this point.
    EXPECT_EQ(model.leaveOnlyGiven().at(u"qpay"_s).value, 1'200);
}

// An order that got cheaper: what is too much goes back after the sale.
TEST(PaymentModel, TwoWaysByPhoneCountNoMoreThanIsDue) {
    PaymentTerms terms = termsOf(7'000);
    terms.methods.push_back({.id = u"qpay"_s, .kind = PaymentKind::qpay});
    terms.methods.push_back({.id = u"storepay"_s, .kind = PaymentKind::storepay});
    PaymentModel model(terms, {});
    model.takeMoney({{u"qpay"_s, Tugriks(4'000)}, {u"storepay"_s, Tugriks(4'000)}});
    EXPECT_EQ(model.amountOf(u"qpay"_s), Tugriks(4'000));
    // The first way counts in full, and the second only for the 3,000 still open.
    EXPECT_EQ(model.amountOf(u"storepay"_s), Tugriks(3'000));
    EXPECT_TRUE(model.summary()->canConfirm);
}

TEST(PaymentModel, PointsPayOrAreEarned) {
    PaymentModel model(termsOf(1500), u"bat"_s);
    EXPECT_EQ(model.summary()->pointsEarned, 15);
    // Bounded by the sum due as well as by the balance: 1,500 at 10 a point is 150, though 250 are
    // there.
    EXPECT_EQ(model.usablePoints(), 150);
    model.setAmount(u"cash"_s, Tugriks(700));
    // The 1,000 points asked for are cut to the usable 150, which pay everything, so the 700 in
    // cash drops out.
    model.setPointsUse(1000);
    EXPECT_EQ(model.amountOf(u"cash"_s).value, 0);
    const CheckoutPayment payment = *model.buildCheckoutPayment();
    // Compares the whole payment, so no tender, credit or other value may be left in it.
    EXPECT_EQ(payment, (CheckoutPayment{.pointsUsed = 150, .pointsValue = Tugriks(1500)}));

    PaymentTerms few = termsOf(1500);
    // 90 points are below the minimum of 100, so none can be used; without a member there are none
    // either.
    few.pointsBalances[u"bat"_s] = 90;
    EXPECT_EQ(PaymentModel(few, u"bat"_s).usablePoints(), 0);
    EXPECT_EQ(PaymentModel(termsOf(1500), {}).usablePoints(), 0);
}

}  // namespace
}  // namespace zeq

/*
 * Drives the members module through MembersTill, where the test decides what the server answers,
 * whether there is a line and who is signed in. Most tests load a list or start from the debt that
 * the fixture stores, make a change through an editor, ledger or desk, and compare what the module
 * then shows with what was queued in outbox_records. Setting the state of a queued record by SQL
 * takes the place of synchronisation. That way a change can be followed while it waits, after it
 * was accepted or rejected, and when newer data from the server replaces it.
 */
#include <gmock/gmock.h>

#include "app/core/wrong_clock.h"
#include "app/members/member_lookup.h"
#include "tests/members/members_till.h"

using namespace zeq;
using testing::ElementsAre;
using testing::IsEmpty;

TEST(MemberList, ShowsTheServersListWithWhatThisTillChanged) {
    MembersTill till;
    till.readList(twoMembers);
    EXPECT_EQ(till.names(), (QStringList{u"Бат"_s, u"Дорж"_s}));

    waitFor(till.module.members().read());  // the first look at the list reads it anew
    // From here on the list can't be fetched, so whatever is new in it comes from changes queued
    // on this till.
    till.isOffline = true;
    MemberEditing& editing = till.module.editing();
    // save() returns a refusal, so false means that the change was taken. A draft without an id
    // makes a new member, one with an id changes the member who has it.
    EXPECT_FALSE(editing.save({.name = u" Сараа "_s, .phone = u"88"_s, .tierId = u"plain"_s}));
    EXPECT_FALSE(editing.save({.id = u"bat"_s, .name = u"Батаа"_s, .tierId = u"gold"_s}));
    waitFor(till.module.members().read());
    // Names are in order and without the spaces that were typed around them, which makes Сараа the
    // last profile. Her points come from the level "plain".
    EXPECT_EQ(till.names(), (QStringList{u"Батаа"_s, u"Дорж"_s, u"Сараа"_s}));
    EXPECT_EQ(*till.module.members().problem(), MemberReadProblem::offline);
    EXPECT_TRUE(till.module.members().profiles()->back().pointsEnabled);

    // Only the newest record is answered, which is the change of bat; Сараа still waits. The list
    // in store is older than that answer, so the accepted change must stay on top of it: version 4
    // and one change give 5.
    till.answerLast("accepted");
    EXPECT_EQ(till.names().at(0), u"Батаа"_s) << "the list that was read before doesn't hold it";
    EXPECT_EQ(till.module.members().member(u"bat"_s)->version, 5);
    till.isOffline = false;
    // Version 6 is past the 5 that this till reckoned with, so the server's name wins over the
    // local one. Дорж goes because the new list lacks him, while Сараа stays because her record
    // was never answered.
    till.readList(R"([{"id":"bat","name":"Бат Эрдэнэ","version":6}])");
    EXPECT_EQ(till.names(), (QStringList{u"Бат Эрдэнэ"_s, u"Сараа"_s})) << "somebody changed it since";
}

TEST(MemberList, OutlivesTheProgram) {
    MembersTill till;
    till.readList(twoMembers);
    till.isOffline = true;
    // A second module on the same database plays the restarted program. The line is down, so its
    // two members can only come from what the first one stored.
    MembersModule afterAStart{till.database, till.shop, till.client()};
    EXPECT_EQ(afterAStart.members().profiles()->size(), 2u);
    EXPECT_TRUE(afterAStart.members().member(u"bat"_s));

    // Reading ahead must end with the same profiles as loading them at the first look.
    MembersModule readAhead{till.database, till.shop, till.client()};
    waitFor(readAhead.members().readAhead());
    EXPECT_EQ(*readAhead.members().profiles(), *afterAStart.members().profiles());

    till.isOffline = false;
    // A new list replaces the stored one as a whole: bat isn't in it and must not survive from the
    // earlier reading.
    till.readList(R"([{"id":"dorj","name":"Дорж"},{"id":"anu","name":"Ану"}])");
    MembersModule afterAnother{till.database, till.shop, till.client()};
    EXPECT_EQ(afterAnother.members().profiles()->size(), 2u);
    EXPECT_FALSE(afterAnother.members().member(u"bat"_s)) << "who has left the list";
}

TEST(MemberList, IsReadAnewForOtherRightsAndAfterAnHour) {
    MembersTill till;
    till.readList(twoMembers);
    // Settles first, so that a request which signing in has just set off is counted, too.
    const auto readings = [&] {
        settle();
        return std::ranges::count_if(
            till.http.calls(), [](const HttpCall& call) { return call.body.contains("/customers?limit"); });
    };
    // Staff is emptied in between, so that signing in with the same roles is still a change that
    // the module notices.
    const auto lockAndUnlock = [&](std::set<QString> roles) {
        till.staff.set({});
        till.signIn(std::move(roles));
        return readings();
    };
    till.names();
    const auto first = readings();
    EXPECT_EQ(lockAndUnlock({u"owner"_s}), first);
    // Other roles cost one reading, and the same roles again cost none, as the next line shows.
    EXPECT_EQ(lockAndUnlock({u"cashier"_s}), first + 1) << "the server may hide more from them";
    EXPECT_EQ(lockAndUnlock({u"cashier"_s}), first + 1);
    // One minute past the hour makes the stored list too old. setClockWrong returns the earlier
    // setting, which is put back below so that the later counts don't depend on age.
    const auto before = setClockWrong(61min);
    EXPECT_EQ(lockAndUnlock({u"cashier"_s}), first + 2);
    setClockWrong(before);
    till.isOffline = true;
    // The last list was read for a cashier, so the owner needs a new one, and that reading fails.
    // A failed reading doesn't count as done, so the next sign-in tries again.
    EXPECT_EQ(lockAndUnlock({u"owner"_s}), first + 3);
    EXPECT_EQ(lockAndUnlock({u"owner"_s}), first + 4) << "nobody has read it yet";
}

TEST(MemberEditing, RefusesWhatCantBeSaved) {
    MembersTill till;
    // Active isn't set here, which makes this the level that is no longer used.
    till.database.put(MirrorMemberTierRow{.id = u"old"_s, .name = u"Хуучин"_s});
    till.readList(twoMembers);
    // No role, but signIn still grants customers.write: saving is allowed, and only what is
    // reserved for owners is refused.
    till.signIn({});
    struct Case {
        const char* what;
        MemberDraft draft;
        Refusal refusal;
    };
    // Each draft breaks one rule. Phones are compared without their separators, so "99 11 22 33"
    // meets the stored 9911-2233, and names without regard to case. For a likeness the refusal
    // carries the other member's name and likeAnother; otherwise it has a message and, where one
    // field is to blame, that field's key.
    const std::vector<Case> cases{
        {"no name", {.name = u"  "_s}, {u"Энэ талбарыг бөглөнө үү."_s, u"customer-name"_s}},
        {"the same phone", {.name = u"Б"_s, .phone = u"99 11 22 33"_s}, {u"Бат"_s, likeAnother}},
        {"the same name", {.name = u"дорж"_s}, {u"Дорж"_s, likeAnother}},
        {"a level that isn't used",
         {.name = u"Б"_s, .tierId = u"old"_s},
         {u"Идэвхгүй түвшинд гишүүн шилжүүлэх боломжгүй."_s, u"customer-tier"_s}},
        {"credit is the owner's",
         {.name = u"Б"_s, .tierId = u"gold"_s},
         {u"Түвшинг зөвхөн эзэмшигч тохируулна."_s, u"customer-tier"_s}},
        {"hidden contact",
         {.id = u"dorj"_s, .name = u"Дорж"_s},
         {u"Энэ гишүүний утас, имэйл нуугдсан тул энд засах боломжгүй."_s, {}}},
    };
    for (const Case& each : cases)
        EXPECT_EQ(till.module.editing().save(each.draft), each.refusal) << each.what;
    EXPECT_THAT(till.queued(), IsEmpty());
    // The same draft was refused above for its name; the second argument lets a likeness pass.
    EXPECT_FALSE(till.module.editing().save({.name = u"дорж"_s}, true));
    EXPECT_TRUE(till.module.editing().remove(u"bat"_s)) << "who owes stays";
    // This access has no permissions at all, unlike the one that signIn gives.
    till.staff.set(StaffAccess{.staffId = u"bold"_s});
    EXPECT_TRUE(till.module.editing().save({.name = u"Шинэ"_s})) << "no right";
}

/// The answer was lost: with a version too many the next change would fit over a colleague's.
TEST(MemberEditing, AChangeThatTheServerTookUnheardCountsOnce) {
    MembersTill till;
    till.readList(twoMembers);
    const auto version = [&] { return till.module.members().member(u"bat"_s)->version; };
    EXPECT_FALSE(till.module.editing().save({.id = u"bat"_s, .name = u"Батаа"_s, .tierId = u"gold"_s}));
    // An attempt was made and the record still waits, which is how a lost answer looks. Version 4
    // and the waiting change give 5. Once the list itself brings 5, adding the change again would
    // give 6.
    till.database.run("UPDATE outbox_records SET attempts = 1");
    EXPECT_EQ(version(), 5);
    till.readList(R"([{"id":"bat","name":"Батаа","version":5,"tier_id":"gold"}])");
    EXPECT_EQ(version(), 5);
}

TEST(MemberEditing, ALevelsTermsReachItsMembersAtOnce) {
    MembersTill till;
    till.readList(twoMembers);
    // Бат is on this level and first by name. His own limit was 100'000 and has to follow to
    // 500'000 without another reading, and touched() has to name his balance next to the level.
    till.module.editing().saveTier({.id = u"gold"_s,
                                    .name = u"Алтан"_s,
                                    .loanEnabled = true,
                                    .loanLimit = Tugriks(500'000),
                                    .active = true});
    EXPECT_EQ(till.module.members().profiles()->front().creditLimit, Tugriks(500'000));
    EXPECT_EQ(till.touched(), u"member_tier gold, customer_loan_balance bat"_s);
    // The name is compared without case and outer spaces, so "алтан " meets "Алтан". A name of
    // spaces alone is refused as well.
    EXPECT_TRUE(till.module.editing().saveTier({.name = u"алтан "_s})) << "the name is taken";
    EXPECT_TRUE(till.module.editing().saveTier({.name = u" "_s}));
}

TEST(MemberEditing, TermsThatWaitRaiseTheNextVersion) {
    MembersTill till;
    const auto save = [&] {
        return waitFor(till.module.editing().saveCreditTerms(u"bat"_s, true, Tugriks(5)));
    };
    till.isOffline = true;
    // Terms are sent with the version they were read at. Without a line and without an earlier
    // reading there is none, so nothing may be queued.
    EXPECT_TRUE(save()) << "no version is known";
    till.isOffline = false;
    // The answer's ETag begins with 7, and the change is queued with that. It isn't sent, as the
    // fixture's sends is false. The next change is made offline and has to count the waiting one:
    // 7 + 1 = 8.
    EXPECT_FALSE(save());
    till.isOffline = true;
    EXPECT_FALSE(save());
    const auto writes = till.queued();
    ASSERT_EQ(writes.size(), 2u);
    EXPECT_EQ(writes[0]["if_match"], "\"7\"");
    EXPECT_EQ(writes[1]["if_match"], "\"8\"");
}

/// The server has no terms of somebody it doesn't know.
TEST(MemberEditing, WhoIsNewIsSentBeforeTheirCreditIsAskedFor) {
    MembersTill till;
    QString id;
    // The third argument receives the id of the new member, which the credit terms below need.
    EXPECT_FALSE(till.module.editing().save({.name = u"Сараа"_s}, false, &id));
    // This server answers 404 until a record in the outbox was accepted.
    till.http.setAnswer([&](const HttpCall& call) {
        const bool isKnown =
            till.database.value<qint64>("SELECT 1 FROM outbox_records WHERE state = 'accepted'").has_value();
        return isKnown ? till.answer(call) : HttpAnswer{404, {}, "{}"};
    });
    // From now on push() accepts what waits. saveCreditTerms has to push the new member before it
    // asks for the terms; the other way round it would meet the 404 and have no version to send.
    till.sends = true;
    EXPECT_EQ(waitFor(till.module.editing().saveCreditTerms(id, true, Tugriks(50'000))), std::nullopt);
    EXPECT_EQ(till.queued().back()["if_match"], "\"7\"");
}

/// Who may buy on credit again is given the limit that they had.
TEST(MemberEditing, ALimitOutlivesCreditThatIsSwitchedOff) {
    MembersTill till;
    till.readList(R"([{"id":"bat","name":"Бат"}])");
    // Switch and limit are given together, and turning the first off must not clear the second.
    EXPECT_FALSE(waitFor(till.module.editing().saveCreditTerms(u"bat"_s, false, Tugriks(100'000))));
    const MemberProfile member = till.module.members().profiles()->front();
    EXPECT_FALSE(member.loanEnabled);
    EXPECT_EQ(member.creditLimit, Tugriks(100'000));
}

TEST(MemberCredit, OnlyAnOwnerLetsADebtPassItsLimit) {
    MembersTill till;
    till.signIn({});
    EXPECT_EQ(till.charge(0), LoanFailure::invalidAmount);
    // Бат owes 90'000 of 100'000, so 10'000 reaches the limit exactly and passes. One more goes
    // over it: without the owner's role a reason doesn't help, and for the owner a reason of
    // spaces is none.
    EXPECT_EQ(till.charge(10'000), std::nullopt);
    EXPECT_EQ(till.charge(10'001, u"Найз"_s), LoanFailure::ownerRequired);
    till.signIn({u"owner"_s});
    EXPECT_EQ(till.charge(10'001, u" "_s), LoanFailure::reasonRequired);
    EXPECT_EQ(till.charge(10'001, u"Найз"_s), std::nullopt);
    EXPECT_EQ(till.shop.answer(CheckMemberCreditQuery{{}, u"nobody"_s, Tugriks(1), {}}),
              LoanFailure::noMember);
    // With credit switched off even 1 is refused, although the owner is still signed in and the
    // limit has room.
    till.database.run("UPDATE mirror_loan_balances SET loan_enabled = 0");
    EXPECT_EQ(till.charge(1), LoanFailure::notAllowed);
}

TEST(MemberCredit, ARepaymentCountsOnceFromTheFirstMoment) {
    MembersTill till;
    const PaymentMethod cash{.id = u"cash"_s, .name = u"Бэлэн"_s};
    CreditLedger& credit = till.module.credit();
    // One more than the debt of 90'000. After the 30'000 that follow, 60'000 are left at once,
    // before anything was sent.
    EXPECT_EQ(credit.repay(u"bat"_s, Tugriks(90'001), cash), LoanFailure::tooMuch);
    EXPECT_EQ(credit.repay(u"bat"_s, Tugriks(30'000), cash), std::nullopt);
    const auto debt = [&] { return till.shop.answer(MemberDebtQuery{{}, u"bat"_s}); };
    EXPECT_EQ(debt(), Tugriks(60'000));
    EXPECT_EQ(till.queued().back()["amount"]["amount"], 30'000);

    // What synchronisation does with the answer.
    till.answerLast("accepted");
    // The balance in the answer already includes the repayment, so taking the 30'000 off again
    // would be wrong. The 3 equals the entry count of the mirrored balance. Once the mirror has
    // moved on to 5 entries, its own 50'000 counts.
    till.database.put(LoanBalanceAnswerRow{u"tenant"_s, u"bat"_s, Tugriks(55'000), 3, now()});
    EXPECT_EQ(debt(), Tugriks(55'000)) << "another till was there, too";
    till.database.run("UPDATE mirror_loan_balances SET balance_minor = 50000, entry_count = 5");
    EXPECT_EQ(debt(), Tugriks(50'000));
    credit.repay(u"bat"_s, Tugriks(50'000), cash);
    // Whoever owes nothing isn't in the answer at all, rather than in it with 0. That must hold as
    // well after an attempt whose answer is still open.
    EXPECT_THAT(till.shop.answer(MemberDebtsQuery{}), IsEmpty());
    till.database.run("UPDATE outbox_records SET attempts = 1 WHERE state = 'pending'");
    EXPECT_THAT(till.shop.answer(MemberDebtsQuery{}), IsEmpty()) << "it is on its way";
}

/// What lies in this drawer isn't asked for again, whatever the server knew of the debt.
TEST(MemberCredit, ARefusedRepaymentCountsUntilSomebodyHasDecided) {
    MembersTill till;
    CreditLedger& credit = till.module.credit();
    const auto debt = [&] { return till.shop.answer(MemberDebtQuery{{}, u"bat"_s}); };
    credit.repay(u"bat"_s, Tugriks(90'000), {.id = u"cash"_s});
    till.answerLast("rejected");
    EXPECT_EQ(debt(), Tugriks());
    // 10'000 less the refused 90'000 would be below zero; the debt stops at 0 instead.
    till.database.run("UPDATE mirror_loan_balances SET balance_minor = 10000, entry_count = 4");
    EXPECT_EQ(debt(), Tugriks()) << "another till has taken the rest";
    // Setting the record aside is the decision, and only then does the repayment stop counting.
    till.answerLast("aside");
    EXPECT_EQ(debt(), Tugriks(10'000));
}

TEST(MemberCredit, OwnersWriteOffAndReverse) {
    MembersTill till;
    CreditLedger& credit = till.module.credit();
    credit.repay(u"bat"_s, Tugriks(30'000), {.id = u"cash"_s});
    // Taken before the answer comes and used to the end of the test: the ledger has to find the
    // server's id for it later.
    const LoanEntry repayment = credit.entriesOf(u"bat"_s).front();
    EXPECT_EQ(credit.reverse(repayment, u"Алдаа"_s), LoanFailure::notSentYet);
    // The server's entry_id turns up in the path of the reversal below. Before this answer there
    // was no such id, hence notSentYet.
    till.answerLast("accepted", uR"({"entry_id": "e1"})"_s);
    till.signIn({});
    EXPECT_EQ(credit.reverse(repayment, u"Алдаа"_s), LoanFailure::ownerRequired);
    till.signIn({u"owner"_s});
    EXPECT_EQ(credit.reverse(repayment, {}), LoanFailure::reasonRequired);
    EXPECT_EQ(credit.reverse(repayment, u"Алдаа"_s), std::nullopt);
    EXPECT_EQ(till.queued().back()["path"], "/customers/loan/entries/e1/reverse");
    // The first reversal is only queued, but already bars a second one.
    EXPECT_EQ(credit.reverse(repayment, u"Алдаа"_s), LoanFailure::alreadyReversed);
    // Most entries of a statement were written by another till.
    EXPECT_EQ(credit.reverse({.id = u"e7"_s, .customerId = u"bat"_s, .amount = Tugriks(10'000)}, u"Алдаа"_s),
              std::nullopt);
    EXPECT_EQ(till.queued().back()["path"], "/customers/loan/entries/e7/reverse");
    // Taking back a sale lowers the debt by its amount, and 500'000 is more than Бат owes at any
    // time in this test.
    const LoanEntry sale{.id = u"e0"_s, .customerId = u"bat"_s, .amount = Tugriks(500'000)};
    EXPECT_EQ(credit.reverse(sale, u"Алдаа"_s), LoanFailure::wouldGoNegative);

    // A write-off takes no amount: it clears whatever is owed, so a second one finds nothing.
    EXPECT_EQ(credit.writeOff(u"bat"_s, u"Нүүсэн"_s), std::nullopt);
    EXPECT_EQ(till.queued().back()["path"], "/customers/bat/loan/write-off");
    EXPECT_EQ(credit.debtOf(u"bat"_s), Tugriks());
    EXPECT_EQ(credit.writeOff(u"bat"_s, u"Нүүсэн"_s), LoanFailure::nothingOwed);
}

/// The usual correction. Both are sent together, and the answer to the payment has what was taken back.
TEST(MemberCredit, APaymentThatIsTakenBackAndTakenAnewCountsOnce) {
    MembersTill till;
    CreditLedger& credit = till.module.credit();
    // Payments have negative amounts, so taking this one back raises the debt: 90'000 + 30'000 -
    // 30'000 is 90'000 again after the new payment.
    const LoanEntry wrong{.id = u"e7"_s, .customerId = u"bat"_s, .amount = Tugriks(-30'000)};
    EXPECT_EQ(credit.reverse(wrong, u"Шилжүүлэг ирээгүй"_s), std::nullopt);
    EXPECT_EQ(credit.repay(u"bat"_s, Tugriks(30'000), {.id = u"cash"_s}), std::nullopt);
    const auto debt = [&] { return till.shop.answer(MemberDebtQuery{{}, u"bat"_s}); };
    EXPECT_EQ(debt(), Tugriks(90'000));
    till.sends = true;
    waitFor(till.push());
    // The answer covers both records. If the reversal were still added to it, the debt would be
    // 120'000.
    till.database.put(LoanBalanceAnswerRow{u"tenant"_s, u"bat"_s, Tugriks(90'000), 3, now()});
    EXPECT_EQ(debt(), Tugriks(90'000));
    // What is taken back behind it no answer has.
    EXPECT_EQ(credit.reverse({.id = u"e8"_s, .customerId = u"bat"_s, .amount = Tugriks(-5'000)}, u"Алдаа"_s),
              std::nullopt);
    waitFor(till.push());
    EXPECT_EQ(debt(), Tugriks(95'000));
}

TEST(MemberCredit, AStatementNamesTheWayToPay) {
    MembersTill till;
    till.json = R"({"entries": [{"id": "e1", "customer_id": "bat", "entry_type": "repayment",
        "amount": {"amount": -5}, "payment_method_id": "qpay",
        "occurred_at": "2026-01-01T00:00:00Z", "recorded_at": "2026-01-01T00:00:00Z"}]})";
    // The server sends only the id of the payment method; the name comes from the till's own table
    // of methods.
    const auto entries = waitFor(till.module.credit().statement(u"bat"_s));
    ASSERT_EQ(entries.size(), 1u);
    EXPECT_EQ(entries[0].methodName, u"QPay"_s);
}

TEST(MemberCredit, AStatementHoldsWhatTheServerDoesntKnowYet) {
    MembersTill till;
    CreditLedger& credit = till.module.credit();
    credit.repay(u"bat"_s, Tugriks(10'000), {.id = u"cash"_s});
    till.answerLast("accepted");
    credit.repay(u"bat"_s, Tugriks(20'000), {.id = u"cash"_s});
    // The second entry has a bare number as its amount and no times, and is left out of the
    // statement instead of spoiling it.
    till.json = R"({"entries": [{"id": "e1", "customer_id": "bat", "entry_type": "write_off",
        "amount": {"amount": -5}, "occurred_at": "2026-01-01T00:00:00Z", "recorded_at": "2026-01-01T00:00:00Z"},
        {"id": "e2", "customer_id": "bat", "entry_type": "sale", "amount": 5000}]})";
    const auto amounts = [&] {
        std::vector<qint64> amounts;
        for (const LoanEntry& entry : waitFor(credit.statement(u"bat"_s)))
            amounts.push_back(entry.amount.value);
        return amounts;
    };
    // The repayment of 20'000 still waits and stands before the server's entries. The accepted
    // 10'000 are missing, since for those the server's list is relied on.
    EXPECT_THAT(amounts(), ElementsAre(-20'000, -5));
    till.answerLast("rejected");
    EXPECT_THAT(amounts(), ElementsAre(-20'000, -5)) << "the money lies in the drawer, and lowers the debt";
    credit.writeOff(u"bat"_s, u"Нүүсэн"_s);
    till.answerLast("rejected");
    EXPECT_THAT(amounts(), ElementsAre(-20'000, -5)) << "no debt was written off";
    till.isOffline = true;
    // Without a line the server's -5 is gone and the till shows its own repayments, the accepted
    // one included. The rejected write-off stays out here, too.
    EXPECT_THAT(amounts(), testing::UnorderedElementsAre(-20'000, -10'000));
}

TEST(LoanPolicy, ChangesFollowTheVersionThatWasRead) {
    MembersTill till;
    LoanPolicyDesk& desk = till.module.loanPolicy();
    // save() returns a message, and an empty one means success. Before the policy was read there
    // is no version to send, so this must fail.
    EXPECT_FALSE(desk.save({}).isEmpty());
    EXPECT_FALSE(till.shop.answer(WarnAtCreditLimitQuery{}));
    till.json = R"({"policy": {"default_limit": {"amount": 200000}, "warn_at_limit": true}})";
    waitFor(desk.read());
    EXPECT_EQ(*desk.policy(), (LoanPolicy{Tugriks(200'000), true}));
    EXPECT_TRUE(till.shop.answer(WarnAtCreditLimitQuery{}));
    EXPECT_EQ(desk.save({}), QString());
    // The policy was read at version 7. The first save is queued with that, the second counts the
    // waiting one and goes with 8.
    EXPECT_EQ(desk.save({}), QString());
    EXPECT_EQ(till.queued().back()["if_match"], "\"8\"");
}

TEST(LoanPolicy, AChangeThatWaitsLeavesTheOtherRuleAlone) {
    // Each case changes one rule and keeps the other as the server has it: first only the warning
    // goes off, then only the limit falls to 50'000.
    for (const LoanPolicy& changed :
         {LoanPolicy{Tugriks(200'000), false}, LoanPolicy{Tugriks(50'000), true}}) {
        MembersTill till;
        LoanPolicyDesk& desk = till.module.loanPolicy();
        till.json = R"({"policy": {"default_limit": {"amount": 200000}, "warn_at_limit": true}})";
        waitFor(desk.read());
        EXPECT_EQ(desk.save(changed), QString());
        // The server still answers with the old policy, so the waiting change has to be laid over
        // it again.
        waitFor(desk.read());
        EXPECT_EQ(*desk.policy(), changed);
    }
}

TEST(PhoneSearch, TheNewestSearchAnswers) {
    MembersTill till;
    till.readList(twoMembers);
    PhoneSearch search(till.shop);
    till.json = R"({"customers": [{"id": "bat", "name": "Бат", "visits": 3, "last_visit":
        {"appointment_id": "a", "starts_at": "2026-03-14T01:00:00Z", "state": "done", "services": ["Үс засах"],
         "amount": {"amount": 3500000, "exponent": 2}}}]})";
    search.search(u"99-11 2"_s);
    EXPECT_EQ(search.state()->stage, PhoneSearchState::idle) << "five digits are too few";
    // Holds back the request of the next search, so that a later search can be answered before it.
    const auto slow = till.http.holdNext();
    search.search(u"99-11 22"_s);
    EXPECT_EQ(search.state()->stage, PhoneSearchState::searching);
    search.search(u"99112233"_s);
    until([&] { return search.state()->stage == PhoneSearchState::found; });
    ASSERT_EQ(search.state()->members.size(), 1u);
    // The amount comes in minor units: 3500000 with exponent 2 is 35'000.
    EXPECT_EQ(search.state()->members[0].lastVisit->amount, Tugriks(35'000));
    EXPECT_EQ(till.http.calls().back().url.query(), u"phone=99112233"_s);
    const PhoneSearchState newest = *search.state();
    // The older search gets its answer last, and an empty one. It must not replace what the newer
    // search found.
    slow.give({});
    settle();
    EXPECT_EQ(*search.state(), newest);
    till.isOffline = true;
    // No stored phone fits this number, so without a line the search has failed; an empty result
    // would claim that nobody has it.
    search.search(u"99112234"_s);
    until([&] { return search.state()->stage == PhoneSearchState::failed; });
}

TEST(PhoneSearch, WithoutALineWhoIsKnownHereIsFound) {
    MembersTill till;
    till.readList(twoMembers);
    PhoneSearch search(till.shop);
    till.isOffline = true;
    // The stored phone is 9911-2233. One text has the country code before it, the other only its
    // last six digits, and both have to find Бат in the list on this till.
    for (const QString& typed : {u"+976 99112233"_s, u"112233"_s}) {
        search.search(typed);
        until([&] { return search.state()->stage != PhoneSearchState::searching; });
        ASSERT_EQ(search.state()->members.size(), 1u) << typed.toStdString();
        EXPECT_FALSE(search.state()->members[0].visits) << "only the server counts them";
    }
}

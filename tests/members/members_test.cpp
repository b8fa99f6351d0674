#include <gmock/gmock.h>

#include "app/admin/admin_module.h"
#include "app/database/rows/sync.h"
#include "app/members/members_module.h"
#include "tests/support/office.h"
#include "tests/support/print.h"

using namespace zeq;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

/// The members' part of a till; the test plays the server and whoever is signed in.
struct Counter : Office {
    Counter() {
        database.put(DeviceRegistrationRow{.phase = u"approved"_s, .tenantId = u"tenant"_s});
        database.put(MirrorMemberTierRow{
            .id = u"plain"_s, .name = u"Энгийн"_s, .pointsEnabled = true, .active = true});
        database.put(MirrorMemberTierRow{.id = u"gold"_s,
                                         .name = u"Алтан"_s,
                                         .loanEnabled = true,
                                         .loanLimitMinor = 100'000,
                                         .active = true});
        database.put(MirrorLoanBalanceRow{.id = u"bat"_s,
                                          .loanEnabled = true,
                                          .creditLimitMinor = 100'000,
                                          .balanceMinor = 90'000,
                                          .entryCount = 3});
        http.setAnswer([this](const HttpCall& call) { return answer(call); });
        shop.start(tillModules({module.module(), people()}));
        signIn({u"owner"_s});
    }
    HttpAnswer answer(const HttpCall&) {
        if (isOffline) ScriptedHttp::offline();
        return {200, {{"ETag", "\"7-abc\""}}, json};
    }
    void signIn(std::set<QString> roles) {
        staff.set(StaffAccess{.staffId = u"bold"_s, .displayName = u"Болд"_s, .roles = std::move(roles)});
    }
    TillModule people() {
        return {.id = u"staff"_s,
                .handlers = {answers<SignedInStaffQuery>([this](auto&) -> auto& { return staff; }),
                             answers<CurrentActorQuery>([](auto&) {
                                 return CurrentActor{ActorKind::device, u"Болд"_s};
                             })}};
    }
    void readList(const char* members) {
        json = QByteArray("{\"customers\":") + members + "}";
        waitFor(module.members().read());
    }
    QStringList names() {
        QStringList names;
        for (const MemberProfile& member : *shop.answer(MembersQuery{}))
            names << member.name;
        return names;
    }
    std::optional<LoanFailure> charge(qint64 amount, const QString& reason = {}) {
        return shop.answer(CheckMemberCreditQuery{{}, u"bat"_s, Tugriks(amount), reason});
    }
    void answerLast(const char* state, const QString& response = {}) {
        database.run(
            "UPDATE outbox_records SET state = ?, attempts = 1, resolved_at = ?, response = ? WHERE seq = "
            "(SELECT MAX(seq) FROM outbox_records)",
            QString::fromLatin1(state), now(), response);
    }

    bool isOffline = false;
    QByteArray json = "{}";
    Host shop;
    Observable<std::optional<StaffAccess>> staff;
    MembersModule module{database, shop, clientOf(u"customers")};
};

constexpr char twoMembers[] = R"([{"id":"bat","name":"Бат","phone":"9911-2233","version":4,"tier_id":"gold"},
    {"id":"dorj","name":"Дорж","contact_masked":true,"version":1},{"name":"nobody"},
    {"id":"gone","name":"Явсан","active":false}])";

}  // namespace

TEST(MemberList, ShowsTheServersListWithWhatThisTillChanged) {
    Counter till;
    till.readList(twoMembers);
    EXPECT_EQ(till.names(), (QStringList{u"Бат"_s, u"Дорж"_s}));

    till.isOffline = true;
    EXPECT_EQ(till.module.editing().save({.name = u" Сараа "_s, .phone = u"88"_s, .tierId = u"plain"_s}).kind,
              MemberSaveOutcome::saved);
    EXPECT_EQ(till.module.editing().save({.id = u"bat"_s, .name = u"Батаа"_s, .tierId = u"gold"_s}).kind,
              MemberSaveOutcome::saved);
    waitFor(till.module.members().read());
    EXPECT_EQ(till.names(), (QStringList{u"Батаа"_s, u"Дорж"_s, u"Сараа"_s}));
    EXPECT_EQ(*till.module.members().problem(), MemberReadProblem::offline);
    EXPECT_TRUE(till.module.members().profiles()->back().pointsEnabled);

    till.answerLast("accepted");
    EXPECT_EQ(till.names().at(0), u"Батаа"_s) << "the list that was read before doesn't hold it";
    EXPECT_EQ(till.module.members().member(u"bat"_s)->version, 5);
    till.isOffline = false;
    till.readList(R"([{"id":"bat","name":"Бат Эрдэнэ","version":6}])");
    EXPECT_EQ(till.names(), (QStringList{u"Бат Эрдэнэ"_s, u"Сараа"_s})) << "somebody changed it since";
}

TEST(MemberEditing, RefusesWhatCantBeSaved) {
    using enum MemberSaveOutcome::Kind;
    Counter till;
    till.database.put(MirrorMemberTierRow{.id = u"old"_s, .name = u"Хуучин"_s});
    till.readList(twoMembers);
    till.signIn({});
    struct Case {
        const char* what;
        MemberDraft draft;
        MemberSaveOutcome::Kind kind;
        QString text;
    };
    const std::vector<Case> cases{
        {"no name", {.name = u"  "_s}, nameRequired, {}},
        {"the same phone", {.name = u"Б"_s, .phone = u"99 11 22 33"_s}, duplicate, u"Бат"_s},
        {"the same name", {.name = u"дорж"_s}, duplicate, u"Дорж"_s},
        {"a level that isn't used", {.name = u"Б"_s, .tierId = u"old"_s}, inactiveTier, {}},
        {"credit is the owner's",
         {.name = u"Б"_s, .tierId = u"gold"_s},
         refused,
         u"Түвшинг зөвхөн эзэмшигч тохируулна."_s},
        {"hidden contact",
         {.id = u"dorj"_s, .name = u"Дорж"_s},
         refused,
         u"Энэ гишүүний утас, имэйл нуугдсан тул энд засах боломжгүй."_s},
    };
    for (const Case& each : cases)
        EXPECT_EQ(till.module.editing().save(each.draft), (MemberSaveOutcome{each.kind, each.text}))
            << each.what;
    EXPECT_THAT(till.queued(), IsEmpty());
    EXPECT_EQ(till.module.editing().save({.name = u"дорж"_s}, true).kind, saved);
    EXPECT_FALSE(till.module.editing().remove(u"bat"_s).isEmpty()) << "who owes stays";
}

TEST(MemberEditing, ALevelsTermsReachItsMembersAtOnce) {
    Counter till;
    till.readList(twoMembers);
    till.module.editing().saveTier({.id = u"gold"_s,
                                    .name = u"Алтан"_s,
                                    .loanEnabled = true,
                                    .loanLimit = Tugriks(500'000),
                                    .active = true});
    EXPECT_EQ(till.module.members().profiles()->front().creditLimit, Tugriks(500'000));
    EXPECT_EQ(till.touched(), u"member_tier gold, customer_loan_balance bat"_s);
    EXPECT_EQ(till.module.editing().saveTier({.name = u"алтан "_s}), TierProblem::nameTaken);
    EXPECT_EQ(till.module.editing().saveTier({.name = u" "_s}), TierProblem::nameRequired);
}

TEST(MemberEditing, TermsThatWaitRaiseTheNextVersion) {
    Counter till;
    const auto save = [&] {
        return waitFor(till.module.editing().saveCreditTerms(u"bat"_s, true, Tugriks(5)));
    };
    till.isOffline = true;
    EXPECT_FALSE(save().isEmpty()) << "no version is known";
    till.isOffline = false;
    EXPECT_EQ(save(), QString());
    till.isOffline = true;
    EXPECT_EQ(save(), QString());
    const auto writes = till.queued();
    ASSERT_EQ(writes.size(), 2u);
    EXPECT_EQ(writes[0]["if_match"], "\"7\"");
    EXPECT_EQ(writes[1]["if_match"], "\"8\"");
}

TEST(MemberCredit, OnlyAnOwnerLetsADebtPassItsLimit) {
    Counter till;
    till.signIn({});
    EXPECT_EQ(till.charge(0), LoanFailure::invalidAmount);
    EXPECT_EQ(till.charge(10'000), std::nullopt);
    EXPECT_EQ(till.charge(10'001, u"Найз"_s), LoanFailure::ownerRequired);
    till.signIn({u"owner"_s});
    EXPECT_EQ(till.charge(10'001, u" "_s), LoanFailure::reasonRequired);
    EXPECT_EQ(till.charge(10'001, u"Найз"_s), std::nullopt);
    EXPECT_EQ(till.shop.answer(CheckMemberCreditQuery{{}, u"nobody"_s, Tugriks(1), {}}),
              LoanFailure::noMember);
    till.database.run("UPDATE mirror_loan_balances SET loan_enabled = 0");
    EXPECT_EQ(till.charge(1), LoanFailure::notAllowed);
}

TEST(MemberCredit, ARepaymentCountsOnceFromTheFirstMoment) {
    Counter till;
    const PaymentMethod cash{.id = u"cash"_s, .name = u"Бэлэн"_s};
    CreditLedger& credit = till.module.credit();
    EXPECT_EQ(credit.repay(u"bat"_s, Tugriks(90'001), cash), LoanFailure::tooMuch);
    EXPECT_EQ(credit.repay(u"bat"_s, Tugriks(30'000), cash), std::nullopt);
    const auto debt = [&] { return till.shop.answer(MemberDebtQuery{{}, u"bat"_s}); };
    EXPECT_EQ(debt(), Tugriks(60'000));
    EXPECT_EQ(till.queued().back()["amount"]["amount"], 30'000);

    // What synchronisation does with the answer.
    till.answerLast("accepted");
    till.database.put(LoanBalanceAnswerRow{u"tenant"_s, u"bat"_s, Tugriks(55'000), 3, now()});
    EXPECT_EQ(debt(), Tugriks(55'000)) << "another till was there, too";
    till.database.run("UPDATE mirror_loan_balances SET balance_minor = 50000, entry_count = 5");
    EXPECT_EQ(debt(), Tugriks(50'000));
    credit.repay(u"bat"_s, Tugriks(50'000), cash);
    EXPECT_THAT(till.shop.answer(MemberDebtsQuery{}), IsEmpty());
}

TEST(MemberCredit, OwnersWriteOffAndReverse) {
    Counter till;
    CreditLedger& credit = till.module.credit();
    credit.repay(u"bat"_s, Tugriks(30'000), {.id = u"cash"_s});
    const LoanEntry repayment = credit.entries()->front();
    EXPECT_EQ(credit.reverse(repayment, u"Алдаа"_s), LoanFailure::notSentYet);
    till.answerLast("accepted", uR"({"entry_id": "e1"})"_s);
    till.signIn({});
    EXPECT_EQ(credit.reverse(repayment, u"Алдаа"_s), LoanFailure::ownerRequired);
    till.signIn({u"owner"_s});
    EXPECT_EQ(credit.reverse(repayment, {}), LoanFailure::reasonRequired);
    EXPECT_EQ(credit.reverse(repayment, u"Алдаа"_s), std::nullopt);
    EXPECT_EQ(till.queued().back()["path"], "/customers/loan/entries/e1/reverse");
    EXPECT_EQ(credit.reverse(repayment, u"Алдаа"_s), LoanFailure::alreadyReversed);
    const LoanEntry sale{.id = u"e0"_s, .customerId = u"bat"_s, .amount = Tugriks(500'000)};
    EXPECT_EQ(credit.reverse(sale, u"Алдаа"_s), LoanFailure::wouldGoNegative);

    EXPECT_EQ(credit.writeOff(u"bat"_s, u"Нүүсэн"_s), std::nullopt);
    EXPECT_EQ(till.queued().back()["path"], "/customers/bat/loan/write-off");
    EXPECT_EQ(credit.debtOf(u"bat"_s), Tugriks());
    EXPECT_EQ(credit.writeOff(u"bat"_s, u"Нүүсэн"_s), LoanFailure::nothingOwed);
}

TEST(MemberCredit, AStatementHoldsWhatTheServerDoesntKnowYet) {
    Counter till;
    CreditLedger& credit = till.module.credit();
    credit.repay(u"bat"_s, Tugriks(10'000), {.id = u"cash"_s});
    till.answerLast("accepted");
    credit.repay(u"bat"_s, Tugriks(20'000), {.id = u"cash"_s});
    till.json = R"({"entries": [{"id": "e1", "customer_id": "bat", "entry_type": "write_off",
        "amount": {"amount": -5}, "occurred_at": "2026-01-01T00:00:00Z", "recorded_at": "2026-01-01T00:00:00Z"},
        {"id": "e2", "customer_id": "bat", "entry_type": "sale", "amount": 5000}]})";
    const auto amounts = [&] {
        std::vector<qint64> amounts;
        for (const LoanEntry& entry : waitFor(credit.statement(u"bat"_s)))
            amounts.push_back(entry.amount.value);
        return amounts;
    };
    EXPECT_THAT(amounts(), ElementsAre(-20'000, -5));
    till.isOffline = true;
    EXPECT_THAT(amounts(), testing::UnorderedElementsAre(-20'000, -10'000));
}

TEST(LoanPolicy, ChangesFollowTheVersionThatWasRead) {
    Counter till;
    LoanPolicyDesk& desk = till.module.loanPolicy();
    EXPECT_FALSE(desk.save({}).isEmpty());
    EXPECT_FALSE(till.shop.answer(WarnAtCreditLimitQuery{}));
    till.json = R"({"policy": {"default_limit": {"amount": 200000}, "warn_at_limit": true}})";
    waitFor(desk.read());
    EXPECT_EQ(*desk.policy(), (LoanPolicy{Tugriks(200'000), true}));
    EXPECT_TRUE(till.shop.answer(WarnAtCreditLimitQuery{}));
    EXPECT_EQ(desk.save({}), QString());
    EXPECT_EQ(desk.save({}), QString());
    EXPECT_EQ(till.queued().back()["if_match"], "\"8\"");
}

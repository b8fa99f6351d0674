/*
 * Works the members' pages as somebody at the till would: each test shows a page, presses and
 * types by key, and then looks at the page or at the module behind it. The fixture holds a
 * MembersTill and the stage that shows the page, so a test can also change the server's answers,
 * the roles or the open day while the page is up. Requests run on the event loop, which is why
 * steps that depend on an answer wait with settle() or until(). Pictures are kept along the way.
 */
#include <gtest/gtest.h>

#include "app/kit/fields/amount_field.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/marks/label.h"
#include "app/kit/overlays/layer.h"
#include "app/kit/painted_parts.h"
#include "app/members/ui/member_editor.h"
#include "tests/kit/shown_stage.h"
#include "tests/members/members_till.h"
#include "tests/support/pictures.h"

using namespace zeq;

namespace {

/// Somebody at the members' pages.
class MembersScreens : public testing::Test {
  protected:
    MembersScreens() { till.readList(twoMembers); }
    // Builds the page anew on a fresh stage; an earlier stage is destroyed with all that was typed
    // there. An id that no page has leaves the stage as it was.
    void show(const QString& page, QSize size = {1366, 768}) {
        for (const ModulePage& each : memberPages({till.module, till.shop})) {
            if (each.id == page) stage.emplace(each.make(nullptr), size);
        }
        settle();
    }
    void press(const QString& key) { stage->press(key); }
    // Sends real key presses to whatever has the focus. They go through toLatin1(), so only Latin
    // text and digits can be typed. A missing field ends this helper but not the test that called
    // it.
    void type(const QString& key, const QString& text) {
        const Spot field = stage->spot(key);
        ASSERT_TRUE(field) << key.toStdString();
        field.focus();
        for (const QChar character : text)
            QTest::keyClick(QApplication::focusWidget(), character.toLatin1());
        settle();
    }
    bool shows(const QString& key) { return bool(stage->spot(key)); }
    void picture(const QString& name) { keepPictures(u"members-"_s + name, stage->stage, stage->theme); }
    const Members& members() { return *till.module.members().profiles(); }

    // Stands before the stage, so that the page on it is destroyed while the till is still there.
    MembersTill till;
    std::optional<ShownStage> stage;
};

}  // namespace

TEST_F(MembersScreens, AMemberIsAddedWithTheirConsent) {
    show(u"customers.customers"_s);
    picture(u"1-list"_s);
    press(u"customers-new"_s);
    type(u"customer-name"_s, u"Bold"_s);
    press(u"customer-save"_s);
    EXPECT_EQ(members().size(), 2u) << "nobody asked the member";
    press(u"customer-consent"_s);
    // The same number as Бат's, who has it stored as 9911-2233.
    type(u"customer-phone"_s, u"99112233"_s);
    press(u"customer-save"_s);
    EXPECT_TRUE(shows(u"customer-save-anyway"_s)) << "there is such a phone already";
    picture(u"2-duplicate"_s);
    press(u"customer-save-anyway"_s);
    EXPECT_EQ(members().size(), 3u);
    EXPECT_FALSE(shows(u"customer-name"_s));
}

TEST_F(MembersScreens, WhoWasLookedForInVainIsRegistered) {
    show(u"customers.customers"_s);
    // What was searched for is all digits, so the new form has to take it as the phone and leave
    // the name empty.
    type(u"customers-search"_s, u"95001122"_s);
    press(u"customers-new"_s);
    const auto textIn = [&](const QString& key) {
        return dynamic_cast<KitTextField&>(*stage->spot(key).widget).text();
    };
    EXPECT_EQ(textIn(u"customer-phone"_s), u"95001122"_s);
    EXPECT_EQ(textIn(u"customer-name"_s), QString());
}

/// While somebody is registered at the payment, other tills register members, too.
TEST_F(MembersScreens, OnlyWhoWasSavedInTheFormIsPicked) {
    show(u"customers.customers"_s);
    // Two levels: the outer one is empty until the dialogue is over, the inner one when it ended
    // without a saved member.
    std::optional<std::optional<QString>> picked;
    const auto begin = [&](Flows& flows) {
        picked.reset();
        // The lambda captures nothing and gets all it needs as parameters. Its closure is gone
        // after this statement while the coroutine still runs, so captures would dangle;
        // parameters live in the coroutine's own frame.
        flows.start([](MembersDesk desk, const QWidget* from,
                       std::optional<std::optional<QString>>& picked) -> Task<> {
            const RegisterMemberCommand command{{}, from, u"88"_s};
            picked = co_await registerMember(desk, command);
        }({till.module, till.shop}, &stage->stage, picked));
        settle();
        // Another till's Ариун arrives while the form is open. A form that picked whoever is new
        // in the list would choose her.
        till.readList(
            R"([{"id":"ariun","name":"Ариун"},{"id":"bat","name":"Бат"},{"id":"dorj","name":"Дорж"}])");
    };
    Flows flows;
    begin(flows);
    press(u"customer-cancel"_s);
    // Cancelling may ask first whether to drop what was entered, so both ways are followed until
    // the dialogue has ended.
    until([&] { return picked.has_value() || shows(u"question-yes"_s); });
    if (!picked) press(u"question-yes"_s);
    until([&] { return picked.has_value(); });
    EXPECT_EQ(*picked, std::nullopt);

    begin(flows);
    type(u"customer-name"_s, u"Zaya"_s);
    press(u"customer-consent"_s);
    press(u"customer-save"_s);
    until([&] { return picked.has_value(); });
    ASSERT_TRUE(*picked);
    // The list now holds members from elsewhere, too, so the picked id has to lead to the name
    // that was typed here.
    EXPECT_EQ(std::ranges::find(members(), **picked, &MemberProfile::id)->name, u"Zaya"_s);
}

TEST_F(MembersScreens, ADebtIsRepaidAndWrittenOff) {
    show(u"customers.customers"_s);
    press(u"customers-edit"_s);
    ASSERT_TRUE(shows(u"member-loan-repay"_s));
    picture(u"3-member"_s);
    press(u"customer-delete"_s);
    EXPECT_FALSE(shows(u"question-yes"_s)) << "who owes stays";
    press(u"member-loan-repay"_s);
    type(u"repayment-amount"_s, u"95000"_s);
    EXPECT_TRUE(shows(u"repayment-too-much"_s));
    // With 95'000 against a debt of 90'000 the return key must not confirm, so the form has to be
    // open still.
    stage->key(Qt::Key_Return);
    ASSERT_TRUE(shows(u"repayment-confirm"_s));
    press(u"repayment-full"_s);
    // Typing after the button for the whole debt has to replace its amount: 90'000 - 9'000 leaves
    // the 81'000 checked below.
    type(u"repayment-amount"_s, u"9000"_s);
    picture(u"4-repayment"_s);
    // The day is closed while the form is open, so it has to be checked at the confirmation and
    // not only when the form opens.
    till.isDayOpen.set(false);
    press(u"repayment-confirm"_s);
    EXPECT_EQ(till.module.credit().debtOf(u"bat"_s), Tugriks(90'000)) << "no day would count it";
    till.isDayOpen.set(true);
    press(u"repayment-confirm"_s);
    EXPECT_EQ(till.module.credit().debtOf(u"bat"_s), Tugriks(81'000));

    press(u"member-loan-write-off"_s);
    type(u"member-loan-reason"_s, u"left"_s);
    picture(u"5-write-off"_s);
    press(u"member-loan-confirm"_s);
    EXPECT_EQ(till.module.credit().debtOf(u"bat"_s), Tugriks());
    EXPECT_FALSE(shows(u"member-loan-repay"_s));
}

/// Whoever asks for a debt has to say what it is from, and whoever takes a payment back, which one it is.
TEST_F(MembersScreens, AStatementSaysHowADebtWasPaidAndWhyThatWasTakenBack) {
    // One body for both requests of this page: the list reads "customers" from it, the statement
    // "entries".
    till.json = QByteArray(R"({"customers":)") + twoMembers + R"(,"entries":[
        {"id":"e2","customer_id":"bat","entry_type":"reversal","amount":{"amount":5000},"balance_after":
         {"amount":90000},"reason":"Шилжүүлэг ирээгүй","reverses_entry_id":"e0","actor_label":"Болд",
         "occurred_at":"2026-01-02T02:00:00Z","recorded_at":"2026-01-02T02:00:00Z"},
        {"id":"e1","customer_id":"bat","entry_type":"repayment","amount":{"amount":-30000},"balance_after":
         {"amount":85000},"payment_method_id":"cash","actor_label":"Номин",
         "occurred_at":"2026-01-01T02:00:00Z","recorded_at":"2026-01-01T02:00:00Z"}]})";
    show(u"customers.customers"_s);
    press(u"customers-edit"_s);
    until([&] { return shows(u"member-loan-history-row-e1"_s); });
    // The rows are painted inside one widget and aren't widgets of their own, so text and place
    // are asked of the painted part.
    const auto row = [&](const char16_t* id) {
        const Spot spot = stage->spot(u"member-loan-history-row-"_s + QString::fromUtf16(id));
        return dynamic_cast<PaintedParts*>(spot.widget)->part(spot.part);
    };
    EXPECT_TRUE(row(u"e1").name.contains(u"Хэлбэр Бэлэн мөнгө"_s));
    EXPECT_TRUE(row(u"e2").name.contains(u"Шалтгаан Шилжүүлэг ирээгүй"_s));
    constexpr double twoLines = 70;
    EXPECT_GT(row(u"e1").box.height(), twoLines) << "in one line most of it has no room";
    revealInScrollArea(stage->spot(u"member-loan-history-row-e1"_s).widget, row(u"e1").box);
    settle();
    picture(u"3-statement"_s);
    press(u"member-loan-history-total-amount"_s);
    // The sum of both rows: -30 000 and 5 000 give -25 000.
    press(u"member-loan-history-total-amount-sum"_s);
    const Spot total = stage->spot(u"member-loan-history-total-amount"_s);
    EXPECT_EQ(dynamic_cast<PaintedParts*>(total.widget)->part(total.part).name, u"Дүн -25 000 ₮");
    picture(u"3-total"_s);

    press(u"member-loan-reverse-e1"_s);
    settle();
    const QWidget* prompt = stage->spot(u"member-loan-prompt"_s).widget;
    // The visible part has to be as tall as the prompt, or some of it would be cut off by the
    // scroll area.
    EXPECT_EQ(prompt->visibleRegion().boundingRect().height(), prompt->height());
    picture(u"3-reverse"_s);
    type(u"member-loan-reason"_s, u"wrong"_s);
    press(u"member-loan-confirm"_s);
    // The payment of 30'000 is taken back, so the debt of 90'000 rises by it.
    EXPECT_EQ(till.module.credit().debtOf(u"bat"_s), Tugriks(120'000));
    EXPECT_TRUE(layerOf(&stage->stage).notices()->back().text.contains(u"«Мөнгө гаргах»"_s))
        << "the other till's drawer expects it";
}

TEST_F(MembersScreens, LevelsAreTheOwners) {
    show(u"customers.tiers"_s);
    press(u"tiers-new"_s);
    type(u"tier-name"_s, u"VIP"_s);
    press(u"tier-loan"_s);
    type(u"tier-loan-limit"_s, u"300000"_s);
    picture(u"6-tier"_s);
    press(u"tier-save"_s);
    // The fixture has two levels, and the new one is there at once, before any answer.
    EXPECT_EQ(till.module.tiers()->size(), 3u);
    EXPECT_FALSE(shows(u"tier-name"_s));
    picture(u"7-tiers"_s);
    // The page stays open while the rights change, so the button has to go by who is signed in
    // now.
    till.signIn({});
    settle();
    press(u"tiers-new"_s);
    EXPECT_FALSE(shows(u"tier-name"_s));
}

/// Saving a level gives its terms to whom the till knows to be on it: nobody else may get them.
TEST_F(MembersScreens, WhoeverChangesALevelSeesWhoIsOnItNow) {
    show(u"customers.tiers"_s);
    // Ends the reading with the old list first. The new level of Бат can then only arrive because
    // pressing the row reads the list again.
    waitFor(till.module.members().read());
    till.json = R"({"customers":[{"id":"bat","name":"Бат","version":5,"tier_id":"plain"}]})";
    press(u"tiers-row-gold"_s);
    until([&] { return members().find(u"bat"_s)->tierId == u"plain"_s; });
}

/// The large button below saves all that stands in the window.
TEST_F(MembersScreens, AMembersCreditIsSavedWithTheMember) {
    till.json = R"({"policy": {"default_limit": {"amount": 200000}}})";
    show(u"customers.customers"_s);
    press(u"customers-row-dorj"_s);
    press(u"customers-edit"_s);
    // The limit offered with the switch comes from the policy, so it has to be there before the
    // switch is pressed.
    until([&] { return till.module.loanPolicy().policy()->has_value(); });
    press(u"member-credit-enabled"_s);
    const auto limit = [&] {
        return stage->stage.findChild<AmountField*>(u"member-credit-limit"_s)->amount();
    };
    EXPECT_EQ(limit(), Tugriks(200'000)) << "credit begins with the limit that the business gives";
    EXPECT_FALSE(shows(u"member-credit-note"_s));
    picture(u"3-credit"_s);
    press(u"customer-cancel"_s);
    ASSERT_TRUE(shows(u"question-yes"_s)) << "what was set would be gone";
    // Staying keeps the form and what was set in it; the count taken next shows that only the save
    // button sends anything.
    press(u"question-no"_s);
    const size_t before = till.queued().size();
    press(u"customer-save"_s);
    settle();
    // Only the credit was changed, so only the terms are queued. A second record would be a
    // needless change of the member.
    ASSERT_EQ(till.queued().size(), before + 1) << "nothing else was changed";
    EXPECT_EQ(till.queued().back()["path"], "/customers/dorj/loan/terms");
    EXPECT_EQ(till.queued().back()["body"]["credit_limit"]["amount"], 200'000);
    EXPECT_EQ(till.module.members().profiles()->find(u"dorj"_s)->creditLimit, Tugriks(200'000));
    // Saving leaves the window open but with nothing unsaved, so now it closes without the
    // question.
    press(u"customer-cancel"_s);
    EXPECT_FALSE(shows(u"question-yes"_s));
    EXPECT_FALSE(shows(u"customer-save"_s));
}

/// Nobody gives credit without end by pressing a switch.
TEST_F(MembersScreens, ALevelThatBeginsWithCreditHasTheUsualLimit) {
    till.json = R"({"policy": {"default_limit": {"amount": 200000}}})";
    show(u"customers.tiers"_s);
    press(u"tiers-row-plain"_s);
    until([&] { return till.module.loanPolicy().policy()->has_value(); });
    press(u"tier-loan"_s);
    // The switch has put in the usual limit, so there is nothing to warn of. A limit of 0 means
    // credit without end, and the note appears as soon as it is typed.
    EXPECT_FALSE(shows(u"tier-loan-endless"_s));
    type(u"tier-loan-limit"_s, u"0"_s);
    EXPECT_TRUE(shows(u"tier-loan-endless"_s));
    picture(u"6-endless"_s);
    type(u"tier-loan-limit"_s, u"5000"_s);
    press(u"tier-save"_s);
    EXPECT_EQ(till.queued().back()["body"]["loan_limit"]["amount"], 5000);
}

TEST_F(MembersScreens, WhileTheServerIsAskedNothingIsSaidToBeMissing) {
    till.signIn({});
    show(u"customers.customers"_s);
    // Holds the statement's request, which keeps the page between asking and knowing for as long
    // as the test needs.
    const auto answer = till.http.holdNext();
    press(u"customers-edit"_s);
    const auto empty = [&] {
        const auto* label = dynamic_cast<const Label*>(stage->spot(u"member-loan-empty"_s).widget);
        // Without a label this gives an empty text, which would also end the wait below; the last
        // check tells the two apart.
        return label ? label->text() : QString();
    };
    EXPECT_EQ(empty(), u"Уншиж байна…"_s);
    // An answer without entries: only now may the page say that there are none.
    answer.give({});
    until([&] { return empty() != u"Уншиж байна…"_s; });
    EXPECT_EQ(empty(), u"Кредитийн гүйлгээ алга."_s);
}

TEST_F(MembersScreens, RulesOfCreditAreSaved) {
    till.json = R"({"policy": {"default_limit": {"amount": 200000}, "warn_at_limit": true}})";
    show(u"settings.loanPolicy"_s);
    until([&] { return shows(u"loan-policy-limit"_s); });
    settle();
    // Only the warning is switched. The limit of 200'000 was never touched in the form and has to
    // be saved as it was read.
    press(u"loan-policy-warn"_s);
    picture(u"8-policy"_s);
    press(u"loan-policy-save"_s);
    EXPECT_EQ(*till.module.loanPolicy().policy(), (LoanPolicy{Tugriks(200'000), false}));
    show(u"customers.loyalty"_s);
    picture(u"9-loyalty"_s);
}

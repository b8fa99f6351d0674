/*
 * Tests that some work is left to owners, even against a manager who holds all rights. Each case
 * is a piece of work with the refusal expected for it, run through tryOut() while the role of the
 * signed-in person is changed at the server. Whether the till hears of that change is what
 * separates the steps: makeOwner() pulls it in, makeOwnerAtServer() leaves the till with what it
 * knew.
 */
#include "app/admin/staff_office.h"
#include "app/fiscal/branch_setup.h"
#include "app/members/member_editing.h"
#include "app/members/members_module.h"
#include "app/server/till_access.h"
#include "tests/shell/office_and_till.h"

namespace zeq {
namespace {

Answer textOf(const std::optional<Refusal>& refusal) {
    return refusal ? Answer(refusal->text) : Answer();
}

Answer addTier(Till& till) {
    return textOf(till.members().editing().saveTier({.name = u"Мөнгөн"_s, .pointsEnabled = true}));
}
Answer allowCredit(Till& till) {
    // Needs at least one member, so the profiles must have been read before. The loan setting is
    // flipped, so a repeated run still changes something.
    const MemberProfile& member = till.members().members().profiles()->front();
    return textOf(
        waitFor(till.members().editing().saveCreditTerms(member.id, !member.loanEnabled, Tugriks(90'000))));
}
// Returns no refusal itself. One can only come as a Barred thrown on the way, which tryOut() turns
// into its text.
Answer showShop(Till& till) {
    MerchantFiscalSettings settings;
    settings.location = MerchantLocation{.latitude = u"47.91"_s, .longitude = u"106.91"_s};
    till.host().write(SaveBranchFiscalChange{{}, till.host().answer(CurrentBranchQuery{})->id, settings});
    return {};
}

// A case without a key has nothing on the screen to look at, and those checks are skipped.
struct Case {
    const char* name;
    std::function<Answer(Till& till)> work;
    QString refusal;
    QString page = {};
    QString key = {};
};

class Owners : public OfficeAndTill {
  protected:
    void makeOwnerAtServer(bool isOwner) {
        shop::Book& book = server.cafe().book;
        const QString id = (*till->access().signedIn())->staffId;
        Json person = *book.find(u"staff"_s, id);
        // Replaces the whole list of roles, so the person is either owner or manager, not both.
        person["role_ids"] = {shop::sampleId(isOwner ? u"role-owner"_s : u"role-manager"_s)};
        book.amend(u"staff"_s, id, person);
    }
    void makeOwner(bool isOwner) {
        makeOwnerAtServer(isOwner);
        waitFor(till->sync().pull().pullOnce());
        until([&] {
            const auto& person = *till->access().signedIn();
            return person && person->isOwner() == isOwner;
        });
        settle();
    }
};

// Every right together doesn't make an owner: not on the screen, nor in the till, nor at the server.
TEST_F(Owners, DoAloneWhatNoRightOpens) {
    const Case cases[] = {
        {"tier", addTier, u"Түвшинг зөвхөн эзэмшигч тохируулна."_s, u"customers.tiers"_s, u"tiers-new"_s},
        {"credit", allowCredit, u"Буцаалт, тэглэлтийг зөвхөн эзэмшигч хийнэ."_s},
        {"place", showShop, u"Энэ тохиргоог зөвхөн эзэмшигч өөрчилнө."_s},
    };
    grant(allRights());
    waitFor(till->members().members().read());
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        makeOwner(false);
        if (!c.key.isEmpty()) EXPECT_FALSE(isOpen(c.page, c.key));
        EXPECT_EQ(tryOut(c.work), c.refusal);

        // The till still takes the person for an owner and does the work, but the server has
        // changed its mind before it is sent. The refusal must come from there, naming the owner
        // as what was missing.
        makeOwner(true);
        EXPECT_EQ(tryOut(c.work), Answer());
        makeOwnerAtServer(false);
        server.knowsPresentRightsOnly = true;
        EXPECT_EQ(missedByServer(), std::set<QString>{u"owner"_s});
        server.knowsPresentRightsOnly = false;

        // The refused work was put aside above, so the empty set at the end speaks for this last
        // attempt alone.
        makeOwner(true);
        if (!c.key.isEmpty()) EXPECT_TRUE(isOpen(c.page, c.key));
        EXPECT_EQ(tryOut(c.work), Answer());
        EXPECT_EQ(missedByServer(), std::set<QString>());
    }
}

}  // namespace
}  // namespace zeq

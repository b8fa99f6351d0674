/*
 * Checks how points are earned, spent, adjusted and taken back, and how the programme's rules are
 * changed. The fixture adds the preview's tables to an ordinary till and loads two members, of
 * whom only Бат is on a level with points. Sales reach the ledger as changes written through the
 * shop, adjustments through the ledger itself. The last test leaves the tables out and shows that
 * the same requests then find no programme.
 */
#include <gtest/gtest.h>

#include "app/database/preview_tables.h"
#include "tests/members/members_till.h"

namespace zeq {
namespace {

/// The points of members, which only a preview keeps.
class PointsTest : public testing::Test {
  protected:
    MembersTill till;
    PointsLedger& points = till.module.points();

    PointsTest() {
        addPreviewTables(till.database);
        till.readList(R"([{"id":"bat","name":"Бат","tier_id":"plain"},{"id":"dorj","name":"Дорж"}])");
    }
    // The last argument has to be a reason that the programme lists, as the test of unknownReason
    // shows.
    std::optional<LoyaltyFailure> adjust(qint64 amount) {
        return points.adjust(u"bat"_s, amount, u" "_s, u"Бусад"_s);
    }
    PointsEntry newest() { return points.entriesOf(u"bat"_s).at(0); }
};

TEST_F(PointsTest, AreEarnedAndSpentByTheProgramme) {
    const LoyaltyProgram& program = *points.program();
    // One point for each full 100, rounded down: 199 gives 1 and 99 gives none.
    for (const auto& [amount, earned] : std::map<int, int>{{10'000, 100}, {199, 1}, {99, 0}, {0, 0}})
        EXPECT_EQ(loyaltyPointsFor(program, Tugriks(amount)), earned) << amount;
    EXPECT_EQ(till.shop.write(AwardPointsChange{{}, u"bat"_s, 300, u"S-1"_s}), std::nullopt);
    EXPECT_EQ(till.shop.write(AwardPointsChange{{}, u"dorj"_s, 300, u"S-1"_s}), LoyaltyFailure::pointsOff);
    const auto spend = [&](qint64 amount) {
        return till.shop.write(RedeemPointsChange{{}, u"bat"_s, amount, u"S-2"_s});
    };
    // At 99 the minimum is what stops it, as 300 points are there. Then 300 - 200 - 40 leaves 60,
    // in three entries: what was refused leaves no trace.
    EXPECT_EQ(spend(99), LoyaltyFailure::belowMinimum);
    EXPECT_EQ(spend(301), LoyaltyFailure::insufficientPoints);
    EXPECT_EQ(spend(200), std::nullopt);
    till.shop.write(TakePointsBackChange{{}, u"bat"_s, 40, u"RT-0001"_s});
    EXPECT_EQ(till.shop.answer(PointsBalancesQuery{})[u"bat"_s], 60);
    EXPECT_EQ(points.entriesOf(u"bat"_s).size(), 3u);
    EXPECT_TRUE(till.queued().empty());
}

TEST_F(PointsTest, NeedTheOwnerForManyAndTheBalanceBefore) {
    till.signIn({u"manager"_s});
    // 500 is the most that a manager may give alone. Taking 501 from a balance of 500 fails for
    // the balance, which is checked before the owner is asked for.
    EXPECT_EQ(adjust(500), std::nullopt);
    EXPECT_EQ(adjust(501), LoyaltyFailure::ownerRequired);
    EXPECT_EQ(adjust(-501), LoyaltyFailure::insufficientPoints) << "nobody approves what can't be";
    EXPECT_EQ(adjust(0), LoyaltyFailure::invalidPoints);
    EXPECT_EQ(points.adjust(u"bat"_s, 1, {}, u"Учир"_s), LoyaltyFailure::unknownReason);
    till.signIn({u"owner"_s});
    EXPECT_EQ(adjust(501), std::nullopt);
    // 500 + 501 makes 1001, so this takes the balance to exactly 0.
    EXPECT_EQ(adjust(-1001), std::nullopt) << "the whole balance may go";
    EXPECT_EQ(points.balanceOf(u"bat"_s), 0);
}

TEST_F(PointsTest, AreTakenBackOnce) {
    till.shop.write(AwardPointsChange{{}, u"bat"_s, 300, u"S-1"_s});
    till.shop.write(RedeemPointsChange{{}, u"bat"_s, 300, u"S-2"_s});
    // Kept now, because the reversal becomes the newest entry itself; newest() then stands for the
    // reversal, which can't be reversed in turn.
    const qint64 spent = newest().number;
    EXPECT_EQ(points.reverse(spent), std::nullopt);
    EXPECT_EQ(newest().points, 300);
    EXPECT_EQ(newest().reason, u"Оноогоор төлсөн");
    EXPECT_EQ(newest().reference, u"S-2");
    EXPECT_EQ(points.reverse(spent), LoyaltyFailure::alreadyReversed);
    EXPECT_EQ(points.reverse(newest().number), LoyaltyFailure::reversalOfReversal);
    EXPECT_EQ(points.reverse(99), LoyaltyFailure::unknownEntry);
}

TEST_F(PointsTest, FollowAProgrammeThatTheOwnerChanges) {
    LoyaltyProgram program = *points.program();
    program.pointsPerUnit = 0;
    // Points per unit at 0 while the unit still has an amount is refused, and the field to blame
    // is named. Only both at 0 are valid.
    EXPECT_EQ(points.saveProgram(program)->field, u"loyalty-points-per-unit");
    program.unitAmount = {};
    // Reasons are trimmed, empty ones dropped, and of two that differ only in case the first
    // stays: four become two.
    program.adjustmentReasons = {u" Алдаа "_s, {}, u"алдаа"_s, u"Бэлэг"_s};
    EXPECT_EQ(points.saveProgram(program), std::nullopt) << "both at 0 turn earning off";
    EXPECT_EQ(points.program()->adjustmentReasons, QStringList({u"Алдаа"_s, u"Бэлэг"_s}));
    EXPECT_EQ(points.program()->version, 2);
    // This copy still carries the version from before the save above, so saving it again is
    // refused. The manager below sends the current version and is refused for the role.
    EXPECT_EQ(points.saveProgram(program)->field, staleProgram);
    till.signIn({u"manager"_s});
    EXPECT_NE(points.saveProgram(*points.program()), std::nullopt);
}

TEST(ShopTill, HasNoPoints) {
    MembersTill till;
    till.readList(twoMembers);
    EXPECT_FALSE(till.shop.answer(LoyaltyProgramQuery{})->active);
    EXPECT_EQ(till.shop.write(AwardPointsChange{{}, u"bat"_s, 300, u"S-1"_s}), LoyaltyFailure::programOff);
    EXPECT_TRUE(till.shop.answer(PointsBalancesQuery{}).empty());
}

}  // namespace
}  // namespace zeq

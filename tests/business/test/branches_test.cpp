/*
 * Checks for whom a till files and where it sells when the office moves it to another branch, and
 * who can be booked when staff move. The fixture opens a day at the café's till; `amendBranch` and
 * `giveTill` then change the records on the office's side, which the till has yet to hear of. Most
 * tests close the day to let the new branch take effect, and compare `branch()` and `filedFor()`
 * with what they expect.
 */
#include <gtest/gtest.h>

#include "app/admin/branch.h"
#include "app/admin/staff_office.h"
#include "app/bookings/bookings.h"
#include "app/drawer/drawer_module.h"
#include "app/fiscal/merchant.h"
#include "app/inventory/storage.h"
#include "app/receipts/returns.h"
#include "app/sale/order_edits.h"
#include "app/sample/reference_data.h"
#include "app/server/till_access.h"
#include "app/sync/refusals.h"
#include "app/sync/sync.h"
#include "tests/business/played_business.h"

namespace zeq {
namespace {

/// A till of the café that the office gives to the branch at Zaisan, which another company may own.
class BetweenBranches : public testing::Test {
  protected:
    BetweenBranches() {
        till_.taxService().merchants.push_back({theirs_, u"Өөр компани"_s});
        // Whether it files at all.
        business_.pass(2min);
        signInOwner();
        till_->drawer().openDay(Tugriks(50'000));
    }

    void signInOwner() { till_.signIn(shop::sampleId(u"staff-owner"_s), u"1111"_s); }
    // The whole record is copied and one key replaced, so all others stay as they were. `nullptr`
    // sets the key to null and doesn't remove it.
    void amendBranch(const QString& id, const char* key, const Json& value) {
        Json branch = *business_.book().find(u"branch"_s, id);
        branch[key] = value;
        business_.book().amend(u"branch"_s, id, branch);
    }
    // The till's device lies in the book of the server's access, not in that of the business, so
    // `amendBranch` can't reach it.
    void giveTill(const QString& branch) {
        shop::Book& devices = business_.server().access().book();
        Json device = *devices.find(u".device"_s, till_->access().terminal()->deviceId);
        device["branch_id"] = branch;
        devices.put(u".device"_s, device["device_id"].get<QString>(), device);
    }
    void closeDay() {
        DayCloseForm& form = till_->drawer().closeForm();
        // The sales since the opening may leave a gap between the cash expected and the cash in
        // the form; the reason stands ready for it.
        form.reason = CashGapReason::miscount;
        EXPECT_FALSE(till_->drawer().closeDay(till_->drawer().closeOf(form)));
    }
    QString branch() { return till_->host().answer(CurrentBranchQuery{})->id; }

    /// None, with a failure: it was refused.
    std::optional<LocalReceipt> sell(int count = 1) {
        EXPECT_FALSE(editOrder(till_.order(), addProductsToOrder,
                               till_.product(shop::sampleId(u"product-Кола 0.5 л"_s)), count));
        const SaleOutcome outcome = till_.sell();
        if (const auto* refusal = std::get_if<SaleRefusal>(&outcome)) {
            ADD_FAILURE() << refusal->text.toStdString();
            return {};
        }
        return std::get<LocalReceipt>(outcome);
    }
    ReturnOutcome takeOneBack(const LocalReceipt& sale) {
        ReturnRequest request{.sale = sale, .quantities = {{0, Thousandths(1000)}}, .reason = u"Гэмтэлтэй"_s};
        request.restock.insert(0);
        request.refunds = allocateRefunds(refundablePayments(sale, {}),
                                          returnLineAmount(sale.totals.lines[0], {}, Thousandths(1000)));
        return business_.finish(till_->host().carryOut(SaveReturnCommand{{}, std::move(request)}));
    }
    // Reads the last receipt filed, so there has to be one already.
    QString filedFor() { return till_.taxService().receipts().back()["merchantTin"].get<QString>(); }

    const QString cafe_ = shop::sampleId(u"branch-peace"_s), zaisan_ = shop::sampleId(u"branch-zaisan"_s);
    const QString ours_ = QLatin1StringView(sample::taxpayers()[0].code);
    const QString theirs_ = QLatin1StringView(sample::taxpayers()[1].code);
    PlayedBusiness business_{*parseIso(u"2026-05-05T02:00:00Z"_s), 1, 7};
    // Refers into `business_`, which therefore has to be declared before it.
    PlayedTill& till_ = *business_.tills()[0];
};

// The sale before the move shows that the café files for `ours_` without a number of its own. Then
// eight rounds of 15 seconds make two minutes, in which the news of Zaisan may arrive at any
// point; each receipt must still name the old taxpayer. Only closing the day brings the till to
// its new branch.
TEST_F(BetweenBranches, TheOldBranchKeepsItsTaxpayerUntilTheDayIsOver) {
    amendBranch(cafe_, "fiscal_merchant_tin", nullptr);
    amendBranch(zaisan_, "fiscal_merchant_tin", theirs_);
    business_.pass(2min);
    business_.synchronise();
    sell();
    EXPECT_EQ(filedFor(), ours_);
    giveTill(zaisan_);
    // The till hears of its new branch in several ways, each at a time of its own.
    for (int round = 0; round < 8; ++round) {
        business_.finish(till_->host().carryOut(SyncPullCommand()));
        business_.pass(15s);
        ASSERT_TRUE(sell()) << "round " << round;
        EXPECT_EQ(filedFor(), ours_);
    }
    closeDay();
    EXPECT_EQ(branch(), zaisan_);
}

// The till hears of its move while the line is up and loses the line before it closes the day, so
// it has to change branches with what it already holds. Zaisan has no taxpayer of its own here,
// and the receipt is filed for `ours_`.
TEST_F(BetweenBranches, ATillThatMovesWithoutALineSellsInItsNewBranchAtOnce) {
    amendBranch(zaisan_, "fiscal_merchant_tin", nullptr);
    giveTill(zaisan_);
    business_.pass(2min);
    business_.synchronise();
    till_.line().state = PlayedLine::down;
    closeDay();
    EXPECT_EQ(branch(), zaisan_);
    till_->drawer().openDay(Tugriks(50'000));
    const auto sale = sell();
    ASSERT_TRUE(sale);
    EXPECT_EQ(sale->branchId, zaisan_);
    EXPECT_EQ(filedFor(), ours_);
}

// Taking back one of two pieces files a new receipt. By then the café has another taxpayer and
// another branch number, and the till is in Zaisan, yet the new receipt must carry what the first
// one had. So `number` is read before the office changes anything.
TEST_F(BetweenBranches, AReceiptIsReplacedForTheCompanyThatFiledIt) {
    const auto sale = sell(2);
    ASSERT_TRUE(sale);
    const QString number = till_.taxService().receipts().back()["branchNo"].get<QString>();
    // The office has found out whose café it is, and the till has gone.
    amendBranch(cafe_, "fiscal_merchant_tin", theirs_);
    amendBranch(cafe_, "fiscal_branch_no", "009");
    giveTill(zaisan_);
    business_.pass(2min);
    business_.synchronise();
    closeDay();
    till_->drawer().openDay(Tugriks(50'000));
    ASSERT_EQ(branch(), zaisan_);
    const ReturnOutcome outcome = takeOneBack(*sale);
    if (const auto* refusal = std::get_if<ReturnRefusal>(&outcome)) FAIL() << refusal->text.toStdString();
    EXPECT_EQ(filedFor(), ours_);
    EXPECT_EQ(till_.taxService().receipts().back()["branchNo"].get<QString>(), number);
    business_.synchronise();
    // The server, too, has to accept a return from a till that has left the branch of the sale.
    EXPECT_TRUE(readRefusals(till_.database()).empty());
}

TEST_F(BetweenBranches, NobodyIsBookedWithWhoWorksElsewhereFromNowOn) {
    const QString id = shop::sampleId(u"staff-barista"_s);
    EXPECT_FALSE(
        till_->host().write(SetStaffBookableChange{{}, id, u"Анударь"_s, {}, true, u"#7361E6"_s, {}}));
    // Who is missing among the resources and who is there but inactive both count as not bookable.
    const auto isBookable = [&] {
        const auto& resources = *till_->host().answer(BookingResourcesQuery{});
        const auto found = std::ranges::find(resources, std::optional(id), &BookingResource::staffId);
        return found != resources.end() && found->active;
    };
    EXPECT_TRUE(isBookable());
    // First away to Zaisan, then back to the café: being bookable has to return by itself, as
    // nobody sets it a second time.
    for (const auto& [workplace, isHere] : {std::pair(zaisan_, false), {cafe_, true}}) {
        const auto& staff = *till_->staff().staff();
        // Read anew in each round, so that the second save builds on what the first has left.
        StaffMember member = *std::ranges::find(staff, id, &StaffMember::id);
        member.branchId = workplace;
        EXPECT_EQ(business_.finish(till_->staff().save({.member = member})), std::nullopt);
        EXPECT_EQ(isBookable(), isHere);
    }
}

}  // namespace
}  // namespace zeq

/*
 * Follows a sale in the preview till into what hangs on it: the member's points, the stock of a
 * bundle's parts and the mark on printed papers. The first two tests read a figure before the sale
 * and compare it afterwards, so they do not depend on the amounts the preview starts with.
 */
#include "app/database/database.h"
#include "app/members/members_module.h"
#include "app/printing/paper_mark.h"
#include "tests/preview/preview_till.h"

namespace zeq {
namespace {

TEST_F(PreviewTill, TakesBackTheShareOfThePoints) {
    const auto& members = *till->host().answer(MembersQuery{});
    const auto member = std::ranges::find_if(members, &MemberProfile::pointsEnabled);
    ASSERT_NE(member, members.end());
    // Asks again at each call, so the same words give the balance before and after every step.
    const auto points = [&] { return till->members().points().balanceOf(member->id); };
    const qint64 before = points();
    add(u"Круассан", 4000);
    // The member is set before inCash() prices the order, so that the payment fits the order as it
    // is sold.
    editOrder(order(), setOrderMember, std::optional(member->id));
    CheckoutPayment payment = inCash();
    const LoyaltyProgram program = *till->host().answer(LoyaltyProgramQuery{});
    payment.pointsEarned = loyaltyPointsFor(program, payment.tenders[0].amount);
    ASSERT_GT(payment.pointsEarned, 0);
    ASSERT_EQ(sell(payment), QString());
    EXPECT_EQ(points(), before + payment.pointsEarned);

    const LocalReceipt sale = till->host().answer(SaleHistoryQuery{}).page({1}).at(0);
    ASSERT_EQ(refusalOf(request(sale, {{0, Thousandths(1000)}})), QString());
    // One piece of four takes back a quarter of the points, rounded down: of 10 points, 10 / 4 = 2
    // go and 8 stay.
    EXPECT_EQ(points(), before + payment.pointsEarned - payment.pointsEarned / 4);
    ASSERT_EQ(refusalOf(request(sale, {{0, Thousandths(3000)}})), QString());
    // The last three pieces take the rest, with what the rounding left: the other 8 of the 10.
    EXPECT_EQ(points(), before);
}

TEST_F(PreviewTill, SellsABundleFromItsPartsStock) {
    // A copy of the list, which keeps the found bundle valid while the sale goes on.
    const ProductList products = *till->host().answer(CatalogProductsQuery{});
    const auto bundle =
        std::ranges::find_if(products, [](const Product& each) { return each.kind == ItemKind::composite; });
    ASSERT_NE(bundle, products.end());
    const QString part = bundle->components.back().productId;
    const auto stock = [&] {
        const QString storage = saleStorageOfDevice(till->host())->storageId;
        return till->host().answer(StockOfItemsQuery{{}, storage, {part}}).value(part);
    };
    const Thousandths before = stock();
    editOrder(order(), addProductToOrder, *bundle);
    ASSERT_EQ(sell(inCash()), QString());
    // 1000 thousandths are one piece, which holds as long as the bundle has its last part in it
    // once.
    EXPECT_EQ(stock(), before - Thousandths(1000));
}

TEST_F(PreviewTill, MarksItsPapers) {
    EXPECT_EQ(marked(till->database(), {}).blocks.size(), 1u);
    // A database that was not filled as a preview; its papers get no mark.
    Database shop(u":memory:"_s);
    EXPECT_TRUE(marked(shop, {}).blocks.empty());
}

}  // namespace
}  // namespace zeq

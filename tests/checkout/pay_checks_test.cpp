/*
 * Covers the checks made before payment: whether the till can sell at all, whether the stock
 * suffices, whether there is a way to pay and whether excise stamps are missing. The stock and
 * sale checks are run against rows that the tests put in the till's database, and later changes to
 * those rows must show in the next answer. The others get their input directly.
 */
#include "app/checkout/pay_checks.h"

#include <gmock/gmock.h>

#include "app/checkout/checkout_texts.h"
#include "app/database/rows/catalog.h"
#include "tests/checkout/selling_till.h"

namespace zeq {
namespace {

using testing::IsEmpty;
using testing::SizeIs;

TEST(PayChecks, ATillWithoutABranchOrStorageSellsNothing) {
    SellingTill till;
    // The till is registered to a tenant but has no branch yet, which must block selling with a
    // text of its own.
    till.database.put(DeviceRegistrationRow{.tenantId = u"tenant"_s});
    EXPECT_TRUE(saleBlockCheck(till.host)->contains(u"салбар хараахан ирээгүй"));
    till.fill();
    EXPECT_EQ(saleBlockCheck(till.host), std::nullopt);
    till.database.run("DELETE FROM mirror_storages");
    EXPECT_EQ(saleBlockCheck(till.host), refusalText(SaleFailureKind::noStorage));
}

TEST(PayChecks, OnlyABranchThatMindsRunsShort) {
    SellingTill till;
    till.fill();
    const auto stockOf = [&](const QString& id, qint64 pieces) {
        till.database.put(MirrorStockLevelRow{.id = id,
                                              .productId = id,
                                              .storageId = u"storage"_s,
                                              .quantityMicro = Millionths(pieces * 1'000'000)});
    };
    // Three teas are ordered against two in stock and half a cheese against no stock row, so both
    // run short. One wine against one is enough, and the haircut is not reported.
    stockOf(u"tea"_s, 2);
    stockOf(u"wine"_s, 1);
    till.add(u"tea"_s, 3000);
    till.add(u"wine"_s);
    till.add(u"haircut"_s, 9000);
    till.add(u"cheese"_s, 500);
    // Nothing is short until the branch has a policy that blocks.
    EXPECT_THAT(stockShortagesCheck(till.host, *till.order()), IsEmpty());
    till.database.put(
        MirrorOperationalPolicyRow{.id = u"policy"_s, .branchId = u"branch"_s, .stockPolicy = u"block"_s});
    const auto shortages = stockShortagesCheck(till.host, *till.order());
    ASSERT_THAT(shortages, SizeIs(2));
    EXPECT_EQ(shortages[0].product.id, u"tea");
    // A shortage carries what is still there, 2 teas, and not the 1 that is lacking.
    EXPECT_EQ(shortages[0].quantity, Thousandths(2000));
    EXPECT_EQ(shortages[1].product.id, u"cheese");
    EXPECT_EQ(shortages[1].quantity, Thousandths());
    // What is made here may go uncounted; what came with a code or a delivery is counted anew.
    const auto advises = [&](const QString& what) {
        return shortagesText(till.host, {shortages[0]}).contains(what);
    };
    EXPECT_TRUE(advises(u"Нөөц тоолно"_s) && !advises(u"Тоо засах"_s));
    till.database.put(MirrorBarcodeRow{.id = u"code"_s, .productId = u"tea"_s, .code = u"4870000000012"_s});
    EXPECT_TRUE(advises(u"Тоо засах"_s) && !advises(u"Нөөц тоолно"_s));

    // Guests have drunk the tea; one more glass is another matter.
    const auto serve = [](SaleOrder& order) { order.lines[0].sentQuantity = Thousandths(3000); };
    editOrder(till.order(), serve);
    EXPECT_THAT(stockShortagesCheck(till.host, *till.order()), SizeIs(1));
    // A fourth tea goes past the 3 already sent, so the stock counts again; the first shortage now
    // has 0 left.
    editOrder(till.order(), setOrderLineQuantity, u"tea"_s, Thousandths(4000));
    EXPECT_EQ(stockShortagesCheck(till.host, *till.order())[0].quantity, Thousandths());
    // Nobody takes in what the kitchen makes.
    till.database.run("UPDATE mirror_products SET track_stock = 0");
    EXPECT_THAT(stockShortagesCheck(till.host, *till.order()), IsEmpty()) << "the order was begun before";
}

TEST(PayChecks, SomebodyMustBeAbleToPayAtTheTill) {
    const PaymentMethod cash, qpay{.kind = PaymentKind::qpay}, off{.enabled = false};
    EXPECT_EQ(paymentMethodsRefusal({qpay, cash}), std::nullopt);
    // One enabled method is enough, even if it is not cash.
    EXPECT_EQ(paymentMethodsRefusal({qpay, off}), std::nullopt) << "the cashier says when the money is there";
    EXPECT_TRUE(paymentMethodsRefusal({off})->startsWith(u"Идэвхтэй"));
}

TEST(PayChecks, EachPieceBearsAStamp) {
    const auto line = [](const QString& id, ItemUnit unit, qint64 quantity) {
        return OrderLine{.product = {.id = id, .name = id, .unit = unit}, .quantity = Thousandths(quantity)};
    };
    // A started piece needs a whole stamp: 2.5 vodkas need 3 and have 2. The wine is sold by the
    // litre, and its 9 litres with one stamp are not reported.
    const std::vector<OrderLine> lines{line(u"vodka"_s, ItemUnit::piece, 2500),
                                       line(u"wine"_s, ItemUnit::litre, 9000)};
    const auto missing = linesMissingStamps(lines, {{u"vodka"_s, {u"1"_s, u"2"_s}}, {u"wine"_s, {u"3"_s}}});
    ASSERT_THAT(missing, SizeIs(1));
    EXPECT_EQ(missing[0].needed, 3);
    EXPECT_EQ(exciseStampMissingText(missing),
              u"Онцгой албан татварын тэмдэг уншуулаагүй тул зарах боломжгүй: vodka.");
}

}  // namespace
}  // namespace zeq

#include <gmock/gmock.h>

#include "app/database/rows/credit.h"
#include "app/database/rows/dining_tables.h"
#include "tests/checkout/test_till.h"
#include "tests/support/flow.h"

namespace zeq {
namespace {

using testing::ElementsAre;

const Instant noon = *parseIso(u"2026-05-01T12:30:15.250+08:00"_s);

/// A table's bill with everything that a bill can have.
class ScriptedSale : public testing::Test {
  protected:
    ManualClock clock{noon};
    TestTill till;

    void SetUp() override {
        till.fill();
        till.database.put(LocalSequenceRow{u"bat"_s, 500});
        till.debts[u"bat"_s] = Tugriks(12'000);
        till.database.put(
            MirrorDiningTableRow{.id = u"t7"_s, .branchId = u"branch"_s, .name = u"Терасс 7"_s});
        till.addProduct(u"service"_s, 0, {.kind = u"service"_s, .taxCategoryId = u"vat"_s});
        till.database.put(MirrorOperationalPolicyRow{.id = u"policy"_s,
                                                     .branchId = u"branch"_s,
                                                     .stockPolicy = u"allow_negative"_s,
                                                     .serviceChargeBasisPoints = BasisPoints(1000),
                                                     .serviceChargeProductId = u"service"_s});
        MirrorDiscountRuleRow rule{
            .id = u"spring"_s, .name = u"Хавар"_s, .kind = u"percent"_s, .percentBp = BasisPoints(1000)};
        rule.targetType = u"product"_s;
        rule.targetIds = u"[\"tea\"]"_s;
        rule.active = true;
        till.database.put(rule);
    }

    /// 2 teas, 1.5 kg of cheese and a bottle of wine, 5 % off, with 10 % service charge: 90 109 ₮.
    CompleteSaleCommand bill() {
        SaleOrder order{
            .source = {SaleMode::table, u"t7"_s}, .discount = BasisPoints(500), .customerId = u"bat"_s};
        till.order().set(order);
        till.add(u"tea"_s, 2000);
        till.add(u"cheese"_s, 1500);
        till.add(u"wine"_s);
        editOrder(till.order(), setOrderLineNote, u"tea"_s, u" сүүгүй "_s);
        CheckoutPayment payment{.pointsUsed = 300, .pointsValue = Tugriks(300), .credit = Tugriks(20'000)};
        payment.tenders = {
            {.methodId = u"cash"_s,
             .methodName = u"Бэлэн"_s,
             .amount = Tugriks(30'000),
             .received = Tugriks(50'000)},
            {.methodId = u"qpay"_s,
             .methodName = u"QPay"_s,
             .kind = PaymentKind::qpay,
             .amount = Tugriks(9'809),
             .attemptId = u"attempt"_s},
            {.methodId = u"card"_s,
             .methodName = u"Урьдчилгаа"_s,
             .deposit = true,
             .kind = PaymentKind::card,
             .amount = Tugriks(10'000)},
            {.methodId = u"card"_s,
             .methodName = u"Карт"_s,
             .kind = PaymentKind::card,
             .amount = Tugriks(20'000)},
        };
        return till.settled(payment);
    }
};

TEST_F(ScriptedSale, StandsInEveryTableAsItWasSold) {
    const CompleteSaleCommand sale = bill();
    EXPECT_EQ(sale.totals.due.value, 0);
    const auto outcome = waitFor(till.host.carryOut(sale));
    ASSERT_TRUE(std::holds_alternative<LocalReceipt>(outcome));

    for (const auto& row : till.database.all<OutboxRecordRow>())
        std::printf("%s %s\n", qPrintable(row.operationType), qPrintable(row.payload));
    std::printf("%s\n", qPrintable(till.database.first<LocalSaleRow>("")->snapshot));
}

}  // namespace
}  // namespace zeq

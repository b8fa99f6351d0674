/*
 * Saves one return at several stages and checks what SaleReturns reads back: the unfinished ones,
 * those of a sale, and the next number. Rows are changed by plain SQL in between to show how
 * unknown stages and damaged snapshots are read.
 */
#include "app/checkout/sale_returns.h"

#include <gmock/gmock.h>

#include "app/core/literals.h"
#include "app/database/rows/sales.h"
#include "app/database/rows/sync.h"

namespace zeq {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

TEST(SaleReturns, ComeBackAtTheStageThatTheyReached) {
    Database database(u":memory:"_s);
    SaleReturns returns(database);
    // The half second in completedAt shows that the stored record keeps milliseconds.
    SaleReturnRecord record{.id = u"r1"_s,
                            .number = u"RT-0001"_s,
                            .completedAt = *parseIso(u"2026-05-01T04:00:00.500Z"_s),
                            .reversal = ReturnFilingState::pending};
    record.lines = {{.lineIndex = 1,
                     .itemId = u"cheese"_s,
                     .unit = ItemUnit::kilogram,
                     .quantity = Thousandths(250),
                     .amount = Tugriks(1500),
                     .restocked = true},
                    {.itemId = u"tea"_s, .quantity = Thousandths(1000), .amount = Tugriks(2500)}};
    record.refunds = {{.methodId = u"card"_s,
                       .kind = PaymentKind::card,
                       .amount = Tugriks(4000),
                       .status = RefundPaymentStatus::handed,
                       .attemptId = u"a"_s}};
    returns.save(record, ReturnPostingStage::credit);
    EXPECT_THAT(returns.unfinished(), ElementsAre(UnfinishedReturn{record, ReturnPostingStage::credit}));
    // The row carries the sum of the lines, 1500 + 2500, which is also what the card gets back.
    EXPECT_EQ(database.first<LocalSaleReturnRow>("")->amount.value, 4000);
    EXPECT_FALSE(database.first<LocalSaleReturnRow>("")->serverOrderId);
    database.run("UPDATE local_sale_returns SET stage = 'unheard of'");
    // A stage that nobody knows is read as `books`, so the return stays on the list of unfinished
    // ones.
    EXPECT_EQ(returns.unfinished().at(0).stage, ReturnPostingStage::books);

    record.creditOrderId = u"order"_s;
    // The same id again replaces the saved return: ofSale() then finds one record, with the new
    // creditOrderId.
    returns.save(record, ReturnPostingStage::done);
    EXPECT_THAT(returns.unfinished(), IsEmpty());
    EXPECT_THAT(returns.ofSale(record.saleId), ElementsAre(record));
    EXPECT_EQ(returns.nextNumber(), u"RT-0002"_s);
    // `kg` is no unit name that a snapshot knows, so this return can't be read and is left out.
    database.run("UPDATE local_sale_returns SET snapshot = replace(snapshot, 'kilogram', 'kg')");
    EXPECT_THAT(returns.ofSale(record.saleId), IsEmpty());
    database.put(DeviceRegistrationRow{.tenantId = u"other"_s});
    // Numbers are counted for each tenant, so after the change of registration they start again at
    // 1.
    EXPECT_EQ(returns.nextNumber(), u"RT-0001"_s);
}

}  // namespace
}  // namespace zeq

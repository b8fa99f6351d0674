/*
 * Follows money that was charged in failed attempts to pay through random moves between tables,
 * the counter and the held orders. A running sum of what was charged is kept beside the orders,
 * and after each step the money noted in the orders must equal it. Too little means that guests
 * would be charged again, too much that a move has copied it.
 */
#include <QRandomGenerator>

#include "app/fiscal/fiscal_module.h"
#include "app/sale/parked_orders.h"
#include "tests/tables/waiter.h"

namespace zeq {
namespace {

using shop::Fault;

/// Guests who have paid in vain order more, change tables, come together and part.
class GivenMoneyTest : public WaitersTill {
  protected:
    static Tugriks sumOf(const SaleOrder& order) {
        Tugriks sum;
        for (const auto& [method, amount] : order.given)
            sum += amount;
        return sum;
    }
    // Adds up the order in the register, those of the other tables and the held ones.
    Tugriks given() {
        const auto& current = *open().current();
        Tugriks sum = sumOf(*order());
        for (const auto& [id, entry] : open().state()->orders) {
            // The current table's order is already counted from the register. Adding its stored
            // entry too would count the same money twice.
            if (!current || current->id != id) sum += sumOf(entry->order);
        }
        for (const ParkedOrder& held : *till->host().answer(HeldOrdersQuery{}))
            sum += sumOf(held.order);
        return sum;
    }
    OpenTables& open() { return till->tables().open(); }
    Tugriks due() { return priceOrder(*order(), priceRules(till->host())).due; }
    bool pay() {
        // The sale carries the totals and a card tender for the whole sum due.
        CompleteSaleCommand sale{{}, *order(), priceOrder(*order(), priceRules(till->host())), {}};
        sale.payment.tenders = {tender(PaymentKind::card, sale.totals.due)};
        return std::holds_alternative<LocalReceipt>(waitFor(till->host().carryOut(std::move(sale))));
    }
};

TEST_F(GivenMoneyTest, IsNeitherForgottenNorCountedTwice) {
    // Without ZEQ_SEED the seed is 0, so a plain run repeats the same steps. The trace below names
    // the step that failed.
    QRandomGenerator random(quint32(qEnvironmentVariableIntValue("ZEQ_SEED")));
    const int steps = std::max(300, qEnvironmentVariableIntValue("ZEQ_STEPS"));
    const char16_t* dishes[] = {u"Багет", u"Круассан", u"Сүүтэй цай"};
    // The upper bound is exclusive, so this is one of tables 1 to 6; few tables make meetings
    // likely.
    const auto anyTable = [&] { return table(random.bounded(1, 7)); };
    Tugriks charged;
    for (int step = 0; step < steps; ++step) {
        const int what = random.bounded(10);
        SCOPED_TRACE("step " + std::to_string(step) + " what " + std::to_string(what));
        const bool hasLines = !order()->lines.empty();
        switch (what) {
            case 0:
            case 1:
                if (*open().current() || !hasLines) open().open(anyTable(), 2);
                break;
            case 2:
            case 3:
            case 4:
                add(dishes[random.bounded(3)], 1000 * random.bounded(1, 4));
                break;
            case 5:
                if (!hasLines || due() < sumOf(*order())) break;
                // Just the missing part is charged: with 3500 given and 7000 due, another 3500. It
                // is worked out before pay(), which changes what the order says was given.
                charged += due() - sumOf(*order());
                taxService.http().fail(u"/rest/receipt"_s,
                                       Fault::answer({400, R"({"status":"ERROR","message":"no"})"}));
                EXPECT_FALSE(pay());
                break;
            case 6:
                if (!hasLines || random.bounded(2)) break;
                // Subtracted before paying, since a paid order drops out of given() along with its
                // money.
                charged -= sumOf(*order());
                EXPECT_TRUE(pay());
                break;
            case 7:
                open().merge(anyTable());
                break;
            case 8:
                random.bounded(2) ? open().moveTo(anyTable()) : open().openAsSeen(anyTable());
                break;
            case 9:
                // With a table open a portion changes tables, with a counter order it is held, and
                // with an empty register the first held order returns. The id is copied because
                // the move alters the lines it is read from.
                if (hasLines && *open().current())
                    open().moveLine(QString(order()->lines[0].product.id), Thousandths(1000), anyTable());
                else if (hasLines)
                    waitFor(till->host().carryOut(HoldOrderCommand{}));
                else if (const auto& held = *till->host().answer(HeldOrdersQuery{}); !held.empty())
                    waitFor(till->host().carryOut(ResumeHeldOrderCommand{{}, held[0].slot}));
        }
        ASSERT_EQ(given().value, charged.value);
    }
}

}  // namespace
}  // namespace zeq

#include "app/tables/ui/new_lines.h"

#include "app/sale/order_edits.h"
#include "app/sale/order_line.h"
#include "tests/kit/shown_stage.h"

namespace zeq {
namespace {

/// "−" takes back a whole one, never what the kitchen has.
TEST(NewLines, LessTakesAWholeOneOfWhatIsNew) {
    struct Case {
        ItemUnit unit;
        qint64 ordered, sent, left;
    };
    for (const Case& each : {Case{ItemUnit::piece, 3000, 1000, 2000},
                             {ItemUnit::kilogram, 1500, 0, 500},
                             {ItemUnit::kilogram, 300, 0, 0},
                             {ItemUnit::kilogram, 1300, 1000, 1000}}) {
        SaleOrderController order;
        const Product product{
            .id = u"apples"_s, .name = u"Алим"_s, .unit = each.unit, .price = Tugriks(1000)};
        SaleOrder taken;
        taken.lines.push_back({.product = product, .quantity = Thousandths(each.ordered)});
        taken.lines[0].sentQuantity = Thousandths(each.sent);
        taken.selectedProductId = product.id;
        order.set(taken);
        auto* lines = new NewLines(order, [](const Product&) { return QString(); });
        ShownStage window(lines, {600, 768});
        lines->refresh(false);
        settle();
        window.press(u"table-new-apples-less"_s);
        const Thousandths left = order->lines.empty() ? Thousandths() : order->lines[0].quantity;
        EXPECT_EQ(left, Thousandths(each.left)) << each.ordered << " with " << each.sent << " sent";
    }
}

}  // namespace
}  // namespace zeq

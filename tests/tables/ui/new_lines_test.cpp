/*
 * Shows the list of lines that are new to the kitchen in a real window and presses its controls:
 * less, the number pad and the remarks. The widget works on a SaleOrderController, so each test
 * puts an order into it, refreshes the widget, presses by object name and then reads the quantity
 * or note back from the order. The flag given to refresh() tells whether the lines are on their
 * way to the kitchen.
 */
#include "app/tables/ui/new_lines.h"

#include "app/sale/order_edits.h"
#include "app/sale/order_line.h"
#include "tests/kit/shown_stage.h"
#include "tests/support/pictures.h"

namespace zeq {
namespace {

/// "−" takes back a whole one, never what the kitchen has.
TEST(NewLines, LessTakesAWholeOneOfWhatIsNew) {
    struct Case {
        ItemUnit unit;
        qint64 ordered, sent, left;
    };
    // In pieces, 3 with 1 sent become 2. By weight a whole kilogram goes as well: 1.5 becomes 0.5,
    // and 0.3 becomes nothing instead of going below zero. Of 1.3 with 1 sent, 0.3 is new, so the
    // press takes just that and stops at 1.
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
        // A line that comes down to nothing is removed from the order, so an empty order is read
        // as zero.
        const Thousandths left = order->lines.empty() ? Thousandths() : order->lines[0].quantity;
        EXPECT_EQ(left, Thousandths(each.left)) << each.ordered << " with " << each.sent << " sent";
    }
}

/// What the kitchen has stays; the number is of what is new.
TEST(NewLines, TwentyAreTypedOnThePad) {
    SaleOrderController order;
    const Product buuz{.id = u"buuz"_s, .name = u"Бууз"_s, .price = Tugriks(2500)};
    SaleOrder taken;
    taken.lines.push_back(
        {.product = buuz, .quantity = Thousandths(3000), .sentQuantity = Thousandths(2000)});
    taken.selectedProductId = buuz.id;
    order.set(taken);
    auto* lines = new NewLines(order, [](const Product&) { return QString(); });
    ShownStage window(lines, {600, 768});
    lines->refresh(false);
    settle();
    // Pressing the number opens the pad, and the two digits replace the 1 that was new.
    for (const auto* key : {u"table-new-buuz-value", u"keypad-2", u"keypad-0", u"number-pad-done"})
        window.press(QString::fromUtf16(key));
    // 20 new ones on top of the 2 that the kitchen has make 22.
    EXPECT_EQ(order->lines[0].quantity, Thousandths(22'000));
    lines->refresh(false);
    keepPictures(u"table-new-lines"_s, window.stage, window.theme);
    // While they are on their way to the kitchen nothing is taken back.
    lines->refresh(true);
    // The press is still made, but no pad may open: its done key isn't there to be found.
    window.press(u"table-new-buuz-value"_s);
    EXPECT_FALSE(window.spot(u"number-pad-done"_s));
}

/// Of twenty all are without onions behind the fourth press, and the finger stays where it is.
TEST(NewLines, ARemarkStaysUnderTheFinger) {
    // The chips break into rows at different places depending on the width, so many narrow widths
    // are tried; a chip whose text grows could otherwise slip into the next row.
    for (int width = 320; width < 420; width += 4) {
        SaleOrderController order;
        SaleOrder taken;
        const Product buuz{.id = u"buuz"_s, .name = u"Бууз"_s, .price = Tugriks(2500)};
        taken.lines.push_back({.product = buuz, .quantity = Thousandths(20'000)});
        taken.selectedProductId = buuz.id;
        order.set(taken);
        auto* lines = new NewLines(order, [](const Product&) { return QString(); });
        lines->setFixedWidth(width);
        ShownStage window(lines, {600, 768});
        lines->refresh(false);
        settle();
        // Looked up again each time, since the widget may have been rebuilt by the press before.
        const auto chip = [&] { return window.spot(u"table-note-1"_s).widget->geometry(); };
        const QRect before = chip();
        for (int press = 0; press < 4; ++press) {
            window.press(u"table-note-1"_s);
            EXPECT_EQ(chip(), before) << width << " wide, press " << press;
        }
        // After the fourth press the note has no number in front of it, which means that it holds
        // for all twenty.
        EXPECT_EQ(order->lines[0].note, u"Сонгиногүй"_s);
    }
}

}  // namespace
}  // namespace zeq

#include "tests/sale/ui/selling_window.h"

namespace zeq {
namespace {

TEST_F(SellingWindow, ASaleByKeys) {
    ASSERT_TRUE(shows(u"sell-code"_s));
    picture(u"01-empty"_s, allShapes());
    const Product* water = product(u"Цэвэр ус 0.5 л"_s);
    ASSERT_TRUE(water && !water->barcodes.isEmpty());
    scan(water->barcodes.front());
    ASSERT_EQ(order()->lines.size(), 1u);
    type(u"3*"_s);
    EXPECT_TRUE(shows(u"sell-times"_s));
    scan(water->barcodes.front());
    EXPECT_EQ(order()->lines.front().quantity, Thousandths(4000));
    EXPECT_FALSE(shows(u"sell-times"_s));
    for (const char16_t* name : {u"Круассан", u"Хар шоколад 70% 100 г", u"Кола 1.5 л", u"Багет"})
        add(name, 2000);
    settle();
    picture(u"02-lines"_s, allShapes());
    till->settings().setRegisterItemsHidden(false);
    settle();
    picture(u"03-items"_s, allShapes());
    picture(u"03-items"_s, {{1366, 768}, {600, 960}}, 1.5);
    key(Qt::Key_F12);
    until([&] { return shows(u"sale-result"_s); });
    settle();
    picture(u"04-paid"_s, allShapes());
    key(Qt::Key_Return);
    EXPECT_FALSE(shows(u"sale-result"_s));
}

}  // namespace
}  // namespace zeq

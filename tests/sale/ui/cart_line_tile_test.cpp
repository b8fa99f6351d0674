/*
 * Checks the text by which a cart line tells how much of it the kitchen hasn't been sent yet.
 */
#include "app/sale/ui/cart_line_tile.h"

#include <gtest/gtest.h>

#include "app/core/literals.h"

namespace zeq {
namespace {

TEST(CartLineTile, OnlyDishesWaitForTheKitchen) {
    CartFacts facts;
    facts.sendsToKitchen = true;
    facts.stations.ofProducts[u"buuz"_s] = u"Гал тогоо"_s;
    OrderLine line{.product = {.id = u"buuz"_s}, .quantity = Thousandths(3000)};
    EXPECT_EQ(unsentText(line, facts), u"Илгээгээгүй"_s);
    // Two of three are sent, so the text names the difference, +1; with none sent it gives no
    // number.
    line.sentQuantity = Thousandths(2000);
    EXPECT_EQ(unsentText(line, facts), u"+1 илгээгээгүй"_s);
    line.sentQuantity = {};
    line.serviceCharge = BasisPoints(1000);
    EXPECT_EQ(unsentText(line, facts), QString()) << "its category has a station";
}

}  // namespace
}  // namespace zeq

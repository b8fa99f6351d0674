/*
 * Checks how remarks on an order line are counted in pieces, first on bare note strings, then on a
 * line that is ordered, sent and cancelled. In a note "2 × " limits a remark to two pieces, and a
 * remark without a count holds for all of them. The fixture passes only the unsent pieces as the
 * limit, so a new remark leaves sent ones alone.
 */
#include "app/sale/remarks.h"

#include <gtest/gtest.h>

#include "app/core/literals.h"
#include "app/sale/order_edits.h"
#include "app/sale/order_line.h"

namespace zeq {
namespace {

const QString plain = u"Сонгиногүй"_s;

TEST(Remarks, EachPressHoldsForOnePieceMore) {
    EXPECT_EQ(withNextRemark({}, plain, 1), plain);
    EXPECT_EQ(withNextRemark(plain, plain, 1), QString());
    // Of three pieces the presses give 1 ×, 2 ×, then no count, which means all three, then
    // nothing. Хурдан in front stays as it was.
    const QString one = withNextRemark(u"Хурдан"_s, plain, 3);
    EXPECT_EQ(one, u"Хурдан, 1 × Сонгиногүй");
    const QString two = withNextRemark(one, plain, 3);
    EXPECT_EQ(piecesWith(two, plain, 3), 2);
    EXPECT_EQ(piecesWith(two, u"Хурдан"_s, 3), 3);
    EXPECT_EQ(withNextRemark(two, plain, 3), u"Хурдан, Сонгиногүй");
    EXPECT_EQ(withNextRemark(u"Хурдан, Сонгиногүй"_s, plain, 3), u"Хурдан");
}

TEST(Remarks, TwentyAlikeAreFourPressesAway) {
    QString note;
    QStringList notes;
    // Counting stops at 3: the fourth press means all 20, and the fifth clears the note.
    for (int press = 0; press < 5; ++press)
        notes << (note = withNextRemark(note, plain, 20));
    EXPECT_EQ(notes, (QStringList{u"1 × Сонгиногүй"_s, u"2 × Сонгиногүй"_s, u"3 × Сонгиногүй"_s, plain, {}}));
}

/// One dish that is ordered, remarked on and sent, as a waiter does it.
class DishTest : public testing::Test {
  protected:
    SaleOrder order;
    const Instant noon{std::chrono::hours(480'000)};

    Product soup() {
        Product soup;
        soup.id = u"soup"_s;
        soup.price = Tugriks(9000);
        return soup;
    }
    OrderLine& line() { return order.lines[0]; }
    void add() { ASSERT_FALSE(addProductToOrder(order, soup())); }
    void remark() {
        setOrderLineNote(order, u"soup"_s, withNextRemark(line().note, plain, unsentPieces(line())));
    }
};

TEST_F(DishTest, WhatWasSaidOfOneStaysSaidOfOne) {
    add();
    remark();
    add();
    EXPECT_EQ(line().note, u"1 × Сонгиногүй");
    // The second press makes it two of two, so the count falls away.
    remark();
    EXPECT_EQ(line().note, plain);
    ASSERT_FALSE(setOrderLineQuantity(order, u"soup"_s, Thousandths(1000)));
    EXPECT_EQ(line().note, plain);
}

TEST_F(DishTest, TheNextGuestsSoupBeginsWithoutARemark) {
    add();
    remark();
    // Sent by hand: sentQuantity and sends must tell of the same 1000 thousandths, one piece.
    line().sentQuantity = Thousandths(1000);
    line().sends = {{noon, Thousandths(1000), u"Гал тогоо"_s, plain}};
    add();
    EXPECT_EQ(line().note, QString());
    EXPECT_EQ(wholeNote(line()), u"1 × Сонгиногүй");
    EXPECT_EQ(sentNote(line(), Thousandths(1000), noon), plain);
    // Taken off again, the line tells what is being cooked.
    ASSERT_FALSE(setOrderLineQuantity(order, u"soup"_s, Thousandths(1000)));
    EXPECT_EQ(line().note, plain);
}

TEST_F(DishTest, ACancelledSoupIsNotCalledWhatItMayNotBe) {
    add();
    add();
    line().sentQuantity = Thousandths(2000);
    line().sends = {{noon, Thousandths(2000), u"Гал тогоо"_s, u"Хурдан, 1 × Сонгиногүй"_s}};
    // Nobody has said which of the two it is, so only what holds for both is told.
    EXPECT_EQ(sentNote(line(), Thousandths(1000), noon), u"Хурдан");
    EXPECT_EQ(sentNote(line(), Thousandths(2000), noon), u"Хурдан, 1 × Сонгиногүй");
    // The waiter says which one; the other is cooked as it was asked for.
    EXPECT_EQ(remarksOfSome(line().sends[0].note, 2), QStringList{plain});
    // With no remark named, the piece left over keeps Сонгиногүй; when plain is the one cancelled,
    // only Хурдан stays.
    EXPECT_EQ(voidFromLine(line(), Thousandths(1000), noon).note, u"Хурдан, Сонгиногүй");
    EXPECT_EQ(voidFromLine(line(), Thousandths(1000), noon, plain).note, u"Хурдан");
}

}  // namespace
}  // namespace zeq

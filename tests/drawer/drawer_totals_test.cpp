/*
 * Checks how a day's figures are added up from sales, returns, credit entries and cash moves, and
 * which day each of them falls on. The first test gives plain lists to drawerDayTotals; the others
 * store rows in a DrawerTill and read its running totals or a close. They show that what counts is
 * what was stored since the last close, not what the clock says. They also cover money taken
 * before its sale, damaged receipts and closes that are refused.
 */
#include "app/drawer/drawer_totals.h"

#include <gtest/gtest.h>

#include "app/checkout/local_receipt.h"
#include "app/checkout/sale_returns.h"
#include "app/core/literals.h"
#include "app/database/rows/credit.h"
#include "tests/drawer/drawer_till.h"

using namespace zeq;

namespace {

// The received sum is twice the amount, so a figure that added up received money by mistake would
// come out doubled.
PaymentTender paid(PaymentKind kind, qint64 amount, bool deposit = false) {
    return {.deposit = deposit, .kind = kind, .amount = Tugriks(amount), .received = Tugriks(amount * 2)};
}

// Stores a sale as the till does, with the receipt as JSON in the snapshot. Tests call it again
// with the same id to put a readable snapshot back.
void keepSale(Database& database, const QString& id, Instant at, std::vector<PaymentTender> payments) {
    const LocalReceipt receipt{.id = id, .number = id, .completedAt = at, .payments = std::move(payments)};
    database.put(LocalSaleRow{.id = id,
                              .number = id,
                              .completedAt = at,
                              .snapshot = jsonText(receiptToJson(receipt)),
                              .registration = u"tenant"_s});
}

}  // namespace

TEST(DrawerTotals, EveryKindOfPaymentHasItsFigure) {
    using enum PaymentKind;
    // Sales: the 10000 is a deposit and stays out of the 20000 of cash. Returns: cash counts once
    // handed over, so 700 and not the waiting 5000, while card counts confirmed and waiting alike,
    // 200 + 100 = 300. The refunds figure comes from the returned lines instead, 5000 + 1000 =
    // 6000.
    const DrawerDayTotals totals = drawerDayTotals(
        {.sales = {{paid(cash, 20000), paid(cash, 10000, true)},
                   {paid(card, 1), paid(transfer, 2), paid(qpay, 3), paid(storepay, 4)}},
         .returns =
             {{.lines = {{.amount = Tugriks(5000)}, {.amount = Tugriks(1000)}},
               .refunds = {{.kind = cash, .amount = Tugriks(5000), .status = RefundPaymentStatus::waiting},
                           {.kind = cash, .amount = Tugriks(700), .status = RefundPaymentStatus::handed},
                           {.kind = card, .amount = Tugriks(200), .status = RefundPaymentStatus::confirmed},
                           {.kind = card, .amount = Tugriks(100), .status = RefundPaymentStatus::waiting}}}},
         .credit =
             {{.amount = Tugriks(900), .type = LoanEntryType::sale},
              {.amount = Tugriks(-7000), .type = LoanEntryType::repayment, .methodId = u"cash"_s},
              {.amount = Tugriks(-8000), .type = LoanEntryType::repayment, .methodId = u"card"_s},
              {.amount = Tugriks(-9000), .type = LoanEntryType::writeOff, .methodId = u"cash"_s},
              // A slip, and its reversal: the server refused the first.
              {.id = u"slip"_s,
               .amount =
                   Tugriks(-30'000),
               .type = LoanEntryType::repayment,
               .methodId = u"cash"_s},
              {.amount = Tugriks(30'000), .type = LoanEntryType::reversal, .reversedEntryId = u"slip"_s},
              {.amount = Tugriks(30'000), .type = LoanEntryType::reversal, .reversedEntryId = u"slip"_s},
              {.amount = Tugriks(500),
               .type = LoanEntryType::reversal,
               .reversedEntryId = u"of an earlier day"_s}},
         .moves = {{.amount = Tugriks(-2000)},
                   {.amount = Tugriks(3000)},
                   {.amount = Tugriks(0)},
                   {.amount = Tugriks(600), .reason = DrawerMoveReason::cardDeposit}},
         .methods = {{.id = u"cash"_s}, {.id = u"card"_s, .kind = card}}});
    // Each kind of payment must have exactly one part, so a new kind without a part fails here.
    for (const auto& kind : namesOf<PaymentKind>())
        EXPECT_EQ(std::ranges::count(salesParts(), std::optional(kind.value), &SalesPart::kind), 1);
    // Credit: the write-off isn't money, and the slip of 30'000 is cancelled once by its reversal.
    // The repeated reversal and the one for an unknown entry change nothing, which leaves 7000
    // repaid in cash and 8000 by card. Moves: the 600 is a card deposit, so it has its own figure
    // and isn't part of the 3000 of cash in.
    EXPECT_EQ(totals, (DrawerDayTotals{.cashSales = Tugriks(20000),
                                       .cashRefunds = Tugriks(700),
                                       .cashRepaid = Tugriks(7000),
                                       .cashIn = Tugriks(3000),
                                       .cashOut = Tugriks(2000),
                                       .cardSales = Tugriks(1),
                                       .transferSales = Tugriks(2),
                                       .qpaySales = Tugriks(3),
                                       .storepaySales = Tugriks(4),
                                       .creditSales = Tugriks(900),
                                       .cardRepaid = Tugriks(8000),
                                       .cardDeposits = Tugriks(600),
                                       .cardRefunds = Tugriks(300),
                                       .refunds = Tugriks(6000),
                                       .refundCount = 1,
                                       .saleCount = 2}));
}

TEST(DrawerTotals, WhatWasGivenForAnOrderCountsOnceOnItsDay) {
    using enum PaymentKind;
    DrawerTill till;
    till.drawer.openDay(Tugriks(50'000));
    till.unsold = {{cash, Tugriks(5000)}, {card, Tugriks(7000)}};
    // The 5000 in cash lies in the drawer though no sale exists, so 50'000 + 5000 = 55'000 is
    // expected, which is 11 notes of 5000.
    DrawerDayClose close = till.close({{5000, 11}});
    EXPECT_EQ(close.expected(), Tugriks(55'000));
    EXPECT_EQ(close.totals.cardUnsold, Tugriks(7000));
    EXPECT_EQ(readClosedDay(till.database, close.day.id), close);
    // The next day it is sold.
    till.drawer.openDay(Tugriks(55'000));
    // Opening the next day writes moves that take back what the last close counted as unsold. Once
    // the order is sold, cash gives 55'000 + 5000 - 5000 and card 7000 - 7000, so neither counts
    // twice.
    EXPECT_EQ(moveText(till.state().moves.back()), u"Бүртгэгдээгүй борлуулалт, картаар · -7 000 ₮");
    till.unsold = {};
    keepSale(till.database, u"sold"_s, now(), {paid(cash, 5000), paid(card, 7000)});
    close = till.close({});
    EXPECT_EQ(close.expected(), Tugriks(55'000));
    EXPECT_EQ(close.totals.cardSales + close.totals.cardUnsold, Tugriks()) << "the terminal took nothing";

    till.drawer.openDay(Tugriks(55'000));
    till.unsold = {{cash, Tugriks(5000)}, {card, Tugriks(7000)}};
    till.close({});
    // Emptied before the day opens this time, unlike above. The cash was returned before the
    // opening count, so it isn't taken off again and 55'000 stays. The card sum still has to be
    // taken back, as the earlier close reported it.
    till.unsold = {};
    till.drawer.openDay(Tugriks(55'000));
    close = till.close({});
    EXPECT_EQ(close.expected(), Tugriks(55'000)) << "it went back before somebody counted the opening cash";
    EXPECT_EQ(close.totals.cardUnsold, Tugriks(-7000)) << "the terminal gave it back behind its day";
    till.drawer.openDay({});
    // The day after that carries nothing over: the correction is made once.
    EXPECT_EQ(till.close({}).totals.cardUnsold, Tugriks());
}

TEST(DrawerTotals, CountSinceTheLastClose) {
    DrawerTill till;
    // Kept as a reference and read again after each change, so the test also shows that the totals
    // follow new sales without being asked for anew.
    const auto& totals = till.drawer.totals();
    // Before the first close the date decides: 20 hours back is the day before and stays out,
    // while an hour ago and an hour ahead both count, 10 + 100 = 110.
    keepSale(till.database, u"yesterday"_s, now() - 20h, {paid(PaymentKind::cash, 1)});
    keepSale(till.database, u"early"_s, now() - 1h, {paid(PaymentKind::cash, 10)});
    keepSale(till.database, u"later"_s, now() + 1h, {paid(PaymentKind::cash, 100)});
    EXPECT_EQ(totals->cashSales, Tugriks(110)) << "of today, whatever the clock said";
    till.drawer.openDay({});
    EXPECT_EQ(totals->cashSales, Tugriks(110)) << "what was sold before the opening counts";

    // The close is stamped a year ahead, and then the clock goes back. The morning sale is
    // therefore dated long before the last close, yet it must count, so comparing times with that
    // close would lose it.
    till.clock.advance(24h * 365);
    EXPECT_EQ(till.close({{10, 1}}).totals.cashSales, Tugriks(110));
    till.clock.advance(-24h * 365);  // somebody set the PC's clock right
    till.drawer.openDay({});
    EXPECT_EQ(totals->cashSales, Tugriks());
    keepSale(till.database, u"morning"_s, now(), {paid(PaymentKind::cash, 100)});
    EXPECT_EQ(totals->cashSales, Tugriks(100)) << "what was sold since the close counts";
    till.clock.advance(24h);
    keepSale(till.database, u"night"_s, now(), {paid(PaymentKind::cash, 1000)});
    EXPECT_EQ(totals->cashSales, Tugriks(1100)) << "a day may pass midnight";
    till.close({});
    till.drawer.openDay({});
    EXPECT_EQ(totals->cashSales, Tugriks());
}

TEST(DrawerTotals, TheFirstDayCountsWhatAWrongClockSold) {
    DrawerTill till;
    keepSale(till.database, u"yesterday"_s, now() - 20h, {paid(PaymentKind::cash, 1)});
    till.drawer.openDay({});
    // Dated 400 days back but stored after the opening, so it counts. The sale of yesterday was
    // stored before the opening and doesn't. With the last sale the day has 10 + 100 = 110.
    keepSale(till.database, u"years ago"_s, now() - 24h * 400, {paid(PaymentKind::cash, 10)});
    EXPECT_EQ(till.drawer.totals()->cashSales, Tugriks(10));
    keepSale(till.database, u"now"_s, now(), {paid(PaymentKind::cash, 100)});
    EXPECT_EQ(till.close({}).totals.cashSales, Tugriks(110));
}

TEST(DrawerTotals, AReturnCountsOnTheDayThatFinishesIt) {
    DrawerTill till;
    SaleReturns returns(till.database);
    const auto save = [&](const QString& id, ReturnPostingStage stage) {
        returns.save({.id = id, .number = id, .saleId = u"sale"_s, .completedAt = now()}, stage);
    };
    till.drawer.openDay({});
    save(u"whole"_s, ReturnPostingStage::done);
    // This return is unfinished and is stored between two finished ones. The close counts the two,
    // and has to remember this one as open: a mark of the last return seen would pass over it.
    save(u"slow"_s, ReturnPostingStage::refunds);
    save(u"quick"_s, ReturnPostingStage::done);
    save(u"refused"_s, ReturnPostingStage::credit);
    EXPECT_EQ(till.close({}).totals.refundCount, 2);
    // A return that is forgotten before it finishes never counts.
    returns.forget(u"refused"_s);
    EXPECT_EQ(till.drawer.totals()->refundCount, 0);
    // Saved again under the same id, now finished, so it counts on the day after the one it began
    // on.
    save(u"slow"_s, ReturnPostingStage::done);
    EXPECT_EQ(till.drawer.totals()->refundCount, 1);
}

TEST(DrawerTotals, EachSaleIsReadOnceAndCountsWhileItStands) {
    DrawerTill till;
    const auto& totals = till.drawer.totals();
    const auto sell = [&](const QString& id, qint64 amount) {
        keepSale(till.database, id, now(), {paid(PaymentKind::cash, amount)});
    };
    sell(u"first"_s, 1);
    EXPECT_EQ(totals->cashSales, Tugriks(1));
    // Breaks the first snapshot after it has been read. Its 1 stays in the total, so the second
    // sale gives 1 + 10 = 11 without the first being read again.
    till.database.run("UPDATE local_sales SET snapshot = '{'");
    sell(u"second"_s, 10);
    EXPECT_EQ(totals->cashSales, Tugriks(11));
    const auto fail = [&] {
        till.database.transaction([&] {
            sell(u"lost"_s, 100);
            // Inside the transaction the sale already counts, 11 + 100 = 111. The exception rolls
            // the row back, and the total has to let go of the 100 as well.
            EXPECT_EQ(totals->cashSales, Tugriks(111));
            throw std::runtime_error("the disk is full");
        });
    };
    EXPECT_THROW(fail(), std::runtime_error);
    // The first sale gets a readable snapshot again, so 1 + 10 + 1000 = 1011 from three sales
    // holds even if they are read afresh after the rollback.
    keepSale(till.database, u"first"_s, now(), {paid(PaymentKind::cash, 1)});
    sell(u"third"_s, 1000);
    EXPECT_EQ(totals->cashSales, Tugriks(1011));
    EXPECT_EQ(totals->saleCount, 3);
}

TEST(DrawerTotals, WhatCantBeReadStandsOnThePaperOfItsDay) {
    DrawerTill till;
    till.drawer.openDay({});
    keepSale(till.database, u"17"_s, now(), {paid(PaymentKind::cash, 10)});
    keepSale(till.database, u"18"_s, now(), {paid(PaymentKind::cash, 20)});
    // The receipt can't be read, but the number and the due amount stand in columns of their own.
    // The explanation is built from these, while cash sales hold just the 20 of the other sale.
    till.database.run("UPDATE local_sales SET snapshot = '{', due_amount = 10 WHERE id = '17'");
    const DrawerDayClose close = till.close({{10, 3}});
    EXPECT_FALSE(till.isOpen());
    EXPECT_EQ(close.totals.cashSales, Tugriks(20));
    EXPECT_EQ(close.explanation(), u"Уншигдаагүй: №17 10 ₮"_s);
    EXPECT_EQ(readClosedDay(till.database, close.day.id)->explanation(), close.explanation());
    till.drawer.openDay({});
    EXPECT_TRUE(till.drawer.totals()->unread.empty()) << "it was said once";
}

TEST(DrawerTotals, ADayClosesOnceAndNeverWithoutItsBooks) {
    DrawerTill till;
    till.drawer.openDay({});
    keepSale(till.database, u"sold"_s, now(), {paid(PaymentKind::cash, 10)});
    // These figures are taken while the first sale is still readable, and before the second
    // exists.
    const DrawerDayClose close = till.drawer.closeOf({});
    keepSale(till.database, u"next"_s, now(), {paid(PaymentKind::cash, 10)});
    till.database.run("UPDATE local_sales SET snapshot = '{'");
    // A value from closeDay is a refusal and leaves the day open; nullopt means that it was
    // closed. The unreadable sale came after the figures were taken, so closing with them would
    // hide it.
    EXPECT_TRUE(till.drawer.closeDay(close)) << "nobody has seen that a sale is missing";
    EXPECT_TRUE(till.isOpen());
    // Repairing this one is enough, as the other sale was read before its snapshot broke.
    keepSale(till.database, u"next"_s, now(), {paid(PaymentKind::cash, 10)});
    EXPECT_EQ(till.drawer.closeDay(close), std::nullopt);
    EXPECT_TRUE(till.drawer.closeDay(close)) << "the second click";
    // Fresh figures don't help either once no day is open, and one closed day is all that was
    // stored.
    EXPECT_TRUE(till.drawer.closeDay(till.drawer.closeOf({})));
    EXPECT_EQ(till.closedDays().size(), 1u);
}

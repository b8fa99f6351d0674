/*
 * Checks what is derived from an order for people to read: the paper bill, spoken times and the
 * rounds sent to the kitchen. One order of two teas serves as the start. It is either priced and
 * turned into a bill, or given send records and split into rounds and unsent lines.
 */
#include "app/tables/bill.h"

#include <gtest/gtest.h>

#include "app/core/literals.h"
#include "app/tables/send_rounds.h"

namespace zeq {
namespace {

SaleOrder twoTeas() {
    OrderLine line;
    line.product = {.id = u"tea"_s, .name = u"Цай"_s, .price = Tugriks(3500)};
    // Quantities count thousandths, so 2000 is two portions; at 3500 apiece they make the 7000 on
    // the bill.
    line.quantity = Thousandths(2000);
    SaleOrder order;
    order.source = {SaleMode::table, u"t"_s};
    order.lines = {line};
    return order;
}

TEST(Bill, SaysWhatTheGuestPaysAndWhy) {
    SaleOrder order = twoTeas();
    order.discount = BasisPoints(1000);
    PriceRules rules;
    rules.serviceCharge = ServiceCharge{BasisPoints(1000), {.id = u"charge"_s, .name = u"Үйлчилгээ"_s}};
    const SaleTotals totals = priceOrder(order, rules);
    const BillPaperData bill = billPaperData({.tableName = u"5"_s}, totals, order.discount);
    ASSERT_EQ(bill.lines.size(), 1u);
    EXPECT_EQ(bill.lines[0], (BillPaperData::Amount{u"2× Цай"_s, Tugriks(7000)}));
    EXPECT_EQ(bill.discount, (BillPaperData::Amount{u"Хөнгөлөлт 10%"_s, Tugriks(700)}));
    EXPECT_EQ(bill.serviceCharge->label, u"Үйлчилгээ 10%");
    EXPECT_EQ(bill.tax, Tugriks());
    EXPECT_EQ(bill.due, totals.due);
    // A guest who adds up the paper must arrive at the sum due: 7000 less 700, plus the service
    // charge.
    EXPECT_EQ(bill.itemsTotal - bill.discount->amount + bill.serviceCharge->amount, bill.due);
}

TEST(Bill, TimesAreReadAloud) {
    // On the full hour the ending follows the hour, otherwise the minutes: 14:00 takes "өөс" but
    // 14:05 takes "аас".
    const std::tuple<int, int, QString> cases[] = {
        {14, 5, u"14:05-аас"_s},  {14, 0, u"14:00-өөс"_s}, {20, 0, u"20:00-иос"_s},  {0, 0, u"00:00-ээс"_s},
        {10, 0, u"10:00-аас"_s},  {12, 0, u"12:00-оос"_s}, {13, 40, u"13:40-өөс"_s}, {9, 50, u"09:50-иас"_s},
        {9, 17, u"09:17-гоос"_s}, {9, 36, u"09:36-гаас"_s}};
    for (const auto& [hour, minute, text] : cases) {
        const Instant at = startOfDay(QDate(2026, 12, 31)) + std::chrono::minutes(60 * hour + minute);
        EXPECT_EQ(openedSinceText(at), text);
    }
    EXPECT_EQ(billMetaText(3, u"Болд"_s, {}), u"3 зочин · Болд");
}

TEST(SendRounds, FollowTheTimesOfTheKitchen) {
    const Instant noon = startOfDay(QDate(2026, 12, 31)) + 12h;
    SaleOrder order = twoTeas();
    OrderLine& line = order.lines[0];
    line.quantity = Thousandths(5000);
    // Four portions count as sent, but the records below explain three. The remaining one gets a
    // round without a time, which comes first and takes its station from the callback.
    line.sentQuantity = Thousandths(4000);
    line.sends = {{noon + 5min, Thousandths(1000), u"Бар"_s},
                  {noon + 5min, Thousandths(1000), u"Бар"_s},
                  {noon, Thousandths(1000), u"Бар"_s}};
    const auto rounds = sendRounds(order.lines, [](const Product&) { return u"Гал тогоо"_s; });
    ASSERT_EQ(rounds.size(), 3u);
    EXPECT_EQ(rounds[0].title(), u"Өмнө илгээсэн");
    EXPECT_EQ(rounds[0].stations(), u"Гал тогоо");
    EXPECT_EQ(rounds[1].title(), u"1-р илгээлт · 12:00");
    EXPECT_EQ(rounds[2].title(), u"2-р илгээлт · 12:05");
    // Two records of one minute and one station merge into a single entry, 1000 + 1000.
    EXPECT_EQ(rounds[2].entries[0].quantity, Thousandths(2000));
    const auto unsent = unsentLines(order.lines);
    ASSERT_EQ(unsent.size(), 1u);
    // 5000 ordered less 4000 sent leaves one tea at 3500.
    EXPECT_EQ(unsent[0].amount(), Tugriks(3500));
}

}  // namespace
}  // namespace zeq

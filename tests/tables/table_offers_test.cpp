/*
 * Checks which tables are offered to a waiter who looks for one, in what order and with what
 * words. Occupancies, tables to clean and reservations are gathered into FloorFacts, and the
 * offers are flattened into one string, so that order, marks and texts are compared together.
 */
#include "app/tables/table_offers.h"

#include <gtest/gtest.h>

#include "app/core/literals.h"

namespace zeq {
namespace {

TEST(TableOffers, WhatCanBeTakenStandsFirstAndCarefulOnesAsk) {
    // A fixed day at 18:00, so that the booking an hour later reads 19:00 whenever the test runs.
    const Instant now = startOfDay(QDate(2026, 5, 1)) + 18h;
    std::vector<DiningTable> tables;
    // The order is mixed on purpose, since the offers have to sort it. The table named here is
    // passed on as the one the waiter comes from and is missing from the offers.
    for (const char16_t* id : {u"dirty", u"booked", u"mine", u"theirs", u"free", u"here"})
        tables.push_back({.id = QString::fromUtf16(id), .name = QString::fromUtf16(id), .zone = u"Танхим"_s});
    TablesState state{.deviceId = u"own"_s, .toClean = {{u"dirty"_s, now - 1h}}};
    state.occupancies[u"mine"_s] = {.deviceId = u"own"_s, .openedAt = now - 45min};
    state.occupancies[u"theirs"_s] = {
        .deviceId = u"other"_s, .deviceName = u"Касс 2"_s, .openedAt = now - 5min};
    const std::vector<Reservation> reservations{
        {.id = u"r"_s, .tableId = u"booked"_s, .guestName = u"Болд"_s, .startsAt = now + 1h}};
    const FloorFacts facts(state, reservations, now);
    const auto texts = [&](TableNeed need) {
        QStringList texts;
        for (const TableOffer& offer : tableOffers(tables, facts, need, u"here"_s, now)) {
            // A minus marks a table that can't be taken, a question mark one that can be taken
            // after a warning, and no mark one that is simply free to take.
            const QString mark = !offer.canTake ? u"-"_s : offer.caution.isEmpty() ? QString() : u"?"_s;
            texts << mark + offer.table.id + u": "_s + offer.state;
        }
        return texts.join(u", "_s);
    };
    EXPECT_EQ(texts(TableNeed::free),
              u"free: Сул, ?booked: 19:00 · Болд, ?dirty: Цэвэрлэх, -mine: Суусан · 0:45, "
              "-theirs: Касс 2 барьж байна");
    // The need decides what can be taken: the till's own occupied table is barred when a free one
    // is wanted, and comes first when one in use is wanted.
    EXPECT_TRUE(texts(TableNeed::inUse).startsWith(u"mine: Суусан · 0:45, -"_s));
    EXPECT_TRUE(texts(TableNeed::either).startsWith(u"free: Сул, mine: "_s));
}

}  // namespace
}  // namespace zeq

/*
 * Pins down which state of a table wins on the floor plan and where its time limits lie. The tests
 * fill in plain state and reservations, then ask for the facts at a chosen moment, so no clock has
 * to be waited for. Within a test the state piles up: a more urgent fact is laid over those before
 * it without clearing them, and so the order of the steps matters.
 */
#include "app/tables/floor_facts.h"

#include <gtest/gtest.h>

#include "app/core/literals.h"

namespace zeq {
namespace {

/// 10:00 in Ulaanbaatar.
const Instant morning = startOfDay(QDate(2026, 12, 31)) + 10h;

class FloorFactsTest : public testing::Test {
  protected:
    TablesState state{.deviceId = u"own"_s};
    std::vector<Reservation> reservations;
    DiningTable table{.id = u"t"_s, .name = u"5"_s, .seats = 4};
    static constexpr Thousandths one{1000};

    /// Of which the kitchen has everything.
    static OrderLine line(std::vector<KitchenSend> sends) {
        // One portion is counted per send, and ordered equals sent, so no line made here has
        // anything unsent. The count is taken before the sends are moved away.
        const Thousandths all(1000 * qint64(sends.size()));
        return {.quantity = all, .sentQuantity = all, .sends = std::move(sends)};
    }

    // The facts are built anew for each question, so a change to the fixture's state shows in the
    // next one.
    FloorFacts at(Instant now) const { return {state, reservations, now}; }
    TableStatus status(Instant now = morning) const { return at(now).statusOf(table); }
};

TEST_F(FloorFactsTest, TheMostUrgentStateShows) {
    EXPECT_EQ(at(morning).linesOf(table), QStringList{u"Сул · 4 суудал"_s});
    reservations = {{.id = u"r"_s, .tableId = u"t"_s, .guestName = u"Болд"_s, .startsAt = morning + 30min}};
    EXPECT_EQ(status(), TableStatus::reserved);
    EXPECT_EQ(at(morning).linesOf(table), (QStringList{u"10:30 · Болд · 2"_s, u"Захиалгатай"_s}));
    state.toClean[u"t"_s] = morning - 5h;
    EXPECT_EQ(status(), TableStatus::cleaning);
    // The mark was set at 5:00. After five hours it still asks for cleaning, after six it has
    // lapsed and the 10:30 reservation shows again.
    EXPECT_EQ(status(morning + 1h), TableStatus::reserved) << "last evening's";
    state.occupancies[u"t"_s] = {.deviceId = u"own"_s, .openedAt = morning - 125min, .guests = 3};
    EXPECT_EQ(status(), TableStatus::seated);
    EXPECT_EQ(at(morning).linesOf(table), QStringList{u"3 зочин · 2:05"_s});
    state.orders[u"t"_s] = {
        morning - 125min,
        {.lines = {line({{morning - 30min, one, u"Бар"_s}, {morning - 10min, one, u"Бар"_s}}),
                   line({{morning - 21min, one, u"Гал тогоо"_s}}), line({{morning - 40min, one, {}}})}}};
    EXPECT_EQ(status(), TableStatus::waiting);
    // The bar's line counts from its latest send, ten minutes ago, and the send without a station,
    // though 40 minutes old, isn't named. That leaves the kitchen's 21 minutes, and the flag turns
    // urgent above 20.
    EXPECT_EQ(at(morning).flagOf(table), (TableFlag{true, u"Гал тогоо 21'"_s}));
    EXPECT_EQ(at(morning - 1min).flagOf(table), (TableFlag{false, u"Гал тогоо 20'"_s}));
    EXPECT_EQ(status(morning + 49min), TableStatus::waiting);
    // The newest send is from 9:50. At 10:49 it is 59 minutes old and the table still waits; at 60
    // minutes the waiting ends.
    EXPECT_EQ(status(morning + 50min), TableStatus::seated);
    state.occupancies[u"t"_s].billRequestedAt = morning;
    EXPECT_EQ(status(), TableStatus::bill);
    // The same occupancy now belongs to a till other than the state's own, which changes the first
    // line but keeps the request for the bill.
    state.occupancies[u"t"_s].deviceId = u"other"_s;
    EXPECT_EQ(at(morning).linesOf(table), (QStringList{u"Өөр касс барьж байна"_s, u"Тооцоо хүссэн"_s}));
}

TEST_F(FloorFactsTest, ATableIsKeptTwoHoursBeforeAndAfter) {
    const Instant noon = morning + 2h;
    reservations = {{.id = u"r"_s, .tableId = u"t"_s, .startsAt = noon}};
    // Both ends are exclusive: at exactly 120 minutes before or after the start the table is free.
    const std::tuple<Instant, TableStatus> cases[] = {{noon - 120min, TableStatus::free},
                                                      {noon - 119min, TableStatus::reserved},
                                                      {noon + 119min, TableStatus::reserved},
                                                      {noon + 120min, TableStatus::free}};
    for (const auto& [now, expected] : cases) {
        EXPECT_EQ(status(now), expected);
        EXPECT_EQ(at(now).arrivals().size(), expected == TableStatus::reserved ? 1u : 0u);
    }
    // At 10:00 the table isn't kept yet, but the reservation of the same day is already known.
    // Comparing addresses requires that the result points into the fixture's list and not to a
    // copy.
    EXPECT_EQ(at(morning).upcoming(u"t"_s), &reservations[0]);
    // Midnight changes nothing about that; later ones of the next day don't count yet.
    reservations[0].startsAt = morning + 14h + 30min;
    EXPECT_EQ(status(morning + 12h + 30min), TableStatus::free);
    // The guests come at 0:30, two hours away as in the case above, but on the next day.
    EXPECT_EQ(at(morning + 12h + 30min).upcoming(u"t"_s), nullptr);
    EXPECT_EQ(status(morning + 13h), TableStatus::reserved);
    EXPECT_EQ(status(morning + 14h), TableStatus::reserved);
}

TEST(OpenTime, IsHoursThenDays) {
    // A start in the future counts as zero minutes. From 1440 minutes on whole days are shown and
    // the rest is dropped: 2900 is two days and 20 minutes.
    const std::pair<int, QString> cases[] = {
        {-3, u"0:00"_s}, {5, u"0:05"_s}, {1439, u"23:59"_s}, {1440, u"1 хоног"_s}, {2900, u"2 хоног"_s}};
    for (const auto& [minutes, text] : cases)
        EXPECT_EQ(openDurationText(morning, morning + std::chrono::minutes(minutes)), text);
}

}  // namespace
}  // namespace zeq

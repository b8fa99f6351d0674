/*
 * Lets two tills change the same record, or parts of the same list, before either has heard of the
 * other, and then checks that both show both changes. Most tests save at each till, call
 * sendBoth() and compare; the roles swap with every pair. Random gaps of some milliseconds and two
 * slow rounds at the start move the point at which the two meet. Where both change the same thing,
 * the tills only have to agree and fall silent.
 */
#include <gtest/gtest.h>

#include "app/admin/branch_office.h"
#include "app/bookings/bookings_module.h"
#include "app/catalog/catalog_module.h"
#include "app/kitchen/kitchen_module.h"
#include "app/sync/refusals.h"
#include "app/sync/sync.h"
#include "tests/business/played_business.h"

namespace zeq {
namespace {

/// Two people change the same product, and both tills send at the same moment. Each pair meets another half
/// of that moment.
class PairsOfChanges : public testing::Test {
  protected:
    PairsOfChanges() {
        for (const auto& till : business_.tills())
            till->signIn(sampleId(u"staff-owner"_s), u"1111"_s);
        business_.synchronise();
    }

    /// Whether the server still has what was changed the first two pairs hear only after a while. By then no
    /// till pulls for another reason.
    void synchronise() {
        // Each test gets a new fixture, so the count starts again and its first two rounds are the
        // slow ones.
        const bool isSlow = ++sent_ <= 2;
        const auto setSlowness = [this](int slowness) {
            for (const auto& till : business_.tills())
                till->line().slowness = slowness;
        };
        // The pushes get four seconds at normal speed before the line slows down. It is back to
        // normal before the last exchange, so the comparison doesn't depend on the slow part.
        business_.pass(4s);
        setSlowness(isSlow ? 60 : 1);
        business_.pass(isSlow ? 40s : 16s);
        setSlowness(1);
        business_.synchronise();
    }

    // Takes any number from zero up, so till(pair) and till(pair + 1) are always the two different
    // tills and change places with each pair.
    PlayedTill& till(int number) { return *business_.tills()[size_t(number % 2)]; }
    /// Both send at once, each before it has heard of the other's change.
    void sendBoth() {
        for (const auto& till : business_.tills()) {
            // The push is only started, not waited for. With 0 to 199 ms in between, the second
            // can begin while the first is still on its way.
            till->till().sync().push().start();
            business_.pass(milliseconds(random_.bounded(200)));
        }
        synchronise();
    }

    const int pairs_ = std::max(10, qEnvironmentVariableIntValue("ZEQ_PAIRS"));
    // Has to stand before business_ and random_, whose initialisers read it.
    const quint32 seed_ = quint32(qEnvironmentVariableIntValue("ZEQ_PAIRS_SEED"));
    PlayedBusiness business_{startOfDay(QDate(2026, 5, 4)) + 9h, 2, 7 + seed_};
    QRandomGenerator random_{seed_};
    int sent_ = 0;
    const QString cola_ = sampleId(u"product-Кола 0.5 л"_s);
};

TEST_F(PairsOfChanges, ACodeOutlivesAnothersChangeOfItsProduct) {
    for (int pair = 0; pair < pairs_ && !HasFailure(); ++pair) {
        SCOPED_TRACE(pair);
        PlayedTill &one = *business_.tills()[size_t(pair % 2)],
                   &other = *business_.tills()[size_t(1 - pair % 2)];
        // A different code for each pair, 2099100003 for pair 3, so one left from an earlier pair
        // can't pass for it.
        const QString code = u"2099%1"_s.arg(100'000 + pair);
        one->catalog().addBarcodes({{cola_, code}});
        // Read from the till that hasn't heard of the new code, so its save carries a product
        // without it. That must not take the code away.
        Product dearer = other.product(cola_);
        dearer.price = Tugriks(3000 + pair);
        other->catalog().products().save(dearer);
        // The pull starts up to 399 ms before the code is sent, so it may or may not still bring
        // it, while the new price is waiting.
        other->sync().pull().start();
        business_.pass(milliseconds(random_.bounded(400)));
        one->sync().push().start();
        synchronise();
        for (const auto& till : business_.tills()) {
            EXPECT_TRUE(till->product(cola_).barcodes.contains(code)) << till->number();
            EXPECT_EQ(till->product(cola_).price, dearer.price) << till->number();
            EXPECT_TRUE(readRefusals(till->database()).empty());
        }
    }
}

TEST_F(PairsOfChanges, TwoSetTheHoursOfDifferentDays) {
    for (int pair = 0; pair < pairs_ && !HasFailure(); ++pair) {
        SCOPED_TRACE(pair);
        // In minutes: pair 3 gives 483 to 1200 on the first day and 600 to 1083 on the last. The
        // shift by pair makes hours left from the pair before show up.
        const DayHours monday{8 * 60 + pair % 60, 20 * 60}, sunday{10 * 60, 18 * 60 + pair % 60};
        // Each till saves a whole week, in which the other's day is still the old one.
        WeeklyHours one = *till(pair)->bookings().hours(), other = *till(pair + 1)->bookings().hours();
        one.days[0] = monday;
        other.days[6] = sunday;
        EXPECT_EQ(till(pair)->bookings().saveHours(one), std::nullopt);
        EXPECT_EQ(till(pair + 1)->bookings().saveHours(other), std::nullopt);
        sendBoth();
        for (const auto& till : business_.tills()) {
            EXPECT_EQ(till->till().bookings().hours()->days[0], monday) << till->number();
            EXPECT_EQ(till->till().bookings().hours()->days[6], sunday) << till->number();
        }
    }
}

// The later one counts, and neither till goes on sending.
TEST_F(PairsOfChanges, TwoSetTheHoursOfTheSameDay) {
    for (int pair = 0; pair < pairs_ && !HasFailure(); ++pair) {
        SCOPED_TRACE(pair);
        for (int person = 0; person < 2; ++person) {
            WeeklyHours hours = *till(pair + person)->bookings().hours();
            // Both open at the same minute but close at 1140 and 1200. The opening can thus be
            // checked whichever wins.
            hours.days[2] = {8 * 60 + pair % 60, (19 + person) * 60};
            EXPECT_EQ(till(pair + person)->bookings().saveHours(hours), std::nullopt);
        }
        sendBoth();
        // The sum grows as soon as either till queues another record. If it stays the same for a
        // minute, they aren't answering each other's hours without end.
        const auto sent = [this] {
            return till(0).database().value<qint64>("SELECT MAX(seq) FROM outbox_records").value() +
                   till(1).database().value<qint64>("SELECT MAX(seq) FROM outbox_records").value();
        };
        const qint64 before = sent();
        business_.pass(1min);
        EXPECT_EQ(sent(), before);
        EXPECT_EQ(*till(0)->bookings().hours(), *till(1)->bookings().hours());
        EXPECT_EQ(till(0)->bookings().hours()->days[2].opens, 8 * 60 + pair % 60);
    }
}

// What was on its way when the line went doesn't take back what has been changed since.
TEST_F(PairsOfChanges, HoursThatNeverArrivedGoOverTheNewest) {
    WeeklyHours one = *till(0)->bookings().hours();
    one.days[0] = {7 * 60, 20 * 60};
    EXPECT_EQ(till(0)->bookings().saveHours(one), std::nullopt);
    // Only pulls get through. The till goes on hearing of changes while its own hours can't leave
    // it.
    till(0).line().firewall = [](const HttpCall& call) -> std::optional<HttpAnswer> {
        if (call.url.path().endsWith(u"/pull")) return {};
        throw HttpFailure(u"connection"_s, {});
    };
    business_.pass(1min);
    WeeklyHours other = *till(1)->bookings().hours();
    other.days[6] = {11 * 60, 17 * 60};
    EXPECT_EQ(till(1)->bookings().saveHours(other), std::nullopt);
    // Long enough for the first till to hear of the other's day while its own change still waits.
    // That change must then go out without the old hours of that day.
    business_.pass(10min);
    till(0).line().firewall = {};
    business_.pass(10min);
    for (const auto& till : business_.tills()) {
        EXPECT_EQ(till->till().bookings().hours()->days[0], one.days[0]) << till->number();
        EXPECT_EQ(till->till().bookings().hours()->days[6], other.days[6]) << till->number();
    }
}

TEST_F(PairsOfChanges, TwoRouteDifferentDishes) {
    const std::array dishes{cola_, sampleId(u"product-Цуйван"_s)};
    for (int pair = 0; pair < pairs_ && !HasFailure(); ++pair) {
        SCOPED_TRACE(pair);
        const QString station = u"Тогоо %1"_s.arg(pair);
        // Put in by the first pair, changed by the next, taken out by the third, and so on.
        const bool isOut = pair % 3 == 2;
        for (int person = 0; person < 2; ++person) {
            auto routes = *till(pair + person)->kitchen().routes();
            // The old route goes first in every case, so a dish never has two. The list is saved
            // whole, with the other person's dish as this till knows it.
            std::erase_if(
                routes, [&](const KitchenRoute& route) { return route.productId == dishes[size_t(person)]; });
            if (!isOut) routes.push_back({{}, dishes[size_t(person)], station});
            till(pair + person)->kitchen().saveRoutes(routes);
        }
        sendBoth();
        for (const auto& till : business_.tills()) {
            for (const QString& dish : dishes) {
                const auto& routes = *till->till().kitchen().routes();
                const auto route = std::ranges::find(routes, dish, &KitchenRoute::productId);
                // No route counts as an empty station, so one comparison serves for both a dish
                // put in and one taken out.
                EXPECT_EQ(route == routes.end() ? QString() : route->station, isOut ? QString() : station)
                    << till->number();
            }
        }
    }
}

TEST_F(PairsOfChanges, OneSwitchesAWayOfSellingOffTheOtherTheRules) {
    for (int pair = 0; pair < pairs_ && !HasFailure(); ++pair) {
        SCOPED_TRACE(pair);
        const auto branchAt = [&](int number) -> const Branch& {
            return *till(number)->host().answer(CurrentBranchQuery{})->record;
        };
        const QString id = branchAt(0).id, phone = u"7000%1"_s.arg(1000 + pair);
        auto modes = branchAt(pair).saleModes;
        // Pairs 0 and 1 switch booking, 2 and 3 counter, then over again. Each way of selling is
        // thus switched one way at one till and back at the other.
        const SaleMode mode = pair % 4 < 2 ? SaleMode::booking : SaleMode::counter;
        // Nothing erased means it was off, so it is added and isOn is true; otherwise erasing it
        // was the switch.
        const bool isOn = std::erase(modes, mode) == 0;
        if (isOn) modes.push_back(mode);
        till(pair)->branches().setSaleModes(id, modes);
        // This copy still has the old ways of selling, and saving it for the phone must not bring
        // them back.
        Branch other = branchAt(pair + 1);
        other.phone = phone;
        EXPECT_EQ(till(pair + 1)->branches().save(other), std::nullopt);
        sendBoth();
        for (int number = 0; number < 2; ++number) {
            // As a number isOn is 1 or 0, so a way of selling listed twice fails as well.
            EXPECT_EQ(std::ranges::count(branchAt(number).saleModes, mode), isOn) << number;
            EXPECT_EQ(branchAt(number).phone, phone) << number;
        }
    }
}

}  // namespace
}  // namespace zeq

#include <gtest/gtest.h>

#include "app/bookings/bookings_module.h"
#include "app/drawer/drawer_module.h"
#include "tests/business/played_business.h"

namespace zeq {
namespace {

/// Two receptionists with a till each.
class TwoTills : public testing::Test {
  protected:
    PlayedBusiness business{startOfDay(QDate(2026, 5, 1)) + 9h, 2, 7};
    PlayedTill& first = *business.tills()[0];
    PlayedTill& second = *business.tills()[1];
    const Instant hour = startOfDay(QDate(2026, 5, 1)) + 15h + 30min;

    void SetUp() override {
        first.signIn(sampleId(u"staff-manager"_s), u"2222"_s);
        second.signIn(sampleId(u"staff-cashier"_s), u"4444"_s);
    }
    /// Empty: it is booked.
    QString book(PlayedTill& till, const QString& name) {
        const QString room = shop::sampleId(u"resource-meeting"_s);
        const QString service = shop::sampleId(u"product-Хурлын өрөө 1 цаг"_s);
        BookingRequest wish{
            .resourceId = room, .customerName = name, .startsAt = hour, .services = {{service, 60}}};
        const auto refusal = business.finish(till->bookings().book().book(std::move(wish)));
        return refusal ? refusal->text : QString();
    }
    static QString guests(PlayedTill& till) {
        QStringList names;
        for (const Appointment& each : till->bookings().book().between(today(), today()))
            names << each.customerName;
        return names.join(u", "_s);
    }
    size_t booked() { return business.book().rows(u"appointment"_s).size(); }
};

TEST_F(TwoTills, TheSecondHearsAtOnce) {
    EXPECT_EQ(book(first, u"Болд"_s), QString());
    EXPECT_EQ(book(second, u"Сараа"_s), u"Сараа: Энэ цаг аль хэдийн захиалагдсан");
    EXPECT_TRUE(second->bookings().book().refused()->empty()) << "they were told already";
    business.synchronise();
    EXPECT_EQ(booked(), 1u);
    EXPECT_EQ(guests(second), u"Болд");
}

TEST_F(TwoTills, WhoWasOffLineHearsItWithTheLine) {
    second.line().state = PlayedLine::down;
    EXPECT_EQ(book(second, u"Сараа"_s), QString());
    EXPECT_EQ(guests(second), u"Сараа");
    EXPECT_EQ(book(first, u"Болд"_s), QString());
    second.line().state = PlayedLine::up;
    // Nobody does anything.
    business.pass(40s);
    const auto& refused = *second->bookings().book().refused();
    ASSERT_EQ(refused.size(), 1u);
    EXPECT_EQ(refused.front().appointment.customerName, u"Сараа");
    business.synchronise();
    EXPECT_EQ(booked(), 1u);
    EXPECT_EQ(guests(first), u"Болд");
    EXPECT_EQ(guests(second), u"Болд");
}

/// They cancelled at one till, and stand at the other, which has no line: whoever is in the chair pays.
TEST_F(TwoTills, WhoWasCancelledElsewhereAndCameIsServed) {
    for (PlayedTill* till : {&first, &second})
        (*till)->drawer().openDay(Tugriks(50'000));
    const QString room = shop::sampleId(u"resource-meeting"_s);
    const QString service = shop::sampleId(u"product-Хурлын өрөө 1 цаг"_s);
    BookingRequest wish{.id = newUuidV7(),
                        .resourceId = room,
                        .customerName = u"Болд"_s,
                        .startsAt = hour,
                        .services = {{service, 60}},
                        .deposit = Tugriks(8000),
                        .depositMethod = DepositMethod::cash};
    const QString id = wish.id;
    ASSERT_FALSE(business.finish(first->bookings().book().book(std::move(wish))));
    business.synchronise();
    second.line().state = PlayedLine::down;
    ASSERT_FALSE(second->bookings().book().move(id, AppointmentState::arrived));
    ASSERT_FALSE(first->bookings().book().move(id, AppointmentState::cancelled, DepositEnd::givenBack));
    business.synchronise();
    second.line().state = PlayedLine::up;
    business.synchronise();
    business.synchronise();
    const auto guest = second->bookings().book().find(id);
    ASSERT_TRUE(guest);
    EXPECT_EQ(wireText(guest->state), u"arrived");
    // The first drawer has given the deposit back: it counts once it has come in again.
    EXPECT_TRUE(second->bookings().book().isDepositInDoubt(*guest));
    EXPECT_FALSE(second->bookings().book().takeDepositAgain(*guest));
    EXPECT_FALSE(second->bookings().book().isDepositInDoubt(*guest));
    EXPECT_TRUE(second->bookings().book().takeDepositAgain(*guest)) << "once";
    const DrawerModule& drawer = second->drawer();
    EXPECT_EQ(expectedDrawerCash(drawer.state()->openDay->openingCash, *drawer.totals()), Tugriks(58'000));
}

}  // namespace
}  // namespace zeq

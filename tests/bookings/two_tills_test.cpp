#include <gtest/gtest.h>

#include "app/bookings/board_facts.h"
#include "app/bookings/bookings_module.h"
#include "app/catalog/catalog.h"
#include "app/core/text.h"
#include "app/database/outbox.h"
#include "app/drawer/drawer_module.h"
#include "app/sale/sale.h"
#include "app/sync/refusals.h"
#include "app/sync/sync.h"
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
    /// With a deposit of 8 000 ₮ in cash. Gives the id.
    QString promise(PlayedTill& till) {
        BookingRequest wish{.id = newUuidV7(),
                            .resourceId = shop::sampleId(u"resource-meeting"_s),
                            .customerName = u"Болд"_s,
                            .customerPhone = u"99112233"_s,
                            .startsAt = hour,
                            .services = {{shop::sampleId(u"product-Хурлын өрөө 1 цаг"_s), 60}},
                            .deposit = Tugriks(8000),
                            .depositMethod = DepositMethod::cash};
        const QString id = wish.id;
        EXPECT_FALSE(business.finish(till->bookings().book().book(std::move(wish))));
        return id;
    }
    /// Gives the id of the new hour.
    QString change(PlayedTill& till, const QString& id, Instant startsAt) {
        BookingRequest wish{.resourceId = shop::sampleId(u"resource-meeting"_s),
                            .customerName = u"Болд"_s,
                            .startsAt = startsAt,
                            .services = {{shop::sampleId(u"product-Хурлын өрөө 1 цаг"_s), 60}},
                            .moves = id};
        wish.takeId();
        const QString changed = wish.id;
        EXPECT_FALSE(business.finish(till->bookings().book().book(std::move(wish))));
        return changed;
    }
    static Tugriks cash(PlayedTill& till) {
        const DrawerModule& drawer = till->drawer();
        return expectedDrawerCash(drawer.state()->openDay->openingCash, *drawer.totals());
    }
    static QString guests(PlayedTill& till) {
        QStringList names;
        for (const Appointment& each : till->bookings().book().between(today(), today()))
            names << each.customerName;
        return names.join(u", "_s);
    }
    static Task<> payingOf(Task<SaleOutcome> sale) { co_await std::move(sale); }
    size_t booked() { return business.book().rows(u"appointment"_s).size(); }
};

TEST_F(TwoTills, TheSecondHearsAtOnce) {
    EXPECT_EQ(book(first, u"Болд"_s), QString());
    EXPECT_EQ(book(second, u"Сараа"_s), u"Сараа: Энэ цаг аль хэдийн захиалагдсан");
    EXPECT_TRUE(second->bookings().book().refused()->empty()) << "they were told already";
    business.pass(2s);
    EXPECT_EQ(guests(second), u"Болд") << "the hour isn't offered again";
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

// Both desks were rung up. Whoever heard it later has booked a second hour, with a deposit that was paid
// once.
TEST_F(TwoTills, WhoseHourTwoDesksHaveChangedComesOnce) {
    for (PlayedTill* till : {&first, &second})
        (*till)->drawer().openDay(Tugriks(50'000));
    const auto booked = [](PlayedTill& till) {
        Tugriks deposits;
        for (const Appointment& each : till->bookings().book().between(today(), today()))
            if (each.state == AppointmentState::booked) deposits += each.deposit;
        return deposits;
    };
    int guests = 0;
    // Half an hour later the old hour holds a part of the new one.
    for (const auto later : {90min, 30min}) {
        SCOPED_TRACE(later.count());
        const QString id = promise(first);
        business.synchronise();
        second.line().state = PlayedLine::down;
        change(second, id, hour + later);
        change(first, id, hour - 2h * ++guests);
        business.synchronise();
        AppointmentBook& book = second->bookings().book();
        EXPECT_TRUE(first->bookings().book().refused()->empty()) << "one desk asks";
        ASSERT_EQ(book.refused()->size(), 1u);
        const RefusedBooking open = book.refused()->front();
        EXPECT_EQ(open.doubt, DepositDoubt::movedElsewhere);
        EXPECT_EQ(open.appointment.startsAt, hour + later);
        EXPECT_FALSE(book.endDoubled(open, false));
        EXPECT_TRUE(book.endDoubled(open, false)) << "once";
        EXPECT_TRUE(book.refused()->empty());
        business.synchronise();
        for (PlayedTill* till : {&first, &second})
            EXPECT_EQ(booked(*till), Tugriks(8000 * guests));
        EXPECT_EQ(cash(first) + cash(second), Tugriks(100'000 + 8000 * guests));
        EXPECT_EQ(second->sync().summary()->refused, 0);
    }
    // The hour that the other desk gave them is in the way of this one.
    const QString id = promise(first);
    business.synchronise();
    second.line().state = PlayedLine::down;
    change(second, id, hour + 30min);
    change(first, id, hour + 60min);
    business.synchronise();
    ASSERT_EQ(second->bookings().book().refused()->size(), 1u);
    const RefusedBooking lost = second->bookings().book().refused()->front();
    EXPECT_EQ(lost.doubt, DepositDoubt::none);
    EXPECT_TRUE(lost.appointment.deposit.isZero())
        << "it isn't given back here: it counts for the other hour";
}

/// The first desk's step frees the old hour before the second one's new hour reaches the server.
TEST_F(TwoTills, TheHourOfTheOtherDeskHasTheDeposit) {
    first->drawer().openDay(Tugriks(50'000));
    const QString id = promise(first);
    business.synchronise();
    first.line().state = second.line().state = PlayedLine::down;
    change(first, id, hour + 30min);
    const QString other = change(second, id, hour + 60min);
    AppointmentBook& book = first->bookings().book();
    business.server().judge(u"appointment.book"_s, u"rejected"_s, u"booking.slot_taken"_s);
    first.line().state = PlayedLine::up;
    business.pass(2min);
    ASSERT_EQ(book.refused()->size(), 1u);
    EXPECT_EQ(book.refused()->front().appointment.deposit, Tugriks(8000)) << "they have no hour yet";
    business.synchronise();
    ASSERT_EQ(book.refused()->size(), 1u);
    EXPECT_EQ(book.refused()->front().moves, other);
    EXPECT_TRUE(book.refused()->front().appointment.deposit.isZero()) << "it counts there";
    EXPECT_TRUE(book.refused()->front().reason.contains(clockText(hour + 60min)));
    EXPECT_FALSE(second->bookings().book().move(other, AppointmentState::arrived));
    business.synchronise();
    EXPECT_TRUE(book.refused()->empty()) << "they sit there";
    EXPECT_TRUE(readRefusals(first->database()).empty());
}

/// One of their changes was refused, and a later one taken: the first hour still stands at the server, and
/// only the desk that changed it knows why.
TEST_F(TwoTills, WhoIsGivenUpElsewhereStandsAtNoEarlierHour) {
    for (PlayedTill* till : {&first, &second})
        (*till)->drawer().openDay(Tugriks(50'000));
    const QString id = promise(first);
    business.synchronise();
    first.line().state = PlayedLine::down;
    const QString lost = change(first, id, hour - 2h);
    const QString taken = change(first, lost, hour - 4h);
    business.server().refuses = [&](const Json& operation) {
        return operation["operation_id"].get<QString>() == lost;
    };
    business.synchronise();
    const QString last = change(first, taken, hour + 2h);
    business.synchronise();
    EXPECT_FALSE(second->bookings().book().move(last, AppointmentState::noShow, DepositEnd::givenBack));
    business.synchronise();
    for (PlayedTill* till : {&first, &second}) {
        for (const Appointment& each : (*till)->bookings().book().between(today(), today()))
            EXPECT_NE(each.state, AppointmentState::booked) << clockText(each.startsAt).toStdString();
        EXPECT_TRUE((*till)->bookings().book().refused()->empty());
        EXPECT_TRUE(readRefusals(till->database()).empty());
    }
    EXPECT_EQ(cash(first) + cash(second), Tugriks(100'000));
}

/// They came before the desks heard of each other.
TEST_F(TwoTills, WhoHasComeDoesNotStandAtTheOtherDesksHour) {
    first->drawer().openDay(Tugriks(50'000));
    const QString id = promise(first);
    business.synchronise();
    second.line().state = PlayedLine::down;
    const QString here = change(second, id, hour - 2h), other = change(first, id, hour + 60min);
    EXPECT_FALSE(second->bookings().book().move(here, AppointmentState::arrived));
    business.synchronise();
    AppointmentBook& book = second->bookings().book();
    ASSERT_EQ(book.refused()->size(), 1u);
    const RefusedBooking open = book.refused()->front();
    EXPECT_EQ(open.appointment.id, other);
    EXPECT_FALSE(book.endDoubled(open, false));
    business.synchronise();
    EXPECT_EQ(first->bookings().book().find(other)->state, AppointmentState::cancelled);
    EXPECT_EQ(first->bookings().book().find(here)->state, AppointmentState::arrived);
    EXPECT_TRUE(book.refused()->empty());
}

/// Both desks gave them the same hour, and the server took the other desk's.
TEST_F(TwoTills, WhoSitsInTheChairStaysWhateverTheirOtherHour) {
    first->drawer().openDay(Tugriks(50'000));
    const QString id = promise(first);
    business.synchronise();
    second.line().state = PlayedLine::down;
    const QString here = change(second, id, hour + 30min), other = change(first, id, hour + 30min);
    AppointmentBook& book = second->bookings().book();
    EXPECT_FALSE(book.move(here, AppointmentState::arrived));
    business.synchronise();
    ASSERT_EQ(book.refused()->size(), 1u);
    EXPECT_EQ(book.refused()->front().appointment.id, other);
    EXPECT_FALSE(book.endDoubled(RefusedBooking(book.refused()->front()), false));
    for (const char* when : {"at once", "once the server knows"}) {
        const auto guest = book.find(here);
        ASSERT_TRUE(guest) << when;
        EXPECT_TRUE(guest->canBePaid()) << when;
        business.synchronise();
    }
    EXPECT_EQ(first->bookings().book().find(other)->state, AppointmentState::cancelled);
    EXPECT_TRUE(book.refused()->empty());
    EXPECT_TRUE(readRefusals(second->database()).empty());
}

/// They ring up the first desk twice more, and come at the hour of the other one.
TEST_F(TwoTills, WhoHasComeElsewhereIsNotCalledForAnyOfTheirHours) {
    first->drawer().openDay(Tugriks(50'000));
    const QString id = promise(first);
    business.synchronise();
    first.line().state = second.line().state = PlayedLine::down;
    const QString other = change(second, id, hour + 60min);
    business.pass(1min);
    const QString once = change(first, id, hour - 90min);
    const QString twice = change(first, once, hour - 3h);
    business.server().judge(u"appointment.book"_s, u"rejected"_s, u"booking.slot_taken"_s, 2);
    first.line().state = PlayedLine::up;
    business.pass(2min);
    AppointmentBook& book = first->bookings().book();
    ASSERT_EQ(book.refused()->size(), 1u) << "one guest, one call";
    business.synchronise();
    ASSERT_EQ(book.refused()->size(), 1u);
    EXPECT_TRUE(book.refused()->front().appointment.deposit.isZero());
    EXPECT_FALSE(second->bookings().book().move(other, AppointmentState::arrived));
    business.synchronise();
    EXPECT_TRUE(book.refused()->empty());
    EXPECT_TRUE(readRefusals(first->database()).empty());
}

/// They cancelled at one till, and stand at the other, which has no line: whoever is in the chair pays.
TEST_F(TwoTills, WhoWasCancelledElsewhereAndCameIsServed) {
    for (PlayedTill* till : {&first, &second})
        (*till)->drawer().openDay(Tugriks(50'000));
    const QString id = promise(first);
    business.synchronise();
    second.line().state = PlayedLine::down;
    ASSERT_FALSE(second->bookings().book().move(id, AppointmentState::arrived));
    ASSERT_FALSE(first->bookings().book().move(id, AppointmentState::cancelled, DepositEnd::givenBack));
    business.pass(40s);
    business.synchronise();
    const auto guest = second->bookings().book().find(id);
    ASSERT_TRUE(guest);
    EXPECT_EQ(wireText(guest->state), u"arrived");
    // The first drawer has given the deposit back: it counts once it has come in again.
    AppointmentBook& book = second->bookings().book();
    EXPECT_EQ(book.deposits().doubtOf(*guest), DepositDoubt::closedElsewhere);
    EXPECT_FALSE(book.deposits().endDoubt(*guest, true));
    EXPECT_EQ(book.deposits().doubtOf(*guest), DepositDoubt::none);
    EXPECT_TRUE(book.deposits().endDoubt(*guest, true)) << "once";
    EXPECT_EQ(cash(second), Tugriks(58'000));
}

/// The server has refused what this till noted, and the line is gone again before it could say why.
TEST_F(TwoTills, WhoIsInTheChairPaysBeforeTheNextPull) {
    first->drawer().openDay(Tugriks(50'000));
    const QString id = promise(first);
    business.synchronise();
    second.line().state = PlayedLine::down;
    ASSERT_FALSE(second->bookings().book().move(id, AppointmentState::arrived));
    ASSERT_FALSE(first->bookings().book().move(id, AppointmentState::noShow));
    business.finish(first->host().carryOut(PushNowCommand()));
    second.line().state = PlayedLine::up;
    business.finish(second->host().carryOut(PushNowCommand()));
    EXPECT_EQ(second->sync().summary()->pending, 0);
    EXPECT_TRUE(second->bookings().book().find(id)->canBePaid());
    EXPECT_EQ(second->host().answer(UnpaidVisitsQuery{{}, today()}), QStringList(u"Болд"_s));
    EXPECT_EQ(first->host().answer(UnpaidVisitsQuery{{}, today()}), QStringList());
}

/// The other till had no line and took them for somebody who is still to come.
TEST_F(TwoTills, WhoSitsInTheChairStaysInTheCalendar) {
    for (PlayedTill* till : {&first, &second})
        (*till)->drawer().openDay(Tugriks(50'000));
    const QString id = promise(first);
    business.synchronise();
    first.line().state = PlayedLine::down;
    ASSERT_FALSE(second->bookings().book().move(id, AppointmentState::arrived));
    business.pass(40s);
    ASSERT_FALSE(first->bookings().book().move(id, AppointmentState::cancelled, DepositEnd::givenBack));
    business.synchronise();
    const auto shownAt = [&](PlayedTill& till) {
        const BookingsModule& bookings = till->bookings();
        return boardFacts({.day = today()}, *bookings.resources(),
                          *till->host().answer(CatalogProductsQuery{}),
                          till->bookings().book().between(today(), today()))
            .appointments;
    };
    EXPECT_TRUE(shownAt(first).empty());
    ASSERT_EQ(shownAt(second).size(), 1u);
    const Appointment guest = shownAt(second).front();
    EXPECT_TRUE(guest.canBePaid());
    EXPECT_EQ(second->bookings().book().deposits().doubtOf(guest), DepositDoubt::closedElsewhere);
}

/// One till gives a deposit back while the other one counts it, and neither knows. Whoever hears of it by a
/// refusal asks, and only they.
TEST_F(TwoTills, ADepositThatWentTwiceIsAskedForOnce) {
    for (PlayedTill* till : {&first, &second})
        (*till)->drawer().openDay(Tugriks(50'000));
    struct Case {
        const char* name;
        /// Else the one that the guest came to.
        bool isGiverOffLine;
        bool comes;
        DepositDoubt doubt;
    };
    static constexpr Case cases[] = {{"given back off line", true, true, DepositDoubt::gaveBackHere},
                                     {"served off line", false, true, DepositDoubt::closedElsewhere},
                                     {"given back twice", true, false, DepositDoubt::gaveBackHere}};
    for (const auto& [name, isGiverOffLine, comes, doubt] : cases) {
        SCOPED_TRACE(name);
        const Tugriks before = cash(first) + cash(second);
        const QString id = promise(first);
        business.synchronise();
        PlayedTill& asks = isGiverOffLine ? first : second;
        PlayedTill& other = isGiverOffLine ? second : first;
        asks.line().state = PlayedLine::down;
        const auto giveBack = [&](PlayedTill& till) {
            EXPECT_FALSE(
                till->bookings().book().move(id, AppointmentState::cancelled, DepositEnd::givenBack));
        };
        giveBack(first);
        if (comes) {
            EXPECT_FALSE(second->bookings().book().move(id, AppointmentState::arrived));
            second->bookings().book().finishPaid(
                {.id = newUuidV7(),
                 .appointmentId = id,
                 .payments = {{.deposit = true, .kind = PaymentKind::cash, .amount = Tugriks(8000)}}});
        } else {
            giveBack(second);
        }
        business.pass(40s);
        business.synchronise();
        EXPECT_TRUE(other->bookings().book().refused()->empty());
        AppointmentBook& book = asks->bookings().book();
        ASSERT_EQ(book.refused()->size(), 1u);
        const RefusedBooking open = book.refused()->front();
        EXPECT_EQ(open.appointment.customerPhone, u"99112233");
        EXPECT_EQ(open.doubt, doubt);
        EXPECT_FALSE(book.deposits().endDoubt(open.appointment, true));
        EXPECT_TRUE(book.deposits().endDoubt(open.appointment, true)) << "once";
        EXPECT_TRUE(book.refused()->empty());
        EXPECT_TRUE(readRefusals(first->database()).empty());
        EXPECT_TRUE(readRefusals(second->database()).empty());
        EXPECT_EQ(cash(first) + cash(second), before + Tugriks(comes ? 8000 : 0));
    }
}

/// The other desk cancels them in the second in which the receipt of their visit is filed.
TEST_F(TwoTills, WhoeverIsCancelledWhilePayingIsAskedFor) {
    for (PlayedTill* till : {&first, &second})
        (*till)->drawer().openDay(Tugriks(50'000));
    const QString id = promise(first);
    business.synchronise();
    EXPECT_FALSE(second->bookings().book().move(id, AppointmentState::arrived));
    business.synchronise();
    EXPECT_FALSE(first->bookings().book().move(id, AppointmentState::cancelled, DepositEnd::givenBack));
    business.synchronise();
    EXPECT_TRUE(second->bookings().book().refused()->empty()) << "the guest hasn't paid";
    second->bookings().book().finishPaid(
        {.id = newUuidV7(),
         .appointmentId = id,
         .payments = {{.deposit = true, .kind = PaymentKind::cash, .amount = Tugriks(8000)}}});
    business.synchronise();
    ASSERT_EQ(second->bookings().book().refused()->size(), 1u);
    const RefusedBooking open = second->bookings().book().refused()->front();
    EXPECT_EQ(open.doubt, DepositDoubt::closedElsewhere);
    EXPECT_FALSE(second->bookings().book().deposits().endDoubt(open.appointment, true));
    EXPECT_TRUE(second->bookings().book().refused()->empty());
    EXPECT_EQ(cash(first) + cash(second), Tugriks(108'000));
    EXPECT_TRUE(readRefusals(second->database()).empty());
}

/// Two of three desks take the guest for missing while they sit at the third, and each gives the deposit
/// back.
TEST(ThreeTills, EachDepositThatWentBackIsAskedFor) {
    PlayedBusiness business{startOfDay(QDate(2026, 5, 1)) + 9h, 3, 7};
    const auto book = [&](int till) -> AppointmentBook& {
        return (*business.tills()[size_t(till)])->bookings().book();
    };
    for (const auto& till : business.tills()) {
        const bool isFirst = till->number() == 1;
        till->signIn(shop::sampleId(isFirst ? u"staff-manager"_s : u"staff-cashier"_s),
                     isFirst ? u"2222"_s : u"4444"_s);
        till->till().drawer().openDay(Tugriks(50'000));
    }
    BookingRequest wish{.id = newUuidV7(),
                        .resourceId = shop::sampleId(u"resource-meeting"_s),
                        .customerName = u"Болд"_s,
                        .startsAt = startOfDay(QDate(2026, 5, 1)) + 15h,
                        .services = {{shop::sampleId(u"product-Хурлын өрөө 1 цаг"_s), 60}},
                        .deposit = Tugriks(8000),
                        .depositMethod = DepositMethod::cash};
    const QString id = wish.id;
    ASSERT_FALSE(business.finish(book(0).book(std::move(wish))));
    business.synchronise();
    for (const auto& [off, end] :
         {std::pair(0, AppointmentState::cancelled), {2, AppointmentState::noShow}}) {
        business.tills()[size_t(off)]->line().state = PlayedLine::down;
        EXPECT_FALSE(book(off).move(id, end, DepositEnd::givenBack));
    }
    EXPECT_FALSE(book(1).move(id, AppointmentState::arrived));
    business.pass(40s);
    business.tills()[2]->line().state = PlayedLine::up;
    business.pass(3min);
    ASSERT_EQ(book(2).refused()->size(), 1u);
    EXPECT_FALSE(book(2).deposits().endDoubt(book(2).refused()->front().appointment, true));
    EXPECT_TRUE(book(2).refused()->empty());
    business.tills()[2]->line().state = PlayedLine::down;
    book(2).finishPaid({.id = newUuidV7(),
                        .appointmentId = id,
                        .payments = {{.deposit = true, .kind = PaymentKind::cash, .amount = Tugriks(8000)}}});
    business.tills()[0]->line().state = PlayedLine::up;
    business.pass(40s);
    business.synchronise();
    int open = 0;
    for (const int till : {0, 1, 2})
        open += int(book(till).refused()->size());
    ASSERT_EQ(open, 1) << "8 000 more went back at the first";
    ASSERT_EQ(book(2).refused()->size(), 1u);
    EXPECT_FALSE(book(2).deposits().endDoubt(book(2).refused()->front().appointment, true));
    EXPECT_TRUE(book(2).refused()->empty());
}

/// Somebody was registered, or a service was made, without a line, and the server doesn't take it. The hour
/// has to be known to the other till all the same, or the guest has to be told.
TEST_F(TwoTills, ABookingDoesntWaitForARecordThatWasRefused) {
    const QString service = shop::sampleId(u"product-Хурлын өрөө 1 цаг"_s);
    int later = 0;
    for (const bool isMember : {true, false}) {
        SCOPED_TRACE(isMember ? "member" : "service");
        second.line().state = PlayedLine::down;
        const QString created = newUuidV7();
        enqueueOutboxOperation(second.database(),
                               {u"api.call"_s, now(),
                                Json{{"method", "POST"},
                                     {"path", isMember ? "/customers" : "/catalog/products"},
                                     {"body", {{"id", created}, {"name", ""}}}}});
        BookingRequest wish{.id = newUuidV7(),
                            .resourceId = shop::sampleId(u"resource-meeting"_s),
                            .customerName = u"Болд"_s,
                            .customerPhone = u"99112233"_s,
                            .startsAt = hour + 1h * later++,
                            .services = {{isMember ? service : created, 60}}};
        if (isMember) wish.customerId = created;
        const QString id = wish.id;
        EXPECT_FALSE(business.finish(second->bookings().book().book(std::move(wish))));
        business.synchronise();
        EXPECT_EQ(second->sync().summary()->pending, 0);
        const Json* known = business.book().find(u"appointment"_s, id);
        ASSERT_EQ(known != nullptr, isMember);
        if (known) EXPECT_TRUE(known->at("customer_id").is_null());
        EXPECT_EQ(second->bookings().book().refused()->size(), isMember ? 0u : 1u);
    }
}

/// Both desks have their guest's bill on the screen.
TEST_F(TwoTills, AVisitIsPaidOnce) {
    first->drawer().openDay(Tugriks(50'000));
    second->drawer().openDay(Tugriks(50'000));
    const QString id = promise(first);
    EXPECT_FALSE(first->bookings().book().move(id, AppointmentState::arrived));
    business.synchronise();
    for (PlayedTill* till : {&first, &second})
        till->order().set(visitOrderOf(
            id,
            visitItems(*(*till)->bookings().book().find(id),
                       (*till)->bookings().book().visitLines(*(*till)->bookings().book().find(id)),
                       *(*till)->host().answer(CatalogProductsQuery{})),
            *(*till)->bookings().resources()));
    EXPECT_TRUE(std::holds_alternative<LocalReceipt>(first.sell()));
    business.synchronise();
    const SaleOutcome again = second.sell();
    ASSERT_TRUE(std::holds_alternative<SaleRefusal>(again));
    EXPECT_EQ(std::get<SaleRefusal>(again).kind, SaleFailureKind::orderChanged);
}

/// The server has heard of the payment, and puts off that they came: this desk was just asking whether they
/// are to be cancelled.
TEST_F(TwoTills, WhoHasPaidElsewhereGetsNoDepositBack) {
    for (PlayedTill* till : {&first, &second})
        (*till)->drawer().openDay(Tugriks(50'000));
    const QString id = promise(first);
    business.synchronise();
    AppointmentBook& book = first->bookings().book();
    AppointmentBook& other = second->bookings().book();
    ASSERT_EQ(other.find(id)->state, AppointmentState::booked);
    business.server().judge(u"appointment.state"_s, u"deferred"_s, u"later"_s, 1000);
    ASSERT_FALSE(book.move(id, AppointmentState::arrived));
    business.pass(2s);
    const Appointment guest = *book.find(id);
    first.order().set(visitOrderOf(
        id, visitItems(guest, book.visitLines(guest), *first->host().answer(CatalogProductsQuery{})),
        *first->bookings().resources()));
    ASSERT_TRUE(std::holds_alternative<LocalReceipt>(first.sell()));
    business.pass(2min);
    ASSERT_TRUE(other.find(id)->orderId);
    ASSERT_EQ(business.book().find(u"appointment"_s, id)->at("state"), "booked");
    EXPECT_EQ(other.find(id)->state, AppointmentState::done);
    for (const auto state : {AppointmentState::cancelled, AppointmentState::noShow})
        EXPECT_TRUE(other.move(id, state, DepositEnd::givenBack)) << "nobody hands out what they have used";
    EXPECT_EQ(cash(second), Tugriks(50'000));
}

/// The tax service hasn't answered yet.
TEST_F(TwoTills, APowerCutForgetsNoMoneyThatWasGivenForAVisit) {
    first->drawer().openDay(Tugriks(50'000));
    // It hears that it has to file.
    business.pass(2min);
    const QString id = promise(first);
    AppointmentBook& book = first->bookings().book();
    ASSERT_FALSE(book.move(id, AppointmentState::arrived));
    const Appointment guest = *book.find(id);
    first.order().set(visitOrderOf(
        id, visitItems(guest, book.visitLines(guest), *first->host().answer(CatalogProductsQuery{})),
        *first->bookings().resources()));
    {
        Flows cashier;
        cashier.start(payingOf(first.selling()));
        ASSERT_TRUE(*first->host().answer(OrderBeingPaidQuery{}));
    }
    first.restart();
    EXPECT_TRUE(*first->host().answer(InterruptedPaymentState{}));
    const auto given = first->host().answer(VisitMoneyQuery{{}, id}).given;
    ASSERT_EQ(given.size(), 1u);
    EXPECT_EQ(given.begin()->second, Tugriks(40'000));
}

}  // namespace
}  // namespace zeq

/*
 * Tests appointments from the booking to the payment against a test server, with a close eye on
 * the deposit: it must be counted once, whichever hour the guest ends up with. A wish is carried
 * out and its refusal compared, with an empty text for success; then the list of appointments, the
 * drawer's expected cash and the refused bookings are checked. The server can be told to reject
 * the next bookings, either while the till is connected or after it has worked without a line.
 * Synchronising and pulling afterwards shows whether the server's view agrees with the till's.
 */
#include <QUrl>

#include "app/admin/staff_office.h"
#include "app/bookings/bookings_module.h"
#include "app/core/text.h"
#include "app/database/database.h"
#include "app/database/outbox.h"
#include "app/drawer/drawer_module.h"
#include "app/sync/refusals.h"
#include "app/sync/sync.h"
#include "tests/bookings/salon_till.h"

namespace zeq {
namespace {

// Adds two flows to the salon's till. The amounts in the tests rest on its opening cash of 50 000
// and on a service that costs 40 000.
class AppointmentsTest : public SalonTill {
  protected:
    /// What the work books without a line, the server refuses later, each time.
    void bookOffLine(const std::function<void()>& work) {
        // The address is kept before the stop, as the server has to come back on the same port for
        // the till to find it.
        const QString url = server.url();
        server.stop();
        work();
        // One verdict is prepared for each booking that waits in the outbox. Too few would let
        // some through, and one too many would hit a later booking of the test.
        const auto count = till->database().value<qint64>(
            "SELECT COUNT(*) FROM outbox_records WHERE operation_type = 'appointment.book' AND state = "
            "'pending'");
        server.judge(u"appointment.book"_s, u"rejected"_s, u"booking.slot_taken"_s, int(*count));
        server.start(quint16(QUrl(url).port()));
        synchronise();
    }
    /// The sale of the guest's visit, with the deposit as a part of its payment.
    LocalReceipt pay(const Appointment& appointment, Tugriks deposit) {
        SaleOrder visit{.source = {SaleMode::booking, appointment.id}};
        visit.lines.push_back({.product = *product(u"Хурлын өрөө 1 цаг"_s)});
        till->host().answer(CurrentOrderState{}).set(visit);
        const SaleTotals totals = priceOrder(visit, priceRules(till->host()));
        CheckoutPayment payment;
        // The guest pays the rest in cash: of 40 000 with a deposit of 5000 that is 35 000. When
        // the deposit covers everything, this part is left out.
        if (totals.due > deposit) payment.tenders = {tender(PaymentKind::cash, totals.due - deposit)};
        PaymentTender ahead = tender(PaymentKind::cash, std::min(deposit, totals.due));
        // The mark tells this part from money that comes in now. Without it, the deposit would be
        // expected in the drawer twice.
        ahead.deposit = true;
        payment.tenders.push_back(ahead);
        const SaleOutcome outcome =
            waitFor(till->host().carryOut(CompleteSaleCommand{{}, visit, totals, payment}));
        // Throws when the sale was refused and the outcome holds no receipt, which fails the test
        // at once.
        return std::get<LocalReceipt>(outcome);
    }
};

// Follows one guest through the whole visit, with a second one beside him who shows which hours
// are free.
TEST_F(AppointmentsTest, AGuestIsBookedServedAndPays) {
    // A cash deposit needs an open drawer. The same wish goes through once the day is open.
    EXPECT_EQ(refusal(wish(u" Болд "_s, at(10), 8000)),
              u"Өдөр нээгээгүй тул бэлэн урьдчилгаа авах, буцаах боломжгүй.");
    EXPECT_TRUE(list().empty());
    openDay();
    EXPECT_EQ(refusal(wish(u" Болд "_s, at(10), 8000)), QString());
    EXPECT_EQ(expectedCash(), Tugriks(58'000));
    // The spaces around the name are gone.
    ASSERT_EQ(states(), u"Болд booked");
    const Appointment booked = list().front();
    EXPECT_EQ(booked.serviceNames(), u"Хурлын өрөө 1 цаг");
    EXPECT_EQ(booked.services.front().price, Tugriks(40'000));
    // The hour from 10:00 is taken, so 10:30 overlaps it, while 11:00, where it ends, is free.
    EXPECT_EQ(refusal(wish(u"Сараа"_s, at(10, 30))), u"Энэ цаг аль хэдийн захиалагдсан");
    EXPECT_EQ(refusal(wish(u"Сараа"_s, at(21, 30))), u"Энэ цагт ажиллахгүй");
    EXPECT_EQ(refusal(wish(u"Сараа"_s, at(11))), QString());

    // A move returns nothing when it succeeds and a message when it doesn't. A booked guest can't
    // be done right away; they have to arrive first.
    EXPECT_EQ(book().move(booked.id, AppointmentState::done)->text, u"Төлөв солигдсонгүй");
    EXPECT_FALSE(book().arrivedAt(booked.id));
    EXPECT_FALSE(book().move(booked.id, AppointmentState::arrived));
    EXPECT_TRUE(book().arrivedAt(booked.id));
    // Paying is what makes the visit done and gives it its order; no move is needed.
    pay(booked, booked.deposit);
    EXPECT_EQ(states(), u"Болд done, Сараа booked");
    EXPECT_TRUE(list().front().orderId);
    // What was paid ahead came in when it was paid.
    EXPECT_EQ(expectedCash(), Tugriks(90'000));
    // The server has to come to the same states: after the pull the list would show it if the two
    // differed.
    synchronise();
    EXPECT_EQ(till->sync().summary()->refused, 0);
    waitFor(till->sync().pull().pullOnce());
    EXPECT_EQ(states(), u"Болд done, Сараа booked");
}

// Goes through the ways a deposit can end and checks the cash after each of them.
TEST_F(AppointmentsTest, EveryDepositIsCounted) {
    openDay();
    // More than the price of 40 000 is refused before any cash is counted. The next wish shows
    // that the full price is still allowed.
    EXPECT_EQ(refusal(wish(u"Болд"_s, at(9), 900'000)), u"Урьдчилгаа үнээс их");
    EXPECT_EQ(expectedCash(), Tugriks(50'000));
    EXPECT_EQ(refusal(wish(u"Болд"_s, at(9), 40'000)), QString());
    EXPECT_EQ(refusal(wish(u"Сараа"_s, at(10), 5000)), QString());
    EXPECT_EQ(refusal(wish(u"Туяа"_s, at(11), 5000)), QString());
    EXPECT_EQ(refusal(wish(u"Оюун"_s, at(12), 5000, DepositMethod::card)), QString());
    // 50 000 + 40 000 + 5000 + 5000. The deposit by card is noted in the drawer's moves, but isn't
    // cash.
    EXPECT_EQ(expectedCash(), Tugriks(100'000));
    EXPECT_EQ(till->drawer().state()->moves.back().note, u"Оюун: 5 000 ₮") << "the card terminal has it, too";
    const auto guests = list();
    ASSERT_EQ(guests.size(), 4u);
    // The list is in the order of the hours, so this is the guest of ten o'clock. A kept deposit
    // leaves the cash as it is; the note alone tells of it.
    EXPECT_FALSE(book().move(guests[1].id, AppointmentState::noShow, DepositEnd::kept));
    EXPECT_EQ(expectedCash(), Tugriks(100'000));
    EXPECT_EQ(till->drawer().state()->moves.back().note, u"Сараа: 5 000 ₮ үлдсэн");
    EXPECT_FALSE(book().move(guests[2].id, AppointmentState::cancelled, DepositEnd::givenBack));
    EXPECT_EQ(expectedCash(), Tugriks(95'000));
    // A visit that ends cheaper gives the rest back.
    pay({.id = guests[3].id}, Tugriks(2000));
    EXPECT_EQ(expectedCash(), Tugriks(95'000 + 38'000 - 3000));
}

// Money that came by card or transfer must not leave the drawer as cash when the guest cancels.
TEST_F(AppointmentsTest, ADepositGoesBackTheWayItCame) {
    openDay();
    for (const auto& [hour, method] : {std::pair(9, DepositMethod::card), {10, DepositMethod::transfer}})
        EXPECT_EQ(refusal(wish(u"Болд"_s, at(hour), 5000, method)), QString());
    for (const Appointment& guest : list()) {
        EXPECT_FALSE(book().move(guest.id, AppointmentState::cancelled, DepositEnd::sentBack));
        EXPECT_EQ(book().deposits().doubtOf(guest), DepositDoubt::gaveBackHere)
            << "should they come all the same";
    }
    EXPECT_EQ(expectedCash(), Tugriks(50'000));
    // The card's 5000 came in and went back, so nothing is left of it in the totals.
    EXPECT_EQ(till->drawer().totals()->cardDeposits, Tugriks());
    EXPECT_TRUE(
        std::ranges::count(till->drawer().state()->moves, u"Болд: 5 000 ₮ буцаасан"_s, &DrawerCashMove::note))
        << "it doesn't read like one more deposit";
}

// Without an open day, deposits by card or transfer are still taken, unlike cash. They have to
// appear once the drawer opens.
TEST_F(AppointmentsTest, DepositsOfTheNightStandOnTheNextDaysPaper) {
    EXPECT_EQ(refusal(wish(u"Болд"_s, at(9), 5000, DepositMethod::card)), QString());
    EXPECT_EQ(refusal(wish(u"Сараа"_s, at(10), 8000, DepositMethod::transfer)), QString());
    server.judge(u"appointment.book"_s, u"rejected"_s, u"booking.slot_taken"_s);
    EXPECT_NE(refusal(wish(u"Туяа"_s, at(11), 6000, DepositMethod::card)), QString());
    openDay();
    EXPECT_EQ(expectedCash(), Tugriks(50'000));
    // The transfer isn't in this sum, though it has its note among the moves.
    EXPECT_EQ(till->drawer().totals()->cardDeposits, Tugriks(5000)) << "the refused one never came in";
    QStringList notes;
    for (const DrawerCashMove& move : till->drawer().state()->moves)
        notes << move.note;
    EXPECT_EQ(notes, (QStringList{u"Болд: 5 000 ₮"_s, u"Сараа: 8 000 ₮, Шилжүүлэг"_s}));
}

// The same refusal reaches the till in two ways: at once while there is a line, and much later
// when there was none.
TEST_F(AppointmentsTest, TwoTillsWantTheSameHour) {
    openDay();
    server.judge(u"appointment.book"_s, u"rejected"_s, u"booking.slot_taken"_s);
    // With a line the refusal comes while the guest is still there, so nothing remains: no
    // appointment, no cash, and nobody to call.
    EXPECT_EQ(refusal(wish(u"Болд"_s, at(10), 5000)), u"Болд: Энэ цаг аль хэдийн захиалагдсан");
    EXPECT_TRUE(list().empty());
    EXPECT_EQ(expectedCash(), Tugriks(50'000));
    EXPECT_TRUE(book().refused()->empty());
    EXPECT_EQ(till->sync().summary()->refused, 0);

    // Without a line nobody can tell yet.
    bookOffLine([&] { EXPECT_EQ(refusal(wish(u"Сараа"_s, at(10), 5000)), QString()); });
    EXPECT_TRUE(list().empty());
    ASSERT_EQ(book().refused()->size(), 1u);
    // A copy, since settling takes the entry off the list and the test needs it again afterwards.
    const RefusedBooking refused = book().refused()->front();
    EXPECT_EQ(refused.appointment.customerName, u"Сараа");
    const auto refusals = readRefusals(till->database());
    ASSERT_EQ(refusals.size(), 1u);
    EXPECT_EQ(refusals[0].subject, u"Сараа");
    // The deposit stays in the drawer until somebody settles the refused booking.
    EXPECT_EQ(expectedCash(), Tugriks(55'000));
    EXPECT_FALSE(book().settleRefused(refused, DepositEnd::givenBack));
    EXPECT_EQ(expectedCash(), Tugriks(50'000));
    EXPECT_TRUE(book().refused()->empty());
    EXPECT_TRUE(readRefusals(till->database()).empty());
    // A second settling is refused, or the same 5000 would be given back twice.
    EXPECT_TRUE(book().settleRefused(refused, DepositEnd::givenBack)) << "somebody else has done it";
    EXPECT_EQ(expectedCash(), Tugriks(50'000));
}

// All four bookings are rejected later, but by then each guest has paid, come, cancelled or stayed
// away. What has happened at the till outweighs the refusal.
TEST_F(AppointmentsTest, WhoeverHasComePaysThoughTheirHourWasGivenAway) {
    openDay();
    bookOffLine([&] {
        for (const int hour : {10, 11, 12, 13})
            EXPECT_EQ(refusal(wish(u"Зочин %1"_s.arg(hour), at(hour), 5000)), QString());
        const auto guests = list();
        for (const size_t here : {0, 1})
            EXPECT_FALSE(book().move(guests[here].id, AppointmentState::arrived));
        // This sale is made without a line, for an appointment that the server is about to reject.
        pay(guests[0], Tugriks(5000));
        EXPECT_FALSE(book().move(guests[2].id, AppointmentState::cancelled, DepositEnd::givenBack));
        EXPECT_FALSE(book().move(guests[3].id, AppointmentState::noShow, DepositEnd::kept));
    });
    EXPECT_TRUE(book().refused()->empty()) << "nobody is expected any more";
    EXPECT_EQ(till->sync().summary()->refused, 0);
    EXPECT_EQ(states(), u"Зочин 10 done, Зочин 11 arrived, Зочин 12 cancelled, Зочин 13 no_show");
    EXPECT_TRUE(list()[0].orderId);
    const Appointment inTheChair = list()[1];
    // The guest who has come keeps the deposit, which still counts when they pay.
    EXPECT_EQ(inTheChair.deposit, Tugriks(5000));
    EXPECT_TRUE(book().arrivedAt(inTheChair.id));
    EXPECT_FALSE(book().move(inTheChair.id, AppointmentState::inService));
    // Synchronised before and after the payment, so the server gets the visit in separate steps as
    // on a real day.
    synchronise();
    pay(inTheChair, Tugriks(5000));
    synchronise();
    waitFor(till->sync().pull().pullOnce());
    EXPECT_EQ(states(), u"Зочин 10 done, Зочин 11 done, Зочин 12 cancelled, Зочин 13 no_show");
    EXPECT_TRUE(list()[0].orderId);
    EXPECT_TRUE(list()[1].orderId) << "nobody pays twice";
    // Two visits at the full price, and the 5000 that the last guest left behind by staying away.
    // The cancelled guest got theirs back.
    EXPECT_EQ(expectedCash(), Tugriks(50'000 + 2 * 40'000 + 5000));
    EXPECT_EQ(till->sync().summary()->refused, 0);
}

TEST_F(AppointmentsTest, NobodyIsBookedForADayThatIsOver) {
    // A start that was left at its default counts as a day that is over, too.
    BookingRequest never = wish(u"Болд"_s, {});
    EXPECT_EQ(refusal(never), u"Энэ өдөр өнгөрсөн");
    // The hours of these tests lie on tomorrow, so 48 hours earlier is yesterday.
    EXPECT_EQ(refusal(wish(u"Болд"_s, at(10) - 48h)), u"Энэ өдөр өнгөрсөн");
}

// The new booking names the refused one in replaces and brings no deposit of its own; it takes
// over the 5000 already in the drawer.
TEST_F(AppointmentsTest, ARefusedGuestGetsAnotherTimeForTheSameDeposit) {
    openDay();
    bookOffLine([&] { EXPECT_EQ(refusal(wish(u"Сараа"_s, at(10), 5000)), QString()); });
    BookingRequest again = wish(u"Сараа"_s, at(12));
    again.replaces = book().refused()->front().operationId;
    // The second hour is lost as well. The refused entry must survive the failed try, since it
    // holds the deposit.
    server.judge(u"appointment.book"_s, u"rejected"_s, u"booking.slot_taken"_s);
    EXPECT_EQ(refusal(again), u"Сараа: Энэ цаг аль хэдийн захиалагдсан");
    ASSERT_EQ(book().refused()->size(), 1u) << "their deposit is still there";
    EXPECT_EQ(refusal(again), QString());
    // The hour is checked before the replaced booking: the guest's own new appointment already
    // stands at twelve. At 14:00 the hour is free, and the second use of the deposit comes to
    // light.
    EXPECT_EQ(refusal(again), u"Энэ цаг аль хэдийн захиалагдсан");
    again.startsAt = at(14);
    EXPECT_EQ(refusal(again), u"Энэ захиалгыг аль хэдийн шийдсэн байна.") << "a deposit is spent once";
    EXPECT_TRUE(book().refused()->empty());
    EXPECT_EQ(expectedCash(), Tugriks(55'000));
    EXPECT_EQ(list().front().deposit, Tugriks(5000));
}

// A change of the hour is a new booking that names the old one in moves. The old one is cancelled
// once the new one is accepted, and the deposit goes over.
TEST_F(AppointmentsTest, WhoChangesTheHourTakesTheDepositAlong) {
    openDay();
    EXPECT_EQ(refusal(wish(u"Болд"_s, at(10), 5000)), QString());
    BookingRequest later = wish(u"Болд"_s, at(14));
    later.moves = list().front().id;
    server.judge(u"appointment.book"_s, u"rejected"_s, u"booking.slot_taken"_s);
    EXPECT_EQ(refusal(later), u"Болд: Энэ цаг аль хэдийн захиалагдсан");
    EXPECT_EQ(states(), u"Болд booked") << "the old hour stands until the new one does";
    // As an older till gave it.
    later.id = newUuidV7();
    EXPECT_EQ(refusal(later), QString());
    // The id was for this one booking; the wishes that follow must not share it.
    later.id.clear();
    // The state after the change that succeeded. It is checked again after the pull and after each
    // failed attempt, none of which may alter it.
    const auto moved = [&] {
        EXPECT_EQ(states(), u"Болд cancelled, Болд booked");
        EXPECT_EQ(list().back().startsAt, at(14));
        EXPECT_EQ(list().back().deposit, Tugriks(5000));
        EXPECT_EQ(expectedCash(), Tugriks(55'000)) << "it was paid once";
        EXPECT_FALSE(book().deposits().hasLeft(list().front())) << "nor counts for a third hour";
    };
    moved();
    synchronise();
    waitFor(till->sync().pull().pullOnce());
    moved();
    // The request still names the first hour, which has been given up already, so it can't be
    // moved again.
    later.startsAt = at(16);
    EXPECT_EQ(refusal(later), u"Энэ захиалгыг аль хэдийн шийдсэн байна.");

    // Without a line nobody can tell yet that the new hour is somebody else's.
    later.moves = list().back().id;
    bookOffLine([&] { EXPECT_EQ(refusal(later), QString()); });
    ASSERT_EQ(book().refused()->size(), 1u);
    const RefusedBooking refused = book().refused()->front();
    EXPECT_TRUE(refused.appointment.deposit.isZero()) << "it stays with the old hour";
    EXPECT_EQ(refused.moves, later.moves);
    moved();
    BookingRequest gone = wish(u"Болд"_s, at(18));
    gone.replaces = refused.operationId;
    // The hour named here was cancelled long ago, so the request is refused as a whole and the
    // entry it wanted to replace stays.
    gone.moves = list().front().id;
    EXPECT_EQ(refusal(gone), u"Энэ захиалгыг аль хэдийн шийдсэн байна.");
    EXPECT_EQ(book().refused()->size(), 1u) << "the guest still has to be told";
    // Settling has no money to move here, since the entry's deposit is zero.
    EXPECT_FALSE(book().settleRefused(refused, DepositEnd::kept));
    moved();
    EXPECT_EQ(till->sync().summary()->refused, 0);
}

// A guest who misses the hour leaves a deposit behind that a later booking can use by naming the
// missed one in follows. The test goes through this for each way of paying.
TEST_F(AppointmentsTest, WhoComesLateKeepsWhatTheyPaidAhead) {
    openDay();
    int hour = 9;
    for (const DepositMethod method : {DepositMethod::cash, DepositMethod::card, DepositMethod::transfer}) {
        SCOPED_TRACE(wireText(method).toStdString());
        const QString name = u"Зочин "_s + wireText(method);
        // Of a guest's appointments on one day the last one, read anew so that its state is
        // current. There must be at least one.
        const auto latest = [&](QDate day) {
            std::vector<Appointment> known = book().between(day, day);
            std::erase_if(known, [&](const Appointment& each) { return each.customerName != name; });
            return known.back();
        };
        const Tugriks before = expectedCash(), cards = till->drawer().totals()->cardDeposits;
        EXPECT_EQ(refusal(wish(name, at(hour), 5000, method)), QString());
        const Tugriks cash = expectedCash(), byCard = till->drawer().totals()->cardDeposits;
        // The deposit shows in the cash or in the card's sum; a transfer shows in neither.
        EXPECT_EQ(cash - before + byCard - cards, Tugriks(method == DepositMethod::transfer ? 0 : 5000));
        const Appointment missed = latest(tomorrow());
        EXPECT_FALSE(book().deposits().hasLeft(missed)) << "they are still expected";
        EXPECT_FALSE(book().move(missed.id, AppointmentState::noShow, DepositEnd::kept));
        // hasLeft turns true when the guest has missed the hour and the money waits for another
        // one.
        EXPECT_TRUE(book().deposits().hasLeft(latest(tomorrow())));
        EXPECT_TRUE(book().deposits().hasKept(missed));

        BookingRequest late = wish(name, at(hour + 4));
        late.follows = missed.id;
        // A rejected attempt must not use up the deposit: it waits on, and the same request then
        // succeeds.
        server.judge(u"appointment.book"_s, u"rejected"_s, u"booking.slot_taken"_s);
        EXPECT_EQ(refusal(late), name + u": Энэ цаг аль хэдийн захиалагдсан"_s);
        EXPECT_TRUE(book().deposits().hasLeft(latest(tomorrow()))) << "it waits for the next hour";
        EXPECT_EQ(refusal(late), QString());
        EXPECT_EQ(latest(tomorrow()).deposit, Tugriks(5000));
        EXPECT_EQ(latest(tomorrow()).depositMethod, method);
        late.startsAt = at(hour + 8);
        EXPECT_EQ(refusal(late), u"Энэ захиалгыг аль хэдийн шийдсэн байна.") << "it counts once";

        // They miss that one, too, and ring on the next day.
        late.follows = latest(tomorrow()).id;
        EXPECT_FALSE(book().move(late.follows, AppointmentState::noShow, DepositEnd::kept));
        synchronise();
        waitFor(till->sync().pull().pullOnce());
        late.startsAt = at(hour) + 24h;
        EXPECT_EQ(refusal(late), QString());
        for (const Appointment& old : list())
            EXPECT_FALSE(book().deposits().hasLeft(old)) << clockText(old.startsAt).toStdString();
        EXPECT_EQ(expectedCash(), cash) << "nothing was taken or given";
        EXPECT_EQ(till->drawer().totals()->cardDeposits, byCard);
        const Appointment last = latest(tomorrow().addDays(1));
        // The first of the ways this deposit may end. The checks below show that it returns the
        // money: cash and card are back at what they were before the guest.
        const DepositEnd end = depositEnds(last).front();
        EXPECT_FALSE(book().move(last.id, AppointmentState::cancelled, end));
        EXPECT_FALSE(book().deposits().hasLeft(latest(tomorrow().addDays(1))))
            << "it went back the way it came";
        EXPECT_FALSE(book().deposits().hasLeft(missed));
        EXPECT_EQ(expectedCash(), before);
        EXPECT_EQ(till->drawer().totals()->cardDeposits, cards);
        // Each way of paying starts an hour later, so the guests don't meet: the first takes 9 and
        // 13 o'clock, the next 10 and 14.
        ++hour;
    }
}

// Without a line nobody can tell yet that the late guest's new hour is somebody else's.
TEST_F(AppointmentsTest, ALateGuestWhoLosesTheNewHourHasPaidAheadOnce) {
    openDay();
    // The refused booking ends once with the deposit kept and once with it given back; the hour
    // differs, so both fit into one day.
    for (const DepositEnd end : {DepositEnd::kept, DepositEnd::givenBack}) {
        BookingRequest first = wish(u"Болд"_s, at(9 + int(end)), 5000);
        // The id is chosen beforehand, so that the appointment can be found by it later.
        const QString missed = first.id = newUuidV7();
        EXPECT_EQ(refusal(first), QString());
        ASSERT_FALSE(book().move(missed, AppointmentState::noShow, DepositEnd::kept));
        BookingRequest late = wish(u"Болд"_s, at(14));
        late.follows = missed;
        bookOffLine([&] { EXPECT_EQ(refusal(late), QString()); });
        // The money is in one place at a time: the refused booking holds it now, and the missed
        // hour doesn't.
        EXPECT_FALSE(book().deposits().hasLeft(*book().find(missed)));
        ASSERT_EQ(book().refused()->size(), 1u);
        EXPECT_EQ(book().refused()->front().appointment.deposit, Tugriks(5000));
        EXPECT_FALSE(book().settleRefused(book().refused()->front(), end));
        // Kept, it returns to the missed hour and may serve another booking. Given back, it is
        // gone from both.
        EXPECT_EQ(book().deposits().hasLeft(*book().find(missed)), end == DepositEnd::kept);
    }
    // Two deposits came in and one went out.
    EXPECT_EQ(expectedCash(), Tugriks(55'000));
}

// The old hour holds a part of the new one, and the server gives none twice.
TEST_F(AppointmentsTest, WhoComesHalfAnHourLaterKeepsTheirPerson) {
    openDay();
    EXPECT_EQ(refusal(wish(u"Болд"_s, at(10), 5000)), QString());
    // Half past ten overlaps the guest's own hour, which doesn't count against them because the
    // request names it in moves.
    BookingRequest later = wish(u"Болд"_s, at(10, 30));
    later.moves = list().front().id;
    EXPECT_EQ(refusal(later), QString());
    EXPECT_EQ(states(), u"Болд cancelled, Болд booked");
    synchronise();
    waitFor(till->sync().pull().pullOnce());
    EXPECT_EQ(states(), u"Болд cancelled, Болд booked");
    EXPECT_EQ(list().back().startsAt, at(10, 30));
    EXPECT_EQ(till->sync().summary()->refused, 0);

    // Another till was faster with what lies behind the old hour.
    later.moves = list().back().id;
    later.startsAt = at(11);
    later.id = newUuidV7();
    server.judge(u"appointment.book"_s, u"rejected"_s, u"booking.slot_taken"_s);
    EXPECT_EQ(refusal(later), u"Болд: Энэ цаг аль хэдийн захиалагдсан");
    // An assertion, as the next line dereferences what was found.
    ASSERT_TRUE(book().findRefused(later.id)) << "they have no hour, and nobody forgets them";
    EXPECT_EQ(book().findRefused(later.id)->appointment.deposit, Tugriks(5000));
    BookingRequest again = wish(u"Болд"_s, at(10, 30));
    again.replaces = later.id;
    EXPECT_EQ(refusal(again), QString());
    EXPECT_TRUE(book().refused()->empty());
    EXPECT_EQ(list().back().deposit, Tugriks(5000));
    EXPECT_EQ(expectedCash(), Tugriks(55'000)) << "it was paid once";
}

// The booking and its change are both made without a line, and both are rejected. With 30 minutes
// the two hours overlap, with 240 they don't.
TEST_F(AppointmentsTest, WhoLosesBothHoursIsNotForgotten) {
    openDay();
    for (const int minutes : {30, 240}) {
        SCOPED_TRACE(minutes);
        const QString name = u"Зочин %1"_s.arg(minutes);
        bookOffLine([&] {
            EXPECT_EQ(refusal(wish(name, at(10), 5000)), QString());
            BookingRequest later = wish(name, at(10) + std::chrono::minutes(minutes));
            later.moves = list().back().id;
            EXPECT_EQ(refusal(later), QString());
        });
        // However many entries the two rejections leave, their deposits together must make the
        // 5000 that were paid.
        Tugriks deposits;
        // The loop runs over a copy, because settling changes the list.
        for (const RefusedBooking& refused : std::vector(*book().refused())) {
            EXPECT_TRUE(refused.moves.isEmpty()) << "no hour stands any more";
            deposits += refused.appointment.deposit;
            EXPECT_FALSE(book().settleRefused(refused, DepositEnd::givenBack));
        }
        EXPECT_EQ(deposits, Tugriks(5000));
        EXPECT_EQ(expectedCash(), Tugriks(50'000));
        EXPECT_EQ(till->sync().summary()->refused, 0);
    }
}

// Three hours without a line: what became of the last one counts for all.
TEST_F(AppointmentsTest, WhoChangesTheHourTwiceIsCalledOnce) {
    openDay();
    // What becomes of the last hour. The values also serve as numbers: they shift the hours, so
    // the guests use 9, 13 and 17 o'clock, then 10, 14 and 18, and so on.
    enum Last { stands, isRefused, isGivenUp, hasCome };
    for (const Last last : {stands, isRefused, isGivenUp, hasCome}) {
        SCOPED_TRACE(last);
        const QString name = u"Зочин %1"_s.arg(last);
        QString id;
        const QString url = server.url();
        server.stop();
        EXPECT_EQ(refusal(wish(name, at(9 + last), 5000)), QString());
        for (const int hours : {4, 8}) {
            BookingRequest later = wish(name, at(9 + last + hours));
            // Earlier hours of the same guest are cancelled by now, so just the latest one is
            // still booked and can be moved.
            for (const Appointment& each : list())
                if (each.customerName == name && each.state == AppointmentState::booked)
                    later.moves = each.id;
            id = later.id = newUuidV7();
            EXPECT_EQ(refusal(later), QString());
        }
        if (last == isGivenUp)
            EXPECT_FALSE(book().move(id, AppointmentState::cancelled, DepositEnd::givenBack));
        if (last == hasCome) EXPECT_FALSE(book().move(id, AppointmentState::arrived));
        // Three bookings wait. For stands two are rejected and the last one is taken; otherwise
        // all three are rejected.
        server.judge(u"appointment.book"_s, u"rejected"_s, u"booking.slot_taken"_s, last == stands ? 2 : 3);
        server.start(quint16(QUrl(url).port()));
        synchronise();

        Tugriks deposits;
        EXPECT_EQ(book().refused()->size(), last == isRefused ? 1u : 0u) << "one guest, one call";
        for (const RefusedBooking& refused : std::vector(*book().refused())) {
            EXPECT_EQ(last, isRefused) << "nobody needs a call";
            // The last hour is 9 + 8 and the shift. The two before it must not lead to calls of
            // their own.
            EXPECT_EQ(refused.appointment.startsAt, at(17 + last)) << "the hour that they know of";
            deposits += refused.appointment.deposit;
            EXPECT_FALSE(book().settleRefused(refused, DepositEnd::kept));
        }
        EXPECT_EQ(deposits, Tugriks(last == isRefused ? 5000 : 0));
        EXPECT_EQ(till->sync().summary()->refused, 0);
    }
    // 5000 stay from three of the four guests; the one who gave up got theirs back.
    EXPECT_EQ(expectedCash(), Tugriks(65'000));
}

// They change it twice, the second time by half an hour, and the server takes neither.
TEST_F(AppointmentsTest, WhoKeepsTheOldHourAndMissesItHasPaidAhead) {
    openDay();
    // This hour is booked with a line, so the server holds it, whatever becomes of the two
    // changes.
    BookingRequest first = wish(u"Болд"_s, at(10), 5000);
    const QString old = first.id = newUuidV7();
    EXPECT_EQ(refusal(first), QString());
    bookOffLine([&] {
        QString last = old;
        // The changes go to 15:00 and then to 15:30, and the second overlaps the first.
        for (const auto later : {300min, 330min}) {
            BookingRequest changed = wish(u"Болд"_s, at(10) + later);
            changed.moves = last;
            // Gives the request its id before it is carried out, so that the next change can name
            // it.
            changed.takeId();
            EXPECT_EQ(refusal(changed), QString());
            last = changed.id;
        }
    });
    ASSERT_EQ(book().refused()->size(), 1u);
    // A copy goes in, since settling removes the entry it was made from.
    EXPECT_FALSE(book().settleRefused(RefusedBooking(book().refused()->front()), DepositEnd::kept));
    // The guest falls back to the old hour and misses it. The deposit has to lie there, free for a
    // later booking.
    EXPECT_FALSE(book().move(old, AppointmentState::noShow, DepositEnd::kept));
    EXPECT_TRUE(book().deposits().hasLeft(*book().find(old))) << "no hour but this one ever had it";
}

// The server doesn't take the new hour, at which they came or were given up long ago.
TEST_F(AppointmentsTest, TheOldHourGoesWhateverBecomesOfTheNewOne) {
    openDay();
    int hour = 9;
    for (const AppointmentState end : {AppointmentState::arrived, AppointmentState::cancelled}) {
        for (const auto later : {30min, 5 * 60min}) {
            SCOPED_TRACE(wireText(end).toStdString());
            BookingRequest first = wish(u"Болд"_s, at(hour), 5000);
            const QString old = first.id = newUuidV7();
            EXPECT_EQ(refusal(first), QString());
            BookingRequest changed = wish(u"Болд"_s, at(hour) + later);
            changed.moves = old;
            changed.takeId();
            // The guest comes to the new hour, or cancels it, before the server has heard of it.
            // When the server then rejects the hour, the old one still has to be cancelled there.
            bookOffLine([&] {
                EXPECT_EQ(refusal(changed), QString());
                EXPECT_FALSE(book().move(changed.id, end, DepositEnd::givenBack));
            });
            waitFor(till->sync().pull().pullOnce());
            // Asks the server's own book rather than the till, which has shown the old hour as
            // moved all along.
            EXPECT_EQ((*server.cafe().book.find(u"appointment"_s, old))["state"], "cancelled")
                << "or it would stand in every calendar, with its deposit";
            EXPECT_TRUE(book().refused()->empty());
            EXPECT_EQ(till->sync().summary()->refused, 0);
            // The rounds start at 9, 11, 13 and 15 o'clock, which keeps the old and new hours of
            // all four apart.
            hour += 2;
        }
    }
}

// They changed it twice without a line, and the server takes only one of the two.
TEST_F(AppointmentsTest, OfSeveralChangesTheOneThatWasTakenStands) {
    openDay();
    // Each end has a room of its own, so both can use the same hours.
    const std::pair<AppointmentState, QString> ends[] = {{AppointmentState::arrived, resource(u"workshop"_s)},
                                                         {AppointmentState::noShow, resource(u"meeting"_s)}};
    for (const auto& [end, room] : ends) {
        for (const bool isLastTaken : {true, false}) {
            SCOPED_TRACE(wireText(end).toStdString() + (isLastTaken ? " last" : " first"));
            // The changes come three and six hours later: 9, 12 and 15 o'clock, or 10, 13 and 16.
            const int hour = isLastTaken ? 9 : 10;
            QStringList ids{newUuidV7()};
            BookingRequest first = wish(u"Болд"_s, at(hour), 5000);
            first.id = ids[0];
            first.resourceId = room;
            EXPECT_EQ(refusal(first), QString());
            const QString url = server.url();
            server.stop();
            for (const int later : {3, 6}) {
                BookingRequest changed = wish(u"Болд"_s, at(hour + later));
                changed.resourceId = room;
                changed.moves = ids.back();
                changed.takeId();
                ids << changed.id;
                EXPECT_EQ(refusal(changed), QString());
            }
            // ids holds the old hour, the first change and the second change, in this order.
            const QString lost = ids[isLastTaken ? 1 : 2], taken = ids[isLastTaken ? 2 : 1];
            // The server rejects by the operation's id, which is the booking's own. A count would
            // hit the first one, whichever was meant. The id is captured by value, and the rule is
            // lifted after synchronising.
            server.refuses = [lost](const Json& operation) {
                return operation["operation_id"].get<QString>() == lost;
            };
            server.start(quint16(QUrl(url).port()));
            synchronise();
            server.refuses = {};
            waitFor(till->sync().pull().pullOnce());
            // If the last change was taken, the guest has the hour they know of. If it was lost,
            // they believe in an hour that isn't theirs and must be told.
            ASSERT_EQ(book().refused()->size(), isLastTaken ? 0u : 1u);
            if (!isLastTaken) {
                // The entry points to the hour that stands, and that hour holds the deposit.
                EXPECT_EQ(book().refused()->front().moves, taken);
                EXPECT_TRUE(book().refused()->front().appointment.deposit.isZero()) << "it isn't given back";
                EXPECT_FALSE(book().settleRefused(book().refused()->front(), DepositEnd::kept));
            }
            EXPECT_FALSE(book().move(taken, end, DepositEnd::givenBack));
            synchronise();
            waitFor(till->sync().pull().pullOnce());
            // Any hour that is still booked would be a leftover of the chain.
            for (const Appointment& each : list())
                EXPECT_NE(each.state, AppointmentState::booked) << clockText(each.startsAt).toStdString();
            EXPECT_EQ(till->sync().summary()->refused, 0);
        }
    }
    // Two of the four guests arrived, and their 5000 each stay; the two who stayed away got theirs
    // back.
    EXPECT_EQ(expectedCash(), Tugriks(60'000));
}

// Saves opening hours, rooms and bookable staff, and checks after pulling that nothing stands
// twice.
TEST_F(AppointmentsTest, HoursAndRoomsStandOnceOnTheServer) {
    BookingsModule& bookings = till->bookings();
    WeeklyHours hours = *bookings.hours();
    hours.days[6] = {};
    // Times are minutes after midnight, and a day may last until 24:00.
    hours.days[0] = {9 * 60, 24 * 60};
    EXPECT_FALSE(bookings.saveHours(hours));
    // A day that closes when it opens is refused, and the field names the day by its index.
    hours.days[1] = {600, 600};
    EXPECT_EQ(bookings.saveHours(hours)->field, u"hours-opens-1");
    const size_t before = bookings.resources()->size();
    EXPECT_FALSE(
        bookings.saveResource({.name = u" Өрөө 3 "_s, .color = u"#2563eb"_s, .kind = ResourceKind::room}));
    EXPECT_EQ(bookings.saveResource({.color = u"#2563eb"_s, .kind = ResourceKind::room})->field,
              u"resource-name");
    synchronise();
    waitFor(till->sync().pull().pullOnce());
    EXPECT_EQ(till->sync().summary()->refused, 0);
    EXPECT_EQ(bookings.hours()->days[0], (DayHours{9 * 60, 24 * 60}));
    EXPECT_FALSE(bookings.hours()->days[6].isOpen());
    // One row for each day of the week, the closed one included. More would mean that the pull had
    // added rows beside the saved ones.
    EXPECT_EQ(till->database().value<qint64>("SELECT COUNT(*) FROM mirror_branch_hours WHERE branch_id = ?",
                                             till->host().answer(CurrentBranchQuery{})->id),
              7);
    ASSERT_EQ(bookings.resources()->size(), before + 1);

    // A member of staff is a column once, however often it is wished.
    const QString cashier = shop::sampleId(u"staff-cashier"_s);
    SetStaffBookableChange wish{{}, cashier, u"О. Номин"_s, {}, true, u"#B42318"_s, {}};
    EXPECT_FALSE(till->host().write(wish));
    EXPECT_FALSE(till->host().write(wish));
    // The room and the member of staff; writing the same wish twice added one resource.
    EXPECT_EQ(bookings.resources()->size(), before + 2);
    // Taking somebody out leaves the resource there, but inactive, so that it can be used again.
    wish.bookable = false;
    EXPECT_FALSE(till->host().write(wish));
    EXPECT_FALSE(bookings.resources()->back().active);
    synchronise();
    EXPECT_EQ(till->sync().summary()->refused, 0);

    // Unless two tills put them there at once.
    wish.bookable = true;
    EXPECT_FALSE(till->host().write(wish));
    // The server must have the active resource first, as the twin is copied from its book.
    synchronise();
    Json twin = *server.cafe().book.find(u"booking_resource"_s, bookings.resources()->back().id);
    const QString twinId = newUuidV7();
    twin["id"] = twinId;
    server.cafe().book.put(u"booking_resource"_s, twinId, twin);
    waitFor(till->sync().pull().pullOnce());
    const auto columns = [&] {
        return std::ranges::count_if(*bookings.resources(), [&](const BookingResource& each) {
            return each.staffId == cashier && each.active;
        });
    };
    // Both are shown until the next change, which has to deal with them together.
    EXPECT_EQ(columns(), 2);
    for (const bool bookable : {true, false, true}) {
        wish.bookable = bookable;
        EXPECT_FALSE(till->host().write(wish));
        // bookable counts as 1 or 0: switching on leaves one active column of the two, and
        // switching off leaves none.
        EXPECT_EQ(columns(), bookable);
    }
    synchronise();
    EXPECT_EQ(till->sync().summary()->refused, 0);
}

}  // namespace
}  // namespace zeq

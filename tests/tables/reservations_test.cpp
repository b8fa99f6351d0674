/*
 * Follows bookings through the reservation book of a running till: made, edited, seated, ended and
 * refused, by the till itself or later by the server. A booking counts at once on the till and
 * reaches the server with synchronise(), where a verdict set beforehand can still undo it. The
 * fixture turns each attempt into its refusal text, which is empty when the booking was taken.
 */
#include "app/database/database.h"
#include "app/tables/tables_module.h"
#include "tests/tables/waiter.h"

namespace zeq {
namespace {

class ReservationsTest : public WaitersTill {
  protected:
    ReservationBook& book() { return till->tables().reservations(); }
    // Read once for each test, so that offsets such as 119 minutes are exact between two wishes.
    const Instant evening = now() + 24h;

    // A wish that is accepted as it stands: four guests just fill table 4, and the spaces around
    // the name are there to be trimmed.
    Reservation wish(Instant startsAt) {
        return {.tableId = table(4), .guestName = u" Болд "_s, .startsAt = startsAt, .partySize = 4};
    }
    QString refusal(const Reservation& reservation) {
        const auto result = book().book(reservation);
        return result ? result->text : QString();
    }
};

TEST_F(ReservationsTest, GuestsAreBookedSeatedAndServed) {
    EXPECT_EQ(refusal(wish(evening)), QString());
    ASSERT_EQ(book().list()->size(), 1u);
    const Reservation booked = book().list()->front();
    EXPECT_EQ(booked.guestName, u"Болд");
    // The copy keeps the id, so booking it again changes the same reservation instead of colliding
    // with it.
    Reservation edited = booked;
    edited.partySize = 3;
    EXPECT_EQ(refusal(edited), QString());
    EXPECT_EQ(book().list()->size(), 1u);
    synchronise();
    // Seating also claims the table for this till and makes it the current one. From then on the
    // reservation is closed and can't be cancelled.
    EXPECT_FALSE(book().seat(booked.id));
    EXPECT_EQ(current(), table(4));
    EXPECT_TRUE(tables().state()->isHeldHere(table(4)));
    EXPECT_EQ(book().find(booked.id)->status, ReservationStatus::seated);
    EXPECT_EQ(book().end(booked.id, ReservationStatus::cancelled)->text, u"Энэ захиалга хаагдсан.");
    synchronise();
    expectNoRefusals();
    till->database().put(
        MirrorTableReservationRow{.id = u"old"_s, .startsAt = now() - 240h, .state = u"seated"_s});
    EXPECT_EQ(book().list()->size(), 1u) << "old guests aren't read any more";
}

TEST_F(ReservationsTest, ATableIsPromisedOnceInTwoHours) {
    EXPECT_EQ(refusal(wish(evening)), QString());
    EXPECT_TRUE(refusal(wish(evening + 119min))
                    .endsWith(u" цагт Болд захиалсан. Дор хаяж 2 цагийн зайтай цаг сонгоно уу."_s));
    // The gap excludes its end: 119 minutes are too close, exactly two hours are enough.
    EXPECT_EQ(refusal(wish(evening + 2h)), QString());
    Reservation other = wish(evening);
    other.tableId = table(5);
    EXPECT_EQ(refusal(other), QString());
    // The test needs the first entry to be the one at table 4. Once its guests count as not having
    // come, the same hour is free again, and the booking two hours later doesn't stand in the way.
    EXPECT_FALSE(book().end(book().list()->front().id, ReservationStatus::noShow));
    EXPECT_EQ(refusal(wish(evening)), QString());
}

TEST_F(ReservationsTest, RefusalsSayWhatIsWrong) {
    // Each case starts from a fresh valid wish and breaks one field, so the text can come from
    // that field alone.
    const auto with = [&](auto change) {
        Reservation reservation = wish(evening);
        change(reservation);
        return refusal(reservation);
    };
    EXPECT_EQ(with([](auto& wish) { wish.tableId.clear(); }), u"Ширээ сонгоно уу.");
    EXPECT_EQ(with([](auto& wish) { wish.tableId = u"gone"_s; }), u"Энэ ширээ идэвхгүй.");
    EXPECT_EQ(with([](auto& wish) { wish.guestName = u"  "_s; }), u"Зочны нэрийг бичнэ үү.");
    EXPECT_EQ(with([](auto& wish) { wish.partySize = 0; }), u"Хүний тоо 1–50 байна.");
    EXPECT_EQ(with([](auto& wish) { wish.partySize = 5; }), u"Энэ ширээ 4 суудалтай.");
    EXPECT_EQ(with([](auto& wish) { wish.startsAt = now() - 11min; }), u"Өнгөрсөн цагт захиалахгүй.");
    // The server refused the booking: editing it says so.
    EXPECT_EQ(refusal(wish(evening)), QString());
    Reservation booked = book().list()->front();
    // The verdict has to be set before synchronising, as that is when the booking meets it. The
    // booking then leaves the list but is still known by its id, which is how the edit below gets
    // its own text.
    server.judge(u"reservation.book"_s, u"rejected"_s, u"reservations.slot_taken"_s);
    synchronise();
    EXPECT_TRUE(book().list()->empty());
    EXPECT_TRUE(refusal(booked).startsWith(u"Энэ урьдчилсан захиалгыг сервер хүлээж аваагүй."_s));
    EXPECT_EQ(with([](auto& wish) { wish.startsAt = now() - 1min; }), QString())
        << "the hour struck while the name was written";
}

}  // namespace
}  // namespace zeq

/*
 * Tells of bookings that the server refused and leads whoever works there through settling them.
 * The notices are drawn from the book's list of refused bookings and carry no text while the
 * booking board shows. settleRefusedBooking() chooses the dialog by the booking's doubt: an hour
 * changed twice and a doubtful deposit have their own, the others offer a new time or an end. A
 * new time isn't booked here; it goes into the panel as a draft that replaces the refused booking.
 */
#include "app/bookings/ui/refused_bookings.h"

#include "app/bookings/booking_texts.h"
#include "app/bookings/ui/booking_board.h"
#include "app/core/dots.h"
#include "app/core/text.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/kit/overlays/layer.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/overlays/standing_notices.h"
#include "app/kit/stage.h"
#include "app/printing/printing.h"

namespace zeq {

static const QString noticeKey = u"booking-refused-"_s;

void tellRefusedBookings(BookingsModule& bookings, QWidget* screen) {
    const auto& refused = bookings.book().refused();
    // The callback keeps a reference to the book's refused list, so the bookings module must
    // outlive these notices.
    new StandingNotices(screen, noticeKey, refused, [&refused, screen] {
        // Looked up at each call, as the board may be made or removed while the notices stand.
        const auto* board = screen->findChild<BookingBoard*>();
        const bool areSeen = board && board->isVisible();
        std::vector<StandingNotices::Matter> open;
        // A booking stays in the list even while the board shows; only its text is left out.
        for (const RefusedBooking& booking : *refused)
            open.push_back({booking.operationId, areSeen ? QString() : refusedBookingText(booking)});
        return open;
    });
}

void endRefusedNotices(const QWidget* from) {
    if (Stage* stage = Stage::windowOf(from)) stage->layer().notices().keepOnly(noticeKey);
}

QString refusedBookingText(const RefusedBooking& booking) {
    return withDots({booking.appointment.customerName, booking.appointment.customerPhone,
                     hourText(booking.appointment.startsAt)}) +
           u": "_s + booking.reason;
}

/// The deposit went to its guest twice, or may have.
static Task<> settleDoubt(const QWidget* from, BookingsModule& bookings, const Host& host,
                          RefusedBooking booking) {
    const QString deposit = formatMoney(booking.appointment.deposit);
    std::vector<DialogChoice> choices{{u"booking-doubt-paid"_s, u"%1 бэлнээр дахин авлаа"_s.arg(deposit)},
                                      {u"booking-doubt-end"_s, u"Дахин авахгүй"_s}};
    const auto choice =
        co_await choose(from, u"booking-doubt"_s, refusedBookingText(booking), std::move(choices));
    if (!choice) co_return;
    // The number is the place in choices above, so the order of that list matters: 0 means the
    // cash was taken again.
    const bool isPaidAgain = *choice == 0;
    const auto refusal = bookings.book().deposits().endDoubt(booking.appointment, isPaidAgain);
    // The drawer opens only once the book has accepted the end, and only if cash came in.
    if (refusal)
        showNotice(from, refusal->text, {.isError = true});
    else if (isPaidAgain)
        openCashDrawer(host);
}

/// Two desks have changed the same hour.
static Task<> settleDoubled(const QWidget* from, BookingsModule& bookings, RefusedBooking booking) {
    std::vector<DialogChoice> choices{{u"booking-doubled-end"_s, u"Энэ цагийг цуцлах"_s},
                                      {u"booking-doubled-keep"_s, u"Энэ цагтаа ирнэ"_s}};
    const auto choice =
        co_await choose(from, u"booking-doubled"_s, refusedBookingText(booking), std::move(choices));
    if (!choice) co_return;
    // Place 1 is the choice to keep the hour, 0 the one to cancel it.
    if (const auto refusal = bookings.book().endDoubled(booking, *choice == 1))
        showNotice(from, refusal->text, {.isError = true});
}

// The booking is held by value, so a change of the refused list while a dialog waits doesn't touch
// it. Closing a dialog without a choice changes nothing.
Task<> settleRefusedBooking(const QWidget* from, BookingsModule& bookings, const Host& host,
                            RefusedBooking booking) {
    if (booking.doubt == DepositDoubt::movedElsewhere)
        co_return co_await settleDoubled(from, bookings, std::move(booking));
    if (booking.doubt != DepositDoubt::none) co_return co_await settleDoubt(from, bookings, host, booking);
    const Appointment& appointment = booking.appointment;
    const std::vector<DepositEnd> ends = depositEnds(appointment);
    // Place 0 is the new time, and the ends follow in their own order, so place n stands for
    // ends[n - 1]: with two ends, place 2 is ends[1].
    std::vector<DialogChoice> choices{{u"booking-refused-again"_s, u"Өөр цаг товлох"_s}};
    for (const DepositEnd end : ends)
        choices.push_back(
            {u"booking-refused-"_s + wireText(end), u"Урьдчилгаа "_s + depositEndText(appointment, end)});
    if (ends.empty()) {
        // If the booking that was to be moved is still found, the guest keeps that hour and the
        // choice names it; otherwise the choice ends the booking.
        const auto stands = booking.moves.isEmpty() ? std::nullopt : bookings.book().find(booking.moves);
        choices.push_back({u"booking-refused-end"_s,
                           stands ? hourText(stands->startsAt) + u" цагтаа ирнэ"_s : u"Захиалгыг болих"_s});
    }
    const auto choice =
        co_await choose(from, u"booking-refused"_s, refusedBookingText(booking), std::move(choices));
    if (!choice) co_return;
    if (*choice == 0) {
        AppointmentDraft draft = draftAgain(appointment);
        // Who was to change the hour has paid with the old one.
        const auto moved = booking.moves.isEmpty() ? std::nullopt : bookings.book().find(booking.moves);
        // While the old hour is still booked, the draft goes on moving it and takes the deposit
        // and method from there. Otherwise both come from the refused booking.
        const bool isMoved = moved && moved->state == AppointmentState::booked;
        if (isMoved) draft.moves = booking.moves;
        draft.depositMethod = isMoved ? moved->depositMethod : appointment.depositMethod;
        draft.deposit = isMoved ? moved->deposit : appointment.deposit;
        draft.isPaidAhead = true;
        draft.replaces = booking.operationId;
        bookings.panel().set(std::move(draft));
        co_return;
    }
    // Without ends there is no deposit to decide on, and the single choice left passes kept.
    const DepositEnd end = ends.empty() ? DepositEnd::kept : ends[size_t(*choice - 1)];
    const auto refusal = bookings.book().settleRefused(booking, end);
    if (refusal)
        showNotice(from, refusal->text, {.isError = true});
    else if (end == DepositEnd::givenBack)
        openCashDrawer(host);
}

}  // namespace zeq

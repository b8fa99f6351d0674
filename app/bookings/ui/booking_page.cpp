/*
 * Shows one of three screens, as the shared booking panel says: the board, the form for a new
 * appointment, or a guest's visit. Screens change by setting the panel, which this page watches,
 * and not by calling it. Paying a visit is a chain of questions that can each stop it: is the
 * appointment still unpaid, what became of the deposit, and how does any rest of it go back. Only
 * then does the order reach the payment flow, and a finished sale clears the panel.
 */
#include "app/bookings/ui/booking_page.h"

#include "app/bookings/ui/booking_board.h"
#include "app/bookings/ui/borrowed_order.h"
#include "app/bookings/ui/new_appointment.h"
#include "app/bookings/ui/visit_screen.h"
#include "app/core/text.h"
#include "app/kit/layout/box.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/kit/overlays/notices.h"
#include "app/printing/printing.h"
#include "app/sale/sale.h"
#include "app/sale/ui/after_sale.h"

namespace zeq {

// The payment flow asks for the deposit through a callback, so it sees whatever paid_ holds at
// that time; pay() has to fill it first.
BookingPage::BookingPage(BookingsModule& bookings, Host& host, ServiceForm newService, QWidget* parent)
    : QWidget(parent),
      bookings_(bookings),
      host_(host),
      newService_(std::move(newService)),
      payFlow_(this, host,
               {.refocus = [this] { setFocus(Qt::OtherFocusReason); },
                .afterSale = [this](const LocalReceipt& receipt) { return afterSale(receipt); },
                .deposit = [this] { return paid_ ? depositTenderOf(*paid_) : std::nullopt; }}),
      paying_(this),
      board_(new BookingBoard(bookings, host)),
      refresh_(this, [this] { refresh(); }) {
    setObjectName(u"sell-booking"_s);
    column(this)->add(board_, 1);
    // Also while somebody is booked or pays: another desk may be faster.
    refresh_.watch(bookings.panel());
    refresh();
}

void BookingPage::refresh() {
    const BookingPanel& panel = *bookings_.panel();
    if (const auto* target = std::get_if<VisitTarget>(&panel)) {
        // Made when first needed and then kept, only hidden, so later visits use the same screen.
        if (!visit_) {
            const auto pay = [this](SaleOrder visit) {
                paying_.run([this, visit] { return this->pay(visit); }, u"pay a visit"_s);
            };
            visit_ = new VisitScreen(bookings_, host_, pay);
            // The cast relies on the constructor having set the layout with column(this).
            static_cast<Box*>(layout())->add(visit_, 1);
        }
        visit_->setAppointment(target->appointmentId);
        return show(visit_);
    }
    if (std::holds_alternative<AppointmentDraft>(panel)) {
        if (!new_) {
            new_ = new NewAppointment(bookings_, host_, newService_);
            static_cast<Box*>(layout())->add(new_, 1);
        }
        return show(new_);
    }
    show(board_);
}

void BookingPage::show(QWidget* content) {
    // The form and the visit are null until first opened.
    for (QWidget* each :
         {static_cast<QWidget*>(board_), static_cast<QWidget*>(new_), static_cast<QWidget*>(visit_)}) {
        if (each) setShown(each, each == content);
    }
}

Task<> BookingPage::pay(SaleOrder visit) {
    // Looked up afresh, since another desk may have taken the payment or removed the appointment
    // while the visit was open.
    paid_ = bookings_.book().find(visit.source.reference);
    if (!paid_ || paid_->orderId) {
        showNotice(this, paid_ ? u"Төлөгдсөн"_s : u"Захиалга олдсонгүй"_s, {.isError = true});
        co_return;
    }
    if (!co_await settleDeposit(*paid_)) co_return;
    // Priced before the visit is moved into the borrowed order below.
    const Tugriks due = priceOrder(visit, priceRules(host_)).due;
    if (!co_await settleRest(*paid_, due)) co_return;
    // Lives in the coroutine's frame, so it lasts until the payment flow has ended.
    BorrowedOrder order(host_, std::move(visit));
    co_await payFlow_.payAfter(order.take());
}

// Takes the appointment by value, as a reference might not last while the dialog is open.
Task<bool> BookingPage::settleDeposit(Appointment appointment) {
    const DepositDoubt doubt = bookings_.book().deposits().doubtOf(appointment);
    if (doubt == DepositDoubt::none) co_return true;
    const QString amount = formatMoney(appointment.deposit);
    std::vector<DialogChoice> choices{
        {u"visit-deposit-again"_s, u"Буцааж өгсөн: %1 бэлнээр дахин авлаа"_s.arg(amount)},
        {u"visit-deposit-counts"_s, u"Буцаагаагүй: төлбөрт тооцно"_s}};
    const QString title = doubt == DepositDoubt::gaveBackHere
                              ? u"%1: урьдчилгаа %2 энд буцааж өгсөн. Дахин авсан уу?"_s
                              : u"%1: захиалгыг өөр касс хаасан. Урьдчилгаа %2 буцааж өгсөн үү?"_s;
    const auto choice = co_await choose(this, u"visit-deposit"_s, title.arg(appointment.customerName, amount),
                                        std::move(choices));
    if (!choice) co_return false;
    // Follows the order of the choices above: 0 is the deposit taken again in cash, 1 the deposit
    // that still counts.
    const bool isPaidAgain = *choice == 0;
    if (const auto refusal = bookings_.book().deposits().endDoubt(appointment, isPaidAgain)) {
        showNotice(this, refusal->text, {.isError = true});
        co_return false;
    }
    // The drawer opens only for cash taken now, and after the answer has been accepted.
    if (isPaidAgain) openCashDrawer(host_);
    co_return true;
}

Task<bool> BookingPage::settleRest(Appointment appointment, Tugriks due) {
    // Changes only the copy, so that the ends and their texts speak of the rest: 50000 paid ahead
    // for a visit of 30000 leaves 20000.
    appointment.deposit -= due;
    std::vector<DepositEnd> ends = depositEnds(appointment);
    // Keeping the money is not offered for the rest. If fewer than two ways remain there is
    // nothing to ask, and the payment goes on.
    std::erase(ends, DepositEnd::kept);
    // Cash goes back in cash.
    if (ends.size() < 2) co_return true;
    std::vector<DialogChoice> choices;
    for (const DepositEnd end : ends)
        choices.push_back({u"visit-rest-"_s + wireText(end), depositEndText(appointment, end)});
    const QString title = u"%1: урьдчилгаанаас үлдсэн мөнгө"_s.arg(appointment.customerName);
    const auto choice = co_await choose(this, u"visit-rest"_s, title, std::move(choices));
    // The choices were built from `ends` in order, so the index fits both. A closed dialog records
    // nothing and stops the payment.
    if (choice) bookings_.book().deposits().setRestEnd(appointment.id, ends[size_t(*choice)]);
    co_return choice.has_value();
}

Task<> BookingPage::afterSale(LocalReceipt receipt) {
    // Done before the wait, so the page can leave the visit while the steps after the sale go on.
    bookings_.panel().set({});
    co_await goOnAfterSale(this, host_, std::move(receipt));
}

}  // namespace zeq

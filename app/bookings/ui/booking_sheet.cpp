/*
 * Shows one appointment in a side panel, from which it can be moved to another state, booked again
 * or taken to payment. openBookingSheet() puts a Sheet into a panel window. The sheet keeps the
 * id, follows the appointment live, and refresh() rewrites texts and button handlers from what it
 * finds. A move may first ask what becomes of the deposit, then goes to the book; drawer, money to
 * give back and closing follow only when the book doesn't refuse. Booking again and paying hand a
 * draft or a target to the module's panel and then close the sheet.
 */
#include "app/bookings/ui/booking_sheet.h"

#include "app/bookings/booking_texts.h"
#include "app/catalog/catalog.h"
#include "app/core/day_text.h"
#include "app/core/dots.h"
#include "app/core/text.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/forms/inspector.h"
#include "app/kit/layout/wrap.h"
#include "app/kit/marks/pill.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/rows/fact_list.h"
#include "app/printing/printing.h"
#include "app/sale/sale.h"
#include "app/sale/sale_texts.h"
#include "app/sale/ui/cart_actions.h"

namespace zeq {

namespace {

using enum AppointmentState;

struct Move {
    AppointmentState state;
    const char16_t* label;
};
// The buttons are made in this order, and refresh() takes the state of button i from moves[i].
// There is no button that leads back to booked.
constexpr Move moves[] = {{arrived, u"Ирлээ"},
                          {inService, u"Эхэлсэн"},
                          {done, u"Дууссан"},
                          {noShow, u"Ирээгүй"},
                          {cancelled, u"Цуцлах"}};

/// As it was booked, with the taxes that come on top.
QString priceText(const Host& host, const AppointmentService& service) {
    const Product* known = host.answer(CatalogProductsQuery{})->find(service.productId);
    // A product that isn't in the catalog leaves only the booked price, without the price rules.
    if (!known) return formatMoney(service.price);
    // unitPriceText() works from a product, so a copy carries the booked price: booked at 50 000
    // while the catalog says 60 000, the text is made from 50 000.
    Product booked = *known;
    booked.price = service.price;
    return unitPriceText(booked, priceRules(host));
}

// The rows that come from the appointment itself; refresh() adds the row about money already taken
// at the end.
std::vector<FactRow> factsOf(const Host& host, const Appointment& appointment, const QString& who) {
    std::vector<FactRow> facts{
        {u"Цаг"_s, withDots({timeSpanText(appointment), weekdayMonthDay(businessDay(appointment.startsAt))}),
         KitIconName::clock},
        {u"Хэн"_s, who, KitIconName::person}};
    if (!appointment.customerPhone.isEmpty())
        facts.push_back({u"Утас"_s, appointment.customerPhone, KitIconName::phone});
    int number = 0;
    for (const AppointmentService& service : appointment.services) {
        // The condition counts up before the label is made: the first service has no number, the
        // next ones read 2, 3 and so on.
        const QString label = ++number == 1 ? u"Үйлчилгээ"_s : u"Үйлчилгээ %1"_s.arg(number);
        facts.push_back({label, withDots({service.name, formatDurationMinutes(service.minutes),
                                          priceText(host, service)})});
    }
    facts.push_back({u"Урьдчилгаа"_s, depositText(appointment), KitIconName::wallet});
    // Without an icon it takes as many lines as it needs.
    if (!appointment.note.isEmpty()) facts.push_back({u"Тэмдэглэл"_s, appointment.note, {}});
    return facts;
}

// The body of the panel. The module and the host are held by reference and must outlive it.
class Sheet : public InspectorBody {
  public:
    Sheet(BookingsModule& bookings, const Host& host, QString id, std::function<void()> close)
        : bookings_(bookings),
          host_(host),
          id_(std::move(id)),
          close_(std::move(close)),
          shown_(bookings.book().followOne([this] { return id_; })),
          refresh_(this, [this] { refresh(); }) {
        setObjectName(u"booking-sheet"_s);
        state_ = kitStatusPill({}, Tone::plain, u"booking-sheet-state"_s);
        facts_ = new FactList(u"booking-sheet"_s);
        auto* buttons = new Wrap(8);
        // Each move gets a button, even if it isn't possible now; refresh() decides which of them
        // do something.
        for (const Move& move : moves) {
            auto* button = new KitButton(u"booking-move-"_s + wireText(move.state),
                                         QString::fromUtf16(move.label), KitButtonTone::secondary);
            button->setSmallText(true);
            buttons->add(button);
            buttons_.push_back(button);
        }
        auto* section = new InspectorSection({});
        section->add(holder(&row()->add(state_).stretch())).add(facts_).add(holder(buttons));
        section->add(noteText(u"Энэ төлөвөөс шилжихгүй"_s, u"booking-move-reason"_s));
        again_ = new KitButton(u"booking-again"_s, u"Дараагийн цаг товлох"_s, KitButtonTone::secondary);
        again_->whenPressed([this]() -> Task<> { return bookAgain(); });
        section->add(again_);
        add(section);
        // The footer isn't added to the body: openBookingSheet() takes it through footer() and
        // gives it to the window.
        footer_ = new InspectorFooter({.cancelKey = u"booking-sheet-close"_s,
                                       .saveLabel = u"Төлбөр"_s,
                                       .saveKey = u"booking-pay"_s,
                                       .cancelLabel = u"Хаах"_s});
        footer_->whenCancelled([this] { close_(); });
        payment_ = noteText({}, u"booking-pay-reason"_s);
        footer_->setLeading(payment_);
        // refresh() reads both of these: the appointment, and the resources for the name of who
        // serves. Visit money and payment methods aren't watched, but asked for anew at each
        // refresh. The first refresh() comes last, as it writes to the widgets made above.
        refresh_.watch(shown_);
        refresh_.watch(bookings.resources());
        refresh();
    }
    InspectorFooter* footer() const { return footer_; }

  private:
    void refresh() {
        const auto& found = *shown_;
        // The constructor calls refresh() too, when the sheet isn't visible and its window isn't
        // made yet, so close_() has to wait for a sheet that is on screen.
        if (!found) {
            // Its hour was given away just now: the calendar tells what to do.
            if (isVisible()) close_();
            return;
        }
        const Appointment& appointment = *found;
        retitleWindowOf(this, appointment.customerName);
        // This goes by the order of the enum: noShow and whatever stands after it count as over.
        // done can get its good tone only if it stands before noShow.
        const bool isOver = appointment.state >= noShow;
        state_->setText(labelOf(appointment.state), isOver                      ? Tone::problem
                                                    : appointment.state == done ? Tone::good
                                                                                : Tone::news);
        QString who = u"—"_s;
        // If no resource has this id, the dash stays.
        for (const BookingResource& resource : *bookings_.resources()) {
            if (resource.id == appointment.resourceId) who = resource.name;
        }
        std::vector<FactRow> facts = factsOf(host_, appointment, who);
        // Another till knows nothing of it, and may have charged the guest once more.
        const QString given =
            givenText(host_.answer(VisitMoneyQuery{{}, id_}), *host_.answer(PaymentMethodsQuery{}));
        // When the appointment has an order already, the row adds that this money has to be given
        // back.
        if (!given.isEmpty())
            facts.push_back({u"Төлж байсан"_s, appointment.orderId ? given + u": буцаах ёстой"_s : given,
                             KitIconName::payment});
        facts_->setFacts(std::move(facts));
        for (size_t i = 0; i < buttons_.size(); ++i) {
            const AppointmentState to = moves[i].state;
            // The handler is set anew each time, so one that suited the former state doesn't stay:
            // an empty Work takes its place when the move isn't allowed.
            buttons_[i]->whenPressed(
                canMoveBookingTo(appointment.state, to) ? Work([this, to] { return move(to); }) : Work());
        }
        // Keep this in step with the test in bookAgain(), which takes draftMoving() for a booked
        // appointment and draftAgain() for the others.
        again_->setLabel({appointment.state == booked ? u"Цаг солих"_s : u"Дараагийн цаг товлох"_s});
        const bool mayPay = appointment.canBePaid();
        // If it can't be paid, the reason stands in the footer: paid already when there is an
        // order, otherwise only after they have come.
        payment_->setText(mayPay                ? QString()
                          : appointment.orderId ? u"Төлбөр: Төлөгдсөн"_s
                                                : u"Төлбөр: Ирсний дараа"_s);
        footer_->whenSaved(mayPay ? Work([this] {
            // The target comes first: it reads id_ from this sheet, and close_() ends the dialog
            // that the sheet belongs to.
            bookings_.panel().set(VisitTarget{id_});
            close_();
        })
                                  : Work());
    }

    Task<> bookAgain() {
        if (!*shown_) co_return;
        // A copy, because shown_ can change or become empty while the question below waits for its
        // answer.
        const Appointment appointment = **shown_;
        AppointmentDraft draft =
            appointment.state == booked ? draftMoving(appointment) : draftAgain(appointment);
        // With a deposit left over, yes replaces the draft by draftFollowing(), no keeps the one
        // made above, and leaving the question stops the booking.
        if (bookings_.book().deposits().hasLeft(appointment)) {
            const auto counts = co_await askWhetherItCounts(appointment);
            if (!counts) co_return;
            if (*counts) draft = draftFollowing(appointment);
        }
        bookings_.panel().set(std::move(draft));
        close_();
    }

    /// They were given up, and come all the same, or on another day.
    Task<std::optional<bool>> askWhetherItCounts(Appointment appointment) {
        QString title = u"%1: урьдчилгаа %2 үлдсэн. Шинэ цагт тооцох уу?"_s;
        // If the deposit isn't known to be kept, the question itself sets the condition that it
        // wasn't given back.
        if (!bookings_.book().deposits().hasKept(appointment))
            title = u"%1: урьдчилгаа %2-г буцаагаагүй бол шинэ цагт тооцох уу?"_s;
        const QString amount = formatMoney(appointment.deposit);
        std::vector<DialogChoice> choices{{u"booking-left-counts"_s, u"Тийм, %1 тооцно"_s.arg(amount)},
                                          {u"booking-left-stays"_s, u"Үгүй, тооцохгүй"_s}};
        // Both texts go into one arg() call, so a customer name with %2 in it isn't filled in by
        // mistake.
        const auto choice = co_await choose(this, u"booking-left"_s,
                                            title.arg(appointment.customerName, amount), std::move(choices));
        // The place follows the order of choices: 0 is yes, 1 is no. No place at all means the
        // question was left, and bookAgain() stops.
        co_return choice ? std::optional(*choice == 0) : std::nullopt;
    }

    // Only noShow and cancelled ask first; the other moves go straight to the book with the
    // deposit kept.
    Task<> move(AppointmentState to) {
        DepositEnd deposit = DepositEnd::kept;
        if (to == noShow || to == cancelled) {
            // The state before the question, to compare with the one after it.
            const auto asked = bookings_.book().find(id_);
            const auto decided = co_await askEnd(to);
            if (!decided) co_return;
            deposit = *decided;
            // They may have come meanwhile, and another desk greeted them.
            const auto present = bookings_.book().find(id_);
            // If the appointment can't be found before or after, there is nothing to compare, and
            // the book's answer below decides.
            if (asked && present && asked->state != present->state) {
                const QString text = u"%1: төлөв өөрчлөгдсөн (%2). Дахин сонгоно уу."_s;
                showNotice(this, text.arg(present->customerName, labelOf(present->state)), {.isError = true});
                co_return;
            }
        }
        const auto refusal = bookings_.book().move(id_, to, deposit);
        // A refusal leaves the sheet open. Drawer and visit money are touched only after this
        // point, so a refused move has no effect on them.
        if (refusal) {
            showNotice(this, refusal->text, {.isError = true});
            co_return;
        }
        if (deposit == DepositEnd::givenBack) openCashDrawer(host_);
        if (to == noShow || to == cancelled) {
            // What was charged for a visit that was never sold.
            tellMoneyToGiveBack(this, host_, host_.answer(VisitMoneyQuery{{}, id_}));
            // This must follow the query above, which asks for the same visit's money in order to
            // tell about it.
            host_.write(ForgetVisitMoneyChange{{}, id_});
        }
        close_();
    }

    /// Somebody doesn't come: what becomes of what they paid ahead?
    Task<std::optional<DepositEnd>> askEnd(AppointmentState to) {
        QString title = to == noShow ? u"Ирээгүй гэж тэмдэглэх үү?"_s : u"Захиалгыг цуцлах уу?"_s;
        // A copy that stays the same during the questions; value_or() covers an appointment that
        // has vanished.
        const Appointment appointment = shown_->value_or(Appointment());
        const DepositDoubt doubt = bookings_.book().deposits().doubtOf(appointment);
        if (doubt == DepositDoubt::closedElsewhere)
            title += u" Өөр касс хаасан: урьдчилгааг буцаасан байж магадгүй."_s;
        // Nothing to decide about the deposit, so a plain yes or no is enough. Yes gives kept, for
        // which move() doesn't open the drawer.
        if (appointment.deposit.isZero() || doubt == DepositDoubt::gaveBackHere) {
            Question question{.title = title,
                              .confirm = u"Тийм"_s,
                              .cancel = u"Үгүй"_s,
                              .key = u"booking-confirm"_s,
                              .cancelKey = u"booking-confirm-no"_s,
                              .confirmButtonKey = u"booking-confirm-yes"_s};
            const bool isMeant = co_await ask(this, std::move(question));
            co_return isMeant ? std::optional(DepositEnd::kept) : std::nullopt;
        }
        const std::vector<DepositEnd> ends = depositEnds(appointment);
        std::vector<DialogChoice> choices;
        for (const DepositEnd end : ends)
            choices.push_back({u"booking-deposit-"_s + wireText(end),
                               u"Тийм, урьдчилгаа "_s + depositEndText(appointment, end)});
        // No goes last, so that the places before it match those in ends.
        choices.push_back({u"booking-confirm-no"_s, u"Үгүй"_s});
        const auto choice = co_await choose(this, u"booking-confirm"_s, title, std::move(choices));
        // With two ends the places are 0 and 1, and 2 is no: that and a question left unanswered
        // both give nothing, and move() stops.
        if (!choice || *choice >= int(ends.size())) co_return std::nullopt;
        co_return ends[size_t(*choice)];
    }

    BookingsModule& bookings_;
    const Host& host_;
    // Stands before shown_, whose lookup reads it: members are made in this order.
    QString id_;
    std::function<void()> close_;
    Live<std::optional<Appointment>> shown_;
    Pill* state_;
    FactList* facts_;
    std::vector<KitButton*> buttons_;
    KitButton* again_;
    Label* payment_;
    InspectorFooter* footer_;
    // Last, so that it is destroyed first, while the members its callback uses still exist.
    Refresh refresh_;
};

}  // namespace

Task<> openBookingSheet(const QWidget* from, BookingsModule& bookings, const Host& host,
                        QString appointmentId) {
    // Capturing by reference works because this coroutine's frame, with its own copy of the id,
    // lives until the dialog is answered.
    const std::function<QWidget*(const Answer<Done>&)> build = [&](const Answer<Done>& answer) {
        // answer is copied, as close is kept by the sheet and the window after build has returned.
        const auto close = [answer] { answer({}); };
        // Only for the first title, empty if nothing is found; refresh() sets the title again from
        // the live appointment.
        const auto appointment = bookings.book().find(appointmentId);
        const PanelWindow window{.key = u"booking-sheet-window"_s,
                                 .head = {.title = appointment ? appointment->customerName : QString(),
                                          .icon = KitIconName::booking,
                                          .closeKey = u"inspector-close"_s}};
        auto* sheet = new Sheet(bookings, host, appointmentId, close);
        return new KitPanelWindow(window, {.body = sheet, .footer = sheet->footer()}, close);
    };
    OverlayOptions options{
        .shape = OverlayShape::side, .key = u"booking-sheet-overlay"_s, .name = u"Самбар хаах"_s};
    co_await showAppDialog<Done>(from, build, std::move(options));
}

}  // namespace zeq

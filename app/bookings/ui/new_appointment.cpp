/*
 * Builds the screen that turns the draft in the module's panel into a booking request. Edits go
 * into the draft; refresh() works out one DraftFacts from it and from the host's answers, and
 * hands the same facts to the customer, service, time and summary parts. confirm() books from
 * those stored facts, so what is sent is what was last shown. While a request is on its way the
 * steps are disabled and refresh() leaves the facts alone. A refusal is written back into the
 * draft for another try.
 */
#include "app/bookings/ui/new_appointment.h"

#include <algorithm>
#include <exception>

#include "app/bookings/booking_texts.h"
#include "app/bookings/ui/choice_tiles.h"
#include "app/bookings/ui/draft_customer.h"
#include "app/bookings/ui/draft_summary.h"
#include "app/bookings/ui/draft_times.h"
#include "app/catalog/catalog.h"
#include "app/core/day_text.h"
#include "app/core/dots.h"
#include "app/core/text.h"
#include "app/database/outbox.h"
#include "app/drawer/drawer.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/marks/label.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/stage.h"
#include "app/printing/printing.h"
#include "app/sale/sale.h"
#include "app/sale/sale_texts.h"
#include "app/server/staff_access.h"

namespace zeq {

namespace {

constexpr double summaryWidth = 360;

QWidget* step(const QString& key, const QString& title, QWidget* content) {
    auto* card = new KitCard(KitCardSize::small, key);
    auto* head = new Label(title, {.size = 16, .weight = TextWeight::heavy});
    column(card)->insets(16, 14).gap(10).add(head).add(content);
    return card;
}

}  // namespace

NewAppointment::NewAppointment(BookingsModule& bookings, const Host& host, ServiceForm openService,
                               QWidget* parent)
    : QWidget(parent),
      bookings_(bookings),
      host_(host),
      openService_(std::move(openService)),
      draft_(bookings.panel()),
      search_(host),
      appointments_(bookings.book().follow([this] { return std::pair(day_, day_); })),
      customer_(new DraftCustomer(draft_, search_)),
      times_(new DraftTimes(draft_)),
      summary_(new DraftSummary(draft_, [this] { return confirm(); })),
      all_(row(this)),
      refresh_(this, [this] { refresh(); }) {
    setObjectName(u"booking-new-view"_s);
    auto* steps = column();
    steps->gap(12)
        .add(step(u"booking-new-step-customer"_s, u"1 · Үйлчлүүлэгч"_s, customer_))
        .add(step(u"booking-new-step-services"_s, u"2 · Үйлчилгээ"_s, makeServices()))
        .add(step(u"booking-new-step-when"_s, u"3 · Хэн, хэзээ"_s, times_))
        .stretch();
    steps_ = holder(steps);
    auto* scroll = new ScrollBox(steps_);
    scroll->setObjectName(u"booking-new-steps"_s);
    scroll->takeRest();
    // The first hours would make the tiles narrower, and move them away from the finger.
    scroll->keepGutter();
    // The stretch of 1 gives the steps the room that the summary leaves.
    all_->gap(12).add(scroll, 1).add(summary_);
    bindKey(this, Qt::Key_Escape, [this] { summary_->cancel(); });
    refresh_.watch(bookings.panel());
    refresh_.watch(bookings.book().onTheirWay());
    // At once, and also when the page closes with the answer.
    bookings.book().onTheirWay().watch(this, [this] {
        steps_->setEnabled(!isWaiting());
        summary_->setWaiting(isWaiting());
    });
    // refresh() and factsOf() read these answers. One that is read there but not watched here
    // would leave the page stale until something else asks for a refresh.
    refresh_.watch(bookings.resources());
    refresh_.watch(bookings.hours());
    refresh_.watch(appointments_);
    refresh_.watch(search_.state());
    refresh_.watch(host.answer(CatalogProductsQuery{}));
    refresh_.watch(host.answer(DayOpenQuery{}));
    watchPriceRules(refresh_, host);
    refresh();
}

QWidget* NewAppointment::makeServices() {
    services_ = new ChoiceTiles(u"booking-new-services"_s, 170);
    servicesNote_ = noteText({}, u"booking-new-services-reason"_s);
    // What stands below mustn't move away from the finger when it comes and goes.
    QSizePolicy keepsPlace = servicesNote_->sizePolicy();
    keepsPlace.setRetainSizeWhenHidden(true);
    servicesNote_->setSizePolicy(keepsPlace);
    addService_ = new KitButton(u"booking-new-service-add"_s, u"Үйлчилгээ нэмэх"_s, KitButtonTone::secondary);
    addService_->setSmallText(true);
    addService_->whenPressed([this]() -> Task<> { return addService(); });
    return holder(&column()->gap(8).add(services_).add(servicesNote_).add(addService_, 0, Qt::AlignLeft));
}

// The appointments are those read for day_, so refresh() has to settle the day before it calls
// this. All facts share one now().
DraftFacts NewAppointment::factsOf(const AppointmentDraft& draft) const {
    return {draft,
            {.resources = *bookings_.resources(),
             .hours = *bookings_.hours(),
             .products = *host_.answer(CatalogProductsQuery{}),
             .appointments = *appointments_,
             .found = search_.state()->members,
             .now = now(),
             .prices = priceRules(host_)}};
}

void NewAppointment::refresh() {
    // A refresh can still come when the panel holds something other than a draft, and then there
    // is nothing to read.
    if (!std::holds_alternative<AppointmentDraft>(*bookings_.panel())) return;
    // It stands as it was asked for until the answer is there.
    if (isWaiting()) return;
    const AppointmentDraft draft = *draft_;
    const QDate day = dayOf(draft, now());
    // exchange() stores the new day and returns the old one, so the appointments are read again
    // only when the day differs. Going from the 3rd to the 4th it returns the 3rd, and the next
    // read asks for the range from the 4th to the 4th. day_ must change before invalidate(), as
    // the range is taken from it.
    if (std::exchange(day_, day) != day) appointments_.invalidate();
    // Replaces the former facts and keeps the new ones for confirm(). The reference holds until
    // the next refresh.
    const DraftFacts& facts = facts_.emplace(factsOf(draft));
    customer_->show(draft, facts);
    showServices(facts);
    times_->show(facts, *bookings_.resources());
    summary_->show(draft, facts, *host_.answer(DayOpenQuery{}));
    // Times pass.
    tick_.set(60s, [this] { refresh_.ask(); });
}

// One pass over the catalog fills tiles and ids side by side, so the place of a tile is also the
// place of its id. The three flags gathered on the way choose the note and decide whether the
// button below shows.
void NewAppointment::showServices(const DraftFacts& facts) {
    std::vector<ChoiceTile> tiles;
    QStringList ids;
    const PriceRules prices = priceRules(host_);
    bool isAnyGrey = false, hasNobody = false, isAnyTimed = false;
    for (const Product& product : *host_.answer(CatalogProductsQuery{})) {
        if (!product.active || product.kind != ItemKind::service) continue;
        const bool mayChoose = serviceOfferable(product, facts.wish, *bookings_.resources());
        const bool isChosen = std::ranges::count(facts.wish.services, product.id, &Product::id) > 0;
        isAnyGrey |= !mayChoose;
        // A service that has a duration and still can't be chosen is grey for want of somebody to
        // do it. This reason wins in the note: with one such service of 30 minutes and another
        // without a duration, the note speaks of the first.
        hasNobody |= !mayChoose && product.durationMinutes;
        isAnyTimed |= product.durationMinutes.has_value();
        ids << product.id;
        tiles.push_back({.key = u"booking-new-service-"_s + product.id,
                         .title = product.name,
                         .note = product.durationMinutes
                                     ? withDots({formatDurationMinutes(int(*product.durationMinutes)),
                                                 unitPriceText(product, prices)})
                                     : u"Хугацаа тохируулаагүй"_s,
                         .isSelected = isChosen,
                         // What was chosen can always be given up.
                         .isEnabled = mayChoose || isChosen});
    }
    servicesNote_->setText(tiles.empty() ? u"Үйлчилгээ бүртгээгүй"_s
                           : hasNobody   ? u"Саарал нь хийдэггүй"_s
                                         : u"Саарал нь хугацаагүй"_s);
    setShown(servicesNote_, tiles.empty() || isAnyGrey);
    // With no service at all, value(0) is empty and the form opens for a new one. Otherwise it is
    // the first service without a duration, but only as long as none has one.
    timeless_ = isAnyTimed ? QString() : ids.value(0);
    setShown(addService_, !isAnyTimed);
    addService_->setLabel({tiles.empty() ? u"Үйлчилгээ нэмэх"_s : u"Хугацаа оруулах"_s});
    addService_->setBlocked(permissionRefusal(host_, Permission::catalogWrite).value_or(QString()));
    services_->setTiles(std::move(tiles));
    // ids is captured by copy because the local list ends with this call. The handler is set again
    // on each pass so that places match the tiles just given.
    services_->whenChosen([this, ids](int place) { toggleService(ids[place]); });
}

Task<> NewAppointment::addService() {
    // The id that the form returns isn't used here; the tiles change through the catalog answer
    // that the page watches.
    co_await openService_(this, timeless_);
}

void NewAppointment::toggleService(const QString& id) {
    draft_.change([&](AppointmentDraft& draft) {
        // removeAll() returns how many it took out, so 0 means the service wasn't chosen yet and
        // is added. From [a, b], toggling a leaves [b], and toggling it again gives [b, a]: it
        // comes back last.
        if (draft.serviceIds.removeAll(id) == 0) draft.serviceIds << id;
    });
}

Task<> NewAppointment::confirm() {
    // facts_ is empty until a refresh has found a draft. Anything still missing stops the booking
    // without a word here.
    if (!facts_ || !facts_->missing.isEmpty()) co_return;
    BookingRequest request = facts_->request(*draft_);
    request.takeId();
    // The request is moved into book(), so this copy supplies the name, time and id afterwards. It
    // is made after takeId(), so that takeRefusal() can find the refused booking by the same id.
    const BookingRequest asked = request;
    // Worked out before the wait, as the draft may be changed or closed by the time the answer
    // comes. Money paid ahead earlier doesn't open the drawer again.
    const bool takesCash = !(*draft_).isPaidAhead && request.depositMethod == DepositMethod::cash;
    // The till may be locked meanwhile. The booking stands then until the server says no.
    struct Closing {
        // Held by value, so the guard doesn't reach through the page when it closes the draft. It
        // must stand before asked, which is copied from it.
        ShownDraft draft;
        AppointmentDraft asked = *draft;
        bool isBooked = true;
        // A destructor also runs when the coroutine is destroyed while it waits, so the draft is
        // closed then too. It stays open after a refusal, while an exception unwinds, or when
        // somebody has changed it since it was asked for.
        ~Closing() {
            if (isBooked && std::uncaught_exceptions() == 0 && *draft == asked) draft.close();
        }
    } closing{draft_};
    const auto refusal = co_await bookings_.book().book(std::move(request));
    if (refusal) {
        // Without this, a refusal that changes nothing in the draft would still close it.
        closing.isBooked = false;
        draft_.change([&](AppointmentDraft& draft) { takeRefusal(draft, *refusal, asked.id); });
        showNotice(this, refusal->text, {.isError = true});
        co_return;
    }
    // Booked for another day, it stands on no page that shows now.
    const QString day = withDots({asked.customerName, weekdayMonthDay(businessDay(asked.startsAt))});
    showNotice(this, u"Захиаллаа: %1 %2"_s.arg(day, clockText(asked.startsAt)));
    if (takesCash) openCashDrawer(host_);
}

// Fits the draft to the refusal. A refused time is cleared; then the draft either takes over the
// refused booking with its deposit, or is checked against the bookings it still points to.
void NewAppointment::takeRefusal(AppointmentDraft& draft, const Refusal& refusal, const QString& id) const {
    if (refusal.field == u"booking-time"_s) draft.start.reset();
    // The old hour was given up for it.
    if (const auto lost = bookings_.book().findRefused(id)) {
        // The refused booking now stands for the older links, so they are dropped. Its deposit
        // counts as paid ahead, which keeps confirm() from opening the drawer for the same money.
        draft.replaces = id;
        draft.moves.clear();
        draft.follows.clear();
        draft.isPaidAhead = true;
        draft.deposit = lost->appointment.deposit;
        draft.depositMethod = lost->appointment.depositMethod;
        return;
    }
    const auto& refused = *bookings_.book().refused();
    const bool isReplaced = std::ranges::count(refused, draft.replaces, &RefusedBooking::operationId) > 0;
    const auto moved = draft.moves.isEmpty() ? std::nullopt : bookings_.book().find(draft.moves);
    const bool isMoved = moved && moved->state == AppointmentState::booked;
    const auto missed = draft.follows.isEmpty() ? std::nullopt : bookings_.book().find(draft.follows);
    const bool isFollowed = missed && bookings_.book().deposits().hasLeft(*missed);
    // Each flag is compared with whether the draft names such a booking. A draft with only moves
    // set, whose booking is still booked, matches three times and is kept. If that booking has
    // been cancelled, isMoved is false where the draft expects true, and the links and the deposit
    // all go.
    if (isReplaced == !draft.replaces.isEmpty() && isMoved == !draft.moves.isEmpty() &&
        isFollowed == !draft.follows.isEmpty())
        return;
    // Somebody has settled it meanwhile: nothing is paid ahead any more.
    draft.replaces.clear();
    draft.moves.clear();
    draft.follows.clear();
    draft.isPaidAhead = false;
    draft.deposit.reset();
    draft.depositMethod.reset();
}

void NewAppointment::resizeEvent(QResizeEvent* event) {
    QWidget::resizeEvent(event);
    const Look& look = lookOf(this);
    const bool isTall = look.layout() == ScreenLayout::tall;
    all_->setDirection(isTall ? QBoxLayout::TopToBottom : QBoxLayout::LeftToRight);
    summary_->setBelow(isTall);
    // Equal limits fix the width beside the steps. In the tall layout 0 and QWIDGETSIZE_MAX lift
    // them again, or the summary would keep its narrow width after a turn of the screen.
    summary_->setMinimumWidth(isTall ? 0 : look.px(summaryWidth));
    summary_->setMaximumWidth(isTall ? QWIDGETSIZE_MAX : look.px(summaryWidth));
}

// Runs each time the page shows, so a number already in the draft is looked up without being typed
// again.
void NewAppointment::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    // A guest who books again is known by their number.
    search_.search((*draft_).phone);
}

}  // namespace zeq

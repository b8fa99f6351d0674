/*
 * Sums up a draft, takes the deposit and offers the buttons that book it or give it up. What is
 * edited here goes into the shared draft, and show() derives the texts, the deposit controls and
 * the action of the booking button from the draft and its facts. While a booking is under way,
 * setWaiting() locks the payment and the cancel button. Giving up runs through a coroutine that
 * may ask first and then closes the draft.
 */
#include "app/bookings/ui/draft_summary.h"

#include "app/bookings/booking_texts.h"
#include "app/bookings/ui/choice_tiles.h"
#include "app/core/day_text.h"
#include "app/core/text.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/fields/amount_field.h"
#include "app/kit/fields/number_pad.h"
#include "app/kit/forms/record_form.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/marks/label.h"

namespace zeq {

// The confirm work is only kept here. The button gets it in show(), once nothing is missing.
DraftSummary::DraftSummary(ShownDraft& draft, Work confirm, QWidget* parent)
    : Surface(&SurfaceTheme::panel, 22, &SurfaceTheme::shadowRaised, u"booking-new-summary"_s, parent),
      draft_(draft),
      work_(std::move(confirm)),
      all_(column()) {
    all_->gap(8);
    who_ = new Label({}, {.size = 20, .weight = TextWeight::heavy, .lineHeight = 1.25}, {.lines = 2});
    who_->setObjectName(u"booking-sum-name"_s);
    all_->add(who_);
    day_ = addFact(u"booking-sum-day"_s, u"Өдөр"_s);
    when_ = addFact(u"booking-sum-time"_s, u"Цаг"_s);
    with_ = addFact(u"booking-sum-who"_s, u"Хэн"_s);
    length_ = addFact(u"booking-sum-length"_s, u"Үргэлжлэх"_s);
    price_ = addFact(u"booking-sum-price"_s, u"Үнэ"_s);
    depositLabel_ = new Label({}, {.colour = &SurfaceTheme::inkMuted});
    depositLabel_->setObjectName(u"booking-sum-deposit-label"_s);
    deposit_ = new AmountField(u"booking-sum-deposit"_s, {.suffix = u"₮"_s}, AmountField::Size::line);
    deposit_->setErrorInside(true);
    addNumberPad(deposit_, {.title = u"Урьдчилгаа"_s, .isMoney = true});
    deposit_->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
    connect(deposit_, &AmountField::amountEdited, this, [this](Tugriks amount) {
        // An emptied field clears the deposit instead of setting it to 0, so that the usual amount
        // can count again. A typed 0 stays an amount of its own.
        draft_.set(&AppointmentDraft::deposit,
                   deposit_->text().isEmpty() ? std::nullopt : std::optional(amount));
    });
    methods_ = new ChoiceTiles(u"booking-deposit"_s, 72);
    methods_->whenChosen([this](int place) {
        const auto methods = namesOf<DepositMethod>();
        // The tiles stand in the order of namesOf, with "none" after them, as showDeposit() builds
        // them. With two methods, places 0 and 1 are methods and place 2 clears the method.
        const bool isPaid = place < int(methods.size());
        draft_.set(&AppointmentDraft::depositMethod,
                   isPaid ? std::optional(methods[size_t(place)].value) : std::nullopt);
        // What is typed now is the amount.
        deposit_->setEnabled(isPaid);
        // This comes after the field is enabled, since a disabled widget does not take the focus.
        if (isPaid) deposit_->setFocus(Qt::OtherFocusReason);
    });
    missing_ = noteText({}, u"booking-confirm-reason"_s, Qt::AlignHCenter);
    waiting_ = noteText(u"Цаг сул эсэхийг серверээс лавлаж байна…"_s, u"booking-confirm-waiting"_s,
                        Qt::AlignHCenter);
    waiting_->hide();
    confirm_ = new KitButton(u"booking-confirm"_s, u"Захиалга батлах"_s);
    cancel_ = new KitButton(u"booking-cancel"_s, u"Болих"_s, KitButtonTone::secondary);
    cancel_->whenPressed([this] { return giveUp(); });
    buttons_ = column();
    buttons_->gap(8).add(confirm_, 1).add(cancel_);
    noDay_ = noteText(u"Бэлнээр авахын тулд өдрөө нээнэ"_s, u"booking-deposit-reason"_s);
    depositLine_ = row();
    depositLine_->gap(8).add(depositLabel_).add(deposit_, 1);
    auto* payment = column();
    payment->gap(8).add(depositLine_).add(methods_).add(noDay_);
    // One widget around the whole payment part lets setWaiting() lock the amount and the methods
    // together.
    payment_ = holder(payment);
    all_->add(divider()).add(payment_).stretch();
    // In a low window every way to pay ahead can still be reached.
    auto* scroll = new ScrollBox(holder(all_));
    scroll->takeRest();
    // The reason, the waiting note and the buttons stand outside the scrolled part, so they stay
    // in view however far the facts are scrolled.
    column(this)->insets(18).gap(8).add(scroll, 1).add(missing_).add(waiting_).add(buttons_);
}

void DraftSummary::cancel() {
    cancel_->press();
}

// It stands beside the button that books.
Task<> DraftSummary::giveUp() {
    const AppointmentDraft draft = *draft_;
    // Only a draft with both a start and a service is worth a question. Anything less is closed at
    // once, because the condition below then skips the co_await.
    const bool isChosen = draft.start && !draft.serviceIds.isEmpty();
    if (!isChosen || co_await askToThrowAway(this, u"Цаг захиалаагүй байна."_s)) draft_.close();
}

// Returns the label of the value, not the row. Each value gets a row of its own, which setBelow()
// hides through the parent of the label.
Label* DraftSummary::addFact(const QString& key, const QString& label) {
    auto* value = new Label({}, {.weight = TextWeight::bold, .tabular = true},
                            {.alignment = Qt::AlignRight | Qt::AlignVCenter});
    value->setObjectName(key);
    all_->add(
        holder(&row()->gap(8).add(new Label(label, {.colour = &SurfaceTheme::inkMuted})).add(value, 1)));
    return value;
}

void DraftSummary::setWaiting(bool waits) {
    payment_->setEnabled(!waits);
    cancel_->setEnabled(!waits);
    setShown(waiting_, false);
    // A pending alarm is dropped on both ways through. If the answer comes after 300 ms, the call
    // with false cancels it here, and the note does not turn up after the wait is over.
    tellWait_.cancel();
    // Usually the answer is there before anybody could read it.
    if (waits) tellWait_.set(1s, [this] { setShown(waiting_, true); });
}

void DraftSummary::setBelow(bool below) {
    // What stands in the steps gives way to them.
    for (const Label* fact : {with_, length_, price_})
        setShown(fact->parentWidget(), !below);
    // The confirm button was added first, so it stands on top in a column and at the right end in
    // a row.
    buttons_->setDirection(below ? QBoxLayout::RightToLeft : QBoxLayout::TopToBottom);
}

void DraftSummary::show(const AppointmentDraft& draft, const DraftFacts& facts, bool isDayOpen) {
    const int minutes = facts.wish.minutes();
    who_->setText(facts.customerName.isEmpty() ? u"Шинэ захиалга"_s : facts.customerName);
    day_->setText(weekdayMonthDay(facts.day));
    // The end is reckoned from the length of all that is wished: a start at 10:00 with 90 minutes
    // reads 10:00–11:30.
    if (facts.chosen)
        when_->setText(clockText(facts.chosen->start) + u'–' +
                       clockText(facts.chosen->start + minutes * 1min));
    else  // The hour that was touched on the grid, till a service says how long.
        when_->setText(draft.start && facts.wish.services.empty() ? clockText(*draft.start) : u"—"_s);
    with_->setText(facts.resourceName);
    length_->setText(minutes > 0 ? formatDurationMinutes(minutes) : u"—"_s);
    price_->setText(formatMoney(facts.price));
    showDeposit(draft, facts, isDayOpen);

    // An open day matters only while there is still something to pay: not when the deposit is
    // already paid, comes to 0, has no method, or has a method that needs no open day.
    const bool needsDay = !draft.isPaidAhead && facts.deposit > Tugriks() && draft.depositMethod &&
                          needsOpenDay(*draft.depositMethod);
    QString missing = facts.missing;
    // What the facts miss is told first; the closed day is named only when nothing else stands in
    // the way.
    if (missing.isEmpty() && needsDay && !isDayOpen)
        missing = u"Өдөр нээгээгүй: урьдчилгааг бэлнээр авахгүй"_s;
    missing_->setText(missing);
    setShown(missing_, !missing.isEmpty());
    confirm_->setLabel({draft.moves.isEmpty() ? u"Захиалга батлах"_s : u"Цаг солих"_s});
    // The same text decides the note and the button: while a reason is shown, the button holds an
    // empty Work, and the kept one is handed back when the reason is gone.
    confirm_->whenPressed(missing.isEmpty() ? work_ : Work());
}

void DraftSummary::showDeposit(const AppointmentDraft& draft, const DraftFacts& facts, bool isDayOpen) {
    const bool isPaid = draft.isPaidAhead;
    // Usual means that a method is chosen but no amount was typed, and only then does the label
    // name the 20%. A deposit that is already paid goes before both other labels.
    const bool isUsual = !draft.deposit && draft.depositMethod;
    depositLabel_->setText(isPaid ? u"Урьдчилгаа төлсөн"_s : isUsual ? u"Урьдчилгаа 20%"_s : u"Урьдчилгаа"_s);
    // Beside its label a large sum would lose its end.
    const Look& look = lookOf(this);
    const bool isNarrow = look.textScale > 1 && look.layout() != ScreenLayout::tall;
    depositLine_->setDirection(isNarrow ? QBoxLayout::TopToBottom : QBoxLayout::LeftToRight);
    deposit_->setEnabled(draft.depositMethod && !isPaid);
    // The hint carries the amount from the facts, so it can still be read while the field is
    // empty.
    deposit_->setDecoration({.hint = groupedDigits(facts.deposit.value), .suffix = u"₮"_s});
    // This asks whether an amount was typed, not whether it is above 0. Without the other branch,
    // the field would keep the amount of an earlier draft.
    if (draft.deposit)
        deposit_->setAmount(*draft.deposit);
    else
        deposit_->setText({});
    deposit_->setError(facts.depositProblem);
    std::vector<ChoiceTile> methods;
    for (const auto& method : namesOf<DepositMethod>()) {
        // On a day that is not open, only the methods that need an open day are barred; the others
        // can still be chosen.
        const bool hasPlace = isDayOpen || !needsOpenDay(method.value);
        methods.push_back({.key = u"booking-deposit-"_s + QString::fromUtf16(method.wire),
                           .title = labelOf(method.value),
                           .isSelected = draft.depositMethod == method.value,
                           .isEnabled = !isPaid && hasPlace});
    }
    // This has to stay the last tile, since the handler in the constructor takes the place after
    // the methods as no method.
    methods.push_back({.key = u"booking-deposit-none"_s,
                       .title = u"Авахгүй"_s,
                       .isSelected = !draft.depositMethod,
                       .isEnabled = !isPaid});
    methods_->setTiles(std::move(methods));
    setShown(noDay_, !isDayOpen && !isPaid);
}

}  // namespace zeq

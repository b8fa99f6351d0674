/*
 * Shows one visit with its services, goods, history and bill, and passes the order on to be paid.
 * refresh() is the centre: it reads the appointment and its lines from the book, prices them and
 * writes the result into widgets built once by makeList() and makeBill(). Edits from the picker, a
 * scan or a row go through change(), which writes to the book and asks for a refresh, so the
 * widgets hold no lines of their own. While an order is being paid the buttons that change or
 * leave the visit are switched off.
 */
#include "app/bookings/ui/visit_screen.h"

#include <algorithm>

#include "app/bookings/booking_texts.h"
#include "app/bookings/ui/pick_item.h"
#include "app/bookings/ui/visit_history.h"
#include "app/catalog/catalog.h"
#include "app/checkout/checkout.h"
#include "app/checkout/ui/take_goods.h"
#include "app/core/dots.h"
#include "app/core/excise_stamp.h"
#include "app/core/text.h"
#include "app/drawer/drawer.h"
#include "app/fiscal/fiscal_issue.h"
#include "app/kit/buttons/icon_button.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/fields/number_pad.h"
#include "app/kit/input/scans.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/layout/surface.h"
#include "app/kit/marks/label.h"
#include "app/kit/marks/pill.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/overlays/popup_list.h"
#include "app/kit/rows/row_tile.h"
#include "app/kit/stage.h"
#include "app/sale/order_edits.h"
#include "app/sale/sale.h"
#include "app/server/terminal_device.h"

namespace zeq {

namespace {

// In minutes: one day.
constexpr int longestWait = 24 * 60;
const QString paidText = u"Төлөгдсөн"_s;

Label* title(const QString& key, const QString& text) {
    auto* label =
        new Label(text, {.size = 13, .weight = TextWeight::heavy, .colour = &SurfaceTheme::inkMuted});
    label->setObjectName(key);
    return label;
}

KitButton* addingButton(const QString& key, const QString& label) {
    auto* button = new KitButton(key, label, KitButtonTone::secondary);
    button->setIcon(KitIconName::plus);
    button->setSmallText(true);
    return button;
}

/// None: given up.
Task<std::optional<Thousandths>> askForWeight(const QWidget* from, QString name) {
    // Text that parseWeight() refuses is marked as over the limit while typing; an empty field
    // isn't.
    NumberPrompt prompt{.title = name + u" · жин"_s,
                        .isDecimal = true,
                        .unit = u"кг"_s,
                        .hint = formatThousandths(heaviestWeight) + u" кг хүртэл"_s,
                        .isOver = [](const QString& text) { return !text.isEmpty() && !parseWeight(text); },
                        .confirm = u"Болсон"_s,
                        .icon = KitIconName::weightScale};
    const auto text = co_await promptText(from, std::move(prompt));
    // Given up and unreadable both end as none, and put() then adds nothing.
    co_return text ? parseWeight(*text) : std::nullopt;
}

}  // namespace

VisitScreen::VisitScreen(BookingsModule& bookings, const Host& host, std::function<void(SaleOrder)> pay,
                         QWidget* parent)
    : QWidget(parent),
      bookings_(bookings),
      host_(host),
      paying_(host.answer(OrderBeingPaidQuery{})),
      pay_(std::move(pay)),
      shown_(bookings.book().followOne([this] { return id_; })),
      serviceRows_(column()),
      services_(serviceRows_),
      goodsRows_(column()),
      goods_(goodsRows_),
      scanning_(this),
      refresh_(this, [this] { refresh(); }) {
    setObjectName(u"booking-visit-view"_s);
    QWidget* list = makeList();
    // Both halves are built before the keys are bound, as those press buttons made there.
    bill_ = makeBill();
    all_ = row(this);
    all_->gap(12).add(list, 1).add(bill_);
    bindKey(this, Qt::Key_F12, [this] { payButton_->press(); });
    bindKey(this, Qt::Key_Escape, [this] { back_->press(); });
    takeCodes(this, [this](const QString& code) { takeCode(code); });
    // Prices, products, resources and the open day all flow into the bill, so a change in each of
    // them has to bring a refresh.
    refresh_.watch(shown_);
    refresh_.watch(paying_);
    refresh_.watch(bookings.resources());
    refresh_.watch(host.answer(CatalogProductsQuery{}));
    watchPriceRules(refresh_, host);
    refresh_.watch(host.answer(DayOpenQuery{}));
}

void VisitScreen::setAppointment(const QString& id) {
    if (id == id_) return;
    id_ = id;
    // shown_ looks the appointment up by id_ but can't notice that id_ changed, so it is told.
    shown_.invalidate();
    refresh_.ask();
}

QWidget* VisitScreen::makeList() {
    back_ = new KitButton(u"visit-back"_s, u"← Хуваарь"_s, KitButtonTone::secondary);
    back_->setSmallText(true);
    name_ = new Label({}, {.size = 20, .weight = TextWeight::heavy, .lineHeight = 1.25});
    name_->setObjectName(u"visit-name"_s);
    state_ = kitStatusPill({}, Tone::plain, u"visit-state"_s);
    when_ = new Label({}, {.size = 13, .colour = &SurfaceTheme::inkMuted, .tabular = true});
    when_->setObjectName(u"visit-when"_s);
    addService_ = addingButton(u"visit-add-service"_s, u"Үйлчилгээ"_s);
    addService_->whenPressed([this] { return add(ItemKind::service); });
    addGoods_ = addingButton(u"visit-add-goods"_s, u"Бараа"_s);
    addGoods_->whenPressed([this] { return add(ItemKind::good); });
    // Created once and kept for all appointments; refresh() tells it when another one is shown.
    history_ = new VisitHistory(host_);

    auto* all = column();
    all->gap(8).add(&row()->gap(10).add(back_).add(name_, 1).add(state_, 0, Qt::AlignVCenter));
    all->add(when_).add(title(u"visit-services-title"_s, u"Үйлчилгээ"_s)).add(serviceRows_);
    all->add(addService_, 0, Qt::AlignLeft);
    all->add(title(u"visit-goods-title"_s, u"Бараа"_s)).add(goodsRows_);
    all->add(addGoods_, 0, Qt::AlignLeft).add(divider());
    all->add(title(u"visit-history-title"_s, u"Өмнөх айлчлал"_s)).add(history_);
    all->stretch();
    auto* panel = new Surface(&SurfaceTheme::panel, 22, &SurfaceTheme::shadowRaised, u"visit-list"_s);
    auto* scroll = new ScrollBox(holder(all));
    scroll->takeRest();
    column(panel)->insets(18).add(scroll, 1);
    return panel;
}

// Returns the label of the amount. Its parent is the whole line, which is how the deposit line and
// the sums in a tall layout are hidden together with their names.
Label* VisitScreen::addSum(Box* lines, const QString& key, const QString& label) {
    auto* value = new Label({}, {.size = 15, .weight = TextWeight::bold, .tabular = true});
    value->setObjectName(key);
    lines->add(holder(&row()->gap(8).add(new Label(label, {.size = 15}), 1).add(value)));
    return value;
}

QWidget* VisitScreen::makeBill() {
    auto* panel = new Surface(&SurfaceTheme::panel, 22, &SurfaceTheme::shadowRaised, u"visit-bill"_s);
    auto* all = column(panel);
    all->insets(18).gap(10);
    servicesSum_ = addSum(all, u"visit-sum-services"_s, u"Үйлчилгээ"_s);
    goodsSum_ = addSum(all, u"visit-sum-goods"_s, u"Бараа"_s);
    depositSum_ = addSum(all, u"visit-sum-deposit"_s, u"Урьдчилгаа"_s);
    depositSum_->setRole(
        {.size = 15, .weight = TextWeight::bold, .colour = &AppColors::successText, .tabular = true});
    // Hiding the line and not just the amount keeps no lone label behind when there is no deposit.
    depositRow_ = depositSum_->parentWidget();
    due_ = new Label({}, {.size = 28, .weight = TextWeight::heavy, .tabular = true});
    due_->setObjectName(u"visit-sum-due"_s);
    all->add(divider()).add(
        &row()->gap(8).add(new Label(u"Төлөх"_s, {.size = 16, .weight = TextWeight::bold}), 1).add(due_));
    rest_ = noteText({}, u"visit-deposit-rest"_s);
    elsewhere_ = noteText(u"Өөр касс угтсан зочин. Тэнд нэмсэн зүйл, авсан мөнгө энд харагдахгүй."_s,
                          u"visit-elsewhere"_s);
    // Has no text yet, since showSums() writes the amount into it.
    payButton_ = new KitButton(u"visit-pay"_s, {});
    again_ = new KitButton(u"visit-rebook"_s, u"Дараагийн цаг товлох"_s, KitButtonTone::secondary);
    all->add(rest_)
        .add(elsewhere_)
        .stretch()
        .add(payButton_)
        .add(again_)
        .add(noteText(u"Төлсний дараа баримт гарна."_s, {}, Qt::AlignHCenter));
    return panel;
}

// Every edit of the lines takes this way. It works on a copy, which the book may refuse; the edit
// is then dropped and a notice says that the visit is paid.
void VisitScreen::change(const std::function<void(VisitLines&)>& edit) {
    if (!*shown_) return;
    VisitLines lines = bookings_.book().visitLines(**shown_);
    edit(lines);
    // Somebody may have taken the payment while a window was open here.
    if ((*shown_)->orderId || !bookings_.book().setVisitLines(id_, lines))
        showNotice(this, paidText, {.isError = true});
    // Also after a refusal, so that the screen shows again what the book holds.
    refresh_.ask();
}

Task<> VisitScreen::add(ItemKind kind) {
    const auto product = co_await pickVisitItem(this, host_, kind == ItemKind::service);
    if (product) co_await put(*product);
}

// The product is taken by value, since the catalog may change while the weight is being typed.
Task<> VisitScreen::put(Product product) {
    std::optional<Thousandths> weight;
    if (product.unit == ItemUnit::kilogram) {
        weight = co_await askForWeight(this, product.name);
        // A product sold by the kilogram isn't added without a weight.
        if (!weight) co_return;
    }
    // Read only after the prompt, so it belongs to the appointment shown now. The new line starts
    // with that appointment's resource.
    const QString resourceId = *shown_ ? (*shown_)->resourceId : QString();
    change([&](VisitLines& lines) { addToVisit(lines, product, resourceId, weight); });
}

void VisitScreen::takeCode(const QString& code) {
    const Product* product = soldWithCode(*host_.answer(CatalogProductsQuery{}), code);
    // Products go first: a code counts as an excise stamp only if nothing is sold with it.
    if (!product && isExciseStamp(code)) return tellOfStamp(this);
    // Wrapped in a function because it dereferences the product. The chain below calls it only
    // once the product is known to exist, and the work keeps its own copy.
    const auto work = [&] { return Work([this, product = *product] { return put(product); }); };
    // Also refused if the visit may not be changed or scanning_ doesn't take the work, so no scan
    // is dropped silently.
    if (!product || !mayChange() || !scanning_.run(work(), u"scan for a visit"_s)) refuseCode(this, code);
}

// Opens the booking panel with a draft made from this appointment. While the visit can still be
// paid, the draft also carries its id.
void VisitScreen::again() {
    if (!*shown_) return;
    AppointmentDraft draft = draftAgain(**shown_);
    // It waits for its payment.
    if ((*shown_)->canBePaid()) draft.visitId = id_;
    bookings_.panel().set(std::move(draft));
}

// Needs an appointment, no payment under way and no order that already belongs to it. Scans ask it
// here, and refresh() passes it on to the buttons.
bool VisitScreen::mayChange() const {
    return *shown_ && !*paying_ && !(*shown_)->orderId;
}

// Rewrites the whole screen from the book. Without an appointment everything stays as it is.
void VisitScreen::refresh() {
    if (!*shown_) return;
    const Appointment& appointment = **shown_;
    const bool mayChange = this->mayChange();
    const ProductList& products = *host_.answer(CatalogProductsQuery{});
    // Lines become items by finding their products, items become an order, and the order gets its
    // prices. Rows and sums below use the same result and can't disagree.
    const std::vector<VisitItem> items =
        visitItems(appointment, bookings_.book().visitLines(appointment), products);
    const SaleOrder order = visitOrderOf(id_, items, *bookings_.resources());
    const SaleTotals totals = priceOrder(order, priceRules(host_));
    showHead(appointment);

    QStringList services, goods;
    for (const VisitItem& item : items)
        (item.product.kind == ItemKind::service ? services : goods) << item.line.id;
    const auto make = [this](const QString& key) { return makeRow(key); };
    // The rows are made or dropped by line id first; showRow() then finds them in rows_, where
    // makeRow() has put them.
    services_.set(services, make);
    goods_.set(goods, make);
    // The priced lines are matched to the items by position, so the order must hold one line for
    // each item in the same sequence.
    for (size_t i = 0; i < items.size(); ++i)
        showRow(items[i], totals.lines[i].payable, mayChange);
    showSums(appointment, order, totals);
    // Asked once per appointment. Without this each refresh, and so each minute, would load the
    // history anew.
    if (std::exchange(historyOf_, id_) != id_) history_->setAppointment(appointment);
    // An empty work leaves the button without an action, so nobody goes back to the calendar in
    // the middle of a payment. Escape presses the same button and is held as well.
    const Work free = *paying_ ? Work() : Work([this] { bookings_.panel().set({}); });
    back_->whenPressed(free);
    again_->whenPressed(*paying_ ? Work() : Work([this] { again(); }));
    addService_->setEnabled(mayChange);
    addGoods_->setEnabled(mayChange);
    // The waiting time grows without any change in the book, so the screen refreshes itself a
    // minute after the last time.
    tick_.set(60s, [this] { refresh_.ask(); });
}

void VisitScreen::showHead(const Appointment& appointment) {
    name_->setText(appointment.customerName);
    state_->setText(labelOf(appointment.state),
                    appointment.state == AppointmentState::done ? Tone::good : Tone::news);
    QString when = u"Цаг "_s + timeSpanText(appointment);
    const auto arrived = bookings_.book().arrivedAt(id_);
    // A till that is only tried has no other one beside it.
    const bool isAlone = host_.answer(ThisTerminalQuery{})->deviceId.isEmpty();
    // Shown if neither this book nor the appointment itself knows of an arrival here, though the
    // visit is ready to be paid. That points to another till, so a till without a device id never
    // shows it.
    setShown(elsewhere_, !arrived && !appointment.cameHere && appointment.canBePaid() && !isAlone);
    if (arrived) {
        // Arrived at 10:00 and seen at 10:25 gives 25 minutes. A clock set back gives 0 instead of
        // a negative time, and a forgotten visit stops at 1440.
        const int waited = std::clamp(int((now() - *arrived) / 1min), 0, longestWait);
        when = withDots({u"Ирсэн "_s + clockText(*arrived), formatDurationMinutes(waited)});
    }
    when_->setText(when);
}

// Builds the empty row of one line; showRow() fills it and names its parts. The actions hold the
// line's id and not its position, which changes when a line above is removed.
RowTile* VisitScreen::makeRow(const QString& lineId) {
    auto* tile = new RowTile({}, rowStyles::timeline, {});
    TonedTile* mark = monogram({}, 28);
    auto* who = new KitIconButton({}, std::nullopt, {}, KitIconButtonStyle::well, 40);
    who->setToolTip(u"Хэн"_s);
    opensMenu(
        who,
        [this, who] {
            std::vector<PopupRow> rows;
            // Filled along with the menu, so that a chosen row leads to its resource. If the
            // second of three resources is inactive, row 1 is the third one, and counting in the
            // full list would pick the wrong person.
            offered_.clear();
            for (const BookingResource& resource : *bookings_.resources()) {
                if (!resource.active) continue;
                rows.push_back({.key = who->objectName() + u'-' + resource.id, .text = resource.name});
                offered_ << resource.id;
            }
            return rows;
        },
        [this, lineId](int chosen) {
            change([&](VisitLines& lines) {
                // Looked up again in the fresh copy: the line may have gone while the menu was
                // open, and then nothing changes.
                const auto line = std::ranges::find(lines, lineId, &VisitLine::id);
                if (line != lines.end()) line->resourceId = offered_[chosen];
            });
        });
    auto* remove = iconOnlyButton({}, KitIconName::close, u"Хасах"_s);
    remove->whenPressed([this, lineId] {
        change([&](VisitLines& lines) {
            // Removes nothing if the line has already gone.
            std::erase_if(lines, [&](const VisitLine& line) { return line.id == lineId; });
        });
    });
    for (QWidget* part : std::initializer_list<QWidget*>{mark, who, remove})
        tile->addTrailing(part);
    // showRow() unpacks these four by position, so the sequence has to be the same there.
    rows_[lineId] = {tile, mark, who, remove};
    return tile;
}

// Needs a row made before by makeRow(), as at() throws for an unknown id.
void VisitScreen::showRow(const VisitItem& item, Tugriks amount, bool mayChange) {
    const auto& [tile, mark, who, remove] = rows_.at(item.line.id);
    // Object names follow the place of the line and are set on each refresh, since a removal moves
    // the lines behind it.
    const QString place = QString::number(item.place);
    tile->setObjectName(u"visit-line-"_s + place);
    who->setObjectName(u"visit-who-"_s + place);
    remove->setObjectName(u"visit-line-remove-"_s + place);
    const bool isService = item.product.kind == ItemKind::service;
    // For goods the note tells that stock is taken; for a service its duration replaces that, or
    // nothing if none is set.
    QString note = item.product.trackStock ? u"Нөөцөөс хасна"_s : QString();
    if (isService)
        note = item.product.durationMinutes ? formatDurationMinutes(int(*item.product.durationMinutes))
                                            : QString();
    // A weight goes before a quantity, and a single piece gets no prefix: three pieces read "3 × "
    // before the name.
    const QString count = item.line.weight         ? formatThousandths(*item.line.weight) + u" кг "_s
                          : item.line.quantity > 1 ? u"%1 × "_s.arg(item.line.quantity)
                                                   : QString();
    tile->setContent({.title = count + item.product.name, .subtitle = note, .value = formatMoney(amount)});
    QString taker = u"—"_s;
    // A resource that has become inactive or was removed isn't named: the row shows a dash and its
    // mark a question mark.
    for (const BookingResource& resource : *bookings_.resources()) {
        if (resource.active && resource.id == item.line.resourceId) taker = resource.name;
    }
    mark->setMark({.name = taker == u"—" ? u"?"_s : taker, .size = 28});
    setShown(mark, isService);
    who->setLabel(taker);
    setShown(who, isService);
    who->setEnabled(mayChange);
    remove->setEnabled(mayChange);
}

// The sums are built from the payable amounts of the lines, while the amount due comes from the
// total of the order less the deposit.
void VisitScreen::showSums(const Appointment& appointment, const SaleOrder& order, const SaleTotals& totals) {
    Tugriks services, goods;
    for (const SaleLineTotals& line : totals.lines)
        (line.line.product.kind == ItemKind::service ? services : goods) += line.payable;
    servicesSum_->setText(formatMoney(services));
    goodsSum_->setText(formatMoney(goods));
    depositSum_->setText(u"− "_s + formatMoney(appointment.deposit));
    setShown(depositRow_, appointment.deposit > Tugriks());
    // At most one of the two is above zero. A total of 50 000 with a deposit of 20 000 leaves 30
    // 000 due and no rest; with a deposit of 60 000 nothing is due and 10 000 goes back.
    const Tugriks due = std::max(totals.due - appointment.deposit, Tugriks());
    const Tugriks rest = std::max(appointment.deposit - totals.due, Tugriks());
    due_->setText(formatMoney(due));
    rest_->setText(u"Урьдчилгаанаас %1 буцааж өгнө."_s.arg(formatMoney(rest)));
    // An empty visit would promise the whole deposit back before anything was entered, so the note
    // waits for the first line.
    setShown(rest_, rest > Tugriks() && !order.lines.empty());

    const bool isOpen = *host_.answer(DayOpenQuery{});
    payButton_->setLabel({.text = u"Төлөх "_s + formatMoney(due), .shortcut = u"F12"_s});
    // The first reason that applies is shown, so a paid visit says so even if the day is closed or
    // the order is empty.
    payButton_->setBlocked(appointment.orderId   ? paidText
                           : !isOpen             ? u"Өдөр нээгээгүй"_s
                           : order.lines.empty() ? u"Хоосон"_s
                                                 : QString());
    const bool mayPay = !*paying_ && !order.lines.empty();
    // The work holds its own copy of the order, so what is paid is what this refresh priced and
    // showed.
    payButton_->whenPressed(mayPay ? Work([this, order] { pay_(order); }) : Work());
}

// On a tall screen the bill moves below the list and may take the full width; otherwise it stands
// beside it.
void VisitScreen::resizeEvent(QResizeEvent* event) {
    QWidget::resizeEvent(event);
    const bool isTall = screenLayoutOf(this) == ScreenLayout::tall;
    all_->setDirection(isTall ? QBoxLayout::TopToBottom : QBoxLayout::LeftToRight);
    // The lines above say the same.
    for (const Label* sum : {servicesSum_, goodsSum_})
        setShown(sum->parentWidget(), !isTall);
    // Equal limits fix the width at 380 units. In the tall layout both have to be lifted, or the
    // old width would remain after turning the screen.
    bill_->setMinimumWidth(isTall ? 0 : lookOf(this).px(380));
    bill_->setMaximumWidth(isTall ? QWIDGETSIZE_MAX : lookOf(this).px(380));
}

}  // namespace zeq

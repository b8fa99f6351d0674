#include "app/bookings/ui/new_appointment.h"

#include <QRegularExpressionValidator>

#include "app/bookings/booking_texts.h"
#include "app/bookings/ui/choice_tiles.h"
#include "app/catalog/catalog.h"
#include "app/core/day_text.h"
#include "app/core/text.h"
#include "app/drawer/drawer.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/choices/segmented_choice.h"
#include "app/kit/fields/amount_field.h"
#include "app/kit/kit_button.h"
#include "app/kit/label.h"
#include "app/kit/notices.h"
#include "app/kit/pickers/date_pickers.h"
#include "app/kit/rows/row_tile.h"
#include "app/kit/scroll_box.h"
#include "app/kit/surface.h"

namespace zeq {

namespace {

constexpr auto searchDelay = 400ms;
constexpr int mostDaysAhead = 365;

QWidget* step(const QString& key, int number, const QString& title, Box* content) {
    auto* card = new KitCard(KitCardSize::small, key);
    auto* head = new Label(u"%1 · %2"_s.arg(number).arg(title), {.size = 16, .weight = TextWeight::heavy});
    column(card)->insets(16, 14).gap(10).add(head).add(content);
    return card;
}

KitButton* nudgeButton(const QString& key, const QString& label) {
    auto* button = new KitButton(key, label, KitButtonTone::secondary);
    button->setSmallText(true);
    button->setCompact(true);
    return button;
}

}  // namespace

NewAppointment::NewAppointment(BookingsModule& bookings, const Host& host, QWidget* parent)
    : QWidget(parent),
      bookings_(bookings),
      host_(host),
      search_(host),
      appointments_(bookings.book().follow([this] {
          const QDate day = std::max(draft().day.isValid() ? draft().day : today(), today());
          return std::pair(day, day);
      })),
      matchRows_(column()),
      matches_(matchRows_),
      picking_(this),
      refresh_(this, [this] { refresh(); }) {
    setObjectName(u"booking-new-view"_s);
    auto* steps = column();
    steps->gap(12).add(makeCustomer()).add(makeServices()).add(makeTimes()).stretch();
    auto* scroll = new ScrollBox(holder(steps));
    scroll->setObjectName(u"booking-new-steps"_s);
    scroll->takeRest();
    summary_ = makeSummary();
    all_ = row(this);
    all_->gap(12).add(scroll, 1).add(summary_);
    refresh_.watch(bookings.panel());
    refresh_.watch(bookings.resources());
    refresh_.watch(bookings.hours());
    refresh_.watch(appointments_);
    refresh_.watch(search_.state());
    refresh_.watch(host.answer(CatalogProductsQuery{}));
    if (host.handles<DayOpenQuery>()) refresh_.watch(host.answer(DayOpenQuery{}));
    refresh();
}

QWidget* NewAppointment::makeCustomer() {
    phone_ =
        new KitTextField(u"booking-new-phone"_s, {.label = u"Утасны дугаар"_s, .icon = KitIconName::phone});
    phone_->input()->setValidator(new QRegularExpressionValidator(QRegularExpression(u"[0-9 +]*"_s), phone_));
    phone_->setAutofocus(true);
    connect(phone_, &KitTextField::textEdited, this, [this](const QString& text) { typePhone(text); });
    found_ = noteText({}, u"booking-new-found"_s);
    newCustomer_ = new KitToggleChip(u"booking-new-new-customer"_s, u"Шинэ үйлчлүүлэгч"_s);
    newCustomer_->whenPressed([this] {
        set(&AppointmentDraft::customerId, {});
        set(&AppointmentDraft::isNewCustomer, !draft().isNewCustomer);
    });
    name_ = new KitTextField(u"booking-new-name"_s, {.label = u"Нэр"_s, .icon = KitIconName::person});
    connect(name_, &KitTextField::textEdited, this,
            [this](const QString& text) { set(&AppointmentDraft::name, text); });
    auto* all = column();
    all->gap(8).add(phone_).add(found_).add(matchRows_).add(newCustomer_, 0, Qt::AlignLeft).add(name_);
    return step(u"booking-new-step-customer"_s, 1, u"Үйлчлүүлэгч"_s, all);
}

QWidget* NewAppointment::makeServices() {
    services_ = new ChoiceTiles(u"booking-new-services"_s, 170);
    servicesNote_ = noteText({}, u"booking-new-services-reason"_s);
    return step(u"booking-new-step-services"_s, 2, u"Үйлчилгээ"_s,
                &column()->gap(8).add(services_).add(servicesNote_));
}

QWidget* NewAppointment::makeTimes() {
    people_ = new ChoiceTiles(u"booking-new-people"_s, 128);
    days_ = new ChoiceTiles(u"booking-new-days"_s, 128);
    auto* all = column();
    all->gap(10).add(people_).add(days_);
    for (const auto& part : namesOf<DayPart>()) {
        const QString key = u"booking-new-part-"_s + QString::fromUtf16(part.wire);
        auto* tiles = new ChoiceTiles(key, 64);
        auto* label = new Label(labelOf(part.value), {.size = 13, .colour = &SurfaceTheme::inkMuted});
        QWidget* line = holder(&column()->gap(4).add(label).add(tiles));
        parts_.push_back({tiles, line});
        all->add(line);
    }
    timesNote_ = noteText({}, u"booking-new-slots-note"_s);
    earlier_ = nudgeButton(u"booking-new-slot-earlier"_s, u"−15 мин"_s);
    later_ = nudgeButton(u"booking-new-slot-later"_s, u"+15 мин"_s);
    all->add(&row()->gap(8).add(timesNote_, 1).add(earlier_).add(later_));
    return step(u"booking-new-step-when"_s, 3, u"Хэн, хэзээ"_s, all);
}

Label* NewAppointment::addFact(Box* lines, const QString& key, const QString& label) {
    auto* value = new Label({}, {.weight = TextWeight::bold, .tabular = true},
                            {.alignment = Qt::AlignRight | Qt::AlignVCenter});
    value->setObjectName(key);
    lines->add(
        holder(&row()->gap(8).add(new Label(label, {.colour = &SurfaceTheme::inkMuted})).add(value, 1)));
    return value;
}

QWidget* NewAppointment::makeSummary() {
    auto* panel =
        new Surface(&SurfaceTheme::panel, 22, &SurfaceTheme::shadowRaised, u"booking-new-summary"_s);
    auto* all = column(panel);
    all->insets(18).gap(8);
    who_ = new Label({}, {.size = 20, .weight = TextWeight::heavy, .lineHeight = 1.25}, {.lines = 2});
    who_->setObjectName(u"booking-sum-name"_s);
    all->add(who_);
    day_ = addFact(all, u"booking-sum-day"_s, u"Өдөр"_s);
    when_ = addFact(all, u"booking-sum-time"_s, u"Цаг"_s);
    with_ = addFact(all, u"booking-sum-who"_s, u"Хэн"_s);
    length_ = addFact(all, u"booking-sum-length"_s, u"Үргэлжлэх"_s);
    price_ = addFact(all, u"booking-sum-price"_s, u"Үнэ"_s);
    all->add(divider());
    depositLabel_ = new Label({}, {.colour = &SurfaceTheme::inkMuted});
    depositLabel_->setObjectName(u"booking-sum-deposit-label"_s);
    deposit_ = new AmountField(u"booking-sum-deposit"_s, {.suffix = u"₮"_s}, AmountField::Size::line);
    deposit_->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
    connect(deposit_, &AmountField::amountEdited, this, [this](Tugriks amount) {
        set(&AppointmentDraft::deposit, deposit_->text().isEmpty() ? std::nullopt : std::optional(amount));
    });
    methods_ = new ChoiceTiles(u"booking-deposit"_s, 72);
    methods_->whenChosen([this](int place) {
        const auto methods = namesOf<DepositMethod>();
        const bool isPaid = place < int(methods.size());
        set(&AppointmentDraft::depositMethod,
            isPaid ? std::optional(methods[size_t(place)].value) : std::nullopt);
    });
    all->add(&row()->gap(8).add(depositLabel_).add(deposit_, 1)).add(methods_).stretch();
    confirm_ = new KitButton(u"booking-confirm"_s, u"Захиалга батлах"_s);
    missing_ = noteText({}, u"booking-confirm-reason"_s, Qt::AlignHCenter);
    auto* cancel = new KitButton(u"booking-cancel"_s, u"Болих"_s, KitButtonTone::secondary);
    cancel->whenPressed([this] { bookings_.panel().set({}); });
    buttons_ = column();
    buttons_->gap(8).add(confirm_, 1).add(cancel);
    all->add(missing_).add(buttons_);
    return panel;
}

AppointmentDraft NewAppointment::draft() const {
    const auto* draft = std::get_if<AppointmentDraft>(&*bookings_.panel());
    return draft ? *draft : AppointmentDraft();
}

DraftFacts NewAppointment::facts() const {
    return {draft(),
            {.resources = *bookings_.resources(),
             .hours = *bookings_.hours(),
             .products = *host_.answer(CatalogProductsQuery{}),
             .appointments = *appointments_,
             .found = search_.state()->members,
             .now = now()}};
}

template <class Value>
void NewAppointment::set(Value AppointmentDraft::*member, std::type_identity_t<Value> value) {
    AppointmentDraft changed = draft();
    changed.*member = std::move(value);
    bookings_.panel().set(std::move(changed));
}

void NewAppointment::typePhone(const QString& text) {
    AppointmentDraft changed = draft();
    changed.phone = text;
    changed.customerId.reset();
    changed.isNewCustomer = false;
    bookings_.panel().set(std::move(changed));
    searchPause_.set(searchDelay, [this] { search_.search(draft().phone); });
}

void NewAppointment::chooseDay(QDate day) {
    AppointmentDraft changed = draft();
    changed.day = day;
    changed.start.reset();
    bookings_.panel().set(std::move(changed));
    appointments_.invalidate();
}

Task<> NewAppointment::pickOtherDay() {
    const DatePrompt prompt{.title = u"Бусад өдөр…"_s,
                            .bounds = {.first = today(), .last = today().addDays(mostDaysAhead)}};
    const auto day = co_await pickDate(this, facts().day, prompt);
    if (day) chooseDay(*day);
}

void NewAppointment::nudge(milliseconds way) {
    if (const auto start = draft().start) set(&AppointmentDraft::start, *start + way);
}

Task<> NewAppointment::confirm() {
    const AppointmentDraft asked = draft();
    BookingRequest request = facts().request(asked);
    const auto refusal = co_await bookings_.book().book(std::move(request));
    if (!refusal) {
        // Somebody may have begun another one meanwhile.
        if (draft() == asked) bookings_.panel().set({});
        co_return;
    }
    if (refusal->field == u"booking-time"_s) set(&AppointmentDraft::start, {});
    showNotice(this, refusal->text, {.isError = true});
}

void NewAppointment::refresh() {
    if (!std::holds_alternative<AppointmentDraft>(*bookings_.panel())) return;
    const AppointmentDraft draft = this->draft();
    const DraftFacts facts = this->facts();
    showCustomer(draft, facts);
    showServices(facts);
    showTimes(facts);
    showSummary(draft, facts);
    // Times pass.
    tick_.set(60s, [this] { refresh_.ask(); });
}

void NewAppointment::showCustomer(const AppointmentDraft& draft, const DraftFacts& facts) {
    using Stage = PhoneSearchState::Stage;
    const auto& [stage, members] = *search_.state();
    phone_->setText(draft.phone);
    name_->setText(draft.name);
    const bool isUnknown = stage == Stage::found && members.empty();
    const QString note = stage == Stage::searching ? u"Хайж байна…"_s
                         : stage == Stage::failed  ? u"Сүлжээгүй · нэрээр бүртгэнэ"_s
                         : isUnknown               ? u"Шинэ үйлчлүүлэгч"_s
                                                   : QString();
    found_->setText(note);
    setShown(found_, !note.isEmpty());
    QStringList ids;
    for (const FoundMember& member : members)
        ids << member.id;
    matches_.set(ids, [this](const QString& id) {
        auto* tile = new RowTile(u"booking-new-found-"_s + id, rowStyles::choice, {});
        tile->whenPressed([this, id] {
            set(&AppointmentDraft::isNewCustomer, false);
            set(&AppointmentDraft::customerId, id);
        });
        return tile;
    });
    for (const FoundMember& member : members) {
        RowTile* tile = matches_.at(member.id);
        tile->setContent({.title = member.name,
                          .subtitle = customerMatchLine(member),
                          .status = member.note.isEmpty() ? QString() : u"Тэмдэглэл: "_s + member.note,
                          .mark = {.name = member.name}});
        tile->setSelected(facts.customer && facts.customer->id == member.id);
    }
    setShown(newCustomer_, members.size() > 1 || draft.isNewCustomer);
    newCustomer_->setSelected(draft.isNewCustomer);
    setShown(name_, stage != Stage::searching && (members.empty() || draft.isNewCustomer));
}

void NewAppointment::showServices(const DraftFacts& facts) {
    std::vector<ChoiceTile> tiles;
    QStringList ids;
    bool isAnyGrey = false;
    for (const Product& product : *host_.answer(CatalogProductsQuery{})) {
        if (!product.active || product.kind != ItemKind::service) continue;
        const bool mayChoose = serviceOfferable(product, facts.wish, *bookings_.resources());
        const bool isChosen = std::ranges::count(facts.wish.services, product.id, &Product::id) > 0;
        isAnyGrey |= !mayChoose;
        ids << product.id;
        const auto minutes = product.durationMinutes;
        tiles.push_back(
            {.key = u"booking-new-service-"_s + product.id,
             .title = product.name,
             .note = minutes ? withDots({formatDurationMinutes(int(*minutes)), formatMoney(product.price)})
                             : u"Хугацаа тохируулаагүй"_s,
             .isSelected = isChosen,
             // What was chosen can always be given up.
             .isEnabled = mayChoose || isChosen});
    }
    servicesNote_->setText(tiles.empty() ? u"Үйлчилгээ бүртгээгүй"_s : u"Саарал нь хийдэггүй"_s);
    setShown(servicesNote_, tiles.empty() || isAnyGrey);
    services_->setTiles(std::move(tiles));
    services_->whenChosen([this, ids](int place) {
        QStringList chosen = draft().serviceIds;
        if (chosen.removeAll(ids[place]) == 0) chosen << ids[place];
        set(&AppointmentDraft::serviceIds, chosen);
    });
}

void NewAppointment::showTimes(const DraftFacts& facts) {
    std::vector<ChoiceTile> people{{.key = u"booking-new-resource-any"_s,
                                    .title = u"Хэн ч болно"_s,
                                    .isSelected = facts.wish.resourceId.isEmpty()}};
    QStringList ids{QString()};
    for (const BookingResource& resource : *bookings_.resources()) {
        if (!resource.active) continue;
        const bool doesAll = std::ranges::all_of(
            facts.wish.services, [&](const Product& service) { return resource.doesService(service.id); });
        people.push_back({.key = u"booking-new-resource-"_s + resource.id,
                          .title = resource.name,
                          .isSelected = facts.wish.resourceId == resource.id,
                          .isEnabled = doesAll});
        ids << resource.id;
    }
    people_->setTiles(std::move(people));
    people_->whenChosen([this, ids](int place) { set(&AppointmentDraft::resourceId, ids[place]); });

    const QDate today = zeq::today(), tomorrow = today.addDays(1);
    const bool isOther = facts.day > tomorrow;
    const QString other =
        isOther ? shortWeekdayName(facts.day) + facts.day.toString(u" MM/dd"_s) : u"Бусад өдөр…"_s;
    days_->setTiles(
        {{.key = u"booking-new-day-today"_s, .title = u"Өнөөдөр"_s, .isSelected = facts.day == today},
         {.key = u"booking-new-day-tomorrow"_s, .title = u"Маргааш"_s, .isSelected = facts.day == tomorrow},
         {.key = u"booking-new-day-other"_s, .title = other, .isSelected = isOther}});
    days_->whenChosen([this, today](int place) {
        if (place < 2) return chooseDay(today.addDays(place));
        picking_.run([this] { return pickOtherDay(); }, u"pick a day"_s);
    });

    const std::vector<SlotBucket> buckets = slotBuckets(facts.times);
    for (const auto& part : namesOf<DayPart>()) {
        std::vector<ChoiceTile> tiles;
        std::vector<Instant> starts;
        for (const SlotBucket& bucket : buckets) {
            if (bucket.part() != part.value) continue;
            const bool isChosen = facts.chosen && halfHourFloor(facts.chosen->start) == bucket.halfHour;
            const Instant start = isChosen      ? facts.chosen->start
                                  : bucket.slot ? bucket.slot->start
                                                : bucket.halfHour;
            tiles.push_back({.key = u"booking-new-slot-"_s + clockText(bucket.halfHour).remove(u':'),
                             .title = clockText(start),
                             .isSelected = isChosen,
                             .isEnabled = bucket.slot.has_value()});
            starts.push_back(bucket.slot ? bucket.slot->start : bucket.halfHour);
        }
        const Day& place = parts_[size_t(part.value)];
        setShown(place.row, !tiles.empty());
        place.tiles->setTiles(std::move(tiles));
        place.tiles->whenChosen(
            [this, starts](int index) { set(&AppointmentDraft::start, starts[size_t(index)]); });
    }
    timesNote_->setText(facts.timesNote);
    const auto nudgeWork = [&](milliseconds way) {
        const bool may = facts.chosen && facts.isFreeAt(facts.chosen->start + way);
        return may ? Work([this, way] { nudge(way); }) : Work();
    };
    earlier_->whenPressed(nudgeWork(-15min));
    later_->whenPressed(nudgeWork(15min));
}

void NewAppointment::showSummary(const AppointmentDraft& draft, const DraftFacts& facts) {
    const int minutes = facts.wish.minutes();
    who_->setText(facts.customerName.isEmpty() ? u"Шинэ захиалга"_s : facts.customerName);
    day_->setText(weekdayMonthDay(facts.day));
    when_->setText(facts.chosen ? clockText(facts.chosen->start) + u'–' +
                                      clockText(facts.chosen->start + minutes * 1min)
                                : u"—"_s);
    with_->setText(facts.resourceName);
    length_->setText(minutes > 0 ? formatDurationMinutes(minutes) : u"—"_s);
    price_->setText(formatMoney(facts.price));
    depositLabel_->setText(draft.deposit || !draft.depositMethod ? u"Урьдчилгаа"_s : u"Урьдчилгаа 20%"_s);
    deposit_->setEnabled(draft.depositMethod.has_value());
    deposit_->setDecoration({.hint = groupedDigits(facts.deposit.value), .suffix = u"₮"_s});
    if (!draft.deposit)
        deposit_->setText({});
    else
        deposit_->setAmount(*draft.deposit);
    // Cash goes into an open drawer only.
    const bool hasDrawer = !host_.handles<DayOpenQuery>() || *host_.answer(DayOpenQuery{});
    std::vector<ChoiceTile> methods;
    for (const auto& method : namesOf<DepositMethod>()) {
        methods.push_back({.key = u"booking-deposit-"_s + QString::fromUtf16(method.wire),
                           .title = labelOf(method.value),
                           .isSelected = draft.depositMethod == method.value,
                           .isEnabled = hasDrawer || method.value != DepositMethod::cash});
    }
    methods.push_back(
        {.key = u"booking-deposit-none"_s, .title = u"Авахгүй"_s, .isSelected = !draft.depositMethod});
    methods_->setTiles(std::move(methods));

    QString missing = facts.missing;
    const bool needsDrawer = facts.deposit > Tugriks() && draft.depositMethod == DepositMethod::cash;
    if (missing.isEmpty() && needsDrawer && !hasDrawer)
        missing = u"Өдөр нээгээгүй: бэлэн урьдчилгаа авахгүй"_s;
    missing_->setText(missing);
    setShown(missing_, !missing.isEmpty());
    confirm_->whenPressed(missing.isEmpty() ? Work([this] { return confirm(); }) : Work());
}

void NewAppointment::resizeEvent(QResizeEvent* event) {
    QWidget::resizeEvent(event);
    const bool isTall = screenLayoutOf(this) == ScreenLayout::tall;
    all_->setDirection(isTall ? QBoxLayout::TopToBottom : QBoxLayout::LeftToRight);
    // What stands in the steps already gives way to them.
    for (const Label* fact : {with_, length_, price_})
        setShown(fact->parentWidget(), !isTall);
    buttons_->setDirection(isTall ? QBoxLayout::RightToLeft : QBoxLayout::TopToBottom);
    summary_->setMinimumWidth(isTall ? 0 : lookOf(this).px(360));
    summary_->setMaximumWidth(isTall ? QWIDGETSIZE_MAX : lookOf(this).px(360));
}

void NewAppointment::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    // A guest who books again is known by their number.
    appointments_.invalidate();
    search_.search(draft().phone);
}

}  // namespace zeq

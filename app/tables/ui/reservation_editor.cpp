/*
 * Books a table or changes a booking in a record form. Most fields write straight into the form's
 * record, but the day and the time are kept apart in day_ and time_ until save() joins them into
 * startsAt. What wasn't chosen here is read from the record, through day() and time(). The form
 * follows the list of reservations while it is open, and closes once saved.
 */
#include "app/tables/ui/reservation_editor.h"

#include "app/core/literals.h"
#include "app/kit/fields/number_field.h"
#include "app/kit/fields/number_pad.h"
#include "app/kit/fields/select_field.h"
#include "app/kit/fields/text_area.h"
#include "app/kit/forms/record_form.h"
#include "app/tables/ui/picker_controls.h"
#include "app/tables/ui/reservation_day.h"
#include "app/tables/ui/reservation_time.h"

namespace zeq {

namespace {

constexpr int longestText = 1000;
const QString saveLabel = u"Хадгалах"_s;

class ReservationForm : public FormOf<Reservation> {
  public:
    ReservationForm(TablesModule& tables, const Reservation& reservation, std::function<void()> close)
        : FormOf({.newLabel = reservation.id.isEmpty() ? saveLabel : QString(),
                  .saveLabel = saveLabel,
                  .key = u"reservation"_s,
                  .cancelKey = u"reservation-editor-cancel"_s},
                 presentIn(tables.reservations().list(), reservation), std::move(close)),
          tables_(tables) {
        // Who rings before midnight means the hour after it, or tomorrow.
        if (isNew()) day_ = businessDay(now() + 1h);
        makePlace();
        makeGuest();
        setSave([this] { return save(); }, true, {});
        follow(tables.reservations().list());
    }

  private:
    // The first row means no table, so a row's place is one more than its index in offered_. The
    // third table offered has index 2 and stands at place 3; choosing place 3 reads offered_[2].
    void makePlace() {
        auto* table = new KitDropdownField(u"reservation-table"_s, {.label = u"Ширээ"_s});
        std::vector<PopupRow> options{{.text = u"Сонгоогүй"_s}};
        for (const DiningTable& each : tables_.branchTables()) {
            if (!each.active) continue;
            offered_.push_back(each.id);
            options.push_back({.key = u"reservation-table-"_s + each.id,
                               .text = u"%1 · %2 суудал"_s.arg(each.name).arg(each.seats)});
        }
        table->setOptions(std::move(options));
        table->whenChosen([this](int place) {
            set(&Reservation::tableId, place == 0 ? QString() : offered_[size_t(place - 1)]);
        });
        show([this, table](const Reservation& reservation) {
            // A table that isn't offered, for instance an inactive one, shows as the first row.
            // The record keeps its tableId until another row is chosen.
            const auto place = std::ranges::find(offered_, reservation.tableId);
            table->setSelected(place == offered_.end() ? 0 : int(place - offered_.begin()) + 1);
        });
        auto* date =
            new PickerFieldButton(u"reservation-date"_s, {.label = u"Огноо"_s}, KitIconName::calendar);
        date->whenPressed([this] { return chooseDay(); });
        auto* clock = new PickerFieldButton(u"reservation-time"_s,
                                            {.label = u"Цаг"_s, .hint = u"Цаг сонгох"_s}, KitIconName::clock);
        clock->whenPressed([this] { return chooseTime(); });
        // The texts come from day() and time(), not from the record passed in, since what was
        // chosen here isn't in the record yet.
        show([this, date, clock](const Reservation&) {
            date->setText(formatSlashDate(day()));
            clock->setText(time() ? time()->text() : QString());
        });
        auto* where = new InspectorSection(u"Хаана, хэзээ"_s, u"Идэвхтэй ширээ, огноо, цагаа сонгоно."_s);
        body().add(&where->add(table).add(new KitFieldRow({date, clock})));
    }
    void makeGuest() {
        auto* guest = textField(u"reservation-guest"_s, u"Зочны нэр"_s, &Reservation::guestName, longestText);
        auto* phone = codeField(u"reservation-phone"_s, u"Утас"_s, &Reservation::phone, longestText);
        addNumberPad(phone, {.title = u"Утас"_s, .keepsZeros = true});
        auto* party = new NumberField(u"reservation-party"_s, {.label = u"Хүний тоо"_s}, {.mostDigits = 4});
        connect(party, &KitTextField::textEdited, this,
                [this](const QString& text) { set(&Reservation::partySize, text.trimmed().toInt()); });
        addNumberPad(party, {.title = u"Хүний тоо"_s});
        // The text is replaced only when it means another number. An emptied field reads as 0 and
        // sets partySize to 0, so it stays empty and isn't filled with a "0" under the typist's
        // hands.
        show([party](const Reservation& reservation) {
            if (party->text().trimmed().toInt() != reservation.partySize)
                party->setText(QString::number(reservation.partySize));
        });
        addToFields(party);
        auto* note = bound(new KitTextArea(u"reservation-note"_s, {.label = u"Тэмдэглэл"_s}, 2),
                           &Reservation::note, longestText);
        auto* who = new InspectorSection(u"Зочин"_s, u"Нэр заавал. Хүний тоо ширээний суудлаас хэтрэхгүй."_s);
        body().add(&who->add(guest).add(new KitFieldRow({phone, party})).add(note));
    }

    QDate day() const { return day_.value_or(businessDay(record().startsAt)); }
    /// None: nobody has chosen it yet.
    std::optional<HourMinute> time() const {
        // A new booking has no time until one is chosen, which save() insists on. An existing one
        // at 19:30 is minute 1170 of its day: 19 and 30.
        if (time_ || isNew()) return time_;
        const int minute = minuteOfDay(record().startsAt);
        return HourMinute{minute / 60, minute % 60};
    }
    Task<> chooseDay() {
        // The bounds reach back to the booking's own day if that has passed, yet the page opens on
        // today at the earliest. A booking of yesterday may so keep its day.
        const DayBounds bounds{std::min(day(), today()), today().addYears(1)};
        const auto chosen = co_await pickReservationDay(this, std::max(day(), today()), bounds);
        if (!chosen) co_return;
        day_ = chosen;
        // day_ isn't part of the record, so no set() tells the form of the change.
        edited();
    }
    Task<> chooseTime() {
        // The next whole hour.
        const HourMinute next{minuteOfDay(now() + 1h) / 60, 0};
        // At 14:20 a new booking is offered 15:00, at 23:30 it is offered 00:00.
        const auto chosen = co_await pickTime(this, time().value_or(next));
        if (!chosen) co_return;
        time_ = chosen;
        edited();
    }
    Task<std::optional<Refusal>> save() {
        const auto time = this->time();
        if (!time) co_return Refusal{u"Цагаа сонгоно уу."_s, u"reservation-time"_s};
        Reservation wish = record();
        // If neither was chosen, startsAt stays as the record has it, to the second. If only one
        // was, the other comes from the record: a new day keeps the time of the booking. 19:30
        // adds 60 * 19 + 30 = 1170 minutes to the start of the day.
        if (day_ || time_)
            wish.startsAt = startOfDay(day()) + std::chrono::minutes(60 * time->hour + time->minute);
        wish.status = ReservationStatus::booked;
        // A copy of the record is sent, so a refusal leaves the form as it was filled in.
        co_return co_await tables_.reservations().bookForSure(std::move(wish));
    }
    void saved() override { closeWindow(); }

    TablesModule& tables_;
    /// As chosen here; none: as the guests are booked, which a colleague may change meanwhile.
    std::optional<QDate> day_;
    std::optional<HourMinute> time_;
    std::vector<QString> offered_;
};

}  // namespace

// Taken by value: the builder below refers to it, and the coroutine keeps it until the form is
// closed.
Task<> openReservationEditor(const QWidget* from, TablesModule& tables, Reservation reservation) {
    Inspector inspector{.key = u"reservation-editor"_s,
                        .title = reservation.id.isEmpty() ? u"Ширээ захиалах"_s : u"Захиалга засах"_s,
                        .subtitle = u"Захиалсан цагаас хойш 2 цаг ширээ зочинд хадгалагдана."_s,
                        .icon = KitIconName::booking,
                        .width = 720};
    co_await showRecordForm(from, std::move(inspector), [&](std::function<void()> close) {
        return new ReservationForm(tables, reservation, std::move(close));
    });
}

}  // namespace zeq

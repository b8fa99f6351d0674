#include "app/tables/ui/reservation_editor.h"

#include "app/core/literals.h"
#include "app/kit/fields/select_field.h"
#include "app/kit/fields/text_area.h"
#include "app/kit/notices.h"
#include "app/kit/pickers/inspector.h"
#include "app/kit/pickers/picker_controls.h"
#include "app/tables/ui/reservation_day.h"
#include "app/tables/ui/reservation_time.h"

namespace zeq {

namespace {

constexpr int longestNote = 1000;

class ReservationForm : public InspectorBody {
  public:
    ReservationForm(TablesModule& tables, Reservation reservation, std::function<void()> done)
        : tables_(tables), reservation_(std::move(reservation)), done_(std::move(done)) {
        const bool isNew = reservation_.id.isEmpty();
        const Instant start = isNew ? now() : reservation_.startsAt;
        day_ = businessDay(start);
        if (!isNew) time_ = HourMinute{minuteOfDay(start) / 60, minuteOfDay(start) % 60};
        std::vector<PopupRow> options{{.text = u"Сонгоогүй"_s}};
        for (const DiningTable& table : tables.branchTables()) {
            if (!table.active) continue;
            offered_.push_back(table.id);
            options.push_back({.text = u"%1 · %2 суудал"_s.arg(table.name).arg(table.seats)});
        }
        table_->setOptions(std::move(options));
        table_->whenChosen([this](int place) {
            reservation_.tableId = place == 0 ? QString() : offered_[size_t(place - 1)];
            clearErrors();
            show();
        });
        date_->whenPressed([this] { return chooseDay(); });
        clock_->whenPressed([this] { return chooseTime(); });
        guest_->setText(reservation_.guestName);
        phone_->setText(reservation_.phone);
        party_->setText(QString::number(reservation_.partySize));
        note_->setText(reservation_.note);
        note_->setMaxLength(longestNote);
        for (KitTextField* field : {guest_, phone_, party_})
            connect(field, &KitTextField::textEdited, this, [this] { clearErrors(); });
        connect(note_, &KitTextArea::textEdited, this, [this] { clearErrors(); });
        layOut();
        show();
    }

    void save() {
        if (!time_) return clock_->setError(u"Цагаа сонгоно уу."_s);
        Reservation wish = reservation_;
        wish.startsAt = startOfDay(day_) + std::chrono::minutes(60 * time_->hour + time_->minute);
        wish.guestName = guest_->text();
        wish.phone = phone_->text();
        wish.note = note_->text();
        wish.partySize = party_->text().trimmed().toInt();
        wish.status = ReservationStatus::booked;
        const auto refusal = tables_.reservations().book(std::move(wish));
        if (!refusal) return done_();
        table_->setError(refusal->field == u"table"_s ? refusal->text : QString());
        guest_->setError(refusal->field == u"guest"_s ? refusal->text : QString());
        showNotice(this, refusal->text, {.isError = true});
    }

  private:
    void layOut() {
        auto* where = new InspectorSection(u"Хаана, хэзээ"_s, u"Идэвхтэй ширээ, огноо, цагаа сонгоно."_s);
        where->add(table_).add(new KitFieldRow({date_, clock_}));
        auto* who = new InspectorSection(u"Зочин"_s, u"Нэр заавал. Хүний тоо ширээний суудлаас хэтрэхгүй."_s);
        who->add(guest_).add(new KitFieldRow({phone_, party_})).add(note_);
        add(where).add(who);
    }
    void show() {
        const auto place = std::ranges::find(offered_, reservation_.tableId);
        table_->setSelected(place == offered_.end() ? 0 : int(place - offered_.begin()) + 1);
        date_->setText(formatSlashDate(day_));
        clock_->setText(time_ ? time_->text() : QString());
    }
    void clearErrors() {
        for (FieldFrame* field : {static_cast<FieldFrame*>(table_), static_cast<FieldFrame*>(guest_),
                                  static_cast<FieldFrame*>(clock_)})
            field->setError({});
    }
    Task<> chooseDay() {
        const DayBounds bounds{std::min(day_, today()), today().addYears(1)};
        const auto day = co_await pickReservationDay(this, std::max(day_, today()), bounds);
        if (!day) co_return;
        day_ = *day;
        clearErrors();
        show();
    }
    Task<> chooseTime() {
        // The next whole hour.
        const HourMinute next{std::min(minuteOfDay(now()) / 60 + 1, 23), 0};
        const auto time = co_await pickTime(this, time_.value_or(next));
        if (!time) co_return;
        time_ = time;
        clearErrors();
        show();
    }

    TablesModule& tables_;
    Reservation reservation_;
    std::function<void()> done_;
    QDate day_;
    std::optional<HourMinute> time_;
    std::vector<QString> offered_;
    KitDropdownField* table_ = new KitDropdownField(u"reservation-table"_s, {.label = u"Ширээ"_s});
    PickerFieldButton* date_ =
        new PickerFieldButton(u"reservation-date"_s, {.label = u"Огноо"_s}, KitIconName::calendar);
    PickerFieldButton* clock_ = new PickerFieldButton(
        u"reservation-time"_s, {.label = u"Цаг"_s, .hint = u"Цаг сонгох"_s}, KitIconName::clock);
    KitTextField* guest_ = new KitTextField(u"reservation-guest"_s, {.label = u"Зочны нэр"_s});
    KitTextField* phone_ = new KitTextField(u"reservation-phone"_s, {.label = u"Утас"_s});
    KitTextField* party_ = new KitTextField(u"reservation-party"_s, {.label = u"Хүний тоо"_s});
    KitTextArea* note_ = new KitTextArea(u"reservation-note"_s, {.label = u"Тэмдэглэл"_s}, 2);
};

}  // namespace

Task<> openReservationEditor(const QWidget* from, TablesModule& tables, Reservation reservation) {
    Inspector inspector{.key = u"reservation-editor"_s,
                        .title = reservation.id.isEmpty() ? u"Ширээ захиалах"_s : u"Захиалга засах"_s,
                        .subtitle = u"Захиалсан цагаас хойш 2 цаг ширээ зочинд хадгалагдана."_s,
                        .icon = KitIconName::booking,
                        .width = 720};
    const auto build = [&](const Answer<Done>& answer) -> KitPanelWindow::Content {
        auto* form = new ReservationForm(tables, reservation, [answer] { answer({}); });
        auto* footer = new InspectorFooter({.cancelKey = u"reservation-editor-cancel"_s,
                                            .saveLabel = u"Хадгалах"_s,
                                            .saveKey = u"reservation-save"_s});
        footer->whenCancelled([answer] { answer.dismiss(); });
        footer->whenSaved([form] { form->save(); });
        return {.body = form, .footer = footer};
    };
    co_await showInspector<Done>(from, std::move(inspector), build);
}

}  // namespace zeq

/*
 * Lets a time of day be tapped or typed. The two number fields hold the only state of TimePanel: a
 * tapped cell writes its value into a field, and refresh() reads both fields back to set the
 * heading, the marked cells and the errors. It then calls changed_, by which pickTime() gives the
 * footer a save handler only while the fields make a valid time.
 */
#include "app/tables/ui/reservation_time.h"

#include "app/core/literals.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/fields/number_field.h"
#include "app/kit/forms/inspector.h"
#include "app/kit/marks/label.h"
#include "app/tables/ui/picker_controls.h"

namespace zeq {

namespace {

QString twoDigits(int number) {
    return u"%1"_s.arg(number, 2, 10, QChar(u'0'));
}

// Empty text and text that isn't a number give none, as does a number out of range: with 23 as the
// largest, "23" passes and "24" doesn't.
std::optional<int> numberIn(const KitTextField* field, int largest) {
    bool isNumber = false;
    const int number = field->text().toInt(&isNumber);
    return isNumber && number >= 0 && number <= largest ? std::optional(number) : std::nullopt;
}

}  // namespace

QString HourMinute::text() const {
    return twoDigits(hour) + u':' + twoDigits(minute);
}

TimePanel::TimePanel(HourMinute initial, QWidget* parent)
    : QWidget(parent),
      hour_(input(u"reservation-hour-input"_s, u"Цаг"_s, initial.hour)),
      minute_(input(u"reservation-minute-input"_s, u"Минут (0–59)"_s, initial.minute)),
      head_(new PickerHeader(KitIconName::clock)) {
    const auto cell = [this](const QString& key, const QString& label, KitTextField* field, int value) {
        auto* made = new PickerChoiceCell(key + QString::number(value), label);
        // The handler calls refresh() itself after filling the field, so the heading and the cells
        // follow a tap as they follow typing.
        made->whenPressed([this, field, value] {
            field->setText(twoDigits(value));
            refresh();
        });
        return made;
    };
    auto* all = column(this);
    all->gap(10).add(head_).add(settingsCaption(u"Цаг"_s));
    // Three lines of eight hours: 0 to 7, 8 to 15, 16 to 23. They are added in order, so an hour
    // is also its index in hours_.
    for (int first = 0; first < 24; first += 8) {
        auto* line = row();
        line->gap(6);
        for (int hour = first; hour < first + 8; ++hour) {
            hours_.push_back(cell(u"reservation-hour-"_s, twoDigits(hour), hour_, hour));
            line->add(hours_.back(), 1);
        }
        all->add(line);
    }
    auto* quarters = row();
    quarters->gap(6);
    for (int minute = 0; minute < 60; minute += 15) {
        minutes_.push_back(cell(u"reservation-minute-"_s, u':' + twoDigits(minute), minute_, minute));
        quarters->add(minutes_.back(), 1);
    }
    all->add(settingsCaption(u"Минут"_s)).add(quarters);
    all->add(&row()->gap(12).add(hour_, 1, Qt::AlignTop).add(minute_, 1, Qt::AlignTop));
    refresh();
}

KitTextField* TimePanel::input(const QString& key, const QString& label, int value) {
    auto* field = new NumberField(key, {.label = label}, {.mostDigits = 2, .keepsZeros = true});
    // The text is set before the signal is connected. This runs while the members are being
    // initialised, when refresh() would find neither the heading nor the cells.
    field->setText(twoDigits(value));
    connect(field, &KitTextField::textEdited, this, [this] { refresh(); });
    return field;
}

std::optional<HourMinute> TimePanel::time() const {
    const auto hour = numberIn(hour_, 23), minute = numberIn(minute_, 59);
    return hour && minute ? std::optional(HourMinute{*hour, *minute}) : std::nullopt;
}

void TimePanel::refresh() {
    const auto now = time();
    head_->setTexts(now ? now->text() : u"——:——"_s, u"24 цагийн хэлбэр"_s);
    for (int hour = 0; hour < int(hours_.size()); ++hour)
        hours_[size_t(hour)]->setSelected(now && now->hour == hour);
    // The cells stand for 0, 15, 30 and 45. Minute 30 marks the one at index 2; a typed 20 is
    // valid but marks none.
    for (int quarter = 0; quarter < int(minutes_.size()); ++quarter)
        minutes_[size_t(quarter)]->setSelected(now && now->minute == 15 * quarter);
    hour_->setError(numberIn(hour_, 23) ? QString() : u"0–23 хооронд цаг оруулна уу."_s);
    minute_->setError(numberIn(minute_, 59) ? QString() : u"0–59 хооронд минут оруулна уу."_s);
    // Comes last, so the listener finds the panel up to date. During construction nobody listens
    // yet.
    if (changed_) changed_();
}

Task<std::optional<HourMinute>> pickTime(const QWidget* from, HourMinute initial) {
    Inspector inspector{.key = u"reservation-time-picker"_s,
                        .title = u"Цаг сонгох"_s,
                        .subtitle = u"24 цагийн хэлбэрээр сонгох эсвэл гараар оруулна."_s,
                        .icon = KitIconName::clock,
                        .width = 680};
    const auto build = [&](const Answer<HourMinute>& answer) -> KitPanelWindow::Content {
        auto* panel = new TimePanel(initial);
        auto* footer = new InspectorFooter({.cancelKey = u"reservation-time-cancel"_s,
                                            .saveLabel = u"Сонгох"_s,
                                            .saveKey = u"reservation-time-apply"_s});
        footer->whenCancelled([answer] { answer.dismiss(); });
        const auto follow = [answer, panel, footer] {
            const auto time = panel->time();
            // The time is captured by value, so the button answers with what was valid at the last
            // change.
            footer->whenSaved(time ? Work([answer, time] { answer(*time); }) : Work());
        };
        panel->whenChanged(follow);
        // Called once by hand, because the panel's first refresh ran before whenChanged() was set.
        follow();
        return {.body = panel, .footer = footer};
    };
    co_return co_await showInspector<HourMinute>(from, std::move(inspector), build);
}

}  // namespace zeq

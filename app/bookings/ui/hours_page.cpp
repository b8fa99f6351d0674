/*
 * Edits the opening hours of the week. Each day keeps its edits apart from the stored hours, and
 * refresh() shows the two merged, together with what the staff member may change. Saving starts
 * from the hours as they are stored at that moment, replaces only the edited days and checks them
 * before anything is sent. The edits are dropped only after the hours were accepted.
 */
#include "app/bookings/ui/hours_page.h"

#include "app/admin/branch.h"
#include "app/core/day_text.h"
#include "app/core/literals.h"
#include "app/core/usual_texts.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/fields/kit_text_field.h"
#include "app/kit/forms/settings_form.h"
#include "app/kit/layout/box.h"
#include "app/kit/marks/label.h"
#include "app/kit/overlays/notices.h"
#include "app/server/staff_access.h"

namespace zeq {

namespace {

/// What a day that was closed begins with.
constexpr int usualOpening = 9 * 60, usualClosing = 18 * 60;

}  // namespace

HoursPage::HoursPage(BookingsModule& bookings, const Host& host, QWidget* parent)
    : QWidget(parent),
      bookings_(bookings),
      host_(host),
      allClosed_(noteText(u"Цаг тохируулаагүй тул захиалга авахгүй."_s, u"hours-all-closed"_s)),
      refresh_(this, [this] { refresh(); }) {
    std::vector<QWidget*> weekdays, weekend;
    // Weekdays count from 0 for Monday, so 5 and 6 go to the weekend card. The order matters:
    // makeDay() appends to days_, and the weekday is later the index there.
    for (int weekday = 0; weekday < 7; ++weekday)
        (weekday < 5 ? weekdays : weekend).push_back(makeDay(weekday));
    weekend.push_back(allClosed_);
    form_ =
        new SettingsForm({settingsCard(u"Ажлын өдөр"_s, weekdays), settingsCard(u"Амралтын өдөр"_s, weekend)},
                         {u"hours-save"_s, [this] { save(); }});
    column(this)->add(form_, 1);
    // The stored hours, the branch and the signed-in staff member all shape the page, so each of
    // them is watched.
    refresh_.watch(bookings.hours());
    refresh_.watch(host.answer(CurrentBranchQuery{}));
    refresh_.watch(host.answer(SignedInStaffQuery{}));
    refresh();
}

QWidget* HoursPage::makeDay(int weekday) {
    const QString number = QString::number(weekday);
    // The member pointer tells which of the two times a field edits, so one lambda serves both.
    const auto field = [&](const QString& key, const QString& label, QString DayForm::*time) {
        auto* made = new KitTextField(key + number, {.label = label, .hint = u"09:00"_s});
        made->setMaxLength(5);
        made->replaceOnArrival(true);
        connect(made, &KitTextField::textEdited, this,
                [this, weekday, time](const QString& text) { edit(weekday, time, text); });
        return made;
    };
    // 1 January 2024 was a Monday, so adding the weekday gives the right name: 0 is Monday, 6 is
    // Sunday. The date has no other use.
    auto* open = settingSwitch(u"hours-open-"_s + number, weekdayText(QDate(2024, 1, 1).addDays(weekday)), {},
                               [this, weekday](bool on) { edit(weekday, &DayForm::isOpen, on); });
    days_.push_back({open, field(u"hours-opens-"_s, u"Нээх"_s, &DayForm::opens),
                     field(u"hours-closes-"_s, u"Хаах"_s, &DayForm::closes),
                     RecordEdits<DayForm>([this, weekday] { return stored(weekday); })});
    const DayRow& day = days_.back();
    return holder(&column()->gap(6).add(day.open).add(
        &row()->gap(8).add(day.opens, 1, Qt::AlignTop).add(day.closes, 1, Qt::AlignTop)));
}

// A closed day has no times to show, so it gets 09:00 and 18:00 (540 and 1080 minutes). Switching
// it on then starts with a full span.
HoursPage::DayForm HoursPage::stored(int weekday) const {
    const DayHours& day = bookings_.hours()->days[size_t(weekday)];
    return {day.isOpen(), formatClockMinutes(day.isOpen() ? *day.opens : usualOpening),
            formatClockMinutes(day.isOpen() ? *day.closes : usualClosing)};
}

// The type comes from the member pointer alone. The value is kept out of the deduction, so it may
// be anything that converts to it.
template <class Value>
void HoursPage::edit(int weekday, Value DayForm::*member, std::type_identity_t<Value> value) {
    days_[size_t(weekday)].edits.set(member, std::move(value));
    // The errors come from the last attempt to save, so any edit takes them away on all days; the
    // next save sets them anew.
    for (const DayRow& day : days_) {
        day.opens->setError({});
        day.closes->setError({});
    }
    refresh_.ask();
}

void HoursPage::refresh() {
    const auto& branch = host_.answer(CurrentBranchQuery{})->record;
    const auto refusal = permissionRefusal(host_, Permission::locationsWrite);
    for (const auto& [open, opens, closes, edits] : days_) {
        const DayForm day = edits.value();
        opens->setText(day.opens);
        closes->setText(day.closes);
        open->setOn(day.isOpen);
        open->setEnabled(!refusal);
        RowContent content = open->content();
        content.subtitle = day.isOpen ? u"Ажиллана"_s : u"Амарна"_s;
        open->setContent(std::move(content));
        // They keep their place: the next switches would move away from the hand.
        opens->setEnabled(!refusal && day.isOpen);
        closes->setEnabled(!refusal && day.isOpen);
    }
    // This goes by the stored hours, so switching a day on does not hide the note before it is
    // saved.
    setShown(allClosed_, bookings_.hours()->isClosed());
    form_->setCaption((branch ? branch->name + u" · "_s : QString()) + u"Энэ цагт л цаг захиална."_s);
    // Saving needs a known branch and at least one edited day. The text of a refusal goes along to
    // the form.
    const bool isChanged = std::ranges::any_of(days_, [](const DayRow& day) { return !day.edits.isEmpty(); });
    form_->setSavable(branch && isChanged, refusal.value_or(QString()));
}

void HoursPage::save() {
    // The other days may have changed meanwhile.
    WeeklyHours hours = *bookings_.hours();
    KitTextField* wrong = nullptr;
    for (size_t i = 0; i < days_.size(); ++i) {
        if (days_[i].edits.isEmpty()) continue;
        const DayForm day = days_[i].edits.value();
        // Empty hours mean closed, so a day that was switched off is done here, and its typed
        // times are not checked.
        hours.days[i] = {};
        if (!day.isOpen) continue;
        hours.days[i] = {parseClockMinutes(day.opens), parseClockMinutes(day.closes)};
        // Both times must be readable and also make a valid span.
        if (hours.days[i].opens && hours.days[i].closes && isValidOpeningSpan(hours.days[i])) continue;
        // An unreadable opening time is marked first. If it can be read, the closing time is
        // marked, also when both can be read and only the span is wrong.
        KitTextField* field = hours.days[i].opens ? days_[i].closes : days_[i].opens;
        // A time that can be read is just called wrong; one that cannot also gets an example of
        // how to write it.
        field->setError(parseClockMinutes(field->text()) ? u"Цаг буруу"_s : u"Цаг буруу: 19:00 гэж бичнэ"_s);
        // Every wrong day is marked, but the focus goes to the first one in the week.
        if (!wrong) wrong = field;
    }
    if (wrong) {
        wrong->input()->setFocus();
        wrong->input()->selectAll();
        return showNotice(this, u"Цаг буруу"_s, {.isError = true, .key = u"hours-notice"_s});
    }
    // After a refusal the edits stay, so nothing has to be typed again.
    if (const auto refusal = bookings_.saveHours(hours))
        return showNotice(this, refusal->text, {.isError = true, .key = u"hours-notice"_s});
    for (DayRow& day : days_)
        day.edits.clear();
    refresh_.ask();
    showNotice(this, savedText, {.key = u"hours-saved"_s});
}

}  // namespace zeq

#include "app/bookings/ui/hours_page.h"

#include <QEvent>
#include <QLineEdit>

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

class HourField : public KitTextField {
  public:
    HourField(const QString& key, const QString& label)
        : KitTextField(key, {.label = label, .hint = u"09:00"_s}) {
        setMaxLength(5);
        replaceOnArrival();
    }

  protected:
    // A refused hour fills the field, which has the focus already: it, too, is typed over.
    bool eventFilter(QObject* object, QEvent* event) override {
        if (object == input() && event->type() == QEvent::MouseButtonRelease && !error().isEmpty())
            QMetaObject::invokeMethod(input(), &QLineEdit::selectAll, Qt::QueuedConnection);
        return KitTextField::eventFilter(object, event);
    }
};

}  // namespace

HoursPage::HoursPage(BookingsModule& bookings, const Host& host, QWidget* parent)
    : QWidget(parent),
      bookings_(bookings),
      host_(host),
      allClosed_(noteText(u"Цаг тохируулаагүй тул захиалга авахгүй."_s, u"hours-all-closed"_s)),
      refresh_(this, [this] { refresh(); }) {
    std::vector<QWidget*> weekdays, weekend;
    for (int weekday = 0; weekday < 7; ++weekday)
        (weekday < 5 ? weekdays : weekend).push_back(makeDay(weekday));
    weekend.push_back(allClosed_);
    form_ =
        new SettingsForm({settingsCard(u"Ажлын өдөр"_s, weekdays), settingsCard(u"Амралтын өдөр"_s, weekend)},
                         {u"hours-save"_s, [this] { save(); }});
    column(this)->add(form_, 1);
    refresh_.watch(bookings.hours());
    refresh_.watch(host.answer(CurrentBranchQuery{}));
    refresh_.watch(host.answer(SignedInStaffQuery{}));
    refresh();
}

QWidget* HoursPage::makeDay(int weekday) {
    DayRow& day = days_[size_t(weekday)];
    const QString number = QString::number(weekday);
    const auto field = [&](const QString& key, const QString& label) {
        auto* made = new HourField(key + number, label);
        connect(made, &KitTextField::textEdited, this, [this, weekday, made] {
            typed_.insert(made);
            edited(weekday);
        });
        return made;
    };
    day.opens = field(u"hours-opens-"_s, u"Нээх"_s);
    day.closes = field(u"hours-closes-"_s, u"Хаах"_s);
    day.open = settingSwitch(u"hours-open-"_s + number, weekdayText(QDate(2024, 1, 1).addDays(weekday)), {},
                             [this, weekday](bool on) {
                                 isOpen_[size_t(weekday)] = on;
                                 edited(weekday);
                             });
    return holder(&column()->gap(6).add(day.open).add(
        &row()->gap(8).add(day.opens, 1, Qt::AlignTop).add(day.closes, 1, Qt::AlignTop)));
}

void HoursPage::edited(int weekday) {
    edited_.set(size_t(weekday));
    for (const DayRow& day : days_) {
        day.opens->setError({});
        day.closes->setError({});
    }
    refresh_.ask();
}

void HoursPage::showStored() {
    for (size_t i = 0; i < days_.size(); ++i) {
        const DayHours& stored = bookings_.hours()->days[i];
        if (!edited_[i]) isOpen_[i] = stored.isOpen();
        const auto show = [&](KitTextField* field, int minutes) {
            if (!typed_.contains(field)) field->setText(formatClockMinutes(minutes));
        };
        show(days_[i].opens, stored.isOpen() ? *stored.opens : usualOpening);
        show(days_[i].closes, stored.isOpen() ? *stored.closes : usualClosing);
    }
}

void HoursPage::refresh() {
    showStored();
    const auto& branch = host_.answer(CurrentBranchQuery{})->record;
    const auto refusal = permissionRefusal(host_, Permission::locationsWrite);
    for (size_t i = 0; i < days_.size(); ++i) {
        const auto& [open, opens, closes] = days_[i];
        open->setOn(isOpen_[i]);
        open->setEnabled(!refusal);
        RowContent content = open->content();
        content.subtitle = isOpen_[i] ? u"Ажиллана"_s : u"Амарна"_s;
        open->setContent(std::move(content));
        // They keep their place: the next switches would move away from the hand.
        opens->setEnabled(!refusal && isOpen_[i]);
        closes->setEnabled(!refusal && isOpen_[i]);
    }
    setShown(allClosed_, bookings_.hours()->isClosed());
    form_->setCaption((branch ? branch->name + u" · "_s : QString()) + u"Энэ цагт л цаг захиална."_s);
    form_->setSavable(branch && edited_.any(), refusal.value_or(QString()));
}

void HoursPage::save() {
    // The other days may have changed meanwhile.
    WeeklyHours hours = *bookings_.hours();
    KitTextField* wrong = nullptr;
    for (size_t i = 0; i < days_.size(); ++i) {
        if (!edited_[i]) continue;
        hours.days[i] = {};
        if (!isOpen_[i]) continue;
        hours.days[i] = {parseClockMinutes(days_[i].opens->text()),
                         parseClockMinutes(days_[i].closes->text())};
        if (hours.days[i].opens && hours.days[i].closes && isValidOpeningSpan(hours.days[i])) continue;
        KitTextField* field = hours.days[i].opens ? days_[i].closes : days_[i].opens;
        field->setError(parseClockMinutes(field->text()) ? u"Цаг буруу"_s : u"Цаг буруу: 19:00 гэж бичнэ"_s);
        if (!wrong) wrong = field;
    }
    if (wrong) {
        wrong->input()->setFocus();
        wrong->input()->selectAll();
        return showNotice(this, u"Цаг буруу"_s, {.isError = true, .key = u"hours-notice"_s});
    }
    if (const auto refusal = bookings_.saveHours(hours))
        return showNotice(this, refusal->text, {.isError = true, .key = u"hours-notice"_s});
    edited_.reset();
    typed_.clear();
    refresh_.ask();
    showNotice(this, savedText, {.key = u"hours-saved"_s});
}

}  // namespace zeq

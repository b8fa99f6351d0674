/*
 * Lets one day be picked, by a shortcut or in a calendar, and returns it when the footer's button
 * is pressed. DayPanel sends the first day, the shortcuts and the calendar through choose(), so
 * the heading, the shown month and the marked day agree. Dismissing the page gives no day.
 */
#include "app/tables/ui/reservation_day.h"

#include "app/core/day_text.h"
#include "app/core/literals.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/forms/inspector.h"
#include "app/kit/pickers/month_calendar.h"
#include "app/tables/ui/picker_controls.h"

namespace zeq {

namespace {

class DayPanel : public QWidget {
  public:
    DayPanel(QDate initial, DayBounds bounds)
        : head_(new PickerHeader(KitIconName::calendar)), calendar_(new KitCalendar) {
        calendar_->setToday(today());
        calendar_->setBounds(bounds);
        calendar_->whenChosen([this](QDate day) { choose(day); });
        // Turning the page only shows another month; the chosen day stays as it was.
        calendar_->whenMonthChanged([this](QDate month) { calendar_->setShownMonth(month); });
        auto* quick = row();
        quick->gap(8);
        const auto add = [&](const QString& key, const QString& label, QDate day) {
            // A shortcut outside the bounds is left out, not blocked: with bounds that end today
            // there is no button for tomorrow.
            if (!bounds.allow(day)) return;
            auto* button = new KitButton(key, label, KitButtonTone::secondary);
            button->whenPressed([this, day] { choose(day); });
            quick->add(button, 1);
        };
        add(u"reservation-date-today"_s, u"Өнөөдөр"_s, today());
        add(u"reservation-date-tomorrow"_s, u"Маргааш"_s, today().addDays(1));
        column(this)->gap(10).add(head_).add(quick).add(calendar_).stretch();
        // Needs the heading and the calendar to exist, and gives day_ its first value, so day()
        // has an answer before anything is pressed.
        choose(initial);
    }
    QDate day() const { return day_; }

  private:
    void choose(QDate day) {
        day_ = day;
        head_->setTexts(u"%1-р сарын %2 · %3"_s.arg(day.month()).arg(day.day()).arg(weekdayText(day)),
                        formatSlashDate(day));
        calendar_->setShownMonth(firstOfMonth(day));
        calendar_->setChosen(day);
    }

    QDate day_;
    PickerHeader* head_;
    KitCalendar* calendar_;
};

}  // namespace

Task<std::optional<QDate>> pickReservationDay(const QWidget* from, QDate initial, DayBounds bounds) {
    Inspector inspector{.key = u"reservation-date-picker"_s,
                        .title = u"Өдөр сонгох"_s,
                        .subtitle = u"Өдрөө сонгоод «Сонгох» товчийг дарна."_s,
                        .icon = KitIconName::calendar,
                        .width = 680};
    const auto build = [&](const Answer<QDate>& answer) -> KitPanelWindow::Content {
        auto* panel = new DayPanel(initial, bounds);
        auto* footer = new InspectorFooter({.cancelKey = u"reservation-date-cancel"_s,
                                            .saveLabel = u"Сонгох"_s,
                                            .saveKey = u"reservation-date-apply"_s});
        footer->whenCancelled([answer] { answer.dismiss(); });
        // The day is read when the button is pressed, not when the footer is made.
        footer->whenSaved([answer, panel] { answer(panel->day()); });
        return {.body = panel, .footer = footer};
    };
    co_return co_await showInspector<QDate>(from, std::move(inspector), build);
}

}  // namespace zeq

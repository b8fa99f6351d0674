/*
 * Shows one month of days under a title with two turn buttons. What shows is held in one
 * MonthDays: the setters change it and call refresh(), which rewrites the title, binds both
 * buttons to their target months again and hands the whole state to the grid. The buttons and the
 * grid's keys both end in turnTo(). Once setShownMonth() has been called, a turn is only reported,
 * and the month stays until the owner sets it.
 */
#include "app/kit/pickers/month_calendar.h"

#include "app/core/clock.h"
#include "app/core/literals.h"
#include "app/kit/layout/box.h"

namespace zeq {

KitIconButton* monthButton(int step, KitIconButtonStyle style, double side) {
    const bool back = step < 0;
    auto* button = iconOnlyButton(back ? u"calendar-previous"_s : u"calendar-next"_s,
                                  back ? KitIconName::chevronLeft : KitIconName::chevronRight,
                                  back ? u"Өмнөх сар"_s : u"Дараагийн сар"_s, style, side);
    button->setRound(true);
    return button;
}

void followMonth(KitIconButton* button, int step, QDate shown, const DayBounds& bounds,
                 std::function<void(QDate)> turn) {
    // Going through the first of the month makes the target a first day too: 15 March 2024 with
    // step -1 gives 1 February 2024.
    const QDate target = firstOfMonth(shown).addMonths(step);
    if (!bounds.allowTurn(target, step)) return button->whenPressed({});
    button->whenPressed([turn = std::move(turn), target] { turn(target); });
}

KitCalendar::KitCalendar(bool compact, const QString& key, QWidget* parent)
    : QWidget(parent),
      title_(new Label({}, {.size = compact ? 14 : 16, .weight = TextWeight::bold, .tabular = true},
                       {.fit = TextFit::shrink})),
      previous_(monthButton(-1, KitIconButtonStyle::plain, compact ? 32 : 40)),
      next_(monthButton(1, KitIconButtonStyle::plain, compact ? 32 : 40)),
      grid_(new MonthGrid(compact ? MonthLook::compact : MonthLook::plain)) {
    setObjectName(key);
    title_->setObjectName(u"calendar-month"_s);
    for (KitIconButton* button : {previous_, next_})
        button->setIconColour([](const AppTheme& theme) { return theme.surface.ink; });
    auto* head = row();
    head->add(title_, 1, Qt::AlignVCenter).add(previous_).add(next_);
    auto* all = column(this);
    all->add(head).space(compact ? 2 : 8).add(new WeekdayRow(compact)).space(compact ? 0 : 2).add(grid_);
    grid_->whenLeft([this](QDate day) { turnTo(firstOfMonth(day)); });
    // The month must be set before the first refresh(), as the title, the button targets and the
    // grid's weeks are all derived from it.
    days_.today = today();
    days_.month = firstOfMonth(days_.today);
    refresh();
}

void KitCalendar::showEvent(QShowEvent*) {
    wasShown_ = true;
}

void KitCalendar::setToday(QDate today) {
    days_.today = today;
    // After the first show, or with a choice set, a new today moves only its mark, so the month
    // doesn't turn under the reader.
    if (!wasShown_ && !isLed_ && !days_.chosen) days_.month = firstOfMonth(today);
    refresh();
}

void KitCalendar::setChosen(std::optional<DateRange> chosen) {
    days_.chosen = chosen;
    if (!wasShown_ && !isLed_) days_.month = firstOfMonth(chosen ? chosen->start : days_.today);
    refresh();
}

void KitCalendar::setBounds(DayBounds bounds) {
    days_.bounds = bounds;
    refresh();
}

void KitCalendar::setMarked(std::set<QDate> days) {
    days_.marked = std::move(days);
    refresh();
}

void KitCalendar::setShownMonth(QDate month) {
    isLed_ = true;
    days_.month = firstOfMonth(month);
    refresh();
}

void KitCalendar::turnTo(QDate month) {
    if (!isLed_) {
        days_.month = month;
        refresh();
    }
    // A copy is called, so the callback may replace turned_ while it runs.
    if (const auto call = turned_) call(month);
}

void KitCalendar::refresh() {
    title_->setText(days_.month.toString(u"yyyy оны M-р сар"_s));
    const auto turn = [this](QDate month) { turnTo(month); };
    followMonth(previous_, -1, days_.month, days_.bounds, turn);
    followMonth(next_, 1, days_.month, days_.bounds, turn);
    grid_->setDays(days_);
}

}  // namespace zeq

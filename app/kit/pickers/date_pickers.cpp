/*
 * Shows the calendar panel in a dialog and waits for its answer. Both public functions fill a
 * CalendarChoice and pass it to showCalendar(), which ties the panel's calls to one answer: a pick
 * gives a range, while cancelling, Escape or a typed digit dismisses it. A single day travels as a
 * range whose start is read back.
 */
#include "app/kit/pickers/date_pickers.h"

#include "app/kit/overlays/app_dialog.h"
#include "app/kit/pickers/calendar_panel.h"

namespace zeq {

static Task<std::optional<DateRange>> showCalendar(const QWidget* from, CalendarChoice choice,
                                                   DatePrompt prompt) {
    // Escape must answer, and the answer is known only when the panel is made.
    const auto leave = std::make_shared<std::function<void()>>();
    // It moves choice away, so it serves for a single call.
    const auto build = [&](const Answer<DateRange>& answer) -> QWidget* {
        *leave = [answer] { answer.dismiss(); };
        CalendarPanel::Calls calls{.picked = [answer](DateRange range) { answer(range); },
                                   .cancelled = *leave};
        if (prompt.typed)
            calls.typed = [answer, typed = prompt.typed](const QString& digit) {
                // The digit goes out first: the dismissal ends the wait, and whoever waited then
                // reads what was typed.
                typed(digit);
                answer.dismiss();
            };
        return new CalendarPanel(std::move(choice), prompt.today, std::move(calls));
    };
    OverlayOptions options{.shape = OverlayShape::box,
                           .name = prompt.title,
                           .width = CalendarPanel::widthIn(lookOf(from)),
                           .dismissible = false};
    options.escape = [leave] { (*leave)(); };
    co_return co_await showAppDialog<DateRange>(from, build, std::move(options));
}

Task<std::optional<QDate>> pickDate(const QWidget* from, QDate initial, DatePrompt prompt) {
    // The bounds are copied here, before the prompt is moved on.
    CalendarChoice choice{.bounds = prompt.bounds, .start = initial, .end = initial};
    const auto range = co_await showCalendar(from, std::move(choice), std::move(prompt));
    co_return range ? std::optional(range->start) : std::nullopt;
}

Task<std::optional<DateRange>> showDateRangePicker(const QWidget* from, DateRange initial,
                                                   DatePrompt prompt) {
    CalendarChoice choice{
        .isRange = true, .bounds = prompt.bounds, .start = initial.start, .end = initial.end};
    co_return co_await showCalendar(from, std::move(choice), std::move(prompt));
}

}  // namespace zeq

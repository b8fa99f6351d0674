#pragma once

#include <functional>

#include "app/core/clock.h"
#include "app/core/date_range.h"
#include "app/core/task.h"

class QWidget;

namespace zeq {

struct DatePrompt {
    /// For screen readers: the calendar shows its month.
    QString title;
    DayBounds bounds = {};
    QDate today = zeq::today();
    /// For who asks by a field: takes the digit of somebody who types the day all the same, and the calendar
    /// closes.
    std::function<void(const QString&)> typed = {};
};

/// Asks for a day. Closing the calendar means nothing; a tap outside doesn't close it.
Task<std::optional<QDate>> pickDate(const QWidget* from, QDate initial, DatePrompt prompt);
Task<std::optional<DateRange>> showDateRangePicker(const QWidget* from, DateRange initial, DatePrompt prompt);

}  // namespace zeq

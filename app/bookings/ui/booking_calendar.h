#pragma once

#include "app/bookings/ui/grid_head.h"

class QScrollArea;

namespace zeq {

/// The day with a column for each person and room, or the week with one for each day.
class BookingCalendar : public QWidget {
    Q_OBJECT
  public:
    struct Actions {
        std::function<void(const Appointment&)> open;
        /// The resource is empty in the week.
        std::function<void(const QString& resourceId, QDate day, std::optional<Instant> start)> book;
        std::function<void(QDate)> showDay;
    };
    explicit BookingCalendar(Actions actions, QWidget* parent = nullptr);

    void showDay(QDate day, Instant now, const DayHours& hours, const std::vector<BookingResource>& columns,
                 const std::vector<Appointment>& appointments);
    /// `colours`: mark whose appointment it is.
    void showWeek(QDate day, Instant now, const WeeklyHours& hours,
                  const std::vector<BookingResource>& resources, const std::vector<Appointment>& appointments,
                  bool colours);
    TimeGrid* grid() const { return grid_; }

  private:
    void setContent(GridContent content, const QString& key);
    void scrollToStart(const GridContent& content);

    Actions actions_;
    TimeGrid* grid_;
    GridHead* head_;
    QScrollArea* scroll_;
    std::vector<QDate> days_;
    /// Of the day's columns; empty in the week.
    QStringList resources_;
    /// What the scroll position was chosen for.
    QString scrolledFor_;
};

/// "#7361E6"; the usual accent for what isn't such a text.
QColor parseHexColor(const QString& text);

}  // namespace zeq

#pragma once

#include "app/kit/buttons/icon_button.h"
#include "app/kit/marks/label.h"
#include "app/kit/pickers/month_grid.h"

namespace zeq {

/// One month with its title and the buttons to the months beside it. It keeps no choice: a press reports the
/// day, and whoever holds the calendar sets the new choice.
class KitCalendar : public QWidget {
    Q_OBJECT
  public:
    explicit KitCalendar(bool compact = false, const QString& key = {}, QWidget* parent = nullptr);

    void setToday(QDate today);
    /// The month follows the first choice only.
    void setChosen(std::optional<DateRange> chosen);
    void setChosen(QDate day) { setChosen(DateRange{day, day}); }
    void setBounds(DayBounds bounds);
    void setMarked(std::set<QDate> days);
    /// From now on the owner says which month shows, and turns it when it is told.
    void setShownMonth(QDate month);
    void whenChosen(std::function<void(QDate)> call) { grid_->whenChosen(std::move(call)); }
    /// Called with the first day of the month that a person turned to.
    void whenMonthChanged(std::function<void(QDate)> call) { turned_ = std::move(call); }

  protected:
    void showEvent(QShowEvent* event) override;

  private:
    void turnTo(QDate month);
    void refresh();

    MonthDays days_;
    bool wasShown_ = false;
    bool isLed_ = false;
    Label* title_;
    KitIconButton* previous_;
    KitIconButton* next_;
    MonthGrid* grid_;
    std::function<void(QDate)> turned_;
};

/// "calendar-previous" and "calendar-next", with their tips.
KitIconButton* monthButton(int step, KitIconButtonStyle style, double side);
/// Disabled at the bounds.
void followMonth(KitIconButton* button, int step, QDate shown, const DayBounds& bounds,
                 std::function<void(QDate)> turn);

}  // namespace zeq

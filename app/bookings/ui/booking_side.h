#pragma once

#include "app/bookings/board_facts.h"
#include "app/kit/layout/keyed_rows.h"

namespace zeq {

class KitButton;
class KitCalendar;
class Label;
class RowTile;
class Surface;

/// Beside the calendar: a new booking, the month, who has come and waits, and the day in figures.
class BookingSide : public QWidget {
    Q_OBJECT
  public:
    struct Actions {
        std::function<void()> book;
        std::function<void(QDate)> choose;
        std::function<void(QDate month)> turn;
        std::function<void(const QString& appointmentId)> open;
    };
    explicit BookingSide(Actions actions, QWidget* parent = nullptr);

    void showMonth(QDate month, QDate chosen, QDate today, std::set<QDate> booked);
    void showQueue(const std::vector<QueueEntry>& queue);
    /// Empty: somebody can be booked.
    void setRefusal(const QString& refusal);
    void showSummary(const DaySummary& summary, bool isToday);
    /// For tall windows: the new booking, and who waits.
    void setBrief(bool brief);

  private:
    Label* addFigure(Box* lines, const QString& key, Label*& label, const QString& text);

    Actions actions_;
    KitButton* book_;
    KitCalendar* calendar_;
    Surface* month_;
    Surface* waiting_;
    Surface* figures_;
    Label* queueTitle_;
    Label* queueEmpty_;
    Box* queueRows_;
    KeyedRows<RowTile> queue_;
    Label* hoursLabel_;
    Label* hours_;
    Label* noShows_;
    Label* deposits_;
    bool isBrief_ = false;
};

}  // namespace zeq

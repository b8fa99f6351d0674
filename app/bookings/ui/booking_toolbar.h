#pragma once

#include "app/bookings/board_facts.h"
#include "app/kit/input/action.h"

namespace zeq {

class KitButton;
class KitDropdownField;
class KitSegmentedChoice;

/// Above the calendar: the day, the way to look at it, and whose appointments show.
class BookingToolbar : public QWidget {
    Q_OBJECT
  public:
    struct Actions {
        /// Days or weeks, by the view.
        std::function<void(int steps)> step;
        std::function<void(QDate)> choose;
        std::function<void(BookingView)> view;
        /// Empty: all.
        std::function<void(const QString& id)> resource;
        std::function<void(const QString& id)> service;
    };
    explicit BookingToolbar(Actions actions, QWidget* parent = nullptr);

    void showChoice(const BoardChoice& choice, const BoardFacts& facts);

  private:
    Task<> pickDay();
    void showDay();

    Actions actions_;
    BoardChoice choice_{.day = today()};
    KitButton* date_;
    KitSegmentedChoice* view_;
    KitDropdownField* resource_;
    KitDropdownField* service_;
    /// In the order of the menus; the first is empty.
    QStringList resourceIds_;
    QStringList serviceIds_;
};

}  // namespace zeq

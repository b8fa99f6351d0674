#pragma once

#include <QWidget>
#include <array>
#include <bitset>
#include <set>

#include "app/bookings/bookings_module.h"

namespace zeq {

class KitTextField;
class Label;
class RowTile;
class SettingsForm;

/// When the branch takes appointments, day by day.
class HoursPage : public QWidget {
    Q_OBJECT
  public:
    HoursPage(BookingsModule& bookings, const Host& host, QWidget* parent = nullptr);

  private:
    struct DayRow {
        RowTile* open = nullptr;
        KitTextField* opens = nullptr;
        KitTextField* closes = nullptr;
    };

    QWidget* makeDay(int weekday);
    void edited(int weekday);
    void showStored();
    void refresh();
    void save();

    BookingsModule& bookings_;
    const Host& host_;
    std::array<DayRow, 7> days_;
    /// Days and times that somebody is changing; the others follow what is stored.
    std::bitset<7> edited_;
    std::set<const KitTextField*> typed_;
    std::array<bool, 7> isOpen_{};
    Label* allClosed_;
    SettingsForm* form_;
    Refresh refresh_;
};

}  // namespace zeq

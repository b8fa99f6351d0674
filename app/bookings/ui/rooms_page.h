#pragma once

#include <QWidget>

#include "app/bookings/bookings_module.h"

namespace zeq {

class RecordListPage;

/// The rooms that take appointments. People are made bookable where staff are edited.
class RoomsPage : public QWidget {
    Q_OBJECT
  public:
    RoomsPage(BookingsModule& bookings, const Host& host, QWidget* parent = nullptr);

  private:
    void refresh();

    BookingsModule& bookings_;
    const Host& host_;
    RecordListPage* list_;
    Refresh refresh_;
};

}  // namespace zeq

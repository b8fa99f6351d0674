#pragma once

#include "app/core/observable.h"
#include "app/kit/tables/record_list_page.h"
#include "app/tables/tables_module.h"

namespace zeq {

/// The reservations from today on.
class ReservationsList : public QWidget {
    Q_OBJECT
  public:
    explicit ReservationsList(TablesModule& tables, QWidget* parent = nullptr);

  private:
    void refresh();

    TablesModule& tables_;
    RecordListPage* page_;
    Refresh refresh_;
};

/// Tells whoever works at the screen which guests were promised a table that the server had given away.
void tellRefusedReservations(TablesModule& tables, QWidget* screen);

}  // namespace zeq

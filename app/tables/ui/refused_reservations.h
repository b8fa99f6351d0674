#pragma once

#include "app/tables/tables_module.h"

namespace zeq {

/// Tells whoever works at the till which guests were promised a table that the server had given away. It
/// lives as long as the screen.
class RefusedReservationNotices : public QObject {
    Q_OBJECT
  public:
    RefusedReservationNotices(TablesModule& tables, QWidget* screen);

  private:
    void tell();

    TablesModule& tables_;
    QWidget* screen_;
    QStringList told_;
    Refresh refresh_;
};

}  // namespace zeq

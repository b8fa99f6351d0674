#pragma once

#include "app/inventory/ui/stock_desk.h"
#include "app/kit/tables/record_list_page.h"

namespace zeq {

/// The suppliers' goods that the shop sells for them.
class ConsignmentsPage : public QWidget {
    Q_OBJECT
  public:
    explicit ConsignmentsPage(const StockDesk& desk, QWidget* parent = nullptr);

  private:
    RecordList makeList();

    StockDesk desk_;
    RecordListPage* list_;
    Refresh refresh_;
};

}  // namespace zeq

#pragma once

#include "app/inventory/ui/stock_desk.h"
#include "app/kit/tables/record_list_page.h"

namespace zeq {

/// What the shop has ordered from its suppliers.
class PurchaseOrdersPage : public QWidget {
    Q_OBJECT
  public:
    explicit PurchaseOrdersPage(const StockDesk& desk, QWidget* parent = nullptr);

  private:
    RecordList makeList();

    StockDesk desk_;
    RecordListPage* list_;
    Refresh refresh_;
};

}  // namespace zeq

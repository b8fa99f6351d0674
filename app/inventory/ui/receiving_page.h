#pragma once

#include "app/inventory/ui/stock_desk.h"
#include "app/kit/tables/record_list_page.h"

namespace zeq {

/// Goods that came in, newest first, and the way to book more.
class ReceivingPage : public QWidget {
    Q_OBJECT
  public:
    explicit ReceivingPage(const StockDesk& desk, QWidget* parent = nullptr);

  private:
    RecordList makeList();

    StockDesk desk_;
    RecordListPage* list_;
    Refresh rows_;
    Refresh rights_;
};

}  // namespace zeq

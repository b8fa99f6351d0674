#pragma once

#include "app/inventory/ui/stock_desk.h"
#include "app/kit/tables/record_list_page.h"

namespace zeq {

/// Goods on their way between storages, newest first.
class TransfersPage : public QWidget {
    Q_OBJECT
  public:
    explicit TransfersPage(const StockDesk& desk, QWidget* parent = nullptr);

  private:
    RecordList makeList();
    std::vector<ListColumn> columns() const;

    StockDesk desk_;
    RecordListPage* list_;
    Refresh rows_;
    Refresh rights_;
};

}  // namespace zeq

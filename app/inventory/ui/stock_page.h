#pragma once

#include "app/inventory/ui/stock_details.h"
#include "app/kit/tables/record_list_page.h"

namespace zeq {

/// What is on the shelf: each product in each storage that has it.
class StockPage : public QWidget {
    Q_OBJECT
  public:
    explicit StockPage(const StockDesk& desk, QWidget* parent = nullptr);

  private:
    RecordList makeList();
    std::vector<ListColumn> columns() const;

    StockDesk desk_;
    RecordListPage* list_;
    PanelPrimaryAction* receive_;
    Refresh rows_;
    Refresh rights_;
};

}  // namespace zeq

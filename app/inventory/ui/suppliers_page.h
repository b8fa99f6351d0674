#pragma once

#include "app/inventory/ui/stock_desk.h"
#include "app/kit/tables/record_list_page.h"

namespace zeq {

class KitSideList;

/// The businesses that goods are bought from.
class SuppliersPage : public QWidget {
    Q_OBJECT
  public:
    explicit SuppliersPage(const StockDesk& desk, QWidget* parent = nullptr);

  private:
    RecordList makeList();

    StockDesk desk_;
    RecordListPage* list_;
    Refresh refresh_;
};

/// What the supplier brings, by name.
KitSideList* suppliedProducts(const StockDesk& desk, const QString& supplierId, const QString& key);

}  // namespace zeq

#pragma once

#include "app/core/read_list.h"
#include "app/inventory/ui/stock_desk.h"
#include "app/kit/tables/record_list_page.h"

namespace zeq {

class KitSideList;

/// What lies below zero there.
KitSideList* shortGoods(const StockDesk& desk, const std::vector<StockLevel>& levels,
                        const QString& storageId);

/// The places that hold stock, of all branches, with what lies there.
class StoragesPage : public QWidget {
    Q_OBJECT
  public:
    explicit StoragesPage(const StockDesk& desk, QWidget* parent = nullptr);

  private:
    RecordList makeList();
    void refresh();
    std::vector<QWidget*> details(const Storage& storage, int goods) const;
    /// Of a new storage: this till's. Empty: none has come yet.
    QString branchId() const;

    StockDesk desk_;
    RecordListPage* list_;
    Refresh refresh_;
    Refresh stock_;
    ReadList<std::vector<StockLevel>> levels_;
};

}  // namespace zeq

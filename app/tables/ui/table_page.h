#pragma once

#include "app/checkout/ui/pay_flow.h"
#include "app/tables/tables_module.h"

namespace zeq {

class BillScreen;
class SellFloor;
class TableOrderScreen;

/// Selling at tables: the floor while no table is open, else the table's order or its bill.
class TablePage : public QWidget {
    Q_OBJECT
  public:
    TablePage(TablesModule& tables, Host& host, QWidget* parent = nullptr);

  private:
    void refresh();
    void tellLost();
    void show(QWidget* content);

    TablesModule& tables_;
    Host& host_;
    // The payment goes on while the paid table's order gives way to the floor.
    PayFlow payFlow_;
    Action pay_;
    SellFloor* floor_;
    TableOrderScreen* order_ = nullptr;
    BillScreen* bill_ = nullptr;
    Refresh refresh_;
};

}  // namespace zeq

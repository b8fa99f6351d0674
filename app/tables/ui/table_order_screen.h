#pragma once

#include "app/tables/ui/table_ticket.h"

namespace zeq {

class DishCategoryList;
class DishMenu;
class MenuAndOrder;

/// Where a waiter takes the current table's order: the menu and the order.
class TableOrderScreen : public QWidget {
    Q_OBJECT
  public:
    TableOrderScreen(TablesModule& tables, Host& host, std::function<void()> pay, QWidget* parent = nullptr);

    /// Back to the menu's search.
    void refocus();

  private:
    void take(const Product& product, int count);

    Host& host_;
    DishCategoryList* categories_;
    DishMenu* menu_;
    TableTicket* ticket_;
    MenuAndOrder* all_;
    QString tableId_;
    Action taking_;
};

}  // namespace zeq

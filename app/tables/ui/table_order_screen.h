#pragma once

#include "app/tables/ui/table_ticket.h"

namespace zeq {

class DishCategoryList;
class DishMenu;

/// Where a waiter takes the current table's order: the menu beside the order.
class TableOrderScreen : public QWidget {
    Q_OBJECT
  public:
    TableOrderScreen(TablesModule& tables, Host& host, std::function<void()> pay, QWidget* parent = nullptr);

    /// Back to the menu's search.
    void refocus();

  protected:
    void resizeEvent(QResizeEvent* event) override;

  private:
    void take(const Product& product);
    void arrange();

    Host& host_;
    DishCategoryList* categories_;
    DishMenu* menu_;
    TableTicket* ticket_;
    QWidget* dishes_;
    Box* all_;
    Action taking_;
};

}  // namespace zeq

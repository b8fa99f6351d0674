#pragma once

#include "app/checkout/ui/pay_flow.h"
#include "app/kitchen/order_numbers.h"
#include "app/sale/ui/cart_panel.h"

namespace zeq {

class DishCategoryList;
class DishMenu;
class KitButton;
class MenuAndOrder;

/// Order at the counter, pay first, be called by number: categories, their dishes, and the order.
class CounterScreen : public QWidget {
    Q_OBJECT
  public:
    CounterScreen(Host& host, CartDialogs dialogs, QWidget* parent = nullptr);
    ~CounterScreen() override;

  protected:
    void showEvent(QShowEvent* event) override;

  private:
    CartWork cartWork(CartDialogs dialogs);
    QWidget* makeOrder(CartPanel* cart);
    QWidget* makeSum(CartDialogs dialogs);
    QString payText() const;
    void refocus();

    Task<> pay();
    Task<> hold();
    Task<> resume();
    Task<> finish(LocalReceipt receipt);
    Task<LocalReceipt> number(LocalReceipt receipt);

    Host& host_;
    PayFlow payFlow_;
    /// A paid order is getting its number.
    Observable<bool> numbering_;
    Derived<QString> payText_;
    KitButton* numbers_;
    DishCategoryList* categories_;
    DishMenu* menu_;
    /// What happens to a paid order; everybody knows after the first one.
    QWidget* afterwards_ = nullptr;
    MenuAndOrder* all_;
    Action keys_;
    Action taking_;
};

/// The counter, or the board of numbers in its place.
class CounterPage : public QWidget {
    Q_OBJECT
  public:
    CounterPage(Host& host, const CartDialogs& dialogs, QWidget* parent = nullptr);
};

}  // namespace zeq

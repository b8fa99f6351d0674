#pragma once

#include "app/checkout/ui/pay_flow.h"
#include "app/kitchen/order_numbers.h"
#include "app/sale/ui/cart_panel.h"

namespace zeq {

class DishCategoryList;
class DishMenu;
class KitButton;
class TicketHead;

/// Order at the counter, pay first, be called by number: categories, their dishes, and the order.
class CounterScreen : public QWidget {
    Q_OBJECT
  public:
    CounterScreen(Host& host, CartDialogs dialogs, QWidget* parent = nullptr);
    ~CounterScreen() override;

  protected:
    void resizeEvent(QResizeEvent* event) override;
    void showEvent(QShowEvent* event) override;
    bool event(QEvent* event) override;

  private:
    CartWork cartWork(CartDialogs dialogs);
    QWidget* afterwards();
    QString payText() const;
    void refocus();
    void arrange();
    void arrangeWide(double width);
    void arrangeTall();

    Task<> pay();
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
    TicketHead* head_;
    QWidget* order_;
    /// Parts of the order that give way to its sum where there is little room.
    QWidget* notes_ = nullptr;
    QWidget* afterwards_ = nullptr;
    /// On tall windows the order stands behind its total, with what the kitchen hasn't got.
    QWidget* total_;
    KitButton* back_;
    bool showsOrder_ = false;
    Action keys_;
    Action taking_;
    Refresh refresh_;
};

/// The counter, or the board of numbers in its place.
class CounterPage : public QWidget {
    Q_OBJECT
  public:
    CounterPage(Host& host, const CartDialogs& dialogs, QWidget* parent = nullptr);
};

}  // namespace zeq

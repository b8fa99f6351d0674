#pragma once

#include <array>

#include "app/checkout/ui/pay_flow.h"
#include "app/core/device_settings.h"
#include "app/sale/ui/cart_panel.h"
#include "app/sale/ui/item_entry.h"

namespace zeq {

class ItemBrowser;
class SellSearch;

/// The till's register: codes at the top, goods to tap, and the order beside or below them. Whatever happens,
/// the next code goes into its field.
class RegisterScreen : public QWidget {
    Q_OBJECT
  public:
    RegisterScreen(Host& host, CartDialogs dialogs, QWidget* parent = nullptr);

  protected:
    void resizeEvent(QResizeEvent* event) override;
    void showEvent(QShowEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    bool event(QEvent* event) override;

  private:
    /// A part of the order on its card, made when it first shows.
    struct Cart {
        QWidget* frame = nullptr;
        CartPanel* panel = nullptr;
    };
    Cart& cart(CartPart part);
    /// The one that shows the order's actions.
    CartPanel* shownCart();
    CartWork cartWork();
    void bindKeys();
    void refocus();

    bool hidesItems() const;
    /// Beside hidden items the order stands in two parts.
    bool splitsOrder() const;
    void toggleItems();
    void arrange();
    void arrangeTall(QRect all, int top);
    void arrangeWide(QRect all, int top);
    void place(CartPart part, QRect box);

    Task<> pay();
    Task<> afterSale(LocalReceipt sale);
    Task<> hold();
    Task<> resume();
    void openNewItem();

    Host& host_;
    DeviceSettings& settings_;
    CartDialogs dialogs_;
    PayFlow payFlow_;
    SellSearch* search_;
    ItemBrowser* browser_;
    ItemEntry entry_;
    std::array<Cart, 4> carts_;
    Action keys_;
    Refresh refresh_;
};

}  // namespace zeq

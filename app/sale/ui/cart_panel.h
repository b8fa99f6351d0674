#pragma once

#include "app/kit/input/action.h"
#include "app/kit/look/kit_icon_name.h"
#include "app/members/member.h"
#include "app/sale/sale.h"

namespace zeq {

/// What a panel shows of the current order. Where the order has much room it stands in two places.
enum class CartPart {
    all,
    hero,   // what there is to pay, and the button for it
    lines,  // member, lines and what changes their sum
    side,   // the chosen line's number pad and what can be done
};

/// Dialogs of other features that an order may need. What is absent isn't offered.
struct CartDialogs {
    /// Why the kitchen has to take something back; none: it keeps it.
    std::function<Task<std::optional<QString>>(const QWidget* from, QString title)> pickVoidReason = {};
    /// Asks about lines that the kitchen hasn't got. False: stay at the table.
    std::function<Task<bool>(const QWidget* from)> confirmUnsentLines = {};
    std::function<Task<>(const QWidget* from)> moveTable = {};
    /// Takes money for the member's debt. True: it is booked.
    std::function<Task<bool>(const QWidget* from, MemberProfile member)> takeRepayment = {};
    /// Shows what a kitchen didn't print for this table.
    std::function<QWidget*(const QString& tableId)> kitchenProblems = {};
    /// Earlier receipts, for the customer who comes back.
    std::function<Task<>(const QWidget* from)> showReceipts = {};
};

/// What the screen around the order does.
struct CartWork {
    Work pay;
    /// Without these two, orders can't be put aside here.
    Work hold = {};
    Work showHeld = {};
    /// After the order was thrown away: what was typed for it goes, too.
    std::function<void()> cleared = {};
    /// What a tap on the part `hero` does.
    Work open = {};
    /// Back to the screen's field, after whatever took the focus.
    std::function<void()> refocus = {};
    /// What the button that pays says. Null: "Төлөх".
    const Observable<QString>* payText = nullptr;
    /// What else is to be said of a line; empty: nothing.
    std::function<QString(const Product&)> lineStatus = {};
    /// And once of all its lines, beside the sum.
    std::function<QString(const SaleOrder&)> orderStatus = {};
    /// Makes what else the chosen line offers.
    std::function<QWidget*(const QString& productId)> belowLine = {};
    /// Makes what stands between the lines and the totals of a whole order.
    std::function<QWidget*()> belowLines = {};
    /// How the first line comes into the order.
    QString emptyHint = QStringLiteral("Бараа уншуулна уу");
    /// What nobody would guess, below it.
    QString emptyTip = {};
    KitIconName emptyIcon = KitIconName::scan;
    CartDialogs dialogs = {};
};

class Box;
class CartActions;
class CartView;

/// The order that is being sold, for any screen that sells: its member, its lines, its totals and everything
/// that can be done about them. Several panels may show parts of the one order.
class CartPanel : public QWidget {
    Q_OBJECT
  public:
    CartPanel(CartPart part, Host& host, CartWork work, QWidget* parent = nullptr);
    ~CartPanel() override;

    /// As the button does: it asks first. For F8.
    void clear();
    /// For F7.
    void showReceipts();
    /// For F9.
    void sendToKitchen();

  protected:
    void showEvent(QShowEvent* event) override;

  private:
    std::vector<CartView*> makeViews();
    /// Anew when somebody chooses the other layout.
    void build();
    void removeViews();
    void refresh();

    const CartPart part_;
    Host& host_;
    std::unique_ptr<CartActions> actions_;
    std::vector<CartView*> views_;
    QWidget* belowLines_ = nullptr;
    Box* all_;
    Refresh refresh_;
};

}  // namespace zeq

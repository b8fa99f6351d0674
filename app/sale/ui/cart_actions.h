#pragma once

#include "app/sale/ui/cart_facts.h"
#include "app/sale/ui/cart_panel.h"

namespace zeq {

/// What a cashier does to the order from its panel: each asks what it has to, changes the order and gives the
/// focus back.
class CartActions {
  public:
    /// `refresh`: for what changed beside the order.
    CartActions(QWidget* panel, Host& host, CartWork work, std::function<void()> refresh);

    const CartWork& work() const { return work_; }
    CartFacts facts() const;
    /// For what isn't a button of its own. Nothing happens while another one runs.
    void run(const Work& work) { action_.run(work); }

    Task<> enterDiscount();
    void removeDiscount();
    Task<> clearOrder();
    Task<> pickMember();
    void removeMember();
    Task<> takeRepayment();
    Task<> showReceipts();

    // Lines are named by their products.
    void select(const QString& productId);
    /// Also when it is chosen already.
    void choose(const QString& productId);
    void step(const QString& productId, int steps);
    /// One piece fewer; what the kitchen has is taken back there first.
    Task<> less(QString productId);
    Task<> enterQuantity(QString productId);
    /// For who presses away from the line: the window says whose quantity it is.
    Task<> enterNamedQuantity(QString productId);
    /// A quantity that grows key by key, whatever else runs. Asks first when it is a great many.
    void type(const QString& productId, const QString& text);
    /// Why the line can't have it; empty: it can.
    QString quantityProblem(const QString& productId, const QString& text) const;
    Task<> editNote(QString productId);
    Task<> removeLine(QString productId);

    Task<> sendToKitchen();
    Task<> leaveTable();
    Task<> moveTable();

  private:
    SaleOrderController& order() const { return host_.answer(CurrentOrderState{}); }
    void refocus() const;
    Task<> askQuantity(QString productId, bool isNamed);
    Task<> typeQuantity(QString productId, QString text);
    void setQuantity(const QString& productId, const QString& text);
    void keepStamps(const OrderLine& before, const QStringList& codes);
    /// `left`: what stays in the order.
    Task<> takeBack(OrderLine line, Thousandths left, QString station);

    QWidget* panel_;
    Host& host_;
    CartWork work_;
    std::function<void()> refresh_;
    Action action_;
    Action typing_;
    /// A number is taken key by key; whoever takes it back means none of its beginnings.
    struct {
        QString productId;
        Thousandths before, now;
    } typed_;
    /// The stamps of so many bottles, which the first digit of a larger number took away.
    struct {
        QString productId;
        QStringList codes;
        Thousandths quantity;
        Instant at;
    } stamped_;
};

/// Whether taking one piece away takes it from what the kitchen has.
bool lessTakesBack(const CartFacts& facts, const OrderLine& line);

/// Lets a cashier type the discount of the whole order, as far as the branch gives one.
Task<> enterOrderDiscount(const QWidget* from, SaleOrderController& order, BasisPoints most);

/// Follows a question whether to throw the order away; empty: nothing was given for it.
QString moneyToGiveBackText(const Host& host, const SaleOrder& order);
/// For an order whose last line has gone: what somebody has given for it goes back.
void tellMoneyToGiveBack(const QWidget* from, const Host& host, const SaleOrder& order);

/// Lets somebody type how much of a product is wanted, in place of `present`; none: it stays.
Task<std::optional<Thousandths>> askForQuantity(const QWidget* from, Product product, Thousandths present);

/// Asks for a line's note; none: it stays.
Task<std::optional<QString>> askForNote(const QWidget* from, QString note);

}  // namespace zeq

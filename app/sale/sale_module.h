#pragma once

#include "app/sale/sale.h"
#include "app/sale/scale_weight.h"

namespace zeq {

/// Keeps the order being sold, which survives the program, and the held ones; gives the scale's weights to
/// the lines that wait for them. Answers as the module "orders".
class SaleModule {
  public:
    SaleModule(Database& database, const Host& host);

    TillModule module();
    /// Takes up what was being sold when the program ended.
    void start();

  private:
    void keepCurrent();
    /// A waiter's till begins with its tables, a counter's with its numbers.
    void rememberMode();
    std::optional<Product> takeNextCode();
    void followScale();
    /// An order that somebody else left stands under those put aside, with his name.
    void changeSeller();
    void leaveCounter();
    /// False: there is no such order.
    bool takeUp(const QString& number);
    /// Gives the held order's number.
    QString putAside(const QString& heldBy);
    Task<QString> hold(HoldOrderCommand);
    Task<bool> resume(ResumeHeldOrderCommand command);
    Task<> drop(DropHeldOrderCommand command);
    void noteMoneyByPhone(const NoteMoneyByPhoneChange& came);
    SaleOrder visitMoney(const QString& appointmentId) const;
    void keepVisitMoney(const SaleOrder& visit);
    Tugriks givenForUnsold(PaymentKind kind) const;
    const ProductList& products() const;

    Database& database_;
    const Host& host_;
    SaleOrderController order_;
    /// As the database has it.
    SaleOrder kept_;
    Watch keeper_;
    /// Tries again what couldn't be saved.
    Alarm again_;
    /// Whose order it is.
    QString seller_;
    Watch sellers_;
    ScaleWeight weight_;
    /// While goods that are sold by weight are in the order: the scale's port is open as long.
    std::optional<Watch> scale_;
    Watch weigher_;
    Observable<QStringList> nextCodes_;
    Watch codesKeeper_;
    Live<std::vector<ParkedOrder>> held_;
    Observable<std::optional<SaleMode>> chosenMode_;
    Watch modeKeeper_;
};

}  // namespace zeq

#pragma once

#include "app/checkout/checkout.h"
#include "app/checkout/sale_return.h"
#include "app/kitchen/kitchen.h"
#include "app/kitchen/order_number_rules.h"

namespace zeq {

/// Gives the counter's paid orders their numbers and follows them until they are handed over.
class OrderNumbersModule {
  public:
    OrderNumbersModule(Database& database, const Host& host);

    TillModule module();
    /// Goes on with what the end of the program cut short.
    void start();

    const Live<LocalCounterNumberingRow>& numbering() const { return numbering_; }
    /// False: the prefix isn't one letter, or the start isn't from 1 to 9999.
    bool saveNumbering(const QString& prefix, qint64 startNumber);

  private:
    static constexpr milliseconds longestWait = std::chrono::seconds(5);

    NextOrderNumber readNext() const;
    /// This one or the next with which nobody from before midnight is called.
    qint64 notCalled(qint64 number, const QString& prefix) const;
    NumberShare shareOf(const QString& prefix) const;
    /// This one or the next that no other till gives while they hear nothing of each other.
    qint64 ownNumber(qint64 number, const QString& prefix) const;
    QStringList readReadyLabels() const;
    void move(const SetOrderNumberStateChange& change);
    /// Once for each sale, whoever asks first: the screen that sold it, or the news that it is kept.
    const Pending<LocalReceipt>& numbered(const LocalReceipt& receipt);
    Task<> hearOf(SaleKeptEvent sale);
    Task<> hearOfReturn(GoodsReturnedEvent returned);
    Task<LocalReceipt> answerOf(LocalReceipt receipt);
    Task<> finishNumbering(LocalReceipt receipt, Pending<LocalReceipt> answer);
    /// `wasCutShort`: by the end of the program; the number may be open.
    Task<LocalReceipt> number(LocalReceipt receipt, bool wasCutShort = false);
    /// Gives the number that it became.
    Task<qint64> openFree(OrderNumberRequest request);
    /// Of the asked one it says when and under which id it was opened.
    Task<bool> isTaken(OrderNumberRequest& request);

    Database& database_;
    const Host& host_;
    Live<LocalCounterNumberingRow> numbering_;
    /// All of the current branch.
    Live<std::vector<OrderNumber>> today_;
    Live<std::vector<OrderNumber>> active_;
    Live<QStringList> readyLabels_;
    Live<NextOrderNumber> next_;
    Observable<CounterMemory> screen_;
    /// How long the next customer waits for the server's word on the number.
    milliseconds patience_ = longestWait;
    /// The server said nothing of the last number.
    bool isDeaf_ = false;
    QString lastSaleId_;
    Pending<LocalReceipt> lastNumbered_;
    Flows flows_;
};

}  // namespace zeq

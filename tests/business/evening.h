#pragma once

#include <QRandomGenerator>

#include "app/checkout/checkout.h"
#include "app/checkout/local_receipt.h"
#include "tests/business/played_business.h"
#include "tests/business/trade.h"

namespace zeq {

/// An evening in the café: waiters and cashiers at three tills, the last of them off line half of the time.
/// Who works there keeps a book of his own on what was ordered, cooked and lent, which must agree with the
/// tills' and the server's in the end.
class Evening {
  public:
    explicit Evening(quint32 seed, Instant opening = startOfDay(QDate(2026, 5, 1)) + 17h, int tills = 3);
    virtual ~Evening() = default;

    /// Everybody signs in, and opens the day.
    void open();
    void pass(std::chrono::minutes time);
    /// The last guests pay, and every line holds again.
    void end();
    void check();
    /// How often what was done.
    const std::map<QString, int>& tally() const { return tally_; }

  protected:
    using Amounts = std::map<QString, qint64>;
    static constexpr Tugriks openingCash{50'000};

    /// What somebody does at a till now and then, the more often the greater its weight.
    template <class Self>
    void addDuty(int weight, void (Self::*work)(PlayedTill&)) {
        duties_.push_back(
            {weight, [self = static_cast<Self*>(this), work](PlayedTill& till) { (self->*work)(till); }});
    }
    /// Before each of them.
    virtual void followLines();
    /// Asks for the money, and keeps the sale.
    virtual SaleOutcome settle(PlayedTill& till, bool onCredit) { return till.sell(onCredit); }
    virtual void noteSale(PlayedTill&, const LocalReceipt&) { ++sales_; }
    virtual void noteRepaid(PlayedTill&, Tugriks) {}
    virtual void noteStock(const QString& /*storage*/, const QString& /*product*/, Thousandths /*change*/) {}

    int upTo(int highest) { return random_.bounded(highest + 1); }
    bool inHundred(int chance) { return random_.bounded(100) < chance; }
    QString anyOf(const QStringList& list) { return list[random_.bounded(int(list.size()))]; }
    static QString table(int number);

    virtual void signIn(PlayedTill& till);
    void order(PlayedTill& till, const QStringList& menu);
    /// How much of it the till's present order has.
    static Thousandths orderedOf(PlayedTill& till, const QString& productId);
    void sendToKitchen(PlayedTill& till);
    void pay(PlayedTill& till, int creditChance = 0);
    void printAgain(PlayedTill& till);
    void note(PlayedTill& till, const QString& what, const QString& details = {});

    QRandomGenerator random_;
    PlayedBusiness business_;
    Trade trade_{business_.book()};
    QStringList dishes_, goods_, members_;
    /// In thousandths, by product: what guests got, and have to pay for.
    Amounts ordered_;
    /// Whether the stations' tickets come out. Else the waiters tell the cook.
    bool hasKitchenPaper_ = true;
    /// Between two duties, in seconds.
    int longestPause_ = 25;
    Instant serverIsIllUntil_;

  private:
    struct Duty {
        int weight;
        std::function<void(PlayedTill&)> work;
    };

    PlayedTill& anyTill() { return *business_.tills()[size_t(upTo(int(business_.tills().size()) - 1))]; }

    // What somebody does at a till, in one go.
    void serve(PlayedTill& till);
    void payTable(PlayedTill& till);
    void moveTable(PlayedTill& till);
    void mergeTables(PlayedTill& till);
    void moveLine(PlayedTill& till);
    void takeBack(PlayedTill& till);
    void sellGoods(PlayedTill& till);
    void sellAtCounter(PlayedTill& till);
    void repay(PlayedTill& till);
    void reserve(PlayedTill& till);
    void seat(PlayedTill& till);
    void adjustStock(PlayedTill& till);
    void losePower(PlayedTill& till);

    /// The owner goes through what the server refused.
    void decide(PlayedTill& till);
    void openCredit(const QString& memberId);
    static bool sellsBy(PlayedTill& till, SaleMode mode);
    bool hasToGoWithout(PlayedTill& till);
    std::optional<QString> ownTable(PlayedTill& till);
    void letGuestsGo(PlayedTill& till);
    void checkGoods();
    void checkFloor(PlayedTill& till);
    void checkStock(PlayedTill& till);
    void checkDebts(PlayedTill& till);

    std::vector<Duty> duties_;
    std::map<QString, int> tally_;
    int sales_ = 0;
};

}  // namespace zeq

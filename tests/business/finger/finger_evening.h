#pragma once

#include <QRandomGenerator>

#include "tests/business/finger/waiter.h"
#include "tests/business/house_rules.h"

namespace zeq {

/// An evening of parties in a restaurant that two waiters live by finger: one at the counter's window, one at
/// a tablet's. They book tables as a host does. A cook keeps the tickets, and runs out of paper; in the end
/// every dish was cooked as it was asked for, and paid once.
class FingerEvening {
  public:
    FingerEvening(quint32 seed, const HouseRules& rules);

    void live(int parties);
    void check();

  private:
    struct Party {
        Finger* waiter;
        QString tableId;
    };
    /// By product, or by product and remark.
    using Pieces = std::map<QString, qint64>;
    static const QStringList remarks;
    static QString remarkKey(const QString& productId, const QString& remark) {
        return productId + u' ' + remark;
    }

    void clean(Finger& waiter);
    bool seatNext(Finger& waiter);
    void serve(Party& party);
    void orderDish(Finger& waiter);
    void moveGuests(Party& party);
    /// One of them leaves early, and pays for what he had.
    void payAlone(Party& party);
    void mergeTables(Party& party);
    void compareSums(const Party& party);
    void pay(Finger& waiter);
    void open(const Party& party);
    /// The guests change their mind about a dish that is being cooked.
    void takeBack(Party& party);
    /// The kitchen's printer runs out of paper while a round is sent.
    void serveWithoutPaper(Party& party);
    void sellTakeAway(Finger& waiter);
    void bookTable(Finger& waiter);
    /// Who booked comes.
    void seatBooked(const Party& booked);
    /// Whoever sits there without an order leaves.
    bool leaveEmpty(Party& party);
    /// A dish that some kitchen makes, and its category.
    std::pair<QString, QString> chooseDish(Finger& waiter);
    void payAll(Finger& waiter);
    std::optional<QString> freeTable(Finger& waiter);
    bool has(HouseRule rule) const { return rules_.contains(rule); }
    int upTo(int highest) { return random_.bounded(highest + 1); }

    QRandomGenerator random_;
    HouseRules rules_;
    PlayedBusiness business_;
    std::vector<std::unique_ptr<Finger>> waiters_;
    std::vector<Party> parties_, booked_;
    Pieces ordered_, remarked_;
};

}  // namespace zeq

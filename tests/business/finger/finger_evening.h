#pragma once

#include <QRandomGenerator>

#include "tests/business/finger/finger.h"

namespace zeq {

/// An evening of parties in a restaurant that two waiters live by finger: one at the counter's window, one at
/// a tablet's. A cook keeps the tickets; in the end every dish was cooked as it was asked for, and paid once.
class FingerEvening {
  public:
    explicit FingerEvening(quint32 seed);

    void live(int parties);
    void check();

  private:
    struct Party {
        Finger* waiter;
        QString tableId;
    };
    /// By product, or by product and remark.
    using Pieces = std::map<QString, qint64>;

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
    void backToFloor(Finger& waiter);
    /// On a tablet the order stands behind its sum.
    void showOrder(Finger& waiter);
    std::optional<QString> freeTable(Finger& waiter);
    int upTo(int highest) { return random_.bounded(highest + 1); }

    QRandomGenerator random_;
    PlayedBusiness business_;
    std::vector<std::unique_ptr<Finger>> waiters_;
    std::vector<Party> parties_;
    Pieces ordered_, remarked_;
};

}  // namespace zeq

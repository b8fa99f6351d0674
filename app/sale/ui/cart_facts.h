#pragma once

#include "app/kitchen/kitchen.h"
#include "app/members/member.h"
#include "app/sale/sale.h"
#include "app/tables/tables.h"

namespace zeq {

/// Everything that the order's panel shows, as it stands now. Features that the till lacks count as switched
/// off.
struct CartFacts {
    SaleOrder order;
    SaleTotals totals;
    std::optional<MemberProfile> member;
    Tugriks memberDebt;
    /// How many orders are put aside.
    size_t held = 0;
    /// The one that the order belongs to.
    std::optional<CurrentTable> table;
    /// The most that a cashier may take off; 0: nothing.
    BasisPoints mostDiscount;
    /// Why the signed-in person may not; empty: they may.
    QString mayNotDiscount, mayNotReadReceipts;
    bool isPaying = false;

    bool sendsToKitchen = false;
    bool isSending = false;
    KitchenStations stations;
    /// Why the person can't take back what the kitchen has; empty: they can.
    QString voidRefusal;

    const OrderLine* line(const QString& productId) const;
    /// Null: none.
    const OrderLine* selectedLine() const;
    /// Who makes it; empty: nobody, or the till doesn't send to kitchens.
    QString stationOf(const OrderLine& line) const;
    /// Whether the kitchen has some of it.
    bool isSent(const OrderLine& line) const;
    bool hasUnsentLines() const;
    bool hasSentLines() const;
    /// Why the order can't be cleared; empty: it can.
    QString clearRefusal() const;
};

CartFacts readCartFacts(const Host& host);
/// Has everything that the facts are made of ask for a refresh.
void watchCartFacts(Refresh& refresh, const Host& host);

}  // namespace zeq

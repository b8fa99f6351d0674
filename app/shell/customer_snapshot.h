#pragma once

#include <QStringList>
#include <optional>
#include <vector>

#include "app/core/clock.h"
#include "app/core/item_unit.h"
#include "app/core/values.h"

namespace zeq {

class Host;

enum class CustomerPhase { idle, order, paying, thanks };

struct CustomerLine {
    QString name;
    Thousandths quantity;
    ItemUnit unit = ItemUnit::piece;
    /// Before all discounts.
    Tugriks amount;
    bool operator==(const CustomerLine&) const = default;
};

/// What the customer sees of the sale: names and amounts, and nothing else of the till.
struct CustomerSnapshot {
    CustomerPhase phase = CustomerPhase::idle;
    /// In the order in which they were sold.
    std::vector<CustomerLine> lines;
    Tugriks itemsTotal;
    Tugriks discount;
    /// What comes on top of the prices.
    Tugriks addedTax;
    Tugriks due;
    /// Empty: the sale has no member.
    QString memberName;
    Tugriks paid, remaining, change, pointsValue, credit;
    /// Orders that wait at the counter.
    QStringList readyNumbers;
    bool operator==(const CustomerSnapshot&) const = default;
};

struct CustomerContent {
    CustomerSnapshot snapshot;
    /// The thanks are over then; none: it stays as it is.
    std::optional<Instant> until;
};
CustomerContent customerContent(const Host& host, Instant now);

}  // namespace zeq

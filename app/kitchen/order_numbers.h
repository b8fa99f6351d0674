#pragma once

#include <QStringList>
#include <vector>

#include "app/checkout/local_receipt.h"
#include "app/core/host.h"
#include "app/core/names.h"
#include "app/core/observable.h"
#include "app/database/live.h"

namespace zeq {

enum class OrderNumberState { preparing, ready, handed, cancelled };
template <>
std::span<const Name<OrderNumberState>> namesOf<OrderNumberState>();
bool canMoveOrderNumber(OrderNumberState from, OrderNumberState to);

/// A paid order of the counter, by the number that its customer is called with.
struct OrderNumber {
    QString id;
    QString branchId;
    /// Empty, or the till's letter.
    QString prefix;
    qint64 number = 0;
    /// "2026-12-31"
    QString businessDate;
    /// What was ordered.
    QString summary;
    bool takeAway = false;
    OrderNumberState state = OrderNumberState::preparing;
    Instant createdAt;
    std::optional<Instant> readyAt;
    std::optional<Instant> handedAt;
    std::optional<QString> orderId;
    bool operator==(const OrderNumber&) const = default;

    /// "А47"
    QString label() const { return prefix + QString::number(number); }
    /// Or since when it is prepared, when nobody knows more.
    Instant readySince() const { return readyAt.value_or(createdAt); }
    OrderNumber in(OrderNumberState state, Instant at) const;
};

/// What the next paid order of the counter will most likely be called with.
struct NextOrderNumber {
    QString businessDate;
    QString prefix;
    qint64 number = 0;
    bool operator==(const NextOrderNumber&) const = default;

    QString label() const { return prefix + QString::number(number); }
};

/// Numbers that aren't handed over yet, oldest first: today's, and for a while those of who paid before
/// midnight.
struct ActiveOrderNumbersQuery : HostQuery<const Live<std::vector<OrderNumber>>&> {};
/// The labels of those that are ready, the latest first, for the customer's display. None while the branch
/// has no counter.
struct ReadyNumberLabelsQuery : HostQuery<const Live<QStringList>&> {};
struct NextOrderNumberQuery : HostQuery<const Live<NextOrderNumber>&> {};

/// A move that can't be made changes nothing.
struct SetOrderNumberStateChange : HostChange<> {
    QString id;
    OrderNumberState state;
};

/// What the counter's screen keeps while another one shows.
struct CounterMemory {
    /// The board of numbers stands in its place.
    bool boardShown = false;
    /// Of the order that is being made.
    bool takeAway = false;
    bool operator==(const CounterMemory&) const = default;
};
struct CounterScreenState : HostQuery<Observable<CounterMemory>&> {};

/// Opens the number of a kept sale, with the next free one when another till was faster, and prints the
/// kitchen's tickets. Gives the receipt with the number that it has in the end; one without a number comes
/// back as it is.
struct NumberCounterSaleCommand : HostCommand<LocalReceipt> {
    LocalReceipt receipt;
};

}  // namespace zeq

#pragma once

#include <set>

#include "app/core/host.h"
#include "app/core/observable.h"
#include "app/sale/order.h"

namespace zeq {

enum class KitchenOutcome { sent, noPrinter, failed, cancelPrinted, cancelNotPrinted };

/// What became of one dispatch, as the tables and the counter show it.
struct KitchenDispatchEntry {
    int number = 0;
    /// The table's id, or "counter".
    QString source;
    KitchenOutcome outcome = KitchenOutcome::sent;
    /// The stations.
    QString text;
    bool canRetry = false;
    bool operator==(const KitchenDispatchEntry&) const = default;
};
struct KitchenDispatchState {
    bool busy = false;
    std::vector<KitchenDispatchEntry> entries;
    bool operator==(const KitchenDispatchState&) const = default;
};
struct KitchenDispatchQuery : HostQuery<const Observable<KitchenDispatchState>&> {};

/// Whether the current order can be sent to a kitchen.
struct KitchenSendingQuery : HostQuery<const Observable<bool>&> {};
/// Whether it has lines that the kitchen should have and hasn't.
struct UnsentKitchenLinesQuery : HostQuery<bool> {};
/// False: some station printed nothing.
struct SendTableOrderToKitchenCommand : HostCommand<bool> {};

struct RetryKitchenDispatchCommand : HostCommand<> {
    int number;
};
struct DismissKitchenDispatchCommand : HostCommand<> {
    int number;
};

/// Products that are sold out in the current branch.
struct SoldOutItemsQuery : HostQuery<const Observable<std::set<QString>>&> {};

}  // namespace zeq

#pragma once

#include <QHash>
#include <QSet>
#include <map>

#include "app/core/host.h"
#include "app/core/observable.h"
#include "app/database/live.h"
#include "app/sale/order.h"

namespace zeq {

/// Which station makes what in the current branch.
struct KitchenStations {
    QHash<QString, QString> ofProducts;
    QHash<QString, QString> ofCategories;
    QHash<QString, QString> parents;

    /// The product's own station, else the nearest category's above it; empty: no kitchen makes it.
    QString of(const Product& product) const;
    QString ofCategory(std::optional<QString> categoryId) const;
    bool operator==(const KitchenStations&) const = default;
};
struct KitchenStationsQuery : HostQuery<const Live<KitchenStations>&> {};

enum class KitchenOutcome { sent, noPrinter, noPaper, failed, cancelPrinted, cancelNotPrinted };

/// What became of one dispatch, as the tables and the counter show it.
struct KitchenDispatchEntry {
    int number = 0;
    /// The table's id, or "counter".
    QString source;
    KitchenOutcome outcome = KitchenOutcome::sent;
    /// The stations.
    QString text;
    /// Whose ticket could be printed again: "№А47", or a table's name. Empty: none can.
    QString ticket;
    bool operator==(const KitchenDispatchEntry&) const = default;

    bool canRetry() const { return !ticket.isEmpty(); }
    /// "Бар: принтер алга"
    QString sentence() const;
    bool isProblem() const {
        return outcome != KitchenOutcome::sent && outcome != KitchenOutcome::cancelPrinted;
    }
};
struct KitchenDispatchState {
    /// Lines of a table are on their way: they would go out again.
    bool busy = false;
    /// What failed before is being printed again.
    bool repeats = false;
    std::vector<KitchenDispatchEntry> entries;
    bool operator==(const KitchenDispatchState&) const = default;
};
struct KitchenDispatchQuery : HostQuery<const Observable<KitchenDispatchState>&> {};

/// Whether the current order can be sent to a kitchen.
struct KitchenSendingQuery : HostQuery<const Observable<bool>&> {};
/// Whether it has lines that the kitchen should have and hasn't.
struct UnsentKitchenLinesQuery : HostQuery<bool> {};
/// False: some station printed nothing, or nothing was sent at all.
struct SendTableOrderToKitchenCommand : HostCommand<bool> {};
/// Tickets of a paid order of the counter, one for each station. They are written down before the first one
/// is printed. False: some station printed nothing.
struct SendCounterOrderToKitchenCommand : HostCommand<bool> {
    /// "№ А47"
    QString label;
    /// "Авч явах" or "Энд идэх".
    QString diningNote;
    std::vector<OrderLine> lines;
    /// Changes what has to change with it: a power cut leaves both or neither.
    std::function<void()> together = {};
    /// When an order was paid whose tickets an earlier release may have printed in part; none: nobody did.
    std::optional<Instant> paidEarlier = {};
    /// Why the customer got the money for these lines back: the stations are told not to make them. None:
    /// they make them.
    std::optional<QString> takenBack = {};
};

/// Tickets of one station, in their order. It ends where one isn't printed.
struct RetryKitchenDispatchCommand : HostCommand<> {
    std::vector<int> numbers;
};
struct DismissKitchenDispatchCommand : HostChange<> {
    std::vector<int> numbers;
};

/// Why the signed-in person can't take back what the kitchen has; none: they can.
struct KitchenVoidRefusalQuery : HostQuery<const Observable<std::optional<QString>>&> {};
// Both change the current table's order and tell the stations. Whoever may not is barred, but for an order
// that another till was paid for.
struct VoidSentLineCommand : HostCommand<> {
    QString productId;
    /// How much to take back.
    Thousandths quantity;
    /// Of the batch to take it from first.
    std::optional<Instant> sentAt;
    /// Empty: the product's own.
    QString station;
    QString reason;
    /// What the kitchen was told of these pieces, and not of all; empty: they are the others.
    QString remark = {};
};
struct VoidTableLinesCommand : HostCommand<> {
    /// What is left of each, by product id.
    std::map<QString, Thousandths> newQuantities;
    QString reason;
    /// Guests have had it and paid elsewhere: no station is told.
    bool isServed = false;
};

/// Products that are sold out in the current branch.
struct SoldOutItemsQuery : HostQuery<const Live<QSet<QString>>&> {};
struct SetItemSoldOutChange : HostChange<> {
    QString productId;
    bool soldOut = true;
};

}  // namespace zeq

#pragma once

#include <map>

#include "app/core/host.h"
#include "app/core/observable.h"
#include "app/sale/order.h"

namespace zeq {

/// The table that this till works on: its order is the current one.
struct CurrentTable {
    QString id;
    QString name;
    bool showsBill = false;
    bool operator==(const CurrentTable&) const = default;
};
struct CurrentTableQuery : HostQuery<const Observable<std::optional<CurrentTable>>&> {};

/// Keeps the current order under its table at once. Nothing without a current table.
struct ParkTableOrderChange : HostChange<> {};
/// Puts the current order back under its table and starts an empty one; an empty table is given free.
struct LeaveTableChange : HostChange<> {};
struct ShowTableBillChange : HostChange<> {
    bool shown;
};

/// Guests who sit over what this till has still to be paid.
struct UnpaidTables {
    int count = 0;
    Tugriks due;
    bool operator==(const UnpaidTables&) const = default;
};
struct UnpaidTablesQuery : HostQuery<UnpaidTables> {};

/// Guests may have paid at another till while this one was dead: what has to be asked before they pay here.
struct PaidTwiceDoubt {
    QString question;
    QString message;
    QString confirm;
    /// Another till says so; else nobody here can know.
    bool isTold = false;
};
/// What another till has done with the guests of an order that this one keeps.
struct GuestsElsewhere {
    /// "Касс 1 дээр төлсөн · 19:40"
    QString text;
    /// The order ends without anybody's right.
    bool havePaid = false;
    /// It took dishes along that no kitchen had yet, nor has by now.
    bool mayHaveSent = false;
};
struct GuestsElsewhereQuery : HostQuery<std::optional<GuestsElsewhere>> {
    QString tableId;
};
/// Where another till serves the current table as well: it may have sent to the kitchen what waits here.
struct HearOfTableCommand : HostCommand<> {};
/// Of the current table. It asks the server first, and takes along what its guests ordered elsewhere. None:
/// they owe what they had.
struct DoubtPaidTwiceCommand : HostCommand<std::optional<PaidTwiceDoubt>> {
    /// The money is there: the order stays as it is.
    bool isPaid = false;
};

// What the kitchen's tickets say of a table.
struct TableNameQuery : HostQuery<std::optional<QString>> {
    QString tableId;
};
struct TableStaffNameQuery : HostQuery<std::optional<QString>> {
    QString tableId;
};
struct TableGuestsQuery : HostQuery<std::optional<int>> {
    QString tableId;
};

/// The kitchen got these of the table's order, by product id.
struct MarkKitchenSentChange : HostChange<> {
    QString tableId;
    std::map<QString, KitchenSend> sends;
};

}  // namespace zeq

#pragma once

#include <QDate>
#include <map>

#include "app/database/outbox.h"

namespace zeq {

// What this till tells the server of its tables. Each queues one operation in the caller's transaction.

struct TableClaim {
    QString tableId;
    std::optional<QString> staffId = {};
    std::optional<int> guests = {};
};
void claimTable(Database& database, Instant at, const TableClaim& claim);

enum class ReleaseReason { paid, empty, moved };
void releaseTable(Database& database, Instant at, const QString& tableId, ReleaseReason reason);

struct TableUpdate {
    std::optional<int> guests = {};
    std::optional<bool> billRequested = {};
};
void updateTable(Database& database, Instant at, const QString& tableId, const TableUpdate& update);
void markTableCleaned(Database& database, Instant at, const QString& tableId);
/// None takes a table's waiter away.
void assignTables(Database& database, Instant at, const QString& branchId, QDate day,
                  const std::map<QString, std::optional<QString>>& waiters);

/// The order as `tableOrderLinesJson` writes it. Orders of one till are numbered: the server keeps the
/// latest.
void putTableOrder(Database& database, Instant at, const QString& tableId, const Json& lines, Tugriks total);

// The kitchen's tickets that may have come out for a table, though its lines count as unsent.
void clearTriedTickets(Database& database, const QString& tableId);
void moveTriedTickets(Database& database, const QString& from, const QString& to);

}  // namespace zeq

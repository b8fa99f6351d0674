#pragma once

#include "app/database/rows/kitchen.h"
#include "app/kitchen/order_numbers.h"
#include "app/server/terminal_device.h"

namespace zeq {

inline constexpr qint64 highestOrderNumber = 9999;

/// "Бууз ×8, Сүүтэй цай": at most 200 characters.
QString orderLinesSummary(const std::vector<OrderLine>& lines);

/// The highest of those with this prefix, cancelled ones too; 0: there is none.
qint64 highestNumberOf(const std::vector<OrderNumber>& numbers, const QString& prefix);
/// After the till's last one of that day, and after the highest that is taken. Past the end it begins again.
qint64 nextCounterNumber(const LocalCounterNumberingRow& numbering, const QString& today, qint64 highest,
                         const std::vector<OrderNumber>& numbers = {});
/// The first number from `start` on that none of these has; after the highest one it goes on with 1.
qint64 freeOrderNumber(qint64 start, const std::vector<OrderNumber>& numbers, const QString& prefix);

/// Tills that hear nothing of each other give different numbers: each takes every n-th one.
struct NumberShare {
    /// Among those that number with this letter.
    qint64 place = 0;
    qint64 tills = 1;
    /// Its numbers are above this one.
    qint64 above = 0;
    bool operator==(const NumberShare&) const = default;

    bool has(qint64 number) const { return number % tills == place && number > above; }
};
/// By who has given numbers in the last days. A till that hasn't begins far above the others.
NumberShare numberShareOf(Database& database, const QString& branchId, const QString& prefix,
                          const TerminalDevice& till);
/// The first number from `start` on that is in the share and that none of these has.
qint64 freeNumberIn(const NumberShare& share, qint64 start, const std::vector<OrderNumber>& numbers,
                    const QString& prefix);

/// What a till asks of the server for a paid order.
struct OrderNumberRequest {
    OrderNumber number;
    std::optional<QString> staffId;
};
Json orderNumberToJson(const OrderNumberRequest& request);

/// Those of one day, oldest first, with what this till did and the server hasn't confirmed yet.
std::vector<OrderNumber> readOrderNumbers(Database& database, const QString& branchId,
                                          const QString& businessDate);
/// Queues it and gives the operation's id.
QString openOrderNumber(Database& database, const OrderNumberRequest& request);
void moveOrderNumber(Database& database, const QString& id, OrderNumberState state, Instant at);

LocalCounterNumberingRow readCounterNumbering(Database& database);

}  // namespace zeq

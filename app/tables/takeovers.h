#pragma once

#include "app/core/values.h"
#include "app/tables/table_numbers.h"

namespace zeq {

/// What a till did at a table that another one holds: it takes the money of that till's guests, or they had
/// left and it seated others.
struct Takeover {
    QString id;
    QString tableId;
    /// The opening of the table that it was about.
    QString stateId;
    QString deviceId;
    QString deviceName;
    Instant begunAt;
    /// When the money came, once it has; else as above.
    Instant at;
    /// What the guests owed, as the table's holder had told it.
    Tugriks total;
    /// Nobody paid: the guests had left.
    bool haveLeft = false;
    /// The money has come, or who sat there next has gone, too.
    bool isOver = false;
    /// The server took no word of it: no other till knows.
    bool isUntold = false;
    bool operator==(const Takeover&) const = default;

    bool isPaid() const { return isOver && !haveLeft; }
    /// Its guests owe nothing at the table's holder any more.
    bool isSettled() const { return haveLeft || isOver; }
    /// "Касс 1 дээр төлсөн"; at the till that did it "Энд төлсөн".
    QString text(const QString& thisDeviceId) const;
};

/// Its id.
QString beginTakeover(Database& database, const QString& branchId, const Takeover& takeover);
/// None: the number tells of something else.
std::optional<Takeover> takeoverFrom(const TableNumber& number);

}  // namespace zeq

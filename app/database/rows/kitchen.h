#pragma once

#include <QString>
#include <optional>

#include "app/core/clock.h"
#include "app/core/values.h"

namespace zeq {

/// The station that makes a category's or a product's dishes.
struct MirrorKitchenRouteRow {
    QString id;
    QString branchId;
    std::optional<QString> categoryId;
    std::optional<QString> productId;
    QString station;
    qint64 version = 0;
    Instant serverUpdatedAt;
    qint64 generation = 0;
    bool operator==(const MirrorKitchenRouteRow&) const = default;
};

/// A dish that is sold out in a branch.
struct MirrorItemPauseRow {
    QString id;
    QString branchId;
    QString productId;
    Instant pausedAt;
    std::optional<QString> staffId;
    QString deviceId;
    qint64 generation = 0;
    bool operator==(const MirrorItemPauseRow&) const = default;
};

/// The last kitchen ticket's number of a day.
struct LocalKitchenTicketCounterRow {
    QString day;
    qint64 last = 0;
    bool operator==(const LocalKitchenTicketCounterRow&) const = default;
};

/// Order numbers of this letter call nobody: by them tills tell each other what became of the guests at
/// another till's table. Shops number with capitals.
inline const QString tableNumberLetter = QStringLiteral("ш");

/// A number that is called out when its order is ready.
struct MirrorOrderNumberRow {
    QString id;
    QString branchId;
    qint64 number = 0;
    QString prefix;
    QString businessDate;
    std::optional<QString> orderId;
    QString dine;
    QString state;
    QString summary;
    std::optional<QString> deviceId;
    std::optional<QString> staffId;
    Instant createdAt;
    std::optional<Instant> readyAt;
    std::optional<Instant> handedAt;
    qint64 version = 0;
    qint64 generation = 0;
    bool operator==(const MirrorOrderNumberRow&) const = default;
};

/// How this till gives order numbers. One row, always with id 1.
struct LocalCounterNumberingRow {
    qint64 id = 1;
    QString prefix;
    qint64 startNumber = 1;
    QString businessDate;
    qint64 lastNumber = 0;
    bool operator==(const LocalCounterNumberingRow&) const = default;
};

}  // namespace zeq

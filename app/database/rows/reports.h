#pragma once

#include <QString>

#include "app/core/clock.h"
#include "app/core/values.h"

namespace zeq {

/// What sales, returns and stock movements of one day or month come to, for reports: it says nothing that the
/// records themselves don't, and can be made again from them.
struct LocalSumRow {
    QString registration;
    /// "products"
    QString topic;
    /// 20260301: a day, 20260341: the first ten days of its month, 20260300: all of it, 0: all days.
    qint64 span = 0;
    /// Of the thing that is summed up, such as a product's id.
    QString key;
    /// Tells sums of one key apart, such as a unit.
    QString part;
    // As the last record had them.
    QString name;
    QString code;
    QString groupId;
    qint64 receipts = 0;
    qint64 lines = 0;
    Thousandths quantity;
    /// Before discounts; of taxes, what is taxed.
    Hundredths gross;
    Hundredths discount;
    Hundredths amount;
    Instant firstAt;
    Instant lastAt;
    bool operator==(const LocalSumRow&) const = default;
};

/// What somebody did or was refused on this till, as the activity log tells it.
struct LocalAuditEntryRow {
    QString id;
    QString registration;
    Instant at;
    QString actorKind;
    QString actor;
    QString action;
    QString subject;
    QString outcome;
    /// A list of pairs: label and value.
    QString details;
    bool operator==(const LocalAuditEntryRow&) const = default;
};

}  // namespace zeq

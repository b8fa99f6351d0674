#pragma once

#include <QString>
#include <optional>

#include "app/core/clock.h"
#include "app/core/values.h"

namespace zeq {

/// A sale of this till; the snapshot holds all of it.
struct LocalSaleRow {
    QString id;
    QString number;
    Instant completedAt;
    QString branchId;
    QString storageId;
    Tugriks dueAmount;
    QString snapshot;
    QString registration;
    bool operator==(const LocalSaleRow&) const = default;
};

/// A return of this till.
struct LocalSaleReturnRow {
    QString id;
    QString number;
    QString saleId;
    Instant completedAt;
    Tugriks amount;
    QString snapshot;
    std::optional<QString> serverOrderId;
    QString stage = QStringLiteral("done");
    QString registration;
    bool operator==(const LocalSaleReturnRow&) const = default;
};

/// Money that comes or goes outside the till, until somebody has said what became of it.
struct LocalPaymentRequestRow {
    /// Counted for the whole file, so that no reference comes twice.
    qint64 number = 0;
    QString reference;
    QString methodId;
    QString methodName;
    Tugriks amount;
    QString purpose;
    QString state;
    Instant startedAt;
    std::optional<Instant> checkedAt;
    qint64 checks = 0;
    QString detail;
    QString registration;
    bool operator==(const LocalPaymentRequestRow&) const = default;
};

/// An order put aside.
struct LocalParkedOrderRow {
    QString id;
    QString kind;
    QString slot;
    Instant parkedAt;
    QString snapshot;
    QString registration;
    bool operator==(const LocalParkedOrderRow&) const = default;
};

/// A way to pay.
struct MirrorPaymentMethodRow {
    QString id;
    QString code;
    QString kind;
    QString displayName;
    bool enabled = false;
    qint64 sortOrder = 0;
    qint64 version = 0;
    Instant serverUpdatedAt;
    qint64 generation = 0;
    bool operator==(const MirrorPaymentMethodRow&) const = default;
};

/// Rules of selling: of a branch, or of the whole business without one.
struct MirrorOperationalPolicyRow {
    QString id;
    std::optional<QString> branchId;
    QString stockPolicy;
    BasisPoints maxManualDiscountBasisPoints;
    bool voidNeedsReason = false;
    BasisPoints serviceChargeBasisPoints;
    std::optional<QString> serviceChargeProductId;
    qint64 version = 0;
    Instant serverUpdatedAt;
    qint64 generation = 0;
    bool operator==(const MirrorOperationalPolicyRow&) const = default;
};

/// The id of the rules that a till writes for a branch, until the server has rules of its own for it.
inline QString tillPolicyId(const QString& branchId) {
    return QStringLiteral("till-policy-") + branchId;
}

}  // namespace zeq

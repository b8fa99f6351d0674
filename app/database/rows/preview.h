/*
 * Plain records for purchase orders, bundles, consignments and a points programme with its
 * entries. Unlike the rows that mirror the server, they carry no generation or server time, and
 * ids alone tie them to other records. Steps such as submitting or closing have optional times of
 * their own, empty until set, while the status is separate text that isn't worked out from them.
 */
#pragma once

#include <QString>
#include <optional>

#include "app/core/clock.h"
#include "app/core/values.h"

namespace zeq {

// Records that the business's server keeps none of. Their tables stand in a preview's database alone.

struct PurchaseOrderRow {
    QString id;
    QString reference;
    QString supplierId;
    QString storageId;
    QString note;
    QString cancelReason;
    QString status;
    /// JSON.
    QString lines;
    Instant createdAt;
    /// "2026-12-31".
    std::optional<QString> expectedOn;
    std::optional<Instant> submittedAt;
    std::optional<Instant> cancelledAt;
    bool operator==(const PurchaseOrderRow&) const = default;
};

/// A part of a bundle; the bundle itself stands among the products.
struct BundleComponentRow {
    QString bundleId;
    qint64 position = 0;
    QString productId;
    // Counted in thousandths, so a part can go in by fraction: half a unit is 500.
    Thousandths quantity;
    bool operator==(const BundleComponentRow&) const = default;
};

struct ConsignmentRow {
    QString id;
    QString reference;
    QString supplierId;
    QString storageId;
    QString note;
    QString status;
    /// JSON.
    QString lines;
    Instant startedAt;
    std::optional<Instant> closedAt;
    std::optional<Instant> settledAt;
    bool operator==(const ConsignmentRow&) const = default;
};

struct LoyaltyProgramRow {
    qint64 id = 1;
    QString name;
    bool active = false;
    Tugriks unitAmount;
    qint64 pointsPerUnit = 0;
    qint64 minRedeemPoints = 0;
    Tugriks pointValue;
    /// JSON.
    QString adjustmentReasons;
    qint64 ownerThreshold = 0;
    qint64 version = 1;
    bool operator==(const LoyaltyProgramRow&) const = default;
};

struct PointsEntryRow {
    qint64 number = 0;
    QString memberId;
    qint64 points = 0;
    QString kind;
    QString reason;
    QString source;
    QString reference;
    // The number of the entry that this one reverses; empty, not 0, where it reverses none.
    std::optional<qint64> reversedNumber;
    Instant createdAt;
    QString actorLabel;
    QString note;
    bool operator==(const PointsEntryRow&) const = default;
};

}  // namespace zeq

#pragma once

#include <QDate>

#include "app/core/names.h"
#include "app/inventory/goods_receipt.h"

namespace zeq {

enum class PurchaseOrderStatus { draft, submitted, partiallyReceived, received, cancelled };
template <>
std::span<const Name<PurchaseOrderStatus>> namesOf<PurchaseOrderStatus>();

struct PurchaseOrderLine {
    QString productId;
    Thousandths quantity;
    Thousandths received;
    /// Of one unit.
    Tugriks unitCost;
    bool operator==(const PurchaseOrderLine&) const = default;

    /// None: it has no place in 64 bits.
    std::optional<Tugriks> amount() const { return priceOf(unitCost, quantity); }
    /// Never below 0.
    Thousandths awaited() const { return std::max(quantity - received, Thousandths()); }
};

/// Goods that the shop orders from a supplier. No server keeps them: only a preview has any.
struct PurchaseOrder {
    /// Empty: not saved yet.
    QString id;
    /// "PO-0001".
    QString reference;
    QString supplierId;
    QString storageId;
    QString note;
    QString cancelReason;
    PurchaseOrderStatus status = PurchaseOrderStatus::draft;
    std::vector<PurchaseOrderLine> lines;
    Instant createdAt;
    std::optional<QDate> expectedOn;
    std::optional<Instant> submittedAt;
    std::optional<Instant> cancelledAt;
    bool operator==(const PurchaseOrder&) const = default;

    bool isAwaited() const {
        return status == PurchaseOrderStatus::submitted || status == PurchaseOrderStatus::partiallyReceived;
    }
    bool isOver() const {
        return status == PurchaseOrderStatus::received || status == PurchaseOrderStatus::cancelled;
    }
    /// None: a line or the sum has no place in 64 bits.
    std::optional<Tugriks> total() const;
};

}  // namespace zeq

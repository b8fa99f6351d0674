#pragma once

#include "app/core/names.h"
#include "app/inventory/goods_receipt.h"

namespace zeq {

enum class ConsignmentStatus { active, closed };
template <>
std::span<const Name<ConsignmentStatus>> namesOf<ConsignmentStatus>();

/// How far the supplier has been paid for what was sold.
enum class SettlementStatus { unsettled, partiallySettled, settled };
template <>
std::span<const Name<SettlementStatus>> namesOf<SettlementStatus>();

struct ConsignmentLine {
    QString productId;
    Thousandths arrived;
    Thousandths sold;
    Thousandths returned;
    /// The part of what was sold that has been paid for.
    Thousandths settled;
    /// What the supplier gets for one sold unit.
    Tugriks unitCost;
    bool operator==(const ConsignmentLine&) const = default;

    Thousandths left() const { return arrived - sold - returned; }
    Tugriks owed() const { return priceOf(unitCost, sold - settled).value_or(Tugriks()); }
};

/// Goods that stay the supplier's while the shop sells them: they are never its stock. No server keeps these
/// records: only a preview has any.
struct Consignment {
    QString id;
    /// "CN-0001".
    QString reference;
    QString supplierId;
    QString storageId;
    QString note;
    ConsignmentStatus status = ConsignmentStatus::active;
    std::vector<ConsignmentLine> lines;
    Instant startedAt;
    std::optional<Instant> closedAt;
    /// The last time.
    std::optional<Instant> settledAt;
    bool operator==(const Consignment&) const = default;

    bool isActive() const { return status == ConsignmentStatus::active; }
    Tugriks owed() const;
    SettlementStatus settlement() const;
};

}  // namespace zeq

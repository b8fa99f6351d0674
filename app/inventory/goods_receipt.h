#pragma once

#include <QString>
#include <optional>
#include <vector>

#include "app/core/clock.h"
#include "app/core/error.h"
#include "app/core/host.h"
#include "app/core/values.h"

namespace zeq {

struct StockQuantityLine {
    QString productId;
    Thousandths quantity;
    /// Of one unit.
    std::optional<Tugriks> unitCost;
    bool operator==(const StockQuantityLine&) const = default;
};

/// Goods that came into a storage.
struct GoodsReceipt {
    /// A purchase, which the server hears of; otherwise the opening stock of a new product, which stays here.
    bool isPurchase = false;
    /// Empty, like the reference: not stored yet.
    QString id;
    /// "GR-20260501-1A2B3C" for a purchase, "RC-0001" here.
    QString reference;
    QString storageId;
    QString actorLabel;
    /// Empty: none, like the two below.
    QString supplierId;
    /// The number on the supplier's delivery note.
    QString paperNumber;
    QString finalizedBy;
    std::vector<StockQuantityLine> lines;
    Instant receivedAt;
    /// By the server, and nobody has decided yet: the goods are here all the same.
    bool isRefused = false;
    bool operator==(const GoodsReceipt&) const = default;
};

/// What a product cost when it came.
struct ReceivedCost {
    Instant receivedAt;
    /// Empty: none.
    QString supplierId;
    Tugriks cost;
    bool operator==(const ReceivedCost&) const = default;
};
/// By all purchases that named a cost, newest first.
struct ReceivedCostsRequest : HostQuery<std::vector<ReceivedCost>> {
    QString productId;
};

/// Why a product can't be archived: an open order, consignment or transfer has it. Empty:
/// none does.
struct ProductInSupplyQuery : HostQuery<QString> {
    QString productId;
};

/// Puts the opening stock of new products into a storage.
struct ReceiveStockCommand : HostCommand<std::optional<Refusal>> {
    QString storageId;
    std::vector<StockQuantityLine> lines;
};

}  // namespace zeq

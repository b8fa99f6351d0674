#pragma once

#include <QString>
#include <optional>
#include <vector>

#include "app/core/clock.h"
#include "app/core/error.h"
#include "app/core/names.h"
#include "app/core/values.h"
#include "app/database/rows/stock.h"

namespace zeq {

enum class TransferStatus { draft, dispatched, partiallyReceived, received, cancelled };
/// As this till's own rows write it.
template <>
std::span<const Name<TransferStatus>> namesOf<TransferStatus>();

struct TransferLine {
    QString productId;
    Thousandths requested;
    /// What left the source.
    Thousandths dispatched;
    /// The sum of all arrivals.
    Thousandths received;
    QString discrepancyNote;
    bool operator==(const TransferLine&) const = default;

    /// What is still on its way, never below 0.
    Thousandths inTransit() const { return std::max(dispatched - received, Thousandths()); }
};

/// What comes in is added. Refused, the line stays as it was; the field is "qty" or "note".
std::optional<Refusal> takeArrival(TransferLine& line, Thousandths quantity, const QString& note,
                                   bool isLast);

struct ArrivedGoods {
    QString productId;
    Thousandths quantity;
    bool operator==(const ArrivedGoods&) const = default;
};
struct TransferArrival {
    Instant at;
    std::vector<ArrivedGoods> goods;
    bool operator==(const TransferArrival&) const = default;
};

/// Goods that go from one storage to another.
struct Transfer {
    /// Empty: not saved yet.
    QString id;
    /// "TR-0001" while it is a draft, "TR-20260501-1A2B3C" from its dispatch on.
    QString reference;
    QString fromStorageId;
    QString toStorageId;
    QString note;
    TransferStatus status = TransferStatus::draft;
    std::vector<TransferLine> lines;
    Instant createdAt;
    std::optional<Instant> dispatchedAt;
    /// Of the last arrival.
    std::optional<Instant> receivedAt;
    std::optional<Instant> cancelledAt;
    /// The oldest first. The server keeps the last one only, with all that has come by then.
    std::vector<TransferArrival> arrivals;
    QString cancelReason;
    /// The server doesn't know it.
    bool isLocal = true;
    bool operator==(const Transfer&) const = default;

    bool isOnItsWay() const {
        return status == TransferStatus::dispatched || status == TransferStatus::partiallyReceived;
    }
    /// When something last happened to it.
    Instant latestTime() const;
};

Transfer transferFrom(const MirrorTransferRow& row);
Transfer transferFrom(const LocalTransferRow& row);
LocalTransferRow localRowOf(const Transfer& transfer, const QString& registration);
/// Over the row that stands there, if one does.
MirrorTransferRow mirrorRowOf(const Transfer& transfer, const std::optional<MirrorTransferRow>& stored);

}  // namespace zeq

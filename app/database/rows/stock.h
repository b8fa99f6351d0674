#pragma once

#include <QString>
#include <optional>

#include "app/core/clock.h"
#include "app/core/values.h"

namespace zeq {

/// What a storage holds of a product, as the server knows it.
struct MirrorStockLevelRow {
    QString id;
    QString productId;
    QString storageId;
    Millionths quantityMicro;
    qint64 version = 0;
    Instant serverUpdatedAt;
    qint64 generation = 0;
    bool operator==(const MirrorStockLevelRow&) const = default;
};

/// A supplier.
struct MirrorSupplierRow {
    QString id;
    std::optional<QString> code;
    QString name;
    std::optional<QString> contactName;
    std::optional<QString> phone;
    std::optional<QString> email;
    std::optional<QString> address;
    std::optional<QString> registrationNumber;
    std::optional<QString> taxId;
    std::optional<qint64> paymentTermsDays;
    std::optional<QString> note;
    bool active = false;
    qint64 version = 0;
    Instant serverUpdatedAt;
    qint64 generation = 0;
    bool operator==(const MirrorSupplierRow&) const = default;
};

/// Goods on their way between two storages, as the server knows them.
struct MirrorTransferRow {
    QString id;
    QString reference;
    QString fromStorageId;
    QString toStorageId;
    QString status;
    QString note;
    QString lines;
    Instant createdAt;
    std::optional<Instant> dispatchedAt;
    std::optional<Instant> lastReceivedAt;
    std::optional<Instant> receivedAt;
    std::optional<Instant> cancelledAt;
    QString cancelledReason;
    Instant serverUpdatedAt;
    qint64 generation = 0;
    bool operator==(const MirrorTransferRow&) const = default;
};

/// Goods received from a supplier, as the server knows them.
struct MirrorGoodsReceiptRow {
    QString id;
    QString reference;
    QString supplierId;
    QString storageId;
    QString status;
    QString paperNumber;
    QString lines;
    Instant receivedAt;
    std::optional<QString> finalizedBy;
    Instant serverUpdatedAt;
    qint64 generation = 0;
    bool operator==(const MirrorGoodsReceiptRow&) const = default;
};

/// A store room of a branch.
struct MirrorStorageRow {
    QString id;
    QString branchId;
    std::optional<QString> code;
    QString name;
    bool isDefault = false;
    bool active = false;
    qint64 version = 0;
    Instant serverUpdatedAt;
    qint64 generation = 0;
    bool operator==(const MirrorStorageRow&) const = default;
};

/// A change of stock made at this till.
struct LocalStockMovementRow {
    QString id;
    QString itemId;
    QString storageId;
    Thousandths delta;
    QString reason;
    QString source;
    QString sourceRef;
    Instant occurredAt;
    Instant recordedAt;
    QString actorLabel;
    QString operationId;
    QString registration;
    bool operator==(const LocalStockMovementRow&) const = default;
};

/// A stock level as the server answered a movement of this till.
struct StockLevelAnswerRow {
    QString registration;
    QString productId;
    QString storageId;
    Millionths quantityMicro;
    qint64 version = 0;
    Instant answeredAt;
    bool operator==(const StockLevelAnswerRow&) const = default;
};

/// Goods received at this till.
struct LocalGoodsReceiptRow {
    QString id;
    QString reference;
    QString storageId;
    QString lines;
    Instant receivedAt;
    QString actorLabel;
    QString registration;
    bool operator==(const LocalGoodsReceiptRow&) const = default;
};

/// The delivery that somebody is entering at this till.
struct LocalDeliveryRow {
    QString registration;
    QString document;
    bool operator==(const LocalDeliveryRow&) const = default;
};

/// A transfer made at this till.
struct LocalTransferRow {
    QString id;
    QString reference;
    QString fromStorageId;
    QString toStorageId;
    QString note;
    QString status;
    QString document;
    Instant createdAt;
    std::optional<Instant> dispatchedAt;
    std::optional<Instant> receivedAt;
    std::optional<Instant> cancelledAt;
    QString cancelReason;
    QString registration;
    bool operator==(const LocalTransferRow&) const = default;
};

}  // namespace zeq

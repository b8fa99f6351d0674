#pragma once

#include <QString>
#include <optional>

#include "app/core/clock.h"
#include "app/core/values.h"

namespace zeq {

/// A mirror row as it stood before the till changed it ahead of the server.
struct PendingMirrorEditRow {
    qint64 id = 0;
    QString operationId;
    QString entityType;
    QString entityId;
    std::optional<QString> beforeRow;
    bool feedHeld = false;
    Instant createdAt;
    bool operator==(const PendingMirrorEditRow&) const = default;
};

/// What an operation that waits for the server has changed: see `changesBetween`.
struct QueuedChangesRow {
    QString operationId;
    /// By kind and id of the record: "product:0199…".
    QString rows;
    /// In the body of its write.
    std::optional<QString> body;
    bool operator==(const QueuedChangesRow&) const = default;
};

/// How far the server's changes have been fetched. One row.
struct SyncPullStateRow {
    qint64 id = 1;
    std::optional<QString> cursor;
    qint64 generation = 0;
    bool resyncing = false;
    std::optional<Instant> caughtUpAt;
    bool operator==(const SyncPullStateRow&) const = default;
};

/// An operation for the server, in the order of queuing.
struct OutboxRecordRow {
    qint64 seq = 0;
    QString operationId;
    QString operationType;
    Instant occurredAt;
    QString payload;
    std::optional<QString> groupId;
    QString state;
    QString registration;
    qint64 attempts = 0;
    std::optional<Instant> lastAttemptAt;
    std::optional<Instant> resolvedAt;
    std::optional<QString> response;
    std::optional<QString> reasonCode;
    std::optional<QString> reasonMessage;
    std::optional<QString> rejectId;
    bool operator==(const OutboxRecordRow&) const = default;
};

/// What a person decided about an operation that the server refused.
struct RefusalDecisionRow {
    QString operationId;
    /// It was sent once more under this id: the server's word on the first one is final.
    std::optional<QString> sentAs;
    /// It was given up.
    std::optional<Instant> putAsideAt;
    bool operator==(const RefusalDecisionRow&) const = default;
};

/// An entry of this till's books that is in the server's figure here, although no pull has come through whole
/// since the server took it.
struct ToldEntryRow {
    QString id;
    bool operator==(const ToldEntryRow&) const = default;
};

/// An entry that may be in the server's figure here: its operation was offered and has no answer.
struct DoubtedEntryRow {
    QString operationId;
    QString id;
    bool operator==(const DoubtedEntryRow&) const = default;
};

/// How the last sendings went. One row.
struct SyncPushStateRow {
    qint64 id = 1;
    std::optional<Instant> lastSuccessAt;
    std::optional<Instant> lastFailureAt;
    std::optional<QString> lastFailure;
    qint64 consecutiveFailures = 0;
    bool operator==(const SyncPushStateRow&) const = default;
};

/// A named counter of this till.
struct LocalSequenceRow {
    QString name;
    qint64 value = 0;
    bool operator==(const LocalSequenceRow&) const = default;
};

/// This till's membership in a business. One row.
struct DeviceRegistrationRow {
    qint64 id = 1;
    QString phase;
    std::optional<QString> tenantId;
    std::optional<QString> deviceId;
    std::optional<Instant> requestExpiresAt;
    std::optional<QString> rejectionReason;
    Instant updatedAt;
    bool operator==(const DeviceRegistrationRow&) const = default;
};

/// What the server lets this device do.
struct DevicePolicyRow {
    QString deviceId;
    std::optional<QString> branchId;
    QString displayName;
    QString accessPreset;
    QString capabilities;
    std::optional<QString> pinHash;
    qint64 version = 0;
    Instant serverUpdatedAt;
    Instant fetchedAt;
    bool operator==(const DevicePolicyRow&) const = default;
};

}  // namespace zeq

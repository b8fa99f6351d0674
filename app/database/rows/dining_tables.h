#pragma once

#include <QString>
#include <optional>

#include "app/core/clock.h"
#include "app/core/values.h"

namespace zeq {

/// A table and its place on the floor plan.
struct MirrorDiningTableRow {
    QString id;
    QString branchId;
    QString name;
    QString zone;
    qint64 seats = 0;
    qint64 position = 0;
    bool active = false;
    std::optional<qint64> x;
    std::optional<qint64> y;
    std::optional<qint64> width;
    std::optional<qint64> height;
    std::optional<QString> shape;
    qint64 version = 0;
    Instant serverUpdatedAt;
    qint64 generation = 0;
    bool operator==(const MirrorDiningTableRow&) const = default;
};

/// Who sits at a table, from its opening to its release.
struct MirrorTableStateRow {
    QString id;
    QString tableId;
    QString branchId;
    QString deviceId;
    std::optional<QString> orderId;
    std::optional<QString> reservationId;
    std::optional<QString> staffId;
    Instant openedAt;
    std::optional<Instant> releasedAt;
    std::optional<QString> releaseReason;
    std::optional<qint64> guests;
    std::optional<Instant> billRequestedAt;
    std::optional<Instant> cleanedAt;
    std::optional<QString> deviceName;
    qint64 version = 0;
    qint64 generation = 0;
    bool operator==(const MirrorTableStateRow&) const = default;
};

/// A reserved table.
struct MirrorTableReservationRow {
    QString id;
    QString branchId;
    QString tableId;
    QString guestName;
    QString phone;
    qint64 partySize = 0;
    QString note;
    Instant startsAt;
    Instant endsAt;
    QString state;
    std::optional<Instant> endedAt;
    qint64 version = 0;
    Instant serverUpdatedAt;
    qint64 generation = 0;
    bool operator==(const MirrorTableReservationRow&) const = default;
};

/// The order that stands open at a table.
struct MirrorOpenTableOrderRow {
    QString id;
    QString tableId;
    QString branchId;
    QString stateId;
    QString deviceId;
    std::optional<QString> deviceName;
    std::optional<QString> staffId;
    qint64 seq = 0;
    QString lines;
    QString currency;
    qint64 exponent = 0;
    qint64 totalAmount = 0;
    qint64 version = 0;
    Instant serverUpdatedAt;
    qint64 generation = 0;
    bool operator==(const MirrorOpenTableOrderRow&) const = default;
};

/// Who serves a table on a business day.
struct MirrorTableAssignmentRow {
    QString id;
    QString branchId;
    QString tableId;
    std::optional<QString> staffId;
    QString businessDate;
    Instant assignedAt;
    std::optional<QString> assignedByStaffId;
    std::optional<QString> deviceId;
    qint64 version = 0;
    qint64 generation = 0;
    bool operator==(const MirrorTableAssignmentRow&) const = default;
};

/// A station's ticket that may have come out, while its lines still count as unsent.
struct LocalTriedTicketRow {
    QString tableId;
    QString station;
    qint64 number = 0;
    /// What it says, as a JSON list.
    QString lines = {};
    /// Further pages that may lie there, of tables that came to this one: "№7, №9".
    QString others = {};
    bool operator==(const LocalTriedTicketRow&) const = default;
};

}  // namespace zeq

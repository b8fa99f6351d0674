#pragma once

#include "app/core/clock.h"
#include "app/core/names.h"
#include "app/members/loyalty.h"

namespace zeq {

enum class PointsEntryKind { earn, redeem, adjustment, reversal };
template <>
std::span<const Name<PointsEntryKind>> namesOf<PointsEntryKind>();

/// By hand, by a sale, or by what a sale gave back.
enum class PointsSource { manual, order, refund };
template <>
std::span<const Name<PointsSource>> namesOf<PointsSource>();

/// What changed a member's points.
struct PointsEntry {
    /// 0: not written yet.
    qint64 number = 0;
    QString memberId;
    qint64 points = 0;
    PointsEntryKind kind = PointsEntryKind::earn;
    QString reason;
    PointsSource source = PointsSource::manual;
    /// Of the sale or return; empty: none.
    QString reference = {};
    /// The entry that it takes back.
    std::optional<qint64> reversedNumber = {};
    QString note = {};
    Instant createdAt = {};
    QString actorLabel = {};
    bool operator==(const PointsEntry&) const = default;
};

/// The share of earned points that goes with returned goods, in the transaction that keeps the return.
struct TakePointsBackChange : HostChange<> {
    QString memberId;
    qint64 points = 0;
    QString returnNumber;
};

/// "+1 000" or "-300".
QString signedPoints(qint64 points);

}  // namespace zeq

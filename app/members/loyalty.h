#pragma once

#include <QString>
#include <QStringList>
#include <map>
#include <optional>

#include "app/core/host.h"
#include "app/core/values.h"

namespace zeq {

/// The business's rules for points. The one that isn't active has no numbers at all.
struct LoyaltyProgram {
    QString id;
    QString name;
    bool active = false;
    /// The money that earns `pointsPerUnit`.
    Tugriks unitAmount;
    qint64 pointsPerUnit = 0;
    qint64 minRedeemPoints = 0;
    /// What one point pays.
    Tugriks pointValue;
    QStringList adjustmentReasons;
    /// Adjustments of more points than this need the owner.
    qint64 ownerThreshold = 0;
    qint64 version = 1;
    bool operator==(const LoyaltyProgram&) const = default;
};

struct LoyaltyProgramQuery : HostQuery<std::optional<LoyaltyProgram>> {};
/// By member id.
struct PointsBalancesQuery : HostQuery<std::map<QString, qint64>> {};

qint64 loyaltyPointsFor(const LoyaltyProgram& program, Tugriks amount);

/// Why points were refused.
enum class LoyaltyFailure {
    invalidPoints,
    unknownReason,
    insufficientPoints,
    ownerRequired,
    unknownEntry,
    reversalOfReversal,
    alreadyReversed,
    programOff,
    pointsOff,
    belowMinimum,
};

/// Points of a sale that is being kept, in its transaction: spent ones and earned ones.
struct RedeemPointsChange : HostChange<std::optional<LoyaltyFailure>> {
    QString memberId;
    qint64 points = 0;
    QString saleNumber;
};
struct AwardPointsChange : HostChange<std::optional<LoyaltyFailure>> {
    QString memberId;
    qint64 points = 0;
    QString saleNumber;
};

}  // namespace zeq

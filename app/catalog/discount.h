#pragma once

#include <QDate>
#include <QHash>
#include <QString>
#include <QStringList>
#include <optional>
#include <vector>

#include "app/core/names.h"

namespace zeq {

enum class DiscountKind { percent, amount };
template <>
std::span<const Name<DiscountKind>> namesOf<DiscountKind>();

enum class DiscountTarget { all, categories, items };
template <>
std::span<const Name<DiscountTarget>> namesOf<DiscountTarget>();

/// A discount that applies by itself.
struct DiscountRule {
    /// Empty: not saved yet.
    QString id;
    QString name;
    DiscountKind kind = DiscountKind::percent;
    /// Basis points, or tugriks for each unit sold: as `kind` says.
    qint64 value = 0;
    DiscountTarget target = DiscountTarget::all;
    /// Ids of categories or products; empty for all.
    QStringList targetIds;
    qint64 precedence = 0;
    /// No further rule applies to a line that this one fits.
    bool exclusive = false;
    bool active = true;
    /// Both days belong to it.
    std::optional<QDate> startsOn;
    std::optional<QDate> endsOn;

    bool isActiveOn(QDate day) const;
    /// Whether it is active on the day, or was before.
    bool hasBegunBy(QDate day) const;
    bool operator==(const DiscountRule&) const = default;
};

/// What a price needs to know of discounts.
struct ActiveDiscounts {
    /// In the order in which they apply. Those of past days are among them: what was ordered then keeps them.
    std::vector<DiscountRule> rules;
    /// The parent of each category that has one. Damaged data may hold a loop.
    QHash<QString, QString> categoryParents;
    bool operator==(const ActiveDiscounts&) const = default;
};

}  // namespace zeq

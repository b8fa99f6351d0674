#pragma once

#include <QString>
#include <optional>

#include "app/core/clock.h"
#include "app/core/values.h"

namespace zeq {

/// A kind of tax treatment.
struct MirrorTaxCategoryRow {
    QString id;
    QString code;
    QString name;
    std::optional<QString> description;
    bool active = false;
    qint64 version = 0;
    Instant serverUpdatedAt;
    qint64 generation = 0;
    bool operator==(const MirrorTaxCategoryRow&) const = default;
};

/// A tax rate and when it holds; the end is no longer part of it.
struct MirrorTaxRuleRow {
    QString id;
    QString taxCategoryId;
    qint64 rateNumerator = 0;
    qint64 rateDenominator = 0;
    bool inclusive = false;
    Instant effectiveFrom;
    std::optional<Instant> effectiveTo;
    qint64 version = 0;
    Instant serverUpdatedAt;
    qint64 generation = 0;
    bool operator==(const MirrorTaxRuleRow&) const = default;
};

}  // namespace zeq

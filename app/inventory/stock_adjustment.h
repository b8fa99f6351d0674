#pragma once

#include <optional>

#include "app/core/error.h"
#include "app/core/item_unit.h"

namespace zeq {

enum class StockAmountMode { newAmount, change };
template <>
std::span<const Name<StockAmountMode>> namesOf<StockAmountMode>();

enum class StockAmountReason { counted, damaged, missing, expired, other };
template <>
std::span<const Name<StockAmountReason>> namesOf<StockAmountReason>();

/// A correction of what a storage holds of one product, as a person types it.
struct StockAdjustment {
    StockAmountMode mode = StockAmountMode::newAmount;
    QString amount;
    StockAmountReason reason = StockAmountReason::counted;
    QString note;

    /// None: the amount doesn't read.
    std::optional<Thousandths> change(Thousandths current, ItemUnit unit) const;
    /// Who writes off thinks of two pieces, not of minus two.
    bool takesOff() const;
    /// "Гэмтсэн: Чийг".
    QString reasonText() const;
    /// So much is a slip more often than not: pieces too many, or grams typed for kilograms.
    bool isLarge(ItemUnit unit) const;
    /// More than there is; or so few would be left that they may be what is to go.
    bool losesMuch(Thousandths current, ItemUnit unit) const;
    /// None: it can be booked.
    std::optional<Refusal> refusal(Thousandths current, ItemUnit unit) const;
};

}  // namespace zeq

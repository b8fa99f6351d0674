#pragma once

#include <QString>
#include <optional>

#include "app/core/clock.h"
#include "app/core/values.h"

namespace zeq {

/// "1363.64": two decimals, always.
QString posApiAmountText(Hundredths amount);
/// "1 234.50 ₮", for people: taxes have hundredths, always.
QString formatMoney(Hundredths amount);

/// A number with so many decimals: 1500 with 3 is 1.5.
struct ScaledDecimal {
    qint64 value = 0;
    int scale = 0;
    /// Without zeros at the end.
    QString toText() const;
};

/// The tax service's clock is Ulaanbaatar's: "2026-03-02 04:30:05". What stands behind the seconds is passed
/// over.
std::optional<Instant> parseUtc8DateTime(const QString& text);
QString toUtc8DateTimeText(Instant moment);

}  // namespace zeq

#pragma once

#include <QString>

#include "app/core/values.h"

namespace zeq {

/// A tax and its rate. Codes with a meaning, in any letter case: "VAT", "CITY", "VAT_FREE", "VAT_ZERO",
/// "NOT_VAT".
struct TaxCategory {
    QString id;
    QString code;
    QString name;
    QString note;
    BasisPoints rate;
    bool active = true;
    bool operator==(const TaxCategory&) const = default;
};

/// Whether taxes come on top of prices or are part of them.
enum class TaxPriceMode { added, included };

}  // namespace zeq

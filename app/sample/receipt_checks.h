#pragma once

#include <QString>
#include <optional>
#include <vector>

#include "app/core/json.h"

namespace zeq::sample {

/// What the tax service says about a receipt document that it refuses. None: it takes it.
std::optional<QString> receiptProblem(const Json& receipt, const std::vector<QString>& merchants);

/// An amount of the tax service in hundredths, given as a number or a text: "12.5" is 1250. None: it is no
/// amount.
std::optional<Hundredths> readAmount(const Json& value);

}  // namespace zeq::sample

#pragma once

#include <QString>
#include <optional>

#include "app/core/values.h"

namespace zeq {

/// What a product cost at a delivery that was booked by somebody who may not change the catalogue: it waits
/// for one who may.
struct AwaitedCostRow {
    QString productId;
    Tugriks cost;
    /// What it had cost until then. Where it is another one by now, that is newer.
    std::optional<Tugriks> before;
    bool operator==(const AwaitedCostRow&) const = default;
};

/// The same of somebody who may change it, as far as this till knows, until the server has taken the
/// operation.
struct SentCostRow {
    QString operationId;
    QString productId;
    Tugriks cost;
    std::optional<Tugriks> before;
    bool operator==(const SentCostRow&) const = default;
};

}  // namespace zeq

#pragma once

#include "app/core/task.h"
#include "app/sale/order.h"

class QWidget;

namespace zeq {

/// Has the excise stamps of these lines scanned, one for each piece. All codes by product; none: given up.
Task<std::optional<StampCodes>> scanExciseStamps(const QWidget* from, std::vector<OrderLine> lines,
                                                 StampCodes scanned);

}  // namespace zeq

#pragma once

#include "app/core/json.h"
#include "app/sale/order.h"

namespace zeq {

/// A table's lines as tills and the server pass them on. What has no quantity and the service charge are left
/// out.
Json tableOrderLinesJson(const std::vector<OrderLine>& lines);
/// Lines that can't be read are left out. Of their products only id, name and price are known.
std::vector<OrderLine> tableOrderLinesFromJson(const QString& text);

}  // namespace zeq

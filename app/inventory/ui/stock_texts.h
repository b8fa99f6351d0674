#pragma once

#include "app/inventory/stock.h"

namespace zeq {

/// "Өнөөдөр", "Өчигдөр", "5 хоног", from 30 days on the date.
QString relativeDayText(Instant time, Instant now);
/// "Өнөөдөр 09:05", "Өчигдөр", else the date.
QString movementTimeText(Instant time, Instant now);
/// What happened, as a storekeeper says it: "Борлуулсан".
QString movementText(const StockMovement& movement);

}  // namespace zeq

#pragma once

#include "app/kitchen/kitchen_dispatch.h"

namespace zeq {

/// Take back what the kitchen has of the table's order, which is the current one: the order is changed and
/// kept, and the stations get their cancel tickets.
Task<> voidSentLine(Host& host, KitchenDispatch& dispatch, QString tableId, VoidSentLineCommand wish);
Task<> voidTableLines(Host& host, KitchenDispatch& dispatch, QString tableId, VoidTableLinesCommand wish);

}  // namespace zeq

#pragma once

#include "app/kitchen/kitchen_dispatch.h"

namespace zeq {

/// Take back what the kitchen has of the table's order, which is the current one: the order is changed and
/// kept, and the stations get their cancel tickets.
void voidSentLine(Database& database, Host& host, KitchenDispatch& dispatch, const QString& tableId,
                  VoidSentLineCommand wish);
void voidTableLines(Database& database, Host& host, KitchenDispatch& dispatch, const QString& tableId,
                    const VoidTableLinesCommand& wish);
/// After each change of the table's order. Tickets that may have come out, and of which nothing is to be sent
/// any more: what they say would be cooked for nobody.
void cancelRemovedTickets(Database& database, Host& host, KitchenDispatch& dispatch, const QString& tableId);

}  // namespace zeq

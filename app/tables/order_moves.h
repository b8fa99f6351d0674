#pragma once

#include "app/sale/order.h"

namespace zeq {

// Lines that go from one table's order to another's. What the kitchen has of them goes along.

/// Lines of one product become one, and what was given for either counts for both. So do the stamps that were
/// scanned, and either's member.
SaleOrder mergeOrders(SaleOrder order, const SaleOrder& other);
OrderLine combineOrderLines(OrderLine existing, const OrderLine& incoming);

/// What was given beyond what the order still costs leaves it, with the guests whose dishes have left.
std::map<QString, Tugriks> takeSpareMoney(SaleOrder& order, Tugriks due);

/// Stamps that were scanned for pieces of the product that have left the order.
StampCodes takeSpareStamps(SaleOrder& order, const QString& productId);

struct SplitLine {
    OrderLine moving;
    /// None: everything goes.
    std::optional<OrderLine> staying;
};
/// What was sent goes first, the latest batch before the others.
SplitLine splitOrderLine(const OrderLine& line, Thousandths quantity);

/// The order after the kitchen got these, too, by product id. It may have changed while they were printed.
SaleOrder withKitchenSends(SaleOrder order, const std::map<QString, KitchenSend>& sends);

}  // namespace zeq

#pragma once

#include <functional>

#include "app/catalog/product_list.h"
#include "app/sale/order.h"

namespace zeq {

/// The order's line of this product. Null: it has none.
const OrderLine* lineOf(const SaleOrder& order, const QString& productId);

/// Without the blanks around it, and at most 500 characters long.
QString limitTo500Chars(const QString& text);

/// The line with another quantity. What the kitchen has of it goes down with it, newest batch first.
OrderLine withQuantity(OrderLine line, Thousandths quantity);

/// What is left of the batches after `quantity` is taken off: first those of the time given, newest first,
/// then all others. `remark`: what was said of the pieces that go, and not of all.
std::vector<KitchenSend> deductSentQuantity(std::vector<KitchenSend> sends, Thousandths quantity,
                                            std::optional<Instant> sentAt = {}, const QString& remark = {});

/// The line after the kitchen was told to drop `quantity`. What no batch tells of goes first, unless a time
/// names the batches.
OrderLine voidFromLine(OrderLine line, Thousandths quantity, std::optional<Instant> sentAt = {},
                       const QString& remark = {});

/// Whether some of the line has still to go to the kitchen. `stationOf` gives an empty text for what isn't
/// made.
bool lineNeedsKitchenSend(const OrderLine& line, const std::function<QString(const Product&)>& stationOf);

struct ProductQuantity {
    Product product;
    Thousandths quantity;
    bool operator==(const ProductQuantity&) const = default;
};

/// What the lines take from stock, one entry for each product whose stock the catalogue counts. Composites
/// take their components; those that the catalogue lacks are passed over.
std::vector<ProductQuantity> sumQuantitiesByProduct(const std::vector<OrderLine>& lines,
                                                    const ProductList& products);

}  // namespace zeq

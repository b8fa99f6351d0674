/*
 * Describes two tables of costs with the same figures but different keys: awaited_costs holds at
 * most one row for a product.
 */
#include "app/database/rows/awaited_costs.h"

#include "app/database/table.h"

namespace zeq {

template <>
const Table& tableOf<AwaitedCostRow>() {
    using Row = AwaitedCostRow;
    static const Table table(
        "awaited_costs", {"product_id"},
        {{"product_id", &Row::productId}, {"cost", &Row::cost}, {"before", &Row::before}});
    return table;
}

// Keyed by operation, so one product can have several rows here at once, and a put replaces only
// that of the same operation.
template <>
const Table& tableOf<SentCostRow>() {
    using Row = SentCostRow;
    static const Table table("sent_costs", {"operation_id"},
                             {{"operation_id", &Row::operationId},
                              {"product_id", &Row::productId},
                              {"cost", &Row::cost},
                              {"before", &Row::before}});
    return table;
}

}  // namespace zeq

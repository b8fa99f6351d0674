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

}  // namespace zeq

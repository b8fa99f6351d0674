/*
 * Carries the costs of a delivery into the catalogue by way of two tables. `update` saves the
 * product and notes the operation in a SentCostRow or, where the person lacks the right, leaves an
 * AwaitedCostRow instead. `awaitRefused` turns a sent row into an awaited one if its operation was
 * rejected for want of that right, and `takeAwaited` hands awaited rows back to `update` once
 * somebody has it. Both rows also keep the earlier cost, so that a later change can be noticed.
 */
#include "app/catalog/delivery_costs.h"

#include "app/core/literals.h"
#include "app/database/outbox.h"
#include "app/database/preview_tables.h"
#include "app/database/rows/awaited_costs.h"
#include "app/server/staff_access.h"
#include "app/sync/refusals.h"

namespace zeq {

int DeliveryCosts::update(const QHash<QString, Tugriks>& costs) {
    const ProductList products = *states_.products;
    // The server would refuse them in this person's name.
    const bool isAwaited =
        !hasPreviewTables(database_) && permissionRefusal(host_, Permission::catalogWrite).has_value();
    int failed = 0;
    for (auto cost = costs.cbegin(); cost != costs.cend(); ++cost) {
        const Product* known = products.find(cost.key());
        // A bundle is passed over, since its cost follows from its parts. A cost of zero is taken.
        if (!known || known->kind == ItemKind::composite || *cost < Tugriks(0)) continue;
        if (known->cost == *cost) {
            // An earlier delivery's doesn't count any more.
            database_.remove<AwaitedCostRow>(cost.key());
            continue;
        }
        if (isAwaited) {
            database_.put(AwaitedCostRow{cost.key(), *cost, known->cost});
            continue;
        }
        Product product = *known;
        product.cost = *cost;
        try {
            // The id is chosen here so that the sent row can name the very operation under which
            // the product is saved.
            const QString operationId = newUuidV7();
            writer_.save(product, {}, operationId);
            if (!hasPreviewTables(database_))
                database_.put(SentCostRow{operationId, cost.key(), *cost, known->cost});
        } catch (const Failure&) {
            // The goods have come all the same.
            reportFailure(std::current_exception(), u"take over the cost of "_s + product.id);
            ++failed;
        }
    }
    return failed;
}

void DeliveryCosts::awaitRefused() {
    const auto sent = database_.all<SentCostRow>();
    if (sent.empty()) return;
    database_.transaction([&] {
        for (const SentCostRow& row : sent) {
            const auto operation =
                database_.first<OutboxRecordRow>("WHERE operation_id = ?", row.operationId);
            // While the operation is pending its row stays for a later call; any other outcome,
            // even a missing record, ends it.
            if (operation && operation->state == u"pending") continue;
            database_.remove<SentCostRow>(row.operationId);
            const bool lacksRight = operation && operation->state == u"rejected" &&
                                    operation->reasonCode == u"authz.permission_denied";
            if (!lacksRight) continue;
            database_.put(AwaitedCostRow{row.productId, row.cost, row.before});
            putAside(database_, row.operationId);
        }
    });
}

void DeliveryCosts::takeAwaited() {
    if (permissionRefusal(host_, Permission::catalogWrite)) return;
    const auto awaited = database_.all<AwaitedCostRow>();
    if (awaited.empty()) return;
    database_.transaction([&] {
        QHash<QString, Tugriks> costs;
        for (const AwaitedCostRow& row : awaited) {
            const Product* product = states_.products->find(row.productId);
            // A cost that has been changed since wins: if 1200 was to replace 1000 but the product
            // now has 1100, the 1200 is dropped.
            if (product && product->cost == row.before) costs.insert(row.productId, row.cost);
            database_.remove<AwaitedCostRow>(row.productId);
        }
        update(costs);
    });
}

}  // namespace zeq

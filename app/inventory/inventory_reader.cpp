#include "app/inventory/inventory_reader.h"

#include <algorithm>

#include "app/core/literals.h"
#include "app/database/outbox.h"
#include "app/database/rows/stock.h"

namespace zeq {

std::vector<Storage> readStorages(Database& database, const QString& branchId) {
    std::vector<Storage> storages;
    for (const auto& row :
         database.all<MirrorStorageRow>("WHERE active = 1 ORDER BY is_default DESC, name COLLATE NAMES"))
        storages.push_back({row.id, row.branchId, row.name, row.code.value_or(QString()), row.isDefault});
    std::stable_partition(storages.begin(), storages.end(),
                          [&](const Storage& storage) { return storage.branchId == branchId; });
    return storages;
}

std::vector<Supplier> readSuppliers(Database& database, const std::vector<SupplierProduct>& products) {
    QHash<QString, std::vector<SupplierProduct>> bySupplier;
    for (const SupplierProduct& product : products)
        bySupplier[product.supplierId].push_back(product);
    std::vector<Supplier> suppliers;
    for (const auto& row : database.all<MirrorSupplierRow>("ORDER BY name COLLATE NAMES")) {
        suppliers.push_back({row.id, row.name, row.phone.value_or(QString()), row.email.value_or(QString()),
                             bySupplier.value(row.id), row.active});
    }
    return suppliers;
}

std::vector<ReceivedCost> readReceivedCosts(Database& database, const QString& productId) {
    std::vector<ReceivedCost> costs;
    const auto receipts = database.all<MirrorGoodsReceiptRow>(
        "WHERE instr(lines, ?) > 0 ORDER BY received_at DESC", u'"' + productId + u'"');
    for (const MirrorGoodsReceiptRow& receipt : receipts) {
        const Json wrapped{{"lines", parseJson(receipt.lines.toUtf8()).value_or(Json::array())}};
        for (const Fields& line : Fields(wrapped, {}, Fields::lenient).optionalObjects("lines")) {
            const Tugriks cost(line.optionalInteger("unit_cost_amount").value_or(0));
            if (line.optionalText("product_id") == productId && cost > Tugriks(0))
                costs.push_back({receipt.receivedAt, receipt.supplierId, cost});
        }
    }
    return costs;
}

bool transfersReference(Database& database, const StockReference& reference) {
    // Lines are kept as JSON, where an id stands in quotes.
    const QString product = reference.productId ? u'"' + *reference.productId + u'"' : QString();
    const QString storage = reference.storageId.value_or(QString());
    const QByteArray condition =
        " WHERE (?1 <> '' AND ?1 IN (from_storage_id, to_storage_id)) OR (?2 <> '' AND instr(";
    return database.value<qint64>("SELECT 1 FROM mirror_transfers" + condition + "lines, ?2) > 0) LIMIT 1",
                                  storage, product) ||
           database.value<qint64>("SELECT 1 FROM (SELECT * FROM local_transfers WHERE registration = ?3)" +
                                      condition + "document, ?2) > 0) LIMIT 1",
                                  storage, product, readRegistrationId(database));
}

}  // namespace zeq

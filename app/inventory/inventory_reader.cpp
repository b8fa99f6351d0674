/*
 * Reads storages, suppliers, received costs and transfers out of the local tables into the
 * inventory's own types. Every function takes the database it reads from and keeps nothing between
 * calls, so callers may pass another connection. Questions about transfers look both at the
 * mirrored ones and at those this registration wrote itself.
 */
#include "app/inventory/inventory_reader.h"

#include <algorithm>

#include "app/core/literals.h"
#include "app/database/outbox.h"
#include "app/database/rows/bookings.h"
#include "app/database/rows/stock.h"

namespace zeq {

std::vector<Storage> readStorages(Database& database, const QString& branchId) {
    QHash<QString, MirrorBranchRow> branches;
    // Branches out of use are read too: their storages still need a name and the mark that the
    // branch is closed.
    for (const auto& row : database.all<MirrorBranchRow>())
        branches.insert(row.id, row);
    std::vector<Storage> storages;
    for (const auto& row :
         database.all<MirrorStorageRow>("WHERE active = 1 ORDER BY is_default DESC, name COLLATE NAMES")) {
        const auto branch = branches.constFind(row.branchId);
        const bool isKnown = branch != branches.cend();
        // The branch's name goes in front only when there are several branches: "North · Shelf"
        // with two, "Shelf" with one. A storage whose branch isn't known shows its own name and
        // counts as being in an open branch.
        storages.push_back(
            {.id = row.id,
             .branchId = row.branchId,
             .name = row.name,
             .code = row.code.value_or(QString()),
             .isDefault = row.isDefault,
             .label = isKnown && branches.size() > 1 ? branch->name + u" · "_s + row.name : row.name,
             .isInOpenBranch = !isKnown || branch->active});
    }
    // Stable, so that the order of the query holds within both groups. For branch A, the row
    // B-default, A-default, A-other becomes A-default, A-other, B-default.
    std::stable_partition(storages.begin(), storages.end(),
                          [&](const Storage& storage) { return storage.branchId == branchId; });
    return storages;
}

// Suppliers out of use are listed too, with their mark. One without products gets an empty list,
// and products of a supplier that has no row are left out.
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

// The limit counts receipts and not costs: one receipt gives several when the product stands on
// several lines, or none when no cost was noted.
std::vector<ReceivedCost> readReceivedCosts(Database& database, const QString& productId) {
    std::vector<ReceivedCost> costs;
    const auto receipts = database.all<MirrorGoodsReceiptRow>(
        "WHERE instr(lines, ?) > 0 ORDER BY received_at DESC LIMIT 40", u'"' + productId + u'"');
    for (const MirrorGoodsReceiptRow& receipt : receipts) {
        // Lines that can't be parsed count as an empty list, so one bad receipt doesn't spoil the
        // rest. The wrapping object is there because Fields reads a list by its key.
        const Json wrapped{{"lines", parseJson(receipt.lines.toUtf8()).value_or(Json::array())}};
        for (const Fields& line : Fields(wrapped, {}, Fields::lenient).optionalObjects("lines")) {
            const Tugriks cost(line.optionalInteger("unit_cost_amount").value_or(0));
            // The search in SQL only finds the quoted id somewhere in the text, so each line is
            // compared again. A missing cost was read as 0 and drops out here.
            if (line.optionalText("product_id") == productId && cost > Tugriks(0))
                costs.push_back({receipt.receivedAt, receipt.supplierId, cost});
        }
    }
    return costs;
}

// A local transfer counts only while the mirror lacks it. Once it is there, the mirrored status
// decides, or a transfer that has ended would go on holding the product through its local row.
bool isInOpenTransfer(Database& database, const QString& productId) {
    // Lines are kept as JSON, where an id stands in quotes.
    const QString product = u'"' + productId + u'"';
    const QByteArray isOpen = " WHERE status NOT IN ('received', 'cancelled') AND instr(";
    return database.value<qint64>("SELECT 1 FROM mirror_transfers" + isOpen + "lines, ?) > 0 LIMIT 1",
                                  product) ||
           database.value<qint64>("SELECT 1 FROM local_transfers" + isOpen +
                                      "document, ?) > 0 AND registration = ? AND id NOT IN (SELECT id FROM "
                                      "mirror_transfers) LIMIT 1",
                                  product, readRegistrationId(database));
}

// Ended and cancelled transfers count too. A transfer found in both tables does no harm, as one
// hit is enough.
bool hasTransfers(Database& database, const QString& storageId) {
    const QByteArray ofStorage = " WHERE ?1 IN (from_storage_id, to_storage_id)";
    return database.value<qint64>("SELECT 1 FROM mirror_transfers" + ofStorage + " LIMIT 1", storageId) ||
           database.value<qint64>(
               "SELECT 1 FROM local_transfers" + ofStorage + " AND registration = ?2 LIMIT 1", storageId,
               readRegistrationId(database));
}

}  // namespace zeq

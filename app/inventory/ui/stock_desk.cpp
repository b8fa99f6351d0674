/*
 * Looks up stock records by id in the host's live lists and answers what the signed-in person may
 * do. The name methods build on the lookups and turn a missing record into an empty string, so
 * callers can show the result without a check.
 */
#include "app/inventory/ui/stock_desk.h"

#include <algorithm>

#include "app/core/literals.h"

namespace zeq {

namespace {

// The pointer leads into the list itself, so it holds only as long as that list isn't changed or
// replaced; don't keep it across a suspension. The search is linear.
template <class Record>
const Record* findById(const std::vector<Record>& records, const QString& id) {
    const auto found = std::ranges::find(records, id, &Record::id);
    return found == records.end() ? nullptr : &*found;
}

}  // namespace

const Storage* StockDesk::storage(const QString& id) const {
    return findById(*storages(), id);
}

const Supplier* StockDesk::supplier(const QString& id) const {
    return findById(*suppliers(), id);
}

QString StockDesk::supplierName(const QString& id) const {
    const Supplier* found = supplier(id);
    return found ? found->name : QString();
}

QString StockDesk::storageName(const QString& id) const {
    const Storage* found = storage(id);
    return found ? found->label : QString();
}

QString StockDesk::branchName(const QString& branchId) const {
    const Branch* branch = findById(*branches(), branchId);
    return branch ? branch->name : QString();
}

// Returns a copy, so unlike the lookups above the result stays valid when the catalogue changes.
Product StockDesk::productOrId(const QString& id) const {
    const Product* known = products()->find(id);
    return known ? *known : Product{.id = id};
}

QString StockDesk::refusal(Permission permission) const {
    return permissionRefusal(host, permission).value_or(QString());
}

const Watchable& StockDesk::whoIsSignedIn() const {
    return host.answer(SignedInStaffQuery{});
}

std::vector<PickerOption> storageOptions(const StockDesk& desk) {
    std::vector<PickerOption> options;
    for (const Storage& storage : *desk.storages())
        options.push_back({.value = storage.id, .label = storage.label});
    return options;
}

bool isGood(const Product& product) {
    return product.active && product.kind == ItemKind::good;
}

// Differs from isGood() in asking about trackStock instead of the kind.
bool isStocked(const Product& product) {
    return product.active && product.trackStock;
}

}  // namespace zeq

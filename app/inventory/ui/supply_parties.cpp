/*
 * Fills the supplier and storage fields from the desk and writes each choice into the ids that the
 * owner lent. The owner calls refresh() to bring the fields in line with the ids, and hears of a
 * choice through the callback.
 */
#include "app/inventory/ui/supply_parties.h"

#include "app/core/literals.h"
#include "app/kit/fields/select_field.h"
#include "app/kit/pickers/option_field.h"

namespace zeq {

SupplyParties::SupplyParties(const StockDesk& desk, const QString& key, QString& supplierId,
                             QString& storageId, std::function<void()> chosen)
    : desk_(desk),
      supplierId_(supplierId),
      storageId_(storageId),
      supplier_(new OptionField(key + u"-supplier"_s, {.label = u"Нийлүүлэгч"_s})),
      storage_(new KitDropdownField(key + u"-storage"_s, {.label = u"Агуулах"_s})) {
    supplier_->whenChosen([this, chosen](const QString& id) {
        supplierId_ = id;
        chosen();
    });
    storage_->whenChosen([this, chosen](int place) {
        // The field tells a place, not an id. The list is built again with the same storageInUse()
        // as in refresh(), before storageId_ changes, so that the place means the same storage.
        storageId_ = storagesInUse(*desk_.storages(), storageInUse()).at(size_t(place)).id;
        chosen();
    });
}

// The fallback is worked out at each call and isn't written into storageId_.
QString SupplyParties::storageInUse() const {
    if (desk_.storage(storageId_)) return storageId_;
    const auto storages = storagesInUse(*desk_.storages());
    return storages.empty() ? QString() : storages.front().id;
}

void SupplyParties::refresh() {
    std::vector<PickerOption> suppliers{{.value = {}, .label = u"Сонгоогүй"_s}};
    for (const Supplier& supplier : *desk_.suppliers()) {
        if (supplier.active || supplier.id == supplierId_) suppliers.push_back({supplier.id, supplier.name});
    }
    supplier_->setOptions(std::move(suppliers));
    supplier_->setSelected(supplierId_);

    const QString inUse = storageInUse();
    std::vector<PopupRow> storages;
    // Stays -1, nothing selected, when there is no storage.
    int place = -1;
    for (const Storage& storage : storagesInUse(*desk_.storages(), inUse)) {
        if (storage.id == inUse) place = int(storages.size());
        storages.push_back({.key = storage_->objectName() + u'-' + storage.id, .text = storage.label});
    }
    storage_->setOptions(std::move(storages));
    storage_->setSelected(place);
}

void SupplyParties::refuse(const Refusal& refusal) {
    // Both fields are set, so an error left at the other one goes.
    for (FieldFrame* field : {static_cast<FieldFrame*>(supplier_), static_cast<FieldFrame*>(storage_)})
        field->setError(refusal.field == field->objectName() ? refusal.text : QString());
}

}  // namespace zeq

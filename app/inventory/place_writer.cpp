/*
 * Turns changes to storages and suppliers into an edited row and the JSON body that goes with it.
 * Each change opens an edit by id, alters the row and saves it with a body made from that same
 * row, so the two agree. addStorage stands apart and puts a finished row straight into the table.
 */
#include "app/inventory/place_writer.h"

namespace zeq {

namespace {

Json bodyOf(const MirrorStorageRow& row) {
    return {{"code", row.code.value_or(QString())},
            {"name", row.name},
            {"is_default", row.isDefault},
            {"active", row.active}};
}

// Carries fields that Supplier doesn't have, such as the tax id. They come from the row, so
// changing a phone number sends them along unchanged.
Json bodyOf(const MirrorSupplierRow& row) {
    return {{"code", row.code},
            {"name", row.name},
            {"contact_name", row.contactName},
            {"phone", row.phone},
            {"email", row.email},
            {"address", row.address},
            {"registration_number", row.registrationNumber},
            {"tax_id", row.taxId},
            {"payment_terms_days", row.paymentTermsDays},
            {"note", row.note},
            {"active", row.active}};
}

}  // namespace

PlaceWriter::PlaceWriter(Database& database, const ModuleApiClient& api)
    : storages_(database, api, u"storage"_s, u"/locations/storages"_s),
      suppliers_(database, api, u"supplier"_s, u"/catalog/suppliers"_s) {}

Storage PlaceWriter::save(Storage storage) {
    auto edit = storages_.edit(storage.id);
    Json body = Json::object();
    // The branch is set only at the beginning. For a storage that exists, the caller's branch is
    // ignored and the row's is returned.
    if (edit.isNew()) {
        edit.row.branchId = storage.branchId;
        body["branch_id"] = storage.branchId;
    }
    edit.row.code = textOrNone(storage.code);
    edit.row.name = storage.name;
    edit.row.isDefault = storage.isDefault;
    // Saving an archived storage brings it back into use.
    edit.row.active = true;
    body.update(bodyOf(edit.row));
    storages_.save(edit, body);
    storage.id = edit.row.id;
    storage.branchId = edit.row.branchId;
    return storage;
}

void PlaceWriter::archiveStorage(const QString& id) {
    auto edit = storages_.edit(id);
    // An archived storage must not remain the default one.
    edit.row.isDefault = false;
    edit.row.active = false;
    storages_.save(edit, bodyOf(edit.row));
}

Supplier PlaceWriter::save(Supplier supplier) {
    auto edit = suppliers_.edit(supplier.id);
    supplier.id = edit.row.id;
    edit.row.name = supplier.name;
    edit.row.phone = textOrNone(supplier.phone);
    edit.row.email = textOrNone(supplier.email);
    edit.row.active = supplier.active;
    suppliers_.save(edit, bodyOf(edit.row));
    return supplier;
}

void PlaceWriter::deactivateSupplier(const QString& id) {
    auto edit = suppliers_.edit(id);
    edit.row.active = false;
    // Sends the mark alone, not the whole row as save does.
    suppliers_.savePart(edit, u"/active"_s, {{"active", false}});
}

void addStorage(Database& database, const AddStorageChange& change) {
    // Bound by position: the name comes before the code here, but after it in the row below.
    const auto& [id, branchId, name, code, isDefault] = change.storage;
    database.put(MirrorStorageRow{id, branchId, textOrNone(code), name, isDefault, change.active, 1, now()});
}

}  // namespace zeq

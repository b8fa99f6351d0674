/*
 * Checks what a person has changed of a storage or supplier, then writes it through the
 * ServerRecords of its kind. Once a Refusal is returned, nothing has been written. Storages go
 * through put, so that one save can also take the default mark off a neighbour within the same
 * transaction. The object handed to save is changed in place: its name comes back trimmed, and a
 * new record gets its id.
 */
#include "app/inventory/places.h"

#include <algorithm>

#include "app/core/text.h"
#include "app/core/usual_texts.h"
#include "app/inventory/inventory_reader.h"
#include "app/server/staff_access.h"

namespace zeq {

namespace {

// A storage without a code is sent with an empty string, not with null.
Json bodyOf(const MirrorStorageRow& row) {
    return {{"code", row.code.value_or(QString())},
            {"name", row.name},
            {"is_default", row.isDefault},
            {"active", row.active}};
}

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

Places::Places(Database& database, const Host& host, const ModuleApiClient& api)
    : database_(database),
      host_(host),
      storages_(database, api, u"storage"_s, u"/locations/storages"_s, bodyOf),
      suppliers_(database, api, u"supplier"_s, u"/catalog/suppliers"_s, bodyOf) {}

std::optional<Refusal> Places::save(Storage& storage) {
    // One letter or digit, then up to 31 more signs, so 32 at most: "A-1" passes, "-A1" doesn't.
    static const QRegularExpression form(u"[A-Za-z0-9][A-Za-z0-9_-]{0,31}"_s);
    if (const auto refusal = permissionRefusal(host_, Permission::locationsWrite))
        return Refusal{*refusal, {}};
    storage.name = storage.name.trimmed();
    // In capitals before it is checked and compared, so that "a-1" and "A-1" count as the same
    // code.
    storage.code = storage.code.trimmed().toUpper();
    if (storage.name.isEmpty()) return Refusal{fillInText, u"storage-name"_s};
    if (!storage.code.isEmpty() && !matchesWhole(form, storage.code)) {
        return Refusal{u"Код нь үсэг, тоо, - эсвэл _ тэмдэгтээс бүрдэнэ. 32 хүртэл тэмдэгт."_s,
                       u"storage-code"_s};
    }
    if (const auto stored = database_.find<MirrorStorageRow>(storage.id)) {
        // It doesn't move, and stays the default until another one becomes it.
        storage.branchId = stored->branchId;
        storage.isDefault |= stored->isDefault;
    }
    std::vector<Storage> others = readStorages(database_, storage.branchId);
    // The storage itself must not clash with its own code, nor count as a second one of the
    // branch.
    std::erase_if(others, [&](const Storage& each) {
        return each.branchId != storage.branchId || each.id == storage.id;
    });
    const auto hasCode = [&](const Storage& each) { return each.code.toUpper() == storage.code; };
    if (!storage.code.isEmpty() && std::ranges::any_of(others, hasCode))
        return Refusal{u"Ийм кодтой агуулах энэ салбарт байна."_s, u"storage-code"_s};
    // With no others in the branch the storage becomes its default, whatever was asked.
    storage.isDefault |= others.empty();
    database_.transaction([&] {
        // The former default gives up its mark in the same commit as the new one takes it; the
        // other storages aren't written at all.
        for (Storage& other : others) {
            if (!storage.isDefault || !other.isDefault) continue;
            other.isDefault = false;
            put(other);
        }
        put(storage);
    });
    return {};
}

// Writes one storage without any checks, which save has made by then. The branch goes out only
// with a new storage. Active is set each time, so saving an archived storage brings it back into
// use.
void Places::put(Storage& storage) {
    auto edit = storages_.edit(storage.id);
    Json body = Json::object();
    if (edit.isNew()) {
        edit.row.branchId = storage.branchId;
        body["branch_id"] = storage.branchId;
    }
    edit.row.code = textOrNone(storage.code);
    edit.row.name = storage.name;
    edit.row.isDefault = storage.isDefault;
    edit.row.active = true;
    // Built only now that the row has its new values; update adds to the object and so keeps
    // branch_id.
    body.update(bodyOf(edit.row));
    storages_.save(edit, body);
    storage.id = edit.row.id;
}

std::optional<Refusal> Places::archiveStorage(const QString& id) {
    if (const auto refusal = permissionRefusal(host_, Permission::locationsWrite))
        return Refusal{*refusal, {}};
    auto edit = storages_.edit(id);
    // Without this the branch could keep storages but have no default.
    if (edit.row.isDefault) {
        return Refusal{u"Үндсэн агуулахыг устгах боломжгүй. Эхлээд өөр агуулахыг үндсэн болгоно уу."_s, {}};
    }
    if (hasTransfers(database_, id))
        return Refusal{u"Энэ агуулахад шилжүүлэг бүртгэлтэй тул устгах боломжгүй."_s, {}};
    edit.row.active = false;
    storages_.save(edit, bodyOf(edit.row));
    return {};
}

std::optional<Refusal> Places::save(Supplier& supplier) {
    if (const auto refusal = permissionRefusal(host_, Permission::catalogWrite)) return Refusal{*refusal, {}};
    supplier.name = supplier.name.trimmed();
    if (supplier.name.isEmpty()) return Refusal{u"Нэр оруулна уу."_s, u"supplier-name"_s};
    auto edit = suppliers_.edit(supplier.id);
    edit.row.name = supplier.name;
    edit.row.phone = textOrNone(supplier.phone.trimmed());
    edit.row.email = textOrNone(supplier.email.trimmed());
    edit.row.active = supplier.active;
    // The body comes from the whole row, so what isn't set above, such as the address or the
    // payment terms, goes out as it was stored.
    suppliers_.save(edit, bodyOf(edit.row));
    supplier.id = edit.row.id;
    return {};
}

void Places::deactivateSupplier(const QString& id) {
    auto edit = suppliers_.edit(id);
    edit.row.active = false;
    suppliers_.savePart(edit, u"/active"_s, {{"active", false}});
}

}  // namespace zeq

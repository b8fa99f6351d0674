#pragma once

#include "app/core/error.h"
#include "app/database/rows/stock.h"
#include "app/inventory/storage.h"
#include "app/inventory/supplier.h"
#include "app/server/server_records.h"

namespace zeq {

/// Storages and suppliers as people change them: each change is checked, then made at once in the mirrors and
/// on the server with the operation queued in the same commit. A refusal names the field that it belongs to;
/// whatever else goes wrong is thrown.
class Places {
  public:
    Places(Database& database, const Host& host, const ModuleApiClient& api);

    /// A new one gets its id. Each branch has one default storage, as long as it has any.
    std::optional<Refusal> save(Storage& storage);
    /// It leaves the list, whatever it still holds.
    std::optional<Refusal> archiveStorage(const QString& id);
    /// A new one gets its id. What the till doesn't show of a supplier stays as it is.
    std::optional<Refusal> save(Supplier& supplier);
    /// It stays in the list, out of use.
    void deactivateSupplier(const QString& id);

  private:
    void put(Storage& storage);

    Database& database_;
    const Host& host_;
    ServerRecords<MirrorStorageRow> storages_;
    ServerRecords<MirrorSupplierRow> suppliers_;
};

}  // namespace zeq

#pragma once

#include "app/database/rows/stock.h"
#include "app/inventory/storage.h"
#include "app/inventory/supplier.h"
#include "app/server/server_records.h"

namespace zeq {

/// Changes storages and suppliers: at once in the mirrors, and on the server with the operation queued in the
/// same commit. What is saved without an id is new, and comes back with one.
class PlaceWriter {
  public:
    PlaceWriter(Database& database, const ModuleApiClient& api);

    Storage save(Storage storage);
    /// It leaves the list, whatever it still holds.
    void archiveStorage(const QString& id);
    /// What the till doesn't show of a supplier stays as it is.
    Supplier save(Supplier supplier);
    /// It stays in the list, out of use.
    void deactivateSupplier(const QString& id);

  private:
    ServerRecords<MirrorStorageRow> storages_;
    ServerRecords<MirrorSupplierRow> suppliers_;
};

/// The row of a storage that comes with a new branch.
void addStorage(Database& database, const AddStorageChange& change);

}  // namespace zeq

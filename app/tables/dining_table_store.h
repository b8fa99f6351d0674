#pragma once

#include "app/core/error.h"
#include "app/core/host.h"
#include "app/server/module_api.h"
#include "app/tables/dining_table.h"

namespace zeq {

/// Changes the branch's tables: at once on this till, and on the server with the operation queued in the same
/// commit. Nothing has changed after a refusal.
class DiningTableStore {
  public:
    using Result = std::optional<Refusal>;

    DiningTableStore(Database& database, const Host& host, ModuleApiClient api);

    /// One without an id is new.
    Result save(DiningTable table);
    /// It keeps its history and isn't offered any more.
    Result archive(const QString& id);
    /// Where it stands on the plan, and how large it is. The hall's others stay where they show.
    Result place(const QString& id, const QRect& place);

  private:
    Result refusalOf(const DiningTable& table) const;
    bool isNameTaken(const DiningTable& table) const;
    void write(const DiningTable& table);

    Database& database_;
    const Host& host_;
    ModuleApiClient api_;
};

}  // namespace zeq

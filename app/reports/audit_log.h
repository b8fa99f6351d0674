#pragma once

#include "app/core/shared_run.h"
#include "app/database/database.h"
#include "app/reports/audit_entry.h"
#include "app/server/module_api.h"

namespace zeq {

enum class AuditProblem { none, signInNeeded, signInEnded, failed };

struct AuditList {
    /// Newest first.
    std::vector<AuditEntry> entries;
    bool isOperational = false;
    /// Why the server's log couldn't be read. What this till has noted itself shows all the same.
    AuditProblem problem = AuditProblem::none;
    /// The server has told of all since then, and has more; none: that is all.
    std::optional<Instant> since = {};
    bool operator==(const AuditList&) const = default;
};

/// The log of who changed settings, acted as an owner or was refused: the server's, with what this till has
/// noted and the server doesn't tell.
class AuditLog {
  public:
    /// `api`: the feature's own way to the server, "audit".
    AuditLog(Database& database, const Host& host, ModuleApiClient api);

    /// Hears what all features tell.
    TillModule module();
    const Observable<AuditList>& list() const { return list_; }
    /// Reads the newest of the server's log again.
    void startReading();
    Task<Done> read();

  private:
    Task<Done> readPages();
    Task<> note(AuditEvent event);
    /// Newest first.
    std::vector<AuditEntry> own() const;
    void show();

    Database& database_;
    const Host& host_;
    ModuleApiClient api_;
    AuditList servers_;
    Observable<AuditList> list_;
    SharedRun<Done> reading_;
};

}  // namespace zeq
